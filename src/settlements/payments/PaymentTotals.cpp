#include "settlements/payments/PaymentTotals.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"
#include "settlements/TradeSide.h"

void TEchRegInfos::Refresh(const TradeSide &side, const QString &thirdParty)
{
    QString ofDueDates = " WHERE ehType=" + SQLBoolToStr(side.isPurchases);
    QString ofPayments = " WHERE rgType=" + SQLTextLiteral(side.paymentType);
    QVariantList code;
    if (!thirdParty.isEmpty()) {
        ofDueDates += QString(" AND ehIDDoc IN (SELECT %1ID FROM %2 WHERE %1TiersID=?)")
                          .arg(side.documentPrefix, side.documentTable);
        ofPayments += " AND rgTiersID=?";
        code << thirdParty;
    }
    const auto sum = [&](const QString &column, const QString &source) {
        return valueAs<Currency>(
            GetAppDatabase().value("SELECT " + SQLSum(column) + " FROM " + source, code));
    };
    dueDates = {.total = sum("ehMontant", "Echeance" + ofDueDates),
                .allocated = sum("egMontant", "EchReg INNER JOIN Echeance ON ehID=egehID" + ofDueDates)};
    payments = {.total = sum("rgMontant", "Reglement" + ofPayments),
                .allocated = sum("rgAffected", "Reglement" + ofPayments)};
}
