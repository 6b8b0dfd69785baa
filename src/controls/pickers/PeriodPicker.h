#pragma once

#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"

#include <QDate>
#include <QPointer>

/// The codes of the named periods. Any other code is the day number of a date, and stands for its month.
namespace Period {
enum Code {
    Today = 0,
    Yesterday = -1,
    CurrentYear = -2,
    LastTwelveMonths = -3,
    CurrentMonth = -4,
    PreviousMonth = -5,
    Custom = -6,
    FirstQuarter = -7,
    SecondQuarter = -8,
    ThirdQuarter = -9,
    FourthQuarter = -10,
};
}

/// A list of named periods that knows the first and the last day of the one chosen.
///
/// It lists six named periods, the eleven months before the last one, and "custom", which leaves both dates
/// as they are. A list that stays open over midnight gets new names when it next drops down.
class TEPickDateList : public TEImageEdit {
    Q_OBJECT
public:
    /// Every item shows the shared picture `imageIndex`. Both dates start as today, with no period chosen.
    explicit TEPickDateList(QWidget *parent = nullptr, int imageIndex = -1);

    /// Another period was set, or the user picked one other than "custom".
    NotifyEvent OnPeriodChange;

    QDate DateFrom() const { return from_; }
    QDate DateTo() const { return to_; }
    /// Computes the dates of the period as of today, then sets it.
    void SelectPeriod(int code);
    /// "Custom" while none is chosen.
    int GetPeriod() const;
    /// Shows the period without computing its dates.
    void SetPeriod(int code);

    /// From now on a period writes its dates into the two edits, and another date in either makes it
    /// "custom". What is typed as the end goes by the start.
    void linkDates(TEDateEdit &from, TEDateEdit &to);

    void showPopup() override;

protected:
    void pick(const QString &value) override;

private:
    void CreatePeriods();
    void renewPeriods();
    void computeDates(int code);
    QDate startForTypedEnd() const;

    const int imageIndex_;
    QDate createdOn_;
    QDate from_;
    QDate to_;
    QPointer<TEDateEdit> fromEdit_;
    QPointer<TEDateEdit> toEdit_;
    bool writingDates_ = false;
};
