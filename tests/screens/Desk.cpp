#include "tests/screens/Desk.h"

#include "controls/Registration.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/grids/ListGrid.h"
#include "foundation/data_sets/DataSet.h"
#include "screens/lists/ListWindow.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QDir>
#include <QMdiArea>
#include <QMdiSubWindow>

namespace {

QWidget &keyReceiver()
{
    QWidget *popup = QApplication::activePopupWidget();
    QWidget *receiver = !popup                 ? QApplication::focusWidget()
                        : popup->focusWidget() ? popup->focusWidget()
                                               : popup;
    receiver = receiver ? receiver : QApplication::activeWindow();
    CHECK_INVARIANT(receiver);
    return *receiver;
}

} // namespace

Desk::Desk(QMdiArea *host)
{
    [[maybe_unused]] static const bool hasLook = (applyLook(), true);
    registerControls();
    if (!host) {
        host = new QMdiArea;
        window_.setCentralWidget(host);
        window_.resize(1000, 680);
        window_.show();
        mailbox_.becomeMain();
    }
    setNavigatorArea(host);

    mailbox_.on<WM_SHOWPOSITION>([this](const auto &message) { position = message; });
    mailbox_.on<WM_CLOSEWINDOWS>([](auto &message) { message.noneLeft = closeNavigators(message.except); });
    mailbox_.on<WM_CLEARFORMACTIONS>([this](auto &) { sideBar.clear(); });
    mailbox_.on<WM_SHOWFORMACTIONS>([this](const auto &message) {
        sideBar.clear();
        for (const TNavigatorFormAction &entry : message.actions) {
            if (entry.Group != TNavigatorFormAction::Main)
                sideBar << entry.Action->objectName();
        }
    });
    QObject::connect(&watch_, &QTimer::timeout, [this] { watchDialogs(); });
    watch_.start(1);
    settle();
}

Desk::~Desk()
{
    for (TfrmNavigator *window : childNavigators())
        delete (window->childWindow() ? static_cast<QWidget *>(window->childWindow()) : window);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    setNavigatorArea(nullptr);
    QTest::qVerify(expected_.isEmpty(), "every expected dialog has opened", "", __FILE__, __LINE__);
}

void Desk::settle() const
{
    QCoreApplication::processEvents();
    if (!QApplication::activeModalWidget())
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    // Without a window manager nobody gives the focus back when a dialog has gone.
    QWidget *top = dialogParent();
    if (top && !QApplication::activePopupWidget() && QApplication::activeWindow() != top)
        top->activateWindow();
    QCoreApplication::processEvents();
    updateActions();
}

TfrmNavigator *Desk::opened(int formId, const OpenRequest &request)
{
    TfrmNavigator *window = OpenNavigator(formId, request);
    if (!window)
        throw Error(
            QString("Screen %1 didn't open: %2").arg(formId).arg(scriptedPrompts().shown.join(" / ")));
    settle();
    return window;
}

QWidget &Desk::frontWidget() const
{
    QWidget *modal = QApplication::activeModalWidget();
    return as<QWidget>(modal ? modal : activeNavigator());
}

QWidget *Desk::findControl(const QString &name) const
{
    QWidget *found = frontWidget().findChild<QWidget *>(name);
    if (!found)
        throw Error(frontWidget().objectName() + " has no control " + name);
    return found;
}

QString Desk::text(const QString &name) const
{
    const QWidget &shown = control(name);
    for (const char *property : {"currentText", "plainText", "text"}) {
        if (const QVariant value = shown.property(property); value.isValid())
            return valueAs<QString>(value);
    }
    throw Error(name + " shows no text");
}

QString Desk::focused() const
{
    const QWidget *widget = QApplication::focusWidget();
    const auto *button = qobject_cast<const TESpeedButton *>(widget);
    return button && button->Action() ? button->Action()->objectName()
           : widget                   ? widget->objectName()
                                      : QString();
}

QStringList Desk::captions() const
{
    QStringList captions;
    for (const TfrmNavigator *window : childNavigators())
        captions << window->windowTitle();
    return captions;
}

