#include "widgets/editing/Refusals.h"

#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Value.h"
#include "widgets/editing/EditKeys.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFocusEvent>
#include <QLabel>
#include <QPointer>
#include <QScopedValueRollback>
#include <QScreen>
#include <QTimer>
#include <QToolTip>

namespace {

constexpr char PassesProperty[] = "passesEntries";
constexpr char PlaceProperty[] = "entryPlace";

int refusalsTold = 0;
bool dropping = false;
QList<RefusedEntry> remembered;

EntryPlace entryPlaceOf(QWidget &edit)
{
    const QVariant cell = edit.property(PlaceProperty);
    return cell.isValid() ? cell.value<EntryPlace>() : EntryPlace{.control = &edit};
}

void forget(const EntryPlace &place)
{
    remembered.removeIf([&](const RefusedEntry &entry) { return entry.place == place; });
}

/// While it lives, an error message counts as a refusal: that is how a record turns down an unknown code.
class RefusalWatch : public Prompts {
public:
    RefusalWatch() : shown_(prompts()), former_(installPrompts(this)) {}
    ~RefusalWatch() override { installPrompts(former_); }
    Q_DISABLE_COPY_MOVE(RefusalWatch)

    Answer show(const Message &message) override
    {
        refusalsTold += message.kind == MessageKind::Error;
        return shown_.show(message);
    }
    ErrorListAnswer showErrors(const TAppErrors &errors, const ErrorListOptions &options) override
    {
        return shown_.showErrors(errors, options);
    }
    QString chooseFile(const FileChoice &choice) override { return shown_.chooseFile(choice); }
    std::optional<QString> askText(const TextRequest &request) override { return shown_.askText(request); }
    bool showProgress(const Progress &progress) override { return shown_.showProgress(progress); }
    void hideProgress() override { shown_.hideProgress(); }
    void setBusy(bool busy) override { shown_.setBusy(busy); }

private:
    Prompts &shown_;
    Prompts *const former_;
};

class RefusalTeller : public RefusalWatch {
public:
    explicit RefusalTeller(QWidget &edit) : edit_(edit), typed_(edit.property("text").toString()) {}

    Answer show(const Message &message) override
    {
        if (message.kind != MessageKind::Error)
            return RefusalWatch::show(message);
        tellRefusal(edit_, typed_, message.text);
        return Answer::Ok;
    }

private:
    QWidget &edit_;
    const QString typed_;
};

/// A window has one at most. A tool tip would go with the next change of focus.
class RefusalTip : public QLabel {
public:
    RefusalTip(QWidget &edit, const QString &reason)
        : QLabel(edit.window(), Qt::ToolTip | Qt::WindowTransparentForInput), place_(placeOf(edit))
    {
        setObjectName(Name);
        setTextFormat(Qt::PlainText);
        setText(reason);
        setPalette(QToolTip::palette());
        setForegroundRole(QPalette::ToolTipText);
        setBackgroundRole(QPalette::ToolTipBase);
        setFrameShape(QFrame::Box);
        setMargin(fontMetrics().height() / 4);
        adjustSize();
        const QPoint above = edit.mapToGlobal(QPoint(0, -height()));
        const QRect screen = edit.screen()->availableGeometry();
        move(std::max(screen.left(), std::min(above.x(), screen.right() + 1 - width())), above.y());
        // The editor of a cell may have closed.
        QWidget &held = isInCell(edit) && edit.parentWidget() ? *edit.parentWidget() : edit;
        setVisible(held.isVisible());
        held.installEventFilter(this);
        edit.window()->installEventFilter(this);
        QTimer::singleShot(std::chrono::seconds(6), this, &QObject::deleteLater);
    }

    static RefusalTip *around(const QWidget &edit)
    {
        return static_cast<RefusalTip *>(
            edit.window()->findChild<QLabel *>(Name, Qt::FindDirectChildrenOnly));
    }
    /// By its place, since a cell gets a new editor each time.
    bool isAbout(const QWidget &edit) const { return place_ == placeOf(edit); }
    void withdraw()
    {
        setObjectName({});
        hide();
        deleteLater();
    }

private:
    static constexpr char Name[] = "refusal";
    static QPoint placeOf(const QWidget &edit) { return edit.mapTo(edit.window(), QPoint()); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Hide || event->type() == QEvent::WindowBlocked)
            withdraw();
        return false;
    }

