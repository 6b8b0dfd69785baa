#include "foundation/data_sets/DataSet.h"

#include "foundation/data_sets/RowSource.h"
#include "foundation/data_sets/Summaries.h"
#include "platform/Translation.h"
#include "platform/database/Connection.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "platform/values/Value.h"

#include <QSet>
#include <QTimer>

#include <algorithm>

namespace {

QList<DataField> fieldsOf(const Rows &rows, const ListQuery &query)
{
    QList<DataField> fields;
    for (int i = 0; i < rows.columnCount(); ++i) {
        const ListQuery::Column column = query.columns.value(i);
        const QString name = column.name.isEmpty() ? rows.name(i) : column.name;
        fields.append({name, rows.type(i), lstNone, name});
    }
    return fields;
}

QList<int> descendingFieldsOf(const ListQuery &query)
{
    QList<int> fields;
    for (int i = 0; i < query.columns.size(); ++i) {
        const auto sortsDown = [&](const ListQuery::Order &term) {
            return term.descending && sameText(term.expression, query.columns[i].expression);
        };
        if (std::ranges::any_of(query.order, sortsDown))
            fields << i;
    }
    return fields;
}

Rows readWhole(const TEADODataSet::Reader &reader, const ListQuery &query)
{
    const ConcealedColumns concealed(query.concealed);
    return reader(query.statement, {});
}

QList<QVariantList> copyRows(Rows &rows, const ListQuery &query)
{
    QList<QVariantList> copy;
    QSet<QString> keys;
    while (rows.next()) {
        if (query.oneRowPerKey) {
            keys << keyText(rows.value(query.keyColumn));
            if (keys.size() == copy.size())
                continue;
        }
        copy << rows.values();
    }
    return copy;
}

/// The type of a computed column shows in its values only, where whole and broken numbers may be mixed.
ColumnType typeOfValues(const QList<QVariantList> &rows, int field)
{
    ColumnType type = ColumnType::Unknown;
    for (const QVariantList &row : rows) {
        switch (varType(row[field])) {
        case varEmpty:
        case varNull: break;
        case varByte:
        case varSmallint:
        case varInteger:
        case varInt64: type = ColumnType::Integer; break;
        case varSingle:
        case varDouble: return ColumnType::Real;
        case varCurrency: return ColumnType::Money;
        case varBoolean: return ColumnType::Boolean;
        case varDate: return ColumnType::DateTime;
        case varBytes: return ColumnType::Binary;
        default: return ColumnType::Text;
        }
    }
    return type;
}

std::unique_ptr<RowSource> holdRows(QList<DataField> &fields, QList<QVariantList> rows, int keyField)
{
    for (int i = 0; i < fields.size(); ++i) {
        if (fields[i].type == ColumnType::Unknown)
            fields[i].type = typeOfValues(rows, i);
        if (fields[i].displayLabel.isEmpty())
            fields[i].displayLabel = fields[i].name;
    }
    return std::make_unique<CopiedRows>(std::move(rows), keyField);
}

} // namespace

TEADODataSet::TEADODataSet(Reader reader, QObject *owner) : QObject(owner), reader_(std::move(reader)) {}

TEADODataSet::~TEADODataSet() = default;

void TEADODataSet::open(const QString &sql)
{
    open(ListQuery{sql});
}

void TEADODataSet::open(const ListQuery &query, const std::function<void(DataField &)> &describe)
{
    CHECK_INVARIANT(reader_ != nullptr);
    const auto takeFields = [&](const Rows &rows) {
        fields_ = fieldsOf(rows, query);
        if (describe)
            std::ranges::for_each(fields_, describe);
    };
    replaceRows([&] {
        forget();
        keyField_ = query.keyColumn;
        descendingFields_ = descendingFieldsOf(query);
        if (query.fetchByKey) {
            auto keyed = std::make_unique<KeyedRows>(reader_, query, [this] { keysWereRead(); });
            takeFields(keyed->readNothing());
            source_ = std::move(keyed);
        } else {
            Rows rows = readWhole(reader_, query);
            takeFields(rows);
            source_ = holdRows(fields_, copyRows(rows, query), keyField_);
        }
        arrange();
    });
}

void TEADODataSet::open(QList<DataField> fields, QList<QVariantList> rows, int keyField)
{
    CHECK_INVARIANT(keyField < fields.size());
    CHECK_INVARIANT(std::ranges::all_of(
        std::as_const(rows), [&](const QVariantList &row) { return row.size() == fields.size(); }));
    replaceRows([&] {
        forget();
        fields_ = std::move(fields);
        keyField_ = keyField;
        source_ = holdRows(fields_, std::move(rows), keyField);
        arrange();
    });
}

