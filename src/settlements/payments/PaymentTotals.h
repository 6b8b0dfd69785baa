#pragma once

#include "platform/values/Currency.h"

#include <QList>
#include <QString>

#include <limits>
#include <optional>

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
};

/// Adds them up in short steps, between which the user works and his colleagues save: for a whole side it is
/// all the history of the company.
class PaymentTotalsReading {
public:
    /// Of one third party or, for an empty code, of all.
    PaymentTotalsReading(const TradeSide &side, const QString &thirdParty);
    Q_DISABLE_COPY_MOVE(PaymentTotalsReading)

    /// Nothing until the totals are complete. A failure of the database throws.
    std::optional<TEchRegInfos> step();

private:
    struct Sum {
        Currency *total;
        QString amount, table, key, join, condition;
        qint64 nextKey = std::numeric_limits<int>::min();
    };

    // Both tell whether the sum is complete.
    bool addAll(const Sum &sum);
    static bool addStretch(Sum &sum);

    QString thirdParty_;
    TEchRegInfos sums_;
    QList<Sum> pending_;
};
