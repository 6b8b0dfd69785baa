#include "controls/commands/BarLists.h"

#include "controls/commands/Actions.h"
#include "foundation/installation/Paths.h"
#include "platform/Error.h"
#include "platform/files/IniFile.h"
#include "widgets/WindowTools.h"

#include <QBoxLayout>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QSettings>
#include <QToolBar>

namespace {

const QString Separator = "-";

QString valueName(int position)
{
    return "MRUItem" + QString::number(position + 1);
}

QString required(const QString &given, const QString &property, const char *complaint)
{
    if (given.isEmpty() && property.isEmpty())
        throw Error(complaint);
    return given.isEmpty() ? property : given;
}

constexpr char NoFileName[] = "You must specify an Ini filename";
constexpr char NoSection[] = "You must specify an Ini section";
constexpr char NoKey[] = "You must specify a RegKey";

QStringList readEntries(const std::function<QString(const QString &name)> &read)
{
    QStringList entries;
    for (int position = 0; position < TMRUStringList::Limit; ++position)
        entries << read(valueName(position));
    return entries;
}

std::unique_ptr<QSettings> userSettings(const QString &key)
{
    auto settings = std::make_unique<QSettings>(QSettings::UserScope, "Vel", "Recent");
    settings->beginGroup(key);
    return settings;
}

QList<TEAction *> actionsOf(const QList<Bar *> &bars)
{
    QList<TEAction *> actions;
    for (const Bar *bar : bars) {
        for (const BarLink &link : bar->links()) {
            auto *action = qobject_cast<TEAction *>(link.item->action());
            if (action && !actions.contains(action))
                actions << action;
        }
    }
    return actions;
}

BarItem &buttonFor(BarManager &manager, QAction &action)
{
    const QList<BarItem *> items = manager.items();
    const auto found = std::ranges::find(items, &action, &BarItem::action);
    return found == items.end() ? manager.addButton({}, action) : **found;
}

void addButtons(BarManager &manager, Bar &bar, const QMenu &menu, const MenuBarOptions &options,
                bool &beginsGroup)
{
    for (QAction *item : menu.actions()) {
        auto *own = qobject_cast<TEAction *>(item);
        if (item->isSeparator()) {
            beginsGroup = true;
        } else if (item->menu()) {
            addButtons(manager, bar, *item->menu(), options, beginsGroup);
        } else if (!own || own->ActionList()) {
            if (options.checkedItems.contains(item))
                item->setCheckable(true);
            if (own && options.images && own->ImageIndex() >= 0)
                own->setIcon(options.images(own->ImageIndex()));
            bar.add(buttonFor(manager, *item), {.beginsGroup = std::exchange(beginsGroup, false)});
        }
    }
}

Bar &buildBar(TEdxBarDockControl &dock, const QMenu &menu, const MenuBarOptions &options)
{
    Bar &bar = dock.Manager().addToolBar({}, menu.title(), dock);
    bar.toolBar()->layout()->setContentsMargins({});
    if (options.showCaptions)
        bar.toolBar()->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    bool beginsGroup = false;
    addButtons(dock.Manager(), bar, menu, options, beginsGroup);
    bar.setVisible(!bar.links().isEmpty());
    return bar;
}

} // namespace

void TMRUStringList::Assign(const QStringList &strings)
{
    QStringList kept;
    for (const QString &text : strings) {
        const bool isNew = text == Separator || !kept.contains(text, Qt::CaseInsensitive);
        if (!text.isEmpty() && isNew && kept.size() < capacity_)
            kept << text;
    }
    strings_ = kept;
}

bool TMRUStringList::makeRoomFor(const QString &text)
{
    if (text.isEmpty() || capacity_ == 0)
        return false;
    Remove(text);
    strings_ = strings_.mid(0, capacity_ - 1);
    return true;
}

int TMRUStringList::Add(const QString &text)
{
    const QString entry = text; // it may be one of ours
    if (!makeRoomFor(entry))
        return -1;
    strings_ << entry;
    return int(strings_.size()) - 1;
}

int TMRUStringList::AddItem(const QString &text)
{
    const int position = Add(text);
    if (position < 0)
        return -1;
    strings_.move(position, 0);
    return 0;
}

void TMRUStringList::Remove(const QString &text)
{
    strings_.removeIf([text](const QString &entry) { return entry.compare(text, Qt::CaseInsensitive) == 0; });
}

void TMRUStringList::SetCapacity(int capacity)
{
    if (capacity >= 0 && capacity <= Limit) {
        capacity_ = capacity;
        strings_ = strings_.mid(0, capacity);
    }
}

TBarListMRU::~TBarListMRU()
{
    if (AutoSave && usesIni())
        guarded([this] { SaveToIni(); });
    else if (AutoSave && !RegKey.isEmpty())
        guarded([this] { SaveToRegistry(); });
}

QString TBarListMRU::GetSelected() const
{
    QStringList entries = Items.Strings();
    entries.removeAll(Separator);
    return entries.value(ItemIndex());
}

void TBarListMRU::Loaded()
{
    if (AutoLoad && usesIni() && FileExistsQuiet(IniFileName))
        LoadFromIni();
    else if (AutoLoad && !usesIni() && !RegKey.isEmpty())
        LoadFromRegistry();
}

void TBarListMRU::LoadFromIni(const QString &fileName, const QString &section)
{
    const QString file = required(fileName, IniFileName, NoFileName);
    if (!FileExistsQuiet(file))
        throw Error(NoFileName);
    const QString heading = required(section, IniSection, NoSection);
    const IniFile ini = IniFile::load(file);
    Items.Assign(readEntries([&](const QString &name) { return ini.value(heading, name); }));
}

