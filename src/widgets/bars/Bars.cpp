#include "widgets/bars/Bars.h"

#include "platform/Error.h"
#include "widgets/Hints.h"
#include "widgets/bars/BarsDialog.h"

#include <QHelpEvent>
#include <QLayout>
#include <QMainWindow>
#include <QMenuBar>
#include <QToolBar>
#include <QToolButton>
#include <QToolTip>

namespace {

constexpr QSize LargeIcon(24, 24);
constexpr QSize SmallIcon(16, 16);

template <class T>
QList<T *> pointersTo(const std::vector<std::unique_ptr<T>> &owned)
{
    QList<T *> pointers;
    for (const auto &one : owned)
        pointers << one.get();
    return pointers;
}

template <class T>
T *findNamed(const std::vector<std::unique_ptr<T>> &owned, const QString &name)
{
    const auto found = std::ranges::find(owned, name, &T::name);
    return name.isEmpty() || found == owned.end() ? nullptr : found->get();
}

/// Letters that begin a word come first.
int freeLetterOf(const QString &caption, const QString &taken)
{
    int inner = -1;
    for (int position = 0; position < caption.size(); ++position) {
        const QChar letter = caption[position].toUpper();
        if (letter < 'A' || letter > 'Z' || taken.contains(letter))
            continue;
        if (position == 0 || caption[position - 1] == ' ')
            return position;
        if (inner < 0)
            inner = position;
    }
    return inner;
}

/// Gives each entry that has none a letter of its own, as far as there are any left.
void completeMnemonics(const QMenu &menu)
{
    QString taken;
    QList<QAction *> without;
    for (QAction *entry : menu.actions()) {
        const QKeySequence key = QKeySequence::mnemonic(entry->text());
        if (key.isEmpty())
            without << entry;
        else
            taken += QChar(key[0].key());
    }
    // First letters go round before any other is given away.
    for (const bool firstOnly : {true, false}) {
        without.removeIf([&](QAction *entry) {
            const int position = freeLetterOf(entry->text(), taken);
            if (position < 0 || (firstOnly && position > 0))
                return false;
            taken += entry->text().at(position).toUpper();
            entry->setText(entry->text().insert(position, '&'));
            return true;
        });
    }
}

} // namespace

QString withLiteralAmpersands(QString text)
{
    return text.replace('&', "&&");
}

bool BarItem::isVisible() const
{
    return visible_ && action_ && manager_->categories().value(category_).itemsVisible;
}

void BarItem::setVisible(bool visible)
{
    if (std::exchange(visible_, visible) != visible)
        manager_->refreshBars();
}

void BarItem::addTo(QMenu &menu)
{
    menu.addAction(action_);
}

BarPopup::BarPopup(const QString &caption) : BarItem(nullptr), menu_(std::make_unique<QMenu>(caption))
{
    setAction(menu_->menuAction());
    QObject::connect(menu_.get(), &QMenu::aboutToShow, menu_.get(), guardedSlot([this] {
                         menu_->clear();
                         fill(*menu_);
                         completeMnemonics(*menu_);
                     }));
}

BarPopup::~BarPopup() = default;

void BarList::addTo(QMenu &menu)
{
    if (AddToSubMenu)
        BarPopup::addTo(menu);
    else
        fill(menu);
}

QAction *BarList::addEntry(QMenu &menu, int index, const QString &caption, std::function<void()> chosen)
{
    QAction *entry = menu.addAction(caption);
    QObject::connect(entry, &QAction::triggered, &this->menu(), guardedSlot([this, index, chosen] {
                         itemIndex_ = index;
                         if (chosen)
                             chosen();
                         if (const auto handler = OnClick)
                             handler();
                     }));
    return entry;
}

void BarLinks::setLinks(QList<BarLink> links)
{
    links_ = std::move(links);
    linksChanged();
}

int BarLinks::indexOf(const BarItem &item) const
{
    const auto found = std::ranges::find(links_, &item, &BarLink::item);
    return found == links_.end() ? -1 : int(found - links_.begin());
}

void BarLinks::insert(int position, BarItem &item, BarLinkOptions options)
{
    links_.insert(std::clamp(position, 0, int(links_.size())), {&item, options.visible, options.beginsGroup});
    linksChanged();
}

void BarLinks::insertAfter(const BarItem &after, BarItem &item, BarLinkOptions options)
{
    insert(indexOf(after) + 1, item, options);
}

QList<BarLink> BarLinks::shownLinks() const
{
    QList<BarLink> shown;
    bool newGroup = false;
    for (BarLink link : links_) {
        newGroup = newGroup || link.beginsGroup;
        if (link.visible && link.item->isVisible()) {
            link.beginsGroup = std::exchange(newGroup, false) && !shown.isEmpty();
            shown << link;
        }
    }
    return shown;
}

void BarSubMenu::fill(QMenu &menu)
{
    for (const BarLink &link : shownLinks()) {
        if (link.beginsGroup)
            menu.addSeparator();
        link.item->addTo(menu);
    }
}

Bar::Bar(BarManager &manager, QString name, QWidget *widget)
    : manager_(manager), name_(std::move(name)), widget_(widget)
{
}

Bar::~Bar()
{
    // One of its buttons may be running the command that removes it.
    if (QToolBar *bar = toolBar()) {
        bar->hide();
        bar->deleteLater();
    }
}

