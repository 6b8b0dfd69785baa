#include "controls/grids/ListGrid.h"
#include "controls/pickers/PeriodPicker.h"
#include "document_screens/Registration.h"
#include "document_screens/forms/DocumentForm.h"
#include "document_screens/forms/DocumentFormKinds.h"
#include "document_screens/lists/StockMoveList.h"
#include "document_screens/lists/TradeLists.h"
#include "document_screens/payments/PaymentForm.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/options/Options.h"
#include "platform/values/Clock.h"
#include "screens/dialogs/RecordKindDialog.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QRadioButton>

namespace {

constexpr int Moves = Screen::listOf(RecordType::StockMove);

struct Office {
    Office()
    {
        registerDocumentScreens();
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        shop.customer("LUIS", {{"clNom", "Talleres Luis"}});
        shop.supplier("ACME");
        for (const QString code : {"NAIL", "SCREW"})
            shop.article(code, {{"arPV", toValue("10.00"_eur)}});
        purchase = shop.purchase("ACME", {{"NAIL", 100, "4.00"_eur}, {"SCREW", 50, "5.00"_eur}});
        desk.settle();
    }

    Doc invoiceOf(const QString &customer, QDate date)
    {
        return shop.enter(DocType::SalesInvoice, customer, {{"NAIL"}}, {{"veDate", toValue(date)}});
    }
    int rowCount() const { return desk.front<TfrmNDList>().GetDataSet().rowCount(); }
    TfrmNDLPce &listOn(Doc document, int tab = -1)
    {
        const int list = document.side().isPurchases ? Screen::PurchaseDocuments : Screen::SalesDocuments;
        return desk.open<TfrmNDLPce>(list, {.key = document.key, .filterId = tab});
    }

    TradeShop shop;
    Desk desk;
    Doc purchase;
};

} // namespace

class DocumentListsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        scriptedPrompts().unplannedFails = true;
    }
    void init() { scriptedPrompts().reset(); }

    void tabPeriodAndThirdPartyNarrowTogether()
    {
        Office office;
        office.invoiceOf("ANA", {2010, 3, 15});
        office.invoiceOf("LUIS", {2010, 3, 31});
        office.invoiceOf("ANA", {2010, 4, 1});
        office.shop.quote("ANA", {{"NAIL"}});
        auto &list = office.desk.open<TfrmNDLPce>(Screen::SalesDocuments);
        QCOMPARE(office.rowCount(), 4);

        office.desk.fill({{"from", "15/03/2010"}, {"to", "31/03/2010"}});
        office.desk.click("actApplyFilter");
        QCOMPARE(office.rowCount(), 3);
        office.desk.fill({{"thirdParty", "ana"}});
        QCOMPARE(office.desk.text("thirdPartyName"), "Ferretería Ana Ruiz");
        office.desk.press(Qt::Key_F5);
        QCOMPARE(office.rowCount(), 2);
        office.desk.picture("sales-list");
        list.SetFilterId(DocType::SalesInvoice);
        QCOMPARE(office.rowCount(), 1);
        office.desk.fill({{"thirdParty", "nobody"}});
        office.desk.press(Qt::Key_F5);
        QCOMPARE(list.CurrentKind(), -1);
        QCOMPARE(list.GetPrintFormId(), DocType::SalesInvoice);

        office.listOn(office.purchase);
        office.desk.picture("purchase-list");
        office.desk.open(Screen::StockDocuments);
        office.desk.picture("stock-list");
    }

    void aCoveredListReadsAgainWhenItIsShown()
    {
        Office office;
        GetAppOptions().SetAlwaysMaximized(true);
        auto &list = office.desk.open<TfrmNDList>(Screen::SalesDocuments);
        office.desk.open(Screen::StockDocuments);
        const Doc invoice = office.shop.invoice("ANA", {{"NAIL"}});
        SendMessageToAllForms(WM_DATACHANGED{WindowId::None, invoice.type});
        office.desk.settle();
        QCOMPARE(list.GetDataSet().rowCount(), 0);

        list.Show();
        office.desk.settle();
        QCOMPARE(list.GetKey(), invoice.key);
    }

    void aTypedInvoiceAppearsInItsList()
    {
        Office office;
        office.shop.invoice("ANA", {{"NAIL", 1}});
        auto &list =
            office.desk.open<TfrmNDLPce>(Screen::SalesDocuments, {.filterId = DocType::SalesInvoice});
        office.desk.inDialog([&] {
            auto &chooser = office.desk.front<TfrmChoiceForInsert>();
            QCOMPARE(chooser.findChildren<QRadioButton *>().size(),
                     GetListNomDoc(DocFamily::Sales).size() - 1);
            chooser.SetChoice(DocType::SalesCorrective);
            QCOMPARE(chooser.GetChoice(), DocType::SalesInvoice);
            office.desk.picture("kind-chooser");
            office.desk.click("btnOk");
        });
        office.desk.click("actAppend");
        office.desk.type("ANA\nNAIL\n");
        office.desk.press(Qt::Key_F8);
        office.desk.settle();
        QCOMPARE(list.currentValue("veNumero").toString(), "FA00000002");

        list.SetFilterId(DocType::SalesCorrective);
        QVERIFY(!list.CanAppend());
    }

    void rowsLeadToTheirOwnKindWithoutQueries()
    {
        Office office;
        const Doc quote = office.shop.quote("ANA", {{"NAIL"}});
        const Doc invoice = office.shop.invoice("LUIS", {{"NAIL"}});
        TfrmNDLPce &list = office.listOn(quote);
        QVERIFY(!office.desk.offers("actRegler"));
        {
            const StatementProbe probe(GetAppDatabase().GetConnection());
            for (const Qt::Key key : {Qt::Key_Home, Qt::Key_Down, Qt::Key_Up})
                office.desk.press(key);
            QCOMPARE(probe.statements(), QStringList());
        }
        list.SetKey(invoice.key);
        office.desk.click("actRegler");
        QCOMPARE(office.desk.front().GetFormId(), RecordType::CustomerPayment);
        office.listOn(invoice);
        office.desk.press(Qt::Key_Return);
        QCOMPARE(office.desk.front().GetFormId(), DocType::SalesInvoice);
    }

    void aDocumentThatHasGoneIsTold()
    {
        Office office;
        const Doc quote = office.shop.quote("ANA", {{"NAIL"}});
        office.listOn(quote);
        QVERIFY(office.shop.reopen(quote)->Delete());
        office.desk.press(Qt::Key_Return);
        QVERIFY(wasShown(10561));
        QCOMPARE(office.rowCount(), 0);
    }

    void deletingAsksTheRightOfEachKind()
    {
        Office office;
        GetAppOptions().SetMultiSelect(true);
        const Doc quote = office.shop.quote("ANA", {{"NAIL"}});
        office.shop.invoice("ANA", {{"NAIL"}});
        TfrmNDLPce &list = office.listOn(quote);
        list.Grid().SelectAll();
        scriptedPrompts().answers = {Answer::Yes};
        TAppUser &user = office.shop.db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(Right::SalesQuotes)->Value = RightBit::Screen;
        user.Rights().FindByID(Right::SalesInvoices)->Value = RightBit::View;
        QVERIFY(list.CanDelete() && !list.Delete());
        QCOMPARE(office.rowCount(), 2);

        user.UserCode = "ADM";
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(list.Delete());
        QCOMPARE(office.rowCount(), 0);
        QCOMPARE(office.shop.owedBy("ANA"), Currency());
    }

    void whatMayHaveBeenDeclaredIsDeletedKnowingly()
    {
        Office office;
        GetAppOptions().SetMultiSelect(true);
        const QDate day = today();
        const Doc first = office.invoiceOf("ANA", day), second = office.invoiceOf("ANA", day),
                  last = office.invoiceOf("ANA", day.addDays(1));
        QList<QString> numbers;
        for (const Doc &document : {first, second, last})
            numbers << office.shop.headerOf(document, "veNumero") + " (";
        const auto logged = [&] {
            return office.shop.select("SELECT COUNT(*) FROM Log WHERE leDescription LIKE '%ya declarado%'")
                .toInt();
        };
        const auto askedFor = [&](Doc document, Answer answer, bool all = false) {
            TfrmNDLPce &list = office.listOn(document, 0);
            all ? list.Grid().SelectAll() : list.Grid().SelectCurrentRow();
            scriptedPrompts().reset();
            scriptedPrompts().answers = {answer};
            list.Delete();
            return scriptedPrompts().takeShown().value(0);
        };

        // One question for all of them. The latest one changes no month that is over.
        const QString ofAll = askedFor(first, Answer::No, true);
        QVERIFY2(ofAll.contains(numbers[0]) && ofAll.contains(numbers[1]) && !ofAll.contains(numbers[2]),
                 qPrintable(ofAll));
        QCOMPARE(logged(), 0);
        office.shop.pay(first, 5);
        const QString ofPaid = askedFor(first, Answer::Yes);
        QVERIFY2(ofPaid.contains(numbers[0]) && ofPaid.contains(": 5,00 €"), qPrintable(ofPaid));
        QCOMPARE(logged(), 1);
        QVERIFY(!askedFor(last, Answer::Yes).contains("ya declarado"));
        QCOMPARE(logged(), 1);

        // Nothing is later now, but its month is over.
        setClock(now().addMonths(1));
        QVERIFY(askedFor(second, Answer::Yes).contains(numbers[1]));
        QCOMPARE(logged(), 2);
        QCOMPARE(office.rowCount(), 0);
    }

    void deletingAPurchaseTellsTheSuppliersWindows()
    {
        Office office;
        TfrmNDLPce &list = office.listOn(office.purchase);
        QList<int> told;
        Mailbox listener;
        listener.on<WM_DATACHANGED>([&](WM_DATACHANGED &message) { told << message.dataType; });
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(list.Delete());
        QVERIFY(told.contains(RecordType::Supplier) && !told.contains(RecordType::Customer));
    }

    void movesAreNarrowedAndLeadToTheirDocument()
    {
        Office office;
        office.shop.invoice("ANA", {{"NAIL", 3}});
        auto &list = office.desk.open<TfrmNDLMvtStock>(Moves);
        QCOMPARE(office.rowCount(), 3);
        office.desk.picture("stock-moves");
        const auto rowsAfter = [&](const QString &box) {
            office.desk.focus(box);
            office.desk.press(Qt::Key_Space);
            office.desk.press(Qt::Key_F5);
            return office.rowCount();
        };
        QCOMPARE(rowsAfter("purchases"), 1);
        QCOMPARE(rowsAfter("sales"), 0);
        QCOMPARE(rowsAfter("stock"), 3);

        auto &period = office.desk.control<TEPickDateList>("period");
        period.SelectPeriod(Period::FourthQuarter);
        QCOMPARE(office.desk.text("from"), "01/10/2010");
        period.SelectPeriod(Period::CurrentMonth);
        office.desk.fill({{"to", "01/02/2010"}});
        QCOMPARE(office.desk.text("from") + office.desk.text("to"), "01/02/201001/03/2010");
        QCOMPARE(period.GetPeriod(), Period::Custom);

        period.SelectPeriod(Period::CurrentMonth);
        showStockMoves(list, "SCREW");
        QCOMPARE(office.rowCount(), 1);
        office.shop.db().execute("UPDATE StockMvmts SET smpeID=smpeID+1000");
        office.desk.click("actOpenDoc");
        QVERIFY(wasShown(10561));
        office.shop.db().execute("UPDATE StockMvmts SET smpeID=smpeID-1000");
        office.desk.click("actOpenDoc");
        QCOMPARE(office.desk.front().GetFormId(), DocType::PurchaseInvoice);
    }
};

TARVOS_TEST(DocumentListsTest)
#include "DocumentListsTest.moc"
