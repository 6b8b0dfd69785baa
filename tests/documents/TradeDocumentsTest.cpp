#include "foundation/options/ProductOptions.h"
#include "platform/values/Clock.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

using namespace DocType;

namespace {

const Items Hundred{{"NAIL", 2, 50}};

QVariant day(int day, int month)
{
    return toValue(QDate(2010, month, day));
}

} // namespace

class TradeDocumentsTest : public QObject {
    Q_OBJECT

    std::optional<TradeShop> shop;

    QString count(const QString &table) { return shop->select("SELECT COUNT(*) FROM " + table); }
    void mark(Doc document, const QString &assignments)
    {
        shop->db().execute(
            QString("UPDATE PceVenEnt SET %1 WHERE veID=%2").arg(assignments).arg(document.key));
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->customer("ANA");
        shop->supplier("ACME");
        shop->article("NAIL", {{"arPR", 6}, {"arPV", 10}});
    }
    void cleanup()
    {
        QCOMPARE(count("AppLock"), "0");
        shop.reset();
    }

    // The kinds

    void eachKindIsSavedAndDeleted_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QString>("stored"); // number, total, paid state
        QTest::addColumn<double>("onHand");
        QTest::addColumn<int>("owed");
        const auto row = [](int type, const char *stored, double onHand, int owed) {
            QTest::newRow(stored) << type << stored << onHand << owed;
        };
        row(SalesQuote, "PR00000001,121,NN", 0, 0);
        row(SalesOrder, "PE00000001,121,NN", 0, 0);
        row(SalesDeliveryNote, "AL00000001,121,NN", -2, 0);
        row(SalesReturnNote, "DV00000001,121,NN", 2, 0);
        row(SalesInvoice, "FA00000001,121,NP", -2, 121);
        row(SalesCorrective, "FR00000001,121,NP", -2, 121);
        row(SalesCreditNote, "AB00000001,-121,NP", 2, -121);
        row(PurchaseQuote, "SP00000001,121,NN", 0, 0);
        row(PurchaseOrder, "PP00000001,121,NN", 0, 0);
        row(PurchaseDeliveryNote, "AP00000001,121,NN", 2, 0);
        row(PurchaseReturnNote, "DP00000001,121,NN", -2, 0);
        row(PurchaseInvoice, "FP00000001,121,NP", 2, 121);
        row(PurchaseCreditNote, "BP00000001,-121,NP", -2, -121);
    }
    void eachKindIsSavedAndDeleted()
    {
        QFETCH(int, type);
        QFETCH(int, owed);
        const Doc document = shop->enter(type, TVyPceAchVte::IsTypeVente(type) ? "ANA" : "ACME", Hundred);
        const auto balances = [&] { return shop->owedBy("ANA") + shop->owedTo("ACME"); };
        QTEST(shop->headerOf(document, "veNumero,veMontTTC,veDocPaye"), "stored");
        QTEST(shop->onHand("NAIL"), "onHand");
        QCOMPARE(balances(), Currency(owed));
        QCOMPARE(shop->disagreements(), QStringList());
        if (type == SalesCorrective)
            return; // one that corrects nothing is made only here

        QVERIFY(shop->reopen(document)->Delete());
        QCOMPARE(shop->headerOf(document, "veID"), "");
        QCOMPARE(shop->ordersOf("NAIL"), "0 for customers, 0 from suppliers, 0 virtual");
        QCOMPARE(balances(), Currency());
    }

    void anInvoiceIsPricedAndPaid()
    {
        const Doc invoice = shop->invoice("ANA", {{"NAIL", 3, 10, 10}});
        QCOMPARE(shop->linesOf(invoice, "vlPVNet,vlMontHT,vlMontTTC"), "9,27,32.67");
        shop->pay(invoice, 20);
        QCOMPARE(shop->headerOf(invoice, "veDocPaye"), "PP");
        QCOMPARE(shop->owedBy("ANA"), "12.67"_eur);
        shop->pay(invoice, "12.67"_eur);
        QCOMPARE(shop->headerOf(invoice, "veDocPaye"), "PA");
    }

    void theHeaderChangesTheTotals_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<QVariant>("value");
        QTest::addColumn<QString>("totals"); // net, VAT, to pay
        const auto row = [](const char *field, const QVariant &value, const char *totals) {
            QTest::newRow(field) << field << value << totals;
        };
        row("veIRPF", 15, "1000,210,1060");
        row("veRemise", 10, "900,189,1089");
        row("veRemiseHT", 50, "950,199.5,1149.5");
        row("veDPP", 2, "980,205.8,1185.8");
        row("veDPPHT", 100, "900,189,1089");
        row("veMontHTNet", 800, "800,168,968");
        row("veMontTTC", 605, "500,105,605");
        row("vePortHT", 30, "1030,210,1240");
        row("veTiersRE", true, "1000,210,1262");
        row("veTVAIdDef", 2, "1000,100,1100");
    }
    void theHeaderChangesTheTotals()
    {
        QFETCH(QString, field);
        QFETCH(QVariant, value);
        const Doc stored = shop->invoice("ANA", {{"NAIL", 100, 10}});
        const auto invoice = shop->reopen(stored);
        if (field == u"veTVAIdDef")
            scriptedPrompts().answers = {Answer::Yes}; // in all lines
        shop->save(*invoice, {{field, value}});
        QTEST(shop->headerOf(stored, "veMontHTNet,veTVA,veNetPayer"), "totals");
        QCOMPARE(shop->owedBy("ANA"), invoice->pe().NetPayer.money());
    }

    void aCreditNoteIsStoredNegativeAndShownAsTyped()
    {
        const Doc stored = shop->credit("ANA", Hundred);
        QCOMPARE(shop->linesOf(stored, "vlQte,vlPV,vlMontHT,vlMargeHT"), "-2,50,-100,-44");
        QCOMPARE(shop->dueDatesOf(stored), "-121 on 15/03/2010");

        const auto note = shop->reopen(stored);
        QCOMPARE(note->Lines().Item(0)->GetAsFloat(note->pl().Qte), 2);
        QCOMPARE(note->pe().MontHT.money(), Currency(100));
        QCOMPARE(note->field("peEchNetPayer").GetAsCurrency(), Currency(-121));
    }

    void anOrderCountsWhatRemains()
    {
        const Doc stored = shop->order("ANA", {{"NAIL", 10}, {"NAIL", 1.1}});
        QCOMPARE(shop->headerOf(stored, "veLivree"), "N");
        QCOMPARE(shop->ordersOf("NAIL"), "11.1 for customers, 0 from suppliers, -11.1 virtual");

        const auto order = Shop::open<TVyPceVteComm>(stored.key);
        const auto deliver = [&](int index, double quantity) {
            TVyNodePce &line = *order->Lines().Item(index);
            line.store(order->pl().QteLivre, quantity);
            order->AfterLineCalc(line);
            return order->GetEtatLivraison() + ' ' + comparableText(line.GetAsFloat(order->pl().QteRest));
        };
        order->appendLine()->SetValue(order->pl().LibCom, TVyPce::designationOf("Urgente"));
        QCOMPARE(deliver(1, 0), "N 1.1");
        QCOMPARE(deliver(1, 1), "P 0.1");
        QCOMPARE(deliver(1, 1.0999), "P 0.01");
        QCOMPARE(deliver(1, 2), "P 0");
        QCOMPARE(deliver(0, 10), "T 0");
    }

    void theDateTakesValidityAndDueDatesAlong()
    {
        const auto quote =
            shop->draft(SalesQuote, "ANA", {}, {{"veValidite", day(14, 4)}, {"veDate", day(1, 4)}});
        QCOMPARE(quote->pe().Validite.date(), QDate(2010, 5, 1));
        QCOMPARE(shop->headerOf(shop->post(*quote), "veEtat"), "1");

        const auto invoice =
            shop->draft(SalesInvoice, "ANA", Hundred, {{"vemrID", shop->terms("T2", {30, 60})}});
        shop->set(*invoice, {{"veDate", day(1, 4)}});
        QCOMPARE(invoice->pe().DateEch.date(), QDate(2010, 5, 1));
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "60.5 on 01/05/2010, 60.5 on 31/05/2010");
        shop->set(*invoice, {{"veDateEch", day(1, 1)}});
        QCOMPARE(invoice->pe().DateEch.date(), QDate(2010, 4, 1));
    }

    void vatCodesAreReplacedAndRefreshed()
    {
        const Doc stored = shop->invoice("ANA", Hundred);
        shop->setParameter("tvTaux3", 25.0);
        shop->setParameter("tvTauxRE3", 6.0);
        const auto invoice = shop->reopen(stored);
        invoice->ApplyTVARates({3}, false, true);
        QCOMPARE(invoice->pe().MontTTC.money(), Currency(125));
        shop->set(*invoice, {{"veTiersRE", true}});
        QCOMPARE(invoice->pe().MontTTC.money(), Currency(131));
        shop->set(*invoice, {{"veTiersRE", false}});
        invoice->ChangeTVACodes({{3, 2}}, true);
        QCOMPARE(shop->headerOf(shop->post(*invoice), "veTVAIdDef,vetvID0,vetvID1,veMontHT,veMontTTC"),
                 "2,2,-1,113.64,125");
    }

    void aSeventhVatCodeIsRefusedOnTheCarriage()
    {
        Items six;
        for (int code = 1; code <= 6; ++code)
            six << Item{.article = "NAIL", .vatCode = code == 6 ? 3 : code == 3 ? 6 : code};
        const auto invoice = shop->draft(SalesInvoice, "ANA", six, {{"vePortTvID", 1}});
        shop->set(*invoice, {{"vePortTvID", 7}});
        QVERIFY(wasShown(11846));
        QCOMPARE(invoice->pe().PortTvID.integer(), 1);
    }

    void aLineWithoutVatCodeIsNotTaxed()
    {
        const auto invoice = shop->draft(SalesInvoice, "ANA", Hundred);
        shop->addLine(*invoice, {"NAIL", 1, 30}).SetValue(invoice->pl().TVA, "ninguno");
        QCOMPARE(shop->headerOf(shop->post(*invoice), "veMontHTNet,veTVA"), "130,21");
    }

    void aNumberTypedAsVatIsARateOrACode()
    {
        const auto invoice = shop->draft(SalesInvoice, "ANA");
        TVyNodePce &line = shop->addLine(*invoice, {"NAIL", 1, 30});
        for (const auto &[typed, shown] : {std::pair("10", "2 - 10,00"),
                                           {"21 %", "3 - 21,00"},
                                           {"10,00", "2 - 10,00"},
                                           {"55", "2 - 10,00"},
                                           {"3", "3 - 21,00"},
                                           {"0", ""}}) {
            line.SetText(invoice->pl().TVA, typed);
            QCOMPARE(line.GetAsString(invoice->pl().TVA), shown);
        }
    }

    void carriageWithoutVatCodeIsChargedUntaxed()
    {
        const auto invoice = shop->draft(SalesInvoice, "ANA", Hundred);
        shop->set(*invoice, {{"vePortTvID", 3}, {"vePortHT", 10}, {"vePortTvID", nullValue()}});
        QCOMPARE(shop->headerOf(shop->post(*invoice), "veMontHTNet,veTVA,veMontTTC"), "110,21,131");
    }

    void noKindLoadsTheDocumentOfAnother()
    {
        const Doc invoice = shop->invoice("ANA", Hundred);
        const auto quote = TVyPce::CreatePceByType(DocType::SalesQuote);
        quote->SetKeyValue(invoice.key);
        QVERIFY(!quote->Refresh());
        QVERIFY(!quote->Edit());
        QCOMPARE(shop->headerOf(invoice, "veType"), "11");
    }

    void aStoredDocumentKeepsANumber()
    {
        const Doc stored = shop->invoice("ANA", Hundred);
        const auto invoice = shop->reopen(stored);
        shop->set(*invoice, {{"veNumero", ""}});
        QVERIFY(!invoice->Post());
        QCOMPARE(shop->headerOf(stored, "veNumero"), "FA00000001");
        QVERIFY(!shop->draft(SalesInvoice, "ANA", Hundred, {{"veNumero", "ＦＡ０００００００１"}})->Post());
    }

    void noDiscountIsAbove100()
    {
        for (const int type : {SalesInvoice, PurchaseOrder}) {
            for (const QString place : {"veRemise", "veDPP", "vlRemise"}) {
                const auto document = shop->draft(type, type == SalesInvoice ? "ANA" : "ACME", Hundred);
                const auto saveWith = [&](double rate) {
                    if (place == u"vlRemise")
                        document->Lines().Item(0)->SetValue(document->pl().Remise, rate);
                    else
                        shop->set(*document, {{place, rate}});
                    return document->Post();
                };
                QVERIFY(!saveWith(101));
                QVERIFY(document->GetErrors().text().contains("100 %"));
                QVERIFY(saveWith(100));
            }
        }
        const auto customer = Shop::open<TVyClient>("ANA");
        customer->field("clRemise").SetAsFloat(101);
        QVERIFY(!customer->Post() && customer->Cancel());

        // What is stored stands in nobody's way.
        const Doc old = shop->invoice("ANA", Hundred);
        const Transaction undone(shop->db().GetConnection());
        mark(old, "veRemise=150,veRemiseHT=150");
        shop->save(*shop->reopen(old), {{"veNotes", "vieja"}});
    }

    void anotherArticleWasNotDeliveredByTheNote()
    {
        shop->article("SCREW");
        const Doc stored = turn(shop->deliver("ANA", {{"NAIL", 5}}), SalesInvoice);
        const auto invoice = shop->reopen(stored);
        QVERIFY(invoice->Edit());
        const auto retype = [&](const char *article) {
            invoice->Lines().articleLines().first()->SetValue(invoice->pl().arID, article);
        };
        retype("SCREW");
        retype("NAIL");
        shop->post(*invoice);
        QCOMPARE(shop->linesOf(stored, "vlarID,vlQteBL"), "-,0|NAIL,5");
        retype("SCREW");
        shop->post(*invoice);
        QCOMPARE(shop->onHand("SCREW"), -5);
        QCOMPARE(shop->linesOf(stored, "vlarID,vlQteBL"), "-,0|SCREW,0");
    }

    // The third party

    void theCustomerIsCopied()
    {
        shop->customer("BEA", {{"clAdr1", "Mayor, 1"},
                               {"clCP", "28001"},
                               {"clRemise", 10},
                               {"clRE", true},
                               {"clmrID", shop->terms("T2", {30, 60})}});
        const auto invoice = shop->draft(SalesInvoice, "ANA", Hundred);
        shop->set(*invoice, {{"veTiersID", "NOBODY"}});
        QVERIFY(wasShown(11034));
        QCOMPARE(invoice->pe().TiersID.text(), "ANA");

        shop->set(*invoice, {{"veTiersID", "bea"}});
        QCOMPARE(invoice->field("vecpdpID").GetAsString(), "Madrid");
        const Doc stored = shop->post(*invoice);
        QCOMPARE(shop->headerOf(stored, "veTiersID,veAdr1,veMontHTNet,veRE,vemrID"),
                 "BEA,Mayor, 1,90,4.68,T2");
        QCOMPARE(shop->dueDatesOf(stored), "56.79 on 14/04/2010, 56.79 on 14/05/2010");
        QCOMPARE(shop->headerOf(shop->credit("BEA", Hundred), "vemrID"), "-");
    }

    void aCustomerAbroadPaysNoVat()
    {
        shop->customer("LUC", {{"clpaID", "FR"}, {"clTypeCompta", "C"}});
        QCOMPARE(shop->headerOf(shop->invoice("LUC", Hundred), "veTVAIdDef,veMontTTC"), "0,100");
    }

    void aProspectBecomesACustomerByAnythingButAQuote()
    {
        shop->prospect("PEP");
        const auto type = [&] { return shop->select("SELECT clType FROM Client WHERE clID='PEP'"); };
        shop->quote("PEP", Hundred);
        QVERIFY(!wasShown(11022));
        QCOMPARE(type(), "P");

        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QCOMPARE(shop->draft(SalesOrder, "PEP")->pe().TiersID.text(), "");
        shop->order("PEP", Hundred);
        QCOMPARE(type(), "C");
    }

    void creditLimitAndBlockOnlyWarnAndOnlyOnce()
    {
        shop->customer("BEA", {{"clEncoursM", 100}, {"clBloque", true}});
        auto invoice = shop->draft(SalesInvoice, "BEA", Hundred);
        QVERIFY(wasShown(11051));
        shop->post(*invoice);
        QVERIFY(wasShown(11032));

        invoice = shop->draft(SalesInvoice, "BEA", Hundred);
        QVERIFY(wasShown(11031));
        shop->post(*invoice);
        QVERIFY(!wasShown(11031));
    }

    void aContactMustBeTheCustomers()
    {
        shop->customer("BEA");
        const QString eva =
            Shop::add<TVyContactClient>({{"coNom", "Eva"}, {"coTiersID", "ANA"}, {"coAdr1", "Sol, 2"}});
        scriptedPrompts().answers = {Answer::Yes}; // copy her address
        const auto quote = shop->draft(SalesQuote, "ANA", {}, {{"veLivrcoID", eva}});
        QCOMPARE(quote->field("veLivrAdr1").GetAsString(), "Sol, 2");
        QCOMPARE(quote->field("veLivrContact").GetAsString(), "Eva");

        shop->set(*quote, {{"veLivrcoID", shop->contact("Luis", "BEA")}});
        QVERIFY(wasShown(11068));
        QVERIFY(quote->field("veLivrcoID").IsNull() && quote->field("veLivrContact").IsNull());
    }

    // Due dates

    void paymentsStayUntilTheAmountOrTheCustomerChanges()
    {
        shop->customer("BEA");
        const Doc stored = shop->invoice("ANA", Hundred);
        const auto invoice = shop->reopen(stored); // from before the payment
        shop->pay(stored, 121);

        shop->addLine(*invoice, {"NAIL", 1});
        invoice->Cancel();
        shop->set(*invoice, {{"veReference", "Obra 7"}});
        invoice->Prix().RecalcAllLines();
        shop->post(*invoice);
        QCOMPARE(shop->headerOf(stored, "veDocPaye"), "PA");

        const auto colleague = shop->colleague();
        QVERIFY(colleague->LockRecord("Client", {"ANA"}));
        shop->set(*invoice, {{"veTiersID", "BEA"}});
        QVERIFY(!invoice->Post());
        QVERIFY(colleague->UnlockRecord("Client", {"ANA"}));
        shop->post(*invoice);
        QCOMPARE(shop->headerOf(stored, "veDocPaye"), "NP");
        QCOMPARE(shop->owedBy("ANA"), Currency(-121));
        QCOMPARE(shop->owedBy("BEA"), Currency(121));
    }

    /// He would go on paying what is another customer's by now.
    void whoWaitsForADueDateDoesntGetItWhenTheCustomerChanges()
    {
        const Doc stored = shop->invoice("ANA", {{"NAIL", 1, 100}});
        const int due = shop->dueDateKeysOf(stored).first();
        const auto invoice = shop->reopen(stored);
        QVERIFY(invoice->Edit());

        const auto colleague = shop->colleague();
        colleague->setLockRetryPause({});
        Connection &connection = shop->db().GetConnection();
        connection.onStatement = [&](const QString &sql) {
            if (!connection.inTransaction() && sql.contains("FROM Echeance"))
                colleague->LockRecord("Echeance", {due});
        };
        shop->set(*invoice, {{"veTiersID", shop->customer("EVA")}});
        connection.onStatement = nullptr;
        colleague->UnlockRecord("Echeance", {due});
        QVERIFY(invoice->Post());
        QCOMPARE(shop->owedBy("EVA"), 121);
    }

    void aNewDateFreesThePaymentsAndSaysSoBeforeTheSave()
    {
        const Doc stored = shop->invoice("ANA", Hundred);
        shop->pay(stored, 121);
        const auto invoice = shop->reopen(stored);
        invoice->setOption(ooSilent, false);
        for (const bool saves : {false, true}) {
            shop->set(*invoice, {{"veDate", day(1, 4)}});
            QVERIFY(wasShown(3441));
            QVERIFY(saves ? invoice->Post() : invoice->Cancel());
            QCOMPARE(shop->headerOf(stored, "veDocPaye"), saves ? "NP" : "PA");
            QCOMPARE(shop->select("SELECT rgAffected FROM Reglement"), saves ? "0" : "121");
            QCOMPARE(shop->owedBy("ANA"), Currency());
        }
    }

    void anotherCustomerKeepsTheDateTypedBeforeHim()
    {
        shop->customer("BEA");
        const auto invoice = shop->reopen(shop->invoice("ANA", Hundred));
        shop->set(*invoice, {{"veDate", day(1, 4)}, {"veTiersID", "BEA"}});
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "121 on 01/04/2010");
    }

    void instalmentsKeepTheSharesOfTheirTerms()
    {
        // 1.21 has no equal halves.
        const auto invoice = shop->draft(SalesInvoice, "ANA", {{"NAIL", 1, 1}, {"NAIL", 1, 9999}});
        shop->set(*invoice, {{"vemrID", shop->terms("T2", {30, 60})}});
        const auto priceOfSecond = [&](int price) {
            invoice->Lines().Item(1)->SetValue(invoice->pl().PV, price);
        };
        priceOfSecond(0);
        shop->post(*invoice);
        priceOfSecond(9999);
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "6050 on 14/04/2010, 6050 on 14/05/2010");
    }

    void dueDatesEditedByHandMustAddUp()
    {
        const Doc stored =
            shop->enter(SalesInvoice, "ANA", Hundred, {{"vemrID", shop->terms("T2", {30, 60})}});
        const auto invoice = shop->reopen(stored);
        TTreeListEcheancier &rows = invoice->GetEcheancier().GetTreeList();
        const auto type = [&](int row, int amount) {
            rows.Item(row)->SetValue(rows.GetColumns().ehMontant, amount);
            rows.AfterEdit(*rows.Item(row), *rows.GetColumns().ehMontant);
        };
        type(0, 100);
        QCOMPARE(invoice->field("peEchReste").GetAsCurrency(), "-39.5"_eur);
        QVERIFY(!invoice->Post());
        QVERIFY(wasShown(3447));

        type(1, 21);
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "100 on 14/04/2010, 21 on 14/05/2010");
        QCOMPARE(shop->headerOf(stored, "vemrID"), "-");

        invoice->GetEcheancier().DeleteEcheanceAt(0);
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "121 on 14/05/2010");
    }

    void aDateMovedByHandLeavesThePaymentsOfTheOthers()
    {
        const Doc stored =
            shop->enter(SalesInvoice, "ANA", Hundred, {{"vemrID", shop->terms("T2", {30, 60})}});
        const QList<int> dues = shop->dueDateKeysOf(stored);
        shop->payment("ANA", "60.5"_eur, dues.last(1));
        const auto invoice = shop->reopen(stored);
        TTreeListEcheancier &rows = invoice->GetEcheancier().GetTreeList();
        rows.Item(0)->SetValue(rows.GetColumns().ehDate, day(20, 4));
        QCOMPARE(invoice->pe().DateEch.date(), QDate(2010, 4, 20));
        shop->post(*invoice);
        QCOMPARE(shop->dueDatesOf(stored), "60.5 on 20/04/2010, 60.5 on 14/05/2010");
        QCOMPARE(shop->openOf(dues.last()), Currency());
    }

    void aPurchaseCarriesItsDepositAsADueDate()
    {
        const auto invoice =
            shop->draft(PurchaseInvoice, "ACME", Hundred, {{"vemrID", shop->terms("T1", {30})}});
        shop->set(*invoice, {{"veAcompte", 121}});
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "121 on 15/03/2010");
        shop->set(*invoice, {{"veAcompte", 21}});
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "21 on 15/03/2010, 100 on 14/04/2010");

        const auto order = shop->reopen(shop->enter(PurchaseOrder, "ACME", Hundred, {{"veAcompte", 50}}));
        QCOMPARE(shop->owedTo("ACME"), Currency(171));
        order->GetEcheancier().DeleteEcheanceAt(0);
        QCOMPARE(shop->headerOf(shop->post(*order), "veAcompte,veNetPayer"), "0,121");
        QCOMPARE(shop->owedTo("ACME"), Currency(121));
    }

    void cancellingANewInvoiceLeavesNothingForTheNext()
    {
        const auto invoice = shop->draft(SalesInvoice, "ANA", Hundred);
        const Doc first = shop->post(*invoice);
        QVERIFY(invoice->Append());
        shop->set(*invoice, {{"veTiersID", "ANA"}});
        shop->addLine(*invoice, {"NAIL", 1});
        QVERIFY(invoice->Cancel());
        QCOMPARE(invoice->key(), first.key);
        QCOMPARE(invoice->GetEcheancier().GetTotalMontant(true), Currency(121));

        QVERIFY(invoice->Append());
        shop->set(*invoice, {{"veTiersID", "ANA"}});
        QCOMPARE(shop->headerOf(shop->post(*invoice), "veNom,veDocPaye"), "ANA,PA");
    }

    // Numbers and dates

    void theOrderOfInvoicesIsWatched_data()
    {
        QTest::addColumn<QString>("number");
        QTest::addColumn<int>("dayOfMarch");
        QTest::addColumn<int>("warning");
        QTest::newRow("more digits") << "FA10000" << 15 << 0;
        QTest::newRow("the next") << "FA1001" << 16 << 0;
        QTest::newRow("another series") << "2010-0001" << 15 << 0;
        QTest::newRow("a series on an earlier day") << "FA10-1" << 14 << 0;
        QTest::newRow("the same series with the year") << "FA20100001" << 15 << 0;
        QTest::newRow("an earlier day") << "FA1001" << 14 << 11017;
        QTest::newRow("fewer digits") << "FA999" << 15 << 11018;
        QTest::newRow("from the counter") << "" << 15 << 11018;
    }
    void theOrderOfInvoicesIsWatched()
    {
        QFETCH(QString, number);
        QFETCH(int, dayOfMarch);
        QFETCH(int, warning);
        for (const char *stored : {"FA998", "FA1000", "FA11-0001", "ZZ0001"})
            shop->enter(SalesInvoice, "ANA", Hundred, {{"veNumero", stored}});
        const auto events = [&] { return shop->select("SELECT leType FROM Log WHERE leType=1"); };
        const auto invoice =
            shop->draft(SalesInvoice, "ANA", Hundred, {{"veNumero", number}, {"veDate", day(dayOfMarch, 3)}});
        if (warning != 0)
            scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QCOMPARE(invoice->Post(), warning == 0);
        QCOMPARE(events(), "");
        if (warning != 0) {
            QVERIFY(wasShown(warning));
            QVERIFY(invoice->Post());
            QCOMPARE(events(), "1");
        }
    }

    void aStoredInvoiceIsFollowedByThoseOfAllSeries()
    {
        for (const int type : {SalesInvoice, SalesCreditNote, PurchaseInvoice}) {
            const QString party = type == PurchaseInvoice ? "ACME" : "ANA";
            const Doc december = shop->enter(type, party, Hundred);
            shop->enter(type, party, Hundred, {{"veNumero", "2011-0001"}, {"veDate", day(16, 3)}});
            const auto document = shop->reopen(december);
            // What may have been declared stays.
            shop->set(*document, {{"veTel", "600 123 456"}});
            QVERIFY(document->Post());
            QCOMPARE(shop->select("SELECT leType FROM Log"), "");
            // A deposit changes the accounts as carriage does.
            if (type == SalesInvoice)
                QVERIFY(document->AddAcompte(shop->deposit("ANA", 5).key));
            else
                shop->set(*document, {{"vePortHT", 5}});
            // Suppliers' bills come in any order.
            const bool asks = type != PurchaseInvoice;
            if (asks)
                scriptedPrompts().answers = {Answer::No};
            QCOMPARE(document->Post(), !asks);
            QCOMPARE(wasShown(11017), asks);
        }
        QCOMPARE(shop->select("SELECT leType FROM Log"), "2");
    }

    void anInvoiceThatLeavesADeclaredMonthIsAskedAbout()
    {
        const auto invoice = shop->reopen(shop->invoice("ANA", Hundred));
        setClock(wallTime({2010, 4, 20}));
        shop->set(*invoice, {{"veDate", day(16, 3)}});
        QVERIFY(invoice->Post());
        shop->set(*invoice, {{"veDate", day(20, 4)}});
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QVERIFY(!invoice->Post());
        QVERIFY(
            scriptedPrompts().takeShown().join('\n').contains("el 16/03/2010, que puede estar ya declarado"));
        QVERIFY(invoice->Post());
        QCOMPARE(shop->select("SELECT leType FROM Log"), "1");
        // What the present quarter loses hasn't been declared.
        setClock(wallTime({2010, 5, 20}));
        shop->set(*invoice, {{"veDate", day(20, 5)}});
        QVERIFY(invoice->Post());
    }

    void nobodyIsAskedInsideATransaction()
    {
        shop->invoice("ANA", Hundred);
        shop->prospect("PEP");
        shop->db().transaction([&] { shop->enter(SalesInvoice, "PEP", Hundred, {{"veDate", day(1, 3)}}); });
        QVERIFY(wasShown(11017));
        QCOMPARE(shop->owedBy("PEP"), Currency(121));
    }

    // Accounting

    void aTransferredInvoiceIsHeldUnlessTheCompanyAllows()
    {
        const Doc stored = shop->invoice("ANA", Hundred);
        const auto transferred = [&] { return shop->headerOf(stored, "veTransCpta<>0") == u"1"; };
        mark(stored, "veTransCpta=-1");
        QVERIFY(shop->reopen(stored)->Lines().ReadOnly);
        QVERIFY(!shop->reopen(stored)->Delete());
        QVERIFY(wasShown(11019));

        shop->setParameter("cpUnLockDocTransfCpta", true);
        shop->pay(stored, 21);
        const auto invoice = shop->reopen(stored);
        QVERIFY(invoice->EnsureEditing(true) && invoice->Post());
        QVERIFY(transferred());
        invoice->Lines().Item(0)->SetValue(invoice->pl().LibCom, TVyPce::designationOf("Clavo"));
        QVERIFY(invoice->Post());
        QVERIFY(!transferred());
    }

    void aClosedDocumentChangesOnlyInHowItIsPaid()
    {
        shop->customer("LUC");
        shop->terms("LATER", {30});
        for (const char *closing : {"veTrans=-1", "veTransCpta=-1"}) {
            const Doc stored = shop->invoice("ANA", Hundred);
            mark(stored, closing);
            for (const FieldValues &change :
                 QList<FieldValues>{{{"veDate", day(16, 3)}}, {{"veTiersID", "LUC"}}, {{"veRemise", 5}}}) {
                const auto invoice = shop->reopen(stored);
                shop->set(*invoice, change);
                QVERIFY(!invoice->Post());
                QVERIFY(invoice->GetErrors().text().contains("ya no pueden cambiar"));
            }
            shop->save(*shop->reopen(stored), {{"vemrID", "LATER"}});
            QCOMPARE(shop->dueDatesOf(stored), "121 on 14/04/2010");
        }
    }

    // Deleting

    void deletingAnInvoiceReopensItsSourcesAndFreesItsPayment()
    {
        const Doc first = shop->deliver("ANA", Hundred), last = shop->quote("ANA", Hundred);
        const Doc invoice = shop->enter(SalesInvoice, "ANA", Hundred, {{"veIDPrec", last.key}});
        for (const Doc source : {first, last})
            mark(source, QString("veTrans=-1,veEtat=4,veIDNext=%1").arg(invoice.key));
        shop->pay(invoice, 100);
        QCOMPARE(shop->reopen(first)->field("veDocNext").GetAsString(), "Factura n.º FA00000001");
        for (const Doc source : {first, last}) {
            QVERIFY(!shop->reopen(source)->Delete());
            QVERIFY(wasShown(11834));
        }

        const auto colleague = shop->colleague();
        QVERIFY(colleague->LockRecord("PceVenEnt", {last.key}));
        QVERIFY(!shop->reopen(invoice)->Delete());
        QVERIFY(wasShown(11835));
        QCOMPARE(shop->headerOf(first, "veIDNext"), QString::number(invoice.key));

        colleague->UnlockRecord("PceVenEnt", {last.key});
        QVERIFY(shop->reopen(invoice)->Delete());
        QCOMPARE(shop->headerOf(last, "veTrans<>0,veIDNext,veEtat"), "0,-1,1");
        QCOMPARE(shop->headerOf(first, "veTrans<>0,veIDNext"), "0,-1");
        QCOMPARE(shop->select("SELECT rgAffected FROM Reglement"), "0");
        QCOMPARE(shop->owedBy("ANA"), Currency(-100));
    }

    void theModelOfAPeriodicInvoiceStays()
    {
        const Doc invoice = shop->invoice("ANA", Hundred);
        shop->insert("FactPerio", {{"fpID", 1}, {"fpveID", invoice.key}, {"fpDateDebut", day(1, 4)}});
        QVERIFY(!shop->reopen(invoice)->Delete());
    }

    // Locks

    void salesAndPurchasesKeepTheirLocksAndRemittancesApart()
    {
        shop->supplier("ANA");
        const Doc sale = shop->invoice("ANA", Hundred);
        shop->insert("CSB19", {{"csID", 1}});
        shop->insert("EchCSB", {{"ecID", 1}, {"eccsID", 1}, {"ecehID", shop->dueDateKeysOf(sale).first()}});
        const auto colleague = shop->colleague();
        QVERIFY(colleague->LockRecord("Client", {"ANA"}, "G") && colleague->LockRecord("CSB19", {1}, "G"));

        const Doc purchase = shop->purchase("ANA", Hundred);
        QCOMPARE(purchase.key, sale.key);
        QVERIFY(shop->reopen(purchase)->Delete());
        QVERIFY(!wasShown(11013));
        QVERIFY(!shop->reopen(sale)->Edit());
        QVERIFY(wasShown(11036));
        QVERIFY(!shop->draft(SalesInvoice, "ANA", Hundred)->Post());
        QVERIFY(wasShown(11037));

        colleague->UnlockGroup("G");
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!shop->reopen(sale)->Delete());
        QVERIFY(wasShown(11013));
        shop->db().execute("DELETE FROM EchCSB");
    }
};

TARVOS_TEST(TradeDocumentsTest)
#include "TradeDocumentsTest.moc"
