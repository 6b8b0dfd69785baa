#include "platform/values/DateSense.h"

#include "platform/values/Clock.h"

QDate DateCompletion::complete(int day, std::optional<int> month) const
{
    const QDate given = reference ? reference() : QDate(), base = given.isValid() ? given : today();
    const auto inPeriodOf = [&](QDate date) { return QDate(date.year(), month.value_or(date.month()), day); };
    const auto halfFrom = [&](int sign) {
        return month ? base.addMonths(6 * sign) : base.addDays(15 * sign);
    };

    // One that its period lacks, as 29 February or a 31st, lies where it would be.
    const QDate place = QDate(base.year(), month.value_or(base.month()), 1).addDays(day - 1);
    const int period = month ? 12 : 1;
    const bool mayBeAhead = sense == DateSense::SameYear || sense == DateSense::Coming;
    const bool mayBeBack = sense == DateSense::SameYear || sense == DateSense::Past;
    if (!mayBeAhead && place > halfFrom(1)) {
        const QDate before = inPeriodOf(base.addMonths(-period));
        // Typed on 10 March, "31" can't be of February.
        return before.isValid() || month ? before : inPeriodOf(base);
    }
    if (!mayBeBack && place < halfFrom(-1))
        return inPeriodOf(base.addMonths(period));
    return inPeriodOf(base);
}
