#pragma once

// The user's regional settings, in which he types and reads on his screen, and the reading of what is typed.
// What is printed, sent, exported or kept as a sentence has the Spanish settings instead: it is the same on
// every computer. Stored values use neither.

#include "platform/values/Currency.h"

#include <QDateTime>
#include <QLocale>

#include <optional>

/// Dates have the separator of the region, but never its order: who writes 05/01/27 in a Spanish program
/// means the 5th of January, whatever his computer was set up for.
inline constexpr char ShortDateFormat[] = "dd/mm/yyyy";

enum class DateOrder { DayMonthYear, MonthDayYear };

struct Regional {
    QLocale locale;
    QChar decimalSeparator;
    QChar thousandsSeparator;
    QChar dateSeparator;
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
/// today; one of four may also stand first.
std::optional<QDate> parseDate(QStringView text, DateOrder order = DateOrder::DayMonthYear,
                               QChar separator = regional().dateSeparator);
/// Hours, then optionally minutes and seconds, separated by ":".
std::optional<QTime> parseTime(QStringView text);
/// A date, then optionally a blank and a time.
std::optional<QDateTime> parseDateTime(QStringView text, DateOrder order = DateOrder::DayMonthYear,
                                       QChar separator = regional().dateSeparator);
