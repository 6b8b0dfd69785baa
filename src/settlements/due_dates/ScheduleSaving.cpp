// The save of a schedule. Every step throws on failure, which rolls all of them back.

#include "foundation/company/Database.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/SettlementLinks.h"
#include "settlements/due_dates/ScheduleContent.h"
#include "settlements/remittances/RemittanceBooks.h"
#include "settlements/third_parties/Balances.h"

#include <QScopedValueRollback>

namespace {

constexpr TextId NoKeys{3266};

/// The columns of one row with their values.
class RowWriter {
public:
    RowWriter(QString table, QString prefix) : table_(std::move(table)), prefix_(std::move(prefix)) {}

    template <class T>
    void set(const QString &name, const T &value)
    {
        names_ << prefix_ + name;
        values_ << SQLBoundValue(toValue(value));
    }

    void insert(int key)
    {
        set("ID", key);
        sign("Crea");
        sign("Modi");
        const QString places = QString("?,").repeated(names_.size()).chopped(1);
        GetAppDatabase().execute(
            "INSERT INTO " + table_ + " (" + names_.join(',') + ") VALUES (" + places + ')', values_);
    }

    qint64 update(const QString &where)
    {
        sign("Modi");
        return GetAppDatabase().execute(
            "UPDATE " + table_ + " SET " + names_.join("=?,") + "=? WHERE " + where, values_);
    }

private:
    void sign(const QString &event)
    {
        set(event + "Date", now());
        set(event + "User", GetAppDatabase().GetAppUser().UserCode);
    }

    QString table_;
    QString prefix_;
    QStringList names_;
    QVariantList values_;
};

RowWriter rowOf(const EcheanceRecord &due)
{
    RowWriter row("Echeance", "eh");
    row.set("IDDoc", due.ehIDDoc);
    row.set("Acompte", due.ehAcompte);
    row.set("Date", due.ehDate);
    row.set("Jour", due.ehJour);
    row.set("MoisCpt", due.ehMoisCpt);
    row.set("Montant", due.ehMontant);
    row.set("NbrJ", due.ehNbrJ);
    row.set("Soldee", due.ehSoldee);
    row.set("SoldeDu", due.ehSoldeDu);
    row.set("Type", due.ehType);
    row.set("ModePmnt", due.ehModePmnt);
    row.set("TypePaie", due.ehTypePaie);
    return row;
}

RowWriter rowOf(const TEchReg &allocation)
{
    RowWriter row("EchReg", "eg");
    row.set("ehID", allocation.egehID);
    row.set("rgID", allocation.egrgID);
    row.set("Montant", allocation.egMontant);
    return row;
}

/// Finds the row of a due date only while what it adds to the balance is what was loaded.
QString stillAsLoaded(const EcheanceRecord &stored)
{
    const auto equals = [](const QString &column, Currency amount) {
        return SQLRound("COALESCE(" + column + ",0)-(" + SQLCurrToStr(amount) + ')') + "=0";
    };
    const QString no = SQLBoolToStr(false);
    return "ehID=" + SQLIntToStr(stored.ehID) + " AND " + equals("ehMontant", stored.ehMontant) + " AND " +
           equals("ehSoldeDu", stored.ehSoldeDu) + " AND COALESCE(ehSoldee," + no + ')' +
           (stored.ehSoldee ? "<>" : "=") + no;
}

void expectRow(qint64 rowsChanged)
{
    if (rowsChanged == 0)
        throw Error(
            ::tr("Une échéance a été réglée, modifiée ou supprimée entre-temps. Rien n'a été enregistré : "
                 "annulez vos modifications et recommencez."));
}

/// The first of `count` consecutive keys.
int takeKeys(const QString &table, qsizetype count)
{
    if (count == 0)
        return NotStored;
    const auto first = convertValue<int>(GetAppDatabase().GetNextCounter(table, "0", int(count)));
    if (!first)
        throw Error(LoadText(NoKeys) + '\n' + GetAppDatabase().LastErrorText());
    return *first;
}

QList<int> keysToRewrite(const TEcheances &dues)
{
    QList<int> keys;
    for (const TEcheance *due : dues) {
        if (due->stored && due->Modified())
            keys << due->ehID;
    }
    return keys;
}

void deleteDueDate(const EcheanceRecord &stored)
{
    const auto &leaveRemittances = settlementLinks().removeFromRemittances;
    if (leaveRemittances && !leaveRemittances(stored.ehID))
        throw Error(Format(::tr("L'échéance du %s n'a pas pu être retirée de sa remise."),
                           formatDate(stored.ehDate)));
    expectRow(GetAppDatabase().execute(GetSQLDelete("Echeance", stillAsLoaded(stored))));
}

} // namespace

