#include "maintenance/exchange/ImportFile.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Format.h"

#include <QFileInfo>
#include <QIODevice>

#include <cmath>

namespace {

constexpr TextId NoLineBreak{1340};
constexpr TextId ShownAsTrue{1350};
constexpr TextId ShownAsFalse{1351};
constexpr TextId NoTextFile{24601};
constexpr TextId LineTooLong{24602};
constexpr TextId TooManyColumns{24603};
constexpr TextId QuoteNotClosed{24612};
constexpr TextId ReadingTaken{24623};

constexpr int MostColumns = 500, LongestShown = 250, BytesProbed = 4096;
constexpr int RowsBelowHeadings = 20;
constexpr int AmbiguousDecimals = 3; ///< which may be thousands too
constexpr double LargestNumber = 9e14;

bool isCalled(const TColumnIO &column, const QString &heading)
{
    const auto is = [&](const QString &name) {
        return FoldAccents(name).compare(FoldAccents(heading), Qt::CaseInsensitive) == 0;
    };
    // Where two columns share a caption, their names follow it.
    return column.Visible &&
           (is(column.Name) || is(column.Caption) || is(column.Caption.section(" (" + column.Name, 0, 0)));
}

} // namespace

ImportFile::ImportFile(const QString &fileName)
{
    text_.Open(fileName, false);
    size_ = text_.Stream().size();
    written_ = QFileInfo(fileName).lastModified();
    if (text_.Stream().peek(BytesProbed).contains('\0'))
        throw Error(LoadText(NoTextFile));
    guessed_.dosText = text_.Detect();
    if (text_.Terminator.isEmpty())
        throw Error(LoadText(NoLineBreak));
    guessed_.fixed = text_.Kind != tfkDelimited;
    guessed_.separator = text_.Separator;
    guessed_.quote = text_.Quote;
    text_.Options = tfoEndsWithTerminator;
    cut({.dosText = guessed_.dosText, .fixed = true});
}

bool ImportFile::isCurrent(const QString &fileName) const
{
    const QFileInfo file(fileName);
    return fileName == text_.FileName && file.exists() && file.size() == size_ &&
           file.lastModified() == written_;
}

int ImportFile::lineAfterHeadings(const TTableIO &table)
{
    TextLayout layout = guessed_;
    cut(layout);
    if (layout.fixed) {
        layout.markers = gaps();
        cut(layout);
    }
    if (!nextRow())
        return 1;
    const QStringList headings = text_.row().values;
    const int lineBehind = lineNumber_ + linesTaken_;
    int filled = 0, known = 0;
    for (const QString &value : headings) {
        const QString heading = value.trimmed();
        filled += !heading.isEmpty();
        known += !heading.isEmpty() && std::ranges::any_of(table.ColumnsIO, [&](const TColumnIO &column) {
            return isCalled(column, heading);
        });
    }
    // One such word among others may be a value.
    const bool isKnown = known > 1 || (known == 1 && filled == 1);
    return isKnown || standAboveNumbers(headings) ? lineBehind : 1;
}

QList<int> ImportFile::gaps()
{
    QList<bool> isFilled;
    for (int row = 0; row <= RowsBelowHeadings && nextRow(); ++row) {
        const QString &line = text_.Line();
        isFilled.resize(std::max(isFilled.size(), line.size()));
        for (qsizetype place = 0; place < line.size(); ++place)
            isFilled[place] |= !line[place].isSpace();
    }
    QList<int> ends;
    for (int place = 1; place < isFilled.size() && ends.size() < MostColumns - 1; ++place) {
        if (isFilled[place] && !isFilled[place - 1])
            ends << place;
    }
    return ends;
}

