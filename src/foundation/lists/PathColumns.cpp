#include "foundation/lists/PathColumns.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/FieldPath.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId UnknownTable{47};
constexpr TextId UnknownColumn{48};

} // namespace

TroDicoColumn *findPathColumn(const QString &path)
{
    return GetAppDatabase().GetDictionary().FindColumn(PathTableName(path), PathFieldName(path));
}

TroDicoColumn &requirePathColumn(const QString &path)
{
    TroDicoColumn *column = requireTable(PathTableName(path).toUpper()).ColumnByName(PathFieldName(path));
    if (!column)
        throwUnknownColumn(path);
    return *column;
}

TroDicoTable &requireTable(const QString &name)
{
    TroDicoTable *table = GetAppDatabase().GetDictionary().FindTable(name);
    if (!table)
        throw Error(FormatText(UnknownTable, name));
    return *table;
}

void throwUnknownColumn(const QString &path)
{
    throw Error(
        FormatText(UnknownColumn, QString(PathTableName(path) + u'.' + PathFieldName(path)).toUpper()));
}

ValueKind valueKindOf(const TroDicoColumn &column)
{
    switch (column.DataType()) {
    case dtAutoInc:
    case dtBigInt:
    case dtCurrency:
    case dtDecimal:
    case dtDouble:
    case dtFloat:
    case dtInteger:
    case dtLargeInt:
    case dtNumeric:
    case dtSingle:
    case dtSmallInt:
    case dtTinyInt:
    case dtUnsignedBigInt:
    case dtUnsignedInt:
    case dtUnsignedSmallInt:
    case dtUnsignedTinyInt:
    case dtVarNumeric: return ValueKind::Number;
    case dtDate:
    case dtTime:
    case dtTimeStamp: return ValueKind::Date;
    case dtBoolean: return ValueKind::Boolean;
    case dtLongVarChar:
    case dtLongVarWChar: return ValueKind::Memo;
    case dtBinary:
    case dtLongVarBinary:
    case dtVarBinary: return ValueKind::Binary;
    default: return ValueKind::Text;
    }
}

bool holdsCodes(const TroDicoColumn &column)
{
    return isKeyOrLink(column) || column.CharCase() == ccUpperCase;
}

bool isKeyOrLink(const TroDicoColumn &column)
{
    return column.IsInPrimaryIndex() ||
           std::ranges::any_of(column.GetTable()->Keys(), [&](const TroDicoKey *key) {
               return key->ColumnByName(column.Name()) != nullptr;
           });
}

bool leadsAnIndex(const TroDicoColumn &column)
{
    return std::ranges::any_of(column.GetTable()->Indexes(), [&](const TroDicoIndex *index) {
        return index->Columns().Count() > 0 && sameText(index->Columns().GetItem(0)->Name(), column.Name());
    });
}
