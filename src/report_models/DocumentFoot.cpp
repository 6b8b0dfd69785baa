// What follows the lines of a document: taxes and payment on the left, totals on the right. Every row that
// doesn't apply takes no room.

#include "report_models/DocumentModel.h"

using namespace Stationery;

namespace {

constexpr double LeftWidth = 98;
constexpr double TotalsWidth = 70;
constexpr double RowHeight = 5.4;
constexpr double TotalHeight = 10;
constexpr auto AsAmount = "this.DisplayFormat = formatoImporte;";
constexpr auto AsTotal = "this.DisplayFormat = formatoTotal;";

/// Makes `holder` as high as what it holds, and gives that height.
double fitHeight(auto &holder)
{
    for (const ReportComponent *part : holder.template parts<ReportComponent>())
        holder.Height = std::max(holder.Height, part->area().bottom());
    return holder.Height / 1000.0;
}

/// The dark bar; gives the room of its amount.
std::pair<TEpRegion &, Box> totalBar(TEpRegion &side, const QString &name, double top, const QString &caption,
                                     const QString &condition = {})
{
    TEpRegion &row = region(side, "Fila" + name, {0, top, TotalsWidth, TotalHeight + 2}, condition);
    fill(put<TEpShape>(row, "Fondo" + name, {0, 0.5, TotalsWidth, TotalHeight - 0.5}), Accent);
    label(row, "Titulo" + name, {1.5, 3.3, 26}, caption, {10, Qt::white, true});
    return {row, {28, 2.8, TotalsWidth - 29.5, 5.5}};
}

const Style OnBar = Style{12, Qt::white, true}.right();

} // namespace

void DocumentModel::addFoot(ReportBand &foot)
{
    constexpr double Top = 6;
    double bottom = Top;
    if (hasTaxes()) {
        TEpRegion &left = region(foot, "ImpuestosYPago", {0, Top, LeftWidth, 0});
        addVatTable(left);
        addPayment(left, fitHeight(left));
        bottom = Top + fitHeight(left);
    }
    if (withPrices_) {
        TEpRegion &right = region(foot, "Totales", {PageWidth - TotalsWidth, Top, TotalsWidth, 0});
        isStock() ? addStockTotal(right) : addTotals(right);
        bottom = std::max(bottom, Top + fitHeight(right));
    }
    if (isSales() && kind_.is(DocRole::Quote, DocRole::DeliveryNote)) {
        rule(foot, "RayaDeFirma", {PageWidth - TotalsWidth, bottom + 22, TotalsWidth}, Quiet);
        label(foot, "TituloDeFirma", {PageWidth - TotalsWidth, bottom + 23, TotalsWidth},
              kind_.is(DocRole::Quote) ? "Acepto el presupuesto (fecha y firma)"
                                       : "Recibí conforme (nombre, fecha y firma)",
              Small);
    }
    fitHeight(foot);
}

void DocumentModel::addVatTable(TEpRegion &side)
{
    struct VatColumn {
        const char *name;
        const char *caption;
        const char *field;
        double width;
        bool isRate = false;
        bool ofSurcharge = false;
    };
    QList<VatColumn> columns{{"Base", "BASE IMPONIBLE", "veMontHT", 25},
                             {"Tipo", "% IVA", "veTxTva", 14, true},
                             {"Cuota", "CUOTA", "veMontTVA", 22}};
    if (isSales())
        columns << VatColumn{"TipoRE", "% R. E.", "veTxRE", 16, true, true}
                << VatColumn{"CuotaRE", "RECARGO", "veMontRE", 21, false, true};
    const QString whenSurcharged = "this.Visible = Documento['RecargoCobrado'] !== 0;";

    const auto addRow = [&](TEpRegion &row, auto makeCell) {
        double left = 0;
        for (const VatColumn &column : columns) {
            TextComponent &cell = makeCell(row, column, Box{left, 1, column.width, 4});
            if (column.ofSurcharge)
                cell.OnPrint = whenSurcharged;
            left += column.width;
        }
    };
    addRow(region(side, "TitulosDeIva", {0, 0, LeftWidth, RowHeight}, "Documento['TiposDeIva']"),
           [](TEpRegion &row, const VatColumn &column, const Box &box) -> TextComponent & {
               return label(row, QString("Titulo") + column.name, box, column.caption, Heading.right());
           });
    for (int position = 0; position < VatPositions; ++position) {
        const QString n = QString::number(position);
        addRow(region(side, "FilaDeIva" + n, {0, (position + 1) * RowHeight, LeftWidth, RowHeight},
                      named("Documento['veMontHT" + n + "']")),
               [&](TEpRegion &row, const VatColumn &column, const Box &box) -> TextComponent & {
                   TEpDBText &cell = field(row, column.name + n, box, named(column.field) + n, Body.right());
                   cell.DisplayFormat = column.isRate ? "0.##" : "";
                   return cell;
               });
    }
}

