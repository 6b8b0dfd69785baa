#include "reports/designer/ReportDictionary.h"

#include "foundation/dictionary/Dictionary.h"
#include "platform/values/Collation.h"
#include "reports/data/ViewQuery.h"
#include "reports/model/ModelNames.h"

namespace {

QString typeName(TroDicoDataType type)
{
    static const std::pair<const char *, QList<TroDicoDataType>> names[] = {
        {"dtInteger", {dtAutoInc, dtInteger, dtSmallInt, dtTinyInt}},
        {"dtLongint", {dtBigInt}},
        {"dtBLOB", {dtBinary, dtLongVarBinary, dtVarBinary}},
        {"dtBoolean", {dtBoolean}},
        {"dtChar", {dtChar}},
        {"dtCurrency", {dtCurrency}},
        {"dtDate", {dtDate, dtTimeStamp}},
        {"dtExtended", {dtDecimal, dtNumeric}},
        {"dtDouble", {dtDouble, dtFloat}},
        {"dtString", {dtGUID, dtLongVarChar, dtVarChar}},
        {"dtSingle", {dtSingle}},
        {"dtTime", {dtTime}},
    };
    for (const auto &[name, types] : names)
        if (types.contains(type))
            return name;
    return {};
}

TPrnJoinItem joinOf(const TroDicoTable &table, const TroDicoKey &key)
{
    QStringList own, related;
    for (const TroDicoKeyColumn *column : key.Columns()) {
        own << column->Name();
        related << column->RelatedColumnName();
    }
    return {table.Name(), key.RelatedTableName(), own.join(','), related.join(',')};
}

} // namespace

ReportDictionary::ReportDictionary(const TroCustomDictionary &source) : source_(source)
{
    for (const TroDicoTable *table : source.Tables()) {
        if (!table->Enabled())
            continue;
        tables_.append({table->Name(), tableAlias(*table)});
        QList<TPrnFieldItem> &fields = fields_[table->Name().toUpper()];
        for (const TroDicoColumn *column : table->Columns())
            if (!isSecret(*column))
                fields.append({table->Name(), column->Name(), column->GetCaption(),
                               typeName(column->DataType()), DataTypeToVarType(column->DataType()),
                               column->DataType() == dtLongVarChar});
        for (const TroDicoKey *key : table->Keys())
            if (const TroDicoTable *related = source.FindTable(key->RelatedTableName());
                related && related->Enabled())
                joins_ << joinOf(*table, *key);
    }
}

QString ReportDictionary::aliasOf(const QString &table) const
{
    for (const TPrnTableItem &item : tables_)
        if (sameText(item.TableName, table))
            return item.TableAlias;
    return table;
}

QString ReportDictionary::aliasOf(const QString &table, const QString &field) const
{
    for (const TPrnFieldItem &item : fieldsOf(table))
        if (sameText(item.FieldName, field))
            return item.FieldAlias;
    return field;
}
