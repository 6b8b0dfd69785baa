#include "settlements/due_dates/DueDates.h"

#include <algorithm>
#include <unordered_map>

namespace {

template <class Test>
TEcheance *firstOf(const TEcheances &echeances, Test test)
{
    const auto found = std::ranges::find_if(echeances, test);
    return found == echeances.end() ? nullptr : *found;
}

template <class Test>
Currency sumOf(const TEchRegs &allocations, Test test)
{
    Currency sum;
    for (const TEchReg &allocation : allocations) {
        if (test(allocation))
            sum += allocation.egMontant;
    }
    return sum;
}

} // namespace

void TEcheance::setAmounts(Currency amount, Currency open)
{
    if (amount == ehMontant && open == ehSoldeDu)
        return;
    SoldeeForced = SoldeeForced && open.abs() <= ehSoldeDu.abs();
    ehMontant = amount;
    ehSoldeDu = open;
    if (!SoldeeForced)
        ehSoldee = open.isZero() && !amount.isZero();
}

void TEcheance::proposeDate(QDate date)
{
    if (DateAuto && date.isValid())
        ehDate = date;
}

void TEcheance::RecalcDate(QDate baseDate)
{
    if (!KeepDate)
        proposeDate(CalcDateEcheance({.Date = baseDate,
                                      .ModePmnt = ehModePmnt,
                                      .NbrJ = ehNbrJ,
                                      .Jour = ehJour,
                                      .MoisCpt = ehMoisCpt}));
}

TEcheance *TEcheances::findByID(int ehID) const
{
    return firstOf(*this, [=](const TEcheance *due) { return due->ehID == ehID; });
}

TEcheance *TEcheances::findByNumber(int number) const
{
    return firstOf(*this, [=](const TEcheance *due) { return due->number == number; });
}

TEcheance *TEcheances::FindAcompte() const
{
    return firstOf(*this, [](const TEcheance *due) { return due->ehAcompte; });
}

TEcheance &TEcheances::Add(const TEcheance &model)
{
    TEcheance &due = *owned_.emplace_back(std::make_unique<TEcheance>(model));
    due.ehID = NotStored;
    due.stored.reset();
    due.number = ++lastNumber_;
    order_ << &due;
    return due;
}

void TEcheances::DeleteItem(TEcheance &due)
{
    if (due.stored)
        Deleted << *due.stored;
    order_.removeOne(&due);
    std::erase_if(owned_, [gone = &due](const auto &owned) { return owned.get() == gone; });
}

Currency TEcheances::TotalMontant() const
{
    Currency total;
    for (const TEcheance *due : order_)
        total += due->ehMontant;
    return total;
}

void TEcheances::RecalcDates(QDate baseDate)
{
    for (TEcheance *due : std::as_const(order_))
        due->RecalcDate(baseDate);
}

QList<TEcheance> TEcheances::values() const
{
    QList<TEcheance> values;
    for (const TEcheance *due : order_)
        values << *due;
    return values;
}

void TEcheances::replace(const QList<TEcheance> &values)
{
    std::unordered_map<int, std::unique_ptr<TEcheance>> former;
    for (auto &due : std::exchange(owned_, {})) {
        const int number = due->number;
        former[number] = std::move(due);
    }
    order_.clear();
    for (const TEcheance &value : values) {
        std::unique_ptr<TEcheance> due = std::move(former[value.number]);
        if (!due)
            due = std::make_unique<TEcheance>();
        *due = value;
        if (due->number == 0)
            due->number = ++lastNumber_;
        order_ << owned_.emplace_back(std::move(due)).get();
    }
}

void TEchRegs::allocate(int rgID, int ehID, Currency amount)
{
    bool placed = amount.isZero();
    for (qsizetype index = size() - 1; index >= 0; --index) {
        TEchReg &allocation = (*this)[index];
        if (allocation.egrgID != rgID || allocation.egehID != ehID)
            continue;
        if (std::exchange(placed, true))
            DeleteItem(index);
        else if (std::exchange(allocation.egMontant, amount) != amount)
            allocation.Modified = true;
    }
    if (!placed)
        append({.egehID = ehID, .egrgID = rgID, .egMontant = amount, .Modified = true});
}

bool TEchRegs::DeleteForEcheance(int ehID)
{
    const qsizetype before = size();
    for (qsizetype index = before - 1; index >= 0; --index) {
        if (at(index).egehID == ehID)
            DeleteItem(index);
    }
    return size() < before;
}

void TEchRegs::DeleteItem(qsizetype index)
{
    const TEchReg allocation = takeAt(index);
    if (allocation.egID == NotStored)
        return;
    DeletedIDs << allocation.egID;
    if (!RegsToUpdate.contains(allocation.egrgID))
        RegsToUpdate << allocation.egrgID;
}

Currency TEchRegs::sumForEcheance(int ehID) const
{
    return sumOf(*this, [=](const TEchReg &each) { return each.egehID == ehID; });
}

Currency TEchRegs::SumOthers(int rgID, int ehID) const
{
    return sumOf(*this, [=](const TEchReg &each) { return each.egehID == ehID && each.egrgID != rgID; });
}

Currency TEchRegs::SumForReglement(int rgID) const
{
    return sumOf(*this, [=](const TEchReg &each) { return each.egrgID == rgID; });
}

QList<TEchReg> TEchRegs::ofReglement(int rgID) const
{
    QList<TEchReg> own = *this;
    own.removeIf([=](const TEchReg &each) { return each.egrgID != rgID; });
    return own;
}
