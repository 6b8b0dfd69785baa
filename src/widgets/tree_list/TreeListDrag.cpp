#include "business/objects/DetailRows.h"
#include "widgets/tree_list/TreeListView.h"

namespace {

/// Rows of another list can only be copied.
Qt::KeyboardModifiers effective(Qt::KeyboardModifiers modifiers, bool sameList)
{
    return sameList ? modifiers : modifiers | Qt::ControlModifier;
}

DragCursor cursorFor(TDragOptions options, Qt::KeyboardModifiers modifiers)
{
    const bool copies = modifiers.testFlag(Qt::ControlModifier) && options.testFlag(dragCopyWithCtrl);
    if (modifiers.testFlag(Qt::ShiftModifier) && options.testFlag(dragIntoWithShift))
        return copies ? DragCursor::DragAddIn : DragCursor::DragIn;
    return copies ? DragCursor::DragAdd : DragCursor::Drag;
}

} // namespace

bool TreeListView::beginDrag()
{
    commitEditor();
    if (!list_->FocusedNode())
        return false;
    // A press with Ctrl has taken its row out of the selection, but was the start of a copy.
    list_->FocusedNode()->SetSelected(true);
    if (const auto *details = dynamic_cast<TTreeListCom *>(list_))
        draggedCopy_ = details->CopySelectionTo(true);
    return true;
}

void TreeListView::endDrag()
{
    if (std::exchange(draggedCopy_, nullptr))
        list_->ClearSelection();
}

std::optional<DragCursor> TreeListView::dragOver(CellView &source, int line, Qt::KeyboardModifiers modifiers)
{
    auto *target = dynamic_cast<TTreeListCom *>(list_);
    if (!target)
        return OnDragOver && OnDragOver(source, nodeAt(line)) ? std::optional(DragCursor::Drag)
                                                              : std::nullopt;

    const auto *view = dynamic_cast<TreeListView *>(&source);
    auto *origin = view && view->draggedCopy_ ? dynamic_cast<TTreeListCom *>(view->list_) : nullptr;
    auto *node = static_cast<TNodeCom *>(nodeAt(line));
    if (!origin || !node)
        return std::nullopt;
    if (origin != target &&
        (!target->DragOptions.testFlag(dragFromOtherLists) || typeid(*origin) != typeid(*target)))
        return std::nullopt;
    if (target->OnDragOverNodes && !target->OnDragOverNodes(*origin, *node, *view->draggedCopy_))
        return std::nullopt;
    return cursorFor(origin->DragOptions, effective(modifiers, origin == target));
}

bool TreeListView::dropsAboveLine() const
{
    return dynamic_cast<const TTreeListCom *>(list_);
}

void TreeListView::drop(CellView &source, int line, Qt::KeyboardModifiers modifiers)
{
    commitEditor();
    const auto *target = dynamic_cast<TTreeListCom *>(list_);
    if (!target) {
        if (OnDragDrop)
            OnDragDrop(source, nodeAt(line));
        return;
    }
    // Only a view with a dragged copy has been accepted.
    const auto &view = static_cast<TreeListView &>(source);
    if (auto *node = static_cast<TNodeCom *>(nodeAt(line)); node && target->OnDropNodes)
        target->OnDropNodes(*view.draggedCopy_, *node, effective(modifiers, &view == this));
}
