#include "platform/values/Clock.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

namespace {

/// ANA's invoice of 121, due by direct debit, is in a remittance.
struct RemittingShop : TradeShop {
    RemittingShop()
    {
        remittingBank("3");
        article("NAIL");
        debtor("BEA");
        terms("T2", {30, 60});
        stored = invoice(debtor("ANA"), {{"NAIL", 1, 100}});
        db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        remittance = remit(dueDateKeysOf(stored));
    }

    bool transmit() const
    {
        return TVyRemiseCSB19::Generate(nullptr, remittance, false, path("remesa.C19"), today());
    }
    QString states() const { return select("SELECT DISTINCT ehEtat FROM Echeance"); }
    QString remitted() const { return select("SELECT csMontant FROM CSB19"); }

    Doc stored;
    int remittance = 0;
};

bool toldOfRemittance()
{
    return scriptedPrompts().takeShown().join('\n').contains("remesa");
}

} // namespace

class RemittedInvoicesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void invoicesFollowTheirRemittanceAndLeaveItWhenDeleted()
    {
        TradeShop shop;
        shop.remittingBank("3");
        shop.article("NAIL");
        const Doc kept = shop.invoice(shop.debtor("ANA"), {{"NAIL", 1, 100}});
        const Doc dropped = shop.invoice("ANA", {{"NAIL", 1, 200}});
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        shop.pay(kept, 21);
        const int key = shop.remit(shop.dueDateKeysOf(kept) + shop.dueDateKeysOf(dropped));
        const auto write = [&] {
            return TVyRemiseCSB19::Generate(nullptr, key, true, shop.path("remesa.C19"), today());
        };

        {
            const auto invoice = TradeShop::reopen(dropped);
            QVERIFY(invoice->Edit());
            QVERIFY(!write());
            invoice->setOption(ooSilent, false);
            scriptedPrompts().answers = {Answer::Yes};
            QVERIFY(invoice->Delete());
        }
        QCOMPARE(shop.select("SELECT csMontant FROM CSB19"), "100");

        QVERIFY2(write(), qPrintable(scriptedPrompts().shown.join('\n')));
        QCOMPARE(shop.owedBy("ANA"), 0);
        QCOMPARE(shop.disagreements(), QStringList());

        const auto remittance = Shop::open<TVyRemiseCSB19>(key);
        remittance->DeletePayments = true;
        QVERIFY(remittance->Delete());
        QCOMPARE(shop.owedBy("ANA"), 121);
    }

    void whatWentToTheBankIsNotReplacedUnasked_data()
    {
        QTest::addColumn<QString>("field");
        QTest::addColumn<QVariantList>("typed");
        QTest::newRow("other terms") << "vemrID" << QVariantList{"T2"};
        QTest::newRow("another customer") << "veTiersID" << QVariantList{"BEA"};
        QTest::newRow("a total that passes through 0") << "veRemise" << QVariantList{100, 0};
    }
    void whatWentToTheBankIsNotReplacedUnasked()
    {
        QFETCH(QString, field);
        QFETCH(QVariantList, typed);
        RemittingShop shop;
        QVERIFY(shop.transmit());
        const auto invoice = TradeShop::reopen(shop.stored);
        for (const QVariant &value : std::as_const(typed))
            TradeShop::set(*invoice, {{field, value}});
        scriptedPrompts().reset();

        invoice->setOption(ooSilent);
        QVERIFY(!invoice->Post());
        invoice->setOption(ooSilent, false);
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!invoice->Post());
        QVERIFY(toldOfRemittance());
        shop.db().transaction([&] { QVERIFY(!invoice->Post()); });
        QCOMPARE(shop.states(), "T");
        QCOMPARE(shop.remitted(), "121");

        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(invoice->Post());
        QCOMPARE(shop.states(), "N");
        QCOMPARE(shop.select("SELECT ecID FROM EchCSB"), "");
    }

    void whatWentToTheBankIsNotCorrectedUnasked()
    {
        RemittingShop shop;
        QVERIFY(shop.transmit());
        const auto correct = [&](bool silent) {
            return turn(shop.stored, DocType::SalesCorrective, {.silent = silent}).key >= 0;
        };
        scriptedPrompts().reset();

        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!correct(false));
        QVERIFY(toldOfRemittance());
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(!correct(true));
        shop.db().transaction([&] { QVERIFY(!correct(false)); });
        QCOMPARE(shop.select("SELECT ehEtat,ehSoldeDu FROM Echeance"), "T,121");

        QVERIFY(correct(false));
        QCOMPARE(shop.owedBy("ANA"), 121);
    }

    void anUnwrittenRemittanceFollowsTheInvoiceAndSaysWhatLeaves()
    {
        RemittingShop shop;
        const auto invoice = TradeShop::reopen(shop.stored);
        invoice->setOption(ooSilent, false);
        scriptedPrompts().reset();
        Shop::save(*invoice, {{"veRemise", 50}});
        QVERIFY(!toldOfRemittance());
        QCOMPARE(shop.remitted(), "60.5");

        Shop::save(*invoice, {{"vemrID", "T2"}});
        QVERIFY(toldOfRemittance());
        QCOMPARE(shop.remitted(), "0");
    }

    void anUnwrittenRemittanceFollowsPaymentsAndCorrections()
    {
        RemittingShop shop;
        const int payment = shop.pay(shop.stored, 21);
        QCOMPARE(shop.remitted(), "100");
        QVERIFY(Shop::open<TVyReglementClient>(payment)->Delete());
        QCOMPARE(shop.remitted(), "121");

        scriptedPrompts().reset();
        QVERIFY(turn(shop.stored, DocType::SalesCorrective).key >= 0);
        QVERIFY(toldOfRemittance());
        QCOMPARE(shop.remitted(), "0");
    }

    void aNewAmountDoesNotChangeWhatTheBankDebits()
    {
        RemittingShop shop;
        QVERIFY(shop.transmit());
        const auto invoice = TradeShop::reopen(shop.stored);
        invoice->setOption(ooSilent, false);
        scriptedPrompts().reset();
        Shop::save(*invoice, {{"veTel", "600"}});
        QVERIFY(!toldOfRemittance());

        TradeShop::addLine(*invoice, {"NAIL", 1, 10});
        TradeShop::post(*invoice);
        QVERIFY(toldOfRemittance());
        QCOMPARE(shop.remitted(), "121");
    }
};

TARVOS_TEST(RemittedInvoicesTest)
#include "RemittedInvoicesTest.moc"
