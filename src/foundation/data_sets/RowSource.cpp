#include "foundation/data_sets/RowSource.h"

#include "foundation/data_sets/Summaries.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/database/Connection.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Value.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int PageSize = 50;
static_assert(PagedKeys::BlockSize % PageSize == 0, "a page needs the keys of one block only");
constexpr int PagesKept = 20;
constexpr int KeysPerProgress = 20'000;

/// The sum or extreme from which, with the number of values, a summary follows.
QString aggregateOf(const DataField &field, const QString &expression)
{
    if (field.summary == lstCount)
        return "NULL";
    if (field.summary == lstSum || field.summary == lstAvg)
        return SQLSum(expression);
    return (field.summary == lstMin ? "MIN(" : "MAX(") +
           (field.type == ColumnType::Text ? SQLCollated(expression) : expression) + ')';
}

/// The file engine doesn't know the type of what it has computed.
QVariant valueOfType(const Rows &rows, int column, ColumnType type)
{
    if (rows.isNull(column))
        return nullValue();
    switch (type) {
    case ColumnType::Boolean: return rows.boolean(column);
    case ColumnType::Real: return rows.real(column);
    case ColumnType::Money: return toValue(rows.money(column));
    case ColumnType::DateTime: return toValue(rows.dateTime(column));
    default: return rows.value(column);
    }
}

} // namespace

int RowSource::rowOfKey(const QVariant &wanted)
{
    if (places_.empty()) {
        places_.reserve(size_t(count()));
        for (int row = 0; row < count(); ++row)
            places_.emplace_back(qHash(keyText(key(row))), row);
        std::ranges::sort(places_);
    }
    const QString text = keyText(wanted);
    for (const auto &[hash, row] :
         std::ranges::equal_range(places_, uint(qHash(text)), {}, &std::pair<uint, int>::first)) {
        if (keyText(key(row)) == text)
            return row;
    }
    return -1;
}

void CopiedRows::arrange(Grouper &grouper)
{
    forgetPlaces();
    order_.resize(rows_.size());
    std::iota(order_.begin(), order_.end(), 0);
    if (grouper.levels().isEmpty())
        return;

    std::ranges::stable_sort(order_, [&](int a, int b) {
        for (const Grouper::Level &level : grouper.levels()) {
            if (const int order = compareValues(rows_.at(a)[level.field], rows_.at(b)[level.field]))
                return level.descending ? order > 0 : order < 0;
        }
        return false;
    });
    for (const int index : order_)
        grouper.add(rows_.at(index));
}

QVariantList CopiedRows::totals(const QList<DataField> &fields)
{
    QVariantList totals(fields.size(), nullValue());
    for (int i = 0; i < fields.size(); ++i) {
        if (!isSummarised(fields[i]))
            continue;
        Summary summary(fields[i]);
        for (const QVariantList &row : std::as_const(rows_))
            summary.add(row[i]);
        totals[i] = summary.result();
    }
    return totals;
}

KeyedRows::KeyedRows(TEADODataSet::Reader reader, ListQuery query, std::function<void()> onRead)
    : reader_(std::move(reader)), query_(std::move(query)), onRead_(std::move(onRead))
{
    QStringList expressions;
    for (const ListQuery::Column &column : std::as_const(query_.columns))
        expressions << column.expression;
    // Without the list's condition: a row that was there on opening keeps its place until the next one.
    pageStatement_ = "SELECT " + expressions.join(", ") + ' ' + query_.from + " WHERE " +
                     expression(query_.keyColumn) + " IN (" + QStringList(PageSize, "?").join(',') + ')';
}

Rows KeyedRows::readNothing() const
{
    return reader_(pageStatement_, QVariantList(PageSize, nullValue()));
}

std::unique_ptr<KeyedRows> KeyedRows::readAgain(bool allKeys) const
{
    auto again = std::make_unique<KeyedRows>(reader_, query_, onRead_);
    Grouper noGroups({}, {});
    if (allKeys)
        again->readAllKeys(noGroups);
    else
        again->arrange(noGroups);
    return again;
}

void KeyedRows::arrange(Grouper &grouper)
{
    forgetPlaces();
    paged_.reset();
    keys_ = {};
    pages_.clear();
    if (grouper.levels().isEmpty())
        paged_.emplace(reader_, query_);
    else
        readAllKeys(grouper);
}

