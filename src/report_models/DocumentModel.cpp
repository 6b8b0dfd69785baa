// The head and the lines of the documents, and the list of their models.

#include "report_models/DocumentModel.h"

#include "report_models/Letterhead.h"
#include "report_models/Models.h"

#include <QRegularExpression>

using namespace Stationery;

namespace {

/// `columnas` lists the parts of each column from left to right; those of an empty one hide, and the
/// description takes its room. The widths are the designer's.
constexpr auto ColumnsScript = R"(columnas = [%1]
    .map(([titulo, celda, usada]) => ({titulo, celda, usada, izquierda: celda.Left, ancho: celda.Width}));
ajustarColumnas = function () {
    const hueco = columna => columna.visible ? 0 : columna.ancho + 3000;
    columnas.forEach(columna => columna.visible = !columna.usada || Boolean(columna.usada()));
    const descripcion = columnas.find(columna => columna.celda === Descripcion);
    const libre = columnas.reduce((suma, columna) => suma + hueco(columna), 0);
    for (const columna of columnas) {
        const antes = columnas.filter(otra => otra.izquierda < columna.izquierda);
        for (const parte of [columna.titulo, columna.celda]) {
            parte.Visible = columna.visible;
            parte.Width = columna.ancho + (columna === descripcion ? libre : 0);
            parte.Left = columna.izquierda + (antes.includes(descripcion) ? libre : 0)
                         - antes.reduce((suma, otra) => suma + hueco(otra), 0);
        }
    }
};
)";

/// A text shows its description alone, a subtotal its amount too, and a page break nothing.
constexpr auto LineScript = R"(const tipo = Lineas['vlType'];
this.Visible = tipo !== 'P';
if (tipo === 'P')
    this.OutOfSpace = true;
if (tipo !== tipoAnterior) {
    for (const columna of columnas)
        columna.celda.Visible = columna.visible && (tipo === 'A' || columna.celda === Descripcion);
%1}
tipoAnterior = tipo;)";

constexpr auto SubtotalScript =
    R"(    Importe.Visible = TituloImporte.Visible && (tipo === 'A' || tipo === 'S');
    Importe.Font.Bold = tipo === 'S';
    FondoDeSubtotal.Visible = tipo === 'S';
)";

} // namespace

DocumentModel::DocumentModel(TEpReport &report, const DocumentKind &kind, const QString &title,
                             bool withPrices)
    : report_(report), kind_(kind), title_(title), withPrices_(withPrices)
{
}

void DocumentModel::describe()
{
    preparePaper(report_);
    addDocumentView();
    addLineViews();
    if (hasTaxes() && isBilled())
        addPaymentViews();
    if (!isStock())
        addRelatedViews();

    auto &documents = report_.add<ReportGroup>(Group);
    documents.BreakField = named("veID");
    documents.NewPage = documents.ResetPageNo = true;
    documents.RepeatHeader = false;
    documents.FooterKeepsRow = true;

    const double factsTop = isStock() ? 52 : 68;
    ReportBand &head = band(documents, BandKind::GroupHeader, "CabeceraDelDocumento", factsTop + 27);
    head.OnBeforePrint =
        "ajustarColumnas();\ntipoAnterior = null;\nhayTotal = false;\nLinea.OutOfSpace = false;";
    addLetterhead(head);
    if (!isStock())
        addAddressee(head);
    addFacts(head, factsTop);
    addRemarks(head, factsTop + 14);

    addLines();
    addFoot(band(documents, BandKind::GroupFooter, "PieDelDocumento", 0));
    addFurtherPages();
    noRowsNotice(report_, named("Documento['veDate']"));
}

void DocumentModel::addLetterhead(ReportBand &head)
{
    letterhead(report_, head, title_, !isStock());
    field(head, "NumeroGrande", {90, 10, 86, 5.5}, named("veNumero"), Style{12, Quiet}.right());
}

