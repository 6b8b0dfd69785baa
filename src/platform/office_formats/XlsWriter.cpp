#include "platform/office_formats/XlsWriter.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/office_formats/CompoundFile.h"
#include "platform/office_formats/LittleEndian.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"

namespace {

enum Record : quint16 {
    EndOfPart = 0x0A,
    Font = 0x31,
    Continuation = 0x3C,
    BookWindow = 0x3D,
    CodePageOfBook = 0x42,
    ColumnInfo = 0x7D,
    SheetEntry = 0x85,
    CellFormat = 0xE0,
    SharedTexts = 0xFC,
    SharedTextCell = 0xFD,
    NumberCell = 0x203,
    TextCell = 0x204,
    BooleanCell = 0x205,
    SheetWindow = 0x23E,
    NamedStyle = 0x293,
    NumberFormat = 0x41E,
    BeginOfPart = 0x809,
};

constexpr int LongestRecord = 8224, LongestCellText = 255, LongestText = 32767;
/// The format reserves the numbers below these.
constexpr int FirstCellFormat = 15, FirstFont = 5, FirstNumberFormat = 164;
constexpr quint8 SixteenBitText = 1;

QByteArray record(Record type, const QByteArray &data = {})
{
    return LittleEndian().u16(type).u16(data.size()).bytes(data);
}

QByteArray beginOfPart(quint16 kind)
{
    return record(BeginOfPart, LittleEndian().u16(0x0600).u16(kind).u16(0x0DBB).u16(1996).u32(0).u32(6));
}

QByteArray shortText(const QString &text)
{
    return LittleEndian().u8(text.size()).u8(SixteenBitText).utf16(text);
}

QByteArray longText(const QString &text)
{
    return LittleEndian().u16(text.size()).u8(SixteenBitText).utf16(text);
}

QByteArray fontRecord(const XlsStyle &style)
{
    constexpr quint16 AutomaticColour = 0x7FFF;
    LittleEndian data;
    data.u16(qRound(style.fontSize * 20))
        .u16(style.italic ? 2 : 0)
        .u16(AutomaticColour)
        .u16(style.bold ? 700 : 400);
    return record(Font, data.zeros(6).bytes(shortText(style.fontName.left(31))));
}

QByteArray cellFormatRecord(const XlsStyle &style, int font, int numberFormat, bool ofNamedStyle)
{
    const int horizontal = style.alignment & Qt::AlignRight     ? 3
                           : style.alignment & Qt::AlignHCenter ? 2
                           : style.alignment & Qt::AlignLeft    ? 1
                                                                : 0;
    LittleEndian data;
    data.u16(font).u16(numberFormat).u16(ofNamedStyle ? 0xFFF5 : 1).u8(horizontal).zeros(2);
    return record(CellFormat, data.u8(ofNamedStyle ? 0 : 0xFC).zeros(8).u16(0x20C0)); // no border, no fill
}

/// A text may go on in the next record, which then repeats how its characters are stored.
QByteArray sharedTextRecords(const QStringList &texts)
{
    QByteArray records;
    LittleEndian data;
    Record type = SharedTexts;
    const auto endRecord = [&] {
        records += record(std::exchange(type, Continuation), std::exchange(data, {}));
    };
    data.u32(texts.size()).u32(texts.size());
    for (QStringView text : texts) {
        if (data.size() > LongestRecord - 8)
            endRecord();
        data.u16(text.size());
        for (;;) {
            const QStringView part = text.left((LongestRecord - data.size() - 1) / 2);
            data.u8(SixteenBitText).utf16(part);
            if (text = text.sliced(part.size()); text.isEmpty())
                break;
            endRecord();
        }
    }
    endRecord();
    return records;
}

[[noreturn]] void cannotKeepCells(const QTemporaryFile &cells)
{
    throw Error(
        Format(tr("Impossible d'écrire le fichier « %s » : %s"), cells.fileName(), cells.errorString()));
}

} // namespace

XlsWriter::XlsWriter(const QString &path) : path_(path)
{
    if (!cells_.open())
        cannotKeepCells(cells_);
}

void XlsWriter::write(int row, int column, const QVariant &value, const XlsStyle &style)
{
    CHECK_INVARIANT(column >= 0 && row >= (sheetStarts_.size() - 1) * RowsPerSheet);
    if (column >= MostColumns)
        throw Error(Format(tr("Une feuille de calcul ne peut pas avoir plus de %d colonnes."), MostColumns));
    while (row >= sheetStarts_.size() * RowsPerSheet)
        sheetStarts_ << cells_.pos();
    if (isNothing(value))
        return;

    const VarType type = varType(value);
    XlsStyle shown = style;
    if (type == varDate && shown.numberFormat.isEmpty()) {
        const bool midnight = valueAs<QDateTime>(value).time() == QTime(0, 0);
        shown.numberFormat = ShortDateFormat + QString(midnight ? "" : " hh:mm:ss");
    }
    LittleEndian cell;
    cell.u16(row % RowsPerSheet).u16(column).u16(FirstCellFormat + indexOf(shown));
    if (type == varBoolean)
        append(record(BooleanCell, cell.u8(valueAs<bool>(value)).u8(0)));
    else if (type == varDate || isNumber(value))
        append(record(NumberCell, cell.f64(valueAs<double>(value))));
    else
        writeText(cell, valueAs<QString>(value).replace("\r\n", "\n").left(LongestText));
}

