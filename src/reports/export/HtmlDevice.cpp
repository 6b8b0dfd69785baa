#include "platform/files/Files.h"
#include "reports/export/FileDevices.h"
#include "reports/export/PageGrid.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

constexpr auto Head = R"(<!DOCTYPE html>
<html>
<head>
<meta charset="utf-8">
<title>%1</title>
<style>
table { border-collapse: collapse; table-layout: fixed; margin: 10mm auto; break-after: page }
table:last-child { break-after: auto }
td { padding: 0; vertical-align: top; font-size: 0 }
p { margin: 0; white-space: pre-wrap; line-height: 1 }
</style>
</head>
<body>
)";

QString millimetres(int units)
{
    return QString::number(units / 1000.0) + "mm";
}

QString border(const char *side, const ReportPen &pen)
{
    if (pen.Style == Printed::Stroke::None)
        return {};
    return QString("border-%1:%2pt %3 %4;")
        .arg(side, QString::number(pen.Weight), pen.Style == Printed::Stroke::Solid ? "solid" : "dashed",
             pen.Color.name());
}

QString span(const RichRun &run)
{
    static const QRegularExpression notOfAName("[^\\w -]", QRegularExpression::UseUnicodePropertiesOption);
    const RichStyle &style = run.style;
    QString css =
        QString("font:%1%2%3pt/1.15 '%4',sans-serif;color:%5")
            .arg(style.italic ? "italic " : "", style.bold ? "bold " : "", QString::number(style.size),
                 QString(style.font).remove(notOfAName), QColor(style.colour.value_or(0)).name());
    if (style.underline || style.strikeOut)
        css += QString(";text-decoration:") + (style.underline ? "underline " : "") +
               (style.strikeOut ? "line-through" : "");
    const QString text =
        run.text.isEmpty() ? " " : run.text.toHtmlEscaped().replace(QChar::LineSeparator, "<br>");
    return "<span style=\"" + css + "\">" + text + "</span>";
}

QString paragraphOf(const RichParagraph &paragraph)
{
    constexpr const char *alignments[] = {"left", "center", "right", "justify"};
    QString html = QString("<p style=\"text-align:%1\">").arg(alignments[paragraph.layout.alignment]);
    if (paragraph.layout.bullet && !paragraph.runs.isEmpty())
        html += span({"• ", paragraph.runs.first().style});
    for (const RichRun &run : paragraph.runs)
        html += span(run);
    return html + "</p>";
}

QString cellOf(const PageGrid::Cell &cell)
{
    const QString css = (cell.look.fill.isValid() ? "background:" + cell.look.fill.name() + ';' : QString()) +
                        border("top", cell.look.top) + border("left", cell.look.left);
    QString html = "<td";
    if (cell.columns > 1)
        html += QString(" colspan=\"%1\"").arg(cell.columns);
    if (cell.rows > 1)
        html += QString(" rowspan=\"%1\"").arg(cell.rows);
    html += css.isEmpty() ? ">" : " style=\"" + css + "\">";
    if (!cell.picture.isEmpty())
        html += QString("<img alt=\"\" style=\"width:%1\" src=\"data:image/png;base64,%2\">")
                    .arg(millimetres(cell.area.width), cell.picture.toBase64());
    for (const RichParagraph &paragraph : cell.text.paragraphs)
        html += paragraphOf(paragraph);
    return html + "</td>";
}

QString tableOf(const PageGrid &grid)
{
    QString html =
        "<table style=\"width:" + millimetres(grid.left(grid.columnCount()) - grid.left(0)) + "\">\n";
    for (int column = 0; column < grid.columnCount(); ++column)
        html += "<col style=\"width:" + millimetres(grid.left(column + 1) - grid.left(column)) + "\">";
    for (int row = 0; row < grid.rowCount(); ++row) {
        html += "\n<tr style=\"height:" + millimetres(grid.top(row + 1) - grid.top(row)) + "\">";
        for (const PageGrid::Cell *cell : grid.cellsOf(row))
            if (cell->row == row)
                html += cellOf(*cell);
        html += "</tr>";
    }
    return html + "\n</table>\n";
}

} // namespace

void HtmlDevice::write(const QString &path, PageStore &pages)
{
    AtomicFile file(path);
    file.write(QString(Head).arg(QFileInfo(path).completeBaseName().toHtmlEscaped()).toUtf8());
    for (int i = 0; i < pages.pageCount(); ++i)
        file.write(tableOf(PageGrid(pages.page(i))).toUtf8());
    file.write("</body>\n</html>\n");
    file.finish();
}
