#include "maintenance/exchange/ImportFile.h"

#include "foundation/installation/NumberedTexts.h"

#include <QIODevice>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

constexpr TextId NoLineBreak{1340};
constexpr TextId ShownAsTrue{1350};
constexpr TextId ShownAsFalse{1351};
constexpr TextId NoTextFile{24601};
constexpr TextId LineTooLong{24602};
constexpr TextId TooManyColumns{24603};

constexpr int LongestLine = 1'000'000, MostColumns = 500, LongestShown = 250, BytesProbed = 4096;

} // namespace

ImportFile::ImportFile(const QString &fileName)
{
    text_.Open(fileName, false);
    if (text_.Stream().peek(BytesProbed).contains('\0'))
        throw Error(LoadText(NoTextFile));
    guessed_.dosText = text_.Detect();
    if (text_.Terminator.isEmpty())
        throw Error(LoadText(NoLineBreak));
    guessed_.fixed = text_.Kind != tfkDelimited;
    guessed_.separator = text_.Separator;
    guessed_.quote = text_.Quote;
    text_.Options = tfoSkipEmptyLines | tfoEndsWithTerminator;
    cut({.dosText = guessed_.dosText, .fixed = true});
}

TextLayout ImportFile::guessDelimiters(int firstLine)
{
    const QScopedValueRollback keepTerminator(text_.Terminator);
    text_.Separator = guessed_.separator;
    text_.Quote = guessed_.quote;
    text_.beginAtLine(firstLine);
    text_.Detect();
    TextLayout layout = guessed_;
    layout.separator = text_.Separator;
    layout.quote = text_.Quote;
    return layout;
}

bool ImportFile::hasLine(int number)
{
    const bool exists = text_.beginAtLine(number);
    rewind();
    return exists;
}

void ImportFile::rewind()
{
    text_.beginAtLine(firstLine_);
    lineNumber_ = firstLine_ - 1;
}

void ImportFile::cut(const TextLayout &layout)
{
    firstLine_ = layout.firstLine;
    text_.DosText = layout.dosText;
    text_.Kind = layout.fixed ? tfkFixedFields : tfkDelimited;
    text_.Separator = layout.separator;
    text_.Quote = layout.quote;
    text_.Fields.Clear();
    mapped_.clear();
    rewind();
    if (layout.fixed) {
        int start = 1;
        for (const int finish : layout.markers + QList{LongestLine}) {
            text_.AddField({}, start, finish - start + 1);
            start = std::min(finish, LongestLine) + 1;
        }
    } else if (nextRow()) {
        text_.ReadFieldNames();
    }
    rewind();
    if (columnCount() > MostColumns)
        throw Error(FormatText(TooManyColumns, MostColumns));
}

void ImportFile::map(const QMap<int, QString> &fields, TTableIO &table)
{
    mapped_.clear();
    text_.DateFormat.clear();
    text_.DecimalSeparator.clear();
    for (int column = 0; column < columnCount(); ++column) {
        TColumnIO *field = table.findOffered(fields.value(column), Exchange::Import);
        if (!field)
            continue;
        mapped_.insert(column, field);
        if (field->Kind == ValueKind::Date && text_.DateFormat.isEmpty())
            text_.DetectDateFormat(column);
        if (field->Kind == ValueKind::Number && text_.DecimalSeparator.isEmpty())
            text_.DetectDecimalSeparator(column);
    }
    rewind();
}

bool ImportFile::nextLine()
{
    text_.NextLine();
    if (text_.Eof())
        return false;
    ++lineNumber_;
    if (line().size() > LongestLine)
        throw Error(FormatText(LineTooLong, lineNumber_));
    return true;
}

bool ImportFile::nextRow()
{
    while (nextLine()) {
        if (!line().isEmpty())
            return true;
    }
    return false;
}

ImportFile::Cell ImportFile::cell(int column)
{
    const TColumnIO *field = mapped_.value(column);
    switch (field ? field->Kind : ValueKind::Text) {
    case ValueKind::Number: return number(column);
    case ValueKind::Date: return date(column);
    case ValueKind::Boolean: return {text_.Fields.GetItem(column).AsBoolean()};
    default: return {text_.Fields.GetItem(column).GetValue()};
    }
}

ImportFile::Cell ImportFile::number(int column)
{
    const TTextFileField &field = text_.Fields.GetItem(column);
    const QString text = field.GetValue();
    if (text.isEmpty() && mapped_.value(column)->KeptByBlank)
        return {nullValue()};
    // When the first lines held whole numbers only, a later "12.5" must not become 125. "1.250" may be
    // thousands, except where commas part the values.
    if (text_.DecimalSeparator.isEmpty() && field.guessDecimalSeparator() == ".") {
        static const QRegularExpression thousands(R"(\.\d{3}(?!\d))");
        if (!text.contains(thousands) || (text_.Kind == tfkDelimited && text_.Separator == ","))
            text_.DecimalSeparator = ".";
    }
    try {
        const bool hasDigit = std::ranges::any_of(text, [](QChar c) { return c.isDigit(); });
        return {toValue(field.AsCurrency()), hasDigit || text.isEmpty()};
    } catch (const EConvertError &) {
        return {toValue(Currency()), false};
    }
}

ImportFile::Cell ImportFile::date(int column)
{
    const TTextFileField &field = text_.Fields.GetItem(column);
    if (field.GetValue().isEmpty())
        return {nullValue()};
    // The first lines may have had no date at all.
    if (text_.DateFormat.isEmpty()) {
        const QString guess = field.GuessDateFormat();
        text_.DateSeparator = guess.left(1);
        text_.DateFormat = guess.mid(1);
    }
    return {toValue(field.AsDate()), field.date().has_value()};
}

QString ImportFile::shownText(int column) const
{
    const QString text = text_.Fields.GetItem(column).GetValue();
    const TColumnIO *field = mapped_.value(column);
    return field && field->Secret && !text.isEmpty() ? QString("********") : text.left(LongestShown);
}

QString ImportFile::shownValue(int column)
{
    const TColumnIO *field = mapped_.value(column);
    if (!field || field->Kind == ValueKind::Text || field->Kind == ValueKind::Memo)
        return shownText(column);
    const QVariant value = cell(column).value;
    if (field->Kind == ValueKind::Boolean)
        return LoadText(valueAs<bool>(value) ? ShownAsTrue : ShownAsFalse);
    return valueAs<QString>(value);
}