QString Bar::caption() const
{
    return widget_ ? widget_->windowTitle() : QString();
}

bool Bar::isVisible() const
{
    // A widget whose window has yet to be shown is hidden too, but not on purpose.
    return widget_ && !(widget_->isHidden() && widget_->testAttribute(Qt::WA_WState_ExplicitShowHide));
}

void Bar::setVisible(bool visible)
{
    if (widget_)
        widget_->setVisible(visible);
}

QToolBar *Bar::toolBar() const
{
    return qobject_cast<QToolBar *>(widget_);
}

void Bar::linksChanged()
{
    if (!widget_)
        return;
    for (QAction *action : widget_->actions()) {
        widget_->removeAction(action);
        if (action->isSeparator())
            delete action;
    }
    QToolBar *bar = toolBar();
    for (const BarLink &link : shownLinks()) {
        if (bar && link.beginsGroup)
            bar->addSeparator();
        widget_->addAction(link.item->action());
    }
    if (bar)
        manager_.dress(*bar);
}

BarManager::BarManager(QObject *owner) : QObject(owner) {}

BarManager::~BarManager() = default;

int BarManager::addCategory(BarCategory category)
{
    categories_ << std::move(category);
    return int(categories_.size()) - 1;
}

BarItem &BarManager::adopt(std::unique_ptr<BarItem> item, const QString &name, int category)
{
    item->manager_ = this;
    item->name_ = name;
    item->category_ = category;
    return *items_.emplace_back(std::move(item));
}

BarItem &BarManager::addButton(const QString &name, QAction &action, int category)
{
    return adopt(std::make_unique<BarItem>(&action), name, category);
}

BarSubMenu &BarManager::addSubMenu(const QString &name, const QString &caption, int category)
{
    return addList<BarSubMenu>(name, caption, category);
}

QList<BarItem *> BarManager::items() const
{
    return pointersTo(items_);
}

BarItem *BarManager::findItem(const QString &name) const
{
    return findNamed(items_, name);
}

BarSubMenu *BarManager::findSubMenu(const QString &name) const
{
    return dynamic_cast<BarSubMenu *>(findItem(name));
}

Bar &BarManager::adopt(const QString &name, const QString &caption, QWidget *widget)
{
    widget->setObjectName(name);
    widget->setWindowTitle(caption);
    return *bars_.emplace_back(new Bar(*this, name, widget));
}

Bar &BarManager::addMenuBar(const QString &name, const QString &caption, QMainWindow &window)
{
    QMenuBar *menuBar = window.menuBar();
    // The way back for a user who has hidden the menu that leads to the dialog.
    menuBar->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(menuBar, &QWidget::customContextMenuRequested, this, [this, menuBar](const QPoint &at) {
        QMenu menu(menuBar);
        menu.addAction(tr("&Personnaliser..."));
        if (menu.exec(menuBar->mapToGlobal(at)))
            customize(menuBar->window());
    });
    return adopt(name, caption, menuBar);
}

Bar &BarManager::addToolBar(const QString &name, const QString &caption, QWidget &host)
{
    auto *toolBar = new QToolBar(&host);
    toolBar->setFloatable(false);
    if (auto *window = qobject_cast<QMainWindow *>(&host)) {
        toolBar->setIconSize(LargeIcon);
        window->addToolBar(toolBar);
    } else {
        toolBar->setIconSize(SmallIcon);
        host.layout()->addWidget(toolBar);
    }
    return adopt(name, caption, toolBar);
}

void BarManager::removeBar(Bar &bar)
{
    std::erase_if(bars_, [&](const auto &owned) { return owned.get() == &bar; });
}

QList<Bar *> BarManager::bars() const
{
    return pointersTo(bars_);
}

Bar *BarManager::findBar(const QString &name) const
{
    return findNamed(bars_, name);
}

void BarManager::setStyle(BarStyle style)
{
    style_ = style;
    refreshBars();
}

void BarManager::setShowCaptions(bool show)
{
    showCaptions_ = show;
    refreshBars();
}

void BarManager::refreshBars()
{
    for (const auto &bar : bars_)
        bar->linksChanged();
}

void BarManager::dress(QToolBar &toolBar)
{
    if (qobject_cast<QMainWindow *>(toolBar.parent()))
        toolBar.setToolButtonStyle(showCaptions_ ? Qt::ToolButtonTextUnderIcon : Qt::ToolButtonIconOnly);
    for (QAction *action : toolBar.actions()) {
        if (auto *button = qobject_cast<QToolButton *>(toolBar.widgetForAction(action))) {
            button->setAutoRaise(style_ == BarStyle::Flat);
            button->setPopupMode(QToolButton::InstantPopup);
            button->installEventFilter(this);
        }
    }
}

bool BarManager::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::ToolTip)
        return false;
    auto *button = static_cast<QToolButton *>(watched);
    if (const QAction *action = button->defaultAction(); action && showHints_)
        QToolTip::showText(static_cast<QHelpEvent *>(event)->globalPos(),
                           hintWithKey(action->toolTip(), action->shortcut()), button);
    return true;
}

void BarManager::customize(QWidget *parent)
{
    BarsDialog(*this, parent).exec();
}
