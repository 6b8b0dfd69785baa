#include "settlements/payments/Payment.h"

#include "foundation/company/Database.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/SharedTexts.h"
#include "settlements/third_parties/Balances.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId DateRequired{3232};
constexpr TextId AmountRequired{3234};
constexpr TextId ProspectRefused{3240};
constexpr TextId CompensationWithBank{3279};
constexpr TextId DeleteTransferred{3452};
constexpr TextId TransferredStays{3487};

} // namespace

TReglement::TReglement(const TradeSide &side, QObject *owner)
    : TAppObjDB(owner), side_(side), documentLocks_(side.documentTable, side.sql("veID"))
{
}

TReglement::~TReglement() = default;

void TReglement::closing()
{
    OnBanqueChange = OnMontantChange = OnMontantRefused = OnTypeRegChange = nullptr;
    TAppObjDB::closing();
    unlockRelated();
    schedule_.reset();
}

void TReglement::BindTable()
{
    TableName = "Reglement";
    // No edit counter: documents change the allocated amount without it, so every edit loads afresh.
    KeyFields = "rgID";
    setOption(ooCounterKeys);
    setOption(ooExportable, false);
    setOption(ooImportable, false);
}

void TReglement::DeclareFields()
{
    TAppObjDB::DeclareFields();
    GetFields().AddField("fldTypeReg", varString);
    GetFields().AddField("fldSoldeReg", varCurrency);
    GetFields().AddLookupField("fldNomTiers", {.sourceField = "rgTiersID",
                                               .table = side_.partyTable,
                                               .keyColumn = side_.sql("clID"),
                                               .resultColumn = side_.sql("clNom")});
}

QString TReglement::recordName() const
{
    return formatDate(field("rgDate").GetAsDate()) + ' ' + tiers();
}

// What the tables hold

int TReglement::id() const
{
    return valueAs<int>(GetKeyValue(), NoKey);
}

std::optional<TReglement::Stored> TReglement::stored() const
{
    Rows row = GetDatabase().query(
        "SELECT rgType,rgTiersID,rgMontant,rgDate,rgTrans FROM Reglement WHERE rgID=?", {id()});
    if (!row.next() || &sideOfType(row.text(0)) != &side_)
        return std::nullopt;
    return Stored{row.text(1), row.money(2), row.dateTime(3).date(), row.boolean(4)};
}

TReglement::Stored TReglement::mustBeStored() const
{
    if (const auto payment = stored())
        return *payment;
    throw Error(Format(::tr("Le règlement %s n'existe plus."), keyText()));
}

TReglement::Allocated TReglement::storedAllocations() const
{
    const QString sql = "SELECT COUNT(*)," + SQLSum("egMontant") + " FROM EchReg WHERE egrgID=?";
    const QVariantList row = GetDatabase().rows(sql, {id()}).value(0);
    return {valueAs<int>(row.value(0)), valueAs<Currency>(row.value(1))};
}

QList<int> TReglement::allocatedDocuments() const
{
    QList<int> documents;
    const QString sql =
        "SELECT DISTINCT ehIDDoc FROM EchReg INNER JOIN Echeance ON ehID=egehID WHERE egrgID=?";
    for (Rows row = GetDatabase().query(sql, {id()}); row.next();)
        documents << int(row.integer(0));
    return documents;
}

Currency TReglement::GetStoredMontant(int rgID)
{
    return valueAs<Currency>(GetDatabase().value("SELECT rgMontant FROM Reglement WHERE rgID=?", {rgID}));
}

QString TReglement::GetTiersID() const
{
    return tiers().isEmpty() ? stored().value_or(Stored()).tiersID : tiers();
}

bool TReglement::IsTiersValid(const QString &code) const
{
    const QString sql = side_.sql("SELECT clID FROM Client WHERE clID=?");
    return !code.isEmpty() && !isNothing(GetDatabase().value(sql, {code}));
}

bool TReglement::isProspect(const QString &code) const
{
    const QString sql = "SELECT clType FROM Client WHERE clID=?";
    return RefusesProspects() && valueAs<QString>(GetDatabase().value(sql, {code})) == "P";
}

bool TReglement::IsTransferable() const
{
    return amount() > 0 && !field("rgbqID").IsNull();
}

// The schedule

