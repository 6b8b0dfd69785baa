#pragma once

// The user's regional settings, in which he types and reads on his screen, and the reading of what is typed.
// What is printed, sent, exported or kept as a sentence has the Spanish settings instead: it is the same on
// every computer. Stored values use neither.

#include "platform/values/Currency.h"

#include <QDateTime>
#include <QLocale>

#include <optional>

enum class DateOrder { DayMonthYear, MonthDayYear, YearMonthDay };

struct Regional {
    QLocale locale;
    QChar decimalSeparator;
    QChar thousandsSeparator;
    QChar dateSeparator;
    DateOrder dateOrder;     ///< never with the month first
    QString shortDateFormat; ///< for `formatDateTime`, with a year of four digits: "dd/mm/yyyy"
};

/// Those of the system; Spanish when the system has none.
const Regional &regional();
/// For the start of the program and for tests, before other threads run.
void setRegional(const QLocale &locale);
/// Those of Spain: "1.234,50" and "05/03/2026".
const Regional &spanishRegional();

/// A number without thousands separators; blanks around it and an exponent are allowed.
std::optional<double> parseFloat(QStringView text, QChar decimalSeparator = regional().decimalSeparator);
std::optional<Currency> parseCurrency(QStringView text, QChar decimalSeparator = regional().decimalSeparator);

/// Three numbers, or two for a date of this year. A year of two digits is the one within fifty years of
/// today.
std::optional<QDate> parseDate(QStringView text, DateOrder order = regional().dateOrder,
                               QChar separator = regional().dateSeparator);
/// Hours, then optionally minutes and seconds, separated by ":".
std::optional<QTime> parseTime(QStringView text);
/// A date, then optionally a blank and a time.
std::optional<QDateTime> parseDateTime(QStringView text, DateOrder order = regional().dateOrder,
                                       QChar separator = regional().dateSeparator);
