#pragma once

// The figures and the chart of the home page, as of the clock's today. All reads throw, and none has a last
// day: what is dated in the future counts.

#include "documents/statistics/Periods.h"

struct TradeSide;

/// What one side of the trade has done since the first of this month a year ago.
struct YearFigures {
    QDate since;
    int quotes = 0;
    int pendingQuotes = 0; ///< of sales only
    int invoices = 0;      ///< with the corrective ones
    int creditNotes = 0;
    Currency due;
    Currency paid;
    Currency unpaid; ///< of `due`
};

YearFigures yearFiguresOf(const TradeSide &side);

struct MonthOfSales {
    QString label;
    Currency turnover;
    Currency margin;
};

/// Invoices less credit notes, from the first of the month that makes so many `months` with this one. A month
/// without any is left out, as in the statistics.
QList<MonthOfSales> salesByMonth(int months);

/// For each of `values`, its place on the least-squares line through them. Empty for fewer than two.
QList<double> linearTrend(const QList<double> &values);
