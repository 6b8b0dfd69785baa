// Statistics and histories. Their amounts are those of the lines after all discounts, without taxes and
// carriage.

#include "documents/statistics/Statistics.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Tables.h"

using namespace Stationery;

namespace {

constexpr char Description[] = "CASE WHEN vlarID <> '' THEN arLib ELSE 'Líneas sin artículo' END";

/// A line needs no article, and its article no family.
QList<ViewTable> articleLines()
{
    return {from("PceVenEnt"), with("PceVenLig", "vlveID", "veID", "vlType = 'A'"),
            maybe("Article", "arID", "vlarID")};
}

/// Of one line, or with "SUM(%1)" of many.
QList<Cell> figures(Side side, const QString &pattern = "%1")
{
    QList cells{quantity("Cantidad", pattern.arg("vlQte")).summed(),
                money("Importe", pattern.arg("vlMontHTNet")).summed()};
    if (side.isSales)
        cells << money("Margen", pattern.arg(LineMargin)).summed();
    return cells;
}

QList<Cell> articleTotals(Side side)
{
    return QList{articleCode("COALESCE(vlarID, '')"), line("Descripción", Description)} +
           figures(side, "SUM(%1)");
}

void describePartyStatistics(TEpReport &report, Side side)
{
    Rows lines(report, "Estadistica", side, articleLines() << maybe("Client", "clID", "veTiersID"),
               "veTiersID Codigo");
    lines.where("veType", ViewCriterion::InList, "{turnover}");
    describeList(report, side.word("Ventas por cliente", "Compras por proveedor"),
                 {{lines, articleTotals(side), {{"veTiersID", "unir('  ·  ', @veTiersID, @clNom)"}}}});
}

/// The screen orders by article, so the families have their subtotals in a table of their own.
void describeArticleStatistics(TEpReport &report)
{
    Rows articles(report, "Articulos", Sales, articleLines(), "Codigo");
    Rows families(report, "Familias", Sales, articleLines() << maybe("FamArt", "faID", "arfaID"), "Familia");
    for (Rows *rows : {&articles, &families})
        rows->where("veType", ViewCriterion::InList, "{turnover}");
    describeList(
        report, "Ventas por artículo",
        {{articles, articleTotals(Sales)},
         {.rows = families.per("faID").inFixedOrder(),
          .cells = QList{text("Familia", "COALESCE(faLib, 'Sin familia')")} + figures(Sales, "SUM(%1)"),
          .heading = "Por familias"}});
}

/// An order and its invoice hold the same goods, so only documents of one kind are added up.
void describePartyHistory(TEpReport &report, Side side)
{
    const Rows lines(report, "Historial", side,
                     articleLines() << maybe("Client", "clID", "veTiersID")
                                    << maybe("FamCli", "fcID", "clfcID"),
                     "veTiersID veType veDate veNumero vlOrdre");
    describeList(report, side.word("Historial de clientes", "Historial de proveedores"),
                 {{.rows = lines,
                   .cells = QList{date("Fecha", "veDate"), documentNumber(), articleCode("vlarID"),
                                  text("Descripción", "vlLibCom"), money("Precio", side.word("vlPV", "alPA")),
                                  quantity("% dto.", "vlRemiseC", 16).as("0.##").sparse()} +
                            figures(side),
                   .groups = {{"veTiersID", "unir('  ·  ', @veTiersID, @clNom)", false},
                              {"veType", "GetNomDoc(@veType)"}},
                   .total = {}}},
                 WidePageWidth);
}

Table articleHistory(TEpReport &report, Side side)
{
    const QString name = side.word("Ventas", "Compras");
    Rows lines(report, name, side,
               {from("Article"), with("PceVenLig", "vlarID", "arID", "vlType = 'A'"),
                with("PceVenEnt", "veID", "vlveID")},
               "arID veDate veNumero vlOrdre");
    lines.where("veType", ViewCriterion::InList, "{turnover}");
    return {.rows = lines,
            .cells = QList{date("Fecha", "veDate"), documentNumber(),
                           line(side.word("Cliente", "Proveedor"), "veNom")} +
                     figures(side),
            .groups = {{"arID", "unir('  ·  ', @arID, @arLib)"}},
            .heading = name};
}

void describeArticleHistory(TEpReport &report)
{
    describeList(report, "Historial de artículos",
                 {articleHistory(report, Sales), articleHistory(report, Purchases)});
}

} // namespace

QList<ShippedModel> statisticsModels()
{
    using namespace print_screens;
    return {
        {CustomerStatistics, "Ventas por cliente", describing(describePartyStatistics, Sales)},
        {SupplierStatistics, "Compras por proveedor", describing(describePartyStatistics, Purchases)},
        {ArticleStatistics, "Ventas por artículo", describeArticleStatistics},
        {CustomerHistory, ListModel, describing(describePartyHistory, Sales)},
        {SupplierHistory, ListModel, describing(describePartyHistory, Purchases)},
        {ArticleHistory, "Ventas y compras", describeArticleHistory},
    };
}
