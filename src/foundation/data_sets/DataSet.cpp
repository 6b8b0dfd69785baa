#include "foundation/data_sets/DataSet.h"

#include "foundation/data_sets/RowSource.h"
#include "foundation/data_sets/Summaries.h"
#include "platform/Translation.h"
#include "platform/database/Connection.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "platform/values/Value.h"

#include <QSet>

#include <algorithm>

namespace {

/// Keys are equal as in the database, where the case of ASCII letters doesn't count.
QString keyText(const QVariant &key)
{
    QString text = comparableText(key);
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text.at(i) >= u'a' && text.at(i) <= u'z')
            text[i] = text.at(i).toUpper();
    }
    return text;
}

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
            auto keyed = std::make_unique<KeyedRows>(reader_, query);
            takeFields(keyed->readNothing());
            source_ = std::move(keyed);
        } else {
            Rows rows = reader_(query.statement, {});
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
    std::exception_ptr failure;
    try {
        read();
    } catch (...) {
        failure = std::current_exception();
        forget();
    }
    emit reset();
    emit currentRowChanged(currentRow_);
    if (failure)
        std::rethrow_exception(failure);
}

void TEADODataSet::arrange()
{
    QList<Grouper::Level> levels;
    for (const QString &name : std::as_const(grouping_)) {
        if (const int field = indexOfField(name); field >= 0 && !fields_[field].secret)
            levels.append(
                {field, fields_[field].type == ColumnType::Text, descendingFields_.contains(field)});
    }
    Grouper grouper(fields_, levels);
    source_->arrange(grouper);
    groupSummaryFields_ = grouper.summarisedFields();
    groups_ = grouper.finish();

    rowsByKey_.clear();
    totals_.clear();
    currentRow_ = isEmpty() ? -1 : 0;
    atBeginning_ = true;
    atEnd_ = false;
}

void TEADODataSet::forget()
{
    source_.reset();
    fields_.clear();
    keyField_ = -1;
    descendingFields_.clear();
    groups_ = {};
    groupSummaryFields_.clear();
    rowsByKey_.clear();
    totals_.clear();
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
    if (keyField_ < 0 || isNothing(key))
        return -1;
    if (rowsByKey_.isEmpty()) {
        rowsByKey_.reserve(rowCount());
        for (int row = rowCount() - 1; row >= 0; --row)
            rowsByKey_.insert(keyText(source_->key(row)), row);
    }
    return rowsByKey_.value(keyText(key), -1);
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
    atEnd_ = row >= rowCount();
    row = std::clamp(row, 0, rowCount() - 1);
    if (std::exchange(currentRow_, row) != row)
        emit currentRowChanged(row);
}

void TEADODataSet::first()
{
    setCurrentRow(-1);
}

void TEADODataSet::last()
{
    setCurrentRow(rowCount());
}

void TEADODataSet::next()
{
    setCurrentRow(currentRow_ + 1);
}

void TEADODataSet::prior()
{
    setCurrentRow(currentRow_ - 1);
}

bool TEADODataSet::locate(const QString &fieldNames, const QVariant &value)
{
    const int row = find(fieldNames, value);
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
