// How a schedule makes, changes and removes its due dates.

#include "foundation/company/Database.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/due_dates/PaymentTerms.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/due_dates/ScheduleRows.h"

#include <QScopedValueRollback>

#include <cmath>
#include <numeric>

namespace {

constexpr TextId InformationNotice{3440};
constexpr TextId AllocationsWillGo{3441};
constexpr TextId DueDateHasPayments{3443};
constexpr TextId DueDateLostPayments{3445};
constexpr TextId DatesSetByHand{3451};

QList<TEcheance *> withoutDeposit(const TEcheances &echeances)
{
    QList<TEcheance *> regular(echeances.begin(), echeances.end());
    regular.removeIf([](const TEcheance *due) { return due->ehAcompte; });
    return regular;
}

/// Terms divide it without rounding.
constexpr int ExactlyDivisible = 1'000'000;

QList<Currency> amountsOf(const auto &dues)
{
    QList<Currency> amounts;
    for (const TEcheance *due : dues)
        amounts << due->ehMontant;
    return amounts;
}

Currency sumOf(const QList<Currency> &amounts)
{
    return std::accumulate(amounts.begin(), amounts.end(), Currency());
}

/// Whether only rounding keeps `amounts` from being in the proportions of `weights`.
bool areSharesOf(const QList<Currency> &weights, const QList<Currency> &amounts, int decimals)
{
    const Currency whole = sumOf(weights), total = sumOf(amounts);
    const Currency slack = Currency(int(amounts.size())).dividedBy(std::pow(10, decimals), decimals);
    return !whole.isZero() && std::ranges::equal(weights, amounts, [&](Currency weight, Currency amount) {
        return (total.share(weight, whole) - amount).abs() < slack;
    });
}

} // namespace

// One due date

TEcheance *TEcheancier::lockedForChange(int number)
{
    return BeforeChange() ? echeances_.findByNumber(number) : nullptr;
}

void TEcheancier::reopen(TEcheance &due, Currency amount)
{
    if (echRegs_.DeleteForEcheance(due.ehID) && !Silent && !NoConfirm && !std::exchange(askedOnce_, true)) {
        const auto tell =
            OnLostPayments ? OnLostPayments : [](const QString &text) { showInformation(text); };
        tell(FormatText(InformationNotice, LoadText(DueDateHasPayments), LoadText(AllocationsWillGo)));
    }
    due.setAmounts(amount, amount);
}

TEcheance &TEcheancier::addEcheance(const QString &meansCode, Currency amount, QDate date)
{
    TEcheance &due = echeances_.Add({});
    due.ehIDDoc = documentID_;
    due.ehType = IsFournisseur();
    due.ehTypePaie = meansCode;
    due.ehDate = date.isValid() ? date : today();
    due.setAmounts(amount, amount);
    return due;
}

TEcheance *TEcheancier::addDefaultEcheance(Currency amount)
{
    return Montant.isZero() || NoDefaultEch ? nullptr : &addEcheance(Means::Cheque, amount, baseDate_);
}

TEcheance *TEcheancier::NewEcheance(const QString &meansCode, Currency amount, QDate date)
{
    if (!BeforeChange())
        return nullptr;
    const int number = addEcheance(meansCode, amount, date).number;
    Changed();
    return echeances_.findByNumber(number);
}

TEcheance *TEcheancier::CreateSingleEcheance(bool withAmount)
{
    const TEcheance *added = BeforeChange() ? addDefaultEcheance(withAmount ? Montant : 0) : nullptr;
    if (!added)
        return nullptr;
    const int number = added->number;
    Changed();
    TEcheance *due = echeances_.findByNumber(number);
    if (treeList_ && due)
        treeList_->SetFocusedNode(treeList_->FindRowByIndex(echeances_.indexOf(due)));
    return due;
}

bool TEcheancier::editEcheance(const TEcheance &due, const std::function<void(TEcheance &)> &change)
{
    TEcheance *edited = lockedForChange(due.number);
    if (!edited)
        return false;
    reopen(*edited, edited->ehMontant);
    change(*edited);
    Changed();
    return true;
}

