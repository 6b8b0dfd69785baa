#include "controls/grids/EditableTreeList.h"
#include "main_window/Program.h"
#include "main_window/frame/MainWindow.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QScrollArea>
#include <QScrollBar>
#include <QTabWidget>

class InvoiceFormTest : public QObject {
    Q_OBJECT

private slots:
    void anInvoiceIsTypedOnASmallScreenAndFoundInItsList()
    {
        applyLook();
        registerProgram();
        const auto closeFrame = qScopeGuard(FreeMainWindow);
        // 1366 by 768, less the desktop's panel and the title of the window
        MainWindow().showNormal();
        MainWindow().setFixedSize(1366, 700);
        TradeShop shop;
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        shop.article("NAIL", {{"arPV", toValue("10.00"_eur)}, {"arSuiviStk", false}});
        Desk desk(navigatorArea());

        TfrmNavigator &form = desk.open(DocType::SalesInvoice, {.append = true});
        desk.type("ANA\nNAIL\n\n3\n");
        desk.picture("invoice-small-screen");
        const auto *page = qobject_cast<QScrollArea *>(form.findChild<QTabWidget *>()->currentWidget());
        QCOMPARE(page->verticalScrollBar()->maximum() + page->horizontalScrollBar()->maximum(), 0);
        QVERIFY(!desk.control<TEdxTreeList>("lines").cellRect(5, 0).isNull());

        // With an impossible date it isn't issued under another one.
        desk.focus("veDate");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type(asHere("31/11/2026"));
        desk.press(Qt::Key_F8);
        QCOMPARE(shop.db().value("SELECT COUNT(*) FROM PceVenEnt").toInt(), 0);
        desk.press(Qt::Key_F8);

        desk.open(Screen::SalesDocuments, {.filterId = DocType::SalesInvoice});
        QVERIFY2(desk.rows().contains("Ferretería Ana Ruiz") && desk.rows().contains(asHere("36,30")),
                 qPrintable(desk.rows()));
    }
};

TARVOS_TEST(InvoiceFormTest)
#include "InvoiceFormTest.moc"
