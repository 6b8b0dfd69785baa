#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/office_formats/XlsWriter.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "reports/export/FileDevices.h"
#include "reports/export/PageGrid.h"

#include <QDataStream>
#include <QRegularExpression>

#include <set>

namespace {

/// Texts whose tops, or columns whose left edges, differ by less than this belong together.
constexpr int Near = 2'000;
constexpr double UnitsPerCharacter = 1'800;
constexpr int MostColumns = XlsWriter::MostColumns;

struct SheetCell {
    int row = 0;
    int column = 0;
    QVariant value; ///< a text, a number or a date
    int decimals = 0;
    bool thousands = false;
    RichStyle style;
    RichLayout::Alignment alignment = RichLayout::Left;
};

bool writes(const DrawCommand &command)
{
    return command.as<DrawText>() || command.as<DrawRichText>() || command.as<DrawRotatedText>();
}

/// Only a text that is written as reports write their dates.
std::optional<QDate> dateIn(const QString &text)
{
    const Regional &settings = spanishRegional();
    const auto date = parseDate(text, DateOrder::DayMonthYear, settings.dateSeparator);
    return date && formatDate(*date, {}, settings) == text ? date : std::nullopt;
}

SheetCell contentOf(const DrawCommand &command)
{
    const RichText written = writtenText(command);
    const QString text = written.toPlainText().remove('\r').replace(QChar::LineSeparator, '\n');
    const RichParagraph first = written.paragraphs.value(0);
    SheetCell cell{.value = text, .style = first.runs.value(0).style, .alignment = first.layout.alignment};
    if (const auto *line = command.as<DrawText>(); line && line->number) {
        static const QRegularExpression fraction(",(\\d+)");
        cell.value = *line->number;
        cell.decimals = int(fraction.match(text).capturedLength(1));
        cell.thousands = cell.decimals > 0;
    } else if (const auto date = dateIn(text)) {
        cell.value = toValue(*date);
    }
    return cell;
}

/// Hands on `cells` from `row` downwards, and returns the first free row. Each line of a text gets a row: a
/// cell with several would show only the first words of an address.
int takeLines(QList<SheetCell> cells, int row, const std::function<void(const SheetCell &)> &take)
{
    for (; !cells.isEmpty(); ++row) {
        for (SheetCell cell : std::exchange(cells, {})) {
            const QString text = varType(cell.value) == varString ? valueAs<QString>(cell.value) : QString();
            if (text.contains('\n')) {
                cells << cell;
                cells.last().value = text.section('\n', 1);
                cell.value = text.section('\n', 0, 0);
            }
            cell.row = row;
            take(cell);
        }
    }
    return row;
}

/// Gives each text of the pages a row and a column.
class SheetLayout {
public:
    explicit SheetLayout(PageStore &pages) : pages_(pages)
    {
        std::set<int> ofDetails;
        std::set<int> ofAll;
        for (int i = 0; i < pages.pageCount(); ++i) {
            for (const DrawCommand &command : pages.page(i).commands) {
                if (!writes(command))
                    continue;
                ofAll.insert(command.area.left);
                if (command.band == Printed::BandKind::Detail && command.mainBand == command.band)
                    ofDetails.insert(command.area.left);
                right_ = std::max(right_, command.area.right());
            }
        }
        for (int left : ofDetails.empty() ? ofAll : ofDetails)
            if (lefts_.isEmpty() || (left - lefts_.last() >= Near && lefts_.size() < MostColumns))
                lefts_ << left;
    }

    /// In characters.
    QList<int> widths() const
    {
        QList<int> widths;
        for (qsizetype i = 0; i < lefts_.size(); ++i)
            widths << std::clamp(qRound((lefts_.value(i + 1, right_) - lefts_[i]) / UnitsPerCharacter), 11,
                                 72);
        return widths;
    }

    /// Row after row, with an empty one between two pages.
    void forEachCell(const std::function<void(const SheetCell &)> &take) const
    {
        int row = 0;
        for (int i = 0; i < pages_.pageCount(); ++i, ++row) {
            std::vector<DrawCommand> texts = pages_.page(i).commands;
            std::erase_if(texts, std::not_fn(writes));
            std::ranges::stable_sort(texts, {}, [](const DrawCommand &text) { return text.area.top; });
            for (auto text = texts.begin(); text != texts.end();) {
                const int top = text->area.top;
                const auto end =
                    std::find_if(text, texts.end(), [&](auto &next) { return next.area.top - top >= Near; });
                std::stable_sort(text, end, [](auto &a, auto &b) { return a.area.left < b.area.left; });
                QList<SheetCell> cells;
                for (int column = -1; text != end; ++text) {
                    SheetCell cell = contentOf(*text);
                    column = std::max(column + 1, columnOf(text->area, cell.alignment));
                    if (column == MostColumns) {
                        column = 0;
                        row = takeLines(std::exchange(cells, {}), row, take);
                    }
                    cell.column = column;
                    if (!text->isBlankField())
                        cells << cell;
                }
                row = takeLines(cells, row, take);
            }
        }
    }

private:
    int columnOf(const PaperArea &area, RichLayout::Alignment alignment) const
    {
        // What somebody has placed in the middle of a figure's box doesn't move the figure.
        const auto begins =
            std::ranges::find_if(lefts_, [&area](int left) { return std::abs(left - area.left) < Near; });
        if (begins != lefts_.end())
            return int(begins - lefts_.begin());
        const int spot = alignment == RichLayout::Right ? area.right() - Near : area.left + Near;
        return std::max(int(std::ranges::lower_bound(lefts_, spot) - lefts_.begin()) - 1, 0);
    }

