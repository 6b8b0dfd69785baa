#pragma once

// A user at his screen: a bare main window that hosts navigators, with a keyboard and a mouse.

#include "screens/windows/ScreenRegistry.h"

#include <QMainWindow>
#include <QTimer>

/// Make it after the company, so that its windows close before that does. Keys go where the focus is, as real
/// ones do, and every step lets the event loop and the update handlers run. What can't be done throws.
///
///     Desk desk;
///     desk.open(Screen::listOf(RecordType::Unit));
///     desk.click("actAppend");
///     desk.fill({{"unID", "KG"}, {"unLib", "Kilo"}});
///     desk.picture("unit");
///     desk.press(Qt::Key_F8);
class Desk {
public:
    /// With `host`, the windows go into that area of a real main window instead.
    explicit Desk(QMdiArea *host = nullptr);
    ~Desk();
    Q_DISABLE_COPY_MOVE(Desk)

    template <class Window = TfrmNavigator>
    Window &open(int formId, const OpenRequest &request = {})
    {
        return as<Window>(opened(formId, request));
    }
    /// The modal window on top, else the active child.
    template <class Window = TfrmNavigator>
    Window &front() const
    {
        return as<Window>(&frontWidget());
    }
    /// Of the front window, by the name of its field or what `named` gave it.
    template <class Control = QWidget>
    Control &control(const QString &name) const
    {
        return as<Control>(findControl(name));
    }
    /// What that edit, list or label shows.
    QString text(const QString &name) const;
    /// The name of the control that has the focus.
    QString focused() const;
    /// Of the child windows, oldest first.
    QStringList captions() const;
    /// The rows of the front list as its grid shows them: "KG,Kilo|L,Litro".
    QString rows() const;

    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {});
    /// Any letters; "\t" is Tab and "\n" Enter.
    void type(const QString &text);
    void focus(const QString &name);
    /// Goes to each control, types over its text and leaves it.
    void fill(const QList<std::pair<QString, QString>> &entries);
    /// Clicks the button of that name or of the action of that name; runs an action that has none.
    void click(const QString &name);
    /// Whether the action of that name shows and is enabled.
    bool offers(const QString &actionName) const;

    /// `steps` run inside the next modal window that opens, and should close it; it is cancelled otherwise.
    /// Several wait in their order, and steps may add more. A modal window that nobody expects, or that
    /// leaves something `unexplained` or `outOfReach`, fails the test.
    void inDialog(std::function<void()> steps);
    /// Cancels the dialogs that nobody expects instead.
    bool cancelsDialogs = false;
    /// Lets what is pending happen.
    void settle() const;
    /// Saves the modal window on top, else the whole main window, as `name`.png in the folder that the
    /// environment variable TARVOS_PICTURES names. Without that variable it only paints.
    void picture(const QString &name) const;

    // What the bare main window has been told
    QStringList sideBar; ///< the names of the published actions that aren't main buttons
    WM_SHOWPOSITION position;

private:
    template <class T>
    static T &as(QWidget *widget)
    {
        auto *found = dynamic_cast<T *>(widget);
        CHECK_INVARIANT(found);
        return *found;
    }
    TfrmNavigator *opened(int formId, const OpenRequest &request);
    QWidget &frontWidget() const;
    QWidget *findControl(const QString &name) const;
    QAction *findAction(const QString &name) const;
    void watchDialogs();
    void runInDialog(QWidget &dialog);

    QMainWindow window_;
    Mailbox mailbox_;
    QTimer watch_;
    QList<std::function<void()>> expected_;
    QList<QPointer<QWidget>> served_;
};

/// What a newcomer to `window` misses: the hint of a tool button, the help page of a wizard's step.
QStringList unexplained(const QWidget &window);
/// What a user can't get at: a control that is cut or lies under another, a window that is larger than its
/// screen.
QStringList outOfReach(const QWidget &window);
/// The pairs of neighbours among `commands` that can't be told apart by their pictures once these are grey. A
/// command without a picture is nobody's neighbour.
QStringList lookalikes(const QList<QAction *> &commands);

/// Opens every registered screen, a record form on a new record, and turns to each of its pages and tabs.
/// Gives what is wrong: a message, a missing caption, a link without a field, an action without a caption, an
/// update handler that asks the database, lookalikes, what is `unexplained`, a control whose F1 leads to no
/// page about this screen. With TARVOS_PICTURES it leaves a picture of each page. `skipped` names the forms
/// that open only on a record; `prints`, if given, tells whether a print screen exists.
using PrintScreenQuery = std::function<bool(int number)>;
QStringList walkRegisteredScreens(Desk &desk, const QList<int> &skipped = {},
                                  const PrintScreenQuery &prints = {});

/// Runs each command that a registered screen offers, on a stored record where there is one. Questions get
/// their default answer and dialogs are cancelled. Gives the commands that lead to a screen that doesn't
/// exist.
QStringList findDeadEnds(Desk &desk, const QList<int> &skipped = {});
