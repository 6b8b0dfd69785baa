// How a sales document takes deposit documents, and lets them go.

#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TradeDocument.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId NotADeposit{11012};
constexpr TextId DepositIsLater{11029};
constexpr TextId DepositOfOtherCustomer{11062};
constexpr TextId DepositIsTaken{11618};

} // namespace

bool TVyPceAchVte::AddAcompte(int depositKey, bool noChecks)
{
    if (!UseAcomptes() || !EnsureEditing(false) || (deposits_->ReadOnly && !noChecks))
        return false;
    // Until its lock is held, somebody else may still take the deposit: so it is looked at twice.
    if (!noChecks && !(mayDeduct(depositKey) && depositLocks_.lock({depositKey}) && mayDeduct(depositKey)))
        return false;

    const std::optional<Deposit> deposit = Deposit::read(depositKey);
    if (!deposit || !sameText(deposit->customer, pe().TiersID.text()))
        return showError(LoadText(deposit ? DepositOfOtherCustomer : NotADeposit)), false;
    if (deposit->date > pe().Date.date())
        showWarning(LoadText(DepositIsLater));
    if (!AddRecapCode(deposit->vatCode()))
        return false;

    deposits_->put(*deposit);
    depositsChanged();
    // Of those that are carried over, the credit note may still be to come.
    if (!noChecks)
        warnOfCancelledDeposit(*this, depositKey);
    return true;
}

bool TVyPceAchVte::mayDeduct(int depositKey)
{
    const std::optional<Deposit> deposit = Deposit::read(depositKey);
    if (!deposit)
        showError(LoadText(NotADeposit));
    else if (!deposit->isFreeFor(key()))
        showError(LoadText(DepositIsTaken));
    else if (!sameText(deposit->customer, pe().TiersID.text()))
        showError(LoadText(DepositOfOtherCustomer));
    else
        return true;
    return false;
}

bool TVyPceAchVte::RemoveAcompte(int depositKey)
{
    // Entering Edit may reload the rows.
    if (!deposits_->FindNode(depositKey) || !EnsureEditing(false) || !deposits_->FindNode(depositKey))
        return false;
    deposits_->Delete(deposits_->FindNode(depositKey));
    depositsChanged();
    return true;
}

void TVyPceAchVte::depositsChanged()
{
    RebuildRecapCodes();
    Prix().RecalcAll(false, TotalChange::Carriage);
}

DepositFigures TVyPceAchVte::attachedDeposits() const
{
    DepositFigures figures{.own = deposits_->GetTotalTTC(), .earlier = deposits_->GetTotalTTCPrev()};
    for (const Deposit &deposit : deposits_->deposits()) {
        for (const Deposit::VatSlot &slot : deposit.vatSlots)
            figures.vatByCode[slot.code] = deposits_->GetTVAByCode(slot.code);
    }
    return figures;
}

void TVyPceAchVte::AddExtraRecapCodes(QList<int> &codes) const
{
    for (const Deposit &deposit : deposits_->deposits())
        codes << deposit.vatCode();
}

bool TVyPceAchVte::saveDepositLinks()
{
    const std::optional<QString> lost = deposits_->writeLinks(key());
    return !lost || refuse(Format(::tr("L'acompte %s a été modifié, supprimé ou affecté à une autre pièce "
                                       "entre-temps. Retirez-le de celle-ci."),
                                  *lost));
}

void TVyPceAchVte::releaseDeposits()
{
    for (const Deposit &deposit : deposits_->deposits())
        StoredDocuments(side()).mark(deposit.key, {{GetLinkAcField(), -1}}, GetLinkAcField() + "=?", {key()});
}
