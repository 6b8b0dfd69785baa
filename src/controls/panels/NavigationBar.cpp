#include "controls/panels/NavigationBar.h"

#include "foundation/installation/Paths.h"
#include "platform/Error.h"
#include "platform/files/IniFile.h"

namespace {

const QString GroupsSection = "Groups";

QString numbered(const char *key, int number)
{
    return key + QString::number(number);
}

QString sectionOf(const SideBarItem &item)
{
    return "Item" + item.name;
}

void loadGroups(SideBar &bar, const IniFile &ini)
{
    for (int number = 1;; ++number) {
        const QString name = ini.value(GroupsSection, numbered("Group", number));
        if (name.isEmpty())
            return;
        if (SideBarGroup *group = bar.findGroup(name)) {
            group->expanded = ini.boolean(GroupsSection, numbered("Expand", number), group->expanded);
            bar.moveGroup(*group, number - 1);
        }
    }
}

void loadLinks(TEdxNavBar &bar, const IniFile &ini)
{
    struct Link {
        SideBarGroup *group;
        SideBarItem *item;
        int position;
    };
    constexpr int AtTheEnd = std::numeric_limits<int>::max();

    QList<Link> links;
    for (SideBarItem *item : bar.items()) {
        const QString section = sectionOf(*item);
        if (ini.value(section, "Name").isEmpty() || ini.value(section, "Group1").isEmpty())
            continue;
        bar.RemoveItemLinks(*item);
        for (int number = 1; !ini.value(section, numbered("Group", number)).isEmpty(); ++number) {
            const int position = ini.integer(section, numbered("Index", number), -1);
            if (SideBarGroup *group = bar.findGroup(ini.value(section, numbered("Group", number))))
                links.append({group, item, position < 0 ? AtTheEnd : position});
        }
    }
    // From the top down, so that no link pushes an earlier one off its place.
    std::ranges::stable_sort(links, {}, &Link::position);
    for (const auto &[group, item, position] : std::as_const(links))
        group->links.insert(std::min<qsizetype>(position, group->links.size()), item);
}

void saveLinks(const SideBarItem &item, const QList<SideBarGroup *> &groups, IniFile &ini)
{
    int number = 0;
    for (const SideBarGroup *group : groups) {
        for (int position = 0; position < group->links.size(); ++position) {
            if (group->links[position] != &item)
                continue;
            ini.setValue(sectionOf(item), "Name", item.name);
            ini.setValue(sectionOf(item), numbered("Group", ++number), group->name);
            ini.setInteger(sectionOf(item), numbered("Index", number), position);
        }
    }
}

} // namespace

void TEdxNavBar::LoadLayout(const QString &fileName)
{
    try {
        const IniFile ini = IniFile::load(fileName);
        loadGroups(*this, ini);
        loadLinks(*this, ini);
    } catch (const Error &error) {
        // An arrangement is a convenience: it mustn't stand in the way of starting.
        qWarning("%s", error.what());
    }
    refresh();
}

void TEdxNavBar::SaveLayout(const QString &fileName, const QList<const SideBarGroup *> &excludedGroups) const
{
    try {
        IniFile ini;
        QList<SideBarGroup *> stored = groups();
        stored.removeIf([](const SideBarGroup *group) { return group->name.isEmpty(); });
        for (int number = 1; const SideBarGroup *group : std::as_const(stored)) {
            ini.setValue(GroupsSection, numbered("Group", number), group->name);
            ini.setBoolean(GroupsSection, numbered("Expand", number++), group->expanded);
        }
        stored.removeIf([&](const SideBarGroup *group) { return excludedGroups.contains(group); });
        for (const SideBarItem *item : items()) {
            if (!item->name.isEmpty())
                saveLinks(*item, stored, ini);
        }
        ForceFolders(folderOf(fileName));
        ini.save(fileName);
    } catch (const Error &error) {
        // Nor in the way of leaving; the former file is still there.
        qWarning("%s", error.what());
    }
}

void TEdxNavBar::RemoveItemLinks(const SideBarItem &item)
{
    unlink(item);
    refresh();
}
