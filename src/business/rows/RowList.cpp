#include "business/rows/RowList.h"

#include "platform/values/Collation.h"

RowList::RowList(QObject *owner) : QObject(owner) {}

RowList::~RowList() = default;

void RowList::closing()
{
    if (RowListView *view = std::exchange(view_, nullptr))
        view->listClosing();
    Creatable::closing();
}

void RowList::SetOptions(const RowListOptions &options)
{
    options_ = options;
    tell(&RowListView::optionsChanged);
}

TreeColumn *RowList::ColumnByName(const QString &name) const
{
    const auto found = std::ranges::find_if(
        order_, [&](const TreeColumn *column) { return sameText(column->Name(), name); });
    return found == order_.end() ? nullptr : *found;
}

TreeColumn *RowList::AddColumn(const QString &name, ColumnClass type)
{
    auto column = type.make();
    column->class_ = type;
    column->name_ = name;
    return adopt(std::move(column));
}

TreeColumn *RowList::addColumnLike(const TreeColumn &model)
{
    return adopt(model.class_.copy(model));
}

TreeColumn *RowList::adopt(std::unique_ptr<TreeColumn> column)
{
    column->list_ = this;
    column->slot_ = nextSlot_++;
    tell(&RowListView::columnsChanging);
    order_ << column.get();
    columns_.push_back(std::move(column));
    tell(&RowListView::columnsChanged);
    return order_.last();
}

void RowList::DeleteColumn(TreeColumn *column)
{
    if (!column)
        return;
    tell(&RowListView::columnsChanging);
    if (focusedColumn_ == column)
        focusedColumn_ = nullptr;
    order_.removeOne(column);
    std::erase_if(columns_, [&](const auto &owned) { return owned.get() == column; });
    tell(&RowListView::columnsChanged);
}

void RowList::ClearColumns()
{
    while (!order_.isEmpty())
        DeleteColumn(order_.last());
}

void RowList::moveColumn(TreeColumn &column, int index)
{
    const int from = column.Index();
    const int to = std::clamp(index, 0, int(order_.size()) - 1);
    if (from == to)
        return;
    tell(&RowListView::columnsChanging);
    order_.move(from, to);
    tell(&RowListView::columnsChanged);
}

RowNode *RowList::GetLastNode() const
{
    return Count() > 0 ? Item(Count() - 1)->lastDescendant() : nullptr;
}

std::unique_ptr<RowNode> RowList::CreateNode()
{
    return std::make_unique<RowNode>(*this);
}

RowNode *RowList::Add(RowNode *parent)
{
    RowNode &holder = parent ? *parent : root_;
    return insertAt(holder, holder.Count());
}

RowNode *RowList::Insert(RowNode *before)
{
    CHECK_INVARIANT(!before || before->index_ >= 0);
    return before ? insertAt(*before->parent_, before->index_) : Add();
}

RowNode *RowList::insertAt(RowNode &parent, int index)
{
    CHECK_INVARIANT(&parent.list_ == this);
    auto node = CreateNode();
    node->parent_ = &parent;
    tell(&RowListView::rowInserting, node->Parent(), index);
    RowNode *inserted = parent.children_.insert(parent.children_.begin() + index, std::move(node))->get();
    renumber(parent, index);
    tell(&RowListView::rowInserted);
    return inserted;
}

void RowList::renumber(RowNode &parent, int from)
{
    for (int index = from; index < parent.Count(); ++index)
        parent.Item(index)->index_ = index;
}

void RowList::Delete(RowNode *node)
{
    if (node && node->index_ >= 0)
        remove(*node->parent_, node->index_, node->index_);
}

void RowList::DeleteChildren(RowNode &parent)
{
    remove(parent, 0, parent.Count() - 1);
}

void RowList::Clear()
{
    if (isUpdating() && focused_) {
        const RowNode *top = focused_;
        while (top->Parent())
            top = top->Parent();
        placeBeforeClear_ = top->index_;
    }
    DeleteChildren(root_);
}

