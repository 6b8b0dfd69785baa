#include "accounting/chart/Chart.h"
#include "business/company/ProductParameters.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/pickers/PeriodPicker.h"
#include "document_screens/accounting/TransferScreen.h"
#include "main_window/Program.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "record_screens/accounting/ChartLists.h"
#include "screens/options/OptionsDialog.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/printing/PrintShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

namespace {

constexpr int AccountList = TfrmNDLComptaVelCpte::FormId;

struct Office {
    BookkeepingShop shop;
    Desk desk;

    TfrmDTransfCptaVy &openTransfer()
    {
        ShowPrintScreen(print_screens::AccountingTransfer);
        desk.settle();
        return desk.front<TfrmDTransfCptaVy>();
    }
    void billFebruary(int invoices) const
    {
        for (int n = 0; n < invoices; ++n)
            shop.enter(DocType::SalesInvoice, "ANA", {goods(1000)},
                       {{"veDate", toValue(QDate(2010, 2, 28))}});
        scriptedPrompts().reset();
    }
    QString marked() const { return shop.select("SELECT COUNT(*) FROM PceVenEnt WHERE veTransCpta<>0"); }
};

} // namespace

class AccountingScreensTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { registerProgram(); }

    void thePreviousMonthIsTransferredAndTheChoicesAreKept()
    {
        Office office;
        Desk &desk = office.desk;
        office.billFebruary(2);
        office.shop.invoice("ANA", {goods(5)});
        TfrmDTransfCptaVy &screen = office.openTransfer();
        QCOMPARE(screen.DateDu(), QDate(2010, 2, 1));
        QVERIFY(desk.text("FileName").endsWith("EXTRA01.CSV"));
        desk.picture("transfer");
        desk.control<TEImageEdit>("TransType").SetValue("12");
        QVERIFY(desk.text("FileName").endsWith("XDiario.txt"));
        desk.fill({{"FileName", office.shop.path("febrero.txt")}});
        desk.focus("Achat");
        desk.press(Qt::Key_Space);

        TfrmNavigator &other = desk.open(Screen::listOf(RecordType::Unit));
        screen.Show();
        desk.click("actTransfert");
        QVERIFY(wasShown(10806));
        other.close();
        desk.settle();
        desk.click("actTransfert");
        QVERIFY(wasShown(3028));
        QCOMPARE(office.marked(), "2");
        QCOMPARE(readFile(office.shop.path("febrero.txt")).count('\n'), 6);

        QVERIFY(closeNavigators());
        office.openTransfer();
        QCOMPARE(desk.text("TransType") + desk.text("FileName"), "SP" + office.shop.path("febrero.txt"));
        QVERIFY(!desk.control<TECheckBox>("Achat").isChecked());
        desk.focus("DejaTransferes");
        desk.press(Qt::Key_Space);
        QVERIFY(wasShown(3343));
    }

    void aRefusedDateIsAskedAboutBeforeThePeriodIsTransferred()
    {
        Office office;
        Desk &desk = office.desk;
        office.billFebruary(2);
        office.openTransfer();
        desk.fill({{"DateAu", asHere("29/02/2010")}});
        scriptedPrompts().answers = {Answer::No};
        desk.click("actTransfert");
        const QString asked = scriptedPrompts().takeShown().value(0);
        QVERIFY2(asked.startsWith(asHere("«29/02/2010» no se ha aceptado")), qPrintable(asked));
        QCOMPARE(office.marked(), "0");

        // Another period replaces it.
        desk.control<TEPickDateList>("Date").SelectPeriod(Period::PreviousMonth);
        desk.click("actTransfert");
        QVERIFY(wasShown(3028));
        QCOMPARE(office.marked(), "2");
    }

    void theFirstBillOfAllComesAfterItsMonthWasTransferred()
    {
        Office office;
        office.billFebruary(1);
        const auto transferWithPurchases = [&] {
            office.openTransfer();
            office.desk.control<TECheckBox>("Achat").setChecked(true);
            office.desk.click("actTransfert");
        };
        transferWithPurchases();
        QVERIFY(wasShown(3028) && closeNavigators());
        office.shop.enter(DocType::PurchaseInvoice, "ACME", {goods(5)},
                          {{"veDate", toValue(QDate(2010, 2, 28))}});

        setClock(wallTime({2010, 4, 5}));
        scriptedPrompts().answers = {Answer::Yes};
        transferWithPurchases();
        const QString told = scriptedPrompts().takeShown().join('\n');
        QVERIFY2(told.contains(asHere("28/02/2010, ACME")), qPrintable(told));
        QCOMPARE(office.shop.select("SELECT COUNT(*) FROM PceAchEnt WHERE aeTransCpta<>0"), "1");
    }

    void theJournalPrintsEveryLineAndMarksNothing()
    {
        Office office;
        office.billFebruary(20);
        office.shop.banked("ANA", 500, "B1", salesSide(), {2010, 2, 10});
        TfrmDTransfCptaVy &screen = office.openTransfer();
        QCOMPARE(picturePreview(screen, "journal"), 3);
        const QString text = PrintShop::printed(screen);
        QCOMPARE(text.count(" 700 "), 20);
        QVERIFY2(text.contains("Totales 24.100,00 24.100,00"), qPrintable(text.right(300)));
        QCOMPARE(office.marked() + office.shop.select("SELECT COUNT(*) FROM AppLock"), "00");
    }

    void aPaymentListGivesWayToTheTransfer()
    {
        Office office;
        office.shop.banked("ANA", 500, "B1", salesSide(), {2010, 2, 10});
        office.shop.setParameter("cpJrlBqe", QString());
        office.desk.open(Screen::listOf(RecordType::CustomerPayment));
        office.desk.click("actNavTransCompta");
        QCOMPARE(office.desk.captions(), QStringList{"Traspaso a contabilidad"});

        QString page;
        office.desk.inDialog(
            [&] { page = office.desk.control("cpJrlBqe").isVisible() ? "shown" : "hidden"; });
        office.desk.click("actTransfert");
        QVERIFY(wasShown(10801));
        QCOMPARE(page, "shown");
    }

    void withoutAChartTheListOffersTheOptions()
    {
        Office office;
        Desk &desk = office.desk;
        const QString folder = QFileInfo(provideChart(office.shop)).path();
        office.shop.setParameter("cpRepDossier", QString());
        scriptedPrompts().answers = {Answer::Yes};
        desk.inDialog([&] {
            desk.fill({{"cpRepDossier", folder}});
            desk.picture("options-accounting");
            desk.click("btnOk");
        });
        QVERIFY(!OpenNavigator(AccountList));
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("Cpta.dic"));
        QCOMPARE(GetAppParamsVy().GetAccountingFolder(), folder + '/');
        QVERIFY(OpenNavigator(AccountList));
    }

    void theTabsShowTheirRanges()
    {
        Office office;
        Desk &desk = office.desk;
        provideChart(office.shop);
        TfrmNavigator &accounts = desk.open(AccountList);
        desk.picture("accounts");
        accounts.SetFilterId(3);
        QCOMPARE(desk.rows(), "41,Acreedores varios|4100001,Gestoría Núñez");
        QVERIFY(!accounts.CanAppend() && !accounts.CanEdit() && !accounts.CanDelete());

        TfrmNavigator &journals = desk.open(TfrmNDLComptaVelJnal::FormId);
        desk.picture("journals");
        QCOMPARE(desk.rows(), "BAN,Banco|COM,Compras|VEN,Ventas");
        journals.SetFilterId(4);
        QCOMPARE(desk.rows(), "BAN,Banco");
    }

    void aCustomersAccountIsPickedOrCheckedAgainstTheChart()
    {
        Office office;
        Desk &desk = office.desk;
        provideChart(office.shop);
        desk.open(RecordType::Customer, {.key = "ANA"});
        desk.focus("clCompte");
        desk.press(Qt::Key_F4);
        desk.press(Qt::Key_Down);
        desk.press(Qt::Key_Return);
        QCOMPARE(desk.text("clCompte"), "4100001");

        scriptedPrompts().answers = {Answer::No};
        desk.fill({{"clCompte", "4300002"}});
        QVERIFY(wasShown(10941));
        QCOMPARE(desk.text("clCompte"), "4100001");
        desk.press(Qt::Key_F8);
        QCOMPARE(office.shop.select("SELECT clCompte FROM Client"), "4100001");
    }
};

TARVOS_TEST(AccountingScreensTest)
#include "AccountingScreensTest.moc"
