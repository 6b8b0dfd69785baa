#include "foundation/options/ProductOptions.h"
#include "tests/documents/TradeShop.h"
#include "tests/support/Test.h"

using namespace DocType;

class TradeLinesTest : public QObject {
    Q_OBJECT

    std::optional<TradeShop> shop;

    void tariff(int number, const QString &supplier, const FieldValues &terms)
    {
        shop->insert(
            "ArticleTarifFr",
            FieldValues{{"atID", number}, {"atarID", "NAIL"}, {"atNumTarif", number}, {"atfoID", supplier}} +
                terms);
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->customer("ANA");
        shop->supplier("ACME", {{"foDelais", 5}});
        shop->supplier("BOLT");
        shop->article("NAIL", {{"arPR", 6}, {"arPV", 10}, {"arLibCom2", TVyPce::designationOf("Clou")}});
        tariff(1, "ACME",
               {{"atRefFrn", "N-1"},
                {"atPaPublic", 100},
                {"atRemise", 10},
                {"atMultipReap", 6},
                {"atQteMini", 10},
                {"atDelaislivr", -1},
                {"atFraisUnOr", "P"},
                {"atFraisUnPo", 3}});
    }
    void cleanup() { shop.reset(); }

    void theSuppliersTariffFillsTheLine()
    {
        scriptedPrompts().answers.fill(Answer::Yes, 3); // as many as the supplier sells, at 4, 13 and 19
        const Doc stored = shop->enter(PurchaseOrder, "ACME", {{"NAIL", 4}, {"NAIL", 13}});
        QCOMPARE(shop->linesOf(stored, "vlRefFrn,vlQte,vlPANet,vlFraisUn,vlPR,vlDelaislivr"),
                 "N-1,10,90,2.7,92.7,5|N-1,18,90,2.7,92.7,5");

        const auto order = shop->reopen(stored);
        TVyNodePce &line = *order->Lines().Item(0);
        line.SetValue(order->pl().Qte, 19);
        QCOMPARE(line.GetAsFloat(order->pl().Qte), 24);
        QCOMPARE(shop->linesOf(shop->enter(PurchaseReturnNote, "ACME", {{"NAIL", 4}}), "vlQte"), "4");
    }

    void aTariffGoesWithItsArticleAndItsSupplier()
    {
        shop->article("WORK", {{"arPR", 50}});
        const auto order = shop->draft(PurchaseOrder, "ACME", {{"NAIL", 12}, {"NAIL", 12}});
        TVyNodePce &line = *order->Lines().Item(0);
        line.SetValue(order->pl().arID, QString("WORK"));
        line.SetValue(order->pl().Qte, 2);
        shop->set(*order, {{"veTiersID", "BOLT"}});
        order->Lines().Item(1)->SetValue(order->pl().Qte, 3);
        QCOMPARE(shop->linesOf(shop->post(*order), "vlarID,vlQte,vlPANet,vlFraisUn,vlPR"),
                 "WORK,2,50,0,50|NAIL,3,90,2.7,92.7");
    }

    void anotherSupplierBringsHisPricesWithOrWithoutHisQuantities()
    {
        const auto order = shop->draft(PurchaseOrder, "BOLT", {{"NAIL", 3}});
        QCOMPARE(order->pe().MontHT.money(), Currency(18));
        scriptedPrompts().answers = {Answer::No};
        shop->set(*order, {{"veTiersID", "ACME"}});
        QCOMPARE(order->pe().MontHT.money(), Currency(270));
        scriptedPrompts().answers = {Answer::Yes};
        shop->set(*order, {{"veTiersID", "BOLT"}, {"veTiersID", "ACME"}});
        QCOMPARE(shop->linesOf(shop->post(*order), "vlQte,vlQteRest,vlMontHT"), "10,10,900");
    }

