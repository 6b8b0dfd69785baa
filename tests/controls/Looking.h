#pragma once

#include <QApplication>
#include <QScopeGuard>
#include <QTest>
#include <QWidget>

/// Leaves a picture of `widget` beside the test program, for a person to look at.
inline void keepPicture(QWidget &widget, const QString &name)
{
    QCoreApplication::processEvents();
    QVERIFY(widget.grab().save(QCoreApplication::applicationDirPath() + "/picture-" + name + ".png"));
}

/// Runs `work` on the next modal dialog, which it must close.
inline void onNextDialog(std::function<void(QWidget &dialog)> work)
{
    QMetaObject::invokeMethod(
        qApp,
        [work] {
            QWidget *dialog = QApplication::activeModalWidget();
            QVERIFY(dialog);
            const auto closeOnFailure = qScopeGuard([dialog] {
                if (QTest::currentTestFailed())
                    dialog->close();
            });
            dialog->activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(dialog));
            QCoreApplication::processEvents(); // the focus follows the activation
            work(*dialog);
        },
        Qt::QueuedConnection);
}
