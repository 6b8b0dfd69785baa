#include "foundation/dictionary/Dictionary.h"

#include "platform/Error.h"

#include <cmath>

namespace {

/// Appends a copy of each item of `source` that `target` lacks and whose name is accepted.
template <class Collection, class Accept>
void copyMissing(Collection &target, const Collection &source, Accept accept)
{
    for (const auto *item : source) {
        if (accept(item->Name()) && !target.Exists(item->Name()))
            target.Add(item->Name())->Assign(*item);
    }
}

template <class Collection, class Test>
void deleteIf(Collection &items, Test test)
{
    for (int index = items.Count() - 1; index >= 0; --index) {
        if (std::invoke(test, items.GetItem(index)))
            items.Delete(index);
    }
}

} // namespace

void TroCustomDictionary::opening()
{
    TroComponent::opening();
    BuildSettings();
    DeclareColumnCategories();
    DeclareTables();
    AfterDeclareTables();
    AfterDeclareAll();
}

TroDicoColumn *TroCustomDictionary::FindColumn(const QString &tableName, const QString &columnName) const
{
    const TroDicoTable *table = FindTable(tableName);
    return table ? table->ColumnByName(columnName) : nullptr;
}

QString TroCustomDictionary::GetTablePrefix(const QString &tableName) const
{
    const TroDicoTable *table = FindTable(tableName);
    return table ? table->Prefix() : QString();
}

bool TroCustomDictionary::IsMultiBasesTable(const QString &tableName) const
{
    const TroDicoTable *table = FindTable(tableName);
    return table && table->Options().testFlag(toSupportMultiBases);
}

void TroCustomDictionary::SetVersion(const QString &version)
{
    if (version == version_)
        return;
    bool isNumber = false;
    if (!std::isfinite(version.toDouble(&isNumber)) || !isNumber)
        throw Error("Bad Version format");
    store(version_, version);
}

bool TroCustomDictionary::IsEmpty() const
{
    return tables_.Count() == 0 && views_.Count() == 0 && procedures_.Count() == 0;
}

void TroCustomDictionary::Clear()
{
    tables_.Clear();
    views_.Clear();
    procedures_.Clear();
    categories_.Clear();
}

void TroCustomDictionary::Assign(const TroCustomDictionary &source)
{
    SetOptions(source.Options());
    SetUserColumnPrefix(source.UserColumnPrefix());
    SetUserIndexPrefix(source.UserIndexPrefix());
    SetUserTablePrefix(source.UserTablePrefix());
    store(version_, source.Version());
    SetVersionTable(source.VersionTable());
    categories_.Assign(source.categories_);
    tables_.Assign(source.tables_);
    procedures_.Assign(source.procedures_);
    views_.Assign(source.views_);
}

void TroCustomDictionary::BeginUpdate()
{
    validSets_.BeginUpdate();
    categories_.BeginUpdate();
    tables_.BeginUpdate();
    views_.BeginUpdate();
    procedures_.BeginUpdate();
}

void TroCustomDictionary::EndUpdate()
{
    procedures_.EndUpdate();
    views_.EndUpdate();
    tables_.EndUpdate();
    categories_.EndUpdate();
    validSets_.EndUpdate();
}

bool TroCustomDictionary::UserNames::matches(const QString &name) const
{
    using roClasses::sameName;
    const QStringView text = name;
    return (!prefix.isEmpty() && sameName(text.left(prefix.size()), prefix)) ||
           (!suffix.isEmpty() && sameName(text.right(suffix.size()), suffix));
}

void TroCustomDictionary::MergeUserObjects(const TroCustomDictionary &source)
{
    for (const TroDicoTable *theirs : source.Tables()) {
        if (TroDicoTable *ours = FindTable(theirs->Name())) {
            copyMissing(ours->Indexes(), theirs->Indexes(),
                        [this](const QString &name) { return IsUserIndexName(name); });
            copyMissing(ours->Columns(), theirs->Columns(),
                        [this](const QString &name) { return IsUserColumnName(name); });
        } else if (IsUserTableName(theirs->Name())) {
            tables_.Add(theirs->Name())->Assign(*theirs);
        }
    }
}

void TroCustomDictionary::RemoveUserObjects()
{
    deleteIf(tables_, &TroDicoTable::IsUserTable);
    for (TroDicoTable *table : tables_) {
        deleteIf(table->Columns(), &TroDicoColumn::IsUserColumn);
        deleteIf(table->Indexes(), &TroDicoIndex::IsUserIndex);
    }
}
