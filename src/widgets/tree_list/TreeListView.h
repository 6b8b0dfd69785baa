#pragma once

#include "widgets/cells/CellView.h"
#include "widgets/editing/EditKeys.h"

class QLabel;
class TTreeListCom;

/// The widget in which one cell is being edited.
struct CellEditor {
    QWidget *widget = nullptr; ///< null where a cell has no editor
    /// The value for the cell; nothing while the user hasn't changed it.
    std::function<std::optional<QVariant>()> result;
    /// Sees the keys that stay in the editor; true when it has dealt with one.
    std::function<bool(const QKeyEvent &)> key = {};
    std::function<void()> shown = {};
    std::function<void()> hidden = {};
};

/// Shows a `RowList` and lets the user edit it. Rows, columns, options, focus and selection are the list's,
/// and are changed there.
///
/// **Keys.** Arrows move from cell to cell and from row to row, and at the first and the last leave the
/// control. A letter replaces the cell's text, Enter edits it all selected, F2 with the caret at its end, F4
/// presses its button; Space turns a check, Delete empties the cell. In an editor, Enter and Tab store the
/// value and edit the next cell that allows it (Shift+Tab the previous); an arrow that can't move the caret
/// stores it and moves on; Esc drops it. Whatever takes the focus away stores it too.
///
/// **An editor** is only ever open on the focused cell. It is closed before its value reaches the list, which
/// may answer with messages, with other rows or by ending.
class TreeListView : public CellView, private RowListView {
public:
    ~TreeListView() override;

    /// The list that was set; otherwise, and once that has ended, one of the view's own.
    RowList &rows() const { return *list_; }
    /// The list stays the caller's.
    void setRows(RowList *list);

    /// The rows that are not hidden in a collapsed one; null and -1 where there is none.
    RowNode *nodeAt(int line) const;
    int lineOf(const RowNode *node) const;
    int lineCount() const override { return int(lines().size()); }

    bool isEditing() const override { return editor_.widget != nullptr; }
    /// For cut, copy and paste; null while there is none.
    QWidget *InplaceEditor() const { return editor_.widget; }
    /// Edits the focused cell, if the list allows it.
    bool ShowEditor();
    void commitEditor() override;
    void cancelEditor() override;
    /// Gives up the editor of a text and says what it held, for the list in which the value will be picked.
    /// Whoever picks one calls `cancelEditor`, and Enter goes on from the cell. Otherwise the text is in its
    /// editor again once the keyboard comes back. Nothing when no text is being edited.
    std::optional<QString> withdrawText();

    /// Shows beside that row what needs no answer, until another row has been left. It takes neither keys nor
    /// clicks, and never covers the focused row.
    void showNotice(const RowNode &row, const QString &text);

    /// The column is null for a click on the indicator.
    std::function<void(RowNode &, TreeColumn *)> OnClick;
    std::function<void(RowNode &, TreeColumn *)> OnDblClick;
    std::function<void(TreeColumn &)> OnColumnClick;
    /// For drags other than those between detail lists, which have their own events. What is dragged is the
    /// selection of `source`; the target is null under the last row. Without `OnDragOver` nothing is
    /// accepted.
    std::function<bool(CellView &source, RowNode *target)> OnDragOver;
    std::function<void(CellView &source, RowNode *target)> OnDragDrop;

protected:
    explicit TreeListView(QWidget *parent);

    /// Never asked for a check cell. The widget needs no parent.
    virtual CellEditor createEditor(const RowNode &node, TreeColumn &column) = 0;
    /// For an editor whose value is complete once it is chosen: stores it, and lets Enter go on from there.
    void acceptChoice();

    int lineHeight(int line) const override;
    int currentLine() const override { return lineOf(list_->FocusedNode()); }
    void paintLine(QPainter &painter, int line, const QRect &rect) override;
    void columnWidthsChanged() override { heights_.clear(); }
    void arranged() override;

    void headerPressed() override { commitEditor(); }
    void columnClicked(int column) override;
    void columnResized(int column, int width) override;
    void columnMoved(int from, int to) override;

