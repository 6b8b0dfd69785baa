// Articles: their prices, cards and labels, and their stock.

#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Sheets.h"
#include "reports/components/BarCode.h"

using namespace Stationery;

namespace {

/// An article without a bar code gets its own code. What is no sound EAN or UPC goes into Code 128.
constexpr auto BarCodeScript = R"(const codigo = @arCodeBarre.trim() || @arID;
const control = codigo.split('').reverse().reduce((suma, cifra, i) => suma + cifra * (i % 2 ? 3 : 1), 0);
this.Symbology = (/^\d+$/.test(codigo) && control % 10 === 0 && {8: 'EAN8', 12: 'UPCA', 13: 'EAN13'}[codigo.length]) || 'Code128';
this.Data = codigo;)";

Rows articleRows(TEpReport &report, const QList<ViewTable> &further = {}, const QString &order = "arID")
{
    return {report, "Articulos", Sales, QList{from("Article"), maybe("FamArt", "faID", "arfaID")} + further,
            order};
}

void describePriceList(TEpReport &report)
{
    describeList(report, "Tarifa de precios",
                 {{articleRows(report),
                   {articleCode("arID"), text("Descripción", "arLib"), text("Familia", "faLib", 36),
                    line("Ud.", "arUniteVe", 11), money("Sin IVA", "arPV", 20),
                    quantity("% IVA", "arTVA", 13), money("Con IVA", "arPVTTC", 20)}}});
}

void describeCard(TEpReport &report)
{
    const Rows articles =
        articleRows(report, {maybe("Unite", "unID", "arUniteVe"), maybe("Fournisseur", "foID", "arfoID")});
    describeCards(
        report, "Ficha de artículo",
        {.rows = articles,
         .key = "arID",
         .name = "@arLib",
         .sections = {{"Artículo",
                       {text("Descripción", "arLibComC"), text("Familia", "faLib"), text("Unidad", "unLib"),
                        text("Código de barras", "arCodeBarre"), text("Proveedor", "foNom"),
                        line("Inactivo", "arSommeil")}},
                      {"Precios",
                       {money("Coste", "arPR"), money("Margen", "arMargeHT"), money("Precio sin IVA", "arPV"),
                        quantity("IVA (%)", "arTVA"), money("Precio con IVA", "arPVTTC")}},
                      {"Stock",
                       {quantity("Stock real", "arStkReel"), quantity("Stock previsto", "arStkVirtuel"),
                        quantity("Pedido por clientes", "arQteComCli"),
                        quantity("Pedido a proveedores", "arQteComFou"), money("Precio medio", "arPump"),
                        money("Valor", "arValStock")}}},
         .notes = "arNotesC"});
}

void describeLabels(TEpReport &report)
{
    const Rows articles(report, "Articulos", Sales, {from("Article")}, "arID");
    ReportBand &sticker = labelSheet(report, articles);
    const auto [left, top, width, height] = LabelRoom;
    field(sticker, "Descripcion", {left, top, width}, articles.field("arLib"), Body.bold());
    field(sticker, "Codigo", {left, top + 4.4, 33, 3.4}, articles.field("arID"), {7, Quiet});
    label(sticker, "IvaIncluido", {left, top + 7.6, 33, 3.4}, "IVA incluido", {7, Quiet});
    field(sticker, "Precio", {left + 33, top + 4.6, width - 33, 6.4}, articles.field("arPVTTC"),
          Style{14}.bold().right())
        .OnPrint = "this.DisplayFormat = formatoTotal;";
    auto &bars = put<TEpBarCode>(sticker, "CodigoDeBarras", {left, top + 12, width, height - 12});
    bars.OnPrint = articles.script(BarCodeScript);
}

