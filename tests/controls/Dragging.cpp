#include "tests/controls/Dragging.h"

#include <QApplication>
#include <QTest>
#include <QWidget>

void dragMouse(QWidget &from, QPoint start, QWidget &to, QPoint end, const std::function<void()> &onTheWay)
{
    const QPoint target = from.mapFromGlobal(to.mapToGlobal(end));
    QTest::mousePress(&from, Qt::LeftButton, {}, start);
    for (const QPoint position : {(start + target) / 2, target}) {
        QMouseEvent move(QEvent::MouseMove, position, from.mapToGlobal(position), Qt::NoButton,
                         Qt::LeftButton, {});
        QApplication::sendEvent(&from, &move);
    }
    if (onTheWay)
        onTheWay();
    QTest::mouseRelease(&from, Qt::LeftButton, {}, target);
    QApplication::processEvents();
}

void keepPicture(QWidget &widget, const QString &name)
{
    QApplication::processEvents();
    QVERIFY(widget.grab().save(QCoreApplication::applicationDirPath() + '/' + name + ".png"));
}
