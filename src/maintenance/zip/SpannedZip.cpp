#include "maintenance/zip/SpannedZip.h"

#include "maintenance/zip/Zip.h"
#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/office_formats/LittleEndian.h"

#include <zlib.h>

namespace {

constexpr char SpanSignature[] = "PK\7\10";
constexpr char EntrySignature[] = "PK\1\2";
constexpr char EndSignature[] = "PK\5\6";
constexpr qint64 SignatureSize = 4;
constexpr qint64 EndSize = 22;
constexpr qint64 LongestComment = 0xFFFF;
constexpr quint32 NeedsZip64 = 0xFFFFFFFF;
constexpr quint16 MarksField = 0x5654;
constexpr qint64 MarkedBytes = 64 * 1024;
constexpr qint64 CopyPiece = 1024 * 1024;
/// Room for the header of any of our entries, which may not be cut.
constexpr qint64 HeaderRoom = 16 * 1024;

// Places in an entry of the directory
constexpr int NameLengthAt = 28;
constexpr int ExtraLengthAt = 30;
constexpr int CommentLengthAt = 32;
constexpr int DiskAt = 34;
constexpr int OffsetAt = 42;
constexpr int EntrySize = 46;

quint16 u16(const QByteArray &bytes, qsizetype at)
{
    return qFromLittleEndian<quint16>(bytes.constData() + at);
}

quint32 u32(const QByteArray &bytes, qsizetype at)
{
    return qFromLittleEndian<quint32>(bytes.constData() + at);
}

Error damaged()
{
    return Error(tr("L'archive est endommagée."));
}

Error tooLarge()
{
    return Error(tr("Une archive de cette taille ne peut pas être répartie sur plusieurs disques."));
}

void openToRead(QFile &file)
{
    if (!file.open(QIODevice::ReadOnly))
        throw readFailure(file.fileName(), file.errorString());
}

QByteArray readAt(QFile &file, qint64 position, qint64 count)
{
    if (position + count > file.size())
        throw damaged();
    const QByteArray bytes = file.seek(position) ? file.read(count) : QByteArray();
    if (bytes.size() != count)
        throw readFailure(file.fileName(), file.errorString());
    return bytes;
}

void put(QFileDevice &file, const QByteArray &bytes)
{
    if (file.write(bytes) != bytes.size())
        throw writeFailure(file.fileName(), file.errorString());
}

void copy(QFile &source, qint64 from, qint64 to, QFileDevice &target,
          const std::function<void(qint64)> &progress)
{
    for (qint64 position = from; position < to; position += CopyPiece) {
        progress(position);
        put(target, readAt(source, position, std::min(CopyPiece, to - position)));
    }
}

/// Of the size and both ends of a file; nothing when it can't be read.
std::optional<quint32> markOf(const QString &fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    QByteArray sample = QByteArray::number(file.size()) + file.read(MarkedBytes);
    file.seek(std::max<qint64>(file.size() - MarkedBytes, 0));
    sample += file.read(MarkedBytes);
    return crc32(0, reinterpret_cast<const Bytef *>(sample.constData()), sample.size());
}

/// Where each entry of a directory begins.
QList<qsizetype> entriesOf(const QByteArray &directory)
{
    QList<qsizetype> entries;
    qsizetype at = 0;
    while (at + EntrySize <= directory.size() && directory.mid(at, SignatureSize) == EntrySignature) {
        entries << at;
        at += EntrySize + u16(directory, at + NameLengthAt) + u16(directory, at + ExtraLengthAt) +
              u16(directory, at + CommentLengthAt);
    }
    if (entries.isEmpty() || at != directory.size())
        throw damaged();
    return entries;
}

void placeEntry(QByteArray &directory, qsizetype entry, qsizetype disk, qint64 offset)
{
    qToLittleEndian(quint16(disk), directory.data() + entry + DiskAt);
    qToLittleEndian(quint32(offset), directory.data() + entry + OffsetAt);
}

/// The marks are an extra field of the first entry.
void addMarks(QByteArray &directory, const QList<quint32> &marks)
{
    LittleEndian field;
    field.u16(MarksField).u16(marks.size() * sizeof(quint32));
    for (const quint32 mark : marks)
        field.u32(mark);
    const qsizetype length = u16(directory, ExtraLengthAt) + field.size();
    if (length > 0xFFFF)
        throw tooLarge();
    directory.insert(EntrySize + u16(directory, NameLengthAt), field);
    qToLittleEndian(quint16(length), directory.data() + ExtraLengthAt);
}

QList<quint32> marksIn(const QByteArray &directory)
{
    const QByteArray extra =
        directory.mid(EntrySize + u16(directory, NameLengthAt), u16(directory, ExtraLengthAt));
    QList<quint32> marks;
    if (extra.size() < 4 || u16(extra, 0) != MarksField)
        return marks;
    const QByteArray field = extra.mid(4, u16(extra, 2));
    for (qsizetype at = 0; at + 4 <= field.size(); at += 4)
        marks << u32(field, at);
    return marks;
}

QByteArray endRecord(const ZipEnd &end)
{
    const QByteArray comment = end.comment.toUtf8();
    return LittleEndian()
        .bytes(QByteArray(EndSignature))
        .u16(end.disks - 1)
        .u16(end.directoryDisk)
        .u16(end.entries)
        .u16(end.entries)
        .u32(end.directorySize)
        .u32(end.directoryOffset)
        .u16(comment.size())
        .bytes(comment);
}

ZipEnd endOf(const QString &file)
{
    const std::optional<ZipEnd> end = readZipEnd(file);
    if (!end)
        throw damaged();
    return *end;
}

bool isZip64(const ZipEnd &end)
{
    return end.directoryOffset == NeedsZip64 || end.entries == 0xFFFF;
}

} // namespace

