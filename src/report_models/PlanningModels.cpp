// What is still to be delivered, or received, of the open orders.

#include "business/schema/DeliveryStates.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Stationery.h"

using namespace Stationery;

namespace {

void describePlanning(TEpReport &report, DocFamily family, const QString &title, const QString &done)
{
    const DocumentTables &tables = tablesOf(family);
    const QString h = tables.headerPrefix;
    const QString l = tables.linePrefix;
    const QString pending = QString("%1Qte - COALESCE(%1QteLivre, 0)").arg(l);

    ReportDataView &rows =
        view(report, "Pendientes",
             {{.TableName = tables.header},
              {.TableName = tables.lines,
               .Fields = l + h + "ID",
               .JoinTable = tables.header,
               .JoinFields = h + "ID",
               .Required = true}},
             QString("%1ID %1Numero %1Date %1DateLivr %1TiersID %1Nom %2arID %2LibCom %2Qte %2QteLivre")
                 .arg(h, l));
    calculate(rows, "Pendiente", pending, ViewField::Real);
    calculate(rows, "Entrega", "COALESCE(" + h + "Livree, '')", ViewField::Text);
    const QString finalStates = DeliveryState::Totally + ',' + DeliveryState::Closed;
    rows.Criteria = {{tables.lines, l + "Type", ViewCriterion::Equal, "A"},
                     {{}, "Pendiente", ViewCriterion::Greater, 0},
                     {{}, "Entrega", ViewCriterion::NotInList, finalStates}};
    rows.Order = {{h + "Numero", tables.header}, {l + h + "ID", tables.lines}, {l + "Ordre", tables.lines}};
    report.DataPipeline = rows.objectName();

    const QHash<QString, Box> cells = tableHead(listPaper(report, title, 7), ListHeaderHeight,
                                                {{"Codigo", "Código", 30},
                                                 {"Descripcion", "Descripción"},
                                                 {"Pedido", "Pedido", 22, true},
                                                 {"Servido", done, 22, true},
                                                 {"Resto", "Pendiente", 22, true}});

    auto &orders = report.add<ReportGroup>("PorPedido");
    orders.BreakField = h + "ID";
    ReportBand &head = band(orders, BandKind::GroupHeader, "CabeceraDelPedido", 10);
    formula(head, "DatosDelPedido", {1.5, 4.6, 128},
            QString("unir('  ·  ', Pendientes['%1Numero'], fecha(Pendientes['%1Date']), Pendientes['%1Nom'])")
                .arg(h),
            {9, Accent, true});
    formula(head, "EntregaPrevista", {130, 4.6, 44.5},
            QString("con('Entrega: ', fecha(Pendientes['%1DateLivr']))").arg(h), Body.right());
    rule(head, "RayaDelPedido", {0, 9.6, PageWidth});

    ReportBand &line = band(report, BandKind::Detail, "Linea", 5.8);
    put<TEpDBMemo>(line, "Codigo", cells["Codigo"], Body).DataField = l + "arID";
    put<TEpDBMemo>(line, "Descripcion", cells["Descripcion"], Body).DataField = l + "LibCom";
    for (TEpDBText *quantity : {&field(line, "Pedido", cells["Pedido"], l + "Qte", Body.right()),
                                &field(line, "Servido", cells["Servido"], l + "QteLivre", Body.right()),
                                &field(line, "Resto", cells["Resto"], "Pendiente", Body.bold().right())}) {
        quantity->DisplayFormat = "#,##0.####";
        quantity->BlankWhenZero = true;
    }
    noRowsNotice(report, QString("Pendientes['%1Numero']").arg(h));
}

ShippedModel planning(int screen, DocFamily family, const QString &title, const QString &done)
{
    return {screen, title, [=](TEpReport &report) { describePlanning(report, family, title, done); }};
}

} // namespace

QList<ShippedModel> planningModels()
{
    return {planning(print_screens::SalesPlanning, DocFamily::Sales, "Entregas pendientes", "Entregado"),
            planning(print_screens::PurchasePlanning, DocFamily::Purchases, "Recepciones pendientes",
                     "Recibido")};
}