bool TEcheancier::Save(bool refresh)
{
    if (!attempt([&] { write(refresh); }))
        return false;
    Unlock();
    return true;
}

void TEcheancier::write(bool refresh)
{
    if (!locked_ || isPreview())
        return;
    const QScopedValueRollback saving(saving_, true);
    if (OnBeforeChange)
        OnBeforeChange();

    QList<int> otherPayments = echRegs_.RegsToUpdate;
    otherPayments.removeAll(reglementID_);
    LockGroup paymentLocks("Reglement", "rgID");
    if (!Lock() || !paymentLocks.lock(NoLock ? QList<int>() : otherPayments))
        throw EAbort();

    GetAppDatabase().transaction([&] {
        restoreOnRollback();
        // One that changes hands counts as modified, so that its row must still be as it was loaded.
        if (documentID_ != NoKey) {
            for (TEcheance *due : echeances_)
                due->thirdParty = tiersID_;
        }
        const QList<int> documents = TouchedDocIDs();
        const QList<int> rewritten = keysToRewrite(echeances_);
        const QMap<QString, Currency> before = sharesOfBalances();
        saveEcheances();
        saveEchRegs();
        updateOtherPayments(otherPayments);
        followDueDates(rewritten);
        UpdateTiersSolde(before);
        RefreshLinkedDocuments(documents);
        if (refresh)
            read();
        else
            RefreshView();
    });
    errorsShown_ = NoConfirm = false;
}

void TEcheancier::restoreOnRollback()
{
    GetAppDatabase().GetConnection().onRollback(
        [self = QPointer(this), loads = loads_, before = content(), changedHands = changedHands_] {
            if (!self || self->loads_ != loads)
                return;
            self->locksLapsed_ = self->locksLapsed_ || !self->locked_;
            self->locked_ = true;
            self->changedHands_ = changedHands;
            self->setContent(before);
        });
}

QList<int> TEcheancier::TouchedDocIDs() const
{
    QSet<int> documents;
    for (const EcheanceRecord &deleted : echeances_.Deleted)
        documents << deleted.ehIDDoc;
    for (const TEcheance *due : echeances_) {
        if (due->Modified())
            documents << due->ehIDDoc;
    }
    QList<int> keys = documents.values();
    std::ranges::sort(keys);
    return keys;
}

void TEcheancier::saveEcheances()
{
    for (TEcheance *due : QList(echeances_.begin(), echeances_.end())) {
        if (due->ehMontant.isZero()) {
            echRegs_.DeleteForEcheance(due->ehID);
            echeances_.DeleteItem(*due);
        }
    }
    for (const EcheanceRecord &deleted : std::exchange(echeances_.Deleted, {}))
        deleteDueDate(deleted);

    int nextKey = takeKeys("Echeance", std::ranges::count(echeances_, NotStored, &TEcheance::ehID));
    for (TEcheance *due : echeances_) {
        if (!due->Modified())
            continue;
        if (!due->stored || due->MontantAffecte() != due->AffecteOrigin())
            CHECK_INVARIANT(due->MontantAffecte() == echRegs_.sumForEcheance(due->ehID));
        if (due->stored) {
            expectRow(rowOf(*due).update(stillAsLoaded(*due->stored)));
        } else {
            CHECK_INVARIANT(due->ehIDDoc != NoKey);
            due->ehID = nextKey++;
            rowOf(*due).insert(due->ehID);
        }
        due->stored = EcheanceRecord(*due);
    }
}

void TEcheancier::saveEchRegs()
{
    const auto keyIs = [](int egID) { return "egID=" + SQLIntToStr(egID); };
    for (int egID : std::exchange(echRegs_.DeletedIDs, {}))
        expectRow(GetAppDatabase().execute(GetSQLDelete("EchReg", keyIs(egID))));
    echRegs_.RegsToUpdate.clear();

    int nextKey = takeKeys("EchReg", std::ranges::count(echRegs_, NotStored, &TEchReg::egID));
    for (TEchReg &allocation : echRegs_) {
        if (!std::exchange(allocation.Modified, false))
            continue;
        if (allocation.egID == NotStored)
            rowOf(allocation).insert(allocation.egID = nextKey++);
        else
            expectRow(rowOf(allocation).update(keyIs(allocation.egID)));
    }
}

