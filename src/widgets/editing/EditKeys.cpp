#include "widgets/editing/EditKeys.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QTextEdit>

namespace {

constexpr char InCellProperty[] = "inCell";

bool followingArrow = false;

bool isPlain(const QKeyEvent &event)
{
    return !(event.modifiers() & ~Qt::KeypadModifier);
}

/// Null for a widget with one line.
QTextCursor cursorOf(const QWidget &control)
{
    if (const auto *memo = qobject_cast<const QPlainTextEdit *>(&control))
        return memo->textCursor();
    const auto *rich = qobject_cast<const QTextEdit *>(&control);
    return rich ? rich->textCursor() : QTextCursor();
}

bool canMove(const QWidget &control, QTextCursor::MoveOperation direction)
{
    QTextCursor cursor = cursorOf(control);
    cursor.clearSelection();
    return cursor.movePosition(direction);
}

template <class Memo>
void toggleSelection(Memo &memo)
{
    const QTextCursor cursor = memo.textCursor();
    if (cursor.selectionStart() == 0 && cursor.selectionEnd() == memo.document()->characterCount() - 1)
        memo.moveCursor(QTextCursor::End);
    else
        memo.selectAll();
}

bool leave(QWidget &control, QKeyEvent &event, bool forward)
{
    event.setAccepted(!isInCell(control));
    if (event.isAccepted())
        (IsPlainEnter(event) ? focusNextControl : followArrow)(control, forward);
    return true;
}

struct FocusMover : QWidget {
    using QWidget::focusNextPrevChild;
};

} // namespace

bool IsPlainEnter(const QKeyEvent &event)
{
    return isPlain(event) && (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter);
}

bool typesText(const QKeyEvent &event)
{
    const auto commandKeys = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !event.text().isEmpty() &&
           (event.text().front().isPrint() || event.text().front().isSurrogate()) &&
           (!commandKeys || commandKeys == (Qt::ControlModifier | Qt::AltModifier));
}

bool HandleEnterAsTab(QWidget &control, QKeyEvent &event)
{
    return IsPlainEnter(event) && leave(control, event, true);
}

bool HandleEditNavigationKeys(QWidget &control, QKeyEvent &event)
{
    if (!isPlain(event))
        return false;
    switch (event.key()) {
    case Qt::Key_Up: return IsOnFirstLine(control) && leave(control, event, false);
    case Qt::Key_Down: return IsOnLastLine(control) && leave(control, event, true);
    case Qt::Key_F2: ToggleEditSelection(control); return true;
    default: return HandleEnterAsTab(control, event);
    }
}

void ToggleEditSelection(QWidget &control)
{
    if (auto *memo = qobject_cast<QPlainTextEdit *>(&control))
        return toggleSelection(*memo);
    if (auto *rich = qobject_cast<QTextEdit *>(&control))
        return toggleSelection(*rich);

    auto *edit = qobject_cast<QLineEdit *>(&control);
    if (!edit && !(edit = control.findChild<QLineEdit *>()))
        return;
    if (edit->selectionLength() == edit->text().size())
        edit->end(false);
    else
        edit->selectAll();
}

bool IsOnFirstLine(const QWidget &control)
{
    return !canMove(control, QTextCursor::Up);
}

bool IsOnLastLine(const QWidget &control)
{
    return !canMove(control, QTextCursor::Down);
}

void focusNextControl(QWidget &control, bool forward)
{
    // The parent is asked, since a text edit that takes Tab for itself would decline.
    if (!control.isWindow())
        (control.parentWidget()->*&FocusMover::focusNextPrevChild)(forward);
}

void followArrow(QWidget &control, bool forward)
{
    const QScopedValueRollback following(followingArrow, true);
    focusNextControl(control, forward);
}

bool isFollowingArrow()
{
    return followingArrow;
}

bool focusFirstControl(QWidget &container)
{
    QWidget *const window = container.window();
    for (QWidget *next = window->nextInFocusChain(); next != window; next = next->nextInFocusChain()) {
        if (next != &container && container.isAncestorOf(next) && (next->focusPolicy() & Qt::TabFocus) &&
            next->isEnabled() && next->isVisibleTo(&container)) {
            next->setFocus();
            return true;
        }
    }
    return false;
}

void placeInCell(QWidget &editor)
{
    editor.setProperty(InCellProperty, true);
    editor.setAutoFillBackground(true);
    if (auto *frame = qobject_cast<QFrame *>(&editor))
        frame->setFrameShape(QFrame::NoFrame);
    else if (auto *edit = qobject_cast<QLineEdit *>(&editor))
        edit->setFrame(false);
    else if (auto *combo = qobject_cast<QComboBox *>(&editor))
        combo->setFrame(false);
    else if (auto *spin = qobject_cast<QAbstractSpinBox *>(&editor))
        spin->setFrame(false);
}

bool isInCell(const QWidget &editor)
{
    return editor.property(InCellProperty).toBool();
}
