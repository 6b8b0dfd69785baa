#include "documents/base/RowWriter.h"

#include "business/objects/TableObject.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"

namespace {

void bind(QVariantList &values)
{
    for (QVariant &value : values)
        value = SQLBoundValue(value);
}

} // namespace

RowWriter::RowWriter(TAppObjDB &document, QString table, QString keyColumn, QStringList columns)
    : document_(document), table_(std::move(table)), keyColumn_(std::move(keyColumn)),
      columns_(std::move(columns)), booleans_(table_, columns_)
{
}

QString RowWriter::conditionOn(int key) const
{
    return '(' + keyColumn_ + '=' + SQLIntToStr(key) + ')';
}

void RowWriter::insert(QVariantList values)
{
    booleans_.makeNullFalse(values);
    if (document_.hasOption(ooSQLBatch))
        return document_.GetSQLBatch().append(GetSQLInsert(table_, columns_, values));
    if (insert_.isEmpty())
        insert_ = "INSERT INTO " + table_ + " (" + columns_.join(',') + ") VALUES (?" +
                  QString(",?").repeated(columns_.size() - 1) + ')';
    bind(values);
    GetAppDatabase().execute(insert_, values);
}

bool RowWriter::update(int key, QVariantList values, const QString &condition)
{
    const QString andCondition = condition.isEmpty() ? QString() : " AND " + condition;
    booleans_.makeNullFalse(values);
    if (document_.hasOption(ooSQLBatch)) {
        document_.addKeyedUpdate(GetSQLUpdate(table_, columns_, values, conditionOn(key) + andCondition));
        return true;
    }
    if (update_.isEmpty())
        update_ = "UPDATE " + table_ + " SET " + columns_.join("=?,") + "=? WHERE " + keyColumn_ + "=?";
    bind(values);
    if (GetAppDatabase().execute(update_ + andCondition, values << key) > 0)
        return true;
    document_.addOvertaken();
    return false;
}

void RowWriter::remove(int key)
{
    const QString statement = GetSQLDelete(table_, conditionOn(key));
    if (document_.hasOption(ooSQLBatch))
        document_.GetSQLBatch().append(statement);
    else
        GetAppDatabase().execute(statement);
}
