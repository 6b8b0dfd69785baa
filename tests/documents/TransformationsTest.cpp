#include "tests/documents/Transformations.h"
#include "documents/Registration.h"
#include "documents/home/HomeFigures.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/FormerRates.h"
#include "documents/trade/PaidState.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/UserFieldChanges.h"
#include "foundation/options/ProductOptions.h"
#include "platform/office_formats/RichText.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Clock.h"
#include "settlements/payments/ProductPayments.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <iostream>

using namespace DocType;
using namespace std::chrono_literals;

namespace {

const Items TenNails{{"NAIL", 10, 10}};
const Items NailsAndBolts{{"NAIL", 10, 5}, {"BOLT", 5, 10}};
const QDate April1(2010, 4, 1);
constexpr int Patience = 120'000;

/// What a user does to a document that he has opened.
using Correction = std::function<void(TVyPceAchVte &)>;

QString keyOf(Doc document)
{
    return QString::number(document.key);
}

Doc docOf(const TListPce &made)
{
    return {made.type, made.key};
}

} // namespace

class TransformationsTest : public QObject {
    Q_OBJECT

public:
    /// Transforms a quote as soon as it is told to, and prints the new key.
    static int child(const QStringList &arguments)
    {
        const ShopOpening opening;
        registerDocuments();
        TestCompany::open(GetAppDatabase(), arguments[0], arguments[1]);
        GetAppDatabase().setLockRetryPause(100ms);
        std::cout << "ready\n" << std::flush;
        std::cin.get();
        std::cout << turn({SalesQuote, arguments[2].toInt()}, SalesInvoice).key << '\n' << std::flush;
        FreeAppDatabase();
        return 0;
    }

private:
    std::optional<TradeShop> shop;

    void openAgain(Doc note) const
    {
        StoredDocuments(note.side()).mark(note.key, {{"veTrans", false}, {"veIDNext", -1}});
    }

    void moveFirstLine(TVyPceAchVte &from, TVyPceAchVte &to) const
    {
        CHECK_INVARIANT(from.EnsureEditing(false) && to.EnsureEditing(false));
        moveLine(*from.Lines().articleLines().first(), to);
        shop->post(from);
        shop->post(to);
    }
    /// Gives the bill into which they have moved. That of the note is deleted afterwards.
    Doc moveNailsFromBillOf(Doc note, TVyPceAchVte &other) const
    {
        const auto bill = shop->reopen(turn(note, SalesInvoice));
        moveFirstLine(*bill, other);
        CHECK_INVARIANT(bill->Delete());
        return {SalesInvoice, other.key()};
    }

    /// Keys are taken before the transaction; that no number is lost is checked by each test.
    QString failEachStatementOf(const std::function<bool()> &operation)
    {
        return failEachStatementOfCopy(operation, {"AppLock", "Societe"});
    }
    QString articlesOf(Doc document, const QString &columns) const
    {
        QStringList lines =
            shop->linesOf(document, "vlType," + columns).split('|').filter(QRegularExpression("^A,"));
        return lines.replaceInStrings(QRegularExpression("^A,"), "").join('|');
    }
    Doc withDeposit(int type, Doc deposit, const FieldValues &header = {})
    {
        const auto document = shop->draft(type, "ANA", NailsAndBolts, header);
        CHECK_INVARIANT(document->AddAcompte(deposit.key));
        return shop->post(*document);
    }
    QString numberOf(Doc document) const { return shop->headerOf(document, "veNumero"); }
    /// Whether the user has been told more of that document than that it was saved, since the last call.
    bool wasNamed(Doc document) const
    {
        return std::ranges::any_of(scriptedPrompts().takeShown(), [&](const QString &message) {
            return message.contains(numberOf(document)) && !message.startsWith("Se ha guardado");
        });
    }
    QString countOf(int type) const
    {
        return shop->select(QString("SELECT COUNT(*) FROM PceVenEnt WHERE veType=%1").arg(type));
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->db().setLockRetryPause(0ms);
        shop->customer("ANA", {{"clmrID", shop->terms("T2", {30, 60})}});
        shop->supplier("ACME");
        shop->article("NAIL");
        shop->article("BOLT");
    }
    void cleanup() { shop.reset(); }

    // Transformations

    void fromQuoteToInvoice()
    {
        const Doc quote =
            shop->enter(SalesQuote, "ANA", NailsAndBolts, {{"veRemise", 10.0}, {"vePortHT", 5}});
        const Doc order = turn(quote, SalesOrder, {.date = April1});
        QCOMPARE(shop->headerOf(quote, "veTrans,veEtat,veIDNext"), "True,4," + keyOf(order));
        QCOMPARE(turn(quote, SalesInvoice).key, -1);
        QCOMPARE(shop->ordersOf("NAIL"), "10 for customers, 0 from suppliers, -10 virtual");

        const Doc note = turn(order, SalesDeliveryNote);
        QCOMPARE(shop->headerOf(order, "veLivree,veTrans"), "T,False");
        QCOMPARE(turn(order, SalesDeliveryNote).key, -1);

        int created = -1;
        const Doc invoice = turn(note, SalesInvoice,
                                 {.number = "X7", .onCreated = [&](auto &made) { created = made.key(); }});
        QCOMPARE(created, invoice.key);
        QCOMPARE(shop->headerOf(invoice, "veNumero,veMontTTC,veIDPrec"), "X7,113.9," + keyOf(note));
        QCOMPARE(shop->dueDatesOf(invoice), "56.95 on 01/05/2010, 56.95 on 31/05/2010");
        QCOMPARE(shop->onHand("NAIL"), -10);
        const auto shown = shop->reopen(invoice);
        const RichText citation = readRtf(shown->Lines().Item(0)->GetAsString(shown->pl().LibCom));
        QCOMPARE(citation.toPlainText(),
                 "Origen: Albarán n.º " + shop->headerOf(note, "veNumero") + " del 01/04/2010");
        const RichStyle look = citation.paragraphs.first().runs.first().style;
        QVERIFY(look.colour && look.size < GetAppOptions().RTFFontSize());
    }

    void orderedAndDeliveredGoodsAreNotMissing()
    {
        const auto quiet = qScopeGuard([] { GetAppOptionsVy().SetShowMessRuptureArt(false); });
        GetAppOptionsVy().SetShowMessRuptureArt(true);
        for (const char *article : {"NAIL", "BOLT"})
            shop->enter(PurchaseDeliveryNote, "ACME", {{article, 10}});
        const Doc order = shop->enter(SalesOrder, "ANA", {{"NAIL", 10}});
        const auto shortages = [] { return scriptedPrompts().takeShown().filter("stock").join('\n'); };
        shortages();
        const Doc note = turn(order, SalesDeliveryNote);
        QCOMPARE(shortages(), "");
        turn(note, SalesInvoice);
        QCOMPARE(shortages(), "");
        turn(shop->enter(SalesQuote, "ANA", {{"NAIL", 1}}), SalesDeliveryNote);
        QVERIFY(!shortages().isEmpty());
    }

    void anInvoicedNoteStaysInvoiced()
    {
        const Doc note = shop->deliver("ANA", TenNails), invoice = turn(note, SalesInvoice);
        QCOMPARE(turn(note, SalesInvoice).key, -1);
        for (const int type : {SalesReturnNote, SalesCreditNote}) {
            const Doc back = turn(note, type);
            QCOMPARE(shop->onHand("NAIL"), 0);
            QVERIFY(shop->reopen(back)->Delete());
            QCOMPARE(shop->headerOf(note, "veTrans,veIDNext"), "True," + keyOf(invoice));
        }
        QCOMPARE(turn(turn(invoice, SalesCreditNote), SalesInvoice).key, -1);
        QCOMPARE(shop->owedBy("ANA"), Currency(0));
    }

    void aBlockedCustomerIsAskedAbout()
    {
        const Doc quote = shop->quote("ANA", TenNails);
        shop->db().execute("UPDATE Client SET clBloque=-1");
        scriptedPrompts().answers = {Answer::No, Answer::Yes, Answer::No, Answer::Yes};
        QCOMPARE(turn(quote, SalesOrder).key, -1);
        const Doc order = turn(quote, SalesOrder);
        QVERIFY(order.key >= 0);
        QCOMPARE(deliverPart(order, {4}).key, -1);
        QVERIFY(deliverPart(order, {4}).key >= 0);
    }

    void equalLinesMerge()
    {
        const Items items{{"NAIL", 3, 10}, {"NAIL", 3, 11}, {"NAIL", 3, 10}};
        QCOMPARE(articlesOf(turn(shop->order("ANA", items), SalesDeliveryNote, {.mergeLines = true}),
                            "vlQte,vlMontHT"),
                 "6,60|3,33");
        const Doc bought =
            turn(shop->enter(PurchaseQuote, "ACME", items), PurchaseDeliveryNote, {.mergeLines = true});
        QCOMPARE(articlesOf(bought, "vlQte,vlMontHT"), "6,60|3,33");
    }

