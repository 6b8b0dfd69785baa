#pragma once

// The invoices of one series are to rise in date and in number together. Whoever breaks that order is warned,
// and the log of events keeps what he was told.
//
// A series are the documents of one kind whose numbers begin alike, up to the digits that are counted:
// FA20270001 continues FA00000054, while FA27-0001 and 2027-0001 begin series of their own.

#include "platform/messages/ErrorList.h"

#include <QDate>
#include <QScopedValueRollback>

struct TradeSide;

/// Where a document is about to take its place among those of its kind.
struct PlaceInSeries {
    int type = 0;
    int key = -1;
    QDate date = {};
    QString number = {};
    /// A stored document keeps its number, so only its date is looked at; but beside those of all series,
    /// since the months before the latest one may have been declared.
    bool isNew = true;
};

/// Empty when the order is kept. Throws `DatabaseError`.
QString chronologyWarning(const TradeSide &side, const PlaceInSeries &place);

/// For a stored document that gets another date: whether it leaves a quarter that may have been declared.
/// Small firms declare no single months. Empty when it doesn't.
QString warningOfLeftQuarter(QDate former, const PlaceInSeries &place);

/// Which of these stored documents may have been declared, so that their delete changes the books of that
/// month and leaves a gap: those of a month that is over, and those that a later one of their kind follows.
/// One text each, with number and date.
QStringList possiblyDeclared(const TradeSide &side, const QList<int> &documents);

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