QString Desk::rows() const
{
    const TfrmNDList &list = front<TfrmNDList>();
    const TEADODataSet &data = list.GetDataSet();
    QStringList rows;
    for (int row = 0; row < data.rowCount(); ++row) {
        QStringList cells;
        for (const GridColumn &column : list.Grid().Columns()) {
            if (column.Visible)
                cells << column.displayText(data.value(row, data.requireField(column.FieldName)));
        }
        rows << cells.join(',');
    }
    return rows.join('|');
}

void Desk::press(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    QTest::keyClick(&keyReceiver(), key, modifiers);
    settle();
}

void Desk::type(const QString &text)
{
    for (const QChar letter : text) {
        if (letter == '\t' || letter == '\n')
            press(letter == '\t' ? Qt::Key_Tab : Qt::Key_Return);
        else
            QTest::sendKeyEvent(QTest::Click, &keyReceiver(), Qt::Key(letter.toUpper().unicode()),
                                QString(letter), {});
    }
    settle();
}

void Desk::focus(const QString &name)
{
    QWidget &target = control(name);
    front<ScreenWindow>().focusControl(target);
    settle();
    if (!target.hasFocus())
        throw Error(name + " takes no focus");
}

void Desk::fill(const QList<std::pair<QString, QString>> &entries)
{
    for (const auto &[name, text] : entries) {
        focus(name);
        press(Qt::Key_A, Qt::ControlModifier);
        if (text.isEmpty())
            press(Qt::Key_Delete);
        type(text + '\t');
        if (QWidget *droppedDown = QApplication::activePopupWidget())
            droppedDown->close();
    }
}

QAction *Desk::findAction(const QString &name) const
{
    return frontWidget().findChild<QAction *>(name);
}

bool Desk::offers(const QString &actionName) const
{
    updateActions();
    const QAction *action = findAction(actionName);
    return action && action->isVisible() && action->isEnabled();
}

void Desk::click(const QString &name)
{
    settle();
    QAction *action = findAction(name);
    for (QAbstractButton *button : frontWidget().findChildren<QAbstractButton *>()) {
        const auto *speed = qobject_cast<TESpeedButton *>(button);
        const bool isIt = button->objectName() == name || (action && speed && speed->Action() == action);
        if (isIt && button->isVisible() && button->isEnabled()) {
            QTest::mouseClick(button, Qt::LeftButton);
            return settle();
        }
    }
    if (!offers(name))
        throw Error(name + " isn't offered");
    action->trigger();
    settle();
}

void Desk::inDialog(std::function<void()> steps)
{
    expected_ << std::move(steps);
}

void Desk::watchDialogs()
{
    served_.removeIf([](const QPointer<QWidget> &dialog) { return !dialog || !dialog->isVisible(); });
    QWidget *dialog = QApplication::activeModalWidget();
    if (!dialog || served_.contains(dialog) || dialog->objectName() == "TfrmProgress")
        return;
    served_ << dialog;
    // Not from within the timer, which couldn't fire again for a dialog that these steps open.
    QTimer::singleShot(0, dialog, [this, dialog] { runInDialog(*dialog); });
}

void Desk::runInDialog(QWidget &dialog)
{
    const QPointer<QWidget> alive = &dialog;
    const QString failure = errorOf([&] {
        if (expected_.isEmpty() && !cancelsDialogs)
            throw Error("Nobody expects the dialog " + dialog.objectName() + " " + dialog.windowTitle());
        picture("dialog-" + dialog.objectName());
        if (const QStringList missing = unexplained(dialog) + outOfReach(dialog); !missing.isEmpty())
            throw Error(dialog.objectName() + ": " + missing.join(", "));
        if (expected_.isEmpty())
            return;
        expected_.takeFirst()();
    });
    if (!failure.isEmpty())
        QTest::qFail(qPrintable(failure), __FILE__, __LINE__);
    if (alive && alive->isVisible()) {
        if (auto *running = qobject_cast<QDialog *>(alive))
            running->setResult(QDialog::Rejected);
        alive->hide();
    }
}

void Desk::picture(const QString &name) const
{
    settle();
    const QPixmap picture = dialogParent()->grab();
    const QString folder = qEnvironmentVariable("TARVOS_PICTURES");
    if (!folder.isEmpty())
        CHECK_INVARIANT(QDir().mkpath(folder) && picture.save(folder + '/' + name + ".png"));
}
