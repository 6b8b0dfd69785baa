// The allocation of a schedule's payment to its due dates.

#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "settlements/SharedTexts.h"
#include "settlements/due_dates/Schedule.h"

namespace {

constexpr TextId MoreThanDue{3238};
constexpr TextId MoreThanPaid{3239};
constexpr TextId WrongSign{3436};
constexpr TextId TwoReasons{3474};

QString noLongerOpen()
{
    return ::tr("Cette échéance vient d'être réglée ou supprimée par un autre utilisateur.");
}

} // namespace

Currency TEcheancier::GetMontantReglement() const
{
    return OnGetMontantReglement ? OnGetMontantReglement() : Currency();
}

Currency TEcheancier::GetResteReglement(Currency extra) const
{
    return GetMontantReglement() - GetAllocatedByReglement() + extra;
}

Currency TEcheancier::GetMontantRegle(const TEcheance &due) const
{
    return echRegs_.sumForEcheance(due.ehID) - GetAllocatedByOthers(due.ehID);
}

int TEcheancier::CountAllocations() const
{
    return int(hasPayment() ? echRegs_.ofReglement(reglementID_).size() : echRegs_.size());
}

bool TEcheancier::IsCompensation() const
{
    return hasPayment() && GetMontantReglement().isZero() && CountAllocations() > 0 && IsNetZero(0);
}

bool TEcheancier::IsReglementTransfere() const
{
    return valueAs<bool>(
        GetAppDatabase().value("SELECT rgTrans FROM Reglement WHERE rgID=?", {reglementID_}));
}

bool TEcheancier::Allocate(const TEcheance &due, Currency amount)
{
    const int number = due.number;
    if (!BeforeChange())
        return false;
    TEcheance *fresh = echeances_.findByNumber(number);
    return fresh ? SetAllocation(*fresh, amount) : refuse(noLongerOpen());
}

bool TEcheancier::AllocateByID(int ehID, Currency amount)
{
    if (const TEcheance *due = FindEcheance(ehID))
        return Allocate(*due, amount);
    // It may be younger than the last load.
    TEcheance *due = BeforeChange() ? FindEcheance(ehID) : nullptr;
    return due && SetAllocation(*due, amount);
}

bool TEcheancier::AllocateByIndex(int index, Currency amount)
{
    const TEcheance *due = FindByIndex(index);
    return due && Allocate(*due, amount);
}

QString TEcheancier::objectionTo(const TEcheance &due, Currency amount) const
{
    if (!SameSign(due.ehMontant, amount))
        return LoadText(WrongSign);
    if (!hasPayment())
        return {};

    const Currency own = GetMontantRegle(due);
    const bool spendsPayment = amount > 0 && !IsNetZero(amount - own);
    if (spendsPayment && GetResteReglement() < 0)
        return FormatText(TwoReasons, LoadText(Text::OverAllocated), LoadText(Text::AmountBelowAllocations));
    const Currency left = due.ehMontant - GetAllocatedByOthers(due.ehID);
    if (!due.ehMontant.isZero() && (amount > 0 ? amount > left : amount < left))
        return LoadText(MoreThanDue);
    if (spendsPayment && !GetMontantReglement().isZero() && amount > GetResteReglement(own))
        return LoadText(MoreThanPaid);
    return {};
}

void TEcheancier::applyAllocation(TEcheance &due, Currency amount)
{
    if (!amount.isZero() && (!hasPayment() || due.ehMontant.isZero()))
        reopen(due, amount);
    if (hasPayment())
        echRegs_.allocate(reglementID_, due.ehID, amount);
    due.setAmounts(due.ehMontant, due.ehMontant - echRegs_.sumForEcheance(due.ehID));
}

bool TEcheancier::SetAllocation(TEcheance &due, Currency amount)
{
    bool setsPaymentAmount = false;
    const bool accepted = attempt([&] {
        const Currency own = GetMontantRegle(due);
        if (amount.isZero() || amount == own)
            return;
        if (const QString objection = objectionTo(due, amount); !objection.isEmpty())
            throw Error(objection);
        setsPaymentAmount = hasPayment() && (GetMontantReglement() <= 0 || IsNetZero(amount - own)) &&
                            !IsReglementTransfere();
    });
    if (!accepted)
        return false;

    applyAllocation(due, amount);
    const int number = due.number;
    if (setsPaymentAmount && OnSetMontantReglement)
        OnSetMontantReglement(std::max(GetAllocatedByReglement(), Currency()));
    currentNumber_ = number;
    Changed();
    return true;
}

bool TEcheancier::AutoAllocate(int ehID)
{
    const bool wasListed = FindEcheance(ehID);
    if (!hasPayment() || !BeforeChange())
        return false;
    TEcheance *due = FindEcheance(ehID);
    if (!due)
        return wasListed && refuse(noLongerOpen());

    const Currency own = GetMontantRegle(*due);
    Currency amount = own + due->ehSoldeDu;
    if (amount > 0 && !GetMontantReglement().isZero() && !IsNetZero(due->ehSoldeDu))
        amount = std::min(amount, std::max(GetResteReglement(own), own));
    return amount != own && SetAllocation(*due, amount);
}

bool TEcheancier::ClearAllAllocations()
{
    return BeforeChange() && ClearEcheancesNetting();
}

bool TEcheancier::ClearEcheancesNetting()
{
    if (!Lock())
        return false;
    for (const TEchReg &allocation : echRegs_.ofReglement(reglementID_))
        applyAllocation(*FindEcheance(allocation.egehID), 0);
    Changed();
    return true;
}
