#pragma once

// Invoices of one kind are to rise in date and in number together. Whoever breaks that order is warned, and
// the log of events keeps what he was told.

#include "platform/messages/ErrorList.h"

#include <QDate>
#include <QScopedValueRollback>

struct TradeSide;

/// By what stands before the final digits, then by these as a number: FA1000 follows FA999. Negative, 0 or
/// positive.
int compareDocumentNumbers(const QString &a, const QString &b);

/// Where a document is about to take its place among those of its kind.
struct PlaceInSeries {
    int type = 0;
    int key = -1;
    QDate date = {};
    QString number = {};
    bool isNew = true;        ///< a stored document is never asked about its number
    bool numberTyped = false; ///< it doesn't come from the kind's counter
};

/// Empty when the order is kept. Throws `DatabaseError`.
QString chronologyWarning(const TradeSide &side, const PlaceInSeries &place);

/// Keeps a warning in spite of which a document is saved. Throws when it can't.
void logChronologyWarning(const TradeSide &side, const QString &warning);
/// For a save inside a transaction, where nobody can be asked.
void showChronologyWarningLater(const QString &warning);

/// While it lives, `showChronologyWarningLater` gathers here instead.
class ChronologyWarnings {
public:
    ChronologyWarnings();
    /// As one list, if there are any.
    void show() const;

private:
    TAppErrors warnings_;
    QScopedValueRollback<TAppErrors *> gathering_;
};
