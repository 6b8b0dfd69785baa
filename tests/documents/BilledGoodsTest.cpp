// What notes have delivered is billed once, and the program knows on which bill.

#include "documents/trade/BilledGoods.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/options/ProductOptions.h"
#include "platform/values/Clock.h"
#include "tests/documents/Transformations.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

class BilledGoodsTest : public QObject {
    Q_OBJECT

    using enum DocRole;
    std::optional<TradeShop> shop;
    bool sells = true;

    static void bothSides()
    {
        QTest::addColumn<bool>("sells");
        QTest::newRow("sold") << true;
        QTest::newRow("bought") << false;
    }
    void begin()
    {
        QFETCH(bool, sells);
        this->sells = sells;
    }

    int typeOf(DocRole role) const
    {
        return findDocumentKind(sells ? DocFamily::Sales : DocFamily::Purchases, role)->type;
    }
    Doc enter(DocRole role, const QString &party, const Items &items, const FieldValues &header = {}) const
    {
        return shop->enter(typeOf(role), party, items, header);
    }
    Doc turnInto(DocRole role, Doc source) const { return turn(source, typeOf(role), {.date = today()}); }
    TradeShop::Document open(Doc stored) const
    {
        auto document = shop->reopen(stored);
        document->setOption(ooSilent, false);
        CHECK_INVARIANT(document->Edit());
        return document;
    }
    TradeShop::Document newBill(const QString &party) const
    {
        auto bill = shop->draft(typeOf(Invoice), party);
        bill->setOption(ooSilent, false);
        return bill;
    }
    static TVyNodePce &firstLine(const TradeShop::Document &document)
    {
        return *document->Lines().articleLines().first();
    }
    void save(const TradeShop::Document &document) const
    {
        QVERIFY2(document->Post(), qPrintable(document->GetErrors().text()));
    }
    TListPces billMonth() const { return TVyPceAchVte::RegrouperBL({.sale = sells, .invoiceDate = today()}); }

    /// How many nails third parties have, or have brought.
    double delivered() const { return sells ? -shop->onHand("NAIL") : shop->onHand("NAIL"); }
    Currency owed(const QString &party) const { return sells ? shop->owedBy(party) : shop->owedTo(party); }
    static bool wasTold(const QString &words)
    {
        return !scriptedPrompts().takeShown().filter(words).isEmpty();
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        scriptedPrompts().reset();
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        for (const char *party : {"ANA", "BEA"}) {
            shop->customer(party);
            shop->supplier(party);
        }
        shop->article("NAIL");
        shop->article("BOLT");
    }
    void cleanup() { shop.reset(); }