void KeyedRows::readAllKeys(Grouper &grouper)
{
    QList<int> fields = grouper.summarisedFields();
    QList<ListQuery::Order> order;
    for (const Grouper::Level &level : grouper.levels()) {
        fields << level.field;
        order.append({expression(level.field), level.text, level.descending});
    }
    order << query_.totalOrder();

    QStringList expressions{query_.keyExpression()};
    for (const int field : std::as_const(fields))
        expressions << expression(field);
    for (const ListQuery::Order &term : std::as_const(query_.order))
        expressions << term.expression;

    const Uninterrupted noRefresh;
    const ProgressScope progress;
    qint64 expected = 0;
    for (Rows counted = reader_(query_.select({"COUNT(*)"}), {}); counted.next();)
        expected = counted.integer(0);
    QVariantList keys, row(query_.columns.size());
    keys.reserve(expected);
    for (Rows rows = reader_(query_.select(expressions) + " ORDER BY " + orderList(order), {});
         rows.next();) {
        keys << rows.value(0);
        if (keys.size() % KeysPerProgress == 0 &&
            !progress.show({tr("Lecture de la liste..."), keys.size(), expected, true}))
            throw EAbort();
        if (fields.isEmpty())
            continue;
        for (int i = 0; i < fields.size(); ++i)
            row[fields.at(i)] = rows.value(i + 1);
        grouper.add(row);
    }
    keys_ = std::move(keys);
}

int KeyedRows::count()
{
    if (!paged_)
        return int(keys_.size());
    const int rows = paged_->count();
    onRead_();
    return rows;
}

QVariant KeyedRows::key(int index)
{
    if (!paged_)
        return keys_.at(index);
    const QVariant key = paged_->key(index);
    onRead_();
    return key;
}

int KeyedRows::rowOfKey(const QVariant &key)
{
    if (!paged_)
        return RowSource::rowOfKey(key);
    const int row = paged_->rowOf(key);
    onRead_();
    return row;
}

int KeyedRows::held() const
{
    int rows = 0;
    for (const Page &page : pages_)
        rows += int(page.rows.size());
    return rows;
}

const QVariantList &KeyedRows::row(int index)
{
    const int number = index / PageSize;
    if (const auto page = std::ranges::find(pages_, number, &Page::number); page != pages_.end()) {
        std::rotate(pages_.begin(), page, page + 1);
    } else {
        pages_.prepend(fetch(number));
        if (pages_.size() > PagesKept)
            pages_.removeLast();
    }
    return pages_.constFirst().rows[index % PageSize];
}

KeyedRows::Page KeyedRows::fetch(int number)
{
    QVariantList keys;
    for (int row = number * PageSize; keys.size() < PageSize && hasRow(row); ++row)
        keys << key(row);
    Page page{number, {}};
    QHash<QString, qsizetype> places;
    for (const QVariant &key : std::as_const(keys)) {
        places.insert(comparableText(key), page.rows.size());
        page.rows.emplaceBack(query_.columns.size(), nullValue())[query_.keyColumn] = key;
    }

    // A short page is filled up, so that all pages share one prepared statement.
    keys += QVariantList(PageSize - keys.size(), nullValue());
    for (Rows rows = reader_(pageStatement_, keys); rows.next();) {
        if (const qsizetype place = places.value(comparableText(rows.value(query_.keyColumn)), -1);
            place >= 0)
            page.rows[place] = rows.values();
    }
    return page;
}

QVariantList KeyedRows::totals(const QList<DataField> &fields)
{
    QList<int> summarised;
    QStringList expressions;
    for (int i = 0; i < fields.size(); ++i) {
        if (isSummarised(fields[i])) {
            summarised << i;
            expressions << "COUNT(" + expression(i) + ')' << aggregateOf(fields[i], expression(i));
        }
    }

    QVariantList totals(fields.size(), nullValue());
    if (summarised.isEmpty())
        return totals;
    for (Rows rows = reader_(query_.select(expressions), {}); rows.next();) {
        for (int i = 0; i < summarised.size(); ++i) {
            const DataField &field = fields[summarised[i]];
            Summary summary(field);
            summary.set(rows.integer(2 * i), valueOfType(rows, 2 * i + 1, field.type));
            totals[summarised[i]] = summary.result();
        }
    }
    return totals;
}
