#include "maintenance/exchange/Export.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/values/Format.h"

#include <QDir>
#include <QStringBuilder>

namespace {

constexpr TextId FileNotCreated{284};

constexpr int RowsBetweenReports = 20;

/// The class's own rows of its table: customers without the prospects.
struct RowsOfTable : TListTemplate {
    RowsOfTable(TTableIO &table, const QList<TColumnIO> &columns) : TListTemplate(table.Table)
    {
        for (const TColumnIO &column : columns)
            Columns().Add(column.Name);
        table.MyAppObjData().PrepareListTemplate(*this);
        table.Finish();
        Order().Columns().AddColumn('\\' + table.Table + '.' + table.KeyField);
    }
};

QString numberText(const QVariant &value, const ExportFormat &format)
{
    QString text = comparableText(value);
    if (text.contains('E'))
        text = QString::number(valueAs<double>(value), 'f', QLocale::FloatingPointShortest);
    // Three decimals might be taken for thousands.
    if (text.right(4).startsWith('.'))
        text += '0';
    if (format.separator == u"," || !text.contains('.'))
        return text;
    // Spreadsheets propose the comma as one more separator, and would cut the cents off.
    return format.quote % text.replace('.', ',') % format.quote;
}

QString textCell(const QString &stored, const QString &quote)
{
    QString text = exportedText(stored);
    if (quote.isEmpty())
        return text.replace('\n', ' ');
    if (text.contains(quote))
        text.replace(quote, quote + quote);
    return quote % text % quote;
}

QString fieldText(const QVariant &value, ValueKind kind, const ExportFormat &format)
{
    switch (kind) {
    case ValueKind::Boolean: return valueAs<bool>(value) ? u"O"_qs : u"N"_qs;
    case ValueKind::Date: return formatDate(valueAs<QDate>(value), {}, spanishRegional());
    case ValueKind::Number: return numberText(value, format);
    default: return textCell(valueAs<QString>(value), format.quote);
    }
}

QList<TColumnIO> offeredOf(const QStringList &fields, TTableIO &table)
{
    QList<TColumnIO> columns;
    for (const QString &name : fields) {
        if (const TColumnIO *column = table.findOffered(name, Exchange::Export))
            columns << *column;
    }
    return columns;
}

QString namesLine(const QList<TColumnIO> &columns, const QString &separator)
{
    QStringList names;
    for (const TColumnIO &column : columns)
        names << column.Name;
    return names.join(separator);
}

std::unique_ptr<AtomicFile> createFile(const QString &fileName)
{
    ForceFolders(folderOf(fileName));
    try {
        return std::make_unique<AtomicFile>(fileName);
    } catch (const Error &) {
        throw Error(FormatText(FileNotCreated, QDir::toNativeSeparators(fileName)));
    }
}

} // namespace

ExportSample::ExportSample(TTableIO &table) : columns_(table.ColumnsIO)
{
    columns_.removeIf([](const TColumnIO &column) { return !column.isOffered(Exchange::Export); });
    RowsOfTable list(table, columns_);
    list.Columns().SetTopLine(MostRows);
    rows_ = GetAppDatabase().rows(list.GetSQL());
    if (rows_.isEmpty())
        rows_.emplaceBack(columns_.size(), nullValue());
}

QList<QStringList> ExportSample::texts(const ExportFormat &format) const
{
    QList<QStringList> texts(rows_.size());
    for (const QString &name : format.fields) {
        const qsizetype index = std::ranges::find(columns_, name, &TColumnIO::Name) - columns_.begin();
        for (qsizetype row = 0; row < rows_.size() && index < columns_.size(); ++row)
            texts[row] << fieldText(rows_[row][index], columns_[index].Kind, format);
    }
    return texts;
}

QList<QStringList> ExportSample::cells(const QStringList &fields) const
{
    return texts({.quote = {}, .fields = fields});
}

QStringList ExportSample::lines(const ExportFormat &format) const
{
    QStringList lines;
    if (format.namesLine)
        lines << format.fields.join(format.separator);
    for (const QStringList &row : texts(format))
        lines << row.join(format.separator);
    return lines;
}

bool runExport(const ExportFormat &format, TTableIO &table, const RowProgress &progress)
{
    const QList<TColumnIO> columns = offeredOf(format.fields, table);
    CHECK_INVARIANT(!columns.isEmpty());
    const std::unique_ptr<AtomicFile> file = createFile(withForwardSlashes(format.fileName));
    const QByteArray ending =
        format.recordSeparator.toLatin1().replace("CR", "\r").replace("LF", "\n").replace(" ", "");
    const auto write = [&](const QString &line) {
        if (!line.isEmpty())
            file->write(line.toUtf8() + ending);
    };
    file->write("\xEF\xBB\xBF");
    if (format.namesLine)
        write(namesLine(columns, format.separator));

    TAppDatabase &database = GetAppDatabase();
    RowsOfTable list(table, columns);
    Rows rows = database.GetConnection().snapshot(list.GetSQL());
    list.Columns().SetCountLine(true);
    const int total = valueAs<int>(database.value(list.GetSQL()));

    QString line;
    for (int row = 0; rows.next(); ++row) {
        if (progress && row % RowsBetweenReports == 0 && !progress(row, total))
            return false;
        line.resize(0);
        for (int index = 0; index < columns.size(); ++index) {
            if (index > 0)
                line += format.separator;
            line += fieldText(rows.value(index), columns[index].Kind, format);
        }
        write(line);
    }
    file->finish();
    return true;
}
