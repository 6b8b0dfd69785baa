#include "business/objects/DetailRows.h"

#include "business/objects/BusinessObject.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/tools/ValueTools.h"

#include <QScopedValueRollback>

namespace {

const TECurrencyColumn *asMoney(const TreeColumn &column)
{
    return dynamic_cast<const TECurrencyColumn *>(&column);
}

bool isZero(const QVariant &cell)
{
    return convertValue<double>(cell).value_or(0) == 0;
}

bool isBusy(const TAppObjData *object, BusyFlagSet flags)
{
    return object && object->isBusy(flags);
}

} // namespace

TDeletedNode *TDeletedNodes::FindId(int id) const
{
    const auto found = std::find_if(begin(), end(), [id](const auto &record) { return record->Id == id; });
    return found == end() ? nullptr : found->get();
}

void TSpecialsFormat::SetDecimals(const TreeColumn *column, int decimals)
{
    if (!column)
        return;
    if (decimals < 0)
        decimals_.remove(column->Name());
    else
        decimals_[column->Name()] = decimals;
}

std::optional<int> TSpecialsFormat::FindColumn(const TreeColumn *column) const
{
    const int decimals = column ? decimals_.value(column->Name(), -1) : -1;
    return decimals < 0 ? std::nullopt : std::optional(decimals);
}

QString TSpecialsFormat::GetFormat(const TreeColumn *column) const
{
    const auto decimals = FindColumn(column);
    return decimals ? GroupedNumberFormat({}, *decimals) : QString();
}

TNodeCom::TNodeCom(TTreeListCom &list) : RowNode(list) {}

TTreeListCom &TNodeCom::list() const
{
    return static_cast<TTreeListCom &>(RowNode::list());
}

void TNodeCom::SetModified(bool modified)
{
    TAppObjData *object = list().DataObject;
    if (modified && isBusy(object, bfLoading | bfDeleting))
        return;
    modified_ = modified;
    if (modified && object && list().CheckEditing)
        object->SetModified(true);
}

void TNodeCom::SetDecimals(const TreeColumn *column, int decimals)
{
    specialFormats_.SetDecimals(column, decimals);
    changed();
}

TNodeCom *TNodeCom::SourceNode() const
{
    RowNode *node = sourceList_ ? sourceList_->Item(0) : nullptr;
    while (node && node->number() != sourceNumber_)
        node = node->GetNext();
    return static_cast<TNodeCom *>(node);
}

void TNodeCom::SetSourceNode(TNodeCom *source)
{
    sourceList_ = source ? &source->list() : nullptr;
    sourceNumber_ = source ? source->number() : 0;
}

TTreeListCom::TTreeListCom(QObject *owner) : RowList(owner)
{
    Images = pictureIcon;
    SetOptions({.editing = true,
                .rowAutoHeight = true,
                .showLines = false,
                .showButtons = false,
                .showRoot = false,
                .showGrid = true,
                .showIndicator = true});
}

std::unique_ptr<RowNode> TTreeListCom::CreateNode()
{
    return std::make_unique<TNodeCom>(*this);
}

std::unique_ptr<TDeletedNode> TTreeListCom::createDeletedNode() const
{
    return std::make_unique<TDeletedNode>();
}

TNodeCom *TTreeListCom::InsertNode(RowNode *parent, RowNode *before)
{
    return before ? static_cast<TNodeCom *>(Insert(before)) : Add(parent);
}

void TTreeListCom::nodeRemoving(RowNode &node)
{
    // The rows that give way to a new record still belong to the former one.
    const auto &row = static_cast<const TNodeCom &>(node);
    if (row.GetId() == TNodeCom::NoId || isBusy(DataObject, bfLoading | bfAppending) ||
        deletedNodes_.FindId(row.GetId()))
        return;
    std::shared_ptr<TDeletedNode> record = createDeletedNode();
    record->Id = row.GetId();
    row.FillDeletedNode(*record);
    deletedNodes_ << record;
}

void TTreeListCom::dispose(std::unique_ptr<RowNode> node)
{
    if (isBusy(DataObject, bfEditing))
        replacedByReload_.push_back(std::move(node));
    else if (isBusy(DataObject, bfLoading))
        replacedByReload_.clear();
}

void TTreeListCom::ResetNode(TNodeCom &node)
{
    node.SetModified(false);
    node.IsNew = false;
}

void TTreeListCom::ClearModified()
{
    if (!isBusy(DataObject, bfEditing))
        replacedByReload_.clear();
    for (TNodeCom *node : nodes<TNodeCom>())
        node->StoredPosition.reset();
    markLoaded();
}

void TTreeListCom::markLoaded()
{
    deletedNodes_.clear();
    for (TNodeCom *node : nodes<TNodeCom>()) {
        node->StoredPosition = node->StoredPosition.value_or(node->Index());
        ResetNode(*node);
    }
}

std::function<void()> TTreeListCom::rememberMarks()
{
    struct Marks {
        int id;
        bool modified;
        bool isNew;
        std::optional<int> storedPosition;
    };
    QHash<int, Marks> marks;
    for (const TNodeCom *node : nodes<TNodeCom>())
        marks.insert(node->number(), {node->GetId(), node->modified_, node->IsNew, node->StoredPosition});

    return [list = QPointer(this), marks, deleted = deletedNodes_] {
        if (!list)
            return;
        for (TNodeCom *node : list->nodes<TNodeCom>()) {
            const auto before = marks.constFind(node->number());
            if (before == marks.constEnd())
                continue;
            if (node->GetId() != before->id)
                node->SetId(before->id);
            node->modified_ = node->modified_ || before->modified;
            node->IsNew = before->isNew;
            node->StoredPosition = before->storedPosition;
        }
        // A row removed since then may bear an id that was taken back, and is now somebody else's.
        const TDeletedNodes later = std::exchange(list->deletedNodes_, deleted);
        for (const auto &record : later) {
            if (std::ranges::any_of(marks, [&](const Marks &row) { return row.id == record->Id; }))
                list->deletedNodes_ << record;
        }
    };
}