void RowList::remove(RowNode &parent, int first, int last)
{
    CHECK_INVARIANT(&parent.list_ == this);
    if (first > last)
        return;
    RowNode *shownParent = &parent == &root_ ? nullptr : &parent;
    const bool hadFocus = focused_;

    // The widget moves its own focus while rows go; the update keeps that from being announced too early.
    updating([&] {
        for (int index = first; index <= last; ++index)
            forget(*parent.Item(index));
        const bool lostFocus = hadFocus && !focused_;
        if (lostFocus)
            cancelEditor();

        tell(&RowListView::rowsRemoving, shownParent, first, last);
        const auto begin = parent.children_.begin() + first, end = parent.children_.begin() + last + 1;
        std::vector removed(std::make_move_iterator(begin), std::make_move_iterator(end));
        parent.children_.erase(begin, end);
        renumber(parent, first);
        tell(&RowListView::rowsRemoved);

        if (lostFocus) {
            RowNode *neighbour = parent.Item(std::min(first, parent.Count() - 1));
            focused_ = neighbour ? neighbour : shownParent;
        }
        for (auto &node : removed) {
            node->parent_ = nullptr;
            node->index_ = -1;
            dispose(std::move(node));
        }
    });
}

void RowList::forget(RowNode &node)
{
    nodeRemoving(node);
    if (focused_ == &node) {
        focused_ = nullptr;
        pending_.focus = true;
    }
    if (announcedFocus_ == &node)
        announcedFocus_ = nullptr;
    pending_.selection = pending_.selection || node.selected_;
    for (const auto &child : node.children_)
        forget(*child);
}

void RowList::Move(RowNode &node, RowNode *before, RowNode *parent)
{
    if (before == &node)
        return;
    RowNode *target = before ? before->parent_ : parent ? parent : &root_;
    CHECK_INVARIANT(node.parent_ && target && &node.list_ == this && &target->list_ == this);
    CHECK_INVARIANT(target != &node && !target->HasAsParent(&node));

    tell(&RowListView::rowsReordering);
    RowNode &source = *node.parent_;
    auto moved = std::move(source.children_[size_t(node.index_)]);
    source.children_.erase(source.children_.begin() + node.index_);
    renumber(source, node.index_);

    const int index = before ? before->index_ : target->Count();
    node.parent_ = target;
    target->children_.insert(target->children_.begin() + index, std::move(moved));
    renumber(*target, index);
    tell(&RowListView::rowsReordered);
}

int RowList::CompareRows(const RowNode &a, const RowNode &b) const
{
    for (const TreeColumn *column : order_) {
        if (column->Sorted == ColumnSort::None)
            continue;
        const int order = compareValues(a.GetValue(column), b.GetValue(column));
        return column->Sorted == ColumnSort::Ascending ? order : -order;
    }
    return 0;
}

void RowList::Sort()
{
    if (isSorted(root_))
        return;
    tell(&RowListView::rowsReordering);
    sortChildren(root_);
    tell(&RowListView::rowsReordered);
}

bool RowList::isSorted(const RowNode &parent) const
{
    return std::ranges::all_of(parent.children_, [this](const auto &node) {
        const RowNode *previous = node->GetPrevSibling();
        return (!previous || CompareRows(*previous, *node) <= 0) && isSorted(*node);
    });
}

void RowList::sortChildren(RowNode &parent)
{
    std::stable_sort(parent.children_.begin(), parent.children_.end(),
                     [this](const auto &a, const auto &b) { return CompareRows(*a, *b) < 0; });
    renumber(parent, 0);
    for (const auto &child : parent.children_)
        sortChildren(*child);
}

void RowList::SetFocusedNode(RowNode *node)
{
    if (node == focused_ || (node && node->index_ < 0))
        return;
    focused_ = node;
    pending_.focus = true;
    announce();
}

void RowList::SetFocusedColumn(TreeColumn *column)
{
    if (std::exchange(focusedColumn_, column) == column)
        return;
    pending_.focus = true;
    announce();
}

