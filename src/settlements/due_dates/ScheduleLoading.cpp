// Whose schedule it is, how it is loaded and locked, and how its changes are told.

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "settlements/due_dates/ScheduleContent.h"
#include "settlements/due_dates/ScheduleRows.h"

#include <QScopeGuard>

namespace {

constexpr TextId AmountsHaveChanged{3434};
constexpr TextId NoThirdParty{3448};
constexpr TextId TheDocument{3449};

constexpr char Columns[] = "ehID,ehIDDoc,ehType,ehNbrJ,ehJour,ehDate,ehSoldee,ehSoldeDu,ehAcompte,ehMoisCpt,"
                           "ehMontant,ehModePmnt,ehTypePaie";

TEcheance dueDateOf(const Rows &row)
{
    TEcheance due;
    int column = 0;
    due.ehID = int(row.integer(column++));
    due.ehIDDoc = int(row.integer(column++));
    due.ehType = row.boolean(column++);
    due.ehNbrJ = int(row.integer(column++));
    due.ehJour = int(row.integer(column++));
    due.ehDate = row.dateTime(column++).date();
    due.ehSoldee = row.boolean(column++);
    due.ehSoldeDu = row.money(column++);
    due.ehAcompte = row.boolean(column++);
    due.ehMoisCpt = row.boolean(column++);
    due.ehMontant = row.money(column++);
    due.ehModePmnt = row.text(column++);
    due.ehTypePaie = row.text(column++);
    due.documentNumber = row.text(column++);
    due.thirdParty = row.text(column);
    due.stored = EcheanceRecord(due);
    return due;
}

QHash<int, Currency> storedOpenAmounts(const TEcheances &echeances)
{
    QHash<int, Currency> amounts;
    for (const TEcheance *due : echeances) {
        if (due->stored)
            amounts.insert(due->ehID, due->stored->ehSoldeDu);
    }
    return amounts;
}

} // namespace

TEcheancier::TEcheancier(const TradeSide &side, QString tiersID)
    : side_(side), tiersID_(std::move(tiersID)), documentLocks_(side.documentTable, side.sql("veID"))
{
}

TEcheancier::~TEcheancier() = default;

bool TEcheancier::refuse(const QString &reason)
{
    lastError_ = reason;
    if (!Silent && !reason.isEmpty())
        showError(reason);
    return false;
}

bool TEcheancier::attempt(const std::function<void()> &work)
{
    lastError_.clear();
    try {
        work();
        return true;
    } catch (const Error &error) {
        return refuse(error.message());
    }
}

// Whose schedule it is

bool TEcheancier::LoadDocument(int documentID, const std::optional<QString> &tiersID)
{
    return load(documentID, NoKey, tiersID);
}

bool TEcheancier::LoadReglement(int reglementID, const std::optional<QString> &tiersID)
{
    return load(NoKey, reglementID, tiersID);
}

bool TEcheancier::Refresh()
{
    return load(NoKey, NoKey, {});
}

bool TEcheancier::load(int documentID, int reglementID, const std::optional<QString> &tiersID)
{
    if (documentID != documentID_ || reglementID != reglementID_) {
        Unlock();
        changedHands_ = errorsShown_ = false;
    }
    documentID_ = documentID;
    reglementID_ = reglementID;
    tiersID_ = tiersID.value_or(tiersID_);
    return Reload();
}

bool TEcheancier::Cancel()
{
    Unlock();
    return Reload();
}

void TEcheancier::SetTiersID(const QString &code)
{
    if (sameText(code, tiersID_))
        return;
    changedHands_ |= !std::exchange(tiersID_, code).isEmpty();
    // What the owner has validated must reach the tables.
    if (saving_)
        return;
    // A document keeps its due dates, so it keeps their locks: somebody who waits for one would get it.
    documentID_ == NoKey ? Cancel() : Reload();
}

void TEcheancier::SetDocumentID(int documentID)
{
    if (documentID == documentID_)
        return;
    const bool nothingStored = echeances_.Deleted.isEmpty() && storedOpenAmounts(echeances_).isEmpty();
    if (!locked_ || !nothingStored) {
        LoadDocument(documentID);
        return;
    }
    documentID_ = documentID;
    for (TEcheance *due : echeances_)
        due->ehIDDoc = documentID;
    Changed();
}

void TEcheancier::SetReglementID(int reglementID)
{
    for (TEchReg &allocation : echRegs_) {
        if (allocation.egID == NotStored)
            allocation.egrgID = reglementID;
    }
    reglementID_ = reglementID;
}