    void aCorrectedSupplierLeavesWhatWasTyped_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<bool>("asks");
        QTest::newRow("request") << int(PurchaseQuote) << true;
        QTest::newRow("order") << int(PurchaseOrder) << true;
        QTest::newRow("delivery note") << int(PurchaseDeliveryNote) << false;
        QTest::newRow("invoice") << int(PurchaseInvoice) << false;
    }
    void aCorrectedSupplierLeavesWhatWasTyped()
    {
        QFETCH(int, type);
        QFETCH(bool, asks);
        tariff(2, "BOLT", {{"atPaPublic", 50}, {"atRemise", 20}, {"atDelaislivr", 2}});
        shop->supplier("CORP");
        shop->db().execute("UPDATE Fournisseur SET foRemise=4,foDPP=1,fomrID='CASH' WHERE foID='ACME'");
        Doc stored =
            shop->enter(type, "BOLT", {{"NAIL", 5}, {"NAIL", 5, 47}, {"NAIL", 5, 50, 25}, {"NAIL", 3}});
        {
            const auto document = shop->reopen(stored);
            TVyNodePce &line = *document->Lines().Item(3);
            document->Edit();
            line.SetValue(document->pl().MontHT, "100.03"_eur);
            line.SetValue(document->pl().RefFrn, QString("M-27"));
            shop->set(*document, {{"veDPP", 2}, {"vemrID", shop->terms("LATER", {30})}});
            scriptedPrompts().takeShown();
            shop->set(*document, {{"veTiersID", "CORP"}});
            QCOMPARE(scriptedPrompts().takeShown(), {});
            if (asks)
                scriptedPrompts().answers = {Answer::No};
            shop->set(*document, {{"veTiersID", "ACME"}});
            QCOMPARE(scriptedPrompts().takeShown().size(), asks ? 1 : 0);
            stored = shop->post(*document);
        }
        QCOMPARE(shop->linesOf(stored, "vlQte,vlPA,vlRemise,vlMontHT,vlRefFrn"),
                 "5,100,10,450,N-1|5,47,20,188,N-1|5,50,25,187.5,N-1|3,50,33.32,100.03,M-27");
        QCOMPARE(shop->headerOf(stored, "veRemise,veDPP,vemrID"), "4,2,LATER");
    }

    void aSuppliersReferenceFindsTheArticle()
    {
        const auto order = shop->draft(PurchaseOrder, "BOLT");
        TVyNodePce &line = *order->appendLine();
        line.SetValue(order->pl().RefFrn, QString("N-2"));
        QVERIFY(wasShown(11027));
        line.SetValue(order->pl().RefFrn, QString("N-1"));
        QCOMPARE(shop->linesOf(shop->post(*order), "vlarID,vlRefFrn,vlPA"), "NAIL,N-1,6");
    }

    void deliveryDatesFollowTheLeadTimes()
    {
        const auto order = shop->draft(PurchaseOrder, "ACME", {{"NAIL", 12}});
        TVyNodePce &line = *order->Lines().Item(0);
        const auto days = [&] {
            return QString("%1 days: the %2, all by the %3")
                .arg(line.GetAsInteger(order->pl().Delaislivr))
                .arg(line.GetAsDate(order->pl().DateLivr).day())
                .arg(order->pe().DateLivr.date().day());
        };
        QCOMPARE(days(), "5 days: the 20, all by the 20");
        order->pe().Date.set(QDate(2010, 3, 16));
        QCOMPARE(days(), "5 days: the 21, all by the 21");
        line.SetValue(order->pl().DateLivr, QDate(2010, 3, 1));
        QCOMPARE(days(), "0 days: the 16, all by the 16");
        order->pe().DateLivr.set(QDate(2010, 3, 30));
        line.SetValue(order->pl().Delaislivr, 2);
        QCOMPARE(days(), "2 days: the 18, all by the 30");
        order->pe().DateLivr.set(QDate());
        QCOMPARE(days(), "2 days: the 18, all by the 18");
    }

    void designationsFollowTheLanguage()
    {
        const auto quote = shop->draft(SalesQuote, "ANA");
        shop->set(*quote, {{"veLangueID", 2}, {"veLangueID", 1}});
        QVERIFY(!wasShown(11015));
        shop->addLine(*quote, {"NAIL"});
        scriptedPrompts().answers = {Answer::Yes};
        shop->set(*quote, {{"veLangueID", 2}});
        QCOMPARE(quote->pl().LibCom->displayText(quote->Lines().Item(0)->cell(quote->pl().LibCom)), "Clou");
    }

    void aCorrectedCodeKeepsTheTypedQuantity()
    {
        shop->article("BOX", {{"arPVTTC", 45.95}});
        scriptedPrompts().answers = {};
        for (const auto &[typed, line] :
             {std::pair(std::optional<double>(), "1,45.95"), std::pair(std::optional(4.0), "4,183.8"),
              std::pair(std::optional(0.0), "0,0")}) {
            const auto invoice = shop->draft(SalesInvoice, "ANA");
            TVyNodePce &box = *invoice->appendLine();
            if (typed) {
                box.SetValue(invoice->pl().arID, "BX");
                box.SetValue(invoice->pl().Qte, *typed);
            }
            box.SetValue(invoice->pl().arID, "BOX");
            const Doc stored = shop->post(*invoice);
            QCOMPARE(shop->linesOf(stored, "vlQte,vlMontTTC"), line);

            const auto again = shop->reopen(stored);
            again->EnsureEditing(false);
            again->Lines().Item(0)->SetValue(again->pl().arID, "NAIL");
            QCOMPARE(again->Lines().Item(0)->GetAsFloat(again->pl().Qte), typed.value_or(1));
        }
    }

    /// Their price for one is less than a cent, or hardly more.
    void cheapGoodsAreWorthWhatTheyHaveCost()
    {
        const auto buy = [&](const QString &article, double quantity, Currency total, int type) {
            const auto purchase = shop->draft(type, "ACME", {{article, quantity}});
            purchase->Lines().Item(0)->SetValue(purchase->pl().MontHT, total);
            return shop->post(*purchase);
        };
        shop->setParameter("soDecPU", 4);
        shop->article("TACK");
        shop->article("WASHER");
        buy("TACK", 10000, 81, PurchaseInvoice);
        QCOMPARE(shop->stockOf("TACK"), "10000 worth 81 at 0.01");
        const Doc note = buy("WASHER", 20000, 90, PurchaseDeliveryNote);
        QVERIFY(shop->stockOf("WASHER").startsWith("20000 worth 90 "));

        // The invoice adds a half to what the note has brought.
        TVyPceAchVte::RegrouperBL({.sale = false, .selection = QList{note.key}});
        const auto invoice = shop->reopen({PurchaseInvoice, shop->headerOf(note, "veIDNext").toInt()});
        invoice->EnsureEditing(false);
        invoice->Lines().articleLines().first()->SetValue(invoice->pl().Qte, 30000);
        invoice->Lines().articleLines().first()->SetValue(invoice->pl().MontHT, 150);
        shop->post(*invoice);
        QVERIFY(shop->stockOf("WASHER").startsWith("30000 worth 140 "));
    }

    void mergedLinesAverageTheirPrices()
    {
        const auto order = shop->draft(SalesOrder, "ANA", {{"NAIL", 2, 10}});
        const auto note = shop->draft(SalesDeliveryNote, "ANA", {{"NAIL", 3, 20}});
        order->Lines().Item(0)->SetQteALivrer(2);
        note->MergeLine(*order->Lines().Item(0), *note->Lines().Item(0));
        note->Prix().RecalcAll(true);
        QCOMPARE(shop->linesOf(shop->post(*note), "vlQte,vlPV,vlMontHT"), "5,16,80");
    }

    void theInvoiceOfANoteMovesNoStockAgain()
    {
        const Doc note = shop->deliver("ANA", {{"NAIL", 3}});
        const auto copy = [&](bool keepAmounts) {
            const DocumentCopy made = TVyPce::CreateFromPce({.sourceType = note.type,
                                                             .targetType = SalesInvoice,
                                                             .sourceKey = note.key,
                                                             .keepAmounts = keepAmounts});
            return shop->post(*made.target);
        };
        QCOMPARE(shop->linesOf(copy(true), "vlQteBL"), "3");
        QCOMPARE(shop->onHand("NAIL"), -3);
        copy(false);
        QCOMPARE(shop->onHand("NAIL"), -6);
    }
};

TARVOS_TEST(TradeLinesTest)
#include "TradeLinesTest.moc"
