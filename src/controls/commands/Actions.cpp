#include "controls/commands/Actions.h"

#include "foundation/installation/PictureLibrary.h"
#include "platform/Error.h"
#include "platform/messages/Prompts.h"
#include "widgets/editing/Refusals.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QShortcutEvent>

namespace {

QList<QPointer<TEActionList>> &allLists()
{
    static QList<QPointer<TEActionList>> lists;
    return lists;
}

void updateWhenIdle()
{
    static QMetaObject::Connection connection;
    if (!connection)
        connection = QObject::connect(QAbstractEventDispatcher::instance(),
                                      &QAbstractEventDispatcher::aboutToBlock, updateActions);
}

/// The enabled action for `key` of the innermost widget around the focus.
QAction *nearestAction(const QKeySequence &key)
{
    for (QWidget *widget = QApplication::focusWidget(); widget; widget = widget->parentWidget()) {
        for (QAction *action : widget->actions()) {
            if (action->isEnabled() && action->shortcuts().contains(key))
                return action;
        }
    }
    return nullptr;
}

} // namespace

TEAction::TEAction(QObject *owner) : QAction(owner)
{
    connect(this, &QAction::triggered, this, &TEAction::Execute);
}

bool TEAction::Execute()
{
    // A check mark that the click has just turned must reach the handler as it is.
    const bool checked = isChecked();
    Update();
    if (!isEnabled())
        return false;
    if (isStoppedByEntry(*this))
        return false;
    setChecked(checked);
    // A copy, since the handler may close the window that owns this action.
    const ExecuteHandler handler = OnExecute;
    return !handler || guarded(handler);
}

void TEAction::Update()
{
    if (!OnUpdate)
        return;
    try {
        OnUpdate(*this);
        updateFailed_ = false;
    } catch (...) {
        setEnabled(false);
        // A message runs an event loop, whose idle moments would bring the same failure again.
        if (!std::exchange(updateFailed_, true))
            QMetaObject::invokeMethod(
                this, [text = currentErrorText()] { showError(text); }, Qt::QueuedConnection);
    }
}

TEActionList *TEAction::ActionList() const
{
    return qobject_cast<TEActionList *>(list_);
}

void TEAction::SetImageIndex(int index)
{
    imageIndex_ = index;
    const ImageSource images = ActionList() ? ActionList()->Images() : pictureIcon;
    setIcon(images && index >= 0 ? images(index) : QIcon());
}

bool TEAction::event(QEvent *event)
{
    if (event->type() == QEvent::Shortcut) {
        const auto &shortcut = static_cast<QShortcutEvent &>(*event);
        if (shortcut.isAmbiguous()) {
            QAction *nearest = nearestAction(shortcut.key());
            (nearest ? nearest : this)->trigger();
            return true;
        }
    }
    return QAction::event(event);
}

TEActionList::TEActionList(QWidget *owner) : QObject(owner), images_(pictureIcon)
{
    allLists() << this;
    updateWhenIdle();
}

TEActionList::~TEActionList()
{
    allLists().removeOne(this);
}

QWidget *TEActionList::Owner() const
{
    return qobject_cast<QWidget *>(parent());
}

TEAction *TEActionList::Find(const QString &name) const
{
    const auto found = std::ranges::find(actions_, name, &QObject::objectName);
    return name.isEmpty() || found == actions_.end() ? nullptr : *found;
}

void TEActionList::Add(TEAction *action)
{
    if (action->list_ == this)
        return;
    if (TEActionList *former = action->ActionList())
        former->remove(action);
    action->list_ = this;
    actions_ << action;
    connect(action, &QObject::destroyed, this, [this, action] { actions_.removeOne(action); });
    if (Owner())
        Owner()->addAction(action);
    if (action->ImageIndex() >= 0)
        action->SetImageIndex(action->ImageIndex());
}

void TEActionList::remove(TEAction *action)
{
    actions_.removeOne(action);
    action->disconnect(this);
    if (Owner())
        Owner()->removeAction(action);
}

void TEActionList::Update()
{
    // By position, since a handler may add or delete actions.
    for (qsizetype position = 0; position < actions_.size(); ++position)
        actions_[position]->Update();
}

void TEActionList::SetImages(ImageSource images)
{
    images_ = std::move(images);
    for (TEAction *action : std::as_const(actions_))
        action->SetImageIndex(action->ImageIndex());
}

TEPopupMenu::TEPopupMenu(QWidget *parent) : QMenu(parent)
{
    connect(this, &QMenu::aboutToShow, this, [this] {
        for (QAction *item : actions()) {
            if (auto *action = qobject_cast<TEAction *>(item))
                action->Update();
        }
    });
}

TEAction *InitAction(TEActionList &list, ActionSpec spec)
{
    TEAction *action = list.Find(spec.name);
    if (!action) {
        action = new TEAction(list.Owner() ? list.parent() : &list);
        action->setObjectName(spec.name);
        list.Add(action);
    }
    action->setText(spec.caption);
    action->OnUpdate = std::move(spec.update);
    action->OnExecute = std::move(spec.execute);
    action->SetImageIndex(spec.imageIndex);
    return action;
}

TEAction *AddMenuItem(QMenu &menu, MenuItemSpec spec)
{
    auto *item = new TEAction(&menu);
    item->setObjectName(spec.name);
    item->Tag = spec.tag;
    if (spec.caption == "-") {
        item->setSeparator(true);
        item->setEnabled(false);
    } else {
        item->setText(spec.caption);
        item->setShortcut(spec.shortcut);
        item->OnExecute = std::move(spec.click);
    }
    menu.addAction(item);
    return item;
}

void AddActionMenuItem(QMenu &menu, QAction &action, const QString &caption, const QKeySequence &shortcut)
{
    if (!shortcut.isEmpty())
        action.setShortcut(shortcut);
    if (!caption.isEmpty())
        action.setText(caption);
    action.setToolTip(withoutAccelerator(action.text()));
    action.setStatusTip(action.toolTip());
    menu.addAction(&action);
}

TEPopupMenu *addSubMenu(QMenu &menu, const QString &name, const QString &caption)
{
    auto *subMenu = new TEPopupMenu(&menu);
    subMenu->setObjectName(name);
    subMenu->setTitle(caption);
    subMenu->menuAction()->setObjectName(name);
    menu.addMenu(subMenu);
    return subMenu;
}

bool IsActionActive(const QAction &action)
{
    const auto *own = qobject_cast<const TEAction *>(&action);
    return !own || !own->Suspended();
}

void SetActionsEnabled(TEActionList &list, bool enabled)
{
    for (TEAction *action : list.Actions())
        action->setEnabled(enabled);
}

void updateActions()
{
    // In the middle of a save, handlers would see objects that are half written.
    if (Uninterrupted::isActive())
        return;
    const auto lists = allLists();
    for (const auto &list : lists) {
        if (list && (!list->Owner() || list->Owner()->isVisible()))
            list->Update();
    }
}

QString withoutAccelerator(QString caption)
{
    for (qsizetype at = caption.indexOf('&'); at >= 0; at = caption.indexOf('&', at + 1))
        caption.remove(at, 1);
    return caption;
}