    void aDepositIsCredited()
    {
        const Doc credit = turn(shop->deposit("ANA", 100), DepositCreditNote);
        QCOMPARE(shop->headerOf(credit, "veMontTTC"), "-100");
        QCOMPARE(shop->owedBy("ANA"), Currency(0));
    }

    void aCopyHasNoHistory()
    {
        const Doc deposit = shop->deposit("ANA", 21), invoice = withDeposit(SalesInvoice, deposit);
        shop->pay(invoice, 100);
        const auto copyOf = [](Doc source, const QString &party) {
            const auto copy = TVyPceAchVte::CopyPce({.sourceKey = source.key,
                                                     .sourceType = source.type,
                                                     .date = April1,
                                                     .party = party,
                                                     .rereadParty = true,
                                                     .post = true});
            return Doc{source.type, copy ? copy->key() : -1};
        };
        shop->customer("BEA", {{"clRemise", 50.0}});
        QCOMPARE(shop->headerOf(copyOf(invoice, "ANA"), "veNetPayer,veDocPaye"), "121,NP");
        QCOMPARE(shop->headerOf(copyOf(invoice, "BEA"), "veNom,veNetPayer"), "BEA,60.5");
        QCOMPARE(copyOf(invoice, "NOBODY").key, -1);
        QCOMPARE(shop->headerOf(copyOf(deposit, {}), "veMontTTC,veLinkAcFact"), "21,-1");
        QCOMPARE(shop->dueDatesOf(copyOf(shop->credit("ANA", TenNails), "ANA")), "-121 on 01/04/2010");
    }

    void whatIsMadeAfterAChangeOfVatMissesTheNewRate()
    {
        const Doc quote = shop->quote("ANA", TenNails), order = shop->order("ANA", TenNails);
        const Doc note = shop->deliver("ANA", TenNails);
        const Doc invoice = shop->invoice("ANA", TenNails), corrected = shop->invoice("ANA", TenNails);
        const auto misses = [&](Doc document) {
            const auto opened = shop->reopen(document);
            return !formerRatesOf(*opened).isEmpty() && needsPresentRates(*opened);
        };
        const auto copied = [&](QDate date) {
            return shop->post(
                *TVyPceAchVte::CopyPce({.sourceKey = invoice.key, .sourceType = SalesInvoice, .date = date}));
        };
        QVERIFY(!misses(copied(today())));
        shop->setParameter("tvTaux3", 23.0);
        QVERIFY(misses(copied(today())));
        QVERIFY(misses(turn(quote, SalesInvoice)));
        QVERIFY(misses(turn(order, SalesDeliveryNote)));
        QVERIFY(!misses(shop->invoice("ANA", TenNails)));

        // These keep the rate of their day.
        QVERIFY(!misses(turn(note, SalesInvoice)));
        shop->deliver("ANA", TenNails);
        QVERIFY(!misses(docOf(TVyPceAchVte::RegrouperBL({.invoiceDate = today()}).first())));
        QVERIFY(!misses(turn(invoice, SalesCreditNote)));
        QVERIFY(!misses(turn(corrected, SalesCorrective)));
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(!misses(copied(QDate(2010, 2, 28))));
    }

    void aCopyForAnotherCustomerSaysNothingOfTheFirst()
    {
        UserFieldChanges fields(shop->db());
        fields.change(fields.add("PceVenEnt"), {"OBRA"});
        QVERIFY(fields.save());
        const Doc order = shop->enter(SalesOrder, "ANA", TenNails,
                                      {{"veReference", "Su pedido 7"},
                                       {"veNotes", "Paga tarde"},
                                       {"veFichier", "plano.pdf"},
                                       {"veWebNumero", "W7"},
                                       {"XXOBRA", "Casa de Ana"}});
        const Doc invoice = turn(turn(order, SalesDeliveryNote), SalesInvoice);
        constexpr char Own[] = "veReference,veNotes,veFichier,veWebNumero,XXOBRA";
        constexpr char Kept[] = "Su pedido 7,Paga tarde,plano.pdf,W7,Casa de Ana";
        QCOMPARE(shop->headerOf(invoice, Own), Kept);

        // A line that only resembles the citation is the user's.
        const auto changed = shop->reopen(invoice);
        changed->appendLine()->SetValue(changed->pl().LibCom, "Origen: Italia, lote n.º 3 del 01/02/2010");
        QVERIFY(changed->Post());
        shop->customer("BEA");
        const auto copyFor = [&](const QString &party) {
            const auto copy = TVyPceAchVte::CopyPce(
                {.sourceKey = invoice.key, .sourceType = SalesInvoice, .party = party, .post = true});
            return Doc{SalesInvoice, copy->key()};
        };
        const auto textsOf = [&](Doc document) {
            const auto opened = shop->reopen(document);
            QStringList texts;
            for (const TVyNodePce *line : opened->Lines().lines())
                if (line->Type() == LineType::Text)
                    texts << RtfToPlainText(line->GetAsString(opened->pl().LibCom)).section(' ', 0, 1);
            return texts.join('|');
        };
        QCOMPARE(textsOf(invoice), "Origen: Albarán|Origen: Pedido|Origen: Italia,");
        // A copy for the first one delivers the goods of the order once more.
        const Doc same = copyFor("ana"), other = copyFor("BEA");
        QCOMPARE(shop->headerOf(same, Own), Kept);
        QCOMPARE(textsOf(same), "Origen: Pedido|Origen: Italia,");
        QCOMPARE(shop->headerOf(other, Own), "-,-,-,-,-");
        QCOMPARE(textsOf(other), "Origen: Italia,");
    }

    // Orders