void TBarListMRU::SaveToIni(const QString &fileName, const QString &section) const
{
    const QString file = required(fileName, IniFileName, NoFileName);
    const QString heading = required(section, IniSection, NoSection);
    IniFile ini = IniFile::load(file);
    for (int position = 0; position < TMRUStringList::Limit; ++position) {
        if (position < Items.Strings().size())
            ini.setValue(heading, valueName(position), Items.Strings()[position]);
        else
            ini.remove(heading, valueName(position));
    }
    ini.save(file);
}

void TBarListMRU::LoadFromRegistry(const QString &key)
{
    const auto settings = userSettings(required(key, RegKey, NoKey));
    Items.Assign(readEntries([&](const QString &name) { return settings->value(name).toString(); }));
}

void TBarListMRU::SaveToRegistry(const QString &key) const
{
    const auto settings = userSettings(required(key, RegKey, NoKey));
    for (int position = 0; position < TMRUStringList::Limit; ++position) {
        if (position < Items.Strings().size())
            settings->setValue(valueName(position), Items.Strings()[position]);
        else
            settings->remove(valueName(position));
    }
}

void TBarListMRU::fill(QMenu &menu)
{
    constexpr int EntriesWithKey = 9;

    menu.addSeparator();
    int index = 0;
    for (int position = 0; position < Items.Strings().size(); ++position) {
        const QString &text = Items.Strings()[position];
        if (text == Separator) {
            menu.addSeparator();
            continue;
        }
        const QString number = (position < EntriesWithKey ? "&" : "") + QString::number(index + 1);
        QAction *entry = addEntry(menu, index, number + ' ' + withLiteralAmpersands(text));
        entry->setCheckable(ShowCheck);
        entry->setChecked(index++ == ItemIndex());
    }
}

void TBarListWindows::SetWindows(QMdiArea *area)
{
    area_ = area;
}

void TBarListWindows::fill(QMenu &menu)
{
    constexpr int EntriesWithKey = 10;

    const auto *area = qobject_cast<QMdiArea *>(area_);
    if (!area)
        return;
    for (int index = 0; const QPointer<QMdiSubWindow> window : openChildWindows(*area)) {
        const QString number = index < EntriesWithKey ? QString("&%1 ").arg(index + 1) : QString();
        const QString caption = number + withLiteralAmpersands(window->windowTitle());
        QAction *entry = addEntry(menu, index++, caption, [this, window] {
            if (AutoShowHide && window)
                bringForward(*window);
        });
        entry->setCheckable(true);
        entry->setChecked(window == area->currentSubWindow());
    }
}

TBarListBars::TBarListBars(const QString &caption) : BarList(caption)
{
    AddToSubMenu = true;
}

void TBarListBars::fill(QMenu &menu)
{
    for (int index = 0; const Bar *bar : manager().bars()) {
        if (bar->isMainMenu())
            continue;
        const bool visible = bar->isVisible();
        const QPointer<QWidget> widget = bar->widget();
        QAction *entry = addEntry(menu, index++, bar->caption(), [this, widget, visible] {
            if (AutoShowHide && widget)
                widget->setVisible(!visible);
        });
        entry->setCheckable(true);
        entry->setChecked(visible);
    }
}

TEdxBarDockControl::TEdxBarDockControl(QWidget *parent, BarManager *manager)
    : QWidget(parent), manager_(manager ? manager : new BarManager(this))
{
    auto *row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

TEdxBarDockControl::~TEdxBarDockControl()
{
    for (Bar *bar : Bars())
        manager_->removeBar(*bar);
}

QList<Bar *> TEdxBarDockControl::Bars() const
{
    QList<Bar *> bars = manager_ ? manager_->bars() : QList<Bar *>();
    bars.removeIf([this](const Bar *bar) { return !bar->widget() || bar->widget()->parent() != this; });
    return bars;
}

void TEdxBarDockControl::SuspendActions()
{
    for (TEAction *action : actionsOf(manager_ ? manager_->bars() : QList<Bar *>()))
        action->SetSuspended(true);
}

void TEdxBarDockControl::ToggleActions()
{
    for (TEAction *action : actionsOf(Bars()))
        action->SetSuspended(!action->Suspended());
}

void TEdxBarDockControl::ResumeActions()
{
    for (TEAction *action : actionsOf(Bars()))
        action->SetSuspended(false);
}

BarStyle BarManagerStyleForOS()
{
    return BarStyle::Flat;
}

TEdxBarDockControl *CreateBarDockFromMenu(QWidget &parent, const QMenu &menu, const MenuBarOptions &options)
{
    auto *dock = new TEdxBarDockControl(&parent, options.manager);
    buildBar(*dock, menu, options);
    if (auto *column = qobject_cast<QVBoxLayout *>(parent.layout()))
        column->insertWidget(0, dock);
    else if (parent.layout())
        parent.layout()->setMenuBar(dock);
    return dock;
}

Bar *AddBarFromMenu(TEdxBarDockControl &dock, const QMenu &menu, const MenuBarOptions &options)
{
    for (Bar *other : dock.Manager().bars())
        other->setVisible(false);
    Bar &bar = buildBar(dock, menu, options);
    for (TEAction *action : actionsOf({&bar}))
        action->SetSuspended(false);
    return &bar;
}

void RemoveMenuBar(TEdxBarDockControl &dock, Bar *&bar)
{
    if (!bar)
        return;
    dock.Manager().removeBar(*std::exchange(bar, nullptr));
    for (Bar *other : dock.Manager().bars())
        other->setVisible(true);
}
