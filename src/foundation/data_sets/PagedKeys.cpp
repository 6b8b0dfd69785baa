#include "foundation/data_sets/PagedKeys.h"

#include "foundation/tools/SqlRanges.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/Connection.h"
#include "platform/values/Value.h"

#include <QElapsedTimer>

namespace {

constexpr int SlowJumpMilliseconds = 150;

QList<QVariantList> allOf(Rows rows)
{
    QList<QVariantList> all;
    while (rows.next())
        all << rows.values();
    return all;
}

int numberIn(Rows rows)
{
    return rows.next() ? int(rows.integer(0)) : 0;
}

} // namespace

PagedKeys::PagedKeys(TEADODataSet::Reader reader, ListQuery query)
    : reader_(std::move(reader)), query_(std::move(query)),
      order_(query_.totalOrder()), entryColumns_{query_.keyExpression()}
{
    for (const ListQuery::Order &term : std::as_const(order_))
        entryColumns_ << term.expression;

    const QList<Entry> entries = read({}, Forward, 0, BlockSize + 1);
    count_ = int(entries.size());
    counted_ = count_ <= BlockSize;
    if (count_ > 0)
        place(0, sizeOf(0), Forward, entries);
}

int PagedKeys::count()
{
    if (!counted_) {
        const int rows = numberIn(reader_(query_.select({"COUNT(*)"}), {}));
        outdated_ |= rows < count_;
        count_ = std::max(count_, rows);
        counted_ = true;
    }
    return count_;
}

QVariant PagedKeys::key(int row)
{
    const int number = row / BlockSize;
    if (!blocks_.contains(number))
        readBlock(number);
    return blocks_.at(number).keys.at(row % BlockSize);
}

int PagedKeys::rowOf(const QVariant &key)
{
    if (const int row = rowsByKey_.value(keyText(key), -1); row >= 0 || knows(0, count_ - 1))
        return row;
    const Entry entry = entryOf(key);
    if (entry.isEmpty())
        return -1;
    const int row = countBefore(entry), number = row / BlockSize;
    if (row >= count() || blocks_.contains(number)) {
        outdated_ = true;
        return -1;
    }

    const int above = row - firstRowOf(number), fromHere = sizeOf(number) - above;
    const QList<Entry> earlier = readBeyond(entry, Back, above + 1);
    const QList<Entry> later = QList<Entry>{entry} + readBeyond(entry, Forward, fromHere);
    place(row, fromHere, Forward, later);
    place(row - 1, above, Back, earlier);
    return row;
}

bool PagedKeys::knows(int firstRow, int lastRow) const
{
    for (int number = firstRow / BlockSize; firstRowOf(number) <= lastRow; ++number) {
        if (!blocks_.contains(number))
            return false;
    }
    return true;
}

// Giving rows their keys

void PagedKeys::readBlock(int number)
{
    count();
    if (!readOnFrom(number - 1, Forward) && !readOnFrom(number + 1, Back))
        readFromNearerEnd(number);
}

bool PagedKeys::readOnFrom(int neighbour, Step step)
{
    const auto known = blocks_.find(neighbour);
    if (known == blocks_.end())
        return false;
    const Entry edge = step == Forward ? known->second.last : known->second.first;
    if (edge.isEmpty() || entryOf(edge.first()) != edge) {
        outdated_ = true;
        return false;
    }
    const int number = neighbour + step, rows = sizeOf(number);
    place(firstRowOf(number) + (step == Forward ? 0 : rows - 1), rows, step,
          readBeyond(edge, step, rows + 1));
    return true;
}

void PagedKeys::readFromNearerEnd(int number)
{
    const int above = firstRowOf(number), rows = sizeOf(number), below = count_ - above - rows;
    QElapsedTimer timer;
    timer.start();
    if (above <= below)
        place(above, rows, Forward, read({}, Forward, above, rows + 1));
    else
        place(above + rows - 1, rows, Back, read({}, Back, below, rows + 1));
    if (below > 0 && timer.elapsed() > SlowJumpMilliseconds)
        ++slowJumps_;
}

/// Fills so many rows of one block, starting at `row`. `entries` has one more, unless the list ends there.
void PagedKeys::place(int row, int rows, Step step, const QList<Entry> &entries)
{
    auto entry = entries.begin();
    for (; rows > 0; --rows, row += step) {
        const int number = row / BlockSize, at = row % BlockSize;
        Block &block = blocks_[number];
        if (block.keys.isEmpty())
            block.keys.fill(nullValue(), sizeOf(number));

        for (; entry != entries.end() && rowsByKey_.contains(keyText(entry->first())); ++entry)
            outdated_ = true;
        if (entry == entries.end()) {
            outdated_ = true;
            continue;
        }
        block.keys[at] = entry->first();
        rowsByKey_.insert(keyText(entry->first()), row);
        if (at == 0)
            block.first = *entry;
        if (at == block.keys.size() - 1)
            block.last = *entry;
        ++entry;
    }
    outdated_ |= !fitsBefore(row, entry == entries.end() ? nullptr : &*entry);
}

