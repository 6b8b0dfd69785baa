#include "controls/grids/EditableTreeList.h"
#include "document_screens/Registration.h"
#include "document_screens/forms/DocumentForm.h"
#include "document_screens/periodic/GenerationDialog.h"
#include "document_screens/transfer/DocumentFlows.h"
#include "platform/values/Clock.h"
#include "screens/windows/Dialog.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

/// Around New Year, dates are typed without their year.
class TypedDatesTest : public QObject {
    Q_OBJECT

    const QDate december{2026, 12, 30};
    const QDate january{2027, 1, 4};

private slots:
    void initTestCase()
    {
        applyLook();
        registerDocumentScreens();
        scriptedPrompts().unplannedFails = true;
    }

    void eachFormTakesTheYearThatIsMeant_data()
    {
        QTest::addColumn<QDate>("today");
        QTest::addColumn<int>("form");
        QTest::addColumn<QString>("edit");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("date");
        const auto row = [](QDate today, int form, const char *edit, const char *typed, const char *date) {
            QTest::addRow("%s %d on %s", edit, form, qPrintable(today.toString(Qt::ISODate)))
                << today << form << edit << typed << date;
        };
        row(january, DocType::SalesInvoice, "veDate", "31/12", "31/12/2026");
        row(january, DocType::PurchaseInvoice, "aeDate", "31/12", "31/12/2026");
        row(january, DocType::StockEntry, "seDate", "31/12", "31/12/2026");
        row(january, RecordType::CustomerPayment, "rgDate", "31/12", "31/12/2026");
        row(january, RecordType::SupplierPayment, "rgDate", "31/12", "31/12/2026");
        row(january, RecordType::Remittance, "daeDateAu", "31/12", "31/12/2026");
        row(january, DocType::SalesOrder, "veDateLivr", "30/11", "30/11/2027");
        row(january, DocType::SalesInvoice, "veDateLivr", "28/12", "28/12/2026");
        row(december, DocType::SalesInvoice, "veDate", "01/01", "01/01/2027");
        row(december, RecordType::CustomerPayment, "rgDate", "31/03", "31/03/2027");
        row(december, DocType::SalesOrder, "veDateLivr", "08/01", "08/01/2027");
        row(december, DocType::SalesQuote, "veValidite", "05/01", "05/01/2027");
        row(december, RecordType::Remittance, "csDate", "05/01", "05/01/2027");
        row(december, RecordType::PeriodicInvoice, "fpDateDebut", "01/01", "01/01/2027");
    }
    void eachFormTakesTheYearThatIsMeant()
    {
        QFETCH(QDate, today);
        QFETCH(int, form);
        QFETCH(QString, edit);
        QFETCH(QString, typed);
        QFETCH(QString, date);
        const TradeShop shop;
        setClock(wallTime(today));
        Desk desk;
        desk.open(form, {.append = true});
        desk.fill({{edit, typed}});
        QCOMPARE(desk.text(edit), date);
    }

    void aDueDateGoesByItsInvoice()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL");
        setClock(wallTime(december));
        const Doc invoice = shop.invoice("ANA", {{"NAIL", 1, 10}});
        setClock(wallTime(january));
        Desk desk;
        desk.open(invoice.type, {.key = invoice.key});
        for (const auto &[typed, due] : {std::pair("31/12", "31/12/2026"), {"15/01", "15/01/2027"}}) {
            desk.focus("dueDates");
            desk.press(Qt::Key_Home);
            desk.type(typed + QString("\n"));
            desk.press(Qt::Key_Escape);
            QCOMPARE(desk.front<TfrmNDFPce>().document().pe().DateEch.text(), due);
        }
        desk.click("actPost");
        QCOMPARE(shop.dueDatesOf(invoice), "12.1 on 15/01/2027");
    }

    void onlyAnOrderedLineIsDeliveredNextDecember()
    {
        TradeShop shop;
        shop.supplier("ACME");
        shop.article("NAIL");
        setClock(wallTime(january));
        const Doc bill = shop.purchase("ACME", {{"NAIL", 1, 10}}),
                  order = shop.enter(DocType::PurchaseOrder, "ACME", {{"NAIL", 1, 10}});
        Desk desk;
        for (const auto &[document, date] : {std::pair(bill, january), {order, QDate(2027, 12, 28)}}) {
            auto &form = desk.open<TfrmNDFPce>(document.type, {.key = document.key});
            TVyTreeListPce &lines = form.document().Lines();
            TreeColumn *delivery = form.document().pl().DateLivr;
            delivery->SetVisible(true);
            desk.focus("lines");
            lines.SetFocusedNode(lines.Item(0));
            lines.SetFocusedColumn(delivery);
            desk.type("28/12\n");
            QCOMPARE(lines.Item(0)->GetAsDate(delivery), date);
            form.document().Cancel();
        }
    }

    void aQuoteDoesNotExpireBeforeItIsMade()
    {
        TradeShop shop;
        shop.customer("ANA");
        setClock(wallTime(january));
        Desk desk;
        desk.open(DocType::SalesQuote, {.append = true});
        desk.fill({{"veTiersID", "ana"}, {"veValidite", "31/12/2026"}});
        QCOMPARE(desk.text("veValidite"), "05/03/2027");
        QVERIFY(desk.front().window()->findChild<QLabel *>("refusal"));
        desk.fill({{"veValidite", "20/01"}, {"veDate", "31/12"}});
        QCOMPARE(desk.text("veValidite"), "16/01/2027"); // as many days as before
        desk.front<TfrmNDFPce>().document().Cancel();
    }

    void aPeriodicInvoiceEndsAfterItsStart()
    {
        const TradeShop shop;
        setClock(wallTime(december));
        Desk desk;
        desk.open(RecordType::PeriodicInvoice, {.append = true});
        desk.fill({{"fpDateDebut", "01/01"}, {"fpDateFin", "31/12"}});
        QCOMPARE(desk.text("fpDateFin"), "31/12/2027");
    }

    void eachDialogTakesTheYearThatIsMeant()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL");
        const Doc order = shop.order("ANA", {{"NAIL", 1, 10}}), note = shop.deliver("ANA", {{"NAIL", 1, 10}});
        setClock(wallTime(january));
        Desk desk;
        TfrmNavigator &caller = desk.open(note.type, {.key = note.key});
        int checked = 0;
        const auto typeIn = [&](const QString &edit, const char *newYear = "01/01/2027") {
            for (const auto &[today, typed, date] :
                 {std::tuple(january, "31/12", "31/12/2026"), {december, "01/01", newYear}}) {
                setClock(wallTime(today));
                desk.fill({{edit, typed}});
                QCOMPARE(desk.text(edit), date);
            }
            ++checked;
        };
        desk.inDialog([&] { typeIn("daeDate"); });
        CopyDocument(note.type, note.key);
        desk.inDialog([&] { typeIn("daeDate"); });
        TransformDocument(caller, note.type, note.key);
        desk.inDialog([&] {
            // The notes to bill lie behind.
            typeIn("daeDateBLDu", "01/01/2026");
            typeIn("daeDateBLAu", "01/01/2026");
            typeIn("daeDateFact");
        });
        GroupDeliveryNotes(caller, true, {});
        desk.inDialog([&] { typeIn("daeDate"); });
        create<TfrmNGenerer>()->ShowModal();
        desk.open(DocType::SalesOrderDelivery, {.key = order.key});
        typeIn("daeDate");
        QCOMPARE(checked, 7);
    }
};

TARVOS_TEST(TypedDatesTest)
#include "TypedDatesTest.moc"