void DocumentModel::addPayment(TEpRegion &side, double top)
{
    const auto block = [&](const QString &name, const QString &caption,
                           const QString &condition) -> TEpRegion & {
        TEpRegion &part = region(side, name, {0, top, LeftWidth, 12.6}, named(condition));
        label(part, "Titulo" + name, {1.5, 4, LeftWidth - 1.5, 3.6}, caption, Heading);
        top += 12.6;
        return part;
    };
    const Box content{1.5, 8.2, LeftWidth - 1.5};

    const QString exemption = "({C: 'Operación intracomunitaria exenta de IVA.', E: 'Exportación exenta de "
                              "IVA.', X: 'Operación exenta de IVA.'})";
    paragraph(side, "MencionFiscal", {1.5, top, LeftWidth - 1.5},
              named("Documento['TiposInvertidos'] ? 'Operación con inversión del sujeto pasivo.'" +
                    (isSales() ? "\n    : (Documento['veTVA'] === 0 && " + exemption +
                                     "[Documento['clTypeCompta']]) || ''"
                               : " : ''")),
              Small);
    top += 4.4;

    if (takesDeposits()) {
        BandedReport &list =
            subReport(block("AnticiposDeducidos", "ANTICIPOS DEDUCIDOS", "Anticipos['veNumero']"),
                      "TablaDeAnticipos", content, "Anticipos");
        ReportBand &row = band(list, BandKind::Detail, "Anticipo", 4.4);
        formula(row, "NumeroDeAnticipo", {0, 0, 42},
                "Anticipos['veNumero'] + ', de ' + fecha(Anticipos['veDate'])");
        field(row, "BaseDeAnticipo", {42, 0, 29}, "veMontHTNet", Body.right()).OnPrint =
            R"(this.DisplayFormat = '"Base "' + formatoImporte + ';"Base "-' + formatoImporte;)";
        field(row, "IvaDeAnticipo", {71, 0, 25.5}, "veTVA", Body.right()).OnPrint =
            R"(this.DisplayFormat = '"IVA "' + formatoImporte + ';"IVA "-' + formatoImporte;)";
    }
    if (!isCredit())
        paragraph(block("FormaDePago", "FORMA DE PAGO", "Documento['mrLibelle']"), "NombreDeFormaDePago",
                  content, "Documento['mrLibelle']");
    if (!isBilled())
        return;

    BandedReport &list = subReport(block("Plazos", "VENCIMIENTOS", "Vencimientos['ehDate']"),
                                   "TablaDeVencimientos", content, "Vencimientos");
    ReportBand &row = band(list, BandKind::Detail, "Vencimiento", 4.4);
    field(row, "FechaDeVencimiento", {0, 0, 20}, "ehDate");
    field(row, "ImporteDeVencimiento", {20, 0, 26}, "ehMontant", Body.right()).OnPrint = AsTotal;
    // Without terms a due date starts as a cheque, which nobody has chosen.
    formula(row, "MedioDePago", {51, 0, 45},
            "Documento['mrLibelle'] || Vencimientos['ehTypePaie'] !== 'CHQ' ? "
            "GetPaiementPar(Vencimientos['ehTypePaie']) : ''",
            {9, Quiet});
    if (!isSales() || isCredit())
        return;

    // Of the customer's own account only the end is printed.
    report_.OnStart += R"(cuentaDeCobro = function () {
    const delCliente = (Documento['clIBAN'] || Documento['clCpteRIB']).replace(/\s/g, '');
    if (delCliente && ['PVT', 'RCB'].includes(Vencimientos['ehTypePaie']))
        return 'Se cargará en su cuenta terminada en ' + delCliente.slice(-4) + '.';
    return cuentaPropia();
};
)";
    paragraph(block("CuentaBancaria", "CUENTA BANCARIA", "cuentaDeCobro()"), "NumeroDeCuenta", content,
              "cuentaDeCobro()");
}

