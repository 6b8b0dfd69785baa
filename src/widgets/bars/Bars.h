#pragma once

// Menus and tool bars that the user can rearrange. The program declares named items and links them into
// bars and sub-menus; the widgets follow the links. An item may be linked in several places.
//
//     BarItem &open = bars.addButton("FileOpen", *actFileOpen, files);
//     BarSubMenu &file = bars.addSubMenu("File", caption, menus);
//     file.add(open, {.beginsGroup = true});
//     bars.addMenuBar("Menus", caption, mainWindow).add(file);

#include <QAction>
#include <QPointer>

#include <memory>

class BarManager;
class IniFile;
class QMainWindow;
class QMenu;
class QToolBar;

/// A heading under which the user finds items when he customises the bars.
struct BarCategory {
    QString caption;
    bool itemsVisible = true;
    bool offered = true;
};

/// What can be linked. This base is a button: it shows and runs its action, and is gone with it.
class BarItem {
public:
    explicit BarItem(QAction *action) : action_(action) {}
    virtual ~BarItem() = default;
    Q_DISABLE_COPY_MOVE(BarItem)

    const QString &name() const { return name_; }
    /// -1 for none.
    int category() const { return category_; }
    QAction *action() const { return action_; }
    /// An invisible item shows nowhere, whatever its links say.
    bool isVisible() const;
    void setVisible(bool visible);

    virtual void addTo(QMenu &menu);

protected:
    BarManager &manager() const { return *manager_; }
    void setAction(QAction *action) { action_ = action; }

private:
    friend class BarManager;

    BarManager *manager_ = nullptr;
    QString name_;
    int category_ = -1;
    bool visible_ = true;
    QPointer<QAction> action_;
};

/// An item that opens a menu, which is filled each time.
class BarPopup : public BarItem {
public:
    explicit BarPopup(const QString &caption);
    ~BarPopup() override;

    QMenu &menu() const { return *menu_; }

protected:
    virtual void fill(QMenu &menu) = 0;

private:
    std::unique_ptr<QMenu> menu_;
};

/// An item that stands for a changing list of entries.
class BarList : public BarPopup {
public:
    using BarPopup::BarPopup;

    /// The entries go into a sub-menu of their own, not where the item stands. On a bar they always do.
    bool AddToSubMenu = false;
    /// An entry was chosen. What it throws is shown to the user.
    std::function<void()> OnClick;

    /// The position of the entry chosen last; -1 at first.
    int ItemIndex() const { return itemIndex_; }
    void SetItemIndex(int index) { itemIndex_ = index; }

    void addTo(QMenu &menu) override;

protected:
    /// `chosen` runs before `OnClick`.
    QAction *addEntry(QMenu &menu, int index, const QString &caption, std::function<void()> chosen = {});

private:
    int itemIndex_ = -1;
};

struct BarLinkOptions {
    bool visible = true;
    bool beginsGroup = false;
};

struct BarLink {
    BarItem *item = nullptr;
    bool visible = true;
    bool beginsGroup = false;
    bool addedByUser = false; ///< only such a link is ever removed; one of the program is hidden
};

/// The content of a bar or a sub-menu.
class BarLinks {
public:
    virtual ~BarLinks() = default;

    const QList<BarLink> &links() const { return links_; }
    void setLinks(QList<BarLink> links);
    /// -1 when it isn't linked here.
    int indexOf(const BarItem &item) const;

    void add(BarItem &item, BarLinkOptions options = {}) { insert(int(links_.size()), item, options); }
    void insert(int position, BarItem &item, BarLinkOptions options = {});
    /// In the first place when `after` isn't linked here.
    void insertAfter(const BarItem &after, BarItem &item, BarLinkOptions options = {});

protected:
    virtual void linksChanged() {}
    /// The links to show. A hidden one hands the start of its group on to the next.
    QList<BarLink> shownLinks() const;

private:
    QList<BarLink> links_;
};

class BarSubMenu : public BarPopup, public BarLinks {
public:
    using BarPopup::BarPopup;

protected:
    void fill(QMenu &menu) override;
};

/// The menu bar or a tool bar.
class Bar : public BarLinks {
public:
    ~Bar() override;

    const QString &name() const { return name_; }
    QString caption() const;
    bool isMainMenu() const { return !toolBar(); }
    bool isVisible() const;
    void setVisible(bool visible);

    /// Null once its window has gone.
    QWidget *widget() const { return widget_; }
    QToolBar *toolBar() const;

private:
    friend class BarManager;

    Bar(BarManager &manager, QString name, QWidget *widget);
    void linksChanged() override;

    BarManager &manager_;
    QString name_;
    QPointer<QWidget> widget_;
};

enum class BarStyle { Standard, Flat };

/// Owns items and bars, and keeps the user's arrangement of them as readable text.
class BarManager : public QObject {
public:
    explicit BarManager(QObject *owner = nullptr);
    ~BarManager() override;

    int addCategory(BarCategory category);
    const QList<BarCategory> &categories() const { return categories_; }

    /// Names identify items and bars in a saved layout.
    BarItem &addButton(const QString &name, QAction &action, int category = -1);
    BarSubMenu &addSubMenu(const QString &name, const QString &caption, int category = -1);
    template <class List>
    List &addList(const QString &name, const QString &caption, int category = -1)
    {
        return static_cast<List &>(adopt(std::make_unique<List>(caption), name, category));
    }
    QList<BarItem *> items() const;
    BarItem *findItem(const QString &name) const;
    BarSubMenu *findSubMenu(const QString &name) const;

    Bar &addMenuBar(const QString &name, const QString &caption, QMainWindow &window);
    /// In a main window the user can move it to any edge; in any other `host` it joins the layout.
    Bar &addToolBar(const QString &name, const QString &caption, QWidget &host);
    void removeBar(Bar &bar);
    QList<Bar *> bars() const;
    Bar *findBar(const QString &name) const;

    void setStyle(BarStyle style);
    /// For the tool bars of a main window.
    void setShowCaptions(bool show);
    /// The hint of a tool button names its key too.
    void setShowHints(bool show) { showHints_ = show; }

    IniFile layout() const;
    /// Names that no longer exist are skipped. A link that the layout doesn't know appears behind the link
    /// that the program put before it.
    void applyLayout(const IniFile &layout);
    /// Both throw when the file can't be written or read. A missing file changes nothing.
    void saveLayout(const QString &fileName) const;
    void loadLayout(const QString &fileName);

    /// Shows the dialog in which the user rearranges the bars and menus.
    void customize(QWidget *parent);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    friend class Bar;
    friend class BarItem;

    BarItem &adopt(std::unique_ptr<BarItem> item, const QString &name, int category);
    Bar &adopt(const QString &name, const QString &caption, QWidget *widget);
    void dress(QToolBar &toolBar);
    void refreshBars();

    QList<BarCategory> categories_;
    std::vector<std::unique_ptr<BarItem>> items_;
    std::vector<std::unique_ptr<Bar>> bars_;
    BarStyle style_ = BarStyle::Flat;
    bool showCaptions_ = false;
    bool showHints_ = true;
};

/// `text` for a menu or a tab, where a single "&" would mark a key.
QString withLiteralAmpersands(QString text);
