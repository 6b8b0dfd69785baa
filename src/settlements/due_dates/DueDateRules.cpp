#include "settlements/due_dates/DueDateRules.h"

#include "foundation/tools/ValueTools.h"

namespace {

struct Entry {
    const char *code;
    TextId label;
};

constexpr Entry Rules[] = {
    {DueRule::Net, TextId{3121}},
    {DueRule::FixedDay, TextId{3122}},
    {DueRule::EndOfMonth, TextId{3124}},
    {DueRule::Cash, TextId{3120}},
    {DueRule::EndOfMonthThenFixedDay, TextId{3125}},
    {DueRule::EndOfTenDays, TextId{3123}},
    {DueRule::FromEndOfMonth, TextId{3488}},
};

constexpr Entry AllMeans[] = {
    {"CB", TextId{3127}},  {Means::Cheque, TextId{3128}},  {Means::Cash, TextId{3129}},
    {"PVT", TextId{3130}}, {"VRT", TextId{3131}},          {Means::CreditNote, TextId{3136}},
    {"TRT", TextId{3135}}, {"LCR", TextId{3132}},          {"LAP", TextId{3133}},
    {"CRB", TextId{3134}}, {Means::Receipt, TextId{3138}}, {"PGR", TextId{3139}},
    {"VAL", TextId{3140}}, {"OTR", TextId{3141}},
};

bool is(const QString &rule, const char *code)
{
    return rule.compare(QLatin1String(code), Qt::CaseInsensitive) == 0;
}

/// That day of the month, or the last one of a shorter month.
QDate dayOrLast(QDate date, int day)
{
    return {date.year(), date.month(), std::min(day, MonthLength(date))};
}

/// The first date, from `date` on, that is that day of its month.
QDate nextDayOfMonth(QDate date, int day)
{
    QDate month = FirstDayOfMonth(date).addMonths(date.day() > day ? 1 : 0);
    while (MonthLength(month) < day)
        month = month.addMonths(1);
    return month.addDays(day - 1);
}

} // namespace

QDate CalcDateEcheance(const TCalculDateEcheance &calculation)
{
    const auto &[base, rule, days, dayOfMonth, inMonths] = calculation;
    if (!base.isValid() || isCashRule(rule))
        return base.addDays(days);

    QDate date = is(rule, DueRule::FromEndOfMonth) ? LastDayOfMonth(base) : base;
    date = inMonths && days % 30 == 0 ? date.addMonths(days / 30) : date.addDays(days);

    if (is(rule, DueRule::EndOfMonth))
        return dayOrLast(date, inMonths && date.day() < 31 ? 30 : 31);
    if (is(rule, DueRule::EndOfTenDays))
        return dayOrLast(date, (date.day() + 9) / 10 * 10);
    if (is(rule, DueRule::EndOfMonthThenFixedDay))
        date = LastDayOfMonth(date);
    return NeedsDayOfMonth(rule) ? nextDayOfMonth(date, std::clamp(dayOfMonth, 1, 31)) : date;
}

int MonthLength(QDate date)
{
    return date.daysInMonth();
}

bool NeedsDayOfMonth(const QString &rule)
{
    return is(rule, DueRule::FixedDay) || is(rule, DueRule::EndOfMonthThenFixedDay);
}

bool isCashRule(const QString &rule)
{
    return is(rule, DueRule::Cash);
}

bool CurrLess(Currency a, Currency b)
{
    return a < 0 && b < 0 ? a > b : a < b;
}

void TPaiement::AddValue(const QString &code, TextId label)
{
    codes_ << code;
    labels_ << LoadText(label);
}

TModePaiement::TModePaiement()
{
    for (const auto &[code, label] : Rules)
        AddValue(code, label);
}

TMoyenPaiement::TMoyenPaiement(bool withCreditNote)
{
    for (const auto &[code, label] : AllMeans) {
        if (withCreditNote || !is(code, Means::CreditNote))
            AddValue(code, label);
    }
}
