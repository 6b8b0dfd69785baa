#include "document_screens/transfer/DocumentFlows.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "document_screens/Registration.h"
#include "document_screens/forms/DocumentForm.h"
#include "foundation/company/Database.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/rights/ProductRights.h"
#include "tests/documents/Transformations.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

#include <QLabel>

using namespace DocType;

namespace {

const Items NailsAndBolts{{"NAIL", 10, 5}, {"BOLT", 5, 10}};

struct Office {
    Office()
    {
        registerDocumentScreens();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop.customer("ANA", {{"clNom", "Ferretería Ana Ruiz"}});
        shop.customer("BEA", {{"clNom", "Beatriz Soler"}});
        shop.supplier("ACME");
        shop.article("NAIL");
        shop.article("BOLT");
    }

    TfrmNavigator &open(Doc document) { return desk.open(document.type, {.key = document.key}); }
    bool enabled(const QString &name) const { return desk.control(name).isEnabled(); }
    void accept() { desk.click("btnOk"); }
    Doc shown() const
    {
        const TVyPce &document = desk.front<TfrmNDFPce>().document();
        return {document.kind().type, document.key()};
    }
    static void forbidCreating(int right)
    {
        TAppUser &user = GetAppDatabase().GetAppUser();
        user.UserCode = "EVA";
        for (TAppUserRight *each : user.Rights().all())
            each->Value = each->ID == right ? RightBit::View : each->DefaultValue;
    }

    TradeShop shop;
    Desk desk;
};

} // namespace

class DocumentFlowsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        scriptedPrompts().unplannedFails = true;
    }

    void eachKindOffersItsSuccessors()
    {
        const struct {
            int type;
            bool transformed;
            const char *delivery;
            QList<int> offered;
        } cases[] = {
            {SalesQuote, false, "", {SalesOrder, SalesDeliveryNote, SalesInvoice}},
            {SalesQuote, true, "", {}},
            {PurchaseOrder, false, "P", {PurchaseDeliveryNote, PurchaseInvoice}},
            {SalesOrder, false, "S", {SalesInvoice}},
            {SalesDeliveryNote, true, "", {SalesReturnNote, SalesCreditNote}},
            {PurchaseInvoice, false, "", {PurchaseCorrective, PurchaseCreditNote}},
            {DepositInvoice, false, "", {DepositCreditNote}},
            {SalesCorrective, false, "", {}},
            {StockEntry, false, "", {}},
        };
        for (const auto &each : cases)
            QCOMPARE(transformationTargets(each.type, each.transformed, each.delivery), each.offered);
    }

    void aPartlyDeliveredOrderIsInvoicedFromItsForm()
    {
        Office office;
        Desk &desk = office.desk;
        office.shop.setParameter("soEdtNumDoc", true);
        office.shop.enter(SalesInvoice, "BEA", NailsAndBolts, {{"veNumero", "F1"}});
        const Doc order = office.shop.order("ANA", NailsAndBolts);
        deliverPart(order, {6});
        office.open(order);

        desk.inDialog([&] {
            QVERIFY(office.enabled("chkRegroup"));
            desk.picture("transform");
            desk.type("f");
            QVERIFY(!office.enabled("chkRegroup"));
            desk.type("\t0104\tF1");
            office.accept();
            QVERIFY(wasShown(11850));
            desk.fill({{"edtNumero", "F2"}});
            desk.inDialog([&] {
                QVERIFY(!office.enabled("ChkLignesNonLivr"));
                desk.type("\t ");
                QVERIFY(office.enabled("ChkLignesNonLivr"));
                desk.picture("order-to-invoice");
                office.accept();
            });
            office.accept();
        });
        scriptedPrompts().answers = {Answer::Yes}; // open the invoice
        desk.click("actTransfert");
        QCOMPARE(office.shop.headerOf(office.shown(), "veType,veNumero,veMontHT"), "11,F2,30");
        QCOMPARE(office.shop.dueDatesOf(office.shown()), "36.3 on 01/04/2010");
        QCOMPARE(office.shop.headerOf(order, "veLivree"), "S");
    }

    void anOpenOrderFollowsItsNote()
    {
        Office office;
        Desk &desk = office.desk;
        const Doc order = office.shop.order("ANA", {{"NAIL", 10, 5}}), note = deliverPart(order, {10});
        const auto &shown = dynamic_cast<TfrmNDFPce &>(office.open(order)).document();
        QVERIFY(shown.Lines().ReadOnly);

        office.open(note);
        desk.focus("lines");
        desk.press(Qt::Key_Home, Qt::ControlModifier);
        desk.press(Qt::Key_Down);
        desk.type("nail\n\n4");
        desk.picture("note-corrected");
        desk.press(Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(shown.Lines().Item(0)->GetAsFloat(shown.pl().QteLivre), 4);
        QVERIFY(!shown.Lines().ReadOnly);
        office.open(order);
        desk.picture("order-followed");
    }

    void aDocumentIsCopiedForAnotherCustomer()
    {
        Office office;
        Desk &desk = office.desk;
        const Doc quote = office.shop.quote("ANA", NailsAndBolts);
        desk.inDialog([&] {
            QCOMPARE(desk.text("bteTiersNom"), "Ferretería Ana Ruiz");
            desk.type("nadie");
            office.accept();
            QVERIFY(wasShown(10567));
            desk.fill({{"bteTiers", "bea"}});
            desk.picture("copy");
            office.accept();
        });
        QVERIFY(CopyDocument(quote.type, quote.key));
        QCOMPARE(office.shop.select("SELECT veNom,veMontTTC FROM PceVenEnt"),
                 "Ferretería Ana Ruiz,121|Beatriz Soler,121");
    }

    void aStockEntryIsCopiedUnderTheTypedNumber()
    {
        Office office;
        office.shop.setParameter("soEdtNumDoc", true);
        const auto entry = TVyPce::CreatePceByType(StockEntry);
        QVERIFY(entry->Append());
        office.shop.addLine(*entry, {"NAIL", 4, 2});
        const Doc stored = office.shop.post(*entry);
        office.desk.inDialog([&] {
            office.desk.type("\tE9");
            office.desk.picture("copy-stock");
            office.accept();
        });
        QVERIFY(CopyDocument(stored.type, stored.key));
        QCOMPARE(office.shop.select("SELECT COUNT(*) FROM PceStkEnt WHERE seNumero='E9'"), "1");
        QCOMPARE(office.shop.onHand("NAIL"), 8);
    }

    void anOrderIsDeliveredAndThenClosed()
    {
        Office office;
        Desk &desk = office.desk;
        const Doc order = office.shop.order("ANA", NailsAndBolts);
        office.open({SalesOrderDelivery, order.key});
        desk.type("4\n5\n");
        desk.picture("delivery");
        scriptedPrompts().answers << Answer::No;
        QVERIFY(desk.front().Post());
        QCOMPARE(office.shop.linesOf(order, "vlQteLivre"), "4|5");

        // The second line has nothing left, and takes no quantity.
        desk.focus("treeLivr");
        desk.type("3");
        desk.focus("daeDate");
        QVERIFY(!desk.front().IsModified());
        desk.click("actSelectAll");
        desk.picture("delivery-rest");
        scriptedPrompts().answers << Answer::No;
        desk.click("actSolder");
        QCOMPARE(office.shop.headerOf(order, "veLivree"), "P");

        scriptedPrompts().answers << Answer::Yes;
        desk.click("actSolder");
        QCOMPARE(office.shop.headerOf(order, "veLivree"), "S");
        QCOMPARE(office.shop.onHand("NAIL"), -4);
        QVERIFY(desk.captions().isEmpty());
    }

    void anOrderInTheBackgroundFollowsItsDeliveryInSilence()
    {
        Office office;
        const Doc order = office.shop.order("ANA", NailsAndBolts);
        office.open(order);
        const auto *standing = office.desk.front().findChild<QLabel *>("standing");
        office.open({SalesOrderDelivery, order.key});
        office.desk.type("4");
        QVERIFY(office.desk.offers("actValidate"));
        scriptedPrompts().answers << Answer::No;
        office.desk.press(Qt::Key_F8);
        QTRY_COMPARE(standing->text(), "Pedido entregado en parte");
        QVERIFY(!wasShown(11071));
    }

    void theRightThatCountsIsThatOfWhatIsCreated()
    {
        Office office;
        Desk &desk = office.desk;
        const Doc order = office.shop.enter(PurchaseOrder, "ACME", NailsAndBolts);
        office.forbidCreating(Right::PurchaseInvoices);
        TfrmNavigator &form = office.open({PurchaseOrderDelivery, order.key});
        desk.click("actSelectAll");
        desk.focus("imeType");
        desk.type("f");
        desk.picture("receipt");
        scriptedPrompts().takeShown();
        QVERIFY(!form.Post());
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);

        desk.control<TEImageEdit>("imeType").SetValueInt(PurchaseDeliveryNote);
        scriptedPrompts().answers = {Answer::Yes}; // open the note
        desk.click("actValidate");
        QCOMPARE(office.shown().type, int(PurchaseDeliveryNote));
        scriptedPrompts().takeShown();
        GroupDeliveryNotes(desk.front(), false, {});
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(office.shop.select("SELECT aeType FROM PceAchEnt"), "53|54");
    }

    void theListLeadsFromQuoteToInvoice()
    {
        Office office;
        Desk &desk = office.desk;
        office.shop.quote("ANA", NailsAndBolts);
        TfrmNavigator &list = desk.open(Screen::SalesDocuments);
        const auto run = [&](int type, const QString &action) {
            list.SetFilterId(type);
            desk.settle();
            desk.inDialog([&] { office.accept(); });
            scriptedPrompts().answers = {Answer::No};
            desk.click(action);
        };
        run(SalesQuote, "actTransfert");
        run(SalesOrder, "actTransfert");
        list.SetFilterId(SalesDeliveryNote);
        desk.settle();
        desk.inDialog([&] {
            QCOMPARE(desk.text("imeType"), "Factura");
            desk.press(Qt::Key_Escape);
        });
        desk.click("actTransfert");
        desk.inDialog([&] { office.accept(); });
        QVERIFY(list.Duplicate());
        run(SalesDeliveryNote, "actRegroup");
        QCOMPARE(office.shop.select("SELECT veMontTTC FROM PceVenEnt WHERE veType=11"), "242");
    }

    void notesAreInvoicedByBoundsOrBySelection()
    {
        Office office;
        Desk &desk = office.desk;
        TfrmNavigator &caller = office.open(office.shop.quote("ANA", NailsAndBolts));
        GroupDeliveryNotes(caller, true, {});
        QVERIFY(wasShown(11635));

        office.shop.customer("ZOE");
        QList<int> notes;
        for (const QString customer : {"ANA", "BEA", "ANA", "BEA", "ZOE"})
            notes << office.shop.deliver(customer, NailsAndBolts).key;
        desk.inDialog([&] {
            QVERIFY(!office.enabled("bteTiersDu"));
            office.accept();
        });
        scriptedPrompts().answers = {Answer::Yes}; // open both invoices
        GroupDeliveryNotes(caller, true, notes.first(2));
        QCOMPARE(desk.captions().size(), 3);

        desk.inDialog([&] {
            desk.type("\t0103\t\tana\tbea");
            QCOMPARE(desk.text("bteTiersAuNom"), "Beatriz Soler");
            desk.picture("grouping");
            office.accept();
        });
        scriptedPrompts().answers << Answer::No;
        GroupDeliveryNotes(caller, true, {});
        QCOMPARE(office.shop.select("SELECT veTiersID FROM PceVenEnt WHERE veType=41 AND veTrans=0"), "ZOE");
    }

    void whoMayNeitherCreateNorModifyChangesNoDocument()
    {
        Office office;
        const Doc invoice = office.shop.invoice("ANA", NailsAndBolts);
        office.forbidCreating(Right::SalesInvoices);
        GetAppDatabase().GetAppUser().Rights().FindByID(Right::SalesInvoices)->Value |= RightBit::Duplicate;
        QVERIFY(!CopyDocument(invoice.type, invoice.key));

        office.open(invoice);
        for (const char *name :
             {"actLigne", "actSsTotal", "actNewPage", "actDelete", "actCouper", "actColler", "actEchInsert",
              "actEchDelete", "actAffectAcpte", "actCreerFacAcpte", "actPermutTxTVA"})
            QVERIFY2(!office.desk.offers(name), name);
        QVERIFY(office.desk.offers("actCopier"));
    }
};

TARVOS_TEST(DocumentFlowsTest)
#include "DocumentFlowsTest.moc"
