// What third parties owe and are owed: outstanding amounts, statements, due dates and reminders.

#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Letterhead.h"
#include "report_models/Models.h"
#include "report_models/Sheets.h"

using namespace Stationery;

namespace {

/// What is left on a due date that was written off is owed no longer.
constexpr char Open[] = "CASE WHEN ehSoldee = 0 THEN ehSoldeDu ELSE 0 END";
constexpr char OwnOpenDueDate[] = "{ownDue} AND ehSoldee = 0";
/// What is at the bank, or on its way there, is debited; asked for, it would be paid twice.
constexpr char OwnDueToAskFor[] = "{ownDue} AND ehSoldee = 0 AND COALESCE(ehEtat, '') <> 'S' AND "
                                  "COALESCE(ehEtat, '') <> 'T'";

Cell openWhen(const QString &caption, const QString &condition, double width)
{
    return money(caption, "SUM(CASE WHEN " + condition + " THEN ehSoldeDu ELSE 0 END)", width)
        .sparse()
        .summed();
}

/// Between these two days, the second left out; either may be missing.
Cell age(const QString &caption, const QString &from, const QString &until, double width = 20)
{
    return openWhen(caption,
                    "ehMontant >= 0" + (from.isEmpty() ? "" : " AND COALESCE(ehDate, TODAY()) >= " + from) +
                        (until.isEmpty() ? "" : " AND ehDate < " + until),
                    width);
}

void describeOutstanding(TEpReport &report, Side side)
{
    Rows parties(report, "Saldos", side,
                 {from("Client"), maybe("PceVenEnt", "veTiersID", "clID"),
                  maybe("Echeance", "ehIDDoc", "veID", OwnOpenDueDate)},
                 "clID");
    parties.whereHolds("ConSaldo", "COUNT(ehID) > 0 OR MIN(clSolde) <> 0 OR MIN(clSoldeInit) <> 0");
    Rows payments(report, "Pagos", side, {from("Reglement")});
    payments.where("rgType", ViewCriterion::Equal, "{payer}").detailOf(parties, "rgTiersID", "clID");

    QList cells{
        text("Código", "clID", 21),
        text("Nombre", "clNom"),
        age("Sin vencer", "TODAY()", {}),
        age("Hasta 1 mes", "TODAY(-1)", "TODAY()", 21.5),
        age("1 a 2 meses", "TODAY(-2)", "TODAY(-1)"),
        age("Más de 2", {}, "TODAY(-2)"),
        openWhen("Abonos", "ehMontant < 0", 18),
        money("Pendiente", "SUM(ehSoldeDu)", 20).summed(),
        money("Saldo inic.", "clSoldeInit", 20).sparse().summed(),
        money("Sin asignar", "SUM(COALESCE(rgAffected, 0) - rgMontant)", 21).of(payments).sparse().summed(),
        money("Saldo", "clSolde", 20).summed()};
    if (side.isSales)
        cells << money("Riesgo máx.", "clEncoursM", 22).sparse();
    describeList(report, side.word("Saldos pendientes de clientes", "Saldos pendientes de proveedores"),
                 {{parties, cells}}, WidePageWidth);
}

void describeStatement(TEpReport &report, Side side)
{
    const Rows parties = addressees(report, side);
    Rows documents(report, "Documentos", side,
                   {from("PceVenEnt"), maybe("Echeance", "ehIDDoc", "veID", "{ownDue}")}, "veDate veNumero");
    // An order has a due date too, when it asks for a deposit.
    documents.whereHolds("SeDebe", "veType IN ({owed}) OR ehID IS NOT NULL")
        .per("veID")
        .detailOf(parties, "veTiersID", "clID");

    Letter letter(report, "Extracto de cuenta", parties);
    letter.compute("Periodo", "periodo()", Body);
    letter.table(
        {documents,
         {date("Fecha", "veDate"), documentNumber(), words("Documento", "veType"),
          money("Total", "veMontTTC", 20),
          money(side.word("A cobrar", "A pagar"), "SUM(ehMontant)", 20).summed(),
          money(side.word("Cobrado", "Pagado"), "SUM(ehMontant - ehSoldeDu)", 20).sparse().summed(),
          money("Saldado", "SUM(CASE WHEN ehSoldee = 0 THEN 0 ELSE ehSoldeDu END)", 19).sparse().summed(),
          money("Pendiente", QString("SUM(%1)").arg(Open), 21).sparse().summed()}});
    ReportBand &body = letter.body();
    noticeBelow(body, '!' + documents.hasRow(), "No hay documentos en este periodo.");

    const double top = roomBelow(body, 9, 5).top;
    fill(put<TEpShape>(body, "FondoDelSaldo", {96, top, 80, 9}), Tint);
    label(body, "TituloDelSaldo", {98, top + 2.2, 38}, "Saldo a día de hoy", {10, Accent, true});
    field(body, "SaldoActual", {138, top + 2.2, 36.5}, parties.field("clSolde"),
          Style{10, Accent, true}.right())
        .OnPrint = "this.DisplayFormat = formatoTotal;";
}

void describeDueDates(TEpReport &report, Side side)
{
    const Rows dueDates(report, "Vencimientos", side,
                        {from("Echeance"), with("PceVenEnt", "veID", "ehIDDoc")}, "ehDate veNumero ehID");
    const QString state =
        QString("CASE WHEN ehSoldee = 0 THEN CASE WHEN ehDate < TODAY() THEN 'Vencido' ELSE 'Pendiente' END "
                "WHEN ehSoldeDu = 0 THEN '%1' ELSE 'Saldado' END")
            .arg(side.word("Cobrado", "Pagado"));
    const QString month = "@ehDate ? ['Enero', 'Febrero', 'Marzo', 'Abril', 'Mayo', 'Junio', 'Julio', "
                          "'Agosto', 'Septiembre', 'Octubre', 'Noviembre', 'Diciembre']\n"
                          "    [@ehDate.getMonth()] + ' de ' + @ehDate.getFullYear() : 'Sin fecha'";
    describeList(
        report, side.word("Vencimientos de clientes", "Vencimientos de proveedores"),
        {{dueDates,
          {date("Vence", "ehDate"), documentNumber(), date("Fecha", "veDate"), partyCode("veTiersID"),
           line("Nombre", "veNom"), words("Medio de pago", "ehTypePaie", 38), line("Estado", state, 20),
           money("Importe", "ehMontant").summed(), money("Pendiente", Open).sparse().summed()},
          {{"YEAR(ehDate) * 100 + MONTH(ehDate)", month}}}},
        WidePageWidth);
}

/// It isn't deducted: the customer may have paid an older debt.
void addUnallocated(ReportBand &body, const Rows &payments)
{
    const QString amount =
        payments.field("SUM(rgMontant - COALESCE(rgAffected, 0))", "Sin asignar", ViewField::Money);
    const Box room = roomBelow(body, 5, 1);
    TEpRegion &row = region(body, "PagosSinAsignar", room, payments.name() + "['" + amount + "'] > 0");
    label(row, "TituloSinAsignar", {1.5, 0, 140},
          "Pagos suyos aún sin asignar a una factura, no descontados de este total");
    field(row, "ImporteSinAsignar", {room.width - 1.5 - AmountWidth, 0, AmountWidth},
          payments.name() + '.' + amount, Body.right())
        .OnPrint = "this.DisplayFormat = formatoImporte;";
}

void describePaymentReminder(TEpReport &report)
{
    Rows customers = addressees(
        report, Sales,
        {with("PceVenEnt", "veTiersID", "clID"), with("Echeance", "ehIDDoc", "veID", OwnDueToAskFor)});
    // Credit notes are listed against the invoices; who owes nothing after them gets no letter.
    customers.whereHolds("Debe", "SUM(ehSoldeDu) > 0");
    Rows dueDates(report, "Vencimientos", Sales,
                  {from("PceVenEnt"), with("Echeance", "ehIDDoc", "veID", OwnDueToAskFor)},
                  "ehDate veNumero");
    dueDates.detailOf(customers, "veTiersID", "clID");
    Rows payments(report, "Pagos", Sales, {from("Reglement")});
    payments.where("rgType", ViewCriterion::Equal, "{payer}").detailOf(customers, "rgTiersID", "clID");

    Letter letter(report, "Recordatorio de pago", customers);
    ownBank(report);
    letter.say("Saludo", "Estimados señores:");
    letter.say(
        "Texto",
        "Según nuestros datos, los siguientes vencimientos siguen pendientes de pago. Les rogamos que los "
        "atiendan lo antes posible.");
    letter.table({.rows = dueDates,
                  .cells = {documentNumber(), words("Documento", "veType"), date("Fecha", "veDate"),
                            date("Vence", "ehDate"), money("Importe", "ehMontant"),
                            money("Pendiente", "ehSoldeDu").summed()},
                  .total = "Total pendiente"});
    addUnallocated(letter.body(), payments);
    letter.compute("DondePagar",
                   "con('Pueden hacer el pago por transferencia a nuestra cuenta:\\n', cuentaPropia())");
    letter.say("Cierre", "Si ya han hecho el pago, les agradecemos que no tengan en cuenta esta carta.");
    letter.sign();
}

void describeQuoteReminder(TEpReport &report)
{
    constexpr char Unanswered[] = "COALESCE(veTrans, 0) = 0";
    const Rows customers = addressees(report, Sales, {with("PceVenEnt", "veTiersID", "clID", Unanswered)});
    customers.view().Grouped = true;
    Rows quotes(report, "Presupuestos", Sales, {from("PceVenEnt")}, "veDate veNumero");
    quotes.whereHolds("SinRespuesta", Unanswered).detailOf(customers, "veTiersID", "clID");

    Letter letter(report, "Su presupuesto", customers);
    letter.say("Saludo", "Estimados señores:");
    letter.say(
        "Texto",
        "Les recordamos los presupuestos que les hemos enviado y para los que aún no tenemos respuesta.");
    letter.table({quotes,
                  {documentNumber(), date("Fecha", "veDate"), text("Referencia", "veReference"),
                   date("Válido hasta", "veValidite", 25), money("Base", "veMontHTNet").summed(),
                   money("Total", "veMontTTC").summed()}});
    letter.say("Cierre", "Con mucho gusto los revisaremos con ustedes o los pondremos al día.");
    letter.sign();
}

} // namespace

QList<ShippedModel> accountModels()
{
    using namespace print_screens;
    return {
        {CustomerOutstanding, "Saldos pendientes", describing(describeOutstanding, Sales)},
        {SupplierOutstanding, "Saldos pendientes", describing(describeOutstanding, Purchases)},
        {CustomerStatements, "Extracto de cuenta", describing(describeStatement, Sales)},
        {SupplierStatements, "Extracto de cuenta", describing(describeStatement, Purchases)},
        {CustomerDueDates, ListModel, describing(describeDueDates, Sales)},
        {SupplierDueDates, ListModel, describing(describeDueDates, Purchases)},
        {PaymentReminders, "Recordatorio de pago", describePaymentReminder},
        {QuoteReminders, "Recordatorio de presupuestos", describeQuoteReminder},
    };
}
