// The invoices of a period with their taxes, and those that come back periodically.
//
// A deposit invoice has charged its share of base and VAT already, so the invoice that deducts it counts less
// that share, whenever the deposit was billed. The deposits of a purchase are mere payments.

#include "documents/arithmetic/VatRecap.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Tables.h"

using namespace Stationery;

namespace {

constexpr int VatPositions = TRecapTVA::Slots;

ViewTable deductedDeposits(const QString &further = {})
{
    return {.TableName = "PceVenEnt",
            .Name = "Anticipo",
            .Fields = "veLinkAcFact",
            .JoinTable = "PceVenEnt",
            .JoinFields = "veID",
            .Condition = "Anticipo.veType IN ({deposits})" + further,
            .Unrestricted = true};
}

Table invoiceTable(TEpReport &report, Side side, const QString &heading)
{
    QList tables{from("PceVenEnt"), maybe("Client", "clID", "veTiersID")};
    if (side.isSales)
        tables << deductedDeposits();
    Rows invoices(report, side.word("Ventas", "Compras"), side, tables, "veDate veNumero");
    invoices.where("veType", ViewCriterion::InList, "{owed}").per("veID");

    const auto amount = [side](const QString &caption, const QString &column) {
        return money(caption,
                     side.isSales ? QString("COALESCE(MIN(%1), 0) - SUM(Anticipo.%1)").arg(column) : column)
            .summed();
    };
    constexpr char TaxNumber[] =
        "COALESCE(CASE WHEN clTypeCompta = 'C' THEN NULLIF(clNII, '') END, NULLIF(clCIF, ''), clNII)";
    QList cells{documentNumber(), date("Fecha", "veDate")};
    if (!side.isSales)
        cells << text("Referencia", "aeReference", 32);
    cells << line("Nombre", "veNom") << line("NIF", TaxNumber, 31) << amount("Base", "veMontHTNet")
          << amount("IVA", "veTVA");
    if (side.isSales)
        cells << amount("Recargo", "veRE").sparse();
    cells << amount("IRPF", "veIRPFMt").sparse() << amount("Total", "veMontTTC");
    return {.rows = invoices, .cells = cells, .heading = heading};
}

/// A document is read once for each of its VAT positions, and a sale again for each position of its deposits.
Table vatTable(TEpReport &report, Side side)
{
    const int repeats = side.either(2 * VatPositions, VatPositions);
    const auto ofPosition = [&](const QString &column, const char *depositSign) {
        QString cases;
        for (int i = 0; i < repeats; ++i)
            cases += QString(" WHEN %1 THEN %2%3%4")
                         .arg(i)
                         .arg(i < VatPositions ? QString() : depositSign + QString("Anticipo."), column)
                         .arg(i % VatPositions);
        return "CASE Repetition" + cases + " END";
    };
    const auto sum = [&](const QString &caption, const QString &column) {
        return money(caption, "SUM(" + ofPosition(column, "0 - ") + ')').summed();
    };

    QList tables{from("PceVenEnt")};
    if (side.isSales)
        tables << deductedDeposits(QString(" AND Repetition >= %1").arg(VatPositions));
    Rows rates(report, side.word("IvaRepercutido", "IvaSoportado"), side, tables, "Regimen TipoDeIVA");
    rates.view().Repeats = repeats;
    rates.where("veType", ViewCriterion::InList, "{owed}")
        .whereHolds("EnUso", ofPosition("veMontHT", "") + " <> 0 OR " + ofPosition("veMontTVA", "") + " <> 0")
        .inFixedOrder();

    // At 0 % lie exempt sales, exports and deliveries to other countries alike.
    QList cells{text("Régimen", "CASE WHEN " + ofPosition("veTvaDom", "") +
                                    " <> 0 THEN 'Inversión del sujeto pasivo' WHEN " +
                                    ofPosition("veTxTva", "") + " <> 0 THEN 'General' ELSE 'Sin IVA' END"),
                quantity("Tipo de IVA", ofPosition("veTxTva", ""), AmountWidth).as(R"(0.## "%")"),
                sum("Base", "veMontHT"), sum("IVA", "veMontTVA")};
    if (side.isSales)
        cells << sum("Recargo", "veMontRE").sparse();
    return {.rows = rates,
            .cells = cells,
            .heading = side.word("IVA repercutido, por tipos", "IVA soportado, por tipos")};
}

void describeJournal(TEpReport &report, Side side)
{
    describeList(report, side.word("Diario de ventas", "Diario de compras"),
                 {invoiceTable(report, side, {}), vatTable(report, side)}, WidePageWidth);
}

void describeAccountantsDocuments(TEpReport &report)
{
    describeList(report, "Facturas emitidas y recibidas",
                 {invoiceTable(report, Sales, "Facturas emitidas"), vatTable(report, Sales),
                  invoiceTable(report, Purchases, "Facturas recibidas"), vatTable(report, Purchases)},
                 WidePageWidth);
}

void describePeriodicInvoices(TEpReport &report)
{
    const Rows rules(report, "Periodicas", Sales, {from("FactPerio"), with("PceVenEnt", "veID", "fpveID")},
                     "veTiersID fpID");
    describeList(report, "Facturas periódicas",
                 {{rules,
                   {partyCode("veTiersID"), text("Nombre", "veNom"), line("Modelo", "veNumero", 23),
                    words("Frecuencia", "fpFrequence", 25), date("Inicio", "fpDateDebut"),
                    date("Fin", "fpDateFin"), date("Última", "fpDatePrec"), date("Próxima", "fpDateSuiv"),
                    money("Total", "veMontTTC").summed()}}},
                 WidePageWidth);
}

} // namespace

QList<ShippedModel> journalModels()
{
    using namespace print_screens;
    return {
        {SalesJournal, "Diario de ventas", describing(describeJournal, Sales)},
        {PurchaseJournal, "Diario de compras", describing(describeJournal, Purchases)},
        {AccountantsDocuments, "Facturas emitidas y recibidas", describeAccountantsDocuments},
        {RecordType::PeriodicInvoice, ListModel, describePeriodicInvoices},
    };
}