void DocumentModel::addAddressee(ReportBand &head)
{
    addressee(
        head, isSales() ? "CLIENTE" : "PROVEEDOR", named("Documento['veNom']"),
        named(addressScript("ve", "veContact")).replace(QRegularExpression(R"(@(\w+))"), "Documento['\\1']"));
}

void DocumentModel::addFacts(ReportBand &head, double top)
{
    struct Fact {
        QString name;
        QString caption;
        double width;
        QString value;
    };
    QList<Fact> facts{{"Numero", "Número", 27, "Documento['veNumero']"},
                      {"Fecha", "Fecha", 24, "fecha(Documento['veDate'])"}};
    if (isStock()) {
        facts << Fact{"Almacen", "Almacén", 100, "Documento['deNom']"};
    } else {
        facts << Fact{"Tercero", isSales() ? "Cliente" : "Proveedor", 27, "Documento['veTiersID']"}
              << Fact{"Nif", "NIF", 32,
                      "(Documento['clTypeCompta'] === 'C' && Documento['clNII']) || Documento['clCIF'] || "
                      "Documento['clNII']"};
        if (isSales() && kind_.is(DocRole::Quote))
            facts << Fact{"Validez", "Válido hasta", 25, "fecha(Documento['veValidite'])"};
        if (kind_.isOrder())
            facts << Fact{"Entrega", "Entrega", 25, "fecha(Documento['veDateLivr'])"};
        facts << Fact{"Referencia", "Referencia", 0, "Documento['veReference']"};
    }

    rule(head, "RayaDeDatos", {0, top, PageWidth}, Accent, 0.9);
    double left = 0;
    for (const Fact &fact : facts) {
        const double width = fact.width > 0 ? fact.width : PageWidth - left;
        TEpRegion &box = region(head, "Dato" + fact.name, {left, top + 2.5, width, 9}, named(fact.value));
        box.CollapseWhenEmpty = false;
        label(box, "Titulo" + fact.name, {0, 0, width - 1, 3.6}, fact.caption.toUpper(), {7, Quiet});
        paragraph(box, fact.name, {0, 3.8, width - 1, 4.8}, named(fact.value), Line);
        left += width;
    }
}

void DocumentModel::addRemarks(ReportBand &head, double top)
{
    const auto remark = [&](const QString &name, const QString &text, const Style &style) {
        paragraph(head, name, {0, top, PageWidth, 5}, named(text), style);
        top += 5;
    };
    // For the law a credit note is a corrective invoice, and has to say so.
    QStringList correction;
    if (isSales() && kind_.is(DocRole::CreditNote, DocRole::DepositCreditNote))
        correction << "'Factura rectificativa.'";
    if (namesAnInvoice())
        correction << "Rectificada['veNumero'] ? 'Rectifica la factura ' + Rectificada['veNumero'] + ', de "
                      "fecha ' + fecha(Rectificada['veDate']) + '.' : ''";
    if (!correction.isEmpty())
        remark("FacturaRectificada", "unir(' ', " + correction.join(",\n    ") + ')', Body.bold());
    if (!isStock())
        remark("DireccionDeEntrega",
               "Documento['veLivrAdr1'] && Documento['veLivrAdr1'] + Documento['veLivrCP'] !== "
               "Documento['veAdr1'] + Documento['veCP']\n"
               "    ? 'Dirección de entrega: ' + unir(', ', Documento['veLivrContact'], "
               "Documento['veLivrAdr1'], Documento['veLivrAdr2'],\n"
               "                                      unir(' ', Documento['veLivrCP'], "
               "Documento['veLivrVille'])) : ''",
               Body);
    head.Height = units(top + 2);
}

