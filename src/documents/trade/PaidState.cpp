#include "documents/trade/PaidState.h"

#include "business/company/ProductParameters.h"
#include "documents/DocumentKinds.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Format.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

void DueTotals::add(Currency amount, Currency stillOpen, bool settled)
{
    (settled ? settled_ : unsettled_) += amount;
    if (!settled)
        open_ += stillOpen;
}

QString DueTotals::paidState(bool depositDeducted) const
{
    if (open_.isZero())
        return PaidState::Paid;
    const bool somethingPaid = open_ != unsettled_ || !settled_.isZero() || depositDeducted;
    return somethingPaid ? PaidState::PartlyPaid : PaidState::Unpaid;
}

QStringList paidAmounts(const TradeSide &side, const QList<int> &documents)
{
    QStringList texts;
    if (documents.isEmpty())
        return texts;
    const auto typeOf = [&](DocRole role) { return findDocumentKind(side.family, role)->type; };
    // As the delete of a corrective invoice has it: the invoice gets the paid deposit of a supplier back, and
    // what the credit note of the correction had passed on.
    const QString goesBack =
        "veType=? AND (ehAcompte=? OR EXISTS (SELECT 1 FROM EchReg credited INNER JOIN Reglement ON "
        "rgID=credited.egrgID INNER JOIN Echeance credits ON credits.ehID=credited.egehID INNER JOIN "
        "PceVenEnt creditNote ON creditNote.veID=credits.ehIDDoc WHERE credited.egrgID=EchReg.egrgID AND "
        "rgMontant=0 AND credits.ehType=? AND creditNote.veType=? AND "
        "creditNote.veIDFactRect=PceVenEnt.veID))";
    // What a credit note has paid is owed again.
    const QString paysOthers =
        "veType=? AND egMontant<0 AND EXISTS (SELECT 1 FROM Reglement WHERE rgID=egrgID AND rgMontant=0)";
    const QString sql = side.sql("SELECT veNumero," + SQLSum("egMontant") +
                                 " FROM PceVenEnt INNER JOIN Echeance ON ehIDDoc=veID INNER JOIN EchReg ON "
                                 "egehID=ehID WHERE ehType=? AND " +
                                 SQLKeyIn("veID", documents) + " AND NOT (" + goesBack + ") AND NOT (" +
                                 paysOthers + ") GROUP BY veNumero ORDER BY veNumero");
    for (Rows row = GetAppDatabase().query(sql, {side.isPurchases, typeOf(DocRole::Corrective), true,
                                                 side.isPurchases, typeOf(DocRole::CreditNote),
                                                 typeOf(DocRole::CreditNote)});
         row.next();)
        texts << Format("%s: %n %s", row.text(0), row.money(1), GetAppParamsVy().GetCurrencySymbol());
    return texts;
}

bool refreshPaidState(const TradeSide &side, int documentKey)
{
    const StoredDocuments documents(side);
    const QVariantList header = documents.row("veType,veMontTTC,veNetPayer", documentKey);
    if (header.isEmpty())
        return false;

    DueTotals totals;
    for (Rows due = GetAppDatabase().query(
             "SELECT ehMontant,ehSoldeDu,ehSoldee FROM Echeance WHERE ehIDDoc=? AND ehType=?",
             {documentKey, side.isPurchases});
         due.next();)
        totals.add(due.money(0), due.money(1), due.boolean(2));

    const DocumentKind *kind = findDocumentKind(valueAs<int>(header[0]));
    const bool depositDeducted = valueAs<Currency>(header[1]) != valueAs<Currency>(header[2]);
    const QString state =
        kind && kind->isOwed() ? totals.paidState(depositDeducted) : PaidState::NotApplicable;
    return documents.mark(documentKey, {{"veDocPaye", state}});
}