void TEcheancier::SetBaseDate(QDate date)
{
    if (date.isValid())
        baseDateMoved_ = std::exchange(baseDate_, date) != date;
}

// Loading

TEcheancier::Content TEcheancier::content() const
{
    return {echeances_.values(), echeances_.Deleted, echRegs_};
}

void TEcheancier::setContent(const Content &content)
{
    echeances_.replace(content.dues);
    echeances_.Deleted = content.deleted;
    echRegs_ = content.allocations;
    baseDateMoved_ = false;
    RefreshView();
}

bool TEcheancier::Reload()
{
    ++loads_;
    if (attempt([this] { read(); }))
        return true;
    Unlock();
    setContent({});
    return false;
}

void TEcheancier::read()
{
    askedOnce_ = false;
    if (isPreview())
        return setContent({});

    FindTiersID();
    QList<TEcheance> dues = LoadEcheances();
    if (tiersID_.isEmpty() && !dues.isEmpty())
        throw Error(FormatText(NoThirdParty, LoadText(TheDocument)));

    QHash<int, int> numbers;
    for (const TEcheance *due : echeances_)
        numbers.insert(due->ehID, due->number);
    for (TEcheance &due : dues)
        due.number = numbers.value(due.ehID);
    setContent({.dues = dues, .allocations = LoadEchRegs(dues)});
}

void TEcheancier::FindTiersID()
{
    if (!tiersID_.isEmpty() || (!hasPayment() && documentID_ == NoKey))
        return;
    const QString sql = hasPayment() ? "SELECT rgTiersID FROM Reglement WHERE rgID=?"
                                     : side_.sql("SELECT veTiersID FROM PceVenEnt WHERE veID=?");
    tiersID_ = valueAs<QString>(GetAppDatabase().value(sql, {hasPayment() ? reglementID_ : documentID_}));
}

QList<TEcheance> TEcheancier::LoadEcheances() const
{
    QHash<int, TEcheance> found;
    const auto take = [&](const QString &source, const QVariant &key, int only) {
        const QString select = QString("SELECT ") + Columns + side_.sql(",veNumero,veTiersID");
        for (Rows row = GetAppDatabase().query(select + source, {key}); row.next();) {
            const TEcheance due = dueDateOf(row);
            if (only == NoKey || due.ehID == only)
                found.insert(due.ehID, due);
        }
    };
    const QString ofThisSide = side_.sql(" FROM Echeance LEFT JOIN PceVenEnt ON ehIDDoc=veID WHERE ehType=") +
                               SQLBoolToStr(side_.isPurchases);

    if (documentID_ != NoKey) {
        take(ofThisSide + " AND ehIDDoc=?", documentID_, SingleEchID);
    } else if (!tiersID_.isEmpty()) {
        const QString open = " AND (ehSoldee=" + SQLBoolToStr(false) + " OR ehSoldeDu<>0)";
        take(side_.dueDatesOf("?") + (ShowAll && !hasPayment() ? QString() : open), tiersID_, SingleEchID);
        // All of them, always: what the payment has left is worked out from its allocations.
        if (hasPayment())
            take(ofThisSide + " AND ehID IN (SELECT egehID FROM EchReg WHERE egrgID=?)", reglementID_, NoKey);
    }

    QList<TEcheance> dues = found.values();
    std::ranges::sort(dues, {}, [](const TEcheance &due) { return std::pair(due.ehDate, due.ehID); });
    return dues;
}

TEchRegs TEcheancier::LoadEchRegs(const QList<TEcheance> &dues) const
{
    QList<int> keys;
    for (const TEcheance &due : dues)
        keys << due.ehID;
    TEchRegs allocations;
    if (keys.isEmpty())
        return allocations;

    const QString sql = "SELECT egID,egehID,egrgID,egMontant FROM EchReg WHERE " + SQLKeyIn("egehID", keys);
    for (Rows row = GetAppDatabase().query(sql); row.next();)
        allocations.append({int(row.integer(0)), int(row.integer(1)), int(row.integer(2)), row.money(3)});
    return allocations;
}

// What it holds

TEcheance *TEcheancier::FindBySoldeDu(bool includeSettled, Currency open) const
{
    for (TEcheance *due : echeances_) {
        if (due->ehSoldeDu == open && (includeSettled || !due->ehSoldee))
            return due;
    }
    return nullptr;
}

