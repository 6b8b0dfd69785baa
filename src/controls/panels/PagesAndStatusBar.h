#pragma once

// Page control, tabs, status bar and list view.

#include "business/ControlBinding.h"

#include <QStatusBar>
#include <QTabBar>
#include <QTabWidget>
#include <QTreeWidget>

/// 1 for Ctrl+Page Down, which turns to the next tab, and -1 for Ctrl+Page Up; 0 for any other key.
int tabStepOf(const QKeyEvent &key);

/// Pages behind one row of tabs. Only the tool bars of the pages that are shown keep working actions, and
/// its help context is that of its active page.
class TEPageControl : public QTabWidget {
    Q_OBJECT
public:
    explicit TEPageControl(QWidget *parent = nullptr);
    ~TEPageControl() override;

    /// The page selected when it is first shown; -1 leaves the current one.
    int StartUpPageIndex = -1;
    /// False keeps the current page. It is asked for the user's changes and by `SetActivePage`.
    std::function<bool()> OnChanging;
    NotifyEvent OnChange;

    QWidget *ActivePage() const { return currentWidget(); }
    void SetActivePage(QWidget *page);
    /// So many steps further among those whose tabs can be chosen, in a ring.
    QWidget *PageBeside(int step) const;

    /// An action stays alive when any of the bars that hold it is on a page that is shown.
    void SuspendHiddenPageActions();
    /// Activates the pages, of this and inner page controls, on which `control` lies, if their tabs show.
    void ShowControl(QWidget &control);

    // The rest of the interface, which nothing in the program calls.

    void FocusControl(QWidget &control);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    bool mayChange();
    bool filterTabKey(QKeyEvent &event);
    void pageChanged();

    bool wasShown_ = false;
};

/// A row of tabs without pages: what they choose between lies beside it in the layout.
class TETabControl : public QTabBar {
    Q_OBJECT
public:
    explicit TETabControl(QWidget *parent = nullptr);

    NotifyEvent OnChange;
};

struct StatusPanel {
    int width = 50;
    Qt::Alignment alignment = Qt::AlignLeft;
    QString text;
    QIcon icon;
    QString hint;
};

/// A row of panels. While there is a message (the hint of a menu item is one), it covers the first.
class TEStatusBar : public QStatusBar {
    Q_OBJECT
public:
    explicit TEStatusBar(QWidget *parent = nullptr);

    /// The first of several panels takes the room that the others leave.
    bool AutoSizeFirstPanel = true;

    const QList<StatusPanel> &Panels() const { return panels_; }
    void AddPanel(StatusPanel panel);
    /// Both do nothing for a panel that isn't there.
    void SetPanelText(int index, const QString &text);
    void SetPanelIcon(int index, const QIcon &icon);
    QRect PanelRect(int index) const;

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void fitFirstPanel();

    QList<StatusPanel> panels_;
};

/// Lines with a small picture, in columns.
class TEListView : public QTreeWidget {
    Q_OBJECT
public:
    explicit TEListView(QWidget *parent = nullptr);

    /// The header shows from the first column on. The last column takes the room that is left.
    void AddColumn(const QString &caption, int width = 0);
    /// Appends a line with one of the shared pictures, and scrolls to it.
    QTreeWidgetItem *AddItem(const QString &text, int imageIndex = -1);
    /// Null when it is empty.
    QTreeWidgetItem *LastItem() const { return topLevelItem(topLevelItemCount() - 1); }

private:
    int columns_ = 0;
};
