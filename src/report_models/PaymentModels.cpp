// Payments received and made, and the remittances in which they go to the bank.

#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Tables.h"

using namespace Stationery;

namespace {

constexpr char BankName[] = "COALESCE(NULLIF(bqNom, ''), NULLIF(rgbqID, ''), 'Sin banco')";

QString bankWithAccount()
{
    return QString("unir('  ·  ', @bqNom || @bqID || 'Sin banco', %1)").arg(BankAccount);
}

QString payments(Side side)
{
    return side.word("Cobros", "Pagos");
}

Rows paymentRows(TEpReport &report, Side side, const QString &name, const QString &order)
{
    return Rows(report, payments(side) + name, side,
                {from("Reglement"), maybe("Client", "clID", "rgTiersID"), maybe("Banque", "bqID", "rgbqID")},
                order)
        .where("rgType", ViewCriterion::Equal, "{payer}");
}

Table totalsBy(const Rows &rows, const Cell &key, const QString &heading)
{
    return {
        .rows = rows,
        .cells = {key, count("Número", "COUNT(rgID)").summed(), money("Importe", "SUM(rgMontant)").summed()},
        .heading = heading};
}

/// The order is the user's, so the totals are tables of their own and no groups.
QList<Table> paymentTables(TEpReport &report, Side side, bool withHeading)
{
    return {
        {.rows = paymentRows(report, side, {}, "rgDate rgID"),
         .cells = {date("Fecha", "rgDate"), partyCode("rgTiersID"), line("Nombre", "clNom"),
                   line("NIF", "clCIF", 23), words("Medio de pago", "rgTypeReg", 38),
                   line("Banco", BankName, 44), money("Importe", "rgMontant").summed(),
                   money("Sin asignar", "rgMontant - COALESCE(rgAffected, 0)").sparse().summed()},
         .heading = withHeading ? payments(side) : QString()},
        totalsBy(paymentRows(report, side, "PorBanco", "Banco").per("bqID").inFixedOrder(),
                 text("Banco", BankName), payments(side) + " por banco"),
        totalsBy(paymentRows(report, side, "PorMedio", "rgTypeRegTexto").inFixedOrder(),
                 words("Medio de pago", "rgTypeReg"), payments(side) + " por medio de pago"),
    };
}

void describePayments(TEpReport &report, Side side)
{
    describeList(report, side.word("Cobros de clientes", "Pagos a proveedores"),
                 paymentTables(report, side, false), WidePageWidth);
}

void describeAccountantsPayments(TEpReport &report)
{
    const QList<Table> received = paymentTables(report, Sales, true);
    describeList(report, "Cobros y pagos", received + paymentTables(report, Purchases, true), WidePageWidth);
}

void describeRemittances(TEpReport &report, Side side)
{
    describeList(report, side.word("Cobros por banco", "Pagos por banco"),
                 {{paymentRows(report, side, {}, "bqID rgDate rgID"),
                   {date("Fecha", "rgDate"), partyCode("rgTiersID"), text("Nombre", "clNom"),
                    words("Medio de pago", "rgTypeReg", 38), money("Importe", "rgMontant").summed()},
                   {{"bqID", bankWithAccount()}}}});
}

void describeDirectDebits(TEpReport &report)
{
    const Rows debits(report, "Adeudos", Sales,
                      {from("CSB19"), maybe("Banque", "bqID", "csbqID"), maybe("EchCSB", "eccsID", "csID"),
                       maybe("Echeance", "ehID", "ecehID"), maybe("PceVenEnt", "veID", "ehIDDoc", "{ownDue}"),
                       maybe("Client", "clID", "veTiersID")},
                      "csID veTiersID ehDate ecID");
    // Until its file is written, a remittance debits what is still open.
    constexpr char Debit[] =
        "COALESCE(ecMontant, CASE WHEN ehTypePaie <> 'RCB' THEN 0 WHEN ehEtat <> 'S' THEN ehMontant "
        "WHEN ehSoldee = 0 AND ehSoldeDu > 0 THEN ROUND(ehSoldeDu, 2) ELSE 0 END)";
    const QString account =
        "COALESCE(NULLIF(" + spaced({"clAgence", "clGuichet", "clCleRIB", "clCpteRIB"}) + ", ''), clIBAN)";
    describeList(
        report, "Remesas de recibos",
        {{debits,
          {partyCode("veTiersID"), text("Nombre", "COALESCE(clNom, veNom)"), text("Cuenta", account, 58),
           documentNumber(), date("Vence", "ehDate"), words("Estado", "ehEtat", 24),
           money("Importe", Debit).summed()},
          {{"csID",
            QString("unir('  ·  ', 'Remesa ' + @csID, fecha(@csDate), %1)").arg(bankWithAccount())}}}},
        WidePageWidth);
}

} // namespace

QList<ShippedModel> paymentModels()
{
    using namespace print_screens;
    return {
        {RecordType::CustomerPayment, ListModel, describing(describePayments, Sales)},
        {RecordType::SupplierPayment, ListModel, describing(describePayments, Purchases)},
        {AccountantsPayments, "Cobros y pagos", describeAccountantsPayments},
        {CustomerRemittances, "Por banco", describing(describeRemittances, Sales)},
        {SupplierRemittances, "Por banco", describing(describeRemittances, Purchases)},
        {RecordType::Remittance, ListModel, describeDirectDebits},
    };
}
