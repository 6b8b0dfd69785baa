#pragma once

// The rows with which a company begins. Each function writes all its rows or throws and writes none.

#include <QList>
#include <QString>

class TAppDatabase;

struct DefaultPaymentTerm {
    QString id;
    QString label;
    QString means;
    QList<int> days; ///< an instalment for each
    QString rule;
};

/// Both leave a table alone that holds a row.
void AddDefaultTitles(TAppDatabase &database);
void AddDefaultPaymentTerms(TAppDatabase &database);

/// The instalments have equal whole percentages, and the last takes the rest: 33, 33, 34.
void AddPaymentTerm(TAppDatabase &database, const DefaultPaymentTerm &term);

/// Adds the main depot where it is missing.
void EnsureDepotZero(TAppDatabase &database);

/// Takes `count` numbers from a counter that starts at 0 and gives the first.
int takeNumbers(TAppDatabase &database, const QString &counter, int count = 1);