TEcheancier &TReglement::GetEcheancier()
{
    if (!schedule_) {
        makeEcheancier(tiers());
        if (State() != osNone)
            schedule_->Reload();
    }
    return *schedule_;
}

void TReglement::makeEcheancier(const QString &tiersID)
{
    schedule_ = createEcheancier(tiersID);
    schedule_->SkipEchLock = NoEcheanceLock;
    schedule_->SetReglementID(id());
    SetSkipLinkedRefresh(skipLinkedRefresh_);
    schedule_->OnCanEdit = [this] { return EnsureEditing(false); };
    schedule_->OnBeforeChange = [this] { schedule_->SetReglementID(id()); };
    schedule_->OnChange = [this] { echeancierChanged(); };
    schedule_->OnGetMontantReglement = [this] { return amount(); };
    schedule_->OnSetMontantReglement = [this](Currency newAmount) { takeAmountOfAllocations(newAmount); };
}

void TReglement::takeAmountOfAllocations(Currency newAmount)
{
    // Money that has been recorded as received doesn't vanish unasked.
    const bool zeroesStored = State() == osEdit && newAmount.isZero() && !amount().isZero() &&
                              !valueAs<Currency>(field("rgMontant").LoadedValue()).isZero();
    const auto agrees = [this] {
        return !schedule_->Silent && !Uninterrupted::isActive() &&
               confirm(Format(::tr("Les affectations de ce règlement s'annulent. Voulez-vous mettre à 0 son "
                                   "montant de %n %s ? Sinon il reste enregistré, sans être affecté."),
                              amount(), GetCurrencySymbol()),
                       Answer::No);
    };
    if (zeroesStored && !agrees())
        return;
    const QScopedValueRollback own(settingOwnField_, true);
    field("rgMontant").SetAsCurrency(newAmount);
}

bool TReglement::reloadEcheancier()
{
    if (!schedule_)
        return true;
    if (schedule_->ReglementID() != id())
        schedule_->SingleEchID = NoKey;
    return schedule_->LoadReglement(id(), tiers());
}

void TReglement::SetSkipLinkedRefresh(bool skip)
{
    skipLinkedRefresh_ = skip;
    if (schedule_)
        schedule_->ForceLinkedRefresh = !skip;
}

void TReglement::echeancierChanged()
{
    const TEcheance *current = schedule_->CurrentItem();
    if (current && field("rgTypeReg").IsNull())
        SetTypeReg(current->ehTypePaie);
    if (OnTypeRegChange)
        OnTypeRegChange(*this);
}

bool TReglement::AllocateEcheance(int ehID, bool makeCurrent)
{
    if (!schedule_)
        return true;
    if (makeCurrent) {
        schedule_->SingleEchID = ehID;
        if (!schedule_->Locked() && !schedule_->Reload())
            return false;
    }
    const TEcheance *due = schedule_->FindEcheance(ehID);
    return !due || schedule_->Allocate(*due, schedule_->GetMontantRegle(*due) + due->ehSoldeDu);
}

bool TReglement::ProposeEcheance(int ehID, bool makeCurrent)
{
    const bool allocated = AllocateEcheance(ehID, makeCurrent);
    const TEcheance *due = allocated && schedule_ ? schedule_->FindEcheance(ehID) : nullptr;
    if (due && State() == osInsert)
        proposal_ = Proposal{ehID, schedule_->GetMontantRegle(*due)};
    return allocated;
}

bool TReglement::proposalFollows()
{
    const TEcheance *due = proposal_ ? schedule_->FindEcheance(proposal_->dueDate) : nullptr;
    const Currency allocated = due ? schedule_->GetMontantRegle(*due) : Currency();
    if (!due || State() != osInsert || allocated != proposal_->allocated || allocated < 0 || amount() < 0 ||
        schedule_->CountAllocations() != (allocated.isZero() ? 0 : 1)) {
        proposal_.reset();
        return false;
    }
    const Currency typed = amount();
    // A smaller payment would give more away than was written off.
    const bool writtenOff = due->ehSoldee && !due->ehSoldeDu.isZero();
    if (writtenOff && typed < allocated)
        return false;
    const Currency wanted = std::min(typed, allocated + due->ehSoldeDu);
    // Taken back first, since the schedule compares an allocation with the payment as it is then.
    if (!schedule_->ClearAllocationByID(proposal_->dueDate))
        return false;
    putBack(field("rgMontant"), toValue(typed));
    if (!wanted.isZero() && !schedule_->AllocateByID(proposal_->dueDate, wanted))
        return false;
    if (writtenOff && !schedule_->SetSoldee(proposal_->dueDate))
        return false;
    putBack(field("rgMontant"), toValue(typed));
    proposal_->allocated = wanted;
    return true;
}