    PageStore &pages_;
    QList<int> lefts_;
    int right_ = 0;
};

void writeXls(const QString &path, const SheetLayout &layout)
{
    constexpr Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignLeft};
    XlsWriter book(path);
    for (int column = 0; int width : layout.widths())
        book.setColumnWidth(column++, width);
    layout.forEachCell([&](const SheetCell &cell) {
        const QString format = (cell.thousands ? "#,##0." : "0") + QString(cell.decimals, '0');
        book.write(cell.row, cell.column, cell.value,
                   {.numberFormat = isNumber(cell.value) ? format : QString(),
                    .fontName = cell.style.font,
                    .fontSize = cell.style.size,
                    .bold = cell.style.bold,
                    .italic = cell.style.italic,
                    .alignment = alignments[cell.alignment]});
    });
    book.finish();
}

/// The file doesn't name its code page, so it holds only the letters on which 437 and 850 agree.
QByteArray dosText(const QString &text)
{
    const QString common = "ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ£áíóúñÑªº¿½¼¡«»ßµ±÷°·²";
    const QString spelled =
        text.simplified().normalized(QString::NormalizationForm_C).replace("€", "EUR").replace("×", "x");
    QString plain;
    for (QChar letter : spelled) {
        if (!common.contains(letter))
            letter = QString(letter).normalized(QString::NormalizationForm_D).front();
        plain += letter.unicode() < 0x7F || common.contains(letter) ? letter : u'?';
    }
    return encode(plain, CodePage::Dos850);
}

/// The worksheets of the DOS programs, WK1 and WQ1: the same records but for the version and the labels.
class DosSheet {
public:
    DosSheet(const QString &path, bool isWq1) : file_(path), isWq1_(isWq1) {}

    void write(const SheetLayout &layout)
    {
        int lastRow = 0;
        int lastColumn = 0;
        layout.forEachCell([&](const SheetCell &cell) {
            lastRow = cell.row;
            lastColumn = std::max(lastColumn, cell.column);
        });
        if (lastRow >= MostRows)
            throw Error(
                Format(tr("Ce format ne contient que %d lignes. Choisissez un autre format."), MostRows));

        record(Begin, bytesOf(quint16(isWq1_ ? 0x5120 : 0x0406)));
        record(Range, bytesOf(quint16(0), quint16(0), quint16(lastColumn), quint16(lastRow)));
        for (quint16 column = 0; int width : layout.widths())
            record(ColumnWidth, bytesOf(column++, quint8(width)));
        layout.forEachCell([this](const SheetCell &cell) { writeCell(cell); });
        record(End, {});
        file_.finish();
    }

private:
    enum Record : quint16 {
        Begin = 0x00,
        End = 0x01,
        Range = 0x06,
        ColumnWidth = 0x08,
        Number = 0x0E,
        Label = 0x0F
    };
    enum CellFormat { Fixed = 0x00, WithThousands = 0x40, DayMonthYear = 0x72, Usual = 0x7F };
    static constexpr int MostRows = 8192;
    static constexpr int LongestLabel = 238;

    template <class... Numbers>
    static QByteArray bytesOf(Numbers... numbers)
    {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(QDataStream::LittleEndian);
        (stream << ... << numbers);
        return bytes;
    }

    void record(Record type, const QByteArray &data)
    {
        file_.write(bytesOf(quint16(type), quint16(data.size())) + data);
    }

    void writeCell(const SheetCell &cell)
    {
        const auto head = [&](int format) {
            return bytesOf(quint8(format), quint16(cell.column), quint16(cell.row));
        };
        if (isNumber(cell.value))
            return record(Number,
                          head((cell.thousands ? WithThousands : Fixed) | std::min(cell.decimals, 15)) +
                              bytesOf(valueAs<double>(cell.value)));
        if (varType(cell.value) == varDate)
            return record(Number, head(DayMonthYear) + bytesOf(toDayNumber(valueAs<QDateTime>(cell.value))));

        const QByteArray label = dosText(valueAs<QString>(cell.value)).left(LongestLabel);
        const char alignment = "'^\"'"[cell.alignment];
        record(Label, head(Usual) + alignment + (isWq1_ ? char(label.size()) + label : label + '\0'));
    }

    AtomicFile file_;
    bool isWq1_;
};

} // namespace

void SpreadsheetDevice::write(const QString &path, PageStore &pages)
{
    const SheetLayout layout(pages);
    if (kind_ == Xls)
        writeXls(path, layout);
    else
        DosSheet(path, kind_ == Wq1).write(layout);
}
