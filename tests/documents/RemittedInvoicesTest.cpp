#include "platform/Clock.h"
#include "settlements/AppObjDBVyRemiseCSB19.h"
#include "tests/documents/TradeShop.h"
#include "tests/support/Test.h"

class RemittedInvoicesTest : public QObject {
    Q_OBJECT

private slots:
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
};

TARVOS_TEST(RemittedInvoicesTest)
#include "RemittedInvoicesTest.moc"