// Loading and changing

bool TReglement::InitNewRecord()
{
    field("rgDate").SetAsDate(today());
    field("rgType").SetAsString(side_.paymentType);
    field("rgTiersID").SetReadOnly(false);
    proposal_.reset();
    if (schedule_)
        schedule_->SingleEchID = NoKey;
    return reloadEcheancier();
}

bool TReglement::DoLoad()
{
    if (!succeeds([this] { return stored().has_value(); }) || !TAppObjDB::DoLoad())
        return false;
    field("rgTiersID").SetReadOnly(true);
    return reloadEcheancier();
}

bool TReglement::RestoreLoadedValues()
{
    TAppObjDB::RestoreLoadedValues();
    field("rgTiersID").SetReadOnly(id() != NoKey);
    if (schedule_)
        schedule_->Unlock();
    return reloadEcheancier();
}

void TReglement::DoAssignTo(TAppObjData &destination)
{
    if (TAppObjField *transferred = destination.FieldByName("rgTrans"))
        transferred->SetAsBoolean(false);
}

void TReglement::DoCalcFields()
{
    field("fldTypeReg").SetAsString(TMoyenPaiement().GetLibelle(field("rgTypeReg").GetAsString()));
}

void TReglement::DoFieldChange(TAppObjField *changed)
{
    if (!inEditOrInsert() || isBusy(bfWriting | bfLoading | bfAppending | bfClearing))
        return;
    if (!changed || changed == &field("rgTiersID"))
        tiersChanged();
    else if (changed == &field("rgMontant") && schedule_)
        amountChanged();
    else if (changed == &field("rgTypeReg"))
        Recalc();
    else if (changed == &field("rgbqID") && OnBanqueChange)
        OnBanqueChange(*this);
}

void TReglement::putBack(TAppObjField &refused, QVariant value)
{
    const QScopedValueRollback own(settingOwnField_, true);
    refused.SetValue(value);
}

void TReglement::tiersChanged()
{
    TAppObjField &code = field("rgTiersID");
    if (settingOwnField_)
        return;
    if (State() == osEdit) {
        putBack(code, code.LoadedValue());
    } else if (!code.IsNull() && isProspect(tiers())) {
        showError(LoadText(ProspectRefused));
        putBack(code, nullValue());
    }
    if (schedule_ && !sameText(schedule_->TiersID(), tiers()))
        schedule_->SingleEchID = NoKey;
    if (schedule_)
        schedule_->SetTiersID(tiers());
}

bool TReglement::allocationsForbid(Currency newAmount) const
{
    const Currency allocated = schedule_->GetAllocatedByReglement();
    if (allocated.isZero() || allocated == newAmount)
        return false;
    const Currency loaded = State() == osEdit ? valueAs<Currency>(field("rgMontant").LoadedValue()) : 0;
    return CurrLess(newAmount, allocated) || (!loaded.isZero() && CurrGreater(loaded, newAmount));
}

void TReglement::amountChanged()
{
    if (!settingOwnField_ && !proposalFollows()) {
        if (schedule_->CountAllocations() == 0) {
            if (const TEcheance *match =
                    amount().isZero() ? nullptr : schedule_->FindBySoldeDu(false, amount()))
                AllocateEcheance(match->ehID);
        } else if (allocationsForbid(amount())) {
            if (OnMontantRefused)
                OnMontantRefused(*this);
            else
                showWarning(LoadText(Text::AmountBelowAllocations));
            return putBack(field("rgMontant"), field("rgMontant").PreviousValue());
        }
    }
    if (OnMontantChange)
        OnMontantChange(*this);
}

// Validation

bool TReglement::changesWhatTheAccountsHold() const
{
    if (State() != osEdit || !valueAs<bool>(field("rgTrans").LoadedValue()))
        return false;
    return std::ranges::any_of(std::array{"rgDate", "rgTypeReg", "rgMontant", "rgbqID"},
                               [this](const char *name) { return field(name).differsFromLoaded(); });
}

