#include "platform/office_formats/CompoundFile.h"

#include "platform/office_formats/LittleEndian.h"

// After the header the sectors hold, in this order: the stream, the directory, the table that chains all
// sectors, and the list of that table's sectors where the header has no more room for it.

namespace {

constexpr int SectorSize = 512, NumbersPerSector = SectorSize / 4, ListedInHeader = 109;
/// A shorter stream would have to live in a table of small sectors.
constexpr int ShortestStream = 4096;
constexpr quint32 ListSector = 0xFFFFFFFC, TableSector = 0xFFFFFFFD, EndOfChain = 0xFFFFFFFE,
                  Free = 0xFFFFFFFF;

quint32 unitsFor(qint64 amount, int perUnit)
{
    return quint32((std::max<qint64>(amount, 0) + perUnit - 1) / perUnit);
}

struct Layout {
    explicit Layout(qint64 streamSize) : stream(unitsFor(streamSize, SectorSize))
    {
        while (table * NumbersPerSector < firstOfList() + list)
            list = unitsFor(qint64(++table) - ListedInHeader, NumbersPerSector - 1);
    }
    quint32 directory() const { return stream; }
    quint32 firstOfTable() const { return stream + 1; }
    quint32 firstOfList() const { return firstOfTable() + table; }
    quint32 tableSector(quint32 index) const { return index < table ? firstOfTable() + index : Free; }

    quint32 successorOf(quint32 sector) const
    {
        if (sector <= directory())
            return sector + 1 < stream ? sector + 1 : EndOfChain;
        return sector < firstOfList() ? TableSector : sector < firstOfList() + list ? ListSector : Free;
    }

    quint32 stream, table = 0, list = 0; ///< numbers of sectors
};

QByteArray header(const Layout &layout)
{
    LittleEndian out;
    out.bytes(QByteArray::fromHex("D0CF11E0A1B11AE1")).zeros(16);
    out.u16(0x3E).u16(3).u16(0xFFFE).u16(9).u16(6).zeros(10); // version, byte order, sector sizes
    out.u32(layout.table).u32(layout.directory()).u32(0).u32(ShortestStream).u32(EndOfChain).u32(0);
    out.u32(layout.list ? layout.firstOfList() : EndOfChain).u32(layout.list);
    for (int i = 0; i < ListedInHeader; ++i)
        out.u32(layout.tableSector(i));
    return out;
}

struct Entry {
    QString name;
    enum : quint8 { Unused = 0, Stream = 2, Root = 5 } kind = Unused;
    quint32 child = Free, firstSector = 0, size = 0;
};

void addEntry(LittleEndian &out, const Entry &entry)
{
    const bool used = entry.kind != Entry::Unused;
    out.utf16(entry.name.leftJustified(32, QChar(0))).u16(used ? 2 * (entry.name.size() + 1) : 0);
    out.u8(entry.kind).u8(used).u32(Free).u32(Free).u32(entry.child).zeros(36);
    out.u32(entry.firstSector).u32(entry.size).u32(0);
}

} // namespace

CompoundFrame compoundFrame(const QString &streamName, qint64 streamSize)
{
    const qint64 declaredSize = std::max<qint64>(streamSize, ShortestStream);
    const Layout layout(declaredSize);

    LittleEndian tail;
    tail.zeros(qint64(layout.stream) * SectorSize - streamSize);
    addEntry(tail, {.name = "Root Entry", .kind = Entry::Root, .child = 1, .firstSector = EndOfChain});
    addEntry(tail, {.name = streamName, .kind = Entry::Stream, .size = quint32(declaredSize)});
    addEntry(tail, {});
    addEntry(tail, {});
    for (quint32 sector = 0; sector < layout.table * NumbersPerSector; ++sector)
        tail.u32(layout.successorOf(sector));
    for (quint32 sector = 1, index = ListedInHeader; sector <= layout.list; ++sector) {
        for (int i = 1; i < NumbersPerSector; ++i)
            tail.u32(layout.tableSector(index++));
        tail.u32(sector < layout.list ? layout.firstOfList() + sector : EndOfChain);
    }
    return {header(layout), std::move(tail)};
}
