#pragma once

#include "platform/values/Currency.h"

struct TradeSide;

/// What falls due beside what has been paid, on one side of the trade.
struct TEchRegInfos {
    struct Sums {
        Currency total;
        Currency allocated;

        Currency remaining() const { return total - allocated; }
    };
    Sums dueDates;
    Sums payments;

    /// Of one third party or, for an empty code, of all. A failure of the database throws.
    void Refresh(const TradeSide &side, const QString &thirdParty);
};
