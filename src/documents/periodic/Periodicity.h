#pragma once

#include <QDateTime>
#include <QList>

/// The arithmetic of recurring dates. Weekdays count from 1, Sunday, to 7, Saturday. A period is a stretch of
/// 1, 2, 3, 6 or 12 months, and the first of each year starts in January.
class TDateHelper {
public:
    static QDate NextDay(QDate date) { return date.addDays(1); }
    /// Always later than `date`.
    static QDate NextWeekDay(int weekday, QDate date);
    // Both give the last day of a month that is too short.
    static QDate SetDay(int day, QDate date);
    static QDate SetMonth(int month, QDate date);

    /// `date`, moved to that month of its period. A month that the period doesn't have counts as its first.
    static QDate PeriodMonth(int month, int period, QDate date);
    /// The first date after `date` that is that day of that month of a period.
    static QDate NextMonthDay(int day, int month, int period, QDate date);
    /// The same for the first to fifth such weekday; where there are only four, the fifth is the last.
    static QDate NextMonthWeekDay(int weekday, int rank, int period, int month, QDate date);
};

using TDateCollectionItem = QDateTime;
using TDateCollection = QList<TDateCollectionItem>;

/// One rule of recurrence, and the dates that it has produced. Its setters ignore a value that isn't allowed.
class TAppObjPeriodicite {
public:
    /// The frequencies that are no number of months.
    enum Frequency { Weekly = 0, Daily = 365 };
    enum MonthlyMode { ByWeekday = 1, ByDayNumber = 2 };

    void setFrequency(int frequency);
    void setWeekday(int weekday);
    void setWeekdayRank(int rank);
    /// 0 stands for the first.
    void setMonthInPeriod(int month);
    void setMonthlyMode(int mode);

    int dayNumber = -1;
    QDate startDate;
    QDate endDate; ///< may be empty
    QTime timeOfDay{0, 0};

    /// Whether it has all that its frequency needs. Only then is each date later than the one before.
    bool isComplete() const;

    /// The first one may be the start date. It joins `dates`; past the end date it is empty, and doesn't.
    QDateTime NextDate();
    /// Empty when none has been produced.
    QDateTime LastDate() const { return dates_.value(dates_.size() - 1); }
    /// Forgets the later ones.
    void SetLastDate(QDate date);
    const TDateCollection &dates() const { return dates_; }

private:
    QDate dayAfter(QDate date) const;

    int frequency_ = -1;
    int weekday_ = -1;
    int weekdayRank_ = -1;
    int monthInPeriod_ = -1;
    int monthlyMode_ = -1;
    TDateCollection dates_;
};
