#pragma once

// The due date that a new payment proposes. Both throw `DatabaseError`.

#include "settlements/TradeSide.h"

#include <optional>

struct OpenDueDate {
    int key = 0;
    QString means; ///< of payment
};

/// Among those of a third party that aren't settled, a credit note's too.
std::optional<OpenDueDate> oldestOpenDueDate(const TradeSide &side, const QString &partyCode);
/// Among those of a document on which something is still owed.
std::optional<OpenDueDate> oldestOwedDueDate(const TradeSide &side, int documentKey);
