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

    bool transmit(bool withPayments = false) const
    {
        return TVyRemiseCSB19::Generate(nullptr, remittance, withPayments, path("remesa.C19"), today());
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
        QCOMPARE(shop.owedBy("ANA"), 100); // she has paid 21 herself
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

    void aCancelledInvoiceIsNotDebited()
    {
        RemittingShop shop;
        scriptedPrompts().reset();
        const Doc credit = turn(shop.stored, DocType::SalesCreditNote);
        QVERIFY(!toldOfRemittance());
        QCOMPARE(shop.remitted(), "0");
        Shop::save(*TradeShop::reopen(credit), {{"veRemise", 50}});
        QCOMPARE(shop.remitted(), "60.5");
        QVERIFY(TradeShop::reopen(credit)->Delete());
        QCOMPARE(shop.remitted(), "121");

        QVERIFY(shop.transmit());
        scriptedPrompts().reset();
        const Doc late = turn(shop.stored, DocType::SalesCreditNote);
        QVERIFY(toldOfRemittance());
        QCOMPARE(shop.remitted(), "121");
        QCOMPARE(shop.owedBy("ANA"), 0);
        // The bank brings what is owed again.
        QVERIFY(TradeShop::reopen(late)->Delete());
        QVERIFY(!scriptedPrompts().takeShown().join('\n').contains("Vuelven a deberse"));
    }

    void whatACreditNoteGivesBackAfterTheDebitIsTold()
    {
        RemittingShop shop;
        const Doc credit = turn(shop.stored, DocType::SalesCreditNote);
        const auto told = [] { return scriptedPrompts().takeShown().join('\n'); };
        const auto change = [&](const char *field, const QVariant &value) {
            told();
            Shop::save(*TradeShop::reopen(credit), {{field, value}});
            return told();
        };
        change("veRemise", 50);
        QVERIFY(shop.transmit(true));

        QVERIFY(!change("vemrID", "T2").contains("Vuelven a deberse"));
        QVERIFY(change("veRemise", 75).contains("Vuelven a deberse 30,25 €"));
        QVERIFY(TradeShop::reopen(credit)->Delete());
        QVERIFY(told().contains("Vuelven a deberse 30,25 €"));
        QCOMPARE(shop.owedBy("ANA"), "60.50"_eur);
    }

    void whatHasBeenPaidIsAskedForOnce()
    {
        TradeShop shop;
        shop.article("NAIL");
        const auto addedTo = [](const Doc &invoice, Currency price) {
            const auto document = TradeShop::reopen(invoice);
            TradeShop::addLine(*document, {"NAIL", 1, price});
            TradeShop::post(*document);
        };
        const auto open = [&shop](const QString &customer) {
            return shop.select("SELECT COALESCE(SUM(ehSoldeDu),0) FROM Echeance,PceVenEnt WHERE ehIDDoc=veID "
                               "AND ehSoldee=0 AND "
                               "veTiersID='" +
                               customer + "'");
        };
        for (const int paid : {0, 21, 121}) {
            const QString customer = shop.customer(QString("C%1").arg(paid));
            const Doc invoice = shop.invoice(customer, {{"NAIL", 1, 100}});
            if (paid > 0)
                shop.pay(invoice, paid);
            const Doc corrective = turn(invoice, DocType::SalesCorrective);
            const auto owes = [&](int amount) {
                const QString asked = open(customer);
                QCOMPARE(asked, QString::number(amount));
                QCOMPARE(shop.owedBy(customer), amount);
            };
            owes(121 - paid);
            addedTo(corrective, 100);
            owes(242 - paid);
            addedTo(corrective, -100);
            owes(121 - paid);
            QVERIFY(TradeShop::reopen(corrective)->Delete());
            owes(121 - paid);
        }
    }

    void aLostPaymentGivesTheCreditBackThatItJoined()
    {
        TradeShop shop;
        shop.article("NAIL");
        shop.customer("ANA");
        const Doc credit = shop.enter(DocType::SalesCreditNote, "ANA", {{"NAIL", 1, 100}});
        const Doc first = shop.invoice("ANA", {{"NAIL", 1, 60}}),
                  second = shop.invoice("ANA", {{"NAIL", 1, 40}});
        const auto netting = create<TVyReglementClient>();
        QVERIFY(netting->Append());
        shop.fill(*netting, {{"rgTiersID", "ANA"}, {"rgTypeReg", "AVO"}});
        for (const auto &[document, amount] :
             {std::pair(credit, "-121"_eur), {first, "72.6"_eur}, {second, "48.4"_eur}})
            QVERIFY(netting->GetEcheancier().AllocateByID(shop.dueDateKeysOf(document).first(), amount));
        QVERIFY(netting->Post());

        const auto settled = [&] {
            return shop.select("SELECT ehSoldeDu FROM Echeance ORDER BY ehID") + '/' +
                   shop.select("SELECT veDocPaye FROM PceVenEnt ORDER BY veID");
        };
        QCOMPARE(settled(), "0|0|0/PA|PA|PA");
        Shop::save(*TradeShop::reopen(first), {{"veDate", toValue(today().addDays(1))}});
        QCOMPARE(settled(), "-72.6|72.6|0/PP|NP|PA");
        Shop::save(*TradeShop::reopen(second), {{"veDate", toValue(today().addDays(1))}});
        QCOMPARE(settled(), "-121|72.6|48.4/NP|NP|NP");
        QCOMPARE(shop.select("SELECT rgID FROM Reglement"), "");
    }

    void aRemittanceAsksBeforeItDebitsMoreThanIsOwed()
    {
        RemittingShop shop;
        const Doc paid = shop.invoice("BEA", {{"NAIL", 1, 100}}),
                  later = shop.invoice("BEA", {{"NAIL", 1, 500}});
        // What is due later doesn't make it right.
        Shop::save(*TradeShop::reopen(later), {{"vemrID", "T2"}});
        const int payment = shop.pay(paid, 121);
        Shop::save(*TradeShop::reopen(paid), {{"veDate", toValue(today().addDays(1))}});
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        const int remittance = shop.remit(shop.dueDateKeysOf(paid));
        const auto write = [&] {
            return TVyRemiseCSB19::Generate(nullptr, remittance, true, shop.path("b.C19"), today());
        };

        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!write());
        const QString asked = scriptedPrompts().takeShown().join('\n');
        for (const QString part : {"BEA debe 0,00 €", "121,00 €", "cobro del"})
            QVERIFY2(asked.contains(part), qPrintable(asked));

        // Whoever allocates it is asked nothing; nor is he when the file is written once more.
        const auto allocated = Shop::open<TVyReglementClient>(payment);
        QVERIFY(allocated->Edit() &&
                allocated->GetEcheancier().AllocateByID(shop.dueDateKeysOf(paid).first(), 21) &&
                allocated->Post());
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(write());
        QVERIFY(QFile::remove(shop.path("b.C19")));
        scriptedPrompts().reset();
        QVERIFY(write());

        // A credit counts, though its date comes after that of the debit.
        const QVariant tomorrow = toValue(today().addDays(1)), later9 = toValue(today().addDays(9));
        const Doc returned =
            shop.enter(DocType::SalesInvoice, shop.debtor("EVA"), {{"NAIL", 1, 100}}, {{"veDate", tomorrow}});
        shop.enter(DocType::SalesCreditNote, "EVA", {{"NAIL", 1, 100}}, {{"veDate", later9}});
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        const int ofEva = shop.remit(shop.dueDateKeysOf(returned));
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!TVyRemiseCSB19::Generate(nullptr, ofEva, true, shop.path("c.C19"), today()));
    }

    void whatIsDueByTheDayOfTheDebitIsOwed()
    {
        RemittingShop shop;
        const Doc byTransfer = shop.invoice("ANA", {{"NAIL", 1, 100}});
        const QDate chargeDate = today().addDays(10);
        Shop::save(*TradeShop::reopen(byTransfer), {{"veDate", toValue(chargeDate)}});
        shop.payment("ANA", 21);
        QCOMPARE(shop.owedBy("ANA"), 221);
        scriptedPrompts().reset();
        QVERIFY(TVyRemiseCSB19::Generate(nullptr, shop.remittance, true, shop.path("b.C19"), chargeDate));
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

    void aRemittanceThatIsMadeAgainTakesThePaymentsOfCorrectedInvoicesAlong()
    {
        TradeShop shop;
        shop.remittingBank("3");
        shop.article("NAIL");
        const Doc wrong = shop.invoice(shop.debtor("ANA"), {{"NAIL", 1, 100}}),
                  alike = shop.invoice("ANA", {{"NAIL", 1, 100}}),
                  right = shop.invoice(shop.debtor("BEA"), {{"NAIL", 1, 10}});
        shop.db().execute("UPDATE Echeance SET ehTypePaie='RCB'");
        const int key =
            shop.remit(shop.dueDateKeysOf(wrong) + shop.dueDateKeysOf(alike) + shop.dueDateKeysOf(right));
        QVERIFY(TVyRemiseCSB19::Generate(nullptr, key, true, shop.path("remesa.C19"), today()));
        for (const Doc &invoice : {wrong, alike})
            Shop::save(*TradeShop::reopen(invoice), {{"veRemise", 50}});

        setClock(wallTime(today().addDays(2)));
        const auto remittance = Shop::open<TVyRemiseCSB19>(key);
        remittance->setOption(ooSilent, false);
        scriptedPrompts().unplannedFails = false; // Enter
        QVERIFY(remittance->Delete());
        scriptedPrompts().unplannedFails = true;
        QCOMPARE(shop.select("SELECT rgID FROM Reglement"), "");
        QCOMPARE(shop.owedBy("ANA"), 121);
        QCOMPARE(shop.disagreements(), QStringList());
    }
};

TARVOS_TEST(RemittedInvoicesTest)
#include "RemittedInvoicesTest.moc"
