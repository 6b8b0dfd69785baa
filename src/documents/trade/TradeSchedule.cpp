// A document and its due dates: how they follow its header, and how the user's changes to them come back.
// Schedule.h tells who calls whom, and what the flags are for.

#include "documents/trade/CreditPayments.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/PaidState.h"
#include "documents/trade/TradeDocument.h"
#include "platform/Error.h"
#include "platform/values/Collation.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/ProductPayments.h"

namespace {

constexpr TextId DueDatesInUse{11036};

Currency amountOf(const TEcheance *due)
{
    return due ? due->ehMontant : Currency();
}

} // namespace

void TVyPceAchVte::createSchedule()
{
    if (IsVente())
        schedule_ = std::make_unique<TVyEcheancierClient>();
    else
        schedule_ = std::make_unique<TVyEcheancierFournisseur>();
    schedule_->IsAvoir = IsCredit();
    schedule_->AllowZeroEdit = true;
    schedule_->NoDefaultEch = IsPceAcompte();

    schedule_->OnBeforeChange = [this] { handOverToSchedule(); };
    schedule_->OnCanEdit = [this] { return EnsureEditing(true); };
    schedule_->OnChange = [this] { scheduleChanged(); };
    schedule_->OnRemove = [this] { UpdateEcheancier(); };

    TTreeListEcheancier &rows = schedule_->GetTreeList();
    const EcheancierColumns &columns = rows.GetColumns();
    QList<TreeColumn *> shown{columns.ehDate, columns.ehTypePaie, columns.ehMontant};
    rows.SetEditableColumns(shown);
    if (!IsVente())
        shown.prepend(columns.ehAcompte);
    rows.ShowColumns(shown << columns.ehSoldeDu);
    rows.OnEdited = [this](const TreeColumn &column) { EcheancierEdited(column); };
}

void TVyPceAchVte::handOverToSchedule()
{
    TEcheancier &schedule = *schedule_;
    schedule.Silent = hasOption(ooSilent);
    schedule.Montant = withSign(pe().NetPayer.money());
    schedule.Acompte = depositDue();
    schedule.JourFixe = header("veJour").integer();
    schedule.CancelledDocument = cancelledBy(*this);
    schedule.SetModeReg(pe().mrID.value());
    schedule.SetBaseDate(pe().Date.date());
    schedule.SetTiersID(pe().TiersID.text());
    schedule.SetDocumentID(key());
}

// The amounts

bool TVyPceAchVte::AcompteEnEcheance() const
{
    if (IsPceAcompte() || (!IsVente() && !kind().is(DocRole::Quote)))
        return true;
    return UseAcomptes() && !deposits_->IsModified(true) &&
           !valueAs<Currency>(pe().Acompte.loaded()).isZero();
}

bool TVyPceAchVte::HasAcompteSansPce() const
{
    return kind().isInvoice() && !deposits_->IsModified(true) &&
           !valueAs<Currency>(pe().Acompte.loaded()).isZero();
}

bool TVyPceAchVte::CanEditAcompte() const
{
    return !IsVente() && !Lines().ReadOnly;
}

/// The amount of the deposit's own due date.
Currency TVyPceAchVte::depositDue() const
{
    if (!AcompteEnEcheance())
        return {};
    return withSign(AcompteIsNetPayer() ? pe().NetPayer.money() : pe().Acompte.money());
}

Currency TVyPceAchVte::amountForDueDates() const
{
    // A deposit document has a due date of its own.
    const Currency deposit = deposits_->IsModified(true) ? Currency() : pe().Acompte.money();
    return withSign(pe().NetPayer.money() + deposit);
}

void TVyPceAchVte::calcScheduleFigures()
{
    if (!IsInvoiceKind())
        return;
    const Currency wanted = amountForDueDates(), spread = schedule_->GetTotalMontant(true);
    field("peEchMontTTC").SetValue(withSign(pe().MontTTC.money()));
    field("peEchNetPayer").SetValue(withSign(pe().NetPayer.money()));
    field("peMontForEcheance").SetValue(wanted);
    field("peTotEcheance").SetValue(spread);
    field("peEchReste").SetValue(wanted - spread);
}

void TVyPceAchVte::UpdateDocPaye()
{
    DueTotals totals;
    for (const TEcheance *due : schedule_->Echeances())
        totals.add(due->ehMontant, due->ehSoldeDu, due->ehSoldee);
    const bool depositDeducted = pe().MontTTC.money() != pe().NetPayer.money();
    // Nothing is open on a new document without an amount, but to call it paid would puzzle its author.
    const bool blank = State() == osInsert && !isBusy(bfWriting) && pe().MontTTC.money().isZero();
    pe().DocPaye.set(IsFactAvo() && !blank ? totals.paidState(depositDeducted) : PaidState::NotApplicable);
}

// From the header to the due dates