void DocumentModel::addTotals(TEpRegion &side)
{
    double top = 0;
    const auto addRow = [&](const QString &name, const QString &caption, const QString &amount,
                            const QString &condition) {
        TEpRegion &row = region(side, "Fila" + name, {0, top, TotalsWidth, RowHeight}, named(condition));
        formula(row, "Titulo" + name, {1.5, 0.7, 42}, named(caption));
        field(row, name, {44, 0.7, TotalsWidth - 45.5}, named(amount), Body.right()).OnPrint = AsAmount;
        top += RowHeight;
    };
    const auto unlessZero = [&](const QString &name, const QString &caption, const QString &amount) {
        addRow(name, caption, amount, "Documento['" + amount + "']");
    };
    const auto addBar = [&](const QString &name, const QString &caption, const QString &amount,
                            const QString &condition) {
        const auto [row, box] = totalBar(side, name, top, caption, condition);
        field(row, name, box, named(amount), OnBar).OnPrint = AsTotal;
        top += row.Height / 1000.0;
    };
    report_.OnStart +=
        "tanto = numero => ' (' + String(Math.round(numero * 100) / 100).replace('.', ',') + ' %)';\n";

    addRow("Suma", "'Suma de las líneas'", "veMontHT", "Documento['veMontHT'] !== Documento['veMontHTNet']");
    unlessZero("DescuentoGlobal", "'Descuento' + tanto(Documento['veRemise'])", "MenosDescuento");
    unlessZero("ProntoPago", "'Pronto pago' + tanto(Documento['veDPP'])", "MenosProntoPago");
    unlessZero("Portes", "'Portes'", "vePortHT");
    addRow("BaseImponible", "'Base imponible'", "veMontHTNet", {});
    unlessZero("TotalIva", "'IVA'", "IvaCobrado");
    if (isSales())
        unlessZero("TotalRecargo", "'Recargo de equivalencia'", "RecargoCobrado");
    unlessZero("Retencion", "'Retención de IRPF' + tanto(Documento['veIRPF'])", "MenosRetencion");
    if (kind_.isDeposit() || isCredit())
        return addBar("Total", "TOTAL", "veMontTTC", {});

    // The bar always holds what is to be paid.
    const QString hasDeposits = "Documento['MenosAnticipos']";
    addBar("Total", "TOTAL", "veMontTTC", '!' + hasDeposits);
    addRow("TotalSinDeducir", "'Total'", "veMontTTC", hasDeposits);
    unlessZero("TotalAnticipos", "'Anticipos'", "MenosAnticipos");
    addBar("APagar", "A PAGAR", "veNetPayer", hasDeposits);
}

void DocumentModel::addStockTotal(TEpRegion &side)
{
    const auto [row, box] = totalBar(side, "Total", 0, "TOTAL", HasAmounts);
    auto &sum = put<TEpDBCalc>(row, "Total", box, OnBar);
    sum.DataPipeline = "Lineas";
    sum.DataField = "ImporteSumable";
    sum.OnPrint = AsTotal;
}