bool TEcheancier::settleByHand(int ehID, bool settled)
{
    TEcheance *due = CanEdit() ? FindEcheance(ehID) : nullptr;
    if (!due)
        return false;
    due->SetSoldee(settled);
    Changed();
    return true;
}

// Removing

void TEcheancier::remove(TEcheance &due)
{
    reopen(due, due.ehMontant);
    echeances_.DeleteItem(due);
}

void TEcheancier::announceRemoval()
{
    if (OnRemove && !generating_)
        OnRemove();
    Changed();
}

void TEcheancier::DeleteEcheance(const TEcheance &due)
{
    const int number = due.number;
    TEcheance *removed = Lock() ? echeances_.findByNumber(number) : nullptr;
    if (!removed)
        return;
    const bool neverFilled = !removed->stored && removed->ehMontant.isZero();
    remove(*removed);
    if (neverFilled)
        RefreshView();
    else
        announceRemoval();
}

void TEcheancier::DeleteEcheanceAt(int index)
{
    const TEcheance *due = index < 0 && treeList_ ? treeList_->CurrentEcheance() : FindByIndex(index);
    if (due && updateCount_ == 0)
        DeleteEcheance(*due);
}

bool TEcheancier::ClearEcheances(bool regularOnly)
{
    if (!Lock())
        return false;
    const QList<TEcheance *> removed =
        regularOnly ? withoutDeposit(echeances_) : QList(echeances_.begin(), echeances_.end());
    for (TEcheance *due : removed)
        remove(*due);
    if (removed.isEmpty())
        Changed();
    else
        announceRemoval();
    return true;
}

// Generating

bool TEcheancier::IsModeRegValid(const QVariant &termsCode) const
{
    return !valueAs<QString>(termsCode).isEmpty() &&
           !isNothing(GetAppDatabase().value("SELECT mrID FROM ModeReg WHERE mrID=?", {termsCode}));
}

std::unique_ptr<TEcheances> TEcheancier::ComputeFromModeReg(const QVariant &termsCode, Currency amount)
{
    if (IsAvoir || !IsModeRegValid(termsCode))
        return std::make_unique<TEcheances>();
    const std::unique_ptr<TModeReg> terms = createModeReg();
    terms->SetKeyValue(termsCode);
    if (!terms->Refresh())
        throw Error(terms->GetErrors().text());
    return terms->GenerateEcheances(amount, this);
}

bool TEcheancier::GenerateFromModeReg(QVariant termsCode, const TEcheances *model, Currency amount)
{
    if (generating_)
        return true;
    const QScopedValueRollback generating(generating_, true);
    if (amount.isZero())
        return ClearEcheances();

    // The terms are read first, so that a failure leaves the due dates as they are.
    std::unique_ptr<TEcheances> computed;
    if (!BeforeChange() || !(model || attempt([&] { computed = ComputeFromModeReg(termsCode, amount); })))
        return false;
    for (TEcheance *due : QList(echeances_.begin(), echeances_.end()))
        remove(*due);

    for (const TEcheance *instalment : model ? *model : *computed) {
        TEcheance &due = echeances_.Add(*instalment);
        due.ehIDDoc = documentID_;
        due.ehType = IsFournisseur();
        due.RecalcDate(baseDate_);
    }
    if (!model && computed->Count() == 0)
        addDefaultEcheance(Montant);
    DoAfterGenerate();
    Changed();
    return true;
}

bool TEcheancier::NeedsRegenerate() const
{
    return (IsAvoir || GetCountWithoutAcompte() == 0) &&
           !(RegenerateWithoutAcompte && echeances_.FindAcompte());
}

void TEcheancier::Recalculate()
{
    if (!BeforeChange())
        return;
    if (NeedsRegenerate())
        GenerateFromModeReg(modeRegID_, nullptr, Montant);
    else
        AdjustMontants();
}