    void whatCameBackUnbilledIsNotCredited_data() { bothSides(); }
    void whatCameBackUnbilledIsNotCredited()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 5, 10}}), note = deliverPart(order, {5});
        scriptedPrompts().answers = {Answer::Yes, Answer::No, Answer::No}; // all of it came back
        const Doc back = turnInto(ReturnNote, note);
        QCOMPARE(turnInto(CreditNote, back).key, -1);
        QVERIFY(wasTold("nunca se facturó"));
        QCOMPARE(turnInto(Invoice, order).key, -1);
        QVERIFY(wasTold("se devolvió sin facturar"));
        QCOMPARE(delivered(), 0);
        QCOMPARE(owed("ANA"), 0);
    }

    void whatAnotherThirdPartyWasBilledIsNoRepetition_data() { bothSides(); }
    void whatAnotherThirdPartyWasBilledIsNoRepetition()
    {
        begin();
        const auto ofAna =
            open(turnInto(Invoice, enter(DeliveryNote, "ANA", {{"NAIL", 5, 10}, {"BOLT", 1, 1}})));
        const auto ofBea = newBill("BEA");
        moveLine(firstLine(ofAna), *ofBea);
        save(ofAna);
        save(ofBea);
        turnInto(Invoice, enter(DeliveryNote, "BEA", {{"NAIL", 5, 10}}));
        QCOMPARE(owed("BEA"), 121);
        QCOMPARE(delivered(), 10);
    }

    void anExchangeAtTheDoorLeavesNothingUnbilled_data() { bothSides(); }
    void anExchangeAtTheDoorLeavesNothingUnbilled()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 10, 10}});
        const auto note = open(deliverPart(order, {10}));
        shop->addLine(*note, {"NAIL", -2, 10});
        shop->addLine(*note, {"NAIL", 2, 10});
        save(note);
        turnInto(Invoice, order);
        QVERIFY(!wasTold("NAIL"));
        QVERIFY(billMonth().isEmpty());
        QCOMPARE(owed("ANA"), 121);
    }

    void theDeleteOfADeliveryTellsOfItsCarriage_data() { bothSides(); }
    void theDeleteOfADeliveryTellsOfItsCarriage()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 10, 10}}, {{"vePortHT", 10}});
        const Doc first = deliverPart(order, {5});
        deliverPart(order, {5});
        QVERIFY(open(first)->Delete());
        QVERIFY(wasTold("portes"));
        QVERIFY(open(enter(DeliveryNote, "ANA", {{"NAIL", 1, 10}, {"BOLT", -1, 10}}))->Delete());
        QVERIFY(!wasTold("De nuevo por facturar"));
    }

    void anOpenNoteThatIsCopiedIntoABillIsBilledByIt_data()
    {
        QTest::addColumn<bool>("sells");
        QTest::addColumn<bool>("isOpen");
        QTest::newRow("sold") << true << true;
        QTest::newRow("sold, and the note's window was closed") << true << false;
        QTest::newRow("bought, and the note's window was closed") << false << false;
    }
    void anOpenNoteThatIsCopiedIntoABillIsBilledByIt()
    {
        begin();
        QFETCH(bool, isOpen);
        const Doc order = enter(Order, "ANA", {{"NAIL", 8, 10}});
        auto note = shop->reopen(deliverPart(order, {5}));
        firstLine(note).SetSelected(true);
        const auto copies = note->Lines().CopySelectionTo(false);
        if (!isOpen)
            note.reset();
        const auto bill = newBill("ANA");
        bill->PasteLines(copies.get(), bill->Lines().Item(0), PasteMode::Copy);
        scriptedPrompts().answers = {Answer::Yes};
        save(bill);
        QVERIFY(wasTold("todavía no está facturado"));
        QCOMPARE(delivered(), 5);
        QCOMPARE(shop->linesOf(order, sells ? "vlQteRest" : "alQteRest"), "3");
        QVERIFY(billMonth().isEmpty());

        QVERIFY(bill->Delete());
        QCOMPARE(billMonth().size(), 1);
        QCOMPARE(delivered(), 5);
        QCOMPARE(owed("ANA"), "60.50"_eur);
    }

    void aLineThatABillTakesFromANoteStaysDelivered_data() { bothSides(); }
    void aLineThatABillTakesFromANoteStaysDelivered()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 5, 10}, {"BOLT", 1, 1}});
        auto note = shop->reopen(deliverPart(order, {5, 1}));
        firstLine(note).SetSelected(true);
        const auto copies = note->Lines().CopySelectionTo(false);
        note.reset();
        const auto bill = newBill("ANA");
        bill->PasteLines(copies.get(), bill->Lines().Item(0), PasteMode::Copy);
        scriptedPrompts().answers = {Answer::Yes};
        save(bill);
        QVERIFY(!wasTold("mercancía pendiente"));
        QCOMPARE(shop->linesOf(order, sells ? "vlQteRest" : "alQteRest"), "0|0");
        QCOMPARE(delivered(), 5);
    }

    void aDeletedNoteIsAwaitedWhole_data() { bothSides(); }
    void aDeletedNoteIsAwaitedWhole()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 10, 10}});
        const auto note = open(deliverPart(order, {10}));
        shop->addLine(*note, {"NAIL", -2, 10}); // they came back at the door
        save(note);
        QVERIFY(note->Delete());
        QCOMPARE(shop->linesOf(order, sells ? "vlQteRest" : "alQteRest"), "10");
    }

    void aNoteThatAColleagueHasBilledIsNotBilledAgain_data() { bothSides(); }
    void aNoteThatAColleagueHasBilledIsNotBilledAgain()
    {
        begin();
        const Doc billed = enter(DeliveryNote, "ANA", {{"NAIL", 5, 10}});
        const auto note = shop->reopen(billed);
        firstLine(note).SetSelected(true);
        const auto copies = note->Lines().CopySelectionTo(false);
        shop->db().execute(note->side().sql("UPDATE PceVenEnt SET veTrans=? WHERE veID=?"),
                           {true, billed.key});
        const auto bill = newBill("ANA");
        bill->PasteLines(copies.get(), bill->Lines().Item(0), PasteMode::Copy);
        QVERIFY(!bill->Post() && wasTold("ya se ha facturado"));
    }

    void aGiftIsAskedAboutForThreeMonths_data() { bothSides(); }
    void aGiftIsAskedAboutForThreeMonths()
    {
        begin();
        const auto bill =
            open(turnInto(Invoice, enter(DeliveryNote, "ANA", {{"NAIL", 5, 10}, {"BOLT", 1, 1}})));
        bill->DeleteLine(&firstLine(bill));
        save(bill);
        for (const auto &[months, asks] : {std::pair(2, true), {2, false}}) {
            setClock(now().addMonths(months));
            const auto sale = newBill("ANA");
            shop->addLine(*sale, {"NAIL", 1, 10});
            scriptedPrompts().reset();
            if (asks)
                scriptedPrompts().answers = {Answer::No};
            save(sale);
            QCOMPARE(wasTold("esa misma mercancía"), asks);
        }
        QCOMPARE(delivered(), 7);
    }

    void whatNeverLeftComesBackIntoStock_data() { bothSides(); }
    void whatNeverLeftComesBackIntoStock()
    {
        begin();
        const auto bill =
            open(turnInto(Invoice, enter(DeliveryNote, "ANA", {{"NAIL", 5, 10}, {"BOLT", 1, 1}})));
        bill->DeleteLine(&firstLine(bill));
        save(bill);
        QVERIFY(wasTold("no está en ninguna factura: NAIL: 5. "));
        QVERIFY(bill->Edit());
        shop->addLine(*bill, {"NAIL", 5, 10});
        scriptedPrompts().answers = {Answer::Yes};
        save(bill);
        QVERIFY(bill->Edit());
        bill->Lines().articleLines().last()->SetValue(bill->pl().Qte, 0);
        save(bill);
        QCOMPARE(delivered(), 0);
        QCOMPARE(owed("ANA"), "1.21"_eur);
    }

    void theBillOfAnOrderTellsWhatOnlyItsNotesSay_data() { bothSides(); }
    void theBillOfAnOrderTellsWhatOnlyItsNotesSay()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 10, 10}, {"BOLT", 1, 1}});
        const auto note = open(deliverPart(order, {10, 1}));
        firstLine(note).SetValue(sells ? note->pl().PV : note->pl().PA, 12);
        shop->set(*note, {{"vePortHT", 7}});
        save(note);
        scriptedPrompts().reset();
        turnInto(Invoice, order);
        QVERIFY(wasTold("NAIL: 12,00 €, Portes: 7,00 €"));
        QCOMPARE(owed("ANA"), "122.21"_eur);
    }

    void workThatWasDoneOfAnOrderIsBilledOnce_data() { bothSides(); }
    void workThatWasDoneOfAnOrderIsBilledOnce()
    {
        begin();
        const auto order = shop->draft(typeOf(Order), "ANA", {{"NAIL", 3, 10}});
        TVyNodePce &work = *order->Lines().Item(1);
        work.SetValue(order->pl().LibCom, "Pintura");
        work.SetValue(order->pl().Qte, 6);
        work.SetValue(sells ? order->pl().PV : order->pl().PA, 10);
        save(order);
        const Doc stored{order->GetStoredType(), order->key()};
        const auto note = open(deliverPart(stored, {0, 6}));
        firstLine(note).SetValue(note->pl().LibCom, "Pintura de la fachada");
        save(note);
        deliverPart(stored, {0, 0, 1}); // a blank line: this note has nothing to bill
        turnInto(Invoice, stored);
        QCOMPARE(owed("ANA"), "108.90"_eur);
        QVERIFY(billMonth().isEmpty());
    }

    /// Older programs have left such notes open.
    void aNoteOfABilledOrderIsNotChargedAgain_data() { bothSides(); }
    void aNoteOfABilledOrderIsNotChargedAgain()
    {
        begin();
        const Doc order = enter(Order, "ANA", {{"NAIL", 5, 10}}, {{"vePortHT", 10}});
        const Doc note = deliverPart(order, {5});
        turnInto(Invoice, order);
        StoredDocuments(note.side()).mark(note.key, {{"veTrans", false}, {"veIDNext", -1}});
        fillBilledGoods(shop->db());
        enter(DeliveryNote, "ANA", {{"BOLT", 1, 1}});
        scriptedPrompts().answers = {Answer::No};
        QCOMPARE(billMonth().size(), 1);
        QCOMPARE(owed("ANA"), "71.71"_eur); // the carriage bears no VAT
        QVERIFY(billMonth().isEmpty());
    }

    void aNoteThatIsBilledByCopyingItBringsItsDeposit()
    {
        sells = true;
        const auto note = shop->draft(DocType::SalesDeliveryNote, "ANA", {{"NAIL", 5, 10}});
        QVERIFY(note->AddAcompte(shop->deposit("ANA", 50).key));
        save(note);
        firstLine(note).SetSelected(true);
        const auto bill = newBill("ANA");
        bill->PasteLines(note->Lines().CopySelectionTo(false).get(), bill->Lines().Item(0), PasteMode::Copy);
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes};
        {
            StatementProbe probe(shop->db().GetConnection());
            probe.failOn("veLinkAcFact"); // the deposit can't be read: the next save must not forget it
            QVERIFY(!bill->Post() && probe.hasFailed());
        }
        save(bill);
        QVERIFY(shop->reopen({bill->GetStoredType(), bill->key()})->pe().HasAcompte.isOn());
        QCOMPARE(owed("ANA"), "60.50"_eur);
        QVERIFY(billMonth().isEmpty());

        QVERIFY(bill->Delete());
        QCOMPARE(delivered(), 5);
        QCOMPARE(billMonth().size(), 1);
        QCOMPARE(owed("ANA"), "60.50"_eur);
    }

    void whatTheCopiedLinesOfANoteDoNotBringIsTold()
    {
        sells = true;
        const Doc deposit = shop->deposit("ANA", 50);
        const auto note =
            shop->draft(DocType::SalesDeliveryNote, "ANA", {{"NAIL", 5, 10}}, {{"vePortHT", 10}});
        QVERIFY(note->AddAcompte(deposit.key));
        save(note);
        turn(deposit, DocType::DepositCreditNote);
        firstLine(note).SetSelected(true);
        const auto bill = newBill("ANA");
        bill->PasteLines(note->Lines().CopySelectionTo(false).get(), bill->Lines().Item(0), PasteMode::Copy);
        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::Yes};
        save(bill);
        const QString told = scriptedPrompts().takeShown().join('\n');
        QVERIFY2(told.contains("se anuló") && told.contains("portes"), qPrintable(told));
    }

    void theDepositOfANoteIsDeducted_data()
    {
        QTest::addColumn<QString>("lines");
        for (const char *way : {"moved", "moved from its bill"})
            QTest::newRow(way) << way;
    }
    /// Its lines come into another bill without it.
    void theDepositOfANoteIsDeducted()
    {
        QFETCH(QString, lines);
        sells = true;
        auto source = shop->draft(DocType::SalesDeliveryNote, "ANA", {{"NAIL", 5, 10}});
        QVERIFY(source->AddAcompte(shop->deposit("ANA", 50).key));
        save(source);
        if (lines == "moved from its bill")
            source = open(turnInto(Invoice, {source->GetStoredType(), source->key()}));
        QVERIFY(source->EnsureEditing(false));
        const auto bill = newBill("ANA");
        moveLine(firstLine(source), *bill);
        save(source);
        save(bill);
        if (lines == "moved from its bill") {
            QVERIFY(source->Delete());
            scriptedPrompts().answers = {Answer::No}; // the nails aren't billed again
        }
        QCOMPARE(owed("ANA"), "110.50"_eur);
        QCOMPARE(billMonth().size(), 1);
        QCOMPARE(owed("ANA"), "60.50"_eur);
    }

    /// A line of a note moves to another bill, and the first one is deleted: the note is open again.
    void billedGoodsStayInTheirOpenNote_data() { bothSides(); }
    void billedGoodsStayInTheirOpenNote()
    {
        begin();
        const Doc note = enter(DeliveryNote, "ANA", {{"NAIL", 5, 10}, {"BOLT", 1, 1}});
        const auto first = open(turnInto(Invoice, note)), second = newBill("ANA");
        moveLine(firstLine(first), *second);
        save(first);
        save(second);
        QVERIFY(first->Delete());

        const auto opened = open(note);
        opened->DeleteLine(&firstLine(opened));
        QVERIFY(!opened->Post());
        QVERIFY(opened->GetErrors().text().contains("NAIL: 5"));
        opened->Cancel();
        QVERIFY(!opened->Delete());
        QCOMPARE(delivered(), 5);

        // An older company says the same, once it is upgraded.
        turnInto(Invoice, enter(DeliveryNote, "BEA", {{"NAIL", 1, 10}, {"BOLT", -1, 10}}));
        const auto known = [this] {
            return shop->select("SELECT * FROM PceVenFact UNION ALL SELECT * FROM PceAchFact ORDER BY 1");
        };
        const QString before = known();
        fillBilledGoods(shop->db());
        QCOMPARE(known(), before);
        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::No}; // the nails aren't billed again
        QCOMPARE(billMonth().size(), 1);
        QCOMPARE(owed("ANA"), "61.71"_eur);
    }
};

TARVOS_TEST(BilledGoodsTest)
#include "BilledGoodsTest.moc"