bool ImportFile::standAboveNumbers(const QStringList &headings)
{
    const auto hasDigit = [](const QString &text) {
        return std::ranges::any_of(text, [](QChar sign) { return sign.isDigit(); });
    };
    if (std::ranges::any_of(headings, hasDigit))
        return false;
    QSet<int> numbers, texts; // the columns that hold them
    try {
        for (int row = 0; row < RowsBelowHeadings && nextRow(); ++row) {
            for (int column = 0; column < width(); ++column) {
                const QString value = text(column);
                if (!value.isEmpty())
                    (ColumnForm().number(value) || ColumnForm().date(value) ? numbers : texts) << column;
            }
        }
    } catch (const Error &) {
        // The import stops at that row, and says why.
    }
    return std::ranges::any_of(numbers - texts,
                               [&](int column) { return !headings.value(column).trimmed().isEmpty(); });
}

bool ImportFile::hasLine(int number)
{
    const bool exists = text_.beginAtLine(number);
    rewind(layout_.firstLine);
    return exists;
}

int ImportFile::longestLine()
{
    if (!longestLine_) {
        rewind(1);
        longestLine_ = text_.MaxLineLength();
        rewind(layout_.firstLine);
    }
    return *longestLine_;
}

// Rows

void ImportFile::rewind(int firstLine)
{
    text_.beginAtLine(firstLine);
    lineNumber_ = firstLine - 1;
    linesTaken_ = 1;
}

void ImportFile::cut(const TextLayout &layout)
{
    layout_ = layout;
    isExamined_ = !forms_.empty() && examined_ == layout;
    mapped_.clear();
    text_.DosText = layout.dosText;
    text_.Kind = layout.fixed ? tfkFixedFields : tfkDelimited;
    text_.Separator = layout.separator;
    text_.Quote = layout.quote;
    text_.Fields.Clear();
    if (layout.fixed) {
        constexpr int End = TTextFile::LongestLine;
        int start = 1;
        for (const int finish : layout.markers + QList{End}) {
            text_.AddField({}, start, finish - start + 1);
            start = std::min(finish, End) + 1;
        }
    }
    rewind(layout.firstLine);
}

bool ImportFile::nextLine()
{
    text_.NextLine();
    lineNumber_ += std::exchange(linesTaken_, 1);
    if (text_.isLineTooLong())
        throw Error(FormatText(LineTooLong, lineNumber_));
    return !text_.Eof();
}

bool ImportFile::nextRow()
{
    do {
        text_.Next();
        if (text_.Eof())
            return false;
        lineNumber_ += std::exchange(linesTaken_, text_.row().lines);
        if (text_.isLineTooLong())
            throw Error(FormatText(LineTooLong, lineNumber_));
        if (text_.row().unclosed)
            throw Error(FormatText(QuoteNotClosed, lineNumber_));
        if (width() > MostColumns)
            throw Error(FormatText(TooManyColumns, MostColumns));
    } while (filledWidth() == 0);
    return true;
}

int ImportFile::filledWidth() const
{
    int width = this->width();
    while (width > 0 && text(width - 1).isEmpty())
        --width;
    return width;
}

// Columns

void ImportFile::map(const ImportFormat &format, TTableIO &table)
{
    cut(format.layout);
    if (!isExamined_)
        examine();
    for (int column = 0; column < columnCount(); ++column) {
        if (TColumnIO *field = table.findOffered(format.fields.value(column), Exchange::Import))
            mapped_.insert(column, field);
    }
    findDecimalSign();
}

void ImportFile::findDecimalSign()
{
    bool hasComma = false, hasPoint = false;
    QString thousandsSigns;
    doubtfulNumber_.clear();
    const bool commasPart = !layout_.fixed && layout_.separator == ",";
    for (const auto [column, field] : mapped_.asKeyValueRange()) {
        const ColumnForm &form = forms_[column];
        if (field->Kind != ValueKind::Number)
            continue;
        hasComma |= form.hasDecimalComma();
        hasPoint |= form.hasDecimalPoint();
        const QString &number = form.ambiguousNumber();
        // A price of 1.250 has thousands where prices keep two decimals.
        if (!number.isEmpty() && field->Decimals < AmbiguousDecimals)
            thousandsSigns += number.contains('.') ? '.' : ',';
        if (doubtfulNumber_.isEmpty())
            doubtfulNumber_ = number;
    }
    // A point is decimal when two of these three say so.
    const int votesForPoint = commasPart + hasPoint + !thousandsSigns.contains('.');
    usualDecimalSign_ = !hasComma && votesForPoint >= 2 ? '.' : ',';
    if (hasComma || hasPoint || thousandsSigns.contains(usualDecimalSign_ == ',' ? '.' : ','))
        doubtfulNumber_.clear();
}

