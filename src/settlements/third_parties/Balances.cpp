#include "settlements/third_parties/Balances.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"

namespace {

constexpr TextId RecomputingCustomers{3284};
constexpr TextId RecomputingSuppliers{3285};

/// An expression for a row of the third parties' table.
QString balanceByTheBooks(const TradeSide &side)
{
    const QString writtenOff =
        "CASE WHEN ehSoldee<>" + SQLBoolToStr(false) + " THEN COALESCE(ehSoldeDu,0) ELSE 0 END";
    const QString due =
        "SELECT " + SQLSum("COALESCE(ehMontant,0)-" + writtenOff) + side.dueDatesOf("Client.clID");
    const QString paid = "SELECT " + SQLSum("rgMontant") +
                         " FROM Reglement WHERE rgType=" + SQLTextLiteral(side.paymentType) +
                         " AND rgTiersID=Client.clID";
    return "COALESCE(clSoldeInit,0)+(" + due + ")-(" + paid + ')';
}

} // namespace

void recalcBalance(TAppDatabase &database, const TradeSide &side, const QString &code, TaskProgress *progress)
{
    if (progress)
        progress->showStatus(LoadText(side.isPurchases ? RecomputingSuppliers : RecomputingCustomers));
    const QString update = "UPDATE Client SET clSolde=" + SQLRound(balanceByTheBooks(side));
    if (code.isEmpty())
        database.execute(side.sql(update));
    else
        database.execute(side.sql(update + " WHERE clID=?"), {code});
    if (progress)
        progress->showPosition(0, 0);
}

void RecalcCustomerBalance(TAppDatabase &database, TaskProgress *progress, const QString &code)
{
    recalcBalance(database, salesSide(), code, progress);
}

void RecalcSupplierBalance(TAppDatabase &database, TaskProgress *progress, const QString &code)
{
    recalcBalance(database, purchaseSide(), code, progress);
}

void moveBalance(TAppDatabase &database, const TradeSide &side, const QString &code, Currency amount)
{
    const QString update = "UPDATE Client SET clSolde=" + SQLRound("COALESCE(clSolde,0)+?") + " WHERE clID=?";
    database.execute(side.sql(update), {toValue(amount), code});
}

Currency storedBalance(TAppDatabase &database, const TradeSide &side, const QString &code)
{
    return valueAs<Currency>(database.value(side.sql("SELECT clSolde FROM Client WHERE clID=?"), {code}));
}
