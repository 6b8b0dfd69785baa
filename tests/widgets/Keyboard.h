#pragma once

// Keys go where a user's would: to the widget that has the focus, or to the open pop-up.

#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QLineEdit>
#include <QTest>

inline QWidget *keyTarget()
{
    QWidget *popup = QApplication::activePopupWidget();
    if (!popup)
        return QApplication::focusWidget();
    return popup->focusWidget() ? popup->focusWidget() : popup;
}

inline void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {})
{
    QTest::keyClick(keyTarget(), key, modifiers);
    QCoreApplication::processEvents();
}

/// Any letters, where Qt Test knows only ASCII.
inline void type(const QString &text)
{
    for (const QChar letter : text) {
        QTest::sendKeyEvent(QTest::Click, keyTarget(), Qt::Key(letter.toUpper().unicode()), letter, {});
        QCoreApplication::processEvents();
    }
}

inline void paste(const QString &text)
{
    QApplication::clipboard()->setText(text);
    press(Qt::Key_V, Qt::ControlModifier);
}

inline void activate(QWidget &window)
{
    window.show();
    window.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&window));
}

/// An active window with a control between two plain edits. The focus starts in the first of these.
template <class Control>
struct Between {
    Between()
    {
        auto *column = new QVBoxLayout(&window);
        for (QWidget *widget : std::initializer_list<QWidget *>{&before, &control, &after})
            column->addWidget(widget);
        activate(window);
        before.setFocus();
    }

    Control *operator->() { return &control; }
    void enter() { control.setFocus(Qt::TabFocusReason); }

    QWidget window;
    QLineEdit before{&window};
    Control control{&window};
    QLineEdit after{&window};
};
