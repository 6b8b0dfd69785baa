#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/RemittanceEntries.h"
#include "settlements/third_parties/Balances.h"
#include "tests/settlements/Shop.h"

#include "platform/values/Clock.h"

namespace {

Currency money(const QVariant &value)
{
    return valueAs<Currency>(value);
}

/// The amounts of the allocations by the key in `column`.
QMultiHash<int, Currency> allocationsBy(TAppDatabase &books, const QString &column)
{
    QMultiHash<int, Currency> allocations;
    for (const QVariantList &row : books.rows("SELECT " + column + ", egMontant FROM EchReg"))
        allocations.insert(valueAs<int>(row[0]), money(row[1]));
    return allocations;
}

Currency sumOf(const QList<Currency> &amounts)
{
    return std::accumulate(amounts.begin(), amounts.end(), Currency());
}

QStringList wrongDueDates(TAppDatabase &books)
{
    QStringList wrong;
    auto allocations = allocationsBy(books, "egehID");
    for (const QVariantList &row : books.rows("SELECT ehID, ehMontant, ehSoldeDu FROM Echeance")) {
        const int key = valueAs<int>(row[0]);
        const Currency amount = money(row[1]), open = money(row[2]);
        const QList<Currency> parts = allocations.values(key);
        const bool oneSign =
            std::ranges::all_of(parts, [&](Currency part) { return part.sign() == amount.sign(); });
        if (open != amount - sumOf(parts) || !oneSign || sumOf(parts).abs() > amount.abs())
            wrong << QString("%1 of %2 has %3 allocated and %4 open")
                         .arg(QString::number(key), amount.toString(), sumOf(parts).toString(),
                              open.toString());
        allocations.remove(key);
    }
    for (int key : allocations.uniqueKeys())
        wrong << QString("%1 has gone, but not its allocations").arg(key);
    return wrong;
}

QStringList wrongPayments(TAppDatabase &books)
{
    QStringList wrong;
    auto allocations = allocationsBy(books, "egrgID");
    for (const QVariantList &row :
         books.rows("SELECT rgID, rgMontant, rgAffected, rgAllAffected FROM Reglement")) {
        const int key = valueAs<int>(row[0]);
        const Currency amount = money(row[1]), allocated = sumOf(allocations.values(key));
        if (allocated > amount || money(row[2]) != allocated ||
            valueAs<bool>(row[3]) != (allocated == amount))
            wrong << QString("%1 of %2 has allocations of %3 and says %4")
                         .arg(QString::number(key), amount.toString(), allocated.toString(),
                              money(row[2]).toString());
        allocations.remove(key);
    }
    for (int key : allocations.uniqueKeys())
        wrong << QString("%1 has gone, but not its allocations").arg(key);
    return wrong;
}

QStringList wrongRemittances(TAppDatabase &books)
{
    QStringList wrong;
    for (const QVariantList &row : books.rows("SELECT csID, csMontant FROM CSB19")) {
        const int key = valueAs<int>(row[0]);
        if (const Currency debited = readRemittanceEntries(key).total(); money(row[1]) != debited)
            wrong << QString("%1 debits %2 and says %3")
                         .arg(QString::number(key), debited.toString(), money(row[1]).toString());
    }
    for (const QVariantList &row :
         books.rows("SELECT ecehID FROM EchCSB WHERE ecehID NOT IN (SELECT ehID FROM Echeance)"))
        wrong << QString("due date %1 has gone, but not its link").arg(valueAs<int>(row[0]));
    return wrong;
}

} // namespace

void Shop::addPaymentChecks()
{
    addBooksCheck("due date", wrongDueDates);
    addBooksCheck("payment", wrongPayments);
    addBooksCheck("remittance", wrongRemittances);
}

QList<int> Shop::bill(const QString &thirdParty, const QList<Currency> &amounts, const TradeSide &side) const
{
    const int document = db().GetNextCounter(side.documentTable, "1").toInt();
    insert(side.documentTable, {{side.sql("veID"), document},
                                {side.sql("veType"), side.isPurchases ? 56 : 11},
                                {side.sql("veNumero"), "F" + QString::number(document)},
                                {side.sql("veDate"), toValue(today())},
                                {side.sql("veTiersID"), thirdParty}});
    QList<int> keys;
    for (Currency amount : amounts) {
        const QDate date = today().addDays(keys.size());
        keys << db().GetNextCounter("Echeance", "1").toInt();
        insert("Echeance", {{"ehID", keys.last()},
                            {"ehIDDoc", document},
                            {"ehType", side.isPurchases},
                            {"ehDate", toValue(date)},
                            {"ehMontant", toValue(amount)},
                            {"ehSoldeDu", toValue(amount)},
                            {"ehTypePaie", "VRT"}});
    }
    recalcBalance(db(), side, thirdParty);
    return keys;
}

int Shop::payment(const QString &thirdParty, Currency amount, const QList<int> &dueDates,
                  const TradeSide &side)
{
    using Payment = std::unique_ptr<TReglement>;
    const Payment made =
        side.isPurchases ? Payment(create<TVyReglementFournisseur>()) : create<TVyReglementClient>();
    made->Append();
    fill(*made, {{"rgTiersID", thirdParty}, {"rgTypeReg", "VRT"}, {"rgMontant", toValue(amount)}});
    for (int dueDate : dueDates) {
        if (!made->GetEcheancier().AutoAllocate(dueDate))
            throw Error(QString("Nothing was allocated to due date %1").arg(dueDate));
    }
    save(*made);
    return valueAs<int>(made->GetKeyValue());
}

Currency Shop::openOf(int dueDate) const
{
    return money(db().value("SELECT ehSoldeDu FROM Echeance WHERE ehID=?", {dueDate}));
}
