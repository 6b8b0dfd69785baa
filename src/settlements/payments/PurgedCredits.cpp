#include "settlements/payments/PurgedCredits.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"
#include "settlements/TradeSide.h"
#include "settlements/third_parties/Balances.h"

namespace {

constexpr char Allocations[] = " FROM EchReg INNER JOIN Echeance ON ehID=egehID WHERE ";

/// Moves `share` of a due date to a new one that is written off.
void splitOff(const QVariant &dueDate, Currency share)
{
    TAppDatabase &database = GetAppDatabase();
    const auto key = convertValue<int>(database.GetNextCounter("Echeance", "0"));
    if (!key)
        throw Error(database.LastErrorText());
    database.execute(
        QString("INSERT INTO Echeance (ehID,ehMontant,ehSoldeDu,ehSoldee,%1) SELECT ?,?,?,?,%1 FROM Echeance "
                "WHERE ehID=?")
            .arg("ehIDDoc,ehType,ehDate,ehAcompte,ehModePmnt,ehTypePaie,ehMoisCpt,ehNbrJ,ehJour,ehCreaDate,"
                 "ehCreaUser,ehModiDate,ehModiUser"),
        {*key, toValue(share), toValue(share), true, dueDate});
    database.execute("UPDATE Echeance SET ehMontant=" + SQLRound("ehMontant-?") + " WHERE ehID=?",
                     {toValue(share), dueDate});
}

/// As much as the payment gives to other documents beyond its own amount, from the newest allocation back.
void writeOffExcess(const TradeSide &side, const QVariant &payment, int document)
{
    TAppDatabase &database = GetAppDatabase();
    const QString party = side.sql("(SELECT veTiersID FROM PceVenEnt WHERE veID=ehIDDoc)");
    const QList<QVariantList> others =
        database.rows("SELECT egID,egMontant,ehID,ehMontant," + party + Allocations +
                          "egrgID=? AND ehIDDoc<>? ORDER BY egID DESC",
                      {payment, document});
    Currency excess =
        -valueAs<Currency>(database.value("SELECT rgMontant FROM Reglement WHERE rgID=?", {payment}));
    for (const QVariantList &row : others)
        excess += valueAs<Currency>(row[1]);

    for (const QVariantList &row : others) {
        const Currency allocated = valueAs<Currency>(row[1]), share = std::min(allocated, excess);
        if (share <= 0)
            continue;
        excess -= share;
        if (share == allocated)
            database.execute("DELETE FROM EchReg WHERE egID=?", {row[0]});
        else
            database.execute("UPDATE EchReg SET egMontant=? WHERE egID=?",
                             {toValue(allocated - share), row[0]});
        if (share == valueAs<Currency>(row[3]))
            database.execute("UPDATE Echeance SET ehSoldeDu=ehMontant,ehSoldee=? WHERE ehID=?",
                             {true, row[2]});
        else
            splitOff(row[2], share);
        moveBalance(database, side, valueAs<QString>(row[4]), -share);
    }
}

} // namespace

void writeOffWhatItsCreditPaid(const TradeSide &side, int document)
{
    for (const QVariantList &payment : GetAppDatabase().rows(QString("SELECT DISTINCT egrgID") + Allocations +
                                                                 "ehIDDoc=? AND ehType=? AND egMontant<0",
                                                             {document, side.isPurchases}))
        writeOffExcess(side, payment[0], document);
}