    void anOrderIsDeliveredInParts()
    {
        const Doc deposit = shop->deposit("ANA", 21);
        const Doc order = withDeposit(SalesOrder, deposit, {{"vePortHT", 7}, {"veRemise", 10.0}});
        QCOMPARE(deliverPart(order, {0, 0}).key, -1);
        QVERIFY(wasShown(11610));
        QCOMPARE(shop->headerOf(order, "veLivree"), "N");

        const auto delivery = startDelivery(order, {10});
        QVERIFY(delivery->Post());
        const Doc first = docOf(*delivery->createdDocument());
        QCOMPARE(shop->headerOf(order, "veLivree"), "P");
        QCOMPARE(shop->headerOf(first, "veMontHTNet,veAcomptePr"), "52,21");

        delivery->LivrerReste();
        QVERIFY(delivery->Post());
        const Doc second = docOf(*delivery->createdDocument());
        QCOMPARE(shop->headerOf(order, "veLivree"), "T");
        QCOMPARE(articlesOf(second, "vlarID,vlQte"), "BOLT,5");
        QCOMPARE(shop->headerOf(second, "veMontHTNet,veAcomptePr"), "45,0");

        // The deposit is deducted by the first invoice that can, and by no other.
        const Doc invoice = turn(first, SalesInvoice);
        scriptedPrompts().answers = {Answer::Yes};
        QCOMPARE(shop->headerOf(turn(order, SalesInvoice), "veAcomptePr"), "0");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), keyOf(invoice));
    }

    void anOrderCutToWhatWasDeliveredIsDone()
    {
        const Doc order = shop->enter(SalesOrder, "ANA", TenNails);
        deliverPart(order, {4});
        const auto changed = shop->reopen(order);
        for (const auto &[quantity, state, ordered] :
             {std::tuple(6, "P", 2), std::tuple(4, "T", 0), std::tuple(10, "P", 6), std::tuple(4, "T", 0)}) {
            QVERIFY(changed->Edit());
            changed->Lines().Item(0)->SetValue(changed->pl().Qte, quantity);
            shop->post(*changed);
            QCOMPARE(shop->headerOf(order, "veLivree"), state);
            QVERIFY(shop->ordersOf("NAIL").startsWith(QString("%1 for customers").arg(ordered)));
        }
        // An article is replaced in two saves.
        TradeShop::addLine(*changed, {"BOLT", 3});
        shop->post(*changed);
        QCOMPARE(shop->headerOf(order, "veLivree"), "P");
        QVERIFY(shop->ordersOf("BOLT").startsWith("3 for customers"));
    }

    void aClosedOrderExpectsNothing()
    {
        const Doc order = shop->enter(PurchaseOrder, "ACME", TenNails);
        const auto delivered = shop->reopen(deliverPart(order, {4}, PurchaseInvoice));
        QCOMPARE(articlesOf({PurchaseInvoice, delivered->key()}, "vlQte"), "4");
        const auto late = shop->open<TVyPceAchCommLivr>(order.key);
        const auto closing = startDelivery(order, {});
        closing->SetSolder(true);
        QVERIFY(closing->Post());
        QCOMPARE(shop->ordersOf("NAIL"), "0 for customers, 0 from suppliers, 4 virtual");

        late->LivrerReste();
        QVERIFY(!late->Post());
        late->Cancel();
        QVERIFY(delivered->Edit());
        delivered->Lines().articleLines().first()->SetValue(delivered->pl().Qte, 3);
        shop->post(*delivered);
        QCOMPARE(articlesOf(order, "vlQteLivre"), "3");
        QCOMPARE(shop->headerOf(order, "veLivree"), "S");
    }

    void aSuppliersDepositIsDeductedOnce()
    {
        const Doc order = shop->enter(PurchaseOrder, "ACME", TenNails);
        shop->save(*shop->reopen(order), {{"aeAcompte", 20}});
        QCOMPARE(shop->headerOf(deliverPart(order, {4}), "veAcompte,veAcomptePr"), "0,20");
        QCOMPARE(shop->headerOf(turn(order, PurchaseDeliveryNote), "veAcompte,veAcomptePr"), "0,0");
    }

    void anOrderOfTenIsInvoiced_data()
    {
        QTest::addColumn<double>("delivered");
        QTest::addColumn<int>("options");
        QTest::addColumn<QString>("lines"); // quantity, and how much of it moves no stock
        QTest::addColumn<double>("left");   // the stock in all
        QTest::addColumn<QString>("state");
        const int close = toCloseOrder, rest = toOnlyRemaining, excess = toBillExcess,
                  all = toBillUndelivered;
        // clang-format off
        QTest::newRow("nothing delivered")  <<  0. << 0                  << "10,0"        << 10. << "T";
        QTest::newRow("partly")             <<  6. << 0                  << "10,6"        << 10. << "T";
        QTest::newRow("closed")             <<  6. << close              << "10,10|-4,-4" <<  6. << "S";
        QTest::newRow("closed, in full")    <<  6. << (close | all)      << "10,10"       <<  6. << "S";
        QTest::newRow("the rest")           <<  6. << rest               << "4,0"         << 10. << "T";
        QTest::newRow("the rest, closed")   <<  6. << (rest|close|all)   << "4,4"         <<  6. << "S";
        QTest::newRow("no rest")            << 10. << rest               << ""            << 10. << "T";
        QTest::newRow("excess")             << 12. << excess             << "10,10|2,2"   << 12. << "T";
        // clang-format on
    }
    void anOrderOfTenIsInvoiced()
    {
        QFETCH(double, delivered);
        QFETCH(int, options);
        QFETCH(QString, lines);
        const Doc order = shop->order("ANA", TenNails);
        QVERIFY(delivered == 0 || deliverPart(order, {delivered}).key >= 0);

        const Doc invoice = turn(order, SalesInvoice, {.options = TransferOptions::fromInt(options)});
        QCOMPARE(articlesOf(invoice, "vlQte,vlQteBL"), lines);
        QCOMPARE(wasShown(11622), lines.isEmpty());
        QTEST(-shop->onHand("NAIL"), "left");
        QTEST(shop->headerOf(order, "veLivree"), "state");
        QCOMPARE(shop->headerOf(order, "veIDNext"), keyOf(invoice));
    }

    void aMovedLineKeepsWhatWasDelivered()
    {
        const auto moveLastLineUp = [&](Doc stored) {
            const auto document = shop->reopen(stored);
            TVyTreeListPce &lines = document->Lines();
            lines.ClearSelection();
            document->GetLastLine()->SetSelected(true);
            document->PasteLines(lines.CopySelectionTo(true).get(), lines.Item(0), PasteMode::Move);
            shop->post(*document);
        };
        const Doc order = shop->order("ANA", NailsAndBolts);
        const Doc invoice = turn(deliverPart(order, {1, 3}), SalesInvoice);
        moveLastLineUp(invoice);
        moveLastLineUp(order);
        QCOMPARE(articlesOf(invoice, "vlarID,vlQteBL"), "BOLT,3|NAIL,1");
        QCOMPARE(articlesOf(order, "vlarID,vlQteLivre,vlQteRest"), "BOLT,3,2|NAIL,1,9");
        QCOMPARE(shop->onHand("BOLT"), -3);
    }

    void aLineCutAndPastedHasMoved()
    {
        const auto cut = [](TVyPce &document, TVyNodePce *line) {
            document.Lines().ClearSelection();
            line->SetSelected(true);
            return document.CutSelection();
        };
        const auto cutLast = [&](TVyPce &document) { return cut(document, document.GetLastLine()); };
        const auto pasteOnTop = [](TVyPce &document, TTreeListCom &lines) {
            document.PasteLines(&lines, document.Lines().articleLines().first(), PasteMode::Copy);
        };
        const Doc order = shop->order("ANA", NailsAndBolts);
        const Doc invoice = turn(deliverPart(order, {1, 3}), SalesInvoice);
        for (const Doc stored : {order, invoice}) {
            const auto document = shop->reopen(stored);
            document->GetLastLine()->SetValue(document->pl().MontHT, 7);
            pasteOnTop(*document, *cutLast(*document));
            pasteOnTop(*document, *cut(*document, document->Lines().articleLines().first()));
            shop->post(*document);
        }
        QCOMPARE(articlesOf(order, "vlarID,vlQteLivre,vlQteRest,vlMontHT"), "BOLT,3,2,7|NAIL,1,9,50");
        QCOMPARE(articlesOf(invoice, "vlarID,vlQteBL,vlMontHT"), "BOLT,3,7|NAIL,1,5");
        QCOMPARE(shop->headerOf(invoice, "veMontHT"), "12");
        QCOMPARE(shop->onHand("BOLT"), -3);

        // A further paste adds a new line, and so does one after Cancel has brought the cut line back.
        const auto document = shop->reopen(invoice);
        QVERIFY(document->Edit());
        const auto cancelled = cutLast(*document);
        document->Cancel();
        QVERIFY(document->Edit());
        pasteOnTop(*document, *cancelled);
        const auto lines = cutLast(*document);
        pasteOnTop(*document, *lines);
        pasteOnTop(*document, *lines);
        shop->post(*document);
        QCOMPARE(articlesOf(invoice, "vlarID,vlQteBL"), "NAIL,0|NAIL,1|NAIL,0|BOLT,3");
    }

    void anOrderTakesBackItsDeletedNoteUntilItIsInvoiced()
    {
        for (const int type : {SalesOrder, PurchaseOrder}) {
            const bool sale = type == SalesOrder;
            const int invoiceType = sale ? SalesInvoice : PurchaseInvoice;
            const Doc order = shop->enter(type, sale ? "ANA" : "ACME", TenNails);
            const Doc note = deliverPart(order, {6});
            QVERIFY(shop->reopen(turn(note, invoiceType))->Delete());
            for (const int mistaken : {sale ? SalesDeliveryNote : PurchaseDeliveryNote, invoiceType}) {
                const auto delivery = shop->reopen(deliverPart(order, {4}, mistaken));
                QCOMPARE(shop->headerOf(order, "veLivree"), "T");
                scriptedPrompts().reset();
                QVERIFY(delivery->Delete());
                QVERIFY(wasNamed(order));
                QCOMPARE(articlesOf(order, "vlQteLivre,vlQteRest"), "6,4");
                QCOMPARE(shop->headerOf(order, "veLivree"), "P");
            }

            const Doc invoice = turn(order, invoiceType);
            for (const auto &[made, holder] : {std::pair(note, invoice), std::pair(invoice, order)}) {
                const auto document = shop->reopen(made);
                QVERIFY(!document->Delete());
                QVERIFY(document->GetErrors().text().contains(numberOf(holder)));
            }
        }
    }

    void anOrderFollowsItsNotes_data()
    {
        QTest::addColumn<QList<double>>("delivered");
        QTest::addColumn<Correction>("correction");
        QTest::addColumn<QString>("counted"); // what each line of the order has had
        QTest::addColumn<QString>("state");
        const auto quantity = [](int line, double typed) -> Correction {
            return [=](TVyPceAchVte &note) {
                note.Lines().articleLines()[line]->SetValue(note.pl().Qte, typed);
            };
        };
        const Correction toBolts = [](TVyPceAchVte &note) {
            note.Lines().articleLines().first()->SetValue(note.pl().arID, "BOLT");
        };
        const Correction retyped = [](TVyPceAchVte &note) {
            note.DeleteLine(note.Lines().articleLines().first());
            TradeShop::addLine(note, {"NAIL", 5, 10});
        };
        const Correction withCarriage = [](TVyPceAchVte &note) { TradeShop::addLine(note, {"", 1, 7}); };
        const QList<double> six{6}, all{10, 5, 5};
        // clang-format off
        QTest::newRow("less")                     << six << quantity(0, 1)  << "1|0|0"  << "P";
        QTest::newRow("none")                     << six << quantity(0, 0)  << "0|0|0"  << "N";
        QTest::newRow("all")                      << QList<double>{6, 5, 5} << quantity(0, 10) << "10|5|5" << "T";
        QTest::newRow("the other price")          << all << quantity(1, 1)  << "10|1|5" << "P";
        QTest::newRow("more than ordered")        << all << quantity(0, 12) << "12|5|5" << "T";
        QTest::newRow("what the other line lacks") << QList<double>{10} << quantity(0, 17) << "12|5|0" << "P";
        QTest::newRow("another article")          << six << toBolts         << "0|0|6"  << "P";
        QTest::newRow("deleted and typed again")  << six << retyped         << "5|0|0"  << "P";
        QTest::newRow("something not ordered")    << six << withCarriage    << "6|0|0"  << "P";
        // clang-format on
    }
    void anOrderFollowsItsNotes()
    {
        QFETCH(QList<double>, delivered);
        QFETCH(Correction, correction);
        const Items ordered{{"NAIL", 10, 10}, {"NAIL", 5, 8}, {"BOLT", 5, 10}};
        for (const bool sale : {true, false}) {
            const Doc order = shop->enter(sale ? SalesOrder : PurchaseOrder, sale ? "ANA" : "ACME", ordered);
            // A delivery can also be an invoice.
            for (const int type :
                 {sale ? SalesDeliveryNote : PurchaseDeliveryNote, sale ? SalesInvoice : PurchaseInvoice}) {
                const auto note = shop->reopen(deliverPart(order, delivered, type));
                QVERIFY(note->Edit());
                correction(*note);
                shop->post(*note);
                QTEST(articlesOf(order, "vlQteLivre"), "counted");
                QTEST(shop->headerOf(order, "veLivree"), "state");
                QCOMPARE(shop->disagreements(), QStringList());

                QVERIFY(note->Edit());
                for (TVyNodePce *line : note->Lines().articleLines())
                    line->SetValue(note->pl().Qte, 0);
                shop->post(*note);
                QCOMPARE(articlesOf(order, "vlQteLivre"), "0|0|0");
                QCOMPARE(shop->headerOf(order, "veLivree"), "N");
            }
        }
    }

    void theNotesOfAnInvoicedOrderStay()
    {
        const auto correct = [this](Doc stored, const char *column) {
            const auto document = shop->reopen(stored);
            document->setOption(ooSilent);
            CHECK_INVARIANT(document->Edit());
            document->Lines().articleLines().first()->SetValue(
                document->Lines().ColumnByName(document->MapFieldLig(column)), 3);
            return document->Post() ? QString() : document->GetErrors().text();
        };
        const Doc order = shop->order("ANA", TenNails), note = deliverPart(order, {6});
        QCOMPARE(correct(note, "vlQte"), "");
        const Doc invoice = turn(order, SalesInvoice, {.options = toOnlyRemaining});
        QCOMPARE(articlesOf(invoice, "vlQte,vlQteBL"), "7,0");
        QCOMPARE(shop->onHand("NAIL"), -10);

        QCOMPARE(correct(note, "vlPV"), "");
        QCOMPARE(correct(invoice, "vlQte"), "");
        QCOMPARE(shop->headerOf(order, "veLivree"), "T");
        const auto refused = shop->reopen(note);
        refused->setOption(ooSilent);
        QVERIFY(refused->Edit());
        refused->Lines().articleLines().first()->SetValue(refused->pl().Qte, 1);
        QVERIFY(!refused->Post());
        QVERIFY(refused->GetErrors().text().contains(numberOf(order)));
        QCOMPARE(articlesOf(note, "vlQte"), "3");
    }

    void anOrderInUseHoldsItsNote()
    {
        const auto correct = [this](Doc delivery) {
            auto note = shop->reopen(delivery);
            CHECK_INVARIANT(note->Edit());
            note->Lines().articleLines().first()->SetValue(note->pl().Qte, 1);
            return note;
        };
        const Doc order = shop->order("ANA", TenNails);
        const auto note = correct(deliverPart(order, {6})), edited = shop->reopen(order);
        QVERIFY(edited->Edit());
        QVERIFY(!note->Post());
        QVERIFY(wasNamed(order));
        edited->Cancel();
        QVERIFY(note->Post());
        QCOMPARE(articlesOf(order, "vlQteLivre"), "1");

        const Doc other = withDeposit(SalesOrder, shop->deposit("ANA", 21));
        const auto failing = correct(deliverPart(other, {10, 5}));
        QCOMPARE(failEachStatementOf([&] { return failing->Post(); }), "");
        QCOMPARE(articlesOf(other, "vlQteLivre,vlQteRest"), "1,9|5,0");
    }

    void whatTheFirstDeliveryTookIsTakenOnce()
    {
        const Doc order = shop->enter(PurchaseOrder, "ACME", TenNails, {{"vePortHT", 7}});
        shop->save(*shop->reopen(order), {{"aeAcompte", 20}});
        const auto emptied = shop->reopen(deliverPart(order, {4}));
        QVERIFY(emptied->Edit());
        emptied->Lines().articleLines().first()->SetValue(emptied->pl().Qte, 0);
        shop->post(*emptied);
        QCOMPARE(shop->headerOf(deliverPart(order, {4}), "veAcomptePr,vePortHT"), "0,0");
    }

    void aPartlyDeliveredOrderChangesHandsOnlyOnRequest()
    {
        shop->customer("BEA");
        const Doc order = shop->order("ANA", TenNails);
        const auto giveTo = [&](const QString &customer, const QList<Answer> &answers) {
            scriptedPrompts().answers = answers;
            shop->save(*shop->reopen(order), {{"veTiersID", customer}});
            return shop->headerOf(order, "veTiersID");
        };
        QCOMPARE(giveTo("BEA", {}), "BEA");
        deliverPart(order, {6});
        QCOMPARE(giveTo("ANA", {Answer::No}), "BEA");
        QVERIFY(wasNamed(order));
        QCOMPARE(giveTo("ANA", {Answer::Yes}), "ANA");
    }

    void theDeleteOfAnInvoiceTellsWhatReopensWhole()
    {
        for (const bool shortened : {false, true}) {
            const Doc note = shop->deliver("ANA", NailsAndBolts), invoice = turn(note, SalesInvoice);
            const auto document = shop->reopen(invoice);
            if (shortened) {
                QVERIFY(document->Edit());
                document->DeleteLine(document->GetLastLine());
                shop->post(*document);
            }
            scriptedPrompts().reset();
            QVERIFY(document->Delete());
            QCOMPARE(wasNamed(note), shortened);
        }
    }

    void aWholeLineKeepsItsAmountAndALoneNoteItsDiscount()
    {
        const auto orderFor100Each = [this] {
            const auto typed = shop->draft(SalesOrder, "ANA", {{"NAIL", 300, 1}, {"BOLT", 300, 1}});
            for (TVyNodePce *line : typed->Lines().articleLines())
                line->SetValue(typed->pl().MontHT, 100);
            return shop->post(*typed);
        };
        QCOMPARE(articlesOf(deliverPart(orderFor100Each(), {300, 100}), "vlMontHT"), "100|33");
        const Doc closed = orderFor100Each();
        deliverPart(closed, {300, 0});
        QCOMPARE(articlesOf(turn(closed, SalesInvoice, {.options = toCloseOrder}), "vlQte,vlMontHT"),
                 "300,100|300,100|-300,-100");

        const auto note = shop->draft(SalesDeliveryNote, "ANA", {{"NAIL", 300, 100}});
        shop->set(*note, {{"veRemiseHT", 100}});
        const Doc alone = shop->post(*note);
        const TListPces made = TVyPceAchVte::RegrouperBL({.selection = QList{alone.key}});
        QCOMPARE(shop->headerOf(docOf(made.first()), "veRemiseHT,veMontHTNet"), "100,29900");
    }

    // Twice the same

    void deliveredGoodsAreNotBilledTwiceInSilence_data()
    {
        QTest::addColumn<int>("options");
        QTest::addColumn<bool>("asks");
        QTest::newRow("the whole") << 0 << true;
        QTest::newRow("closed") << int(toCloseOrder) << true;
        QTest::newRow("closed, in full") << int(toCloseOrder | toBillUndelivered) << true;
        QTest::newRow("the rest") << int(toOnlyRemaining) << false;
        QTest::newRow("the rest, closed") << int(toOnlyRemaining | toCloseOrder | toBillUndelivered) << false;
    }
    void deliveredGoodsAreNotBilledTwiceInSilence()
    {
        QFETCH(int, options);
        QFETCH(bool, asks);
        const TransferRequest how{.options = TransferOptions::fromInt(options)};
        for (const bool sale : {true, false}) {
            const int invoiceType = sale ? SalesInvoice : PurchaseInvoice;
            const auto newOrder = [&] {
                return shop->enter(sale ? SalesOrder : PurchaseOrder, sale ? "ANA" : "ACME", TenNails);
            };
            const auto expect = [&](Doc holder, Doc source, const TransferRequest &request) {
                scriptedPrompts().reset();
                if (asks)
                    scriptedPrompts().answers = {Answer::No, Answer::Yes};
                QCOMPARE(turn(source, invoiceType, request).key < 0, asks);
                QCOMPARE(wasNamed(holder), asks);
                QCOMPARE(turn(source, invoiceType, request).key >= 0, asks);
            };

            Doc order = newOrder();
            expect(turn(deliverPart(order, {5}), invoiceType), order, how);
            order = newOrder();
            expect(deliverPart(order, {5}, invoiceType), order, how);
            // Older versions have left such notes open.
            order = newOrder();
            const Doc note = deliverPart(order, {5}), holder = turn(order, invoiceType, how);
            QCOMPARE(shop->headerOf(note, "veIDNext"), asks ? keyOf(holder) : "-1");
            openAgain(note);
            scriptedPrompts().reset();
            if (asks)
                scriptedPrompts().answers = {Answer::No};
            QCOMPARE(turn(note, invoiceType).key < 0, asks);
            QCOMPARE(wasNamed(holder), asks);
            QCOMPARE(shop->headerOf(note, "veIDNext") == keyOf(holder), asks);
        }
    }

    void aGroupingAsksOnceAboutTheNotesOfInvoicedOrders()
    {
        const Doc order = shop->order("ANA", TenNails), note = deliverPart(order, {2});
        deliverPart(order, {3});
        const Doc invoice = turn(order, SalesInvoice);
        QVERIFY(TVyPceAchVte::RegrouperBL({}).isEmpty());
        openAgain(note);
        shop->deliver("ANA", {{"BOLT", 1, 10}});

        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QCOMPARE(articlesOf(docOf(TVyPceAchVte::RegrouperBL({}).first()), "vlarID"), "BOLT");
        QCOMPARE(scriptedPrompts().shown.filter("segunda vez").size(), 1);
        QVERIFY(wasNamed(invoice));
        QVERIFY(TVyPceAchVte::RegrouperBL({}).isEmpty() && wasShown(11616));

        openAgain(note);
        QCOMPARE(turn(note, SalesInvoice, {.silent = true}).key, -1);
        QCOMPARE(articlesOf(docOf(TVyPceAchVte::RegrouperBL({}).first()), "vlQte"), "2");
    }

    void aNoteIsNotCreditedTwiceInSilence()
    {
        const Doc note = shop->deliver("ANA", TenNails);
        scriptedPrompts().answers = {Answer::No};
        QCOMPARE(turn(note, SalesReturnNote).key, -1);
        QVERIFY(wasNamed(note));
        turn(note, SalesInvoice);
        const Doc back = turn(note, SalesReturnNote), credit = turn(back, SalesCreditNote);
        scriptedPrompts().answers = {Answer::No, Answer::No, Answer::Yes};
        QCOMPARE(turn(back, SalesCreditNote).key, -1);
        QVERIFY(wasNamed(credit));
        QCOMPARE(turn(note, SalesCreditNote).key, -1);
        QVERIFY(wasNamed(back));
        QVERIFY(turn(note, SalesReturnNote).key >= 0);
    }

    void anInvoiceOfWhichAPartIsBackIsNotCreditedWholeInSilence()
    {
        const Doc note = shop->deliver("ANA", TenNails), invoice = turn(note, SalesInvoice);
        const Doc back = turn(note, SalesReturnNote);
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QCOMPARE(turn(invoice, SalesCreditNote).key, -1);
        QVERIFY(wasNamed(back));
        QVERIFY(turn(invoice, SalesCreditNote).key >= 0);
    }

    void goodsThatOnlyTheNotesOfAnOrderHaveAreNamedAndBilled()
    {
        const Doc order = shop->order("ANA", TenNails), delivery = deliverPart(order, {6});
        const auto note = shop->reopen(delivery);
        TradeShop::addLine(*note, {"BOLT", 2, 10});
        shop->post(*note);
        scriptedPrompts().reset();
        const Doc invoice = turn(order, SalesInvoice);
        QCOMPARE(shop->headerOf(delivery, "veIDNext"), keyOf(invoice));
        QCOMPARE(scriptedPrompts().takeShown().filter("BOLT: 2").size(), 1);

        const auto completed = shop->reopen(invoice);
        TradeShop::addLine(*completed, {"BOLT", 2, 10});
        scriptedPrompts().answers = {Answer::Yes};
        shop->post(*completed);
        QVERIFY(wasNamed(delivery));
        QCOMPARE(shop->onHand("BOLT"), -2);
        QCOMPARE(shop->onHand("NAIL"), -10);
    }

    void aNoteThatOpensAgainIsNotBilledTwice_data()
    {
        QTest::addColumn<bool>("ofOrder");
        QTest::addColumn<bool>("grouped");
        QTest::addColumn<bool>("toOlderBill");
        QTest::addColumn<QString>("rest");
        QTest::newRow("alone") << false << false << false << "BOLT,8,8";
        QTest::newRow("grouped") << false << true << false << "BOLT,8,8";
        QTest::newRow("with its order") << true << false << false << "NAIL,2,0|BOLT,8,8";
        QTest::newRow("beside older nails") << false << false << true << "BOLT,8,8";
    }
    /// Its nails have moved from its invoice to another one.
    void aNoteThatOpensAgainIsNotBilledTwice()
    {
        QFETCH(bool, ofOrder);
        QFETCH(bool, grouped);
        QFETCH(bool, toOlderBill);
        QFETCH(QString, rest);
        const auto second = toOlderBill
                                ? shop->reopen(turn(shop->deliver("ANA", {{"NAIL", 4, 10}}), SalesInvoice))
                                : shop->draft(SalesInvoice, "ANA");
        const Doc order = shop->order("ANA", {{"NAIL", 7, 10}, {"BOLT", 8, 10}});
        const Doc note =
            ofOrder ? deliverPart(order, {5, 8}) : shop->deliver("ANA", {{"NAIL", 5, 10}, {"BOLT", 8, 10}});
        const Doc other = moveNailsFromBillOf(note, *second);

        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::No};
        const Doc again = grouped ? docOf(TVyPceAchVte::RegrouperBL({}).first())
                                  : turn(ofOrder ? order : note, SalesInvoice);
        QCOMPARE(scriptedPrompts().shown.filter("NAIL").size(), 1);
        QVERIFY(wasNamed(other));
        QCOMPARE(articlesOf(again, "vlarID,vlQte,vlQteBL"), rest);
        QCOMPARE(shop->headerOf(again, "veMontHTNet"), ofOrder ? "100" : "80");
        QCOMPARE(shop->headerOf(note, "veIDNext"), keyOf(again));
        QVERIFY(scriptedPrompts().answers.isEmpty());
    }

    void aReopenedLineIsNotBilledTwiceWithAnotherNote()
    {
        const Doc note = shop->deliver("ANA", {{"NAIL", 5, 10}});
        const Doc delivery = deliverPart(shop->order("ANA", {{"BOLT", 2, 10}}), {1}, SalesInvoice);
        const Doc other = moveNailsFromBillOf(note, *shop->reopen(delivery));
        const auto former = shop->reopen(note), next = shop->draft(SalesDeliveryNote, "ANA");
        moveFirstLine(*former, *next);
        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(turn({SalesDeliveryNote, next->key()}, SalesInvoice).key < 0);
        QVERIFY(wasNamed(other));
    }

    void aNoteThatAnotherBillHoldsOpensWithTheDeleteOfThatBill()
    {
        const Doc note = shop->deliver("ANA", {{"NAIL", 5, 10}});
        const Doc other = moveNailsFromBillOf(note, *shop->draft(SalesInvoice, "ANA"));
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(turn(note, SalesInvoice).key < 0);
        QCOMPARE(shop->headerOf(note, "veIDNext"), keyOf(other));
        QVERIFY(shop->reopen(other)->Delete());
        QCOMPARE(articlesOf(turn(note, SalesInvoice), "vlQte,vlQteBL"), "5,5");
    }

    void aCancelledDepositIsNotDeductedInSilence()
    {
        const Doc deposit = shop->deposit("ANA", 21), order = withDeposit(SalesOrder, deposit);
        const Doc credit = turn(deposit, DepositCreditNote);
        QVERIFY(wasNamed(order));
        turn(order, SalesInvoice);
        QVERIFY(wasNamed(credit));

        const Doc other = shop->deposit("ANA", 21), otherCredit = turn(other, DepositCreditNote);
        QVERIFY(!wasNamed(otherCredit));
        const auto note = shop->draft(SalesDeliveryNote, "ANA", TenNails);
        QVERIFY(note->AddAcompte(other.key) && wasNamed(otherCredit));
        QVERIFY(note->AddAcompte(otherCredit.key));
        QCOMPARE(shop->headerOf(turn(shop->post(*note), SalesInvoice), "veNetPayer"), "121");
        QVERIFY(!wasNamed(otherCredit));
    }

    // Corrections

    void aCorrectionAndItsDelete_data()
    {
        QTest::addColumn<int>("paid");
        QTest::addColumn<QString>("state"); // of the invoice before it is corrected, and of its successor
        QTest::newRow("unpaid") << 0 << "NP";
        QTest::newRow("partly paid") << 80 << "PP";
        QTest::newRow("paid") << 121 << "PA";
    }
    void aCorrectionAndItsDelete()
    {
        QFETCH(int, paid);
        QFETCH(QString, state);
        const Doc invoice = shop->invoice("ANA", TenNails);
        if (paid > 0)
            shop->pay(invoice, paid);
        shop->db().execute("UPDATE PceVenEnt SET veTransCpta=-1");
        const QString payments = shop->select("SELECT rgID,rgAffected FROM Reglement");

        const Doc corrective = turn(invoice, SalesCorrective, {.date = April1});
        const QString links = "True," + keyOf(corrective) + ',' + keyOf(corrective);
        QCOMPARE(
            shop->select(
                "SELECT veMontTTC,veDocPaye,veTrans,veIDNext,veIDFactRect FROM PceVenEnt ORDER BY veType"),
            "121,PA," + links + "|-121,PA," + links + "|121," + state + ",False,-1,-1");
        QCOMPARE(shop->owedBy("ANA"), Currency(121 - paid));
        QCOMPARE(shop->onHand("NAIL"), -10);
        QCOMPARE(turn(invoice, SalesCorrective).key, -1);
        QCOMPARE(yearFiguresOf(salesSide()).invoices, 2);
        Currency turnover;
        for (const MonthOfSales &month : salesByMonth(2))
            turnover += month.turnover;
        QCOMPARE(turnover, Currency(100));

        QCOMPARE(paidAmounts(salesSide(), {corrective.key}), QStringList());
        QVERIFY(shop->reopen(corrective)->Delete());
        QCOMPARE(shop->select("SELECT veDocPaye,veTrans,veIDNext,veIDFactRect,veTransCpta FROM PceVenEnt"),
                 state + ",False,-1,-1,True");
        QCOMPARE(shop->select("SELECT rgID,rgAffected FROM Reglement"), payments);
        QCOMPARE(shop->onHand("NAIL"), -10);
    }

    void onlyItsOwnPaymentsLeaveACorrectiveInvoice()
    {
        const Doc invoice = shop->invoice("ANA", TenNails);
        shop->pay(invoice, 20);
        const Doc corrective = turn(invoice, SalesCorrective);
        const int own = shop->pay(corrective, 5);
        const auto told = [](Doc document) {
            return paidAmounts(document.side(), {document.key}).join('|').section(": ", 1);
        };
        QCOMPARE(told(corrective), "5,00 €");
        QVERIFY(shop->reopen(corrective)->Delete());
        QCOMPARE(shop->select("SELECT COUNT(*) FROM EchReg WHERE egrgID=" + QString::number(own)), "0");
        QCOMPARE(told(invoice), "20,00 €");
    }

    void aPaidInvoiceWithADepositIsCorrected()
    {
        const Doc deposit = shop->deposit("ANA", 21), invoice = withDeposit(SalesInvoice, deposit);
        shop->pay(deposit, 21);
        shop->pay(invoice, 60);
        const Doc corrective = turn(invoice, SalesCorrective);
        QCOMPARE(shop->headerOf(corrective, "veNetPayer"), "100");
        QCOMPARE(shop->owedBy("ANA"), Currency(40));
        QCOMPARE(shop->disagreements(), QStringList());
        QVERIFY(shop->reopen(corrective)->Delete());
        QCOMPARE(shop->owedBy("ANA"), Currency(40));
    }

    void onlyWhatIsOpenOfBothIsNetted()
    {
        const Doc refund = shop->enter(SalesInvoice, "ANA", {{"NAIL", -10, 10}}, {{"vemrID", ""}});
        const Doc other = shop->enter(SalesInvoice, "ANA", {{"NAIL", 10, 10}}, {{"vemrID", ""}});
        const auto compensation = create<TVyReglementClient>();
        QVERIFY(compensation->Append());
        shop->fill(*compensation, {{"rgTiersID", "ANA"}, {"rgTypeReg", "AVO"}});
        for (const auto &[document, amount] : {std::pair(refund, -21), {other, 21}})
            QVERIFY(
                compensation->GetEcheancier().AllocateByID(shop->dueDateKeysOf(document).first(), amount));
        QVERIFY(compensation->Post());

        const Doc corrective = turn(refund, SalesCorrective);
        QCOMPARE(shop->headerOf(refund, "veDocPaye"), "PA");
        QCOMPARE(shop->select("SELECT veMontTTC,veDocPaye FROM PceVenEnt WHERE veType=12"), "121,PA");
        QCOMPARE(shop->headerOf(corrective, "veDocPaye"), "PP");
        QCOMPARE(shop->owedBy("ANA"), Currency(0));
    }

    // Cancelled invoices. Ten nails cost 121, two of them 24.20.

    void aCreditNoteSettlesWhatItCancels_data()
    {
        QTest::addColumn<bool>("sale");
        QTest::addColumn<int>("paid");
        // Of the invoice and its credit note: when this is new, has 2 nails, and is somebody else's
        QTest::addColumn<QString>("open");
        QTest::newRow("unpaid") << true << 0 << "0,0 96.8,0 121,-24.2";
        QTest::newRow("partly paid") << true << 100 << "0,-100 0,-3.2 21,-24.2";
        QTest::newRow("paid") << true << 121 << "0,-121 0,-24.2 0,-24.2";
        QTest::newRow("purchase") << false << 100 << "0,-100 0,-3.2 21,-24.2";
    }
    void aCreditNoteSettlesWhatItCancels()
    {
        QFETCH(bool, sale);
        QFETCH(int, paid);
        shop->customer("BEA");
        shop->supplier("BEST");
        const Doc invoice =
            shop->enter(sale ? SalesInvoice : PurchaseInvoice, sale ? "ANA" : "ACME", TenNails);
        if (paid > 0)
            shop->pay(invoice, paid);
        const auto owed = [&] { return sale ? shop->owedBy("ANA") : shop->owedTo("ACME"); };
        const auto openOf = [&](Doc document) {
            return shop->select(
                QString("SELECT COALESCE(SUM(ehSoldeDu),0) FROM Echeance WHERE ehIDDoc=%1 AND ehType%2")
                    .arg(keyOf(document), sale ? "=0" : "<>0"));
        };
        const QString before = openOf(invoice) + shop->headerOf(invoice, "veDocPaye");

        const Doc credit = turn(invoice, sale ? SalesCreditNote : PurchaseCreditNote);
        QStringList open;
        const auto look = [&] { open << openOf(invoice) + ',' + openOf(credit); };
        const auto giveTo = [&](const QString &party) {
            const auto document = shop->reopen(credit);
            shop->set(*document, {{"veTiersID", party}});
            shop->post(*document);
        };
        look();
        QCOMPARE(owed(), -paid);

        const auto shortened = shop->reopen(credit);
        QVERIFY(shortened->Edit());
        shortened->Lines().articleLines().first()->SetValue(shortened->pl().Qte, 2.0);
        shop->post(*shortened);
        look();
        QCOMPARE(owed(), "96.8"_eur - paid);
        giveTo(sale ? "BEA" : "BEST");
        look();
        QCOMPARE(owed(), 121 - paid);
        giveTo(sale ? "ANA" : "ACME");
        look();
        QCOMPARE(open.takeLast(), open[1]);
        QTEST(open.join(' '), "open");
        QCOMPARE(shop->disagreements(), QStringList());

        QCOMPARE(paidAmounts(credit.side(), {credit.key}), QStringList());
        QVERIFY(shop->reopen(credit)->Delete());
        QCOMPARE(openOf(invoice) + shop->headerOf(invoice, "veDocPaye"), before);
        QCOMPARE(shop->disagreements(), QStringList());
    }

    void aCancelledInvoiceStaysSettledUnderOtherTerms()
    {
        const Doc credited = shop->invoice("ANA", TenNails), corrected = shop->invoice("ANA", TenNails);
        turn(credited, SalesCreditNote);
        const Doc corrective = turn(corrected, SalesCorrective);
        const QString terms = shop->terms("T1", {15});
        for (const Doc document : {credited, corrected, corrective})
            shop->save(*shop->reopen(document), {{"vemrID", terms}});
        QCOMPARE(shop->dueDatesOf(credited), "121 on 30/03/2010");
        for (const Doc document : {credited, corrected})
            QCOMPARE(shop->headerOf(document, "veDocPaye"), "PA");
        QCOMPARE(shop->select("SELECT SUM(ehSoldeDu) FROM Echeance WHERE ehSoldee=0"), "121");
        QCOMPARE(shop->disagreements(), QStringList());
    }

    void aCreditNoteWaitsForWhoeverEditsItsInvoice()
    {
        const Doc invoice = shop->invoice("ANA", TenNails), credit = turn(invoice, SalesCreditNote);
        const auto edited = shop->reopen(invoice), saved = shop->reopen(credit);
        QVERIFY(edited->Edit() && saved->Edit());
        shop->set(*saved, {{"veReference", "R1"}});
        scriptedPrompts().reset();
        QVERIFY(!saved->Post() && wasNamed(invoice));
        QVERIFY(edited->Cancel() && saved->Post());
    }

    void whatACreditNotePaysBesidesItsInvoiceKeepsItAsItIs()
    {
        const Doc invoice = shop->invoice("ANA", TenNails), other = shop->invoice("ANA", TenNails);
        shop->pay(invoice, 121);
        const Doc credit = turn(invoice, SalesCreditNote);
        shop->db().transaction([&] { netDocuments(salesSide(), "ANA", other.key, credit.key); });
        const auto document = shop->reopen(credit);
        shop->set(*document, {{"veRemise", 50}});
        scriptedPrompts().reset();
        QVERIFY(!document->Post());
        QVERIFY(scriptedPrompts().takeShown().join('\n').contains("compensa"));
        QCOMPARE(shop->headerOf(other, "veDocPaye"), "PA");
    }

    void aLaterCorrectionLeavesADeclaredMonthAlone_data()
    {
        QTest::addColumn<QDate>("corrected");
        QTest::addColumn<QString>("march"); // to pay, and its VAT beyond that of the deposit
        QTest::addColumn<bool>("undone");
        const QString declared = "100,17.36";
        QTest::newRow("in its month") << QDate(2010, 3, 31) << "121,21" << false;
        QTest::newRow("in its month, undone") << QDate(2010, 3, 31) << declared << true;
        QTest::newRow("later") << April1 << declared << false;
        QTest::newRow("later, undone") << April1 << declared << true;
        QTest::newRow("a year later") << QDate(2011, 2, 1) << declared << false;
    }
    void aLaterCorrectionLeavesADeclaredMonthAlone()
    {
        QFETCH(QDate, corrected);
        QFETCH(bool, undone);
        const Doc deposit = shop->deposit("ANA", 21), invoice = withDeposit(SalesInvoice, deposit);
        const Doc corrective = turn(invoice, SalesCorrective, {.date = corrected});
        QCOMPARE(wasNamed(invoice), corrected >= April1);
        if (undone)
            QVERIFY(shop->reopen(corrective)->Delete());
        QTEST(shop->headerOf(invoice, "veNetPayer,veMontTVASd0"), "march");
        QCOMPARE(shop->owedBy("ANA"), Currency(121));
    }

    void anEarlierMonthTakesNoDepositBack()
    {
        const Doc invoice = shop->invoice("ANA", TenNails), deposit = shop->deposit("ANA", 21);
        const auto corrective = shop->reopen(turn(invoice, SalesCorrective, {.date = April1}));
        QVERIFY(corrective->AddAcompte(deposit.key) && corrective->Post());
        scriptedPrompts().reset();
        QVERIFY(corrective->Delete());
        QVERIFY(wasNamed(invoice));
        QCOMPARE(shop->headerOf(invoice, "veNetPayer"), "121");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), "-1");
    }

    void aCorrectionLeavesPaidDueDatesAlone()
    {
        const Doc sale = withDeposit(SalesInvoice, shop->deposit("ANA", 21));
        const Doc purchase = shop->purchase("ACME", TenNails);
        shop->save(*shop->reopen(purchase), {{"aeAcomptePr", 21}});
        for (const Doc invoice : {sale, purchase}) {
            const QString paid = "SELECT egehID,egMontant FROM EchReg WHERE egrgID=" +
                                 QString::number(shop->pay(invoice, 100));
            const auto state = [&] {
                return shop->headerOf(invoice, "veNetPayer,veDocPaye,vemrID,veDateEch") + '/' +
                       shop->select(paid);
            };
            const QString allocations = shop->select(paid), dueDates = shop->dueDatesOf(invoice),
                          before = state();

            const Doc corrective =
                turn(invoice, invoice.type == SalesInvoice ? SalesCorrective : PurchaseCorrective);
            QCOMPARE(shop->select(paid), allocations);
            QVERIFY(shop->dueDatesOf(invoice).startsWith(dueDates + ", 21 on "));
            QCOMPARE(shop->headerOf(invoice, "veDocPaye"), "PA");
            QCOMPARE(yearFiguresOf(invoice.side()).invoices, 2);
            QCOMPARE(shop->disagreements(), QStringList());

            QVERIFY(shop->reopen(corrective)->Delete());
            QCOMPARE(shop->dueDatesOf(invoice), dueDates);
            QCOMPARE(state(), before);
        }
    }

    void aPurchaseIsCreditedAtItsCost()
    {
        shop->purchase("ACME", TenNails);
        const Doc discounted = shop->enter(PurchaseInvoice, "ACME", TenNails, {{"veRemise", 50.0}});
        const Doc corrective = turn(discounted, PurchaseCorrective);
        const QString value = "SELECT arValStock FROM Article WHERE arID='NAIL'";
        QCOMPARE(shop->select(value), "150");
        QVERIFY(shop->reopen(corrective)->Delete());
        QCOMPARE(articlesOf(turn(discounted, PurchaseCreditNote), "vlPR,vlPRForce"), "5,True");
        QCOMPARE(shop->select(value), "100");
    }

    void theDeleteOfItsCreditNoteReopensAnInvoice()
    {
        const Doc invoice = shop->invoice("ANA", TenNails);
        QVERIFY(shop->reopen(turn(invoice, SalesCreditNote))->Delete());
        QCOMPARE(shop->headerOf(invoice, "veTrans,veIDNext"), "False,-1");
        QVERIFY(turn(invoice, SalesCorrective).key >= 0);
    }

    void aSuppliersDepositFollowsTheCorrection()
    {
        const Doc invoice = shop->purchase("ACME", TenNails);
        shop->save(*shop->reopen(invoice), {{"aeAcompte", 21}});
        shop->payment("ACME", 21, {shop->select("SELECT ehID FROM Echeance WHERE ehAcompte<>0").toInt()},
                      purchaseSide());
        const QString paidDeposit = "SELECT ehIDDoc,ehSoldeDu FROM Echeance WHERE ehAcompte<>0";

        const Doc corrective = turn(invoice, PurchaseCorrective);
        QCOMPARE(shop->select(paidDeposit), keyOf(corrective) + ",0");
        QCOMPARE(shop->headerOf(invoice, "veNetPayer,veDocPaye"), "121,PA");
        QCOMPARE(shop->owedTo("ACME"), Currency(100));
        QCOMPARE(paidAmounts(purchaseSide(), {corrective.key}), QStringList());

        QVERIFY(shop->reopen(corrective)->Delete());
        QCOMPARE(shop->select(paidDeposit), keyOf(invoice) + ",0");
        QCOMPARE(shop->owedTo("ACME"), Currency(100));
    }

    // Grouping

    void notesAreGroupedByTheirConditions()
    {
        shop->customer("BEA");
        shop->customer("ZOE");
        const Doc deposit = shop->deposit("ANA", 21);
        const FieldValues cash{{"vemrID", shop->terms("T1", {5})}};
        withDeposit(SalesDeliveryNote, deposit, {{"vePortHT", 10}});
        shop->enter(SalesDeliveryNote, "ANA", TenNails, cash);
        shop->enter(SalesDeliveryNote, "ANA", TenNails, {{"vePortHT", 5}});
        shop->enter(SalesDeliveryNote, "BEA", TenNails, cash);
        shop->enter(SalesDeliveryNote, "BEA", TenNails, {{"veRemise", 10.0}});
        const Doc outside = shop->deliver("ZOE", TenNails);
        shop->setParameter("tvTaux3", 25.0);

        const GroupingRequest request{.invoiceDate = April1, .partyFrom = "bea", .partyTo = "ana"};
        const TListPces made = TVyPceAchVte::RegrouperBL(request);
        QCOMPARE(
            shop->select("SELECT veTiersID,vePortHT,veMontTTC,veAcomptePr FROM PceVenEnt WHERE veType=11"),
            "ANA,15,378,21|BEA,0,121,0|BEA,0,108.9,0");
        QCOMPARE(shop->headerOf(docOf(made[0]), "vemrID"), "T2");
        QCOMPARE(shop->dueDatesOf(docOf(made[1])), "121 on 06/04/2010");
        QCOMPARE(shop->linesOf(docOf(made[0]), "vlType"), "T|A|A|T|A|T|A");
        QCOMPARE(shop->onHand("NAIL"), -60);
        QCOMPARE(shop->select("SELECT veID FROM PceVenEnt WHERE veType=41 AND veTrans=0"), keyOf(outside));
        QVERIFY(TVyPceAchVte::RegrouperBL(request).isEmpty() && wasShown(11616));

        QVERIFY(shop->reopen(docOf(made[0]))->Delete());
        QCOMPARE(TVyPceAchVte::RegrouperBL(request).size(), 1);
    }

    void onlyCarriageOfAnotherVatIsBilledApart()
    {
        const FieldValues taxed{{"vePortTvID", 3}, {"vePortHT", 10}}, untaxed{{"vePortHT", 5}};
        shop->deliver("ANA", TenNails);
        shop->enter(SalesDeliveryNote, "ANA", TenNails, taxed);
        shop->enter(SalesDeliveryNote, "ANA", TenNails, untaxed);
        shop->deliver("ANA", TenNails);
        QCOMPARE(TVyPceAchVte::RegrouperBL({}).size(), 2);
        QCOMPARE(shop->select("SELECT vePortHT,vePortTvID,veMontTTC FROM PceVenEnt WHERE veType=11"),
                 "10,3,375.1|5,0,126");
    }

    void aNoteInUseStopsTheGrouping()
    {
        const Doc first = shop->enter(PurchaseDeliveryNote, "ACME", TenNails);
        const auto edited = shop->reopen(shop->enter(PurchaseDeliveryNote, "ACME", TenNails));
        QVERIFY(edited->Edit());
        QVERIFY(TVyPceAchVte::RegrouperBL({.sale = false}).isEmpty() && wasShown(11611));
        QCOMPARE(TVyPceAchVte::RegrouperBL({.sale = false, .selection = QList{first.key}}).size(), 1);
        QCOMPARE(shop->owedTo("ACME"), Currency(121));
    }

    // Strain

    void eachStatementOfATransformationFails()
    {
        const Doc order = withDeposit(SalesOrder, shop->deposit("ANA", 21));
        const auto delivery = startDelivery(order, {4});
        QCOMPARE(failEachStatementOf([&] { return delivery->Post(); }), "");
        QCOMPARE(shop->linesOf(order, "vlQteLivre"), "4|0");
        QCOMPARE(failEachStatementOf([&] { return turn(order, SalesInvoice).key >= 0; }), "");
        const Doc quote = shop->quote("ANA", TenNails);
        QCOMPARE(failEachStatementOf([&] { return turn(quote, SalesInvoice).key >= 0; }), "");
        QCOMPARE(shop->select("SELECT veNumero,veNetPayer FROM PceVenEnt WHERE veType=11"),
                 "FA00000001,100|FA00000002,121");
    }

    void eachStatementOfACorrectionFails()
    {
        const Doc deposit = shop->deposit("ANA", 21), invoice = withDeposit(SalesInvoice, deposit);
        Doc corrective;
        QCOMPARE(failEachStatementOf([&] { return (corrective = turn(invoice, SalesCorrective)).key >= 0; }),
                 "");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), keyOf(corrective));
        QCOMPARE(shop->headerOf(invoice, "veNetPayer,veDocPaye"), "121,PA");
        QCOMPARE(shop->headerOf(corrective, "veNetPayer,SUBSTR(veNumero,-4)"), "100,0001");
    }

    void aCorrectionGoesOnAfterAFailedReadOnlyByReadingAgain()
    {
        const Doc invoice = withDeposit(SalesInvoice, shop->deposit("ANA", 21));
        auto &onStatement = shop->db().GetConnection().onStatement;
        for (int failing = 1, reads = 1; failing <= reads; ++failing) {
            QString unread;
            reads = 0;
            onStatement = [&](const QString &sql) {
                if (sql == unread)
                    unread.clear();
                if (sql.startsWith("SELECT egID,egehID") && ++reads == failing) {
                    unread = sql;
                    throw DatabaseError(DatabaseError::Other, "failure forced by the test");
                }
            };
            const Doc corrective = turn(invoice, SalesCorrective);
            onStatement = nullptr;
            if (corrective.key < 0) {
                reads = failing + 1; // it stopped there: more may follow
                QVERIFY(failing < 100);
                continue;
            }
            QCOMPARE(unread, "");
            QCOMPARE(shop->headerOf(invoice, "veNetPayer,veDocPaye"), "121,PA");
            QCOMPARE(shop->disagreements(), QStringList());
            QVERIFY(shop->reopen(corrective)->Delete());
        }
    }

    void eachStatementOfACancellationFails()
    {
        const Doc invoice = shop->invoice("ANA", TenNails);
        Doc credit;
        QCOMPARE(failEachStatementOf([&] { return (credit = turn(invoice, SalesCreditNote)).key >= 0; }), "");
        const auto document = shop->reopen(credit);
        document->setOption(ooAutoLookups, false); // a caption that fails stops nothing
        QVERIFY(document->Edit());
        shop->set(*document, {{"veRemise", 50}});
        QCOMPARE(failEachStatementOf([&] { return document->Post(); }), "");
        QCOMPARE(shop->select("SELECT SUM(ehSoldeDu) FROM Echeance"), "60.5");
        QCOMPARE(failEachStatementOf([&] { return document->Delete(); }), "");
        QCOMPARE(shop->select("SELECT SUM(ehSoldeDu) FROM Echeance"), "121");
    }

    void eachStatementOfTheDeleteOfACorrectionFails()
    {
        const Doc deposit = shop->deposit("ANA", 21), invoice = withDeposit(SalesInvoice, deposit);
        const Doc corrective = turn(invoice, SalesCorrective);
        const auto shown = shop->reopen(corrective);
        shown->setOption(ooAutoLookups, false); // a caption that fails stops nothing
        QCOMPARE(failEachStatementOf([&] { return shown->Delete(); }), "");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), keyOf(invoice));
        QCOMPARE(shop->dueDatesOf(invoice), "50 on 14/04/2010, 50 on 14/05/2010");
    }

    void eachStatementOfAGroupingFails()
    {
        withDeposit(SalesDeliveryNote, shop->deposit("ANA", 21));
        shop->deliver("ANA", TenNails);
        QCOMPARE(failEachStatementOf([] { return !TVyPceAchVte::RegrouperBL({}).isEmpty(); }), "");
        QCOMPARE(shop->select("SELECT veNumero,veNetPayer FROM PceVenEnt WHERE veType=11"), "FA00000001,221");
    }

    void twoWorkstationsTransformOneQuote()
    {
        const Doc quote = shop->quote("ANA", TenNails);
        const auto nextLine = [](QProcess &process) {
            while (!process.canReadLine() && process.waitForReadyRead(Patience)) {
            }
            return process.readLine().trimmed();
        };
        QList<std::shared_ptr<QProcess>> stations;
        for (const QString user : {"UNO", "DOS"}) {
            shop->addUser(user);
            stations << startChild({shop->fileName(), user, keyOf(quote)});
            QCOMPARE(nextLine(*stations.last()), "ready");
        }
        for (const auto &station : stations)
            QVERIFY(station->write("\n") && station->waitForBytesWritten(Patience));

        QStringList keys;
        for (const auto &station : stations) {
            keys << nextLine(*station);
            station->waitForFinished(Patience);
        }
        keys.sort();
        QCOMPARE(keys, QStringList({"-1", shop->headerOf(quote, "veIDNext")}));
        QCOMPARE(countOf(SalesInvoice), "1");

        // Whoever comes later is told.
        scriptedPrompts().takeShown();
        QCOMPARE(turn(quote, SalesInvoice).key, -1);
        QCOMPARE(scriptedPrompts().takeShown(), QStringList("Este documento ya no se puede transformar."));
    }
};

TARVOS_TEST(TransformationsTest)
#include "TransformationsTest.moc"