void TEcheancier::updateOtherPayments(const QList<int> &payments) const
{
    if (payments.isEmpty())
        return;
    TAppDatabase &database = GetAppDatabase();
    const QString sql = "SELECT rgID,rgDate,rgMontant,(SELECT " + SQLSum("egMontant") +
                        " FROM EchReg WHERE egrgID=rgID) FROM Reglement WHERE " + SQLKeyIn("rgID", payments);
    for (const QVariantList &payment : database.rows(sql)) {
        const Currency amount = valueAs<Currency>(payment[2]);
        Currency allocated = valueAs<Currency>(payment[3]);
        if (amount.isZero() && !allocated.isZero() && !SpentCreditStays)
            allocated = giveBack(valueAs<int>(payment[0]), allocated);
        if (allocated > amount)
            throw Error(Format(::tr("Le règlement du %s compense cette échéance avec d'autres. Modifiez ou "
                                    "supprimez d'abord ce règlement."),
                               formatDate(valueAs<QDate>(payment[1]))));
        database.execute("UPDATE Reglement SET rgAffected=?,rgAllAffected=? WHERE rgID=?",
                         {toValue(allocated), allocated == amount, payment[0]});
    }
}

/// A payment of 0 settles due dates with credit notes. What these have given to due dates that have lost it
/// is open again, and so is what a credit note has paid of the document that it cancels.
Currency TEcheancier::giveBack(int payment, Currency unused) const
{
    TAppDatabase &database = GetAppDatabase();
    const QString sql =
        side_.sql("SELECT egID,egMontant,ehID,ehSoldeDu,ehSoldee,ehIDDoc,veTiersID FROM EchReg INNER JOIN "
                  "Echeance ON ehID=egehID INNER JOIN PceVenEnt ON veID=ehIDDoc WHERE egrgID=? AND "
                  "egMontant*?>0 AND (egMontant<0 OR ehIDDoc=?) ORDER BY egID DESC");
    QList<int> reopened;
    for (const QVariantList &row : database.rows(sql, {payment, unused.sign(), CancelledDocument})) {
        const Currency given = valueAs<Currency>(row[1]);
        const Currency back = unused < 0 ? std::max(given, unused) : std::min(given, unused);
        if (back == given)
            database.execute("DELETE FROM EchReg WHERE egID=?", {row[0]});
        else
            database.execute("UPDATE EchReg SET egMontant=? WHERE egID=?", {toValue(given - back), row[0]});
        const auto open = valueAs<Currency>(row[3]);
        database.execute("UPDATE Echeance SET ehSoldeDu=?,ehSoldee=? WHERE ehID=?",
                         {toValue(open + back), false, row[2]});
        // What had been written off of it is owed again.
        if (valueAs<bool>(row[4]) && !open.isZero())
            moveBalance(database, side_, valueAs<QString>(row[6]), open);
        if (const auto &refreshDocument = settlementLinks().refreshDocument)
            refreshDocument(side_, valueAs<int>(row[5]));
        reopened << valueAs<int>(row[2]);
        unused -= back;
        if (unused.isZero())
            break;
    }
    followDueDates(reopened);
    database.execute(
        "DELETE FROM Reglement WHERE rgID=? AND NOT EXISTS (SELECT egID FROM EchReg WHERE egrgID=rgID)",
        {payment});
    return unused;
}

QMap<QString, Currency> TEcheancier::sharesOfBalances() const
{
    QMap<QString, Currency> shares;
    const auto add = [&shares](const EcheanceRecord &due) { shares[due.thirdParty] += due.shareOfBalance(); };
    for (const EcheanceRecord &deleted : echeances_.Deleted)
        add(deleted);
    for (const TEcheance *due : echeances_) {
        if (due->stored)
            add(*due->stored);
    }
    return shares;
}

void TEcheancier::UpdateTiersSolde(const QMap<QString, Currency> &before)
{
    changedHands_ = false;
    QMap<QString, Currency> changes = sharesOfBalances();
    for (const auto &[code, share] : before.asKeyValueRange())
        changes[code] -= share;
    for (const auto &[code, change] : std::as_const(changes).asKeyValueRange()) {
        if (!change.isZero())
            moveBalance(GetAppDatabase(), side_, code, change);
    }
}

void TEcheancier::RefreshLinkedDocuments(const QList<int> &documents) const
{
    const auto &refreshDocument = settlementLinks().refreshDocument;
    if (!refreshDocument || !(ForceLinkedRefresh || (lockLinked_ && !NoLinkedRefresh)))
        return;
    for (int document : documents) {
        if (!refreshDocument(side_, document))
            throw Error(
                ::tr("La pièce d'une échéance n'a pas pu être mise à jour. Rien n'a été enregistré."));
    }
}