void TEADODataSet::close()
{
    if (isOpen())
        replaceRows([this] { forget(); });
}

void TEADODataSet::setGrouping(const QStringList &fieldNames)
{
    if (std::exchange(grouping_, fieldNames) == fieldNames || !isOpen())
        return;
    replaceRows([this] {
        const QVariant current = key(currentRow_);
        arrange();
        if (const int row = rowOfKey(current); row > 0) {
            currentRow_ = row;
            atBeginning_ = false;
        }
    });
}

void TEADODataSet::replaceRows(const std::function<void()> &read)
{
    emit aboutToReset();
    awaitsCount_ = false;
    std::exception_ptr failure;
    try {
        read();
    } catch (...) {
        failure = std::current_exception();
        forget();
    }
    awaitsCount_ = !isCounted();
    emit reset();
    emit currentRowChanged(currentRow_);
    if (failure)
        std::rethrow_exception(failure);
}

void TEADODataSet::arrange()
{
    try {
        groupBy(grouping_);
    } catch (const EAbort &) {
        grouping_.clear();
        groupBy({});
    }
    totals_.clear();
    currentRow_ = isEmpty() ? -1 : 0;
    atBeginning_ = true;
    atEnd_ = false;
}

void TEADODataSet::groupBy(const QStringList &fieldNames)
{
    QList<Grouper::Level> levels;
    for (const QString &name : fieldNames) {
        if (const int field = indexOfField(name); field >= 0 && !fields_[field].secret)
            levels.append(
                {field, fields_[field].type == ColumnType::Text, descendingFields_.contains(field)});
    }
    Grouper grouper(fields_, levels);
    source_->arrange(grouper);
    groupSummaryFields_ = grouper.summarisedFields();
    groups_ = grouper.finish();
}

bool TEADODataSet::knowsKeys(int firstRow, int lastRow) const
{
    const PagedKeys *keys = source_ ? source_->pagedKeys() : nullptr;
    return !keys || keys->knows(firstRow, lastRow);
}

bool TEADODataSet::isOutdated() const
{
    return source_ && source_->pagedKeys() && source_->pagedKeys()->isOutdated();
}

void TEADODataSet::readAllKeys()
{
    if (isOutdated() || !knowsKeys(0, rowsFound() - 1))
        moveRows(true);
}

void TEADODataSet::keysWereRead()
{
    if (isCounted() && std::exchange(awaitsCount_, false))
        emit counted();
    catchUpSoon();
}

void TEADODataSet::catchUpSoon()
{
    const auto jumpsAreSlow = [this] {
        return source_ && source_->pagedKeys() && source_->pagedKeys()->jumpsAreSlow();
    };
    if (!(isOutdated() || jumpsAreSlow()) || std::exchange(catchingUp_, true))
        return;
    const auto catchUp = [this, jumpsAreSlow] {
        // After a failure it isn't tried again before the next opening: each picture would bring a message.
        try {
            if (isOutdated() || jumpsAreSlow())
                moveRows(jumpsAreSlow());
        } catch (const EAbort &) {
            moveRows(false);
        }
        catchingUp_ = false;
    };
    QTimer::singleShot(0, this, [this, catchUp] { whenFree(this, catchUp); });
}

/// For a record that has gone, the row under the nearest one above it that remains.
int TEADODataSet::currentRowIn(RowSource &moved) const
{
    for (int row = currentRow_; row >= 0; --row) {
        if (row < currentRow_ && !knowsKeys(row, row))
            return currentRow_;
        if (const QVariant wanted = key(row); !isNothing(wanted)) {
            if (const int found = moved.rowOfKey(wanted); found >= 0)
                return row == currentRow_ ? found : found + 1;
        }
    }
    return 0;
}

void TEADODataSet::moveRows(bool allKeys)
{
    std::unique_ptr<RowSource> moved = static_cast<const KeyedRows &>(*source_).readAgain(allKeys);
    // Somebody may have scrolled far beyond its first rows.
    if (isCounted())
        moved->count();
    int row = currentRowIn(*moved);
    if (!moved->hasRow(row))
        row = moved->count() - 1;

    emit aboutToMoveRows();
    replaceRows([&] {
        source_ = std::move(moved);
        totals_.clear();
        currentRow_ = row;
    });
    emit rowsMoved();
}

void TEADODataSet::forget()
{
    source_.reset();
    fields_.clear();
    keyField_ = -1;
    descendingFields_.clear();
    groups_ = {};
    groupSummaryFields_.clear();
    totals_.clear();
    catchingUp_ = false;
    currentRow_ = -1;
}

