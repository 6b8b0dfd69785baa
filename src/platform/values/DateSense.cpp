#include "platform/values/DateSense.h"

#include "platform/values/Clock.h"

namespace {

QDate firstSince(QDate start, int day, int month)
{
    const bool hasPassed = std::pair(month, day) < std::pair(start.month(), start.day());
    return QDate(start.year() + int(hasPassed), month, day);
}

QDate earliestOwnDate(DateSense sense)
{
    const QDate day = today();
    // While last year's books are being closed, "15/3" is last March, though the next may be nearer.
    if (sense == DateSense::Own && day.month() == 1)
        return QDate(day.year() - 1, 3, 1);
    const int monthsAhead = sense == DateSense::Own ? 2 : 4;
    return day.addMonths(monthsAhead).addYears(-1).addDays(1);
}

} // namespace

QDate DateCompletion::complete(int day, std::optional<int> month, QDate start) const
{
    const int thisYear = today().year();
    if (month && start.isValid() && start.year() != thisYear) {
        const QDate end = firstSince(start, day, *month);
        if (end.isValid() && end.year() != thisYear)
            return end;
    }
    if (month && (sense == DateSense::Own || sense == DateSense::Paid))
        return firstSince(earliestOwnDate(sense), day, *month);

    const QDate given = reference ? reference() : QDate(), base = given.isValid() ? given : today();
    const auto inPeriodOf = [&](QDate date) { return QDate(date.year(), month.value_or(date.month()), day); };
    const auto halfFrom = [&](int sign) {
        return month ? base.addMonths(6 * sign) : base.addDays(15 * sign);
    };

    // One that its period lacks, as 29 February or a 31st, lies where it would be.
    const QDate place = QDate(base.year(), month.value_or(base.month()), 1).addDays(day - 1);
    const int period = month ? 12 : 1;
    const bool mayBeAhead = sense == DateSense::SameYear || sense == DateSense::Coming;
    const bool mayBeBack = sense != DateSense::Coming && sense != DateSense::Nearest;
    if (!mayBeAhead && place > halfFrom(1)) {
        const QDate before = inPeriodOf(base.addMonths(-period));
        // Typed on 10 March, "31" can't be of February.
        return before.isValid() ? before : inPeriodOf(base);
    }
    if (!mayBeBack && place < halfFrom(-1))
        return inPeriodOf(base.addMonths(period));
    return inPeriodOf(base);
}
