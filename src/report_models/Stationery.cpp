#include "report_models/Stationery.h"

namespace Stationery {

namespace {

constexpr auto CommonScript =
    R"(unir = (separador, ...textos) => textos.filter(texto => texto).join(separador);
con = (prefijo, texto) => texto ? prefijo + texto : '';
fecha = dia => dia ? [('0' + dia.getDate()).slice(-2), ('0' + (dia.getMonth() + 1)).slice(-2), dia.getFullYear()].join('/') : '';
formatoImporte = unir('.', '#,##0', '0'.repeat(Number(Empresa['soDecMon'])));
formatoTotal = formatoImporte + ' "' + Empresa['soCurrSht'] + '"';
)";

} // namespace

ReportBand &band(BandHolder &holder, BandKind kind, const QString &name, double height)
{
    return holder.addBand(kind, units(height), name);
}

TEpLabel &label(ReportObject &holder, const QString &name, const Box &box, const QString &caption,
                const Style &style)
{
    auto &text = put<TEpLabel>(holder, name, box, style);
    text.Caption = caption;
    return text;
}

TEpDBText &field(ReportObject &holder, const QString &name, const Box &box, const QString &source,
                 const Style &style)
{
    auto &text = put<TEpDBText>(holder, name, box, style);
    text.DataPipeline = source.section('.', -2, -2);
    text.DataField = source.section('.', -1);
    return text;
}

TEpVariable &formula(ReportObject &holder, const QString &name, const Box &box, const QString &expression,
                     const Style &style)
{
    auto &text = put<TEpVariable>(holder, name, box, style);
    text.OnCalc = "return " + expression + ';';
    return text;
}

TEpMemo &paragraph(ReportObject &holder, const QString &name, const Box &box, const QString &expression,
                   const Style &style)
{
    auto &text = put<TEpMemo>(holder, name, box, style);
    text.OnPrint = "this.Text = " + expression + ';';
    text.CollapseWhenEmpty = true;
    return text;
}

TEpLine &rule(ReportObject &holder, const QString &name, const Box &box, const QColor &colour, double weight)
{
    auto &line = put<TEpLine>(holder, name, {box.left, box.top, box.width, 0});
    line.Pen = {.Weight = weight, .Color = colour};
    return line;
}

TEpRegion &region(ReportObject &holder, const QString &name, const Box &box, const QString &condition)
{
    auto &part = put<TEpRegion>(holder, name, box);
    part.CollapseWhenEmpty = true;
    if (!condition.isEmpty())
        part.OnPrint = "this.Visible = Boolean(" + condition + ");";
    return part;
}

void fill(FilledComponent &component, const QColor &colour)
{
    component.Pen = ReportPen::none();
    component.Brush.Color = colour;
    component.Transparent = false;
}

BandedReport &subReport(ReportObject &holder, const QString &name, const Box &box, const QString &pipeline)
{
    BandedReport &inner = put<TEpSubReport>(holder, name, box).Report();
    inner.DataPipeline = pipeline;
    return inner;
}

ReportDataView &view(TEpReport &report, const QString &name, const QList<ViewTable> &tables,
                     const QString &columns)
{
    auto &data = report.add<ReportDataView>(name);
    data.Tables = tables;
    for (const QString &column : columns.split(' ', Qt::SkipEmptyParts))
        data.Fields << ViewField{column};
    return data;
}

void calculate(ReportDataView &view, const QString &name, const QString &expression, ViewField::Kind kind)
{
    view.Fields << ViewField{.Name = name, .Expression = expression, .ResultKind = kind};
}

void preparePaper(TEpReport &report)
{
    report.MarginLeft = units(18);
    report.MarginRight = report.PaperWidth - report.MarginLeft - units(PageWidth);
    report.MarginTop = units(14);
    report.MarginBottom = units(10);
    report.OnStart = CommonScript;
}

ReportBand &pageFooter(TEpReport &report, double room)
{
    ReportBand &footer = band(report, BandKind::Footer, "PieDePagina", room + 14);
    const Style tiny{7, Quiet};
    rule(footer, "RayaDelPie", {0, room + 2, PageWidth});
    paragraph(footer, "DatosLegales", {0, room + 3.5, 146, 10},
              "unir(' · ', Empresa['soNom'], con('NIF ', Empresa['soSIRET']), Empresa['soRC'])", tiny);
    put<TEpSystemVariable>(footer, "NumeroDePagina", {148, room + 3.5, 28}, tiny.right()).Shows =
        TEpSystemVariable::PageSetDesc;
    return footer;
}

void noRowsNotice(TEpReport &report, const QString &key)
{
    ReportBand &summary = band(report, BandKind::Summary, "SinDatos", 14);
    summary.OnBeforePrint = "this.Visible = !" + key + ';';
    label(summary, "AvisoSinDatos", {0, 6, PageWidth}, "No hay datos que cumplan los criterios elegidos.",
          {10, Quiet});
}

QHash<QString, Box> tableHead(ReportObject &holder, double top, const QList<Column> &columns)
{
    constexpr double Padding = 1.5;
    fill(put<TEpShape>(holder, "FondoDeTitulos", {0, top, PageWidth, 7}), Tint);
    double rest = PageWidth;
    for (const Column &column : columns)
        rest -= column.width;

    QHash<QString, Box> cells;
    double left = 0;
    for (const Column &column : columns) {
        const double width = column.width > 0 ? column.width : rest;
        const Box &cell = cells[column.name] = {left + Padding, 1.2, width - 2 * Padding};
        label(holder, "Titulo" + column.name, {cell.left, top + 2, cell.width, 3.6}, column.caption.toUpper(),
              column.alignsRight ? Heading.right() : Heading);
        left += width;
    }
    return cells;
}

ReportBand &listPaper(TEpReport &report, const QString &title, double ownHeight)
{
    preparePaper(report);
    ReportBand &header = band(report, BandKind::Header, "CabeceraDePagina", ListHeaderHeight + ownHeight);
    label(header, "Titulo", {0, 0, 112, 7.5}, title, {16, Accent, true});
    formula(header, "Periodo", {0, 8.5, 112},
            "unir(' ', ...[['Desde el ', Criterios['DateDu']], [Criterios['DateDu'] > 0 ? 'hasta el ' : "
            "'Hasta el ', Criterios['DateAu']]]\n"
            "    .map(([texto, dia]) => dia > 0 ? texto + GetFormatedDate('ddddd', dia) : ''))",
            Small);
    field(header, "NombreDeEmpresa", {114, 2.2, 62}, "JITDossier.soNom", Body.bold().right());
    put<TEpSystemVariable>(header, "FechaDeImpresion", {114, 8.5, 62}, Small.right());
    pageFooter(report);
    return header;
}

} // namespace Stationery
