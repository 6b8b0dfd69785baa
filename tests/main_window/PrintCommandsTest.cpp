// The ways to the print screens, and from them.

#include "controls/grids/ListGrid.h"
#include "foundation/data_sets/DataSet.h"
#include "main_window/Program.h"
#include "main_window/frame/MainMenus.h"
#include "platform/values/Clock.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "record_screens/FormParts.h"
#include "screens/lists/ListWindow.h"
#include "tests/printing/FullShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QCheckBox>
#include <QLabel>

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
        shop.db().execute("UPDATE Echeance SET ehDate=?", {toValue(today().addDays(-1))});
        Desk desk;
        desk.open(RecordType::Customer, {.key = "BEA"});
        QVERIFY(desk.offers("actRelance"));
        desk.click("actRelance");
        desk.picture("reminders");
        const QString text = shop.printed(desk.front<TfrmNPrint>());
        VERIFY_HOLDS(text, "Total pendiente 20,00");
        VERIFY_LACKS(text, "Reformas");
    }

    void aListPrintsWhatIsSelectedInIt()
    {
        const PrintShop shop;
        registerProgram();
        shop.customer("BEA");
        const Items nail{{"NAIL", 1, "10.00"_eur}};
        const QList<Doc> documents{shop.invoice("ANA", nail), shop.invoice("BEA", nail),
                                   shop.invoice("ANA", nail), shop.quote("ANA", nail)};
        Desk desk;
        auto &list = desk.open<TfrmNDList>(Screen::SalesDocuments);
        const auto select = [&](const QList<int> &wanted) {
            list.Show();
            desk.settle();
            list.Grid().ClearSelection();
            for (const int document : wanted) {
                for (int row = 0; row < documents.size(); ++row)
                    desk.press(Qt::Key_Up, Qt::ControlModifier);
                while (list.GetKey() != documents[document].key)
                    desk.press(Qt::Key_Down, Qt::ControlModifier);
                desk.press(Qt::Key_Space, Qt::ControlModifier);
            }
        };
        const auto printedBy = [&](const TfrmNPrint &screen) {
            const QString text = shop.printed(const_cast<TfrmNPrint &>(screen));
            QString printed;
            for (int i = 0; i < documents.size(); ++i)
                if (text.contains(shop.numberOf(documents[i])))
                    printed += QString::number(i);
            return printed;
        };
        const auto printSelected = [&](const QList<int> &wanted) {
            select(wanted);
            list.Print(true);
            desk.settle();
            return printedBy(desk.front<TfrmNPrint>());
        };

        QCOMPARE(printSelected({1}), "1");
        QCOMPARE(desk.text("DocDu"), shop.numberOf(documents[1]));
        QVERIFY(!desk.control("onlySelected").isVisible());
        QCOMPARE(printSelected({0, 2}), "02"); // and not the other customer's between them
        desk.picture("selected");
        QCOMPARE(printSelected({3, 0, 2}), "02");
        VERIFY_HOLDS(desk.control<QCheckBox>("onlySelected").text(), "2 de los 3");
        desk.control<QCheckBox>("onlySelected").click();
        QCOMPARE(printedBy(desk.front<TfrmNPrint>()), "012");

        // The current row has been taken out again.
        select({0, 2, 3});
        desk.press(Qt::Key_Space, Qt::ControlModifier);
        QString remark;
        desk.inDialog([&] {
            for (const QLabel *label : desk.front<QDialog>().findChildren<QLabel *>())
                remark += label->text();
            desk.front<QDialog>().reject();
        });
        desk.click("actMail");
        VERIFY_HOLDS(remark, "De los 2 documentos seleccionados se envía uno: Factura " +
                                 shop.numberOf(documents[2]));
        list.Print(true);
        desk.settle();
        QCOMPARE(printedBy(desk.front<TfrmNPrint>()), "02");

        ShowPrintScreen(DocType::SalesInvoice);
        QCOMPARE(printedBy(desk.front<TfrmNPrint>()), "012");
    }

    void everyListCanPrintASelectionAlone()
    {
        const FullShop shop;
        registerProgram();
        Desk desk;
        int printed = 0;
        for (const NavigatorClass *type : GetNavigatorClassList()) {
            const bool isOfAccounts = type->FormId == Screen::listOf(Screen::Account) ||
                                      type->FormId == Screen::listOf(Screen::Journal);
            if (!Screen::isList(type->FormId) || isOfAccounts)
                continue;
            auto &list = desk.open<TfrmNDList>(type->FormId);
            list.Grid().SelectAll();
            if (list.Grid().SelectedCount() > 1 && list.Print(true)) {
                desk.settle();
                auto &screen = desk.front<TfrmNPrint>();
                auto selected = screen.GetProperty(SelectedRecords::PrintParameter).value<SelectedRecords>();
                QVERIFY2(!selected.keys.isEmpty(), qPrintable(type->name));
                selected.keys = {"-1"};
                screen.SetProperty(SelectedRecords::PrintParameter, QVariant::fromValue(selected));
                const QString text = shop.printed(screen);
                QVERIFY2(text.contains("No hay datos"), qPrintable(type->name + ": " + text));
                ++printed;
                screen.close();
            }
            list.close();
        }
        QVERIFY(printed > 20);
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