QString ImportFile::doubtfulReading() const
{
    if (doubtfulNumber_.isEmpty())
        return {};
    const double number = ColumnForm().number(doubtfulNumber_, usualDecimalSign_).value_or(0);
    return FormatText(ReadingTaken, doubtfulNumber_, formatNumber(number, "0.###"));
}

void ImportFile::examine()
{
    const int above = layout_.fixed ? 0 : widthAbove(layout_.firstLine);
    forms_.assign(text_.Fields.Count(), {});
    rowCount_ = headings_ = 0;
    examined_ = layout_;
    isExamined_ = true;
    try {
        while (nextRow()) {
            // What is narrower than the first row is a title.
            if (rowCount_++ == 0 && above >= filledWidth()) {
                headings_ = above;
                forms_.resize(std::max<size_t>(forms_.size(), headings_));
            }
            if (exceedsHeadings())
                continue;
            forms_.resize(std::max<size_t>(forms_.size(), width()));
            for (int column = 0; column < width(); ++column)
                forms_[column].learn(text(column));
        }
    } catch (const Error &) {
        // The import stops at that row, and says why.
    }
    rewind(layout_.firstLine);
}

int ImportFile::widthAbove(int line)
{
    int widest = 0;
    rewind(1);
    try {
        while (nextRow() && lineNumber_ + linesTaken_ <= line)
            widest = std::max(widest, filledWidth());
    } catch (const Error &) {
        // A text above the table need not keep its rules.
    }
    rewind(line);
    return widest;
}

// Cells

ImportFile::Cell ImportFile::cell(int column) const
{
    if (column >= width())
        return {nullValue()};
    const QString value = text(column);
    if (isFormulaError(value))
        return {nullValue(), false};
    const TColumnIO *field = mapped_.value(column);
    switch (field ? field->Kind : ValueKind::Text) {
    case ValueKind::Number: return number(column);
    case ValueKind::Boolean: return {meansYes(value)};
    case ValueKind::Date: {
        const auto date = forms_[column].date(value);
        return {date ? toValue(*date) : nullValue(), date || value.isEmpty()};
    }
    case ValueKind::Text: return isRoundedCode(value) ? Cell{nullValue(), false} : Cell{value};
    default: return {value};
    }
}

ImportFile::Cell ImportFile::number(int column) const
{
    const QString value = text(column);
    const auto number = forms_[column].number(value, usualDecimalSign_);
    if (!number || std::abs(*number) > LargestNumber)
        return {nullValue(), value.isEmpty()};
    const Currency amount = Currency::fromDouble(*number);
    return {amount.toDouble() == *number ? toValue(amount) : toValue(*number)};
}

QString ImportFile::shownText(int column) const
{
    const QString value = text(column);
    const TColumnIO *field = mapped_.value(column);
    return field && field->Secret && !value.isEmpty() ? QString("********")
                                                      : value.left(LongestShown).replace('\n', ' ');
}

QString ImportFile::shownValue(int column) const
{
    const TColumnIO *field = mapped_.value(column);
    if (!field || field->Kind == ValueKind::Text || field->Kind == ValueKind::Memo || column >= width())
        return shownText(column);
    const QVariant value = cell(column).value;
    if (field->Kind == ValueKind::Boolean)
        return LoadText(valueAs<bool>(value) ? ShownAsTrue : ShownAsFalse);
    return valueAs<QString>(value);
}

QSet<QString> ImportFile::repeatedTexts(int column) const
{
    ImportFile again(text_.FileName);
    again.cut(layout_);
    QSet<QString> seen, repeated;
    try {
        while (again.nextRow()) {
            const QString value = again.text(column);
            (seen.contains(value) ? repeated : seen) << value;
        }
    } catch (const Error &) {
        // The import stops at that row, and says why.
    }
    return repeated;
}
