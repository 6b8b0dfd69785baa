#include "widgets/grid/GridExport.h"

#include "foundation/data_sets/DataSet.h"
#include "foundation/tools/ToolBox.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/office_formats/XlsWriter.h"
#include "widgets/grid/DataGrid.h"

#include <QFileInfo>

namespace {

QList<GridColumn> exportedColumns(const DataGrid &grid)
{
    QList<GridColumn> columns = grid.Columns();
    const TEADODataSet *rows = grid.DataSet();
    if (const int field = rows ? rows->indexOfField(grid.Options().PreviewFieldName) : -1; field >= 0) {
        columns << GridColumn::forField(rows->fields()[field], grid.fontMetrics());
        columns.last().Kind = GridColumnKind::Rtf;
    }
    columns.removeIf([](const GridColumn &column) { return !column.Visible; });
    return columns;
}

/// Hands over the values of each row, in the order of `columns`.
void forEachRow(const DataGrid &grid, const QList<GridColumn> &columns, ExportedRows which,
                const std::function<void(const QVariantList &)> &write)
{
    constexpr int RowsPerProgress = 2000;
    TEADODataSet *rows = grid.DataSet();
    if (!rows)
        return;
    QList<int> fields;
    for (const GridColumn &column : columns)
        fields << rows->indexOfField(column.FieldName);
    const bool all = which == ExportedRows::All;
    if (all)
        rows->readAllKeys();
    const QList<int> selected = all ? QList<int>() : grid.SelectedRows();
    const int count = all ? rows->rowCount() : int(selected.size());

    const Uninterrupted noRefresh;
    const ProgressScope progress;
    QVariantList values;
    for (int done = 0; done < count; ++done) {
        if (done > 0 && done % RowsPerProgress == 0 &&
            !progress.show({tr("Export de la liste..."), done, count, true}))
            throw EAbort();
        values.clear();
        for (const int field : fields)
            values << rows->value(all ? done : selected[done], field);
        write(values);
    }
}

QString readableText(const GridColumn &column, const QVariant &value)
{
    if (column.Kind == GridColumnKind::Check && !isNothing(value))
        return valueAs<bool>(value) ? tr("Oui") : tr("Non");
    return column.displayText(value);
}

QString xmlText(const GridColumn &column, const QVariant &value)
{
    if (varType(value) != varDate)
        return column.Kind == GridColumnKind::Rtf ? column.displayText(value) : VarToStorageText(value);
    const auto moment = valueAs<QDateTime>(value);
    return moment.toString(moment.time() == QTime(0, 0) ? "yyyy-MM-dd" : "yyyy-MM-ddTHH:mm:ss");
}

QString htmlText(QString text)
{
    QStringList lines = text.remove(u'\r').split(u'\n');
    for (QString &line : lines)
        line = line.toHtmlEscaped();
    return lines.join("<br>");
}

} // namespace

void exportToXls(const DataGrid &grid, const QString &path, ExportedRows rows)
{
    const QList<GridColumn> columns = exportedColumns(grid);
    XlsWriter book(path);
    QList<XlsStyle> styles(columns.size());
    for (int column = 0; column < columns.size(); ++column) {
        book.setColumnWidth(column,
                            1 + double(columns[column].Width) / grid.fontMetrics().horizontalAdvance(u'0'));
        styles[column].bold = columns[column].Bold;
        styles[column].italic = columns[column].Italic;
        if (columns[column].Kind == GridColumnKind::Number)
            styles[column].numberFormat = columns[column].DisplayFormat;
    }

    int line = 0;
    const auto writeCaptions = [&] {
        XlsStyle style;
        style.bold = true;
        for (int column = 0; column < columns.size(); ++column)
            book.write(line, column, columns[column].Caption, style);
        ++line;
    };
    writeCaptions();
    forEachRow(grid, columns, rows, [&](const QVariantList &values) {
        if (line % XlsWriter::RowsPerSheet == 0)
            writeCaptions();
        for (int column = 0; column < columns.size(); ++column) {
            const GridColumnKind kind = columns[column].Kind;
            const QVariant &value = values[column];
            const bool typed = kind == GridColumnKind::Number || kind == GridColumnKind::Date;
            if (!isNothing(value))
                book.write(line, column, typed ? value : readableText(columns[column], value),
                           styles[column]);
        }
        ++line;
    });
    book.finish();
}

