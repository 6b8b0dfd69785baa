#pragma once

class RowNode;
class TreeColumn;

/// The widget that shows a `RowList`, as the list knows it.
///
/// Rows that come, go or move are announced before and after, also during an update, so that a Qt model can
/// follow them one by one and the user keeps his place. Changes of cells, focus and selection wait for the
/// end of the update. A null parent stands for the top level.
class RowListView {
public:
    virtual void rowInserting(RowNode * /*parent*/, int /*index*/) {}
    virtual void rowInserted() {}
    virtual void rowsRemoving(RowNode * /*parent*/, int /*first*/, int /*last*/) {}
    virtual void rowsRemoved() {}
    /// The same rows in another order, possibly under other parents.
    virtual void rowsReordering() {}
    virtual void rowsReordered() {}
    /// Cells or pictures of one row; of any row when null.
    virtual void rowChanged(RowNode *) {}
    virtual void expansionChanged(RowNode &) {}

    /// A column comes, goes or moves.
    virtual void columnsChanging() {}
    virtual void columnsChanged() {}
    /// Its caption, width, visibility, format or buttons.
    virtual void columnChanged(const TreeColumn &) {}
    virtual void optionsChanged() {}

    /// The focused row or column.
    virtual void focusChanged() {}
    virtual void selectionChanged() {}
    virtual void scrollTo(RowNode &) {}

    virtual bool isEditing() const { return false; }
    /// Both close the editor of a cell; the first drops what was typed, the second hands it to the list.
    virtual void cancelEditor() {}
    virtual void commitEditor() {}

    /// The list is ending, and must not be touched afterwards.
    virtual void listClosing() = 0;

protected:
    virtual ~RowListView() = default;
};
