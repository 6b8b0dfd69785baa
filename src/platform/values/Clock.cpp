#include "platform/values/Clock.h"

#include <atomic>
#include <cmath>

namespace {

constexpr double MillisecondsPerDay = 86'400'000;
constexpr qint64 Running = std::numeric_limits<qint64>::min();
std::atomic<qint64> stoppedAt = Running;

} // namespace

QDateTime now()
{
    if (const qint64 seconds = stoppedAt; seconds != Running)
        return QDateTime::fromSecsSinceEpoch(seconds, Qt::UTC);
    const QDateTime local = QDateTime::currentDateTime();
    return wallTime(local.date(), local.time().addMSecs(-local.time().msec()));
}

QDate today()
{
    return now().date();
}

void setClock(const QDateTime &moment)
{
    stoppedAt = moment.isValid() ? wallTime(moment.date(), moment.time()).toSecsSinceEpoch() : Running;
}

double toDayNumber(const QDateTime &moment)
{
    if (!moment.isValid())
        return NoDate;
    return double(dayZero().daysTo(moment.date())) +
           moment.time().msecsSinceStartOfDay() / MillisecondsPerDay;
}

QDateTime fromDayNumber(double days)
{
    if (!(days >= -693593 && days < 2958466))
        return {};
    return wallTime(dayZero()).addMSecs(std::llround(days * MillisecondsPerDay));
}
