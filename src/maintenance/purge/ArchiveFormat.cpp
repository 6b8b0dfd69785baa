#include "maintenance/purge/ArchiveFormat.h"

#include "foundation/dictionary/Dictionary.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/VersionInfo.h"
#include "foundation/tools/TextTools.h"
#include "platform/office_formats/Rtf.h"

#include <charconv>

namespace {

constexpr TextId DescriptionName{2023};
constexpr char StylesFolder[] = "Styles";

/// With the fewest digits that give the same number back, and without an exponent.
void appendNumber(QByteArray &text, double number)
{
    char digits[400];
    text.append(digits,
                std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr - digits);
}

void appendMoment(QByteArray &text, const QDateTime &moment)
{
    int year = 0, month = 0, day = 0;
    moment.date().getDate(&year, &month, &day);
    const QTime time = moment.time();
    char digits[80];
    text.append(digits, std::snprintf(digits, sizeof digits, "%02d/%02d/%04d %02d:%02d:%02d", day, month,
                                      year, time.hour(), time.minute(), time.second()));
}

void appendValue(QByteArray &text, const QVariant &value)
{
    switch (varType(value)) {
    case varEmpty:
    case varNull: break;
    case varBoolean: text += valueAs<bool>(value) ? '1' : '0'; break;
    case varCurrency: text += value.value<Currency>().toString().toLatin1(); break;
    case varDouble: appendNumber(text, valueAs<double>(value)); break;
    case varDate: appendMoment(text, valueAs<QDateTime>(value)); break;
    default:
        const QString plain = comparableText(value);
        text += (IsRtfText(plain) ? RtfToPlainText(plain) : plain).toUtf8();
    }
}

/// Only ASCII, which any encoding can hold.
QString attributes(std::initializer_list<std::pair<const char *, QString>> values)
{
    QString text;
    for (const auto &[name, value] : values)
        text += QString(R"( %1="%2")").arg(name, EscapeXml(value));
    return text;
}

QStringList describe(const TroDicoTable &table)
{
    QStringList lines{"    <table" +
                      attributes({{"name", table.Name()},
                                  {"description", table.Description()},
                                  {"fileName", tableFileName(table)}}) +
                      '>'};
    for (const TroDicoColumn *column : archivedColumns(table))
        lines << "      <columns><column" +
                     attributes({{"name", column->Name()},
                                 {"description", column->Description()},
                                 {"values", column->Values()},
                                 {"displayValues", column->DisplayValues()}}) +
                     "/></columns>";
    return lines << "    </table>";
}

} // namespace

QList<const TroDicoTable *> archivedTables(const TroCustomDictionary &dictionary)
{
    QList<const TroDicoTable *> tables;
    for (const TroDicoTable *table : dictionary.Tables()) {
        if (table->Enabled() && table->Options().testFlag(toArchivable))
            tables << table;
    }
    return tables;
}

QList<const TroDicoColumn *> archivedColumns(const TroDicoTable &table)
{
    QList<const TroDicoColumn *> columns;
    for (const TroDicoColumn *column : table.Columns()) {
        if (!column->TypeRtf() || column->FieldNameRtfAsClear().isEmpty())
            columns << column;
    }
    return columns;
}

QString tableFileName(const TroDicoTable &table)
{
    return table.Name() + ".csv";
}

void appendTableLine(QByteArray &text, const QVariantList &values)
{
    // Letter by letter, which is the quickest way to add two.
    for (const QVariant &value : values) {
        text += '"';
        appendValue(text, value);
        text.append('"').append(';');
    }
    text += "\r\n";
}

QString descriptionFileName()
{
    return LoadText(DescriptionName) + ".xml";
}

QString styleFileName(const QString &extension)
{
    return QString(StylesFolder) + '/' + LoadText(DescriptionName) + extension;
}

QByteArray descriptionOf(const QList<const TroDicoTable *> &tables)
{
    QStringList lines{R"(<?xml version="1.0" encoding="ISO-8859-1"?>)",
                      "<?xml-stylesheet" +
                          attributes({{"type", "text/xsl"}, {"href", styleFileName(".xsl")}}) + "?>",
                      "<schema>",
                      "  <application" +
                          attributes({{"name", GetAppVars().ProductName},
                                      {"version", VersionToStr(TVersionInfo().GetFileVersion())},
                                      {"dicoFileName", LoadText(DescriptionName)},
                                      {"stylesDirectory", StylesFolder}}) +
                          "/>",
                      "  <tables>"};
    for (const TroDicoTable *table : tables)
        lines << describe(*table);
    lines << "  </tables>"
          << "</schema>" << QString();
    return lines.join("\r\n").toLatin1();
}