void DocumentModel::addFurtherPages()
{
    ReportBand &header = band(report_, BandKind::Header, "CabeceraDePagina", 14);
    header.OnBeforePrint = "this.Visible = Report.PageNo > 1;";
    field(header, "EmpresaArriba", {0, 0, 104}, "JITDossier.soNom", {10, Accent, true});
    formula(header, "DocumentoArriba", {106, 0, 70}, named("'" + title_ + " ' + Documento['veNumero']"),
            Style{10, Accent, true}.right());
    formula(header, "FechaArriba", {56, 5, 120},
            named(isStock() ? "fecha(Documento['veDate'])"
                            : "unir(' · ', Documento['veNom'], fecha(Documento['veDate']))"),
            Small.right());

    ReportBand &footer = pageFooter(report_, withPrices_ ? 7 : 0);
    if (!withPrices_)
        return;
    // What the user has put below the total may take further pages, which carry nothing over.
    QStringList totals;
    for (const QString name : {"Total", "APagar"})
        if (report_.findChild<ReportComponent *>(name))
            totals << "IsOnPage(" + name + ')';
    footer.OnBeforePrint = "hayTotal = hayTotal || " + totals.join(" || ") + ';';
    TEpRegion &carried = region(footer, "SumaYSigue", {106, 2, 70, 5},
                                QString("Report.Continues && tipoAnterior !== null && !hayTotal") +
                                    (isStock() ? QString(" && ") + HasAmounts : ""));
    carried.CollapseWhenEmpty = false;
    label(carried, "TituloSumaYSigue", {0, 0, 36}, "Suma y sigue", Style{9, Quiet}.right());
    auto &sum = put<TEpDBCalc>(carried, "ImporteSumaYSigue", {38, 0, 30.5}, Body.bold().right());
    sum.DataPipeline = "Lineas";
    sum.DataField = "ImporteSumable";
    sum.ResetGroup = Group;
    sum.OnPrint = "this.DisplayFormat = formatoImporte;";
}

void DocumentModel::addLines()
{
    QList<Column> columns{{"Codigo", "Código", 22},
                          {"Descripcion", "Descripción"},
                          {"Cantidad", "Cantidad", 18, true},
                          {"Unidad", "Ud.", 11}};
    if (withPrices_)
        columns << Column{"Precio", "Precio", 19, true};
    if (hasTaxes())
        columns << Column{"Descuento", "% dto.", 13, true} << Column{"Iva", "% IVA", 12, true};
    if (withPrices_)
        columns << Column{"Importe", "Importe", 22, true};
    QHash<QString, QString> usedWhen{{"Codigo", "ColumnasUsadas['Codigos']"},
                                     {"Unidad", "ColumnasUsadas['Unidades']"},
                                     {"Descuento", "ColumnasUsadas['Descuentos']"},
                                     {"Iva", "Documento['TiposDeIva'] > 1"}};
    if (isStock())
        usedWhen["Precio"] = usedWhen["Importe"] = HasAmounts;
    QStringList listed;
    for (const Column &column : columns)
        listed << QString("[Titulo%1, %1%2]")
                      .arg(column.name,
                           usedWhen.contains(column.name) ? ", () => " + usedWhen[column.name] : "");
    report_.OnStart += QString(ColumnsScript).arg(listed.join(",\n            ")) +
                       "tipoAnterior = null;\nhayTotal = false;\n";

    BandedReport &table = subReport(band(report_, BandKind::Detail, "Cuerpo", 20), "TablaDeLineas",
                                    {0, 0, PageWidth, 20}, "Lineas");
    const QHash<QString, Box> cells =
        tableHead(band(table, BandKind::Header, "TitulosDeLineas", 7), 0, columns);
    ReportBand &line = band(table, BandKind::Detail, "Linea", 6.6);
    line.OnBeforePrint = named(QString(LineScript).arg(withPrices_ ? SubtotalScript : ""));
    if (withPrices_) {
        auto &background = put<TEpShape>(line, "FondoDeSubtotal", {0, 0, PageWidth, 6.6});
        fill(background, QColor(0xF7, 0xF9, 0xFB));
        background.StretchWithParent = true;
    }

    Box code = cells["Codigo"];
    code.top += 0.55; // on the baseline of the larger texts
    code.height -= 0.55;
    put<TEpDBMemo>(line, "Codigo", code, {8.5, Quiet}).DataField = "CodigoDelArticulo";
    put<TEpDBRichText>(line, "Descripcion", cells["Descripcion"], Line).DataField = named("vlLibCom");
    // An invoice must say what it is for, also when the user hasn't.
    if (kind_.isDeposit())
        formula(line, "Concepto", cells["Codigo"], "Lineas['vlLibCom'] ? '' : 'Anticipo a cuenta'", Line)
            .Width = units(60);
    field(line, "Cantidad", cells["Cantidad"], named("vlQte"), Line.right()).DisplayFormat = "#,##0.####";
    field(line, "Unidad", {cells["Unidad"].left, code.top, cells["Unidad"].width, code.height},
          named("vlUnite"), {8.5, Quiet});
    if (withPrices_) {
        field(line, "Precio", cells["Precio"], priceColumn(), Line.right());
        field(line, "Importe", cells["Importe"], named("vlMontHT"), Line.right());
    }
    if (hasTaxes()) {
        TEpDBText &discount = field(line, "Descuento", cells["Descuento"], named("vlRemise"), Line.right());
        discount.DisplayFormat = "0.##";
        discount.BlankWhenZero = true;
        formula(line, "Iva", cells["Iva"],
                overVatPositions(
                    "Lineas['vltvID'] === Documento['vetvID{n}'] ? Documento['veTxTva{n}']\n     : ", {}) +
                    "''",
                Line.right())
            .DisplayFormat = "0.##";
    }
    rule(line, "RayaDeLinea", {0, 6.6, PageWidth}, Rule, 0.3);
}

