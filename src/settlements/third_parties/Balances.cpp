#include "settlements/third_parties/Balances.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"

namespace {

constexpr TextId RecomputingCustomers{3284};
constexpr TextId RecomputingSuppliers{3285};

QString whereCode(const TradeSide &side)
{
    return " WHERE " + side.partyColumn("ID") + "=?";
}

QString updateOfBalance(const TradeSide &side, const QString &amount)
{
    return "UPDATE " + side.partyTable + " SET " + side.partyColumn("Solde") + '=' + SQLRound(amount);
}

/// An expression for a row of the third parties' table.
QString balanceByTheBooks(const TradeSide &side)
{
    const QString code = side.partyTable + '.' + side.partyColumn("ID");
    const QString writtenOff =
        "CASE WHEN ehSoldee<>" + SQLBoolToStr(false) + " THEN COALESCE(ehSoldeDu,0) ELSE 0 END";
    const QString due = "SELECT " + SQLSum("COALESCE(ehMontant,0)-" + writtenOff) + side.dueDatesOf(code);
    const QString paid = "SELECT " + SQLSum("rgMontant") +
                         " FROM Reglement WHERE rgType=" + SQLTextLiteral(side.paymentType) +
                         " AND rgTiersID=" + code;
    return QString("COALESCE(%1,0)+(%2)-(%3)").arg(side.partyColumn("SoldeInit"), due, paid);
}

} // namespace

void recalcBalance(TAppDatabase &database, const TradeSide &side, const QString &code, TaskProgress *progress)
{
    if (progress)
        progress->showStatus(LoadText(side.isPurchases ? RecomputingSuppliers : RecomputingCustomers));
    const QString update = updateOfBalance(side, balanceByTheBooks(side));
    if (code.isEmpty())
        database.execute(update);
    else
        database.execute(update + whereCode(side), {code});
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
    database.execute(updateOfBalance(side, "COALESCE(" + side.partyColumn("Solde") + ",0)+?") +
                         whereCode(side),
                     {toValue(amount), code});
}

Currency storedBalance(TAppDatabase &database, const TradeSide &side, const QString &code)
{
    const QString select = "SELECT " + side.partyColumn("Solde") + " FROM " + side.partyTable;
    return valueAs<Currency>(database.value(select + whereCode(side), {code}));
}