Currency TEcheancier::GetTotalMontant(bool includeSettled) const
{
    Currency total;
    for (const TEcheance *due : echeances_)
        total += includeSettled || !due->ehSoldee ? due->ehMontant : 0;
    return total;
}

Currency TEcheancier::GetTotalSoldeDu() const
{
    Currency total;
    for (const TEcheance *due : echeances_)
        total += due->ehSoldee ? 0 : due->ehSoldeDu;
    return total;
}

int TEcheancier::GetCountWithoutAcompte() const
{
    return int(std::ranges::count(echeances_, false, &TEcheance::ehAcompte));
}

// Locks

bool TEcheancier::BeforeChange()
{
    if (OnBeforeChange)
        OnBeforeChange();
    return CanEdit();
}

bool TEcheancier::CanEdit()
{
    return (!OnCanEdit || OnCanEdit()) && Lock();
}

QList<TEcheancier::Lockable> TEcheancier::lockables()
{
    if (NoLock)
        return {};
    QList<int> allocations, documents, dueDates;
    for (const TEchReg &allocation : std::as_const(echRegs_)) {
        if (allocation.egID != NotStored)
            allocations << allocation.egID;
    }
    for (const TEcheance *due : echeances_) {
        if (due->stored && lockLinked_)
            documents << due->ehIDDoc;
        if (due->stored && !SkipEchLock)
            dueDates << due->ehID;
    }
    return {{&allocationLocks_, allocations}, {&documentLocks_, documents}, {&dueDateLocks_, dueDates}};
}

bool TEcheancier::takeLocks()
{
    lastError_.clear();
    return std::ranges::all_of(lockables(), [](const Lockable &rows) { return rows.group->lock(rows.keys); });
}

bool TEcheancier::lockAndRead()
{
    // Only what is read under its lock is sure to stay as it is, and each reading may bring new rows.
    const auto isHeld = [](const Lockable &rows) { return rows.group->holds(rows.keys); };
    do {
        if (!takeLocks() || !Reload())
            return false;
    } while (!std::ranges::all_of(lockables(), isHeld));
    return true;
}

bool TEcheancier::Lock()
{
    if (locked_) {
        locksLapsed_ = locksLapsed_ && !takeLocks();
        return !locksLapsed_;
    }

    const QHash<int, Currency> shown = storedOpenAmounts(echeances_);
    if (!lockAndRead()) {
        Unlock();
        return false;
    }
    locked_ = true;

    const QHash<int, Currency> current = storedOpenAmounts(echeances_);
    const bool overtaken = std::any_of(shown.keyBegin(), shown.keyEnd(), [&](int ehID) {
        return !current.contains(ehID) || current[ehID] != shown[ehID];
    });
    if (overtaken && !Silent && treeList_ && treeList_->view())
        showInformation(LoadText(AmountsHaveChanged));
    return true;
}

void TEcheancier::Unlock()
{
    locked_ = locksLapsed_ = false;
    for (LockGroup *group : {&documentLocks_, &allocationLocks_, &dueDateLocks_})
        group->release();
}

// Telling

TTreeListEcheancier &TEcheancier::GetTreeList()
{
    if (!treeList_) {
        treeList_ = create<TTreeListEcheancier>(*this);
        RefreshView();
    }
    return *treeList_;
}

void TEcheancier::commitEditor()
{
    if (treeList_)
        treeList_->commitEditor();
}

void TEcheancier::RefreshView()
{
    const bool followsTerms =
        locked_ && documentID_ != NoKey && RecalcDatesOnRefresh && !valueAs<QString>(modeRegID_).isEmpty();
    if (isPreview() || (followsTerms && std::exchange(baseDateMoved_, false)))
        echeances_.RecalcDates(baseDate_);
    if (treeList_ && ViewActive)
        treeList_->synchronize();
}

bool TEcheancier::CanNotify() const
{
    return !generating_ && !inAcompte_ && !HoldRecalc && !(Montant.isZero() && echeances_.Count() == 0);
}

void TEcheancier::SetUpdating(bool begin)
{
    updateCount_ = std::max(updateCount_ + (begin ? 1 : -1), 0);
    if (changePending_)
        Changed();
}

void TEcheancier::Changed()
{
    changePending_ = updateCount_ > 0;
    if (changePending_)
        return;
    const auto forgetCurrent = qScopeGuard([this] { currentNumber_ = 0; });
    RefreshView();
    if (NotifyEnabled && OnChange)
        OnChange();
}
