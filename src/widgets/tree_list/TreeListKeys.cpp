#include "business/objects/DetailRows.h"
#include "platform/Error.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/tree_list/RowSearch.h"
#include "widgets/tree_list/TreeListView.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QTextEdit>

namespace {

Qt::KeyboardModifiers modifiersOf(const QKeyEvent &event)
{
    return event.modifiers() & ~Qt::KeypadModifier;
}

bool isButtonKey(const QKeyEvent &event)
{
    const auto modifiers = modifiersOf(event);
    return (event.key() == Qt::Key_F4 && !(modifiers & ~Qt::ShiftModifier)) ||
           (event.key() == Qt::Key_Down && modifiers == Qt::AltModifier);
}

/// Whether Left or Right has nothing to do in `editor`. With all of a line selected the user hasn't begun to
/// edit it, and means the next cell.
bool isAtEdge(QWidget &editor, bool right)
{
    const auto atEdge = [&](const QTextCursor &cursor) {
        return !cursor.hasSelection() && (right ? cursor.atEnd() : cursor.atStart());
    };
    if (const auto *memo = qobject_cast<QPlainTextEdit *>(&editor))
        return atEdge(memo->textCursor());
    if (const auto *rich = qobject_cast<QTextEdit *>(&editor))
        return atEdge(rich->textCursor());
    const auto *line = qobject_cast<QLineEdit *>(&editor);
    if (!line && !(line = editor.findChild<QLineEdit *>()))
        return true;
    const auto length = line->text().size();
    return line->hasSelectedText() ? line->selectionLength() == length
                                   : line->cursorPosition() == (right ? length : 0);
}

/// Whether the key moves to another cell rather than within `editor`.
bool leavesEditor(QWidget &editor, const QKeyEvent &event)
{
    if (modifiersOf(event))
        return false;
    switch (event.key()) {
    case Qt::Key_Up: return IsOnFirstLine(editor);
    case Qt::Key_Down: return IsOnLastLine(editor);
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: return true;
    case Qt::Key_Left: return isAtEdge(editor, false);
    case Qt::Key_Right: return isAtEdge(editor, true);
    default: return false;
    }
}

} // namespace

// Moving

void TreeListView::goTo(int line, int column, Qt::KeyboardModifiers modifiers)
{
    RowNode *node = nodeAt(line);
    if (!node)
        return;
    const QScopedValueRollback moving(moving_, true);
    list_->updating([&] {
        list_->SetFocusedNode(node);
        list_->SetFocusedColumn(shown_.value(column, list_->FocusedColumn()));
        if (!list_->Options().multiSelect || modifiers == Qt::ControlModifier)
            return;
        if (!modifiers.testFlag(Qt::ShiftModifier) || !nodeAt(anchorLine_))
            anchorLine_ = line;
        list_->ClearSelection();
        node->SetSelected(true);
        for (int each = std::min(anchorLine_, line); each <= std::max(anchorLine_, line); ++each)
            nodeAt(each)->SetSelected(true);
    });
    revealFocus_ = false;
    reveal(currentLine(), hasCellFocus() ? currentColumn() : -1);
}

bool TreeListView::step(int direction)
{
    int line = currentLine(), column = currentColumn();
    if (hasCellFocus() && column + direction >= 0 && column + direction < shown_.size()) {
        column += direction;
    } else {
        line += direction;
        if (hasCellFocus())
            column = direction > 0 ? 0 : int(shown_.size()) - 1;
    }
    if (!nodeAt(line))
        return false;
    goTo(line, column);
    return true;
}

void TreeListView::stepAndEdit(int direction)
{
    // Cells that can't be edited are passed over, but never more than a row of them.
    for (qsizetype tries = std::max<qsizetype>(1, shown_.size()); tries > 0 && hasKeyboard(); --tries) {
        if (!step(direction))
            return leave(direction > 0);
        if (isOnCheck() ? mayEditFocusedCell() : ShowEditor())
            return;
    }
}

void TreeListView::leave(bool forward, void (*goOn)(QWidget &, bool))
{
    list_->ClearSelection();
    goOn(*this, forward);
}

// Keys without an editor

bool TreeListView::event(QEvent *event)
{
    if (event->type() == QEvent::ShortcutOverride && list_->Options().editing) {
        const auto &key = static_cast<QKeyEvent &>(*event);
        if (IsPlainEnter(key) || isButtonKey(key) || key.keyCombination() == QKeyCombination(Qt::Key_F2)) {
            event->accept();
            return true;
        }
    }
    // A click on a scroll bar hands the focus to the view, although the typing isn't over.
    if (event->type() == QEvent::FocusIn && isEditing())
        editor_.widget->setFocus();
    return CellView::event(event);
}

