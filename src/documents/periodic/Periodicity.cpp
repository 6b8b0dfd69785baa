#include "documents/periodic/Periodicity.h"

#include <algorithm>

namespace {

constexpr int DaysInWeek = 7;

QDate dayOfMonth(int year, int month, int day)
{
    return {year, month, std::min(day, QDate(year, month, 1).daysInMonth())};
}

void takeIfBetween(int &member, int value, int lowest, int highest)
{
    if (value >= lowest && value <= highest)
        member = value;
}

} // namespace

QDate TDateHelper::NextWeekDay(int weekday, QDate date)
{
    const int present = date.dayOfWeek() % DaysInWeek + 1;
    return date.addDays(weekday - present + (present < weekday ? 0 : DaysInWeek));
}

QDate TDateHelper::SetDay(int day, QDate date)
{
    return dayOfMonth(date.year(), date.month(), day);
}

QDate TDateHelper::SetMonth(int month, QDate date)
{
    return dayOfMonth(date.year(), month, date.day());
}

QDate TDateHelper::PeriodMonth(int month, int period, QDate date)
{
    const int monthsBefore = (date.month() - 1) / period * period;
    return SetMonth(monthsBefore + (month >= 1 && month <= period ? month : 1), date);
}

QDate TDateHelper::NextMonthDay(int day, int month, int period, QDate date)
{
    const QDate inThisPeriod = SetDay(day, PeriodMonth(month, period, date));
    return inThisPeriod > date ? inThisPeriod : SetDay(day, inThisPeriod.addMonths(period));
}

QDate TDateHelper::NextMonthWeekDay(int weekday, int rank, int period, int month, QDate date)
{
    const auto inPeriodOf = [&](QDate day) {
        const QDate first = NextWeekDay(weekday, SetDay(1, PeriodMonth(month, period, day)).addDays(-1));
        const int further = (first.daysInMonth() - first.day()) / DaysInWeek;
        return first.addDays(DaysInWeek * std::clamp(rank - 1, 0, further));
    };
    const QDate inThisPeriod = inPeriodOf(date);
    return inThisPeriod > date ? inThisPeriod : inPeriodOf(date.addMonths(period));
}

void TAppObjPeriodicite::setFrequency(int frequency)
{
    if (QList<int>{Daily, Weekly, 1, 2, 3, 6, 12}.contains(frequency))
        frequency_ = frequency;
}

void TAppObjPeriodicite::setWeekday(int weekday)
{
    takeIfBetween(weekday_, weekday, 1, DaysInWeek);
}

void TAppObjPeriodicite::setWeekdayRank(int rank)
{
    takeIfBetween(weekdayRank_, rank, 1, 5);
}

void TAppObjPeriodicite::setMonthInPeriod(int month)
{
    takeIfBetween(monthInPeriod_, month, 0, 12);
}

void TAppObjPeriodicite::setMonthlyMode(int mode)
{
    takeIfBetween(monthlyMode_, mode, ByWeekday, ByDayNumber);
}

bool TAppObjPeriodicite::isComplete() const
{
    if (frequency_ < 0 || frequency_ == Daily)
        return frequency_ == Daily;
    if (frequency_ == Weekly || monthlyMode_ == ByWeekday)
        return weekday_ > 0;
    return monthlyMode_ == ByDayNumber && dayNumber > 0;
}

QDate TAppObjPeriodicite::dayAfter(QDate date) const
{
    if (!date.isValid() || !isComplete())
        return date;
    if (frequency_ == Daily)
        return TDateHelper::NextDay(date);
    if (frequency_ == Weekly)
        return TDateHelper::NextWeekDay(weekday_, date);
    return monthlyMode_ == ByWeekday
               ? TDateHelper::NextMonthWeekDay(weekday_, weekdayRank_, frequency_, monthInPeriod_, date)
               : TDateHelper::NextMonthDay(dayNumber, monthInPeriod_, frequency_, date);
}

QDateTime TAppObjPeriodicite::NextDate()
{
    // An empty date is earlier than any other.
    const QDate next = dayAfter(std::max(startDate.addDays(-1), LastDate().date()));
    if (!next.isValid() || (endDate.isValid() && endDate < next))
        return {};
    return dates_.emplaceBack(next, timeOfDay, Qt::UTC);
}

void TAppObjPeriodicite::SetLastDate(QDate date)
{
    const QDateTime last = date.startOfDay(Qt::UTC);
    dates_.removeIf([&](const QDateTime &produced) { return produced >= last; });
    if (last.isValid())
        dates_ << last;
}
