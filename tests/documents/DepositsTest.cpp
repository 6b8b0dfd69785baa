#include "documents/trade/Deposits.h"
#include "foundation/options/ProductOptions.h"
#include "tests/documents/TradeShop.h"
#include "tests/support/Test.h"

using namespace DocType;

namespace {

const Items Thousand{{"NAIL", 100, 10}};

} // namespace

class DepositsTest : public QObject {
    Q_OBJECT

    std::optional<TradeShop> shop;

    Doc deduct(int type, Doc deposit, bool noChecks = false)
    {
        const auto document = shop->draft(type, "ANA", Thousand);
        if (!document->AddAcompte(deposit.key, noChecks))
            throw Error(scriptedPrompts().shown.join('\n'));
        return shop->post(*document);
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->customer("ANA");
        shop->article("NAIL");
    }
    void cleanup()
    {
        QCOMPARE(shop->select("SELECT lkID FROM AppLock"), "");
        shop.reset();
    }

    void aDepositHasOneLineAndOneDueDate_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QString>("field");
        QTest::addColumn<int>("amount");
        QTest::addColumn<QString>("header");
        QTest::addColumn<QString>("line");
        QTest::newRow("with VAT") << +DepositInvoice << "vlAcTTC" << 121 << "100,21,121"
                                  << "1,100,121";
        QTest::newRow("without VAT") << +DepositInvoice << "vlAcMontHT" << 100 << "100,21,121"
                                     << "1,100,121";
        QTest::newRow("a total that no amount gives")
            << +DepositInvoice << "vlAcTTC" << 100 << "82.64,17.36,100"
            << "1,82.64,100";
        QTest::newRow("credit note") << +DepositCreditNote << "vlAcTTC" << 121 << "-100,-21,-121"
                                     << "-1,100,-121";
    }
    void aDepositHasOneLineAndOneDueDate()
    {
        QFETCH(int, type);
        QFETCH(QString, field);
        QFETCH(int, amount);
        shop->customer(
            "BEA", {{"clRemise", 10}, {"clDPP", 2}, {"clRE", true}, {"clmrID", shop->terms("T2", {30, 60})}});
        const Doc stored = shop->enter(
            type, "ANA", {}, {{field, 7}, {field, amount}, {"vlAcLib", "A cuenta"}, {"veTiersID", "BEA"}});
        QTEST(shop->headerOf(stored, "veMontHTNet,veTVA,veMontTTC"), "header");
        QTEST(shop->linesOf(stored, "vlQte,vlPV,vlMontTTC"), "line");
        QCOMPARE(shop->dueDatesOf(stored), shop->headerOf(stored, "veMontTTC") + " on 15/03/2010");

        const auto deposit = shop->reopen(stored);
        QCOMPARE(deposit->field(field).GetAsCurrency(), Currency(amount));
        QCOMPARE(deposit->field("vlAcLib").GetAsString(), "A cuenta");
        if (type == DepositInvoice)
            shop->pay(stored, 10);
        const QString allocations = shop->select("SELECT egMontant FROM EchReg");
        deposit->Prix().RecalcAll(true);
        QTEST(shop->headerOf(shop->post(*deposit), "veMontHTNet,veTVA,veMontTTC"), "header");
        QCOMPARE(shop->select("SELECT egMontant FROM EchReg"), allocations);
    }

    void aNewDepositWithoutAnAmountIsNotCalledPaid()
    {
        const auto deposit = shop->draft(DepositInvoice, "ANA");
        QCOMPARE(deposit->pe().DocPaye.text(), "NN");
        shop->set(*deposit, {{"vlAcTTC", 121}});
        QCOMPARE(deposit->pe().DocPaye.text(), "NP");
    }

    void itsVatFollowsTheCustomerAndTheCodes()
    {
        shop->customer("LUC", {{"clpaID", "FR"}, {"clTypeCompta", "C"}});
        const auto deposit = shop->draft(DepositInvoice, "ANA", {}, {{"vlAcTTC", 121}});
        deposit->ChangeTVACodes({{3, 2}}, true);
        QCOMPARE(deposit->field("vlAcMontHT").GetAsCurrency(), Currency(110));
        shop->set(*deposit, {{"veTiersID", "LUC"}});
        QCOMPARE(shop->headerOf(shop->post(*deposit), "vetvID0,veMontTTC"), "0,110");
    }

    void anInvoiceDeductsItAndLetsItGo()
    {
        const Doc deposit = shop->deposit("ANA", 121);
        shop->setParameter("cpUnLockDocTransfCpta", true);
        shop->db().execute("UPDATE PceVenEnt SET veTransCpta=-1");
        const Doc stored = deduct(SalesInvoice, deposit);
        QCOMPARE(shop->headerOf(stored, "veAcompte,veNetPayer,veMontTVAAc0,veMontTVASd0,veDocPaye"),
                 "121,1089,21,189,PP");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact,veTransCpta<>0"), QString("%1,1").arg(stored.key));
        QCOMPARE(shop->owedBy("ANA"), Currency(1210));

        const auto attached = shop->reopen(deposit);
        QCOMPARE(attached->field("veDocLink").GetAsString(), "Factura n.º FA00000001");
        shop->set(*attached, {{"vlAcTTC", 5}});
        QCOMPARE(attached->field("vlAcTTC").GetAsCurrency(), Currency(121));
        attached->Cancel();
        QVERIFY(!attached->Delete());
        QVERIFY(wasShown(11617));

        const auto invoice = shop->reopen(stored);
        shop->set(*invoice, {{"veTiersID", shop->customer("BEA")}});
        QVERIFY(wasShown(11063));
        QVERIFY(invoice->RemoveAcompte(deposit.key));
        QCOMPARE(shop->dueDatesOf(shop->post(*invoice)), "1210 on 15/03/2010");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), "-1");

        QVERIFY(invoice->AddAcompte(deposit.key) && invoice->Post() && invoice->Delete());
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), "-1");
    }

    void onlyAFreeDepositOfTheCustomerIsTaken()
    {
        const Doc taken = shop->deposit("ANA", 121), others = shop->deposit(shop->customer("BEA"), 121);
        const Doc order = deduct(SalesOrder, taken);
        const auto invoice = shop->draft(SalesInvoice, "ANA", Thousand);
        for (const auto &[document, refusal] : {std::pair(order, 11012), {taken, 11618}, {others, 11062}}) {
            QVERIFY(!invoice->AddAcompte(document.key));
            QVERIFY(wasShown(refusal));
        }
        QVERIFY(!invoice->AddAcompte(others.key, true));

        QVERIFY(invoice->AddAcompte(taken.key, true));
        QCOMPARE(shop->headerOf(shop->post(*invoice), "veAcompte,veAcomptePr,veNetPayer"), "0,121,1089");
    }

    void twoUsersCantBothDeductIt()
    {
        const Doc deposit = shop->deposit("ANA", 121), others = shop->order("ANA", Thousand);
        const auto colleague = shop->colleague();
        const auto link = [&](int key) {
            colleague->execute("UPDATE PceVenEnt SET veLinkAcComm=? WHERE veID=?", {key, deposit.key});
        };
        const auto invoice = shop->draft(SalesInvoice, "ANA", Thousand);

        // The colleague's save ends just before the lock is asked for.
        shop->db().GetConnection().onStatement = [&](const QString &sql) {
            if (sql.startsWith("SELECT veID FROM PceVenEnt"))
                link(others.key);
        };
        QVERIFY(!invoice->AddAcompte(deposit.key));
        shop->db().GetConnection().onStatement = nullptr;
        QVERIFY(wasShown(11618));

        // He comes past the lock, as after a repair that has removed it.
        link(-1);
        QVERIFY(invoice->AddAcompte(deposit.key));
        link(others.key);
        QVERIFY(!invoice->Post());
        QCOMPARE(shop->owedBy("ANA"), Currency(121));
    }

    void aDepositIsLockedWithItsDocument()
    {
        const Doc deposit = shop->deposit("ANA", 121);
        const auto shown = Shop::open<TVyPceVteFacAc>(deposit.key);
        shown->EditGuard = true;
        const auto order = shop->reopen(deduct(SalesOrder, deposit));
        QVERIFY(!shown->Edit());

        QVERIFY(shown->Edit());
        QVERIFY(!order->Edit());
        QVERIFY(wasShown(11059));
    }
};

TARVOS_TEST(DepositsTest)
#include "DepositsTest.moc"
