#pragma once

// Lists for menus (recent files, windows, tool bars), and tool bars made from a control's menu.

#include "business/ControlBinding.h"
#include "widgets/bars/Bars.h"

#include <QWidget>

class QMdiArea;
class TEAction;

/// Recently used entries, the latest first, none twice whatever its case. "-" is a separator.
class TMRUStringList {
public:
    static constexpr int Limit = 20;

    const QStringList &Strings() const { return strings_; }
    /// Takes the first that fit.
    void Assign(const QStringList &strings);
    /// Both drop the last entry of a full list and give the new position; -1 for an empty text.
    int Add(const QString &text);
    int AddItem(const QString &text);
    void Remove(const QString &text);

    int Capacity() const { return capacity_; }
    /// More than `Limit` is ignored.
    void SetCapacity(int capacity);

private:
    bool makeRoomFor(const QString &text);

    QStringList strings_;
    int capacity_ = 5;
};

/// The recent entries as a menu item. It is kept in an ini file when both its name and a section are set,
/// else under `RegKey` in the user's settings when that is set.
class TBarListMRU : public BarList {
public:
    using BarList::BarList;
    ~TBarListMRU() override;

    TMRUStringList Items;
    bool ShowCheck = false;
    QString IniFileName;
    QString IniSection;
    QString RegKey;
    bool AutoLoad = true;
    bool AutoSave = true;

    int MaxMRUItems() const { return Items.Capacity(); }
    void SetMaxMRUItems(int count) { Items.SetCapacity(count); }
    /// The entry chosen last; empty when there is none.
    QString GetSelected() const;

    /// An empty argument stands for the property. They throw, and leave the list alone, when a name is
    /// missing.
    void LoadFromIni(const QString &fileName = {}, const QString &section = {});
    void SaveToIni(const QString &fileName = {}, const QString &section = {}) const;
    void LoadFromRegistry(const QString &key = {});
    void SaveToRegistry(const QString &key = {}) const;

    // The rest of the interface, which nothing in the program calls.

    /// To be called once the storage is set: with `AutoLoad`, reads what was stored, if anything was.
    void Loaded();

protected:
    void fill(QMenu &menu) override;

private:
    bool usesIni() const { return !IniFileName.isEmpty() && !IniSection.isEmpty(); }
};

/// The open child windows, the active one ticked.
class TBarListWindows : public BarList {
public:
    using BarList::BarList;

    /// Choosing an entry brings its window forward.
    bool AutoShowHide = true;

    void SetWindows(QMdiArea *area);

protected:
    void fill(QMenu &menu) override;

private:
    QPointer<QWidget> area_;
};

/// The tool bars of its manager, the visible ones ticked.
class TBarListBars : public BarList {
public:
    explicit TBarListBars(const QString &caption);

    /// Choosing an entry shows or hides its bar.
    bool AutoShowHide = true;

protected:
    void fill(QMenu &menu) override;
};

/// A strip that holds tool bars inside a window.
class TEdxBarDockControl : public QWidget, public IEBarDockActions {
    Q_OBJECT
public:
    /// Without a manager it makes its own.
    explicit TEdxBarDockControl(QWidget *parent, BarManager *manager = nullptr);
    ~TEdxBarDockControl() override;

    BarManager &Manager() const { return *manager_; }
    QList<Bar *> Bars() const;

    void SuspendActions() override;
    /// An action that several of its bars share flips once.
    void ToggleActions() override;
    void ResumeActions();

private:
    QPointer<BarManager> manager_;
};

BarStyle BarManagerStyleForOS();

struct MenuBarOptions {
    bool showCaptions = false;
    QList<QAction *> checkedItems; ///< their buttons stay down
    BarManager *manager = nullptr; ///< for a new dock; none: one of its own
    ImageSource images;            ///< none: the actions keep their pictures
};

/// A dock at the top of `parent`'s layout (the caller places it when there is none), with one flat bar of
/// the actions of `menu` and its sub-menus. Items that belong to no action list are left out.
TEdxBarDockControl *CreateBarDockFromMenu(QWidget &parent, const QMenu &menu,
                                          const MenuBarOptions &options = {});
/// Such a bar takes the place of the other bars of the dock's manager, until it is removed.
Bar *AddBarFromMenu(TEdxBarDockControl &dock, const QMenu &menu, const MenuBarOptions &options = {});
void RemoveMenuBar(TEdxBarDockControl &dock, Bar *&bar);
