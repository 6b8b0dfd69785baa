#pragma once

#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"

#include <map>

/// The keys of a list in its order, read a block at a time and only where somebody looks.
///
/// The first block is read at birth, so a short list is complete from the start; a longer one is counted when
/// more than that block is asked for. A block beside a known one goes on from that one's outermost record,
/// wherever a colleague's work has pushed it; any other is counted from the nearer end of the list, or laid
/// around the record that was sought.
///
/// - A row that has been given a key keeps it, and no key is given to two rows.
/// - When what a read brings doesn't fit the rows that are left for it, the list is *outdated*: records may
///   have no row, or rows a Null key. Its owner then replaces it.
class PagedKeys {
public:
    static constexpr int BlockSize = 1000;

    PagedKeys(TEADODataSet::Reader reader, ListQuery query);

    int count();
    bool isCounted() const { return counted_; }
    /// The number of rows that are certain so far.
    int found() const { return count_; }
    QVariant key(int row);
    /// -1 when the list has no such record, or no row for it.
    int rowOf(const QVariant &key);
    bool knows(int firstRow, int lastRow) const;

    bool isOutdated() const { return outdated_; }
    /// No index serves the order, and the user keeps jumping about: one sort of all keys would be cheaper.
    bool jumpsAreSlow() const { return slowJumps_ > 1; }

private:
    /// A record's key, followed by the values by which it is sorted.
    using Entry = QVariantList;
    enum Step { Back = -1, Forward = 1 };

    struct Block {
        QVariantList keys;
        Entry first, last; ///< empty for a row without a key
    };
    struct Condition {
        QString text;
        QVariantList values;
    };

    void readBlock(int number);
    bool readOnFrom(int neighbour, Step step);
    void readFromNearerEnd(int number);
    void place(int row, int rows, Step step, const QList<Entry> &entries);
    bool fitsBefore(int row, const Entry *following) const;
    int firstRowOf(int number) const { return number * BlockSize; }
    int sizeOf(int number) const { return std::min(BlockSize, count_ - firstRowOf(number)); }

    /// Empty when the record isn't in the list now.
    Entry entryOf(const QVariant &key) const;
    QList<Entry> read(const Condition &condition, Step step, int skipped, int rows) const;
    QList<Entry> readBeyond(const Entry &entry, Step step, int rows) const;
    int countBefore(const Entry &entry) const;
    QList<Condition> beyond(const Entry &entry, Step step) const;

    TEADODataSet::Reader reader_;
    ListQuery query_;
    QList<ListQuery::Order> order_;
    QStringList entryColumns_;

    int count_ = 0; ///< until the list is counted, one more than the first block has
    bool counted_ = false;
    std::map<int, Block> blocks_;
    QHash<QString, int> rowsByKey_;
    bool outdated_ = false;
    int slowJumps_ = 0;
};