    const QPoint place_;
};

/// A click moves the focus before its press arrives, so the edit has been left, and has had its say, by then.
class ButtonGuard : public QObject {
public:
    using QObject::QObject;

private:
    static constexpr char ToldAtLeaving[] = "toldAtLeaving";

    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (!watched->isWidgetType())
            return false;
        auto *widget = static_cast<QWidget *>(watched);
        switch (event->type()) {
        case QEvent::FocusOut:
            if (static_cast<QFocusEvent *>(event)->reason() == Qt::MouseFocusReason)
                widget->window()->setProperty(ToldAtLeaving, told());
            return false;
        case QEvent::WindowBlocked: ++messagesShown_; return false;
        case QEvent::KeyPress:
        case QEvent::Wheel: widget->window()->setProperty(ToldAtLeaving, {}); return false;
        case QEvent::MouseButtonPress: return stopsPress(*widget);
        case QEvent::Shortcut: return qobject_cast<QAbstractButton *>(widget) && isStoppedByEntry(*widget);
        default: return false;
        }
    }

    int told() const { return refusalsTold + messagesShown_; }

    bool stopsPress(QWidget &pressed) const
    {
        const QVariant atLeaving = pressed.window()->property(ToldAtLeaving);
        pressed.window()->setProperty(ToldAtLeaving, {});
        auto *button = qobject_cast<QAbstractButton *>(&pressed);
        if (!button || !atLeaving.isValid() || atLeaving.toInt() == told())
            return false;
        if (passesEntries(*button))
            QMetaObject::invokeMethod(button, &QAbstractButton::click, Qt::QueuedConnection);
        return true;
    }

    int messagesShown_ = 0;
};

} // namespace

void setEntryPlace(QWidget &edit, const EntryPlace &place)
{
    edit.setProperty(PlaceProperty, QVariant::fromValue(place));
}

void tellRefusal(QWidget &edit, const QString &typed, const QString &reason)
{
    if (dropping)
        return;
    ++refusalsTold;
    const EntryPlace place = entryPlaceOf(edit);
    forget(place);
    remembered.append({place, typed, reason});
    QApplication::beep();
    if (RefusalTip *former = RefusalTip::around(edit))
        former->withdraw();
    new RefusalTip(edit, reason);
}

void withdrawRefusal(QWidget &edit)
{
    forget(entryPlaceOf(edit));
    if (RefusalTip *tip = RefusalTip::around(edit); tip && tip->isAbout(edit))
        tip->withdraw();
}

void forgetRefusedText(const QWidget &grid, const QString &text)
{
    const QString words = text.trimmed();
    if (words.isEmpty() || convertValue<double>(words))
        return;
    remembered.removeIf([&](const RefusedEntry &entry) {
        return entry.place.control == &grid && sameText(entry.typed.trimmed(), words);
    });
}

void tellErrorsAsRefusals(QWidget &edit, const std::function<void()> &commit)
{
    const RefusalTeller teller(edit);
    commit();
}

QList<RefusedEntry> refusedEntries(const QWidget &window)
{
    remembered.removeIf([](const RefusedEntry &entry) { return !entry.place.control; });
    QList<RefusedEntry> entries = remembered;
    entries.removeIf([&](const RefusedEntry &entry) { return !window.isAncestorOf(entry.place.control); });
    return entries;
}

void forgetRefusals(const QWidget &window)
{
    for (const RefusedEntry &entry : refusedEntries(window))
        forget(entry.place);
}

bool keepsTyping(const std::function<void()> &commit)
{
    const int before = refusalsTold;
    const RefusalWatch watch;
    commit();
    return refusalsTold == before;
}

void dropsTyping(const std::function<void()> &cancel)
{
    const QScopedValueRollback quiet(dropping, true);
    cancel();
}

bool isStoppedByEntry(const QObject &command)
{
    auto *entry = dynamic_cast<JudgedEntry *>(QApplication::focusWidget());
    return entry && !passesEntries(command) && entry->refusesEntry();
}

void letPassEntries(QObject &command)
{
    command.setProperty(PassesProperty, true);
}

bool passesEntries(const QObject &command)
{
    return command.property(PassesProperty).toBool();
}

void guardButtons()
{
    static QPointer<ButtonGuard> guard;
    if (!guard) {
        guard = new ButtonGuard(qApp);
        qApp->installEventFilter(guard);
    }
}
