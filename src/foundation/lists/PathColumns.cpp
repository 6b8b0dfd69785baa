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
    return valueKindOf(column.DataType());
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
