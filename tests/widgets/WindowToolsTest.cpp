#include "widgets/WindowTools.h"
#include "tests/support/Test.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QScrollArea>

class WindowToolsTest : public QObject {
    Q_OBJECT

private slots:
    void findsAMaximizedChild()
    {
        QMdiArea area;
        QMdiSubWindow *child = area.addSubWindow(new QWidget);
        area.showMaximized();
        QVERIFY(!AnyMDIChildMaximized());
        child->showMaximized();
        QVERIFY(AnyMDIChildMaximized());
    }

    void boundsHoldTheOriginAndAllControls()
    {
        QScrollArea box;
        box.setWidget(new QWidget);
        (new QWidget(box.widget()))->setGeometry(-5, 10, 20, 20);
        (new QWidget(box.widget()))->setGeometry(30, 5, 10, 10);
        QCOMPARE(GetControlsBounds(box), QRect(-5, 0, 45, 30));
    }
};

TARVOS_TEST(WindowToolsTest)
#include "WindowToolsTest.moc"
