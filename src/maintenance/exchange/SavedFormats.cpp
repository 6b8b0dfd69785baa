#include "maintenance/exchange/SavedFormats.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/files/CodePage.h"
#include "platform/files/IniFile.h"
#include "platform/values/Collation.h"

#include <QDir>

namespace {

constexpr TextId NameMissing{945};
constexpr TextId FormatMissing{946};
constexpr TextId NotThatFormat{947};
constexpr TextId FormatNotCreated{949};
constexpr TextId UnknownKind{1352};

constexpr qint64 LargestFormat = 1 << 16;

const QString Header = "EnTete", Delimited = "Délimité", Fixed = "Fixe";

/// Keys that are numbered from 1, and the one that counts them.
struct NumberedKeys {
    QString section;
    QString count;
    QString prefix;

    /// A missing key gives an empty text. Whatever the count claims, no more are read than the section has.
    QStringList read(const IniFile &ini) const
    {
        const qsizetype stated = std::min<qsizetype>(ini.integer(section, count), ini.keys(section).size());
        QStringList values;
        while (values.size() < stated)
            values << ini.value(section, prefix + QString::number(values.size() + 1)).trimmed();
        return values;
    }

    void write(IniFile &ini, const QStringList &values) const
    {
        ini.setInteger(section, count, int(values.size()));
        for (qsizetype index = 0; index < values.size(); ++index)
            ini.setValue(section, prefix + QString::number(index + 1), values[index]);
    }
};
const NumberedKeys MarkerKeys{Fixed, "NbMarkers", "MarkerFinish_"}, MapKeys{"FieldMap", "NbMap", "Map_"},
    FieldKeys{"FieldsList", "NbFields", "Field_"};

QString typeName(Exchange exchange)
{
    return exchange == Exchange::Import ? "Import" : "Export";
}

IniFile readSmallIni(const QString &path)
{
    return QFileInfo(path).size() > LargestFormat ? IniFile() : IniFile::load(path);
}

bool IsFormatFile(const IniFile &ini, Exchange exchange, const TTableIO &table)
{
    return sameText(ini.value(Header, "Type"), typeName(exchange)) &&
           sameText(ini.value(Header, "Table"), table.Table);
}

IniFile openFormat(const QString &name, Exchange exchange, const TTableIO &table)
{
    const QString path = findIgnoringCase(formatFileName(name));
    if (!FileExistsQuiet(path))
        throw Error(FormatText(FormatMissing, QDir::toNativeSeparators(path)));
    IniFile ini = readSmallIni(path);
    if (!IsFormatFile(ini, exchange, table))
        throw Error(FormatText(NotThatFormat, fileNameOf(path)));
    return ini;
}

IniFile newFormat(Exchange exchange, const TTableIO &table)
{
    IniFile ini;
    ini.setValue(Header, "Type", typeName(exchange));
    ini.setValue(Header, "Table", table.Table);
    return ini;
}

void writeDelimiters(IniFile &ini, const QString &separator, const QString &quote)
{
    ini.setValue(Delimited, "FieldSeparator", EncodeSeparator(separator));
    ini.setValue(Delimited, "FieldDelimiter", quote);
}

void readDelimiters(const IniFile &ini, QString &separator, QString &quote)
{
    separator = DecodeSeparator(ini.value(Delimited, "FieldSeparator"));
    quote = ini.value(Delimited, "FieldDelimiter").left(1);
    if (quote != "\"" && quote != "'")
        quote.clear();
}

void store(const QString &name, const IniFile &ini)
{
    const QString path = formatFileName(name), text = ini.toText();
    // A path that the code page can't spell would name another file.
    const QByteArray narrow = encode(text, CodePage::Windows1252);
    ForceFolders(folderOf(path));
    try {
        writeFile(path, decode(narrow, CodePage::Windows1252) == text ? narrow : text.toUtf8());
    } catch (const Error &error) {
        throw Error(LoadText(FormatNotCreated) + '\n' + error.message());
    }
}

} // namespace

bool TextLayout::cutsLike(const TextLayout &other) const
{
    return fixed == other.fixed &&
           (fixed ? markers == other.markers : separator == other.separator && quote == other.quote);
}

QStringList recordSeparators()
{
    return {"CR LF", "LF", "CR"};
}

QString EncodeSeparator(const QString &separator)
{
    if (separator.isEmpty() || separator == "," || separator == ";")
        return separator;
    return '#' + QString::number(separator.front().unicode());
}

QString DecodeSeparator(const QString &stored)
{
    if (!stored.startsWith('#'))
        return stored.left(1);
    const char16_t code = stored.mid(1).toUShort();
    return code == 0 ? QString() : QString(QChar(code));
}

