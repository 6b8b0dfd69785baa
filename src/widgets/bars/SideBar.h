#pragma once

#include <QAction>
#include <QListWidget>
#include <QPointer>

#include <memory>

/// A command of the side bar. It is grey while its action is disabled, and once that is gone; it hides with
/// it.
struct SideBarItem {
    QString name;
    QPointer<QAction> action;
    QString caption; ///< empty: that of the action
    QIcon smallIcon; ///< null: that of the action
    QIcon largeIcon; ///< null: the small one
};

struct SideBarGroup {
    QString name;
    QString caption;
    QIcon icon;
    bool largeImages = false;
    bool expanded = true;
    bool visible = true;
    bool locked = false; ///< neither it nor its links can be dragged, and nothing can be dropped on it
    QList<SideBarItem *> links;
    /// For links that change with the work: what follows leaves room for so many, and for the longest list
    /// that there has been. 0 for other links.
    int roomForLinks = 0;
    int mostRoom = 0; ///< that they have taken, in pixels
};

/// Groups of commands, one under the other. The user folds a group by its header, and drags groups and links
/// into another order; a link dropped on the header of another group goes to its end.
///
/// A command runs from the event loop, so it may rebuild or delete the bar. Whoever changes the members of a
/// group or an item calls `refresh`.
class SideBar : public QListWidget {
    Q_OBJECT
public:
    explicit SideBar(QWidget *parent = nullptr);
    ~SideBar() override;

    SideBarGroup &addGroup(SideBarGroup group);
    QList<SideBarGroup *> groups() const;
    SideBarGroup *findGroup(const QString &name) const;
    void moveGroup(SideBarGroup &group, int position);
    /// Its header stands out.
    void setActiveGroup(const SideBarGroup *group);

    /// Linked at the end of `group`.
    SideBarItem &addItem(SideBarGroup &group, SideBarItem item);
    QList<SideBarItem *> items() const;
    SideBarItem *findItem(const QString &name) const;
    /// Deletes the items linked in `group`, with their links in other groups.
    void deleteItems(SideBarGroup &group);
    /// Deletes all groups and items.
    void clear();

    void refresh();
    /// Takes the focus, or gives it back to where it came from, as Escape and running a link do too.
    void toggleFocus();
    /// Where a link, or with -1 the header, is in the viewport; empty when it isn't shown.
    QRect rectOf(const SideBarGroup &group, int link = -1) const;

protected:
    void unlink(const SideBarItem &item);

    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *) override {}
    bool viewportEvent(QEvent *event) override;

private:
    class Look;

    struct Row {
        SideBarGroup *group = nullptr;
        int link = -1;
        SideBarItem *item = nullptr; ///< null for a header, and for the room that a group keeps

        bool operator==(const Row &) const = default;
    };

    void keepRoom(SideBarGroup &group, int rowBelow);
    Row rowAt(QPoint position) const;
    void activate(Row row);
    void giveFocusBack();
    bool canDrop(const Row &dragged, const Row &target) const;
    void drop(const Row &dragged, const Row &target, bool below);

    std::vector<std::unique_ptr<SideBarGroup>> groups_;
    std::vector<std::unique_ptr<SideBarItem>> items_;
    const SideBarGroup *activeGroup_ = nullptr;
    QList<Row> rows_;
    Row hot_;
    Row pressed_;
    QPoint pressedAt_;
    bool dragging_ = false;
    QRect dropMark_;
    QPointer<QWidget> cameFrom_;
};
