// What is still to be delivered, or received, of the open orders.

#include "business/schema/DeliveryStates.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Stationery.h"

using namespace Stationery;

namespace {

void describePlanning(TEpReport &report, DocFamily family, const QString &title, const QString &done)
{
    const auto named = [family](const QString &text) { return scriptOnSide(family, text); };
    const QString orders = named("PceVenEnt"), lines = named("PceVenLig");
    ReportDataView &rows =
        view(report, "Pendientes",
             {{.TableName = orders},
              {.TableName = lines,
               .Fields = named("vlveID"),
               .JoinTable = orders,
               .JoinFields = named("veID"),
               .Required = true}},
             named("veID veNumero veDate veDateLivr veTiersID veNom vlarID vlLibCom vlQte vlQteLivre"));
    calculate(rows, "Pendiente", named("vlQte - COALESCE(vlQteLivre, 0)"), ViewField::Real);
    calculate(rows, "Entrega", named("COALESCE(veLivree, '')"), ViewField::Text);
    const QString finalStates = DeliveryState::Totally + ',' + DeliveryState::Closed;
    rows.Criteria = {{lines, named("vlType"), ViewCriterion::Equal, "A"},
                     {{}, "Pendiente", ViewCriterion::Greater, 0},
                     {{}, "Entrega", ViewCriterion::NotInList, finalStates}};
    rows.Order = {{named("veNumero"), orders}, {named("vlveID"), lines}, {named("vlOrdre"), lines}};
    report.DataPipeline = rows.objectName();

    const QHash<QString, Box> cells = tableHead(listPaper(report, title, 7), ListHeaderHeight,
                                                {{"Codigo", "Código", 30},
                                                 {"Descripcion", "Descripción"},
                                                 {"Pedido", "Pedido", 22, true},
                                                 {"Servido", done, 22, true},
                                                 {"Resto", "Pendiente", 22, true}});

    auto &group = report.add<ReportGroup>("PorPedido");
    group.BreakField = named("veID");
    ReportBand &head = band(group, BandKind::GroupHeader, "CabeceraDelPedido", 10);
    formula(head, "DatosDelPedido", {1.5, 4.6, 128},
            named("unir('  ·  ', Pendientes['veNumero'], fecha(Pendientes['veDate']), Pendientes['veNom'])"),
            {9, Accent, true});
    formula(head, "EntregaPrevista", {130, 4.6, 44.5},
            named("con('Entrega: ', fecha(Pendientes['veDateLivr']))"), Body.right());
    rule(head, "RayaDelPedido", {0, 9.6, PageWidth});

    ReportBand &line = band(report, BandKind::Detail, "Linea", 5.8);
    put<TEpDBMemo>(line, "Codigo", cells["Codigo"], Body).DataField = named("vlarID");
    put<TEpDBMemo>(line, "Descripcion", cells["Descripcion"], Body).DataField = named("vlLibCom");
    for (TEpDBText *quantity : {&field(line, "Pedido", cells["Pedido"], named("vlQte"), Body.right()),
                                &field(line, "Servido", cells["Servido"], named("vlQteLivre"), Body.right()),
                                &field(line, "Resto", cells["Resto"], "Pendiente", Body.bold().right())}) {
        quantity->DisplayFormat = "#,##0.####";
        quantity->BlankWhenZero = true;
    }
    noRowsNotice(report, named("Pendientes['veNumero']"));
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
