// The journal that the transfer to accounting prints, from the tables that its preview fills.

#include "accounting/SharedTexts.h"
#include "printing/catalogue/PrintScreenIds.h"
#include "report_models/Models.h"
#include "report_models/Stationery.h"

using namespace Stationery;

namespace {

const Style Entry{8};
const QString AsAmount = "this.DisplayFormat = formatoImporte;";

void selectLines(TEpReport &report)
{
    // Not every account of a line is listed.
    ReportDataView &rows =
        view(report, "Apuntes",
             {{.TableName = "CptaEcr"},
              {.TableName = "CptaCptes",
               .Fields = "ccNumCompte",
               .JoinTable = "CptaEcr",
               .JoinFields = "ceCompte"}},
             "ceNumLigne ceTypeLigne ceDate ceCodeJrnl ceCompte ceLibelle ceNumPiece ccLibelle");
    calculate(rows, "Debe", "CASE WHEN ceSens = 'D' THEN ceMontant ELSE 0 END");
    calculate(rows, "Haber", "CASE WHEN ceSens = 'H' THEN ceMontant ELSE 0 END");
    rows.Order = {{"ceNumLigne", "CptaEcr"}};
    report.DataPipeline = rows.objectName();
}

void describeJournal(TEpReport &report)
{
    selectLines(report);
    const QHash<QString, Box> cells =
        tableHead(listPaper(report, "Diario de asientos", 7, WidePageWidth), ListHeaderHeight,
                  {{"Fecha", "Fecha", 20},
                   {"Diario", "Diario", 14},
                   {"Cuenta", "Cuenta", 28},
                   {"Nombre", "Título", 48},
                   {"Concepto", "Concepto"},
                   {"Documento", "Documento", 23},
                   {"Debe", "Debe", 25, true},
                   {"Haber", "Haber", 25, true}});

    auto &entries = report.add<ReportGroup>("PorDocumento");
    entries.BreakField = "ceNumPiece";
    rule(band(entries, BandKind::GroupFooter, "FinDelAsiento", 1), "RayaDelAsiento", {0, 0.6, WidePageWidth});

    ReportBand &line = band(report, BandKind::Detail, "Apunte", 5.4);
    field(line, "Fecha", cells["Fecha"], "ceDate", Entry);
    field(line, "Diario", cells["Diario"], "ceCodeJrnl", Entry);
    for (const auto &[cell, column] : {std::pair{"Cuenta", "ceCompte"},
                                       {"Nombre", "ccLibelle"},
                                       {"Concepto", "ceLibelle"},
                                       {"Documento", "ceNumPiece"}})
        put<TEpDBMemo>(line, cell, cells[cell], Entry).DataField = column;

    ReportBand &totals = band(report, BandKind::Summary, "Totales", 9);
    rule(totals, "RayaDeTotales", {0, 0.5, WidePageWidth}, Accent, 0.8);
    label(totals, "TituloTotales", cells["Documento"], "Totales", Entry.bold());
    for (const QString side : {"Debe", "Haber"}) {
        TEpDBText &amount = field(line, side, cells[side], side, Entry.right());
        amount.BlankWhenZero = true;
        auto &sum = put<TEpDBCalc>(totals, "Total" + side, cells[side], Entry.bold().right());
        sum.DataField = side;
        amount.OnPrint = sum.OnPrint = AsAmount;
    }
}

} // namespace

QList<ShippedModel> accountingModels()
{
    return {{print_screens::AccountingTransfer, "Diario de asientos", describeJournal,
             LoadText(Text::AccountingFolder)}};
}