QList<RowNode *> RowList::selectedNodes() const
{
    QList<RowNode *> selected;
    for (RowNode *node = Item(0); node; node = node->GetNext()) {
        if (node->Selected())
            selected << node;
    }
    return selected;
}

void RowList::select(RowNode &node, bool selected)
{
    if (node.selected_ == selected || (selected && !CanSelectNode(node)))
        return;
    if (selected && !options_.multiSelect)
        return SetFocusedNode(&node);
    node.selected_ = selected;
    pending_.selection = true;
    announce();
}

void RowList::ClearSelection()
{
    for (RowNode *node = Item(0); node; node = node->GetNext())
        pending_.selection |= std::exchange(node->selected_, false);
    announce();
}

void RowList::expand(RowNode &node, bool expanded)
{
    if (node.expanded_ == expanded || !DoCanExpandCollapse(node, expanded))
        return;
    node.expanded_ = expanded;
    tell(&RowListView::expansionChanged, node);
    DoExpandCollapse(node);
}

void RowList::MakeVisible(RowNode &node)
{
    for (RowNode *parent = node.Parent(); parent; parent = parent->Parent())
        expand(*parent, true);
    tell(&RowListView::scrollTo, node);
}

void RowList::DoChangeNode(RowNode *oldNode, RowNode *newNode)
{
    if (OnChangeNode)
        OnChangeNode(*this, oldNode, newNode);
}

void RowList::FireChangeNode()
{
    commitEditor();
    DoChangeNode(focused_, focused_);
}

void RowList::EndUpdate()
{
    CHECK_INVARIANT(updateCount_ > 0);
    if (--updateCount_ > 0)
        return;
    if (options_.autoSort)
        Sort();
    if (const int place = std::exchange(placeBeforeClear_, -1); place >= 0 && !focused_)
        focused_ = Item(std::min(place, Count() - 1));
    announce();
}

void RowList::updating(const std::function<void()> &work)
{
    BeginUpdate();
    try {
        work();
    } catch (...) {
        EndUpdate();
        throw;
    }
    EndUpdate();
}

void RowList::announce()
{
    if (isUpdating())
        return;
    const Pending pending = std::exchange(pending_, {});
    if (pending.cells)
        tell(&RowListView::rowChanged, nullptr);
    if (pending.focus)
        tell(&RowListView::focusChanged);
    if (pending.selection)
        tell(&RowListView::selectionChanged);
    if (focused_ != announcedFocus_)
        DoChangeNode(std::exchange(announcedFocus_, focused_), focused_);
}

void RowList::nodeChanged(RowNode &node)
{
    if (isUpdating())
        pending_.cells = true;
    else if (node.index_ >= 0)
        tell(&RowListView::rowChanged, &node);
}

void RowList::cancelEditor()
{
    tell(&RowListView::cancelEditor);
}

void RowList::commitEditor()
{
    tell(&RowListView::commitEditor);
}

void RowList::SetNodeText(RowNode &node, const TreeColumn &column, const QVariant &cell)
{
    storeCell(node, column, cell);
}

void RowList::storeCell(RowNode &node, const TreeColumn &column, const QVariant &cell)
{
    CHECK_INVARIANT(&node.list_ == this && column.list_ == this);
    // `cell` may be another cell of this row, which growing would move.
    QVariant value = cell;
    if (node.cells_.size() <= column.slot_)
        node.cells_.resize(nextSlot_);
    node.cells_[column.slot_] = std::move(value);
    nodeChanged(node);
}

bool RowList::CanShowEditor(RowNode &node, TreeColumn &column)
{
    return options_.editing && !column.DisableEditor && DoEditing(node, column);
}

void RowList::AfterEdit(RowNode &, TreeColumn &)
{
    if (options_.autoSort)
        Sort();
}

CellLook RowList::look(const RowNode &node, const TreeColumn &column, bool selected) const
{
    CellLook look{.text = column.displayText(node.cell(&column)),
                  .alignment = column.Alignment,
                  .background = column.Color};
    DoCustomDrawCell(node, column, selected, look);
    return look;
}