void TEcheancier::dropAllocationsAndListThem(const QList<TEcheance *> &dues)
{
    TAppErrors lost;
    for (TEcheance *due : dues) {
        if (!echRegs_.DeleteForEcheance(due->ehID))
            continue;
        due->setAmounts(due->ehMontant, due->ehMontant);
        const QString amount = formatNumber(due->ehMontant, GroupedNumberFormat({}, GetMontantDecimals()));
        lost.AddError(FormatText(DueDateLostPayments, formatDate(due->ehDate), amount, GetCurrencySymbol()),
                      ekInformation);
    }
    if (lost.isEmpty() || errorsShown_)
        return;
    // Each change of the third party loads the allocations again.
    errorsShown_ = changedHands_;
    askedOnce_ = true;
    if (!ShowErrorList || Silent)
        return;
    if (OnLostPayments)
        OnLostPayments(lost.text());
    else
        showErrorList(lost, {.okOnly = true});
}

void TEcheancier::AdjustMontants()
{
    dropAllocationsAndListThem(withoutDeposit(echeances_));
    if (Montant.isZero()) {
        ClearEcheances();
        return;
    }

    const QList<TEcheance *> regular = withoutDeposit(echeances_);
    // Rounded amounts make poor weights: 0.61 and 0.60 would grow into 6,100 and 6,000.
    QList<Currency> weights = amountsOf(regular), ofTerms;
    if (regular.size() > 1)
        ofTerms = amountsOf(*ComputeFromModeReg(modeRegID_, ExactlyDivisible));
    if (areSharesOf(ofTerms, weights, GetMontantDecimals()))
        weights = ofTerms;

    const Currency whole = sumOf(weights);
    Currency left = Montant;
    for (TEcheance *due : regular) {
        const Currency share = whole.isZero() ? 0 : Montant.share(weights.takeFirst(), whole);
        const Currency amount = due == regular.last() ? left : share.rounded(GetMontantDecimals());
        due->setAmounts(amount, amount);
        left -= amount;
    }
    Changed();
}

void TEcheancier::RecalcDates(QDate newBaseDate)
{
    if (!BeforeChange())
        return;
    SetBaseDate(newBaseDate);
    baseDateMoved_ = false;

    bool lastFollows = true;
    for (TEcheance *due : echeances_) {
        reopen(*due, due->ehMontant);
        if (JourFixe != 0 && NeedsDayOfMonth(due->ehModePmnt))
            due->ehJour = JourFixe;

        const bool hasRule = !due->ehModePmnt.isEmpty();
        if (due->ehNbrJ == 0 && (due->ehAcompte || !hasRule || isCashRule(due->ehModePmnt))) {
            due->proposeDate(baseDate_);
        } else if (hasRule) {
            due->RecalcDate(baseDate_);
            lastFollows = due->DateAuto;
        }
    }
    if (!lastFollows && !Silent)
        showWarning(LoadText(DatesSetByHand));
    Changed();
}

// The deposit

TEcheance *TEcheancier::CreateAcompteEcheance()
{
    if (Acompte.isZero()) {
        RemoveAcompte();
        return nullptr;
    }
    TEcheance *deposit = echeances_.FindAcompte();
    if (!deposit)
        deposit = &addEcheance(Means::Cheque, 0, baseDate_);
    deposit->ehAcompte = true;
    deposit->proposeDate(baseDate_);
    reopen(*deposit, IsAvoir ? -Acompte.abs() : Acompte);
    return deposit;
}

TEcheance *TEcheancier::GetAcompteEcheance(bool create)
{
    // Locking loads afresh, which may bring one.
    if (create && !echeances_.FindAcompte() && BeforeChange() && !echeances_.FindAcompte() &&
        CreateAcompteEcheance())
        Changed();
    return echeances_.FindAcompte();
}

void TEcheancier::ReadAcompte()
{
    if (const TEcheance *deposit = echeances_.FindAcompte())
        Acompte = deposit->ehMontant;
}

void TEcheancier::RemoveAcompte()
{
    const QScopedValueRollback inAcompte(inAcompte_, true);
    if (const TEcheance *deposit = echeances_.FindAcompte())
        DeleteEcheance(*deposit);
}

void TEcheancier::UpdateAcompte()
{
    if (inAcompte_)
        return;
    const QScopedValueRollback inAcompte(inAcompte_, true);
    if (!BeforeChange())
        return;
    NoConfirm = false;
    CreateAcompteEcheance();
    ReadAcompte();
    Changed();
}
