#include "business/objects/MasterDetailObject.h"

#include "business/objects/BooleanColumns.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr TextId DeleteWithoutKey{832};
constexpr TextId DeleteFailed{833};
constexpr TextId NoLineKeys{834};

QString lineCondition(const TAppObjDBMDDetail &detail, int id)
{
    return '(' + detail.KeyColumn + '=' + SQLIntToStr(id) + ')';
}

bool haveSameColumns(const RowList &a, const RowList &b)
{
    // By name, since each user may have moved them.
    return a.columns().size() == b.columns().size() &&
           (a.columns().isEmpty() || b.ColumnByName(a.columns().first()->Name()));
}

} // namespace

TAppObjDBMDDetail &TAppObjDBMDDetails::AddDetail(const DetailTable &detail)
{
    if (detail.table.isEmpty() || detail.keyColumn.isEmpty() || detail.linkColumn.isEmpty())
        throw Error("Some requested Info are missing");

    std::unique_ptr<RowList> made = detail.treeListClass->create(nullptr);
    CHECK_INVARIANT(dynamic_cast<TTreeListCom *>(made.get()));
    std::unique_ptr<TTreeListCom> list(static_cast<TTreeListCom *>(made.release()));
    list->DataObject = &owner_;
    list->OnChangeNode = [&owner = owner_, &list = *list](RowList &, RowNode *oldNode, RowNode *newNode) {
        owner.DoChangeNode(list, static_cast<TNodeCom *>(oldNode), static_cast<TNodeCom *>(newNode));
    };
    return *details_.emplace_back(
        new TAppObjDBMDDetail{std::move(list), detail.table, detail.keyColumn, detail.linkColumn});
}

TAppObjDBMDDetail *TAppObjDBMDDetails::FindDetail(const QString &table, const QString &keyColumn,
                                                  const QString &linkColumn) const
{
    for (const auto &detail : details_) {
        if (detail->Table == table && detail->KeyColumn == keyColumn && detail->LinkColumn == linkColumn)
            return detail.get();
    }
    return nullptr;
}

TAppObjDBMDDetail *TAppObjDBMDDetails::FindDetail(const TTreeListCom &list) const
{
    for (const auto &detail : details_) {
        if (detail->TreeList.get() == &list)
            return detail.get();
    }
    return nullptr;
}

void TAppObjDBMD::opening()
{
    TAppObjDB::opening();
    DeclareDetails();
    for (const auto &detail : details_) {
        const QScopedValueRollback<const TAppObjDBMDDetail *> declaring(declaring_, detail.get());
        detail->TreeList->Clear();
        detail->TreeList->ClearColumns();
        DeclareLineColumns(*detail->TreeList);
    }
}

void TAppObjDBMD::closing()
{
    TAppObjDB::closing();
    details_.details_.clear();
}

TreeColumn *TAppObjDBMD::AddLineColumn(DictionaryColumn column)
{
    CHECK_INVARIANT(declaring_);
    if (column.table.isEmpty())
        column.table = declaring_->Table;
    return AddDictionaryColumn(*declaring_->TreeList, column, GetDictionary());
}

void TAppObjDBMD::SetupLineButtonColumn(TreeColumn *column)
{
    auto *buttons = dynamic_cast<TEdxTreeListButtonColumn *>(column);
    if (!buttons)
        return;
    buttons->ClickKey = Qt::Key_F4;
    buttons->Buttons = {{.Glyph = "IDB_EDITBTNFORM", .Visible = false},
                        {.Glyph = "IDB_EDITBTNLIST", .Default = true}};
    buttons->changed();
}

// Lines

TNodeCom *TAppObjDBMD::AddLine(TTreeListCom &list)
{
    return EnsureEditing(false) ? list.Add() : nullptr;
}

TNodeCom *TAppObjDBMD::InsertLine(TTreeListCom &list, RowNode *before)
{
    return EnsureEditing(true) ? list.InsertNode(nullptr, before ? before : list.FocusedNode()) : nullptr;
}

