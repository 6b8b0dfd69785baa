#pragma once

// Commands, and the menus that show them. In Qt a menu item is its action.

#include "business/ControlBinding.h"

#include <QAction>
#include <QMenu>
#include <QPointer>

class TEActionList;

/// A command with an execute and an update handler. No exception leaves either.
///
/// The update handler runs whenever the event loop is idle, so it must be cheap: no SQL. It also runs just
/// before the action executes, so a state that has gone stale never lets a command through. When two actions
/// answer one key, that of the innermost widget around the focus wins.
class TEAction : public QAction {
    Q_OBJECT
public:
    using ExecuteHandler = std::function<void()>;
    using UpdateHandler = std::function<void(TEAction &action)>;

    explicit TEAction(QObject *owner = nullptr);

    ExecuteHandler OnExecute;
    UpdateHandler OnUpdate;
    int Tag = 0;

    /// False when it is disabled once updated, or when its handler failed.
    bool Execute();
    /// A handler that throws disables the action; the user is told once.
    void Update();

    TEActionList *ActionList() const;
    /// A position in the pictures of its list, or in the shared ones; -1 for none.
    int ImageIndex() const { return imageIndex_; }
    void SetImageIndex(int index);

    /// Set while its tool bar is on a hidden page. It changes nothing by itself: see `IsActionActive`.
    bool Suspended() const { return suspended_; }
    void SetSuspended(bool suspended) { suspended_ = suspended; }

protected:
    bool event(QEvent *event) override;

private:
    friend class TEActionList;

    QPointer<QObject> list_;
    int imageIndex_ = -1;
    bool suspended_ = false;
    bool updateFailed_ = false;
};

/// The actions of a window or a control. Their keys work, and they are kept up to date, while that widget
/// is visible.
class TEActionList : public QObject {
    Q_OBJECT
public:
    /// Belongs to `owner`.
    explicit TEActionList(QWidget *owner);
    ~TEActionList() override;

    QWidget *Owner() const;
    const QList<TEAction *> &Actions() const { return actions_; }
    TEAction *Find(const QString &name) const;
    /// Takes it out of the list that it was in. An action that is deleted leaves its list by itself.
    void Add(TEAction *action);
    void Update();

    /// The shared pictures unless set.
    const ImageSource &Images() const { return images_; }
    void SetImages(ImageSource images);

private:
    void remove(TEAction *action);

    QList<TEAction *> actions_;
    ImageSource images_;
};

/// Brings its actions up to date whenever it opens.
class TEPopupMenu : public QMenu {
    Q_OBJECT
public:
    explicit TEPopupMenu(QWidget *parent = nullptr);
};

struct ActionSpec {
    QString name;
    QString caption;
    int imageIndex = -1;
    TEAction::ExecuteHandler execute;
    TEAction::UpdateHandler update;
};

/// The action of that name in `list`, made when there is none (it then belongs to the list's owner), with
/// the given caption, picture and handlers.
TEAction *InitAction(TEActionList &list, ActionSpec spec);

struct MenuItemSpec {
    QString name;
    QString caption;
    TEAction::ExecuteHandler click;
    QKeySequence shortcut;
    int tag = 0;
};

/// Appends an item that belongs to `menu`; the caption "-" makes a separator.
TEAction *AddMenuItem(QMenu &menu, MenuItemSpec spec);
/// Appends `action`, whose hint becomes its caption. An empty caption or shortcut keeps the action's own.
void AddActionMenuItem(QMenu &menu, QAction &action, const QString &caption = {},
                       const QKeySequence &shortcut = {});
TEPopupMenu *addSubMenu(QMenu &menu, const QString &name, const QString &caption);

/// False only for a suspended `TEAction`. Update handlers ask before they enable anything.
bool IsActionActive(const QAction &action);

/// What happens when the event loop is idle. Tests, whose loop never is, call it themselves.
void updateActions();

/// "&Ouvrir" gives "Ouvrir", "A && B" gives "A & B".
QString withoutAccelerator(QString caption);

// The rest of the interface, which nothing in the program calls.

void SetActionsEnabled(TEActionList &list, bool enabled);
