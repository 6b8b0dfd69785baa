#include "settlements/remittances/RemittanceSelection.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"
#include "settlements/remittances/RemittanceEntries.h"

#include <QScopeGuard>

QList<TSelectedEcheance> collectableDueDates(QDate from, QDate to)
{
    QString sql =
        QString("SELECT ehID,ehDate,veNumero,veNom,ehSoldeDu FROM Echeance INNER JOIN PceVenEnt ON "
                "veID=ehIDDoc WHERE ehTypePaie=? AND ehEtat=? AND ehSoldee=%1 AND ehType=%1 AND ehSoldeDu>0")
            .arg(SQLBoolToStr(false));
    if (from.isValid())
        sql += " AND ehDate>=" + SQLDateToStr(from);
    if (to.isValid())
        sql += " AND ehDate<" + SQLDateToStr(to.addDays(1));

    QList<TSelectedEcheance> dueDates;
    for (Rows row = GetAppDatabase().query(sql + " ORDER BY ehDate,ehID",
                                           {QString(Means::Receipt), QString(DueState::Open)});
         row.next();)
        dueDates << TSelectedEcheance{int(row.integer(0)), row.dateTime(1).date(), row.text(2), row.text(3),
                                      debitableAmount(row.money(4))};
    return dueDates;
}

TSelectedEcheances::TSelectedEcheances(TVyRemiseCSB19 &remittance)
    : remittance_(remittance), lockGroup_(TAppDatabase::newLockGroup())
{
}

std::optional<TSelectedEcheance> TSelectedEcheances::eligible(int ehID) const
{
    Rows row =
        GetAppDatabase().query("SELECT ehEtat,ehTypePaie,ehSoldee,ehSoldeDu,ehDate,veNom,"
                               "(SELECT COUNT(*) FROM EchCSB WHERE ecehID=ehID),"
                               "(SELECT COUNT(*) FROM EchCSB WHERE ecehID=ehID AND eccsID=?),veNumero "
                               "FROM Echeance INNER JOIN PceVenEnt ON veID=ehIDDoc WHERE ehID=? AND ehType=" +
                                   SQLBoolToStr(false),
                               {remittance_.id(), ehID});
    if (!row.next())
        return std::nullopt;

    const QString state = row.text(0);
    const bool inAnyRemittance = row.integer(6) > 0, inThisRemittance = row.integer(7) > 0;
    const bool isFree = state == DueState::Open ? !inThisRemittance
                                                : state == DueState::InRemittance && !inAnyRemittance &&
                                                      row.text(1) == Means::Receipt;
    const Currency open = row.boolean(2) ? 0 : debitableAmount(row.money(3));
    if (!isFree || open.isZero())
        return std::nullopt;
    return TSelectedEcheance{ehID, row.dateTime(4).date(), row.text(8), row.text(5), open};
}

bool TSelectedEcheances::mayGrow()
{
    if (remittance_.State() != osInsert && readRemittanceEntries(remittance_.id()).written)
        return false;
    return !remittance_.IsReadOnly() && remittance_.EnsureEditing(false);
}

bool TSelectedEcheances::lockAndAdd(int ehID, bool tellConflict)
{
    if (byKey_.contains(ehID))
        return true;
    TAppDatabase &database = GetAppDatabase();
    if (!database.Lock(TAppDatabase::BuildLockID("Echeance", {ehID}), {.group = lockGroup_})) {
        if (tellConflict)
            database.ShowLockConflict();
        return false;
    }
    auto unlock = qScopeGuard([&] { database.UnlockRecord("Echeance", {ehID}); });
    if (const auto due = eligible(ehID)) {
        byKey_.insert(ehID, items_.insert(items_.end(), *due));
        unlock.dismiss();
    }
    return true;
}

const TSelectedEcheance *TSelectedEcheances::AddEcheance(int ehID)
{
    if (mayGrow())
        lockAndAdd(ehID, true);
    return FindEcheance(ehID);
}

void TSelectedEcheances::addAll(const QList<int> &dueDates)
{
    if (!mayGrow())
        return;
    // One commit for all the locks, and no waiting for any of them.
    GetAppDatabase().transaction([&] {
        bool allGranted = true;
        for (int ehID : dueDates)
            allGranted = lockAndAdd(ehID, allGranted) && allGranted;
    });
}

void TSelectedEcheances::RemoveEcheance(int ehID)
{
    if (!byKey_.contains(ehID))
        return;
    items_.erase(byKey_.take(ehID));
    GetAppDatabase().UnlockRecord("Echeance", {ehID});
}

void TSelectedEcheances::ClearAll()
{
    if (items_.empty())
        return;
    items_.clear();
    byKey_.clear();
    if (AppDatabaseExists() && GetAppDatabase().GetConnected())
        GetAppDatabase().UnlockGroup(lockGroup_);
}

const TSelectedEcheance *TSelectedEcheances::FindEcheance(int ehID) const
{
    return byKey_.contains(ehID) ? &*byKey_[ehID] : nullptr;
}

Currency TSelectedEcheances::total() const
{
    Currency sum;
    for (const TSelectedEcheance &due : items_)
        sum += due.amount;
    return sum;
}