void TAppObjDBMD::DeleteLine(TTreeListCom &list, RowNode *node)
{
    RowNode *line = node ? node : list.FocusedNode();
    if (line && EnsureEditing(true))
        list.Delete(line);
}

void TAppObjDBMD::MoveLine(TTreeListCom &list, RowNode *node, RowNode *destination)
{
    if (node && destination && node != destination && EnsureEditing(true))
        list.Move(*node, destination);
}

// Loading

bool TAppObjDBMD::DoLoad()
{
    return TAppObjDB::DoLoad() && loadLines();
}

bool TAppObjDBMD::loadLines()
{
    // Lines of another record, or cancelled ones, must not reach the table with the next save.
    auto drop = qScopeGuard([this] { guarded([this] { dropLines(); }); });
    if (!LoadDetails() || !AfterLoadDetails())
        return false;
    drop.dismiss();
    for (const auto &detail : details_)
        detail->TreeList->markLoaded();
    return true;
}

void TAppObjDBMD::dropLines()
{
    for (const auto &detail : details_) {
        detail->TreeList->Clear();
        detail->TreeList->DeletedNodes().clear();
    }
}

bool TAppObjDBMD::SetDefaultValues()
{
    if (State() != osNone && isBusy(bfAppending | bfDeleting))
        dropLines();
    return TAppObjDB::SetDefaultValues();
}

bool TAppObjDBMD::RestoreLoadedValues()
{
    return TAppObjDB::RestoreLoadedValues() && whileBusy(bfLoading, [this] { return loadLines(); });
}

// Saving

void TAppObjDBMD::AddLineColumnValue(const RowNode &node, const TreeColumn *column)
{
    if (!column)
        return;
    if (const auto *date = dynamic_cast<const TreeDateColumn *>(column);
        date && !date->isReadable(node.cell(date)))
        line_.faults << Format(::tr("Ligne %d : « %s » n'est pas une date valide."), node.Index() + 1,
                               node.GetAsString(date));
    if (const auto *pick = dynamic_cast<const TETreeListPickColumn *>(column))
        AddLineValue(column->Name(), int(pick->Items.indexOf(node.GetAsString(pick))));
    else
        AddLineValue(column->Name(), node.GetValue(column));
}

QList<TAppObjDBMDDetail *> TAppObjDBMD::writtenDetails() const
{
    QList<TAppObjDBMDDetail *> written;
    for (const auto &detail : details_) {
        if (!detail->SkipWrite)
            written << detail.get();
    }
    return written;
}

bool TAppObjDBMD::numberNewLines(const TAppObjDBMDDetail &detail)
{
    QList<TNodeCom *> lines = detail.TreeList->nodes<TNodeCom>();
    lines.removeIf([](const TNodeCom *node) { return node->GetId() != TNodeCom::NoId; });
    if (lines.isEmpty())
        return true;

    const auto first = convertValue<int>(GetDatabase().GetNextCounter(detail.Table, "0", int(lines.size())));
    if (!first) {
        const TroDicoTable *table = GetDictionary().FindTable(detail.Table);
        GetErrors().AddError(FormatText(NoLineKeys, table ? table->GetCaption() : detail.Table), ekWarning);
        return false;
    }
    int id = *first;
    for (TNodeCom *node : std::as_const(lines)) {
        node->SetId(id++);
        node->IsNew = true;
    }
    return true;
}

void TAppObjDBMD::addDeletions(const TAppObjDBMDDetail &detail)
{
    for (const auto &record : std::as_const(detail.TreeList->DeletedNodes()))
        GetSQLBatch() << GetSQLDelete(detail.Table, lineCondition(detail, record->Id)) + ';';
}

