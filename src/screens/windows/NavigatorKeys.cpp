// The keys that every navigator answers, and how it gets them before its controls.

#include "screens/windows/Navigator.h"

#include "controls/commands/SpeedButtons.h"
#include "foundation/options/Options.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

struct ControlKey {
    Qt::Key key;
    bool (TfrmNavigator::*allowed)() const;
    std::function<void(TfrmNavigator &)> run;
};

const ControlKey *findControlKey(const QKeyEvent &event)
{
    using N = TfrmNavigator;
    static const ControlKey keys[] = {
        {Qt::Key_PageUp, &N::CanGoPriorPage, &N::GoPriorPage},
        {Qt::Key_PageDown, &N::CanGoNextPage, &N::GoNextPage},
        {Qt::Key_End, &N::CanGoLast, &N::GoLast},
        {Qt::Key_Home, &N::CanGoFirst, &N::GoFirst},
        {Qt::Key_Up, &N::CanGoPrior, &N::GoPrior},
        {Qt::Key_Down, &N::CanGoNext, &N::GoNext},
        {Qt::Key_Insert, &N::CanInsert, &N::Insert},
        {Qt::Key_Delete, &N::CanDelete, &N::Delete},
        {Qt::Key_Plus, &N::CanAppend, &N::Append},
    };
    const Qt::KeyboardModifiers held = event.modifiers();
    if (!(held & Qt::ControlModifier) || (event.key() == Qt::Key_Plus && !(held & Qt::KeypadModifier)))
        return nullptr;
    const auto found = std::ranges::find(keys, event.key(), &ControlKey::key);
    return found == std::end(keys) ? nullptr : found;
}

TfrmNavigator *navigatorAround(QObject *object)
{
    for (auto *widget = qobject_cast<QWidget *>(object); widget; widget = widget->parentWidget()) {
        if (auto *window = dynamic_cast<TfrmNavigator *>(widget))
            return window;
        if (widget->isWindow())
            break;
    }
    return nullptr;
}

/// Beside those of the clipboard and the caret, which Qt's edits claim themselves.
bool isEditKey(const QKeyEvent &event)
{
    const Qt::KeyboardModifiers held = event.modifiers() & ~Qt::KeypadModifier;
    switch (event.key()) {
    case Qt::Key_F2: return !held;
    case Qt::Key_F4: return !held || held == Qt::ShiftModifier;
    case Qt::Key_Down: return held == Qt::AltModifier;
    default: return false;
    }
}

/// As the Menu key does, which many keyboards lack.
bool openContextMenu(QWidget *control)
{
    if (!control)
        return false;
    const QPoint centre = control->rect().center();
    QContextMenuEvent request(QContextMenuEvent::Keyboard, centre, control->mapToGlobal(centre));
    return QApplication::sendEvent(control, &request);
}

class KeyPreview : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::KeyPress: return preview(watched, static_cast<QKeyEvent &>(*event));
        case QEvent::ShortcutOverride:
            if (!isEditKey(static_cast<QKeyEvent &>(*event)) || !dynamic_cast<IEDataControl *>(watched))
                return false;
            event->accept();
            return true;
        case QEvent::ToolTip: return navigatorAround(watched) && !GetAppOptions().ShowHint();
        default: return false;
        }
    }

private:
    static bool preview(QObject *watched, QKeyEvent &key)
    {
        auto *navigator = navigatorAround(watched);
        if (!navigator || !navigator->isOpen())
            return false;
        // A key that its control ignores comes by again for each parent.
        const auto *receiver = static_cast<QWidget *>(watched);
        if (receiver->focusWidget() && receiver->focusWidget() != receiver)
            return false;
        bool consumed = true;
        guarded([&] { consumed = navigator->KeyDown(key); });
        return consumed;
    }
};

} // namespace

void TfrmNavigator::watchKeys()
{
    static QPointer<KeyPreview> filter;
    if (!filter) {
        filter = new KeyPreview(qApp);
        qApp->installEventFilter(filter);
    }
}

bool TfrmNavigator::pickOrEdit()
{
    if (IsPicking())
        SelectAndClose();
    else if (CanEdit())
        Edit();
    else
        return false;
    return true;
}

bool TfrmNavigator::KeyDown(QKeyEvent &key)
{
    if (const ControlKey *command = findControlKey(key)) {
        if (!(this->*command->allowed)())
            return false;
        command->run(*this);
        return true;
    }

    const Qt::KeyboardModifiers held = key.modifiers() & ~Qt::KeypadModifier;
    switch (key.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (!(held & Qt::AltModifier))
            return !qobject_cast<TESpeedButton *>(focusWidget()) && pickOrEdit();
        ShowProperties();
        return true;
    case Qt::Key_Escape:
        if (IsEditingInPlace())
            return false;
        if (CanCancel())
            CancelEdit();
        else
            close();
        return true;
    case Qt::Key_S:
        if (held != Qt::ControlModifier)
            return false;
        if (!IsEditingInPlace())
            IsModified() ? Post() : pickOrEdit();
        return true;
    case Qt::Key_F5: Refresh(); return true;
    case Qt::Key_F8:
        if (!held && Post())
            close();
        return !held;
    case Qt::Key_F10: return held == Qt::ShiftModifier && openContextMenu(focusWidget());
    default: return false;
    }
}
