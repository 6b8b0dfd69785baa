#pragma once

// Restricting rows to a period, and adding them up by month.

#include "platform/values/Currency.h"

#include <QDate>
#include <QStringList>

/// Both days belong to it; an invalid one leaves that end open.
struct DatePeriod {
    QDate first = {};
    QDate last = {};

    /// The SQL condition on a date column. A row without a date is in no period.
    QString conditionOn(const QString &dateColumn) const;
};

struct MonthlyQuery {
    QString tables; ///< what follows "FROM"
    QString dateColumn;
    DatePeriod period = {};
    QStringList conditions = {};
    QStringList aggregates; ///< `SQLSum("veMontHTNet")`, "COUNT(*)"
    int firstMonths = 0;    ///< 0 for all
};

struct MonthFigures {
    QDate month;            ///< its first day
    QList<Currency> values; ///< one for each aggregate

    /// With its year: "ene 2026".
    QString label() const;
};

/// One statement on the open company, which throws. In calendar order; a month without rows is left out.
QList<MonthFigures> addUpByMonth(const MonthlyQuery &query);
