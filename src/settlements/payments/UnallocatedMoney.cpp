#include "settlements/payments/UnallocatedMoney.h"

#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"
#include "settlements/third_parties/Balances.h"

QStringList unallocatedMoney(const TradeSide &side, const QString &party)
{
    const QString symbol = GetAppParamsVy().GetCurrencySymbol();
    TAppDatabase &database = GetAppDatabase();
    QStringList texts;
    for (Rows row = database.query("SELECT rgDate,rgMontant,rgAffected FROM Reglement WHERE rgType=? AND "
                                   "rgAllAffected=? AND rgTiersID=? ORDER BY rgDate,rgID",
                                   {side.paymentType, false, party});
         row.next();) {
        if (const Currency left = row.money(1) - row.money(2); left > 0)
            texts << Format(side.isPurchases ? tr("paiement du %s, %n %s") : tr("règlement du %s, %n %s"),
                            formatDate(row.dateTime(0).date()), left, symbol);
    }
    for (Rows row = database.query(side.sql("SELECT veNumero,ehSoldeDu") + side.dueDatesOf("?") +
                                       " AND ehSoldee=? AND ehSoldeDu<0 ORDER BY ehDate,ehID",
                                   {party, false});
         row.next();)
        texts << Format(tr("avoir %s, %n %s"), row.text(0), -row.money(1), symbol);
    return texts;
}

Currency owedBy(const TradeSide &side, const QString &party, QDate day)
{
    TAppDatabase &database = GetAppDatabase();
    const auto later =
        valueAs<Currency>(database.value("SELECT " + SQLSum("ehSoldeDu") + side.dueDatesOf("?") +
                                             " AND ehSoldee=? AND ehSoldeDu>0 AND ehDate>=?",
                                         {party, false, toValue(day.addDays(1))}));
    return storedBalance(database, side, party) - later;
}
