// The ways to the print screens, and from them.

#include "main_window/Program.h"
#include "main_window/frame/MainMenus.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "tests/printing/PrintShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

class PrintCommandsTest : public QObject {
    Q_OBJECT

private slots:
    void everyEntryAndActionLeadsToAScreen()
    {
        const PrintShop shop;
        registerProgram();
        for (const ReportEntry &entry : reportEntries())
            QVERIFY2(findPrintScreen(entry.printId), entry.action);
        for (const PrintScreenRow &row : PrintScreenTable)
            for (const PrintScreenRow::Action &action : row.actions)
                QVERIFY2(!action.name ||
                             FindNavigatorClass(action.screen == PrintScreenRow::OwnNumber ? row.number
                                                                                           : action.screen),
                         row.name);
    }

    void aListProposesItsListAndAFormItsCard()
    {
        const PrintShop shop;
        registerProgram();
        shop.supplier("OTRO");
        Desk desk;
        desk.open(RecordType::Supplier, {.key = "ACME"}).Print(true);
        const QString card = shop.printed(desk.front<TfrmNPrint>());
        QVERIFY2(card.contains("Ficha de proveedor") && card.contains("ACME") && !card.contains("OTRO"),
                 qPrintable(card));

        desk.open(Screen::listOf(RecordType::Article)).Print(true);
        VERIFY_HOLDS(shop.printed(desk.front<TfrmNPrint>()), "Tarifa de precios");
        ShowPrintScreen(RecordType::Bank);
        desk.settle();
        QVERIFY(desk.front<TfrmNPrint>().ModelFile().endsWith("Listado.rtm"));
    }

    void aCustomerIsRemindedFromHisForm()
    {
        const PrintShop shop;
        registerProgram();
        shop.bill("ANA", {10});
        shop.bill(shop.customer("BEA"), {20});
        Desk desk;
        desk.open(RecordType::Customer, {.key = "BEA"});
        QVERIFY(desk.offers("actRelance"));
        desk.click("actRelance");
        desk.picture("reminders");
        const QString text = shop.printed(desk.front<TfrmNPrint>());
        VERIFY_HOLDS(text, "Total pendiente 20,00");
        VERIFY_LACKS(text, "Reformas");
    }

    void aNewPaymentNamesTheThirdPartyOfTheRange()
    {
        const PrintShop shop;
        registerProgram();
        Desk desk;
        for (const auto &[number, action, code] :
             {std::tuple{RecordType::CustomerPayment, "actNavReglN", "ANA"},
              {RecordType::SupplierPayment, "actNavPaiementN", "ACME"},
              {RecordType::CustomerPayment, "actNavReglN", ""}}) {
            ShowPrintScreenWithProperties(number, pmNone, {"ClientDu"}, {code});
            desk.settle();
            desk.picture("payments");
            desk.click(action);
            QCOMPARE(desk.text("rgTiersID"), code);
            desk.front().CancelEdit();
        }
    }
};

TARVOS_TEST(PrintCommandsTest)
#include "PrintCommandsTest.moc"