void TreeListView::keyPressEvent(QKeyEvent *event)
{
    if (withdrawn_) {
        // Somebody types on before the text is back in its editor.
        resumeTyping();
        if (isEditing()) {
            QApplication::sendEvent(editor_.widget, event);
            return;
        }
    }
    const bool finds = event->key() == Qt::Key_F && modifiersOf(*event) == Qt::ControlModifier;
    const bool findsNext = event->key() == Qt::Key_F3 && !modifiersOf(*event);
    if ((finds || findsNext) && rowSearch().find && dynamic_cast<TTreeListCom *>(list_)) {
        guarded([&] { (finds ? rowSearch().find : rowSearch().findNext)(*this); });
        return;
    }
    // What the editor had no use for is for the window.
    if (isEditing())
        event->ignore();
    else
        CellView::keyPressEvent(event);
}

void TreeListView::inputMethodEvent(QInputMethodEvent *event)
{
    guarded([&] {
        if (!isEditing() && !event->commitString().isEmpty() && list_->Options().editing &&
            list_->acceptsTyping() && ShowEditor())
            QApplication::sendEvent(editor_.widget, event);
    });
}

bool TreeListView::keyPressed(QKeyEvent &event)
{
    if (IsPlainEnter(event)) {
        enterKey();
        return true;
    }
    return (!modifiersOf(event) && expansionKey(event.key())) || navigationKey(event) || editingKey(event);
}

bool TreeListView::expansionKey(int key)
{
    RowNode *node = list_->FocusedNode();
    if (!node || (hasCellFocus() && currentColumn() > 0))
        return false;
    const bool signs = !list_->Options().editing;
    const bool opens = key == Qt::Key_Right || (signs && key == Qt::Key_Plus);
    const bool closes = key == Qt::Key_Left || (signs && key == Qt::Key_Minus);
    if (node->HasChildren() && (node->Expanded() ? closes : opens))
        node->SetExpanded(opens);
    else if (key == Qt::Key_Left && node->Parent())
        goTo(lineOf(node->Parent()), currentColumn());
    else
        return false;
    return true;
}

bool TreeListView::navigationKey(const QKeyEvent &event)
{
    const auto modifiers = modifiersOf(event);
    const int key = event.key(), line = currentLine(), last = lineCount() - 1;
    const bool multiSelect = list_->Options().multiSelect && line >= 0;
    if (modifiers.testFlag(Qt::AltModifier))
        return false;

    if (!modifiers && ((key == Qt::Key_Down && line == last) || (key == Qt::Key_Up && line <= 0))) {
        leave(key == Qt::Key_Down, followArrow);
    } else if (key == Qt::Key_Left || key == Qt::Key_Right) {
        if (!step(key == Qt::Key_Right ? 1 : -1))
            leave(key == Qt::Key_Right, followArrow);
    } else if (key == Qt::Key_Home || key == Qt::Key_End) {
        if (hasCellFocus() && shown_.size() > 1 && !modifiers)
            goTo(line, key == Qt::Key_Home ? 0 : int(shown_.size()) - 1);
        else
            goTo(key == Qt::Key_Home ? 0 : last, currentColumn(), modifiers & Qt::ShiftModifier);
    } else if (const auto target = lineAfterKey(key, line)) {
        goTo(*target, currentColumn(), modifiers);
    } else if (multiSelect && event.matches(QKeySequence::SelectAll)) {
        list_->updating([this] {
            for (RowNode *node : lines())
                node->SetSelected(true);
        });
    } else if (multiSelect && key == Qt::Key_Space && modifiers == Qt::ControlModifier) {
        nodeAt(line)->SetSelected(!nodeAt(line)->Selected());
    } else {
        return false;
    }
    return true;
}

void TreeListView::enterKey()
{
    const bool editing = list_->Options().editing && list_->FocusedNode();
    if (editing && !list_->acceptsTyping())
        return;
    const bool onLastCell = currentLine() == lineCount() - 1 && currentColumn() >= shown_.size() - 1;
    if (editing && (cellIsDone_ || (isOnCheck() && mayEditFocusedCell())))
        return stepAndEdit(1);
    const bool opens = editing && !(onLastCell && shown_.size() > 1) && ShowEditor();
    if (!opens && !step(1))
        leave(true);
}