QList<ShippedModel> documentModels()
{
    struct Entry {
        int type;
        const char *title;
        const char *variant = ""; ///< follows the title in the name of the file
        bool withPrices = true;
    };
    constexpr Entry entries[] = {
        {DocType::SalesQuote, "Presupuesto"},
        {DocType::SalesOrder, "Pedido"},
        {DocType::SalesDeliveryNote, "Albarán", " con precios"},
        {DocType::SalesDeliveryNote, "Albarán", " sin precios", false},
        {DocType::SalesReturnNote, "Devolución"},
        {DocType::SalesInvoice, "Factura"},
        {DocType::SalesCreditNote, "Factura de abono"},
        {DocType::DepositInvoice, "Factura de anticipo"},
        {DocType::DepositCreditNote, "Abono de anticipo"},
        {DocType::SalesCorrective, "Factura rectificativa"},
        // A screen proposes the first name in the alphabet: here it must be the one that shows no prices.
        {DocType::PurchaseQuote, "Solicitud de presupuesto", " sin precios", false},
        {DocType::PurchaseQuote, "Solicitud de presupuesto", " valorada"},
        {DocType::PurchaseOrder, "Pedido a proveedor"},
        {DocType::PurchaseDeliveryNote, "Albarán de recepción"},
        {DocType::PurchaseReturnNote, "Devolución a proveedor"},
        {DocType::PurchaseInvoice, "Factura de compra"},
        {DocType::PurchaseCreditNote, "Abono de compra"},
        {DocType::PurchaseCorrective, "Rectificativa de compra"},
        {DocType::StockEntry, "Entrada de almacén"},
        {DocType::StockExit, "Salida de almacén"},
    };
    QList<ShippedModel> models;
    for (const Entry &entry : entries)
        models << ShippedModel{entry.type, QString(entry.title) + entry.variant, [entry](TEpReport &report) {
                                   DocumentModel(report, *findDocumentKind(entry.type), entry.title,
                                                 entry.withPrices)
                                       .describe();
                               }};
    return models;
}