int TEADODataSet::indexOfField(const QString &name) const
{
    const auto found =
        std::ranges::find_if(fields_, [&](const DataField &field) { return sameText(field.name, name); });
    return found == fields_.end() ? -1 : int(found - fields_.begin());
}

int TEADODataSet::requireField(const QString &name) const
{
    const int index = indexOfField(name);
    if (index < 0)
        throw Error(Format(tr("Champ '%s' introuvable"), name));
    return index;
}

DataField &TEADODataSet::field(const QString &name)
{
    totals_.clear();
    return fields_[requireField(name)];
}

int TEADODataSet::rowCount() const
{
    return source_ ? source_->count() : 0;
}

bool TEADODataSet::isCounted() const
{
    const PagedKeys *keys = source_ ? source_->pagedKeys() : nullptr;
    return !keys || keys->isCounted();
}

int TEADODataSet::rowsFound() const
{
    return source_ ? source_->found() : 0;
}

bool TEADODataSet::hasRow(int row) const
{
    return source_ && source_->hasRow(row);
}

int TEADODataSet::rowsHeld() const
{
    return source_ ? source_->held() : 0;
}

QVariant TEADODataSet::value(int row, int field) const
{
    const bool readable = hasRow(row) && field >= 0 && field < fields_.size() && !fields_[field].secret;
    return readable ? source_->row(row)[field] : nullValue();
}

QVariantList TEADODataSet::values(int row) const
{
    QVariantList values;
    for (int field = 0; field < fields_.size(); ++field)
        values << value(row, field);
    return values;
}

QVariant TEADODataSet::key(int row) const
{
    return keyField_ >= 0 && hasRow(row) ? source_->key(row) : nullValue();
}

int TEADODataSet::rowOfKey(const QVariant &key) const
{
    return keyField_ < 0 || isNothing(key) ? -1 : source_->rowOfKey(key);
}

int TEADODataSet::find(const QString &fieldNames, const QVariant &value) const
{
    if (!isOpen())
        return -1;
    QList<int> fields;
    for (const QString &name : fieldNames.split(u';', Qt::SkipEmptyParts))
        fields << requireField(name.trimmed());
    if (fields == QList{keyField_})
        return rowOfKey(value);

    QStringList wanted;
    for (const QVariant &each :
         value.typeId() == QMetaType::QVariantList ? value.toList() : QVariantList{value})
        wanted << comparableText(each);
    if (fields.isEmpty() || wanted.size() > fields.size())
        return -1;
    for (int row = 0; row < rowCount(); ++row) {
        const auto matches = [&](const QString &text, int field) {
            return sameText(text, comparableText(this->value(row, field)));
        };
        if (std::equal(wanted.cbegin(), wanted.cend(), fields.cbegin(), matches))
            return row;
    }
    return -1;
}

void TEADODataSet::setCurrentRow(int row)
{
    if (isEmpty())
        return;
    atBeginning_ = row < 0;
    atEnd_ = row >= 0 && !hasRow(row);
    row = atEnd_ ? rowCount() - 1 : std::max(row, 0);
    if (std::exchange(currentRow_, row) != row)
        emit currentRowChanged(row);
}

void TEADODataSet::first()
{
    readAllKeys();
    setCurrentRow(-1);
}

void TEADODataSet::last()
{
    setCurrentRow(rowCount());
}

void TEADODataSet::next()
{
    step(1);
}

void TEADODataSet::prior()
{
    step(-1);
}

void TEADODataSet::step(int rows)
{
    // Reading its key shows whether the row is still the next one.
    if (!knowsKeys(currentRow_ + rows, currentRow_ + rows))
        key(currentRow_ + rows);
    if (isOutdated()) {
        const QVariant from = key(currentRow_);
        moveRows(false);
        // The successor of a record that has gone has taken its place.
        if (rows > 0 && keyText(key(currentRow_)) != keyText(from))
            --rows;
    }
    setCurrentRow(currentRow_ + rows);
}

bool TEADODataSet::locate(const QString &fieldNames, const QVariant &value)
{
    int row = find(fieldNames, value);
    if (row < 0 && isOutdated()) {
        moveRows(false);
        row = find(fieldNames, value);
    }
    if (row >= 0)
        setCurrentRow(row);
    return row >= 0;
}

QVariant TEADODataSet::summary(int field) const
{
    if (source_ && totals_.isEmpty())
        totals_ = source_->totals(fields_);
    return totals_.value(field, nullValue());
}

QVariant TEADODataSet::summary(int field, const RowGroup &group) const
{
    return group.summaries.value(groupSummaryFields_.indexOf(field), nullValue());
}