bool TTreeListCom::passesEditGate(bool failIfReloaded)
{
    if (!CheckEditing || !DataObject)
        return true;
    const TNodeCom *focused = FocusedNode() && !FocusedNode()->Parent() ? FocusedNode() : nullptr;
    const int index = focused ? focused->Index() : -1;
    const bool granted = DataObject->EnsureEditing(failIfReloaded);
    const bool reloaded = focused && focused->Index() < 0;
    return (!reloaded || followReload(focused->GetId(), index)) && granted;
}

/// A colleague may have put his own row where the user stood. The focus goes with the user's, or from a free
/// row to the next that is still free; false when there is none.
bool TTreeListCom::followReload(int id, int index)
{
    TNodeCom *row = Item(id == TNodeCom::NoId ? index : 0);
    while (row && row->GetId() != id)
        row = Item(row->Index() + 1);
    if (row)
        SetFocusedNode(row);
    return row != nullptr;
}

void TTreeListCom::SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell)
{
    if (!DataObject)
        return storeCell(node, column, cell);

    modifiedByEdit_ = false;
    const QVariant value = asMoney(column) && isZero(cell) ? QVariant() : cell;
    const bool watched = CheckEditing && !DataObject->isBusy(bfLoading) && DataObject->State() != osNone;
    if (watched && !sameValue(value, node.cell(&column))) {
        if (!passesEditGate())
            return cancelEditor();
        if (!assigning_) {
            static_cast<TNodeCom &>(node).SetModified(true);
            modifiedByEdit_ = true;
        }
    }
    storeCell(node, column, value);
}

bool TTreeListCom::CanShowEditor(RowNode &node, TreeColumn &column)
{
    return RowList::CanShowEditor(node, column) && passesEditGate() && node.Index() >= 0;
}

bool TTreeListCom::acceptsTyping()
{
    // A reload doesn't swallow the key: those that follow would arrive alone, and 12 would become 2.
    return ReadOnly || passesEditGate(false);
}

bool TTreeListCom::DoEditing(RowNode &node, TreeColumn &column)
{
    if (auto *money = dynamic_cast<TECurrencyColumn *>(&column)) {
        const TSpecialsFormat &formats = static_cast<TNodeCom &>(node).SpecialFormats();
        money->DecimalPlaces = formats.FindColumn(money).value_or(money->Decimals());
    }
    return true;
}

void TTreeListCom::DoCustomDrawCell(const RowNode &node, const TreeColumn &column, bool, CellLook &look) const
{
    if (asMoney(column))
        look.text = FormatCurrencyCell(static_cast<const TNodeCom &>(node), column);
}

bool TTreeListCom::CanSelectNode(const RowNode &) const
{
    return !DragOptions.testFlag(dragSingleRow) || !Options().multiSelect || selectedNodes().isEmpty();
}

void TTreeListCom::copyRow(TNodeCom &source, RowNode *parent, bool keepLink)
{
    TNodeCom &copy = *Add(parent);
    for (const TreeColumn *from : source.list().columns()) {
        const TreeColumn *to = source.isEmptyCell(from) ? nullptr : ColumnByName(from->Name());
        if (to)
            storeCell(copy, *to, to->toCell(source.cell(from)).value_or(QVariant()));
    }
    copy.specialFormats_ = source.specialFormats_;
    if (keepLink)
        copy.SetSourceNode(&source);
    AssignNodeData(source, copy);
    for (int index = 0; index < source.Count(); ++index)
        copyRow(static_cast<TNodeCom &>(*source.RowNode::Item(index)), &copy, keepLink);
}

void TTreeListCom::AssignTreeList(const TTreeListCom *source)
{
    if (!source || source == this)
        return;
    BeforeAssignTreeList(*source);
    const QScopedValueRollback assigning(assigning_, true);
    updating([&] {
        Clear();
        for (TNodeCom *node : source->nodes<TNodeCom>())
            copyRow(*node, nullptr, false);
    });
}

std::unique_ptr<TTreeListCom> TTreeListCom::CopySelectionTo(bool keepLinks) const
{
    std::unique_ptr<TTreeListCom> target(
        static_cast<TTreeListCom *>(classOf(*this).create(nullptr).release()));
    for (const TreeColumn *column : columns()) {
        if (!target->ColumnByName(column->Name()))
            target->addColumnLike(*column);
    }
    target->updating([&] {
        target->Clear();
        const RowNode *lastCopied = nullptr;
        for (RowNode *node : selectedNodes()) {
            if (node->HasAsParent(lastCopied))
                continue;
            target->copyRow(static_cast<TNodeCom &>(*node), nullptr, keepLinks);
            lastCopied = node;
        }
    });
    return target;
}

QString FormatCurrencyCell(const TNodeCom &node, const TreeColumn &column)
{
    const TECurrencyColumn *money = asMoney(column);
    if (!money)
        return {};
    const QString own = node.SpecialFormats().GetFormat(money);
    return FormatColumnValue(column, node.cell(money), own.isEmpty() ? money->DisplayFormat() : own);
}

QString FormatColumnValue(const TreeColumn &column, const QVariant &cell, const QString &format)
{
    const TECurrencyColumn *money = asMoney(column);
    if (!money)
        return column.text(cell);
    return isZero(cell) ? QString() : money->formatted(cell, format);
}