bool TReglement::DoValidate()
{
    if (schedule_)
        schedule_->commitEditor();
    TAppObjDB::DoValidate();
    succeeds([this] { return checkTiers(), checkAmount(), true; });
    if (changesWhatTheAccountsHold() && !CanUnlockTransferred())
        GetErrors().AddError(
            ::tr("Ce règlement a été transféré en comptabilité : sa date, son montant, son moyen "
                 "de paiement et sa banque ne peuvent plus changer."));
    return GetErrors().isEmpty();
}

void TReglement::checkTiers()
{
    // The dictionary's check has already asked for a code that is missing.
    if (State() != osInsert || (tiers().isEmpty() && GetErrors().HasErrors()))
        return;
    if (!IsTiersValid(tiers()))
        GetErrors().AddError(FormatText(Text::UnknownThirdParty, tiers()), ekError, "rgTiersID");
    else if (isProspect(tiers()))
        GetErrors().AddError(LoadText(ProspectRefused), ekError, "rgTiersID");
}

void TReglement::checkAmount()
{
    const Allocated allocated =
        schedule_ ? Allocated{schedule_->CountAllocations(), schedule_->GetAllocatedByReglement()}
                  : storedAllocations();
    if (amount().isZero() && allocated.count > 0 && allocated.sum.isZero()) {
        if (!field("rgbqID").IsNull())
            GetErrors().AddError(LoadText(CompensationWithBank), ekError, "rgbqID");
        return;
    }
    if (amount() < 0 || (amount().isZero() && allocated.sum < 0))
        GetErrors().AddError(
            ::tr("L'argent rendu ne se note pas dans un nouveau règlement. Ouvrez l'original, "
                 "affectez-lui aussi l'avoir et réduisez son montant à ce qui reste. S'il ne "
                 "peut plus changer, soldez l'avoir dans la liste des échéances."),
            ekError, "rgMontant");
    else if (amount().isZero())
        GetErrors().AddError(LoadText(AmountRequired), ekError, "rgMontant");
    if (field("rgDate").IsNull())
        GetErrors().AddError(LoadText(DateRequired), ekError, "rgDate");
    if (allocated.count > 0 && allocated.sum > amount())
        GetErrors().AddError(LoadText(Text::OverAllocated), ekError, "rgMontant");
}

// Locks

bool TReglement::lockTiers(const QString &code)
{
    if (NoTiersLock || code.isEmpty() || !lockedTiers_.isEmpty())
        return true;
    if (!GetDatabase().LockRecord(side_.partyTable, {code}))
        return false;
    lockedTiers_ = code;
    return true;
}

bool TReglement::lockLinkedDocuments()
{
    if (skipLinkedRefresh_ || (schedule_ && schedule_->NoLock))
        return true;
    const bool changing = schedule_ && schedule_->Locked();
    return documentLocks_.lock(allocatedDocuments()
                               << (changing ? schedule_->TouchedDocIDs() : QList<int>()));
}

void TReglement::unlockRelated()
{
    documentLocks_.release();
    const QString code = std::exchange(lockedTiers_, {});
    if (!code.isEmpty() && AppDatabaseExists())
        GetDatabase().UnlockRecord(side_.partyTable, {code});
}

bool TReglement::LockRecord()
{
    if (!TAppObjDB::LockRecord())
        return false;
    GetErrors().clear();
    const bool locked = succeeds([this] {
        // The key may name another payment than the fields show.
        const QString code = stored().value_or(Stored()).tiersID;
        return lockTiers(code) && lockLinkedDocuments() && (!schedule_ || lockEcheancier(code));
    });
    if (!locked) {
        unlockRelated();
        TAppObjDB::UnlockRecord();
        reportErrors();
    }
    return locked;
}

bool TReglement::lockEcheancier(const QString &tiersID)
{
    return (schedule_->ReglementID() == id() || schedule_->LoadReglement(id(), tiersID)) && schedule_->Lock();
}

bool TReglement::UnlockRecord()
{
    if (schedule_)
        schedule_->Unlock();
    unlockRelated();
    return TAppObjDB::UnlockRecord();
}

// Saving and deleting