void XlsWriter::writeText(const QByteArray &cell, const QString &text)
{
    if (text.size() <= LongestCellText)
        return append(record(TextCell, cell + longText(text)));
    append(record(SharedTextCell, cell + LittleEndian().u32(longTexts_.size())));
    longTexts_ << text;
}

void XlsWriter::append(const QByteArray &records)
{
    if (cells_.write(records) != records.size())
        cannotKeepCells(cells_);
}

int XlsWriter::indexOf(const XlsStyle &style)
{
    if (!styles_.contains(style))
        styles_ << style;
    return int(styles_.indexOf(style));
}

QByteArray XlsWriter::styleRecords() const
{
    // There is no font number 4.
    QByteArray fonts = fontRecord({}).repeated(FirstFont - 1), numberFormats;
    QByteArray cellFormats = cellFormatRecord({}, 0, 0, true).repeated(FirstCellFormat);
    QStringList patterns;
    int font = FirstFont;
    for (const XlsStyle &style : styles_) {
        if (!style.numberFormat.isEmpty() && !patterns.contains(style.numberFormat)) {
            const QByteArray number = LittleEndian().u16(FirstNumberFormat + patterns.size());
            numberFormats +=
                record(NumberFormat, number + longText(style.numberFormat.left(LongestCellText)));
            patterns << style.numberFormat;
        }
        const int pattern = int(patterns.indexOf(style.numberFormat));
        fonts += fontRecord(style);
        cellFormats += cellFormatRecord(style, font++, pattern < 0 ? 0 : FirstNumberFormat + pattern, false);
    }
    return fonts + numberFormats + cellFormats +
           record(NamedStyle, LittleEndian().u16(0x8000).u8(0).u8(0xFF));
}

QByteArray XlsWriter::globals(const QList<qint64> &sheetPositions) const
{
    constexpr quint16 Workbook = 5, Utf16 = 1200, ScrollBarsAndTabs = 0x38;
    QByteArray records = beginOfPart(Workbook) + record(CodePageOfBook, LittleEndian().u16(Utf16));
    records +=
        record(BookWindow,
               LittleEndian().zeros(4).u16(16000).u16(10000).u16(ScrollBarsAndTabs).zeros(4).u16(1).u16(600));
    records += styleRecords();
    for (int sheet = 0; sheet < sheetStarts_.size(); ++sheet) {
        const QByteArray name = shortText(Format(tr("Feuille %d"), sheet + 1));
        records += record(SheetEntry, LittleEndian().u32(sheetPositions.value(sheet)).u16(0).bytes(name));
    }
    return records + sharedTextRecords(longTexts_) + record(EndOfPart);
}

QByteArray XlsWriter::sheetHead() const
{
    constexpr quint16 Worksheet = 0x10;
    QByteArray records = beginOfPart(Worksheet);
    for (const auto &[column, width] : widths_) {
        const int units = qRound(std::clamp(width, 0.0, 255.0) * 256);
        if (column < MostColumns)
            records += record(
                ColumnInfo, LittleEndian().u16(column).u16(column).u16(units).u16(FirstCellFormat).zeros(4));
    }
    return records;
}

void XlsWriter::finish()
{
    constexpr quint16 GridAndHeadings = 0x00B6;
    const QByteArray head = sheetHead();
    const QByteArray foot =
        record(SheetWindow, LittleEndian().u16(GridAndHeadings).zeros(4).u16(64).zeros(10)) +
        record(EndOfPart);
    const QList<qint64> bounds = sheetStarts_ + QList{cells_.pos()};
    if (!cells_.flush() || !cells_.seek(0))
        cannotKeepCells(cells_);

    QList<qint64> positions{globals({}).size()};
    for (int sheet = 1; sheet < bounds.size(); ++sheet)
        positions << positions.last() + head.size() + bounds[sheet] - bounds[sheet - 1] + foot.size();
    const CompoundFrame frame = compoundFrame("Workbook", positions.last());

    AtomicFile file(path_);
    file.write(frame.head + globals(positions));
    for (const qint64 end : bounds.mid(1)) {
        file.write(head);
        while (cells_.pos() < end) {
            const QByteArray block = cells_.read(std::min<qint64>(end - cells_.pos(), 1 << 16));
            if (block.isEmpty())
                cannotKeepCells(cells_);
            file.write(block);
        }
        file.write(foot);
    }
    file.write(frame.tail);
    file.finish();
}
