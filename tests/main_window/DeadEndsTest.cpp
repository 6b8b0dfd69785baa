#include "documents/DocumentKinds.h"
#include "main_window/Program.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

class DeadEndsTest : public QObject {
    Q_OBJECT

private slots:
    void everyCommandFindsItsScreen()
    {
        registerProgram();
        const BookkeepingShop shop;
        shop.banked("ANA", 10);
        for (const int type : {DocType::SalesQuote, DocType::SalesOrder, DocType::SalesInvoice})
            shop.enter(type, "ANA", {goods(20)});
        shop.purchase("ACME", {goods(10)});
        provideChart(shop);

        Desk desk;
        // These forms open only on a record; their own tests run their commands.
        const QStringList faults =
            findDeadEnds(desk, {DocType::SalesOrderDelivery, DocType::PurchaseOrderDelivery});
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }
};

TARVOS_TEST(DeadEndsTest)
#include "DeadEndsTest.moc"
