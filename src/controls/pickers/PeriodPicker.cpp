#include "controls/pickers/PeriodPicker.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "widgets/editing/Refusals.h"

#include <QScopedValueRollback>

namespace {

constexpr std::pair<Period::Code, TextId> NamedPeriods[] = {
    {Period::Today, TextId{5008}},
    {Period::Yesterday, TextId{5009}},
    {Period::CurrentMonth, TextId{5010}},
    {Period::PreviousMonth, TextId{5011}},
    {Period::LastTwelveMonths, TextId{5012}},
};
constexpr TextId CurrentYearPattern{5013};
constexpr TextId CustomPeriod{5014};

std::pair<QDate, QDate> monthsFrom(QDate day, int months)
{
    return {FirstDayOfMonth(day), FirstDayOfMonth(day).addMonths(months).addDays(-1)};
}

std::pair<QDate, QDate> datesOf(int code)
{
    const QDate day = today(), newYear(day.year(), 1, 1);
    switch (code) {
    case Period::Today: return {day, day};
    case Period::Yesterday: return {day.addDays(-1), day.addDays(-1)};
    case Period::CurrentYear: return monthsFrom(newYear, 12);
    case Period::LastTwelveMonths: return {day.addMonths(-12), day};
    case Period::CurrentMonth: return monthsFrom(day, 1);
    case Period::PreviousMonth: return monthsFrom(day.addMonths(-1), 1);
    case Period::FirstQuarter:
    case Period::SecondQuarter:
    case Period::ThirdQuarter:
    case Period::FourthQuarter: return monthsFrom(newYear.addMonths(3 * (Period::FirstQuarter - code)), 3);
    default: return monthsFrom(dayZero().addDays(code), 1);
    }
}

} // namespace

TEPickDateList::TEPickDateList(QWidget *parent, int imageIndex)
    : TEImageEdit(parent), imageIndex_(imageIndex), from_(today()), to_(today())
{
    setAccessibleName(tr("Période"));
    CreatePeriods();
    setMaxVisibleItems(count());
}

void TEPickDateList::CreatePeriods()
{
    createdOn_ = today();
    for (const auto &[code, caption] : NamedPeriods)
        AddIntItem(code, LoadText(caption), imageIndex_);
    AddIntItem(Period::CurrentYear, formatDate(today(), LoadText(CurrentYearPattern).remove('\\')),
               imageIndex_);
    for (int monthsBack = 2; monthsBack <= 12; ++monthsBack) {
        const QDate day = today().addMonths(-monthsBack);
        const QString name = formatDate(day, "mmmm yyyy");
        AddIntItem(int(dayZero().daysTo(day)), name.left(1).toUpper() + name.mid(1), imageIndex_);
    }
    AddIntItem(Period::Custom, LoadText(CustomPeriod), imageIndex_);
}

void TEPickDateList::renewPeriods()
{
    if (createdOn_ == today())
        return;
    ClearItems();
    CreatePeriods();
    if (GetPeriod() == Period::Custom)
        return;
    // The dates stay, and get the name that they have now: what was today is yesterday.
    const QStringList codes = Values();
    const auto same = std::ranges::find_if(codes, [this](const QString &code) {
        return code.toInt() != Period::Custom && datesOf(code.toInt()) == std::pair(from_, to_);
    });
    SetValueInt(same == codes.end() ? int(Period::Custom) : same->toInt());
}

void TEPickDateList::showPopup()
{
    if (!isDroppedDown())
        renewPeriods();
    TEImageEdit::showPopup();
}

int TEPickDateList::GetPeriod() const
{
    return Value().isEmpty() ? Period::Custom : ValueInt();
}

void TEPickDateList::SetPeriod(int code)
{
    // By the text, since `ValueInt` can't tell "yesterday" from no value.
    if (Value() == QString::number(code))
        return;
    SetValueInt(code);
    fireEvent(OnPeriodChange, this);
}

void TEPickDateList::computeDates(int code)
{
    if (code == Period::Custom)
        return;
    std::tie(from_, to_) = datesOf(code);
    if (fromEdit_ && toEdit_) {
        const QScopedValueRollback writing(writingDates_, true);
        fromEdit_->SetDate(from_);
        toEdit_->SetDate(to_);
        withdrawRefusal(*fromEdit_);
        withdrawRefusal(*toEdit_);
    }
}

void TEPickDateList::SelectPeriod(int code)
{
    computeDates(code);
    SetPeriod(code);
}

void TEPickDateList::pick(const QString &value)
{
    renewPeriods(); // a letter or the wheel chooses from the closed list
    computeDates(value.toInt());
    SetValue(value);
    if (GetPeriod() != Period::Custom)
        fireEvent(OnPeriodChange, this);
}

QDate TEPickDateList::startForTypedEnd() const
{
    const QDate start = fromEdit_ ? fromEdit_->Date() : QDate();
    // Twelve months end where they began: who types "31/3" on 20 March means this one, not last year's.
    return GetPeriod() == Period::LastTwelveMonths ? start.addMonths(2) : start;
}

void TEPickDateList::linkDates(TEDateEdit &from, TEDateEdit &to)
{
    fromEdit_ = &from;
    toEdit_ = &to;
    to.PeriodStart = [picker = QPointer(this)] { return picker ? picker->startForTypedEnd() : QDate(); };
    for (const TEDateEdit *edit : {&from, &to}) {
        connect(edit, &TEDateEdit::dateChanged, this, [this] {
            if (writingDates_ || !fromEdit_ || !toEdit_)
                return;
            from_ = fromEdit_->Date();
            to_ = toEdit_->Date();
            SetPeriod(Period::Custom);
        });
    }
}
