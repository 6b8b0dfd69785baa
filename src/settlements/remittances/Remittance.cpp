// Saving, locking and deleting a remittance. Its file is in settlements/remittances/RemittanceGeneration.cpp.

#include "settlements/remittances/Remittance.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "settlements/SharedTexts.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/RemittanceBooks.h"
#include "settlements/remittances/RemittanceEntries.h"

namespace {

constexpr TextId AskDeletePayments{12163};
constexpr TextId AmountRequired{12165};
constexpr TextId NoLinkKeys{12167};
constexpr TextId DueDateIsLocked{12169};
constexpr TextId CustomerIsLocked{12170};
constexpr TextId AskRemoveDueDate{12171};
constexpr TextId DueDatesHaveGone{12172};

bool anyRow(const QString &source, const QVariant &key)
{
    return valueAs<int>(GetAppDatabase().value("SELECT COUNT(*) FROM " + source, {key})) > 0;
}

/// Deletes the links that meet `condition`, and brings the totals of their remittances in line.
bool removeLinks(const QString &condition, bool noLocks)
{
    TAppDatabase &database = GetAppDatabase();
    QList<int> remittances;
    for (Rows row = database.query("SELECT DISTINCT eccsID FROM EchCSB WHERE " + condition); row.next();)
        remittances << int(row.integer(0));
    if (remittances.isEmpty())
        return true;

    LockGroup locks("CSB19", "csID");
    if (!noLocks && !locks.lock(remittances))
        return false;
    database.transaction([&] {
        database.execute(GetSQLDelete("EchCSB", condition));
        std::ranges::for_each(remittances, storeRemittanceTotal);
    });
    return true;
}

/// The payments themselves wouldn't object, being deleted in silence.
void refuseTransferredPayments(const QList<int> &payments)
{
    if (payments.isEmpty())
        return;
    const QString sql = "SELECT rgID FROM Reglement WHERE rgTrans<>? AND " + SQLKeyIn("rgID", payments);
    for (const QVariantList &row : GetAppDatabase().rows(sql, {false})) {
        const auto payment = create<TVyReglementClient>();
        payment->SetKeyValue(row.first());
        payment->refuseIfTheAccountsKeepIt();
    }
}

} // namespace

void TVyRemiseCSB19::closing()
{
    TAppObjDB::closing();
    UnlockRecord();
}

void TVyRemiseCSB19::BindTable()
{
    TableName = "CSB19";
    KeyFields = "csID";
    setOption(ooCounterKeys);
    setOption(ooExportable, false);
    setOption(ooImportable, false);
}

// What the tables hold

bool TVyRemiseCSB19::HasReglements() const
{
    return anyRow("EchCSB INNER JOIN EchReg ON egehID=ecehID WHERE eccsID=?", id());
}

QString TVyRemiseCSB19::GetRemiseBanque(int remittanceID)
{
    return valueAs<QString>(GetDatabase().value("SELECT csbqID FROM CSB19 WHERE csID=?", {remittanceID}));
}

QDate TVyRemiseCSB19::GetRemiseDate(int remittanceID)
{
    return valueAs<QDate>(GetDatabase().value("SELECT csDate FROM CSB19 WHERE csID=?", {remittanceID}));
}

QString TVyRemiseCSB19::GetSocieteValue(const QString &name, const QString &defaultValue)
{
    const QVariant value = GetDatabase().value("SELECT soValue FROM Societe WHERE soField=?", {name});
    return isNothing(value) ? defaultValue : valueAs<QString>(value);
}

// Loading

bool TVyRemiseCSB19::InitNewRecord()
{
    field("csDate").SetAsDate(today());
    const QVariant mainBank = GetDatabase().value("SELECT bqID FROM Banque WHERE bqPrincipale<>?", {false});
    if (!isNothing(mainBank))
        field("csbqID").SetValue(mainBank);
    return true;
}

bool TVyRemiseCSB19::DoLoad()
{
    if (!TAppObjDB::DoLoad())
        return false;
    selection_.ClearAll();
    return true;
}

bool TVyRemiseCSB19::RestoreValues()
{
    selection_.ClearAll();
    return TAppObjDB::RestoreValues();
}

// Locks

bool TVyRemiseCSB19::LockRecord()
{
    if (!TAppObjDB::LockRecord())
        return false;
    if (!recordLocks_.isEmpty())
        return true;

    const auto lock = [this](const QString &table, const QString &condition, TextId refusal) {
        const bool granted = GetDatabase().LockRecords(table, condition, recordLocks_, false);
        if (!granted && !hasOption(ooSilent))
            showError(LoadText(refusal));
        return granted;
    };
    const QString dueDates = "ehID IN (SELECT ecehID FROM EchCSB WHERE eccsID=" + SQLIntToStr(id()) + ')';
    const QString customers =
        "clID IN (SELECT veTiersID FROM Echeance INNER JOIN PceVenEnt ON veID=ehIDDoc WHERE " + dueDates +
        ')';
    if (lock("Echeance", dueDates, DueDateIsLocked) && lock("Client", customers, CustomerIsLocked))
        return true;
    UnlockRecord();
    return false;
}

bool TVyRemiseCSB19::UnlockRecord()
{
    const QString group = std::exchange(recordLocks_, {});
    if (!group.isEmpty() && AppDatabaseExists() && GetDatabase().GetConnected())
        GetDatabase().UnlockGroup(group);
    return TAppObjDB::UnlockRecord();
}