bool TreeListView::editingKey(QKeyEvent &event)
{
    if (!list_->Options().editing || !list_->FocusedNode() || shown_.isEmpty())
        return false;
    const auto *buttons = dynamic_cast<TEdxTreeListButtonColumn *>(shown_[currentColumn()]);
    const bool plain = !modifiersOf(event);
    const bool erases = plain && (event.key() == Qt::Key_Delete || event.key() == Qt::Key_Backspace);
    const bool types = erases || typesText(event) || event.matches(QKeySequence::Paste);
    const bool opens = (plain && event.key() == Qt::Key_F2) || isButtonKey(event) ||
                       (buttons && buttons->ClickKey == QKeySequence(event.keyCombination()));
    if (!types && !opens)
        return false;
    if (types && !list_->acceptsTyping())
        return true;

    if (isOnCheck()) {
        if (event.key() == Qt::Key_Space)
            toggleCheck();
    } else if (ShowEditor() && isEditing()) {
        // Through the filter, the owner would see the key a second time.
        QWidget *const editor = editor_.widget;
        const QScopedValueRollback handler(OnKeyDown, {});
        QKeyEvent copy(event.type(), event.key(), event.modifiers(), event.text());
        QApplication::sendEvent(editor, &copy);
    }
    return true;
}

// Keys in an editor

bool TreeListView::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != editor_.widget)
        return CellView::eventFilter(watched, event);
    if (event->type() == QEvent::KeyPress) {
        bool used = true;
        guarded([&] { used = editorKey(static_cast<QKeyEvent &>(*event)); });
        if (used)
            event->accept();
        return used;
    }
    if (event->type() != QEvent::ShortcutOverride)
        return false;

    // Some keys are the editor's whatever the window does with them; those for whole rows are the window's.
    const auto &key = static_cast<QKeyEvent &>(*event);
    const bool ours =
        IsPlainEnter(key) || isButtonKey(key) || key.key() == Qt::Key_Escape || key.key() == Qt::Key_F2;
    const bool forRows = modifiersOf(key) == Qt::ControlModifier &&
                         (key.key() == Qt::Key_Insert || key.key() == Qt::Key_Delete);
    if (ours || forRows)
        event->setAccepted(ours);
    return ours || forRows;
}

bool TreeListView::editorKey(QKeyEvent &event)
{
    const bool tab = (event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab) &&
                     !(modifiersOf(event) & ~Qt::ShiftModifier);
    if (event.key() == Qt::Key_Escape) {
        if (mayDropText())
            cancelEditor();
    } else if (tab || IsPlainEnter(event)) {
        commitEditor();
        if (!OnKeyDown || !OnKeyDown(event))
            stepAndEdit(event.key() == Qt::Key_Backtab || modifiersOf(event) ? -1 : 1);
    } else if (leavesEditor(*editor_.widget, event)) {
        commitEditor();
        CellView::keyPressEvent(&event);
    } else {
        const auto ownKey = editor_.key;
        return (OnKeyDown && OnKeyDown(event)) || (isEditing() && ownKey && ownKey(event));
    }
    return true;
}

// The mouse

bool TreeListView::pressed(const Hit &hit, const QMouseEvent &event)
{
    commitEditor();
    RowNode *node = nodeAt(hit.line);
    if (!node)
        return false;

    if (hit.column == 0 && event.button() == Qt::LeftButton) {
        const CellFace face = faceOf(*node, 0);
        const int steps = (int(event.position().x()) - cellRect(hit.line, 0).left()) / PictureRoom + 1;
        if (face.expanded && steps == face.indent) {
            node->SetExpanded(!node->Expanded());
            return false;
        }
    }
    if (event.modifiers() == Qt::ControlModifier && list_->Options().multiSelect) {
        anchorLine_ = hit.line;
        node->SetSelected(!node->Selected());
    }
    // A press within the selection may be the start of its drag, or ask for its menu.
    const bool keepsSelection =
        !event.modifiers() && node->Selected() && (Draggable || event.button() != Qt::LeftButton);
    goTo(hit.line, hit.column, keepsSelection ? Qt::ControlModifier : event.modifiers());
    return true;
}

void TreeListView::clicked(const Hit &hit, Qt::KeyboardModifiers modifiers)
{
    if (modifiers || hit.line != currentLine())
        return;
    goTo(hit.line, hit.column);
    if (hit.column >= 0 && list_->Options().editing) {
        if (isOnCheck())
            toggleCheck();
        else if (!list_->Options().rowSelect)
            ShowEditor();
    }
    if (const auto handler = OnClick; handler && list_->FocusedNode())
        handler(*list_->FocusedNode(), shown_.value(hit.column));
}

void TreeListView::doubleClicked(const Hit &hit)
{
    RowNode &node = *list_->FocusedNode();
    if (hit.column == currentColumn() && isOnCheck() && list_->Options().editing)
        return toggleCheck();
    if (node.HasChildren())
        node.SetExpanded(!node.Expanded());
    if (const auto handler = OnDblClick; handler && list_->FocusedNode())
        handler(*list_->FocusedNode(), shown_.value(hit.column));
}