/// Whether the record that follows a block, if any, is what is known of the row that follows it.
bool PagedKeys::fitsBefore(int row, const Entry *following) const
{
    if (row < 0 || row >= count_)
        return !following;
    return following && rowsByKey_.value(keyText(following->first()), -1) == (knows(row, row) ? row : -1);
}

// The statements

PagedKeys::Entry PagedKeys::entryOf(const QVariant &key) const
{
    // A server would refuse to compare a number with a text that is none.
    const QVariant known = blocks_.at(0).keys.first();
    const auto typed =
        varType(known) == varString ? convertValue(key, varString) : convertValue(key, varInt64);
    if (!typed)
        return {};
    return allOf(reader_(query_.select(entryColumns_, query_.keyExpression() + "=?"), {*typed})).value(0);
}

QList<PagedKeys::Entry> PagedKeys::read(const Condition &condition, Step step, int skipped, int rows) const
{
    QList<ListQuery::Order> order = order_;
    for (ListQuery::Order &term : order)
        term.descending ^= step == Back;
    const QString sorted = " ORDER BY " + orderList(order), page = sorted + SQLPage(skipped, rows);
    if (skipped == 0)
        return allOf(reader_(query_.select(entryColumns_, condition.text, page), condition.values));
    // Far from both ends very many are sorted, which takes half the time with their keys alone.
    const QString keys = query_.select({query_.keyExpression()}, condition.text, page);
    return allOf(reader_(query_.select(entryColumns_, query_.keyExpression() + " IN (" + keys + ')', sorted),
                         condition.values));
}

QList<PagedKeys::Entry> PagedKeys::readBeyond(const Entry &entry, Step step, int rows) const
{
    QList<Entry> entries;
    for (const Condition &condition : beyond(entry, step)) {
        if (entries.size() < rows)
            entries << read(condition, step, 0, rows - int(entries.size()));
    }
    return entries;
}

int PagedKeys::countBefore(const Entry &entry) const
{
    int rows = 0;
    for (const Condition &condition : beyond(entry, Back))
        rows += numberIn(reader_(query_.select({"COUNT(*)"}, condition.text), condition.values));
    return rows;
}

/// The records that come after one, in that direction: in one or two stretches, the nearer first, each of
/// which an index on the leading term can serve. Null is less than any value, on both engines.
QList<PagedKeys::Condition> PagedKeys::beyond(const Entry &entry, Step step) const
{
    struct Term {
        QString same, further, notNearer;
        QString furthest; ///< what lies beyond, but no comparison finds
    };
    const auto termAt = [&](qsizetype index) -> Term {
        const ListQuery::Order &term = order_[index];
        const bool rising = term.descending == (step == Back);
        const QString isNull = term.expression + " IS NULL";
        if (isNothing(entry[index + 1]))
            return {isNull, "1=0", isNull, rising ? term.expression + " IS NOT NULL" : QString()};
        // The stored value itself, since one that has been read may have been rounded.
        const QString value = "(SELECT " + term.expression + ' ' + query_.fromFor(term.expression) +
                              " WHERE " + query_.keyExpression() + "=?)";
        const QString left = term.text ? SQLCollated(term.expression) : term.expression;
        const QString sign = rising ? ">" : "<";
        return {left + '=' + value, left + sign + value, left + sign + '=' + value,
                rising ? QString() : isNull};
    };

    // The last term is the key, which is never Null.
    QString further = termAt(order_.size() - 1).further;
    for (qsizetype index = order_.size() - 2; index > 0; --index) {
        const Term term = termAt(index);
        further = '(' + term.further + " OR " + (term.furthest.isEmpty() ? "" : term.furthest + " OR ") +
                  term.same + " AND " + further + ')';
    }
    const Term leading = termAt(0);
    if (order_.size() > 1)
        further = leading.notNearer + " AND (" + leading.further + " OR " + further + ')';

    QList<Condition> conditions{{further, QVariantList(further.count("=?)"), entry.first())}};
    if (order_.size() > 1 && !leading.furthest.isEmpty())
        conditions.append({leading.furthest, {}});
    return conditions;
}