bool TAppObjDBMD::addLine(const TAppObjDBMDDetail &detail, TNodeCom &node)
{
    if (node.StoredPosition != node.Index())
        node.SetModified(true);
    node.SetPosition(node.Index());
    PrepareLine(*detail.TreeList, node);
    if (!node.IsNew && !node.Modified())
        return true;

    line_ = {};
    CollectLineValues(*detail.TreeList, node);
    for (const QString &fault : std::as_const(line_.faults))
        GetErrors().AddError(fault);
    if (!line_.faults.isEmpty())
        return false;

    BooleanColumns(detail.Table, line_.names).makeNullFalse(line_.values);
    if (line_.names.isEmpty()) {
        if (std::exchange(node.IsNew, false))
            node.SetId(TNodeCom::NoId);
    } else if (node.IsNew) {
        if (GetDatabase().MultiBase && GetDictionary().IsMultiBasesTable(detail.Table))
            AddLineValue(GetDictionary().GetTablePrefix(detail.Table) + BaseIDSuffix,
                         GetDatabase().CurrentBaseID);
        GetSQLBatch() << GetSQLInsert(detail.Table, line_.names, line_.values) + ';';
    } else {
        addKeyedUpdate(
            GetSQLUpdate(detail.Table, line_.names, line_.values, lineCondition(detail, node.GetId())) + ';');
    }
    return true;
}

bool TAppObjDBMD::addStatements()
{
    const QList<TAppObjDBMDDetail *> details = writtenDetails();
    if (!std::ranges::all_of(details, [this](const auto *detail) { return numberNewLines(*detail); }) ||
        !addRecordToBatch(";"))
        return false;
    for (const TAppObjDBMDDetail *detail : details)
        addDeletions(*detail);
    for (const TAppObjDBMDDetail *detail : details) {
        for (TNodeCom *node : detail->TreeList->nodes<TNodeCom>()) {
            if (!addLine(*detail, *node))
                return false;
        }
    }
    AfterWriteDetails();
    return true;
}

bool TAppObjDBMD::BuildWriteBatch()
{
    if (!CanWrite())
        return false;
    clearBatch();
    if (!PrepareWrite())
        return false;
    for (const auto &detail : details_)
        onRollback(detail->TreeList->rememberMarks());
    return addStatements();
}

bool TAppObjDBMD::DoWrite()
{
    GetErrors().clear();
    const bool batchOnly = hasOption(ooSQLBatch);
    // A batch is built in a transaction too, so that a failure takes its keys back.
    const bool written = transact([&] { return BuildWriteBatch() && (batchOnly || runBatch()); });
    if (batchOnly)
        return written;
    if (written) {
        for (const TAppObjDBMDDetail *detail : writtenDetails())
            detail->TreeList->ClearModified();
    }
    reportErrors();
    return written;
}

bool TAppObjDBMD::DoDelete()
{
    const QVariant key = GetKeyValue();
    if (isNothing(key))
        throw Error(LoadText(DeleteWithoutKey));
    clearBatch();
    if (!CanDeleteDetails())
        return false;

    for (const auto &detail : details_)
        GetSQLBatch() << GetSQLDelete(detail->Table, detail->LinkColumn + '=' + SQLVarToStr(key));
    GetSQLBatch() << GetDeleteSQL();
    BeforeDeleteDetails();
    GetErrors().clear();
    if (runBatch())
        return true;
    GetErrors().AddError(LoadText(DeleteFailed));
    reportErrors();
    return false;
}

void TAppObjDBMD::DoAssignTo(TAppObjData &destination)
{
    TAppObjDB::DoAssignTo(destination);
    if (&destination.classInfo() != &classInfo())
        return;
    for (const auto &detail : details_) {
        const TAppObjDBMDDetail *target =
            static_cast<TAppObjDBMD &>(destination)
                .details_.FindDetail(detail->Table, detail->KeyColumn, detail->LinkColumn);
        if (target && haveSameColumns(*detail->TreeList, *target->TreeList)) {
            target->TreeList->AssignTreeList(detail->TreeList.get());
            destination.SetModified(true);
        }
    }
}