    bool keyPressed(QKeyEvent &event) override;
    bool pressed(const Hit &hit, const QMouseEvent &event) override;
    void clicked(const Hit &hit, Qt::KeyboardModifiers modifiers) override;
    void doubleClicked(const Hit &hit) override;
    void swept(int line) override { goTo(line, currentColumn(), Qt::ShiftModifier); }

    bool beginDrag() override;
    void endDrag() override;
    std::optional<DragCursor> dragOver(CellView &source, int line, Qt::KeyboardModifiers modifiers) override;
    bool dropsAboveLine() const override;
    void drop(CellView &source, int line, Qt::KeyboardModifiers modifiers) override;

    bool event(QEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;

private:
    static constexpr int FocusFrame = 2;

    void rowInserted() override { linesChanged(); }
    void rowsRemoving(RowNode *parent, int first, int last) override;
    void rowsRemoved() override { linesChanged(); }
    void rowsReordered() override { linesChanged(); }
    void rowChanged(RowNode *node) override;
    void expansionChanged(RowNode &node) override;
    void columnsChanging() override;
    void columnsChanged() override;
    void columnChanged(const TreeColumn &) override { columnsChanged(); }
    void optionsChanged() override { columnsChanged(); }
    void focusChanged() override;
    void selectionChanged() override { viewport()->update(); }
    void scrollTo(RowNode &node) override;
    void listClosing() override;

    const std::vector<RowNode *> &lines() const;
    void linesChanged();
    int currentColumn() const;
    /// Whether the focus is a cell rather than a whole row.
    bool hasCellFocus() const { return !list_->Options().rowSelect && !shown_.isEmpty(); }
    CellFace faceOf(const RowNode &node, int column) const;
    void selectFocusedRow();
    void keyboardMoved(QWidget *to);

    // TreeListKeys.cpp
    /// Shift extends the selection and Ctrl leaves it as it is.
    void goTo(int line, int column, Qt::KeyboardModifiers modifiers = {});
    /// To the next or previous cell, passing to another row; false at the end of the list.
    bool step(int direction);
    void stepAndEdit(int direction);
    void leave(bool forward, void (*goOn)(QWidget &, bool) = focusNextControl);
    bool expansionKey(int key);
    bool navigationKey(const QKeyEvent &event);
    bool editingKey(QKeyEvent &event);
    void enterKey();
    bool editorKey(QKeyEvent &event);

    // TreeListEditing.cpp
    bool mayEditFocusedCell();
    bool isOnCheck() const;
    void toggleCheck();
    void store(RowNode &node, TreeColumn &column, const QVariant &value);
    void resumeTyping();
    void resumeOnceFocused();
    /// Asks before more than a line of typing is lost.
    bool mayDropText() const;
    void placeEditor();
    void placeNotice();
    void withdrawNotice();

    std::unique_ptr<RowList> ownList_;
    RowList *list_;
    QList<TreeColumn *> shown_;
    mutable std::vector<RowNode *> lines_;
    mutable bool linesAreStale_ = true;
    mutable QHash<const RowNode *, int> heights_;

    CellEditor editor_;
    RowNode *editedNode_ = nullptr;
    TreeColumn *editedColumn_ = nullptr;
    QVariant editedCell_;     ///< as the editor found it
    bool cellIsDone_ = false; ///< a choice has just been stored in the focused cell
    struct WithdrawnText {
        int row; ///< the number of its `RowNode`
        QString column;
        QString text;
        bool typed;
    };
    std::optional<WithdrawnText> withdrawn_;

    QLabel *notice_ = nullptr;
    const RowNode *noticeRow_ = nullptr;   ///< null while there is no notice
    const RowNode *formerFocus_ = nullptr; ///< only compared

    int anchorLine_ = -1;
    bool moving_ = false; ///< the user is moving the focus, and says what is selected
    bool revealFocus_ = false;
    bool holdsKeyboard_ = false;
    std::unique_ptr<TTreeListCom> draggedCopy_;
};