// Saving

bool TVyRemiseCSB19::DoValidate()
{
    try {
        if (!anyRow("Banque WHERE bqID=?", field("csbqID").Value()))
            GetErrors().AddError(LoadText(Text::RemittanceBankRequired), ekError, "csbqID");
        if (!field("csDate").GetAsDate().isValid())
            GetErrors().AddError(LoadText(Text::DateRequired), ekError, "csDate");
        if (selection_.total() + readRemittanceEntries(id()).total() <= 0)
            GetErrors().AddError(LoadText(AmountRequired), ekError, "csMontant");
        if (anyRow("EchCSB LEFT JOIN Echeance ON ehID=ecehID WHERE ehID IS NULL AND eccsID=?", id()))
            GetErrors().AddError(LoadText(DueDatesHaveGone));
    } catch (const DatabaseError &error) {
        GetErrors().AddError(error.message());
    }
    return TAppObjDB::DoValidate();
}

bool TVyRemiseCSB19::changeBooks(const std::function<bool()> &work)
{
    GetErrors().clear();
    return transactAndReport([&] {
        try {
            return work();
        } catch (const Error &error) {
            GetErrors().AddError(error.message());
            return false;
        }
    });
}

bool TVyRemiseCSB19::DoWrite()
{
    CHECK_INVARIANT(!hasOption(ooSQLBatch));
    return !inEditOrInsert() || changeBooks([this] {
        linkSelection();
        field("csMontant").SetAsCurrency(readRemittanceEntries(id()).total());
        connection()->afterCommit([self = QPointer(this)] {
            if (self)
                self->selection_.ClearAll();
        });
        return TAppObjDB::DoWrite();
    });
}

void TVyRemiseCSB19::linkSelection()
{
    if (selection_.Count() == 0)
        return;
    TAppDatabase &database = GetDatabase();
    auto key = convertValue<int>(database.GetNextCounter("EchCSB", "0", selection_.Count()));
    if (!key)
        throw Error(LoadText(NoLinkKeys) + '\n' + database.LastErrorText());

    const QString user = database.GetAppUser().UserCode;
    for (const TSelectedEcheance &due : selection_) {
        // The lock should rule this out, but a repair may have taken the lock away.
        if (!selection_.eligible(due.ehID))
            throw Error(Format(::tr("L'échéance du %s de %s a été réglée ou mise dans une autre remise "
                                    "entre-temps. Décochez-la."),
                               formatDate(due.date), due.customerName));
        setDueDateState(due.ehID, DueState::InRemittance);
        database.execute(
            "INSERT INTO EchCSB (ecID,ecehID,eccsID,ecCreaDate,ecCreaUser,ecModiDate,ecModiUser) "
            "VALUES (?,?,?,?,?,?,?)",
            {(*key)++, due.ehID, id(), now(), user, now(), user});
    }
}

// Deleting

bool TVyRemiseCSB19::DoDelete()
{
    CHECK_INVARIANT(!hasOption(ooSQLBatch));
    // Asked under the customers' locks, so that the payments named are those that go.
    QList<int> payments;
    if (DeletePayments || !hasOption(ooSilent))
        payments = TObjEcheanceVyClient::paymentsToDelete(readRemittanceEntries(id()).transmittedDueDates(),
                                                          LoadText(AskDeletePayments), false, DeletePayments);
    return changeBooks([&, showsProgress = !hasOption(ooSilent)] {
        refuseTransferredPayments(payments);
        releaseDueDates(payments, showsProgress);
        return TAppObjDB::DoDelete();
    });
}

void TVyRemiseCSB19::releaseDueDates(const QList<int> &payments, bool showsProgress)
{
    const QList<RemittanceEntry> entries = readRemittanceEntries(id()).all;
    RemittanceProgress progress(entries.size(), showsProgress);
    for (const RemittanceEntry &entry : entries) {
        progress.step();
        deleteRemittanceLink(entry.linkID);
        if (!entry.belongsHere)
            continue;
        if (!payments.isEmpty() && entry.state == DueState::Transmitted) {
            const auto due = create<TObjEcheanceVyClient>();
            due->SetKeyValue(entry.dueDateID);
            if (!due->DeleteReglements(payments))
                throw Error(
                    Format(::tr("Les règlements de la pièce %s n'ont pas pu être supprimés. La remise "
                                "est conservée."),
                           entry.documentNumber) +
                    '\n' + due->GetErrors().text());
        }
        setDueDateState(entry.dueDateID, DueState::Open);
    }
}

// Taking due dates out

bool TVyRemiseCSB19::ConfirmRemoveEcheance(int ehID)
{
    return !anyRow("EchCSB WHERE ecehID=?", ehID) || confirm(LoadText(AskRemoveDueDate));
}

bool TVyRemiseCSB19::RemoveEcheanceFromRemises(int ehID, bool noLocks)
{
    return removeLinks("ecehID=" + SQLIntToStr(ehID), noLocks);
}

bool TVyRemiseCSB19::RemoveDocumentEcheances(int documentID, bool noLocks)
{
    Cancel();
    return removeLinks(QString("eccsID=%1 AND ecehID IN (SELECT ehID FROM Echeance WHERE ehIDDoc=%2)")
                           .arg(SQLIntToStr(id()), SQLIntToStr(documentID)),
                       noLocks) &&
           Refresh();
}
