#include "documents/DocumentKinds.h"
#include "main_window/Program.h"
#include "platform/values/Clock.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "tests/accounting/BookkeepingShop.h"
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
        // The lists of the chart need one, and the preview of the transfer an entry of last month.
        provideChart(company);
        for (const char *journal : {"cpJrlVte", "cpJrlAch", "cpJrlBqe"})
            company.setParameter(journal, QString("1"));
        company.insert("Reglement", {{"rgID", 900},
                                     {"rgType", "C"},
                                     {"rgTiersID", "ANA"},
                                     {"rgbqID", "B1"},
                                     {"rgMontant", 10},
                                     {"rgDate", toValue(today().addMonths(-1))}});
        Desk desk;
        const QStringList faults = walkRegisteredScreens(
            desk, needARecord, [](int number) { return FindNavigatorClass(printFormId(number)) != nullptr; });
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }
};

TARVOS_TEST(AllScreensTest)
#include "AllScreensTest.moc"