void exportToHtml(const DataGrid &grid, const QString &path, ExportedRows rows)
{
    const QList<GridColumn> columns = exportedColumns(grid);
    AtomicFile file(path);
    QString head = "<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"utf-8\">\n<title>" +
                   htmlText(QFileInfo(path).completeBaseName()) +
                   "</title>\n<style>\n"
                   "table { border-collapse: collapse; font: 10pt sans-serif }\n"
                   "th, td { border: 1px solid #bfc4cb; padding: 2px 6px; vertical-align: top }\n"
                   "th { background: #f3f4f6 }\n"
                   ".number { text-align: right }\n"
                   "</style>\n</head>\n<body>\n<table>\n<tr>";
    for (const GridColumn &column : columns)
        head += "<th>" + htmlText(column.Caption) + "</th>";
    file.write((head + "</tr>\n").toUtf8());
    forEachRow(grid, columns, rows, [&](const QVariantList &values) {
        QString line = "<tr>";
        for (int column = 0; column < columns.size(); ++column) {
            line += columns[column].Alignment == taRightJustify ? "<td class=\"number\">" : "<td>";
            line += htmlText(readableText(columns[column], values[column])) + "</td>";
        }
        file.write((line + "</tr>\n").toUtf8());
    });
    file.write("</table>\n</body>\n</html>\n");
    file.finish();
}

void exportToText(const DataGrid &grid, const QString &path, ExportedRows rows,
                  const TextExportFormat &format)
{
    const QList<GridColumn> columns = exportedColumns(grid);
    AtomicFile file(path);
    const auto writeLine = [&](const std::function<QString(int)> &textOf) {
        QStringList cells;
        for (int column = 0; column < columns.size(); ++column) {
            QString text = textOf(column);
            // Without quotes, nothing could tell a separator within a value from one after it.
            if (format.endText.isEmpty())
                text.remove(u'\r').replace(u'\n', u' ').replace(format.separator, " ");
            else
                text.replace(format.endText, format.endText + format.endText);
            cells << format.beginText + text + format.endText;
        }
        file.write((cells.join(format.separator) + "\r\n").toUtf8());
    };
    file.write("\xEF\xBB\xBF"); // by this mark spreadsheets know the encoding
    writeLine([&](int column) { return columns[column].Caption; });
    forEachRow(grid, columns, rows, [&](const QVariantList &values) {
        writeLine([&](int column) { return readableText(columns[column], values[column]); });
    });
    file.finish();
}

void exportToXml(const DataGrid &grid, const QString &path, ExportedRows rows)
{
    const QList<GridColumn> columns = exportedColumns(grid);
    AtomicFile file(path);
    QString head = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<list>\n<columns>\n";
    QStringList tags;
    for (const GridColumn &column : columns) {
        const QString name = "name=\"" + EscapeXml(column.FieldName) + "\">";
        head += "<column " + name + EscapeXml(column.Caption) + "</column>\n";
        tags << "<field " + name;
    }
    file.write((head + "</columns>\n<rows>\n").toUtf8());
    forEachRow(grid, columns, rows, [&](const QVariantList &values) {
        QString line = "<row>";
        for (int column = 0; column < columns.size(); ++column) {
            if (!isNothing(values[column]))
                line += tags[column] + EscapeXml(xmlText(columns[column], values[column])) + "</field>";
        }
        file.write((line + "</row>\n").toUtf8());
    });
    file.write("</rows>\n</list>\n");
    file.finish();
}
