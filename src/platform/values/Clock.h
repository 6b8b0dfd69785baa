#pragma once

// The one clock. A date-time is what the clock on the wall shows, kept as `Qt::UTC` so that no summer time
// can move it. An empty date is an invalid `QDate`.

#include <QDateTime>

/// To the second.
QDateTime now();
QDate today();

/// Stops the clock at `moment`; an invalid one lets it run again. For tests.
void setClock(const QDateTime &moment);

/// Invalid for an invalid date.
inline QDateTime wallTime(QDate date, QTime time = QTime(0, 0))
{
    return date.isValid() ? QDateTime(date, time, Qt::UTC) : QDateTime();
}

/// The date of day number 0, on which a time without a date lies.
inline QDate dayZero()
{
    return {1899, 12, 30};
}

/// The day number that stored forms use for an empty date.
constexpr double NoDate = -700000;

/// Days since `dayZero()`, the time being the fraction; `NoDate` for an invalid moment.
double toDayNumber(const QDateTime &moment);
/// Invalid for a number outside the years 1 to 9999, `NoDate` among them.
QDateTime fromDayNumber(double days);