void TVyPceAchVte::changeSchedule(const std::function<void()> &change)
{
    if (changingSchedule_)
        return;
    {
        const QScopedValueRollback changing(changingSchedule_, true);
        change();
    }
    UpdateDocPaye();
    Recalc();
}

void TVyPceAchVte::updateSchedule()
{
    changeSchedule([this] {
        TEcheancier &schedule = *schedule_;
        // What the former third party has paid can't stay on due dates of the new one.
        const QString party = pe().TiersID.text();
        const bool reloads = !sameText(party, schedule.TiersID());
        const bool otherParty = reloads && !sameText(party, valueAs<QString>(pe().TiersID.loaded()));
        handOverToSchedule();
        if (reloads && State() == osEdit && schedule.Echeances().Count() > 0)
            catchUpWithHeader(otherParty);

        const auto deposit = [&] { return amountOf(schedule.Echeances().FindAcompte()); };
        if (spreadsItsTotal() &&
            (otherParty || schedule.GetTotalMontant(true) - deposit() != schedule.Montant))
            schedule.Recalculate();
        if (deposit() != depositDue() || (otherParty && !deposit().isZero()))
            schedule.UpdateAcompte();
    });
}

/// A change of third party brings the stored due dates back, whatever had been typed before it.
void TVyPceAchVte::catchUpWithHeader(bool otherParty)
{
    const bool otherTerms =
        spreadsItsTotal() && !pe().mrID.text().isEmpty() && pe().mrID.get()->differsFromLoaded();
    // One that stayed in its remittance would be debited to the new customer.
    if (otherTerms || (otherParty && !remittancesOfDueDates().isEmpty()))
        schedule_->GenerateFromModeReg(pe().mrID.value(), nullptr,
                                       spreadsItsTotal() ? schedule_->Montant : 0);
    else if (pe().Date.get()->differsFromLoaded())
        schedule_->RecalcDates();
}

void TVyPceAchVte::setDepositAmounts(Currency own, Currency earlier)
{
    updating([&] {
        pe().Acompte.set(own);
        pe().AcomptePr.set(earlier);
    });
    followTotals(pe().Acompte.get());
}

void TVyPceAchVte::termsChanged()
{
    if (!spreadsItsTotal())
        return;
    changeSchedule([this] {
        const QVariant former = pe().mrID.get()->PreviousValue();
        handOverToSchedule();
        if (!schedule_->GenerateFromModeReg(pe().mrID.value(), nullptr, schedule_->Montant))
            updating([&] { pe().mrID.set(former); });
    });
    updateSchedule();
}

void TVyPceAchVte::redateSchedule()
{
    if (schedule_->Echeances().Count() > 0)
        changeSchedule([this] { schedule_->RecalcDates(); });
}

void TVyPceAchVte::firstDueDateChanged()
{
    if (echoingDueDate_)
        return;
    const QScopedValueRollback echoing(echoingDueDate_, true);
    if (pe().DateEch.date() < pe().Date.date())
        pe().DateEch.set(pe().Date.date());
    redateSchedule();
}

// From the due dates to the header

bool TVyPceAchVte::listensToSchedule() const
{
    return reactsToChanges() && !isBusy(bfEditing | bfWriting) && inEditOrInsert();
}

void TVyPceAchVte::scheduleChanged()
{
    if (!listensToSchedule())
        return;
    if (const TEcheance *first = schedule_->FindByIndex(0); first && !echoingDueDate_) {
        const QScopedValueRollback echoing(echoingDueDate_, true);
        pe().DateEch.set(first->ehDate);
    }
    if (!changingSchedule_) {
        UpdateDocPaye();
        Recalc();
    }
}

void TVyPceAchVte::UpdateEcheancier()
{
    if (changingSchedule_ || !reactsToChanges() || !EnsureEditing(true))
        return;
    scheduleEditedByHand(true);
    updateSchedule();
}

void TVyPceAchVte::EcheancierEdited(const TreeColumn &column)
{
    if (listensToSchedule())
        scheduleEditedByHand(&column == schedule_->GetTreeList().GetColumns().ehMontant);
}

void TVyPceAchVte::scheduleEditedByHand(bool depositMayHaveChanged)
{
    if (schedule_->CanNotify())
        updating([this] { pe().mrID.set(nullValue()); });
    if (depositMayHaveChanged && AcompteEnEcheance() && !AcompteIsNetPayer())
        pe().Acompte.set(withSign(amountOf(schedule_->Echeances().FindAcompte())));
}

/// With the allocations that they have lost and the balance of the third party, and of the former one.
void TVyPceAchVte::saveSchedule()
{
    if (schedule_->Echeances().Count() == 0 && schedule_->Echeances().Deleted.isEmpty())
        return;
    try {
        schedule_->write(false);
    } catch (const EAbort &) {
        throw Error(dueDatesFailure());
    }
}

QString TVyPceAchVte::dueDatesFailure() const
{
    return schedule_->lastError().isEmpty() ? LoadText(DueDatesInUse) : schedule_->lastError();
}
