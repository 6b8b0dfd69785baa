#include "documents/statistics/StatisticExport.h"

#include "platform/Error.h"
#include "platform/files/CodePage.h"
#include "platform/office_formats/LittleEndian.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId LabelHeading{3115};
constexpr TextId TooManyRows{23601};

// Readers of the files rely on these two, so they are not translated.
constexpr char SeriesKind[] = "Barras";
constexpr char ValueList[] = "Valor";

bool hasLabels(const QList<StatPoint> &points)
{
    constexpr qsizetype Inspected = 100;
    return std::ranges::any_of(points.mid(0, Inspected),
                               [](const StatPoint &point) { return !point.label.isEmpty(); });
}

QString numberText(Currency value)
{
    return formatNumber(value, "0.####", spanishRegional());
}

/// Characters above `highest` become references, and those that XML forbids blanks.
QByteArray escaped(const QString &text, char32_t highest)
{
    QByteArray bytes;
    for (const char32_t c : text.toHtmlEscaped().toUcs4()) {
        if (c < ' ' || c == 0xFFFE || c == 0xFFFF)
            bytes += ' ';
        else if (c <= highest)
            bytes += char(c);
        else
            bytes += "&#" + QByteArray::number(uint(c)) + ';';
    }
    return bytes;
}

/// The header, then the points.
QList<QStringList> tableOf(const QString &seriesTitle, const QList<StatPoint> &points)
{
    QList<QStringList> table{{statLabelHeading(), seriesTitle}};
    for (const StatPoint &point : points)
        table << QStringList{point.label, numberText(point.value)};
    if (!hasLabels(points)) {
        for (QStringList &row : table)
            row.removeFirst();
    }
    return table;
}

QByteArray asText(const QString &seriesTitle, const QList<StatPoint> &points)
{
    QByteArray file;
    for (const QStringList &row : tableOf(seriesTitle, points))
        file += row.join('\t').toUtf8() + "\r\n";
    return file + "\r\n";
}

QByteArray asHtml(const QString &seriesTitle, const QList<StatPoint> &points)
{
    constexpr char32_t LastOfAscii = 0x7F;
    QByteArray file = "<table border=\"1\">\r\n";
    for (const QStringList &row : tableOf(seriesTitle, points)) {
        file += "<tr>";
        for (const QString &cell : row)
            file += "<td>" + escaped(cell, LastOfAscii) + "</td>";
        file += "</tr>\r\n";
    }
    return file + "\r\n</table>";
}

QByteArray asXml(const QString &seriesTitle, const QList<StatPoint> &points)
{
    constexpr char32_t LastOfLatin1 = 0xFF;
    const auto attribute = [](const QByteArray &name, const QString &value) -> QByteArray {
        return ' ' + name + "=\"" + escaped(value, LastOfLatin1) + '"';
    };
    const bool labelled = hasLabels(points);
    QByteArray file = "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?>\r\n";
    file += "<series" + attribute("title", seriesTitle) + attribute("type", SeriesKind) + ">\r\n";
    file += "<points" + attribute("count", QString::number(points.size())) + ">\r\n";
    for (const StatPoint &point : points) {
        file += "<point" + (labelled ? attribute("text", point.label) : QByteArray()) +
                attribute(ValueList, numberText(point.value)) + "/>\r\n";
    }
    return file + "</points>\r\n</series>\r\n\r\n";
}

QByteArray asSpreadsheet(const QList<StatPoint> &points)
{
    enum Record : quint16 {
        Number = 0x0003,
        Label = 0x0004,
        End = 0x000A,
        Dimensions = 0x0200,
        Begin = 0x0809
    };
    constexpr quint16 Worksheet = 0x0010;
    constexpr int MostRows = 0xFFFF;
    constexpr int LongestLabel = 0xFF;

    const qsizetype rows = points.size() + 1;
    if (rows > MostRows)
        throw Error(LoadText(TooManyRows));
    const quint16 valueColumn = hasLabels(points) ? 1 : 0;

    LittleEndian file;
    const auto write = [&](Record type, const QByteArray &data) {
        file.u16(type).u16(quint16(data.size())).bytes(data);
    };
    const auto cell = [](int row, int column) {
        return LittleEndian().u16(quint16(row)).u16(quint16(column)).zeros(3);
    };
    const auto writeLabel = [&](int row, int column, const QString &text) {
        const QByteArray bytes = encode(text, CodePage::Windows1252).left(LongestLabel);
        write(Label, cell(row, column).u8(quint8(bytes.size())).bytes(bytes));
    };

    write(Begin, LittleEndian().u16(0).u16(Worksheet).zeros(4));
    write(Dimensions, LittleEndian().u16(0).u16(quint16(rows)).u16(0).u16(valueColumn + 1).u16(0));
    if (valueColumn > 0)
        writeLabel(0, 0, statLabelHeading());
    writeLabel(0, valueColumn, ValueList);
    for (int row = 1; row < rows; ++row) {
        if (valueColumn > 0)
            writeLabel(row, 0, points[row - 1].label);
        write(Number, cell(row, valueColumn).f64(points[row - 1].value.toDouble()));
    }
    write(End, {});
    return file;
}

} // namespace

QString statLabelHeading()
{
    return LoadText(LabelHeading);
}

QByteArray exportStatistic(StatFormat format, const QString &seriesTitle, const QList<StatPoint> &points)
{
    switch (format) {
    case StatFormat::Spreadsheet: return asSpreadsheet(points);
    case StatFormat::Html: return asHtml(seriesTitle, points);
    case StatFormat::Xml: return asXml(seriesTitle, points);
    case StatFormat::Text: break;
    }
    return asText(seriesTitle, points);
}
