#include "report_models/Stationery.h"

#include "foundation/tools/TextTools.h"

namespace Stationery {

namespace {

constexpr auto CommonScript =
    R"(unir = (separador, ...textos) => textos.filter(texto => texto).join(separador);
con = (prefijo, texto) => texto ? prefijo + texto : '';
fecha = dia => dia ? [('0' + dia.getDate()).slice(-2), ('0' + (dia.getMonth() + 1)).slice(-2), dia.getFullYear()].join('/') : '';
poblacion = (cp, ciudad, provincia) => unir(' ', cp, ciudad, provincia && provincia.toUpperCase() !== ciudad.toUpperCase() ? '(' + provincia + ')' : '');
periodo = () => unir(' ', ...[['Desde el ', Criterios['DateDu']], [Criterios['DateDu'] > 0 ? 'hasta el ' : 'Hasta el ', Criterios['DateAu']]]
    .map(([texto, dia]) => dia > 0 ? texto + GetFormatedDate('ddddd', dia) : ''));
formatoImporte = unir('.', '#,##0', '0'.repeat(Number(Empresa['soDecMon'])));
formatoTotal = formatoImporte + ' "' + Empresa['soCurrSht'] + '"';
)";

const TEpReport &modelOf(const QObject &part)
{
    return part.parent() ? modelOf(*part.parent()) : static_cast<const TEpReport &>(part);
}

} // namespace

QString identifier(const QString &words)
{
    QString name;
    for (const QString &word : words.split(' '))
        name += ToPlainAlphaNum(word.left(1).toUpper() + word.mid(1));
    return name;
}

QString freeName(const ReportObject &inModel, const QString &wanted)
{
    const QString stem = identifier(wanted);
    QString name = stem;
    for (int number = 2; modelOf(inModel).findChild<QObject *>(name); ++number)
        name = stem + QString::number(number);
    return name;
}

double widthOf(const ReportObject &inModel)
{
    const TEpReport &model = modelOf(inModel);
    return (model.PaperWidth - model.MarginLeft - model.MarginRight) / 1000.0;
}

Box roomBelow(ReportBand &band, double height, double gap)
{
    const double top = band.Height / 1000.0 + gap;
    band.Height = units(top + height);
    return {0, top, widthOf(band), height};
}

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

void preparePaper(TEpReport &report, double width)
{
    if (width > PageWidth)
        std::swap(report.PaperWidth, report.PaperHeight);
    report.MarginLeft = units(18);
    report.MarginRight = report.PaperWidth - report.MarginLeft - units(width);
    report.MarginTop = units(14);
    report.MarginBottom = units(10);
    report.OnStart = CommonScript;
}

ReportBand &pageFooter(TEpReport &report, double room)
{
    ReportBand &footer = band(report, BandKind::Footer, "PieDePagina", room + 14);
    const Style tiny{7, Quiet};
    const double width = widthOf(report);
    rule(footer, "RayaDelPie", {0, room + 2, width});
    paragraph(footer, "DatosLegales", {0, room + 3.5, width - 30, 10},
              "unir(' · ', Empresa['soNom'], con('NIF ', Empresa['soSIRET']), Empresa['soRC'])", tiny);
    put<TEpSystemVariable>(footer, "NumeroDePagina", {width - 28, room + 3.5, 28}, tiny.right()).Shows =
        TEpSystemVariable::PageSetDesc;
    return footer;
}

void noRowsNotice(TEpReport &report, const QString &key)
{
    ReportBand &summary = band(report, BandKind::Summary, "SinDatos", 14);
    summary.OnBeforePrint = "this.Visible = !" + key + ';';
    label(summary, "AvisoSinDatos", {0, 6, PageWidth}, NoRows, {10, Quiet});
}

QHash<QString, Box> tableHead(ReportObject &holder, double top, const QList<Column> &columns)
{
    constexpr double Padding = 1.5;
    double rest = widthOf(holder);
    fill(put<TEpShape>(holder, freeName(holder, "FondoDeTitulos"), {0, top, rest, 7}), Tint);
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

ReportBand &listPaper(TEpReport &report, const QString &title, double ownHeight, double width)
{
    constexpr double CompanyWidth = 62;
    const double left = width - CompanyWidth;
    preparePaper(report, width);
    ReportBand &header = band(report, BandKind::Header, "CabeceraDePagina", ListHeaderHeight + ownHeight);
    label(header, "Titulo", {0, 0, left - 2, 7.5}, title, {16, Accent, true});
    paragraph(header, "CriteriosElegidos", {0, 8.5, width - 24, 8},
              "unir(' · ', periodo(), Criterios['Selection'])", Small)
        .CollapseWhenEmpty = false;
    field(header, "NombreDeEmpresa", {left, 2.2, CompanyWidth}, "JITDossier.soNom", Body.bold().right());
    put<TEpSystemVariable>(header, "FechaDeImpresion", {width - 22, 8.5, 22}, Small.right());
    pageFooter(report);
    return header;
}

} // namespace Stationery
