// A user's hand, for programs that know nothing of tests. Qt loads this plug-in into a program that is
// started with
//
//     QT_QPA_GENERIC_PLUGINS="hand:click Siguiente >;close ChartWidget"
//
// It takes one step after the other, each as soon as what it names has been painted: it clicks the button
// with that caption, or closes the window in which a widget of that class stands. When a step stays
// impossible, it writes what is on the screen and ends the program.

#include <QAbstractButton>
#include <QApplication>
#include <QGenericPlugin>
#include <QLabel>
#include <QTimer>

#include <cstdlib>

namespace {

constexpr std::chrono::seconds Patience(60);
constexpr int GaveUp = 99;

class Hand : public QObject {
public:
    explicit Hand(const QString &steps) : steps_(steps.split(';'))
    {
        patience_.callOnTimeout([this] { giveUp(); });
        patience_.start(Patience);
        qApp->installEventFilter(this);
    }

private:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() == QEvent::Paint && watched->isWidgetType() && !reaching_ && !steps_.isEmpty() &&
            isNext(*static_cast<QWidget *>(watched))) {
            reaching_ = true;
            QMetaObject::invokeMethod(
                watched, [this, watched] { take(*static_cast<QWidget *>(watched)); }, Qt::QueuedConnection);
        }
        return false;
    }

    QString target() const { return steps_.first().section(' ', 1); }
    bool closes() const { return steps_.first().startsWith("close "); }

    bool isNext(const QWidget &widget) const
    {
        if (closes())
            return widget.inherits(qPrintable(target()));
        const auto *button = qobject_cast<const QAbstractButton *>(&widget);
        return button && button->isEnabled() && button->text().remove('&') == target();
    }

    void take(QWidget &widget)
    {
        // What the step opens may run an event loop of its own.
        const bool closing = closes();
        steps_.removeFirst();
        reaching_ = false;
        patience_.start();
        if (closing)
            widget.window()->close();
        else
            static_cast<QAbstractButton &>(widget).click();
    }

    void giveUp() const
    {
        qCritical("No way to: %s", qUtf8Printable(steps_.join("; ")));
        for (const QWidget *widget : QApplication::allWidgets()) {
            if (const auto *label = qobject_cast<const QLabel *>(widget); label && label->isVisible())
                qCritical("%s: %s", qUtf8Printable(label->window()->windowTitle()),
                          qUtf8Printable(label->text()));
        }
        std::_Exit(GaveUp);
    }

    QStringList steps_;
    QTimer patience_;
    bool reaching_ = false;
};

} // namespace

class HandPlugin : public QGenericPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "Hand.json")

public:
    /// Qt reads the variable as Latin-1.
    QObject *create(const QString &, const QString &steps) override
    {
        return new Hand(QString::fromUtf8(steps.toLatin1()));
    }
};

#include "Hand.moc"
