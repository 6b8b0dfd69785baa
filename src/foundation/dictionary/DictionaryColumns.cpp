#include "foundation/dictionary/DictionaryColumns.h"

#include "foundation/dictionary/Dictionary.h"
#include "platform/Error.h"

VarType DataTypeToVarType(TroDicoDataType type)
{
    switch (type) {
    case dtAutoInc:
    case dtInteger: return varInteger;
    case dtBoolean: return varBoolean;
    case dtChar:
    case dtLongVarChar:
    case dtVarChar: return varString;
    case dtCurrency: return varCurrency;
    case dtDate:
    case dtTime:
    case dtTimeStamp: return varDate;
    case dtDouble:
    case dtFloat: return varDouble;
    case dtLongVarWChar:
    case dtVarWChar:
    case dtWChar: return varOleStr;
    case dtSingle: return varSingle;
    case dtSmallInt: return varSmallint;
    case dtTinyInt: return varByte;
    default: return varUnknown;
    }
}

const QString &TroBaseDicoColumn::Description() const
{
    const QString &inherited = source(coDescription).description;
    return inherited.isEmpty() ? own_.description : inherited;
}

void TroBaseDicoColumn::SetPrimary(bool value)
{
    if (Primary() == value)
        return;
    own_.primary = value;
    own_.unique = own_.unique && !value;
    SetDirty();
}

void TroBaseDicoColumn::SetUnique(bool value)
{
    if (Unique() == value)
        return;
    own_.unique = value;
    own_.primary = own_.primary && !value;
    SetDirty();
}

QString TroBaseDicoColumn::GetCaption() const
{
    return Description().isEmpty() ? Name() : Description();
}

bool TroBaseDicoColumn::IsUserColumn() const
{
    return GetDictionary() && GetDictionary()->IsUserColumnName(Name());
}

TroDicoValidSet *TroBaseDicoColumn::ValidSet() const
{
    return GetDictionary() ? GetDictionary()->ValidSets().Find(ValidSetName()) : nullptr;
}

QString TroBaseDicoColumn::ValidSetValue() const
{
    const TroDicoValidSet *set = ValidSet();
    return set ? set->Value() : QString();
}

void TroBaseDicoColumn::Assign(const TNamedItem &source)
{
    TroDicoNamedItem::Assign(source);
    if (const auto *column = dynamic_cast<const TroBaseDicoColumn *>(&source))
        copyAttributes(*column);
}

void TroBaseDicoColumn::copyAttributes(const TroBaseDicoColumn &source)
{
    SetAlignment(source.Alignment());
    SetAutoUnique(source.AutoUnique());
    SetCurrency(source.Currency());
    SetCustomConstraint(source.CustomConstraint());
    SetDataType(source.DataType());
    SetDefaultExpression(source.DefaultExpression());
    SetDescription(source.Description());
    SetDisplayFormat(source.DisplayFormat());
    SetDisplayLabel(source.DisplayLabel());
    SetDisplayValues(source.DisplayValues());
    SetDisplayWidth(source.DisplayWidth());
    SetEditFormat(source.EditFormat());
    SetEditMask(source.EditMask());
    SetMaxValue(source.MaxValue());
    SetMinValue(source.MinValue());
    SetNullable(source.Nullable());
    SetPrecision(source.Precision());
    SetPrimary(source.Primary());
    SetReadOnly(source.ReadOnly());
    SetSecret(source.Secret());
    SetSize(source.Size());
    SetUnique(source.Unique());
    SetValidChars(source.ValidChars());
    SetValues(source.Values());
    SetVisible(source.Visible());
}

TroDicoColumnCategory::TroDicoColumnCategory(TroDicoNamedCollection &collection)
    : TroBaseDicoColumn(collection)
{
    imposed_ = coAlignment | coCharCase | coCurrency | coDataType | coDefaultExpression | coDescription |
               coDisplayFormat | coDisplayLabel | coDisplayValues | coDisplayWidth | coEditFormat |
               coEditMask | coImages | coMaxValue | coMinValue | coPrecision | coSize | coValidChars |
               coValues | coValidSetName;
}

TroDicoColumnCategories &TroDicoColumnCategory::GetOwnerCategories() const
{
    return static_cast<TroDicoColumnCategories &>(Collection());
}

TroDicoColumnCategories::TroDicoColumnCategories(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoColumnCategories", "TroDicoColumnCategory")
{
    SetSorted(true);
}

void TroDicoColumnCategories::itemsChanged()
{
    if (!GetDictionary())
        return;
    for (TroDicoTable *table : GetDictionary()->Tables()) {
        for (TroDicoColumn *column : table->Columns())
            column->linkCategory();
    }
}

void TroDicoColumn::SetColumnCategoryName(const QString &name)
{
    store(categoryName_, name);
    linkCategory();
}

void TroDicoColumn::linkCategory()
{
    const bool named = GetDictionary() && !categoryName_.isEmpty();
    category_ = named ? GetDictionary()->ColumnCategories().Find(categoryName_) : nullptr;
}

TroDicoColumnCategory *TroDicoColumn::GetColumnCategory() const
{
    return static_cast<TroDicoColumnCategory *>(category_);
}

bool TroDicoColumn::IsInPrimaryIndex() const
{
    const TroDicoIndex *index = GetTable() ? GetTable()->primaryIndex() : nullptr;
    return index && index->ColumnByName(Name());
}

TroDicoColumns &TroDicoColumn::GetOwnerColumns() const
{
    return static_cast<TroDicoColumns &>(Collection());
}

TroDicoTable *TroDicoColumn::GetTable() const
{
    return GetOwnerColumns().GetTable();
}

void TroDicoColumn::Assign(const TNamedItem &source)
{
    TroBaseDicoColumn::Assign(source);
    if (const auto *column = dynamic_cast<const TroDicoColumn *>(&source))
        SetColumnCategoryName(column->ColumnCategoryName());
}

TroDicoColumns::TroDicoColumns(TroDicoTable *table)
    : CollectionOf(table ? table->GetDictionary() : nullptr, "TroDicoColumns", "TroDicoColumn"), table_(table)
{
}

TroDicoColumn *TroDicoColumns::AddColumn(const QString &name, const QString &description,
                                         TroDicoDataType dataType, int size, int precision, bool nullable,
                                         bool primary)
{
    TroDicoColumn *column = Add(name);
    column->SetDescription(description);
    column->SetDataType(dataType);
    if (size != -1)
        column->SetSize(size);
    if (precision != -1)
        column->SetPrecision(precision);
    column->SetNullable(nullable);
    column->SetPrimary(primary);
    return column;
}

TroDicoColumn *TroDicoColumns::AddColCat(const QString &name, const QString &description,
                                         const QString &categoryName)
{
    const TroDicoColumnCategory *category =
        GetDictionary() ? GetDictionary()->ColumnCategories().Find(categoryName) : nullptr;
    if (!category)
        throw Error("AddColCat : ColumnCategory " + categoryName + " not found");
    TroDicoColumn *column = Add(name);
    column->copyAttributes(*category);
    column->SetDescription(description);
    column->SetColumnCategoryName(categoryName);
    return column;
}

TroDicoValidSets::TroDicoValidSets(TroCustomDictionary *dictionary)
    : CollectionOf(dictionary, "TroDicoValidSets", "TroDicoValidSet")
{
}