bool TReglement::runLocked(const QString &tiersID, const std::function<bool()> &work)
{
    const bool locked = succeeds([&] { return lockTiers(tiersID) && lockLinkedDocuments(); });
    if (!locked)
        reportErrors();
    const bool done = locked && transactAndReport([&] { return succeeds(work); });

    if (done && schedule_)
        schedule_->Unlock();
    // A running edit keeps its locks until it has been saved.
    if (done || State() != osEdit || !hasOption(ooLockRecord))
        unlockRelated();
    return done;
}

bool TReglement::DoWrite()
{
    GetErrors().clear();
    return !inEditOrInsert() || runLocked(tiers(), [this] { return writeAll(); });
}

bool TReglement::writeAll()
{
    CHECK_INVARIANT(!hasOption(ooSQLBatch));
    if (schedule_)
        schedule_->write(true);
    const Currency formerAmount = State() == osEdit ? mustBeStored().amount : 0;
    moveBalance(GetDatabase(), side_, tiers(), formerAmount - amount());

    const Currency allocated = storedAllocations().sum;
    if (allocated > amount())
        throw Error(LoadText(Text::OverAllocated));
    field("rgAffected").SetAsCurrency(allocated);
    field("rgAllAffected").SetAsBoolean(allocated == amount());
    field("rgType").SetAsString(side_.paymentType);
    if (changesWhatTheAccountsHold())
        field("rgTrans").SetAsBoolean(false);

    onRollback([this, isStored = State() == osEdit] { field("rgTiersID").SetReadOnly(isStored); });
    field("rgTiersID").SetReadOnly(true);
    return TAppObjDB::DoWrite();
}

QString TReglement::describe(TextId text, const Stored &payment)
{
    const QVariant name = LookupValue(payment.tiersID, field("fldNomTiers").lookup());
    return FormatText(text, formatDate(payment.date), valueAs<QString>(name), payment.amount,
                      GetCurrencySymbol());
}

void TReglement::refuseIfTheAccountsKeepIt()
{
    if (CanUnlockTransferred() || !GetAppVars().HasArchiving())
        return;
    if (const Stored payment = mustBeStored(); payment.transferred)
        throw Error(describe(TransferredStays, payment));
}

bool TReglement::ConfirmTransferredChange()
{
    if (hasOption(ooSilent) || CanUnlockTransferred())
        return true;
    refuseIfTheAccountsKeepIt();
    const Stored payment = mustBeStored();
    return !payment.transferred || confirm(describe(DeleteTransferred, payment), Answer::No);
}

bool TReglement::DoDelete()
{
    GetErrors().clear();
    QString code;
    const bool cleared = succeeds([&] {
        code = mustBeStored().tiersID;
        if (!ConfirmTransferredChange())
            return false;
        if (hasOption(ooPurge)) {
            if (!allocatedDocuments().isEmpty())
                throw Error(::tr("Ce règlement paie encore une échéance, qui serait due de nouveau."));
            return true;
        }
        if (!schedule_)
            makeEcheancier(code);
        return lockEcheancier(code) && schedule_->ClearEcheancesNetting();
    });
    if (!cleared) {
        reportErrors();
        return false;
    }

    const bool deleted = runLocked(code, [this] { return deleteAll(); });
    if (!schedule_)
        return deleted;
    if (deleted)
        schedule_->LoadReglement(NoKey, QString());
    else if (State() == osEdit)
        schedule_->Reload();
    else
        schedule_->Cancel();
    return deleted;
}

bool TReglement::deleteAll()
{
    CHECK_INVARIANT(!hasOption(ooSQLBatch));
    if (schedule_)
        schedule_->write(false);
    const Stored payment = mustBeStored();
    moveBalance(GetDatabase(), side_, payment.tiersID, payment.amount);
    // An allocation whose due date has gone is in no schedule.
    GetDatabase().execute("DELETE FROM EchReg WHERE egrgID=?", {id()});
    return TAppObjDB::DoDelete();
}

QString TObjEcheance::unchangedCondition() const
{
    return "(COALESCE(ehEtat,'')=" + SQLTextLiteral(valueAs<QString>(field("ehEtat").LoadedValue())) + ')';
}

void TObjEcheance::BindTable()
{
    TableName = "Echeance";
    KeyFields = "ehID";
    setOption(ooCounterKeys);
    setOption(ooExportable, false);
    setOption(ooImportable, false);
    addMaintainedColumns({"ehMontant", "ehSoldeDu", "ehSoldee", "ehDate", "ehTypePaie"});
}
