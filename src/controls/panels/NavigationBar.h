#pragma once

#include "widgets/bars/SideBar.h"

/// The side bar of the main window, which remembers how the user arranged it. Groups and items are known
/// by their names; what the file doesn't mention stays where the program put it.
class TEdxNavBar : public SideBar {
    Q_OBJECT
public:
    using SideBar::SideBar;

    /// Neither throws: without its file the bar merely has the program's arrangement.
    void LoadLayout(const QString &fileName);
    /// The links of `excludedGroups` are not stored; their place and state are.
    void SaveLayout(const QString &fileName, const QList<const SideBarGroup *> &excludedGroups = {}) const;

    void RemoveItemLinks(const SideBarItem &item);

    // The rest of the interface, which nothing in the program calls.

    void LockGroup(SideBarGroup &group) { group.locked = true; }
    void RecalcLayout() { refresh(); }
};