void describeRequirements(TEpReport &report)
{
    constexpr char Missing[] = "SUM(sdStkMini) - MIN(COALESCE(arStkVirtuel, 0))";
    Rows articles(
        report, "Articulos", Sales,
        {from("Article"), maybe("StockDepots", "sdarID", "arID"), maybe("Fournisseur", "foID", "arfoID")},
        "arID");
    articles.whereHolds(
        "EsNecesario",
        QString("MIN(CASE WHEN arSuiviStk <> 0 THEN 1 ELSE 0 END) = 1 AND ROUND(%1, 4) > 0").arg(Missing));
    describeList(report, "Necesidades de reposición",
                 {{articles,
                   {articleCode("arID"), text("Descripción", "arLib"), text("Proveedor", "foNom", 52),
                    quantity("Real", "arStkReel"), quantity("Por entregar", "arQteComCli", 26).sparse(),
                    quantity("Por recibir", "arQteComFou", 23).sparse(), quantity("Previsto", "arStkVirtuel"),
                    quantity("Mínimo", "SUM(sdStkMini)").sparse(), quantity("Faltan", Missing)}}},
                 WidePageWidth);
}

void describeMoves(TEpReport &report)
{
    const Rows moves(report, "Movimientos", Sales, {from("StockMvmts"), maybe("Article", "arID", "smarID")},
                     "smDate smpeOrdre smID");
    // The stored value has no sign.
    describeList(report, "Movimientos de stock",
                 {{moves,
                   {date("Fecha", "smDate"), line("Número", "smNumero", 23), words("Origen", "smpeType", 19),
                    articleCode("smarID"), line("Descripción", "arLib"),
                    quantity("Entrada", "CASE WHEN smQte > 0 THEN smQte ELSE 0 END").sparse().summed(),
                    quantity("Salida", "CASE WHEN smQte < 0 THEN 0 - smQte ELSE 0 END").sparse().summed(),
                    money("Coste", "smPU"),
                    money("Valor", "CASE WHEN smQte < 0 THEN 0 - ABS(smVal) ELSE ABS(smVal) END").summed(),
                    quantity("Quedan", "smStkQteDep")}}},
                 WidePageWidth);
}

void describeInventorySheet(TEpReport &report)
{
    Rows articles =
        articleRows(report, {maybe("StockDepots", "sdarID", "arID"), maybe("Localisation", "loID", "sdloID")},
                    "arID sddeID");
    articles.where("arSuiviStk", ViewCriterion::NotEqual, "0");
    describeList(
        report, "Hoja de inventario",
        {{articles,
          {articleCode("arID"), text("Descripción", "arLib"), text("Familia", "faLib", 26),
           text("Ubicación", "COALESCE(NULLIF(loLib, ''), sdloID)", 21), line("Ud.", "arUniteVe", 11),
           quantity("Teórico", "COALESCE(sdStkReel, 0)", 17), space("Recuento", 24)}}});
}

/// What the accounts want to know on the last day of the year.
void describeStockValue(TEpReport &report)
{
    Rows articles = articleRows(report);
    articles.where("arSuiviStk", ViewCriterion::NotEqual, "0");
    describeList(report, "Valor del stock",
                 {{articles,
                   {articleCode("arID"), text("Descripción", "arLib"), text("Familia", "faLib", 30),
                    line("Ud.", "arUniteVe", 11), quantity("Stock", "arStkReel"),
                    money("Precio medio", "arPump"), money("Valor", "arValStock").summed()}}});
}

} // namespace

QList<ShippedModel> articleModels()
{
    using namespace print_screens;
    return {
        {RecordType::Article, ListModel, describePriceList},
        {RecordType::Article, CardModel, describeCard},
        {ArticleLabels, "Etiquetas de 70 x 37 mm", describeLabels},
        {ArticleRequirements, "Necesidades de reposición", describeRequirements},
        {RecordType::StockMove, ListModel, describeMoves},
        {InventorySheet, "Hoja de inventario", describeInventorySheet},
        {InventorySheet, "Valor del stock", describeStockValue},
    };
}