QStringList listFormats(Exchange exchange, const TTableIO &table)
{
    QStringList names;
    for (const QFileInfo &file : QDir(GetAppOptions().GetPathFormat()).entryInfoList(QDir::Files)) {
        try {
            if (IsFormatFile(readSmallIni(file.filePath()), exchange, table))
                names << file.fileName();
        } catch (const Error &) {
            // One that can't be read is nobody's format, and must not hide the others.
        }
    }
    return names;
}

QString formatFileName(const QString &name)
{
    QString path = withForwardSlashes(name.trimmed());
    if (fileNameOf(path).isEmpty())
        throw Error(LoadText(NameMissing));
    if (folderOf(path).isEmpty())
        path = JoinPath(GetAppOptions().GetPathFormat(), path);
    return extensionOf(path).isEmpty() ? path + ".ini" : path;
}

Loaded<ImportFormat> loadImportFormat(const QString &name, TTableIO &table)
{
    const IniFile ini = openFormat(name, Exchange::Import, table);
    const QString kind = ini.value("Format", "Type");
    if (kind != Delimited && kind != Fixed)
        throw Error(LoadText(UnknownKind));

    Loaded<ImportFormat> loaded;
    auto &[layout, fields] = loaded.format;
    layout = {.firstLine = std::max(1, ini.integer("Format", "FirstLine", 1)),
              .dosText = ini.boolean("Format", "DosFormat"),
              .fixed = kind == Fixed};
    readDelimiters(ini, layout.separator, layout.quote);
    for (const QString &text : layout.fixed ? MarkerKeys.read(ini) : QStringList()) {
        if (text.toInt() < 1 || layout.markers.contains(text.toInt()))
            loaded.allMarkers = false;
        else
            layout.markers << text.toInt();
    }
    std::ranges::sort(layout.markers);

    const QStringList entries = MapKeys.read(ini);
    for (const QString &entry : entries) {
        const int number = entry.section("::", 0, 0).toInt();
        const TColumnIO *column = table.findOffered(entry.section("::", 1), Exchange::Import);
        if (!column || number < 1)
            continue;
        fields.remove(fields.key(column->Name, -1));
        fields.insert(number - 1, column->Name);
    }
    loaded.allFields = !fields.isEmpty() && fields.size() == entries.size();
    return loaded;
}

Loaded<ExportFormat> loadExportFormat(const QString &name, TTableIO &table)
{
    const IniFile ini = openFormat(name, Exchange::Export, table);
    Loaded<ExportFormat> loaded;
    ExportFormat &format = loaded.format;
    format.fileName = ini.value(Header, "DernierFichier");
    readDelimiters(ini, format.separator, format.quote);
    if (const QString stored = ini.value(Delimited, "RecordSeparator"); recordSeparators().contains(stored))
        format.recordSeparator = stored;
    format.namesLine = ini.boolean(Delimited, "ExportFieldsList");
    for (const QString &entry : FieldKeys.read(ini)) {
        const TColumnIO *column = table.findOffered(entry, Exchange::Export);
        if (!column)
            loaded.allFields = false;
        else if (!format.fields.contains(column->Name))
            format.fields << column->Name;
    }
    return loaded;
}

void saveFormat(const QString &name, const TTableIO &table, const ImportFormat &format)
{
    const TextLayout &layout = format.layout;
    IniFile ini = newFormat(Exchange::Import, table);
    ini.setInteger("Format", "FirstLine", layout.firstLine);
    ini.setBoolean("Format", "DosFormat", layout.dosText);
    ini.setValue("Format", "Type", layout.fixed ? Fixed : Delimited);
    if (layout.fixed) {
        QStringList markers;
        for (const int marker : layout.markers)
            markers << QString::number(marker);
        MarkerKeys.write(ini, markers);
    } else {
        writeDelimiters(ini, layout.separator, layout.quote);
    }
    QStringList entries;
    for (auto field = format.fields.begin(); field != format.fields.end(); ++field)
        entries << QString::number(field.key() + 1) + "::" + field.value();
    MapKeys.write(ini, entries);
    store(name, ini);
}

void saveFormat(const QString &name, const TTableIO &table, const ExportFormat &format)
{
    IniFile ini = newFormat(Exchange::Export, table);
    ini.setValue(Header, "DernierFichier", format.fileName);
    writeDelimiters(ini, format.separator, format.quote);
    ini.setValue(Delimited, "RecordSeparator", format.recordSeparator);
    ini.setBoolean(Delimited, "ExportFieldsList", format.namesLine);
    FieldKeys.write(ini, format.fields);
    store(name, ini);
}
