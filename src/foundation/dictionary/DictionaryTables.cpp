#include "foundation/dictionary/DictionaryTables.h"

#include "foundation/dictionary/Dictionary.h"

void TroDicoIndexColumn::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *column = dynamic_cast<const TroDicoIndexColumn *>(&source))
        SetSortOrder(column->SortOrder());
}

TroDicoIndexColumns::TroDicoIndexColumns(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoIndexColumns", "TroDicoIndexColumn")
{
}

void TroDicoIndex::SetPrimary(bool primary)
{
    store(primary_, primary);
    if (primary)
        SetUnique(true);
}

bool TroDicoIndex::IsUserIndex() const
{
    return GetDictionary() && GetDictionary()->IsUserIndexName(Name());
}

bool TroDicoIndex::isSpeedIndex() const
{
    return Name().startsWith(SpeedIndexPrefix, Qt::CaseInsensitive);
}

void TroDicoIndex::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *index = dynamic_cast<const TroDicoIndex *>(&source)) {
        SetDescription(index->Description());
        SetExpression(index->Expression());
        columns_.Assign(index->Columns());
        SetPrimary(index->Primary());
        SetUnique(index->Unique());
    }
}

TroDicoIndexes::TroDicoIndexes(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoIndexes", "TroDicoIndex")
{
}

TroDicoKeyColumn::TroDicoKeyColumn(TroDicoNamedCollection &collection)
    : TroDicoNamedItem(collection), relatedValue_(nullValue())
{
}

TroDicoKeyColumns &TroDicoKeyColumn::GetOwnerKeyColumns() const
{
    return static_cast<TroDicoKeyColumns &>(Collection());
}

void TroDicoKeyColumn::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *column = dynamic_cast<const TroDicoKeyColumn *>(&source)) {
        SetRelatedColumnName(column->RelatedColumnName());
        SetRelatedValue(column->RelatedValue());
    }
}

TroDicoKeyColumns::TroDicoKeyColumns(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoKeyColumns", "TroDicoKeyColumn")
{
}

void TroDicoKey::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *key = dynamic_cast<const TroDicoKey *>(&source)) {
        SetKeyType(key->KeyType());
        SetRelatedTableName(key->RelatedTableName());
        columns_.Assign(key->Columns());
    }
}

TroDicoKeys::TroDicoKeys(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoKeys", "TroDicoKey")
{
}

TroDicoIndex *TroDicoTable::primaryIndex() const
{
    for (TroDicoIndex *index : indexes_) {
        if (index->Primary())
            return index;
    }
    return nullptr;
}

QString TroDicoTable::GetCaption() const
{
    return description_.isEmpty() ? Name() : description_;
}

bool TroDicoTable::IsUserTable() const
{
    return GetDictionary() && GetDictionary()->IsUserTableName(Name());
}

void TroDicoTable::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *table = dynamic_cast<const TroDicoTable *>(&source)) {
        SetOptions(table->Options());
        SetPrefix(table->Prefix());
        SetSystem(table->System());
        SetDescription(table->Description());
        columns_.Assign(table->Columns());
        indexes_.Assign(table->Indexes());
    }
}

TroDicoTables::TroDicoTables(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoTables", "TroDicoTable")
{
}

void TroDicoTables::BeginUpdate()
{
    CollectionOf::BeginUpdate();
    for (TroDicoTable *table : *this) {
        table->Columns().BeginUpdate();
        table->Indexes().BeginUpdate();
        table->Keys().BeginUpdate();
    }
}

void TroDicoTables::EndUpdate()
{
    for (TroDicoTable *table : *this) {
        table->Columns().EndUpdate();
        table->Indexes().EndUpdate();
        table->Keys().EndUpdate();
    }
    CollectionOf::EndUpdate();
}

void DicoDefinition::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *other = dynamic_cast<const DicoDefinition *>(&source)) {
        SetDefinition(other->Definition());
        SetSystem(other->System());
    }
}

TroDicoViews::TroDicoViews(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoViews", "TroDicoView")
{
}

TroDicoProcedures::TroDicoProcedures(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoProcedures", "TroDicoProcedure")
{
}