std::optional<ZipEnd> readZipEnd(const QString &fileName)
{
    QFile file(fileName);
    openToRead(file);
    const qint64 length = std::min(file.size(), EndSize + LongestComment);
    const QByteArray tail = readAt(file, file.size() - length, length);
    for (qsizetype at = length - EndSize; at >= 0; --at) {
        if (!QByteArrayView(tail).sliced(at).startsWith(EndSignature) ||
            at + EndSize + u16(tail, at + 20) != length)
            continue;
        return ZipEnd{.disks = u16(tail, at + 4) + 1,
                      .comment = decodeText(tail.mid(at + EndSize)),
                      .directoryDisk = u16(tail, at + 6),
                      .entries = u16(tail, at + 10),
                      .directoryOffset = u32(tail, at + 16),
                      .directorySize = u32(tail, at + 12)};
    }
    return std::nullopt;
}

ZipCutter::ZipCutter(const QString &archive) : archive_(archive), end_(endOf(archive))
{
    openToRead(archive_);
    if (!isZip64(end_))
        directory_ = readAt(archive_, end_.directoryOffset, end_.directorySize);
}

qint64 ZipCutter::roomForTheRest() const
{
    return starts_.isEmpty() ? archive_.size() : end_.directoryOffset - position_ + ending().size();
}

qint64 ZipCutter::leastRoom() const
{
    const bool onlyEndingIsLeft = position_ == end_.directoryOffset;
    return onlyEndingIsLeft ? roomForTheRest() : std::min(2 * HeaderRoom, roomForTheRest());
}

void ZipCutter::writePiece(QFileDevice &piece, qint64 room, const std::function<void(qint64)> &progress)
{
    CHECK_INVARIANT(!done_ && room >= leastRoom());
    const bool isFirst = starts_.isEmpty();
    const bool isLast = room >= roomForTheRest();
    if (isFirst && isLast) {
        copy(archive_, 0, archive_.size(), piece, progress);
    } else if (isLast) {
        copy(archive_, position_, end_.directoryOffset, piece, progress);
        put(piece, ending());
    } else {
        if (isZip64(end_))
            throw tooLarge();
        if (isFirst)
            put(piece, SpanSignature);
        starts_ << position_ - piece.pos();
        const qint64 end = endOfPiece(room - piece.pos());
        copy(archive_, std::exchange(position_, end), end, piece, progress);
        const std::optional<quint32> mark = piece.flush() ? markOf(piece.fileName()) : std::nullopt;
        if (!mark)
            throw writeFailure(piece.fileName(), piece.errorString());
        marks_ << *mark;
    }
    done_ = isLast;
}

