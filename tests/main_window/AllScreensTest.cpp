#include "documents/DocumentKinds.h"
#include "main_window/Program.h"
#include "tests/business/ProductCompany.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

class AllScreensTest : public QObject {
    Q_OBJECT

private slots:
    void everyScreenOpensAndIsWhole()
    {
        // Forms that show only a record that exists; their own tests open them.
        const QList<int> needARecord = {DocType::SalesOrderDelivery, DocType::PurchaseOrderDelivery};

        registerProgram();
        const ProductCompany company;
        Desk desk;
        const QStringList faults = walkRegisteredScreens(desk, needARecord);
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }
};

TARVOS_TEST(AllScreensTest)
#include "AllScreensTest.moc"
