#pragma once

#include <QDate>

#include <functional>
#include <optional>

/// What a date is for. That tells which one is meant by "31/12", or by a day alone.
enum class DateSense {
    SameYear, ///< a bound of what is searched, or a rule's: always of the present year
    Past,     ///< when something was done, or up to when it is to be done: not far ahead
    Coming,   ///< when something is due, expected or no longer valid: not far back
    Nearest,  ///< when money is collected, or goods have left: neither
    Own,      ///< a document's own: from ten months back to two ahead
    Paid,     ///< a payment's own: from eight months back to four ahead, where a promissory note may lie
};

/// Completes a date that is typed without its year, or as a day alone.
struct DateCompletion {
    DateSense sense = DateSense::SameYear;
    std::function<QDate()> reference; ///< none, or one that gives an invalid date: today

    /// The day in the year of the reference or, without a month, in its month. More than half a year, or half
    /// a month, on the side that the sense excludes, it is that of the year or month next to it. Invalid when
    /// there is no such day.
    ///
    /// `start` is that of the period which the date ends. When it lies in another year, the end is the first
    /// such day since.
    QDate complete(int day, std::optional<int> month = std::nullopt, QDate start = {}) const;
};