qint64 ZipCutter::endOfPiece(qint64 room)
{
    const qint64 end = std::min(position_ + room, end_.directoryOffset);
    qint64 lastHeader = position_;
    for (const qsizetype entry : entriesOf(directory_)) {
        if (const qint64 header = u32(directory_, entry + OffsetAt); header < end)
            lastHeader = std::max(lastHeader, header);
    }
    return end < end_.directoryOffset && end - lastHeader < HeaderRoom ? lastHeader : end;
}

/// The directory and the end record, if the next piece is the last.
QByteArray ZipCutter::ending() const
{
    const QList<qint64> starts = starts_ + QList{position_};
    QByteArray directory = directory_;
    for (const qsizetype entry : entriesOf(directory)) {
        const qint64 header = u32(directory, entry + OffsetAt);
        const qsizetype disk = std::ranges::upper_bound(starts, header) - starts.begin() - 1;
        placeEntry(directory, entry, disk, header - starts[disk]);
    }
    addMarks(directory, marks_);

    ZipEnd end = end_;
    end.disks = int(starts.size());
    end.directoryDisk = end.disks - 1;
    end.directoryOffset -= position_;
    end.directorySize = directory.size();
    return directory + endRecord(end);
}

bool ZipCutter::hasWritten(const QString &file) const
{
    const std::optional<quint32> mark = markOf(file);
    return mark && marks_.contains(*mark);
}

ZipJoiner::ZipJoiner(const QString &lastPiece)
    : piece_(lastPiece), end_(endOf(lastPiece)), lastMark_(markOf(lastPiece).value_or(0))
{
    if (isZip64(end_) || end_.directoryDisk != end_.disks - 1)
        throw tooLarge();
    QFile file(piece_);
    openToRead(file);
    directory_ = readAt(file, end_.directoryOffset, end_.directorySize);
    marks_ = marksIn(directory_.mid(entriesOf(directory_).first()));
}

bool ZipJoiner::isPresent(int disk, const QList<quint32> &seen) const
{
    const std::optional<quint32> mark = markOf(piece_);
    if (disk == end_.disks)
        return mark == lastMark_;
    if (disk <= marks_.size())
        return mark == marks_[disk - 1];
    return mark && mark != lastMark_ && !seen.contains(*mark);
}

void ZipJoiner::join(QFileDevice &whole, const std::function<void(int)> &askFor,
                     const std::function<void()> &keepGoing)
{
    QList<qint64> starts;
    QList<quint32> seen;
    for (int disk = 1; disk <= end_.disks; ++disk) {
        while (!isPresent(disk, seen))
            askFor(disk);
        seen << markOf(piece_).value_or(0);
        QFile piece(piece_);
        openToRead(piece);
        const qint64 from = disk == 1 && piece.peek(SignatureSize) == SpanSignature ? SignatureSize : 0;
        starts << whole.pos() - from;
        copy(piece, from, disk == end_.disks ? end_.directoryOffset : piece.size(), whole,
             [&](qint64) { keepGoing(); });
    }

    QByteArray directory = directory_;
    for (const qsizetype entry : entriesOf(directory)) {
        const int disk = u16(directory, entry + DiskAt);
        if (disk >= starts.size())
            throw damaged();
        placeEntry(directory, entry, 0, starts[disk] + u32(directory, entry + OffsetAt));
    }
    if (whole.pos() >= NeedsZip64)
        throw tooLarge();
    put(whole, directory + endRecord({.entries = end_.entries,
                                      .directoryOffset = whole.pos(),
                                      .directorySize = directory.size()}));
}
