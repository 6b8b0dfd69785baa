#include "settlements/SettlementLinks.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/ProductPayments.h"
#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <iostream>

namespace {

/// A new payment that lists the customer's due dates, as its form does.
std::unique_ptr<TVyReglementClient> newPayment(const QString &customer, Currency amount = 0)
{
    auto payment = create<TVyReglementClient>();
    payment->Append();
    Shop::fill(*payment, {{"rgTiersID", customer}, {"rgTypeReg", "ESP"}, {"rgMontant", toValue(amount)}});
    payment->GetEcheancier();
    return payment;
}

Currency amountOf(const TReglement &payment)
{
    return payment.field("rgMontant").GetAsCurrency();
}

QString told()
{
    return scriptedPrompts().takeShown().join('|');
}

QString lineFrom(QProcess &process)
{
    while (!process.canReadLine() && process.waitForReadyRead(-1)) {
    }
    return QString::fromUtf8(process.readLine()).trimmed();
}

} // namespace

class PaymentsTest : public QObject {
    Q_OBJECT

public:
    /// Lists the due date, waits for the word, then pays it whole. Arguments: company, user, due date.
    static int child(const QStringList &arguments)
    {
        const ShopOpening opening;
        TestCompany::open(GetAppDatabase(), arguments[0], arguments[1]);
        {
            const auto payment = newPayment("ANA");
            std::cout << "ready" << std::endl;
            std::cin.get();
            const bool paid = payment->AllocateEcheance(arguments[2].toInt()) && payment->Post();
            std::cout << (paid ? "paid" : told().isEmpty() ? "left in the dark" : "told") << std::endl;
        }
        FreeAppDatabase();
        return 0;
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void cleanup() { settlementLinks() = {}; }

    void theBalanceFollowsThePayment()
    {
        const Shop shop;
        shop.customer("ANA", {{"clSoldeInit", 500}});
        shop.supplier("ANA", {{"foSoldeInit", 70}});
        const int paidOut = shop.payment("ANA", 30, {}, purchaseSide());
        const auto payment = Shop::open<TVyReglementClient>(shop.payment("ANA", 100));
        QCOMPARE(shop.owedBy("ANA"), 400);

        Shop::save(*payment, {{"rgMontant", 120}, {"rgTiersID", shop.customer("BEA")}});
        QCOMPARE(shop.owedBy("ANA"), 380);
        QVERIFY(payment->Delete());
        QCOMPARE(shop.owedBy("ANA"), 500);

        payment->SetKeyValue(paidOut);
        QVERIFY(!payment->Refresh() && !payment->Delete());
        QCOMPARE(shop.owedTo("ANA"), 40);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM AppLock"), "0");
    }

    void allocationsAreChecked_data()
    {
        QTest::addColumn<int>("due");
        QTest::addColumn<int>("paidBefore");
        QTest::addColumn<int>("payment");
        QTest::addColumn<int>("allocation");
        QTest::addColumn<int>("open");
        QTest::addColumn<QString>("refusal");
        // clang-format off
        QTest::newRow("a part")                << 150 <<  0 << 100 << 100 <<  50 << "";
        QTest::newRow("more than the payment") << 150 <<  0 << 100 << 120 << 150 << "disponible";
        QTest::newRow("more than is left")     << 150 << 60 << 100 << 100 <<  90 << "pendiente";
        QTest::newRow("what is left")          << 150 << 60 << 100 <<  90 <<   0 << "";
        QTest::newRow("the other sign")        << -40 <<  0 << 100 <<  40 << -40 << "signo";
        QTest::newRow("a credit note")         << -40 <<  0 << 100 << -40 <<   0 << "";
        QTest::newRow("beyond a credit note")  << -40 <<  0 << 100 << -41 << -40 << "pendiente";
        // clang-format on
    }
    void allocationsAreChecked()
    {
        QFETCH(int, due);
        QFETCH(int, paidBefore);
        QFETCH(int, payment);
        QFETCH(int, allocation);
        QFETCH(int, open);
        QFETCH(QString, refusal);
        const Shop shop;
        const int dueDate = shop.bill(shop.customer("ANA"), {due}).first();
        if (paidBefore != 0)
            shop.payment("ANA", paidBefore, {dueDate});

        const auto made = newPayment("ANA", payment);
        QCOMPARE(made->GetEcheancier().AllocateByID(dueDate, allocation), refusal.isEmpty());
        QVERIFY(told().contains(refusal));
        Shop::save(*made);
        QCOMPARE(shop.openOf(dueDate), open);
    }

    void deletingOneOfTwoEqualPaymentsLeavesTheOther()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100}).first();
        shop.payment("ANA", 50, {due});
        QVERIFY(Shop::open<TVyReglementClient>(shop.payment("ANA", 50, {due}))->Delete());
        QCOMPARE(shop.select("SELECT ehSoldeDu FROM Echeance WHERE ehSoldee=0"), "50");
    }

    void aMissingMeansOfPaymentIsNamed()
    {
        const Shop shop;
        shop.customer("ANA");
        const auto payment = newPayment("ANA");
        Shop::fill(*payment, {{"rgTypeReg", nullValue()}, {"rgMontant", 150}});
        QVERIFY(!payment->Post());
        QCOMPARE(payment->GetErrors().text(), "El campo «Medio de pago» es obligatorio.");
    }

    void anAmountFindsItsDueDateAndThenHoldsIt()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {70, 150});
        const auto payment = newPayment("ANA");
        Shop::fill(*payment, {{"rgTypeReg", nullValue()}, {"rgMontant", 150}});
        QCOMPARE(payment->field("fldTypeReg").GetAsString(), "Transferencia");
        QVERIFY(payment->AllocateEcheance(dues[1]));
        Shop::save(*payment, {{"rgMontant", 200}});
        QCOMPARE(shop.openOf(dues[1]), 0);

        for (int lower : {100, 180}) {
            Shop::fill(*payment, {{"rgMontant", lower}});
            QCOMPARE(amountOf(*payment), 200);
            QVERIFY(told().contains("Antes de reducir"));
        }
        Shop::save(*payment, {{"rgMontant", 250}});

        const auto withoutSchedule = Shop::open<TVyReglementClient>(payment->GetKeyValue());
        Shop::fill(*withoutSchedule, {{"rgMontant", 100}});
        QVERIFY(!withoutSchedule->Post());
        Shop::save(*withoutSchedule, {{"rgMontant", 150}});
    }

    void aSmallerPaymentWritesOffNoMore()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {"43.78"_eur}).first();
        const auto payment = newPayment("ANA");
        TEcheancier &schedule = payment->GetEcheancier();
        const auto open = [&] {
            const TEcheance *shown = schedule.FindEcheance(due);
            return shown->ehSoldeDu.toString() + (shown->ehSoldee ? " written off" : " owed");
        };
        QVERIFY(payment->ProposeEcheance(due, true));
        Shop::fill(*payment, {{"rgMontant", 40}});
        QVERIFY(schedule.SetSoldee(due));
        Shop::fill(*payment, {{"rgMontant", 4}});
        QVERIFY(told().contains("Antes de reducir"));
        QCOMPARE(amountOf(*payment), 40);
        Shop::fill(*payment, {{"rgMontant", 41}});
        QCOMPARE(open(), "2.78 written off");

        // As the refusal advises
        QVERIFY(schedule.ClearAllocationByID(due));
        QCOMPARE(open(), "43.78 owed");
        Shop::fill(*payment, {{"rgMontant", 4}});
        QVERIFY(schedule.AutoAllocate(due));
        Shop::save(*payment);
        QCOMPARE(shop.owedBy("ANA"), "39.78"_eur);
    }

    void moneyHandedBackReducesTheReceipt()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {100, -30});
        const auto receipt = Shop::open<TVyReglementClient>(shop.payment("ANA", 100, dues.first(1)));
        for (const int amount : {0, -30}) {
            const auto refund = newPayment("ANA");
            QVERIFY(refund->ProposeEcheance(dues[1], true));
            Shop::fill(*refund, {{"rgMontant", amount}});
            QVERIFY(!refund->Post());
            QVERIFY(refund->GetErrors().text().contains("Abra el original"));
        }
        QVERIFY(receipt->GetEcheancier().AutoAllocate(dues[1]));
        Shop::save(*receipt, {{"rgMontant", 70}});
        QCOMPARE(shop.owedBy("ANA"), 0);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Echeance WHERE ehSoldee=0"), "0");
    }

    void allocationsBuildTheAmount()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {-40, 100, -121, 60, 61});
        QCOMPARE(TReglement::GetStoredMontant(shop.payment("ANA", 0, dues.first(2))), 60);

        const auto netting = newPayment("ANA");
        for (int due : dues.last(3))
            QVERIFY(netting->GetEcheancier().AutoAllocate(due));
        QVERIFY(netting->IsCompensation());
        Shop::fill(*netting, {{"rgbqID", "B1"}});
        QVERIFY(!netting->Post());
        Shop::save(*netting, {{"rgbqID", nullValue()}});
        QCOMPARE(shop.owedBy("ANA"), 0);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Echeance WHERE ehSoldee=0"), "0");
    }

    void aStoredAmountIsZeroedOnlyWithConsent()
    {
        const Shop shop;
        for (const bool agrees : {false, true}) {
            const QString customer = shop.customer(agrees ? "ANA" : "BEA");
            const QList<int> dues = shop.bill(customer, {100, -100});
            const int key = shop.payment(customer, 100, dues.first(1));
            const auto payment = Shop::open<TVyReglementClient>(key);
            scriptedPrompts().answers = {agrees ? Answer::Yes : Answer::No};
            QVERIFY(payment->GetEcheancier().AllocateByID(dues[1], -100));
            QVERIFY(told().contains("100,00"));
            Shop::save(*payment);
            QCOMPARE(
                shop.select(QString("SELECT rgMontant,rgAffected FROM Reglement WHERE rgID=%1").arg(key)),
                agrees ? "0,0" : "100,0");
            QCOMPARE(shop.owedBy(customer), agrees ? 0 : -100);
        }
    }

    void aPaymentNeedsACustomer()
    {
        const Shop shop;
        for (const QString &code : {QString(), QString("NOBODY"), shop.prospect("PEPE")})
            QVERIFY(!newPayment(code, 10)->Post());
        QVERIFY(told().contains("cliente potencial"));
        QVERIFY(!newPayment(shop.customer("ANA"), 0)->Post());
    }

    void theRowsAllocateAndCancelTakesItBack()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {60, 60, 60});
        const auto payment = newPayment("ANA", 100);
        TTreeListEcheancier &rows = payment->GetEcheancier().GetTreeList();
        const TreeColumn *allocated = rows.GetColumns().egMontant;
        for (int click = 0; click < 3; ++click)
            rows.DblClickAllocate();
        QCOMPARE(rows.Item(1)->GetAsCurrency(allocated), 40);
        rows.Item(2)->SetText(allocated, "1");
        QCOMPARE(rows.Item(2)->GetAsCurrency(allocated), 0);
        Shop::save(*payment);

        rows.Item(0)->SetText(allocated, "");
        QCOMPARE(payment->GetEcheancier().GetResteReglement(), 60);
        QVERIFY(payment->Cancel());
        QCOMPARE(rows.Item(0)->GetAsCurrency(allocated), 60);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM AppLock"), "0");

        rows.Item(1)->SetText(allocated, "15,5");
        Shop::save(*payment);
        QCOMPARE(shop.openOf(dues[0]), 0);
        QCOMPARE(shop.openOf(dues[1]), "44.5"_eur);
        QVERIFY(payment->Append());
        QCOMPARE(rows.Count(), 0);
        QVERIFY(!payment->field("rgTiersID").GetReadOnly());
    }

    void aPaymentInTheAccountsIsProtected()
    {
        const Shop shop;
        const auto payment = Shop::open<TVyReglementClient>(shop.payment(shop.customer("ANA"), 100));
        Shop::save(*payment, {{"rgTrans", true}});
        const auto copy = create<TVyReglementClient>();
        payment->AssignTo(*copy);
        QVERIFY(!copy->field("rgTrans").GetAsBoolean());

        payment->setOption(ooSilent, false);
        QVERIFY(!payment->Delete());
        QVERIFY(told().contains("15/03/2010 de ANA, por 100,00"));
        Shop::fill(*payment, {{"rgMontant", 120}});
        QVERIFY(!payment->Post() && payment->Cancel());

        shop.setParameter("cpUnlockDocTransfCpta", true);
        Shop::save(*payment, {{"rgMontant", 120}});
        QVERIFY(!payment->field("rgTrans").GetAsBoolean());
    }

    void aReturnedDueDateLosesItsPaymentsAllOrNone()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100}).first();
        const int first = shop.payment("ANA", 60, {due});
        shop.payment("ANA", 40, {due});
        const auto state = [&] { return shop.select("SELECT ehEtat,ehSoldeDu FROM Echeance"); };

        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(TObjEcheanceVyClient::SwitchToT(due));
        scriptedPrompts().answers = {Answer::Yes, Answer::No}; // returned; its payments stay
        QVERIFY(TObjEcheanceVyClient::SwitchToR(due));
        QCOMPARE(state(), "R,0");
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes};
        QVERIFY(TObjEcheanceVyClient::SwitchToR(due) && TObjEcheanceVyClient::SwitchToT(due));

        const auto colleague = shop.colleague();
        QVERIFY(colleague->LockRecord("Reglement", {first}));
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes, Answer::Yes, Answer::Yes};
        QVERIFY(!TObjEcheanceVyClient::SwitchToR(due));
        QVERIFY(
            scriptedPrompts().shown.join('|').contains("15/03/2010  ANA  60,00 €\n15/03/2010  ANA  40,00 €"));
        QCOMPARE(state(), "T,0");
        QVERIFY(colleague->UnlockRecord("Reglement", {first}));
        QVERIFY(TObjEcheanceVyClient::SwitchToR(due));
        QCOMPARE(state(), "R,100");
        QCOMPARE(shop.owedBy("ANA"), 100);
    }

    void eachStatementFailsInTurn()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {60, 60});
        settlementLinks().refreshDocument = [&](const TradeSide &, int) {
            return shop.db().ExecSQL("UPDATE PceVenEnt SET veEditCntr=COALESCE(veEditCntr,0)+1");
        };
        const auto payment = newPayment("ANA", 100);
        const auto post = [&] { return payment->Post(); };
        QVERIFY(payment->AllocateEcheance(dues[0]));
        QCOMPARE(failEachStatement(shop.db(), post), "");
        QCOMPARE(shop.disagreements(), QStringList());

        Shop::fill(*payment, {{"rgMontant", 110}});
        QVERIFY(payment->GetEcheancier().ClearAllAllocations() && payment->AllocateEcheance(dues[1]));
        QCOMPARE(failEachStatement(shop.db(), post), "");
        QCOMPARE(shop.disagreements(), QStringList());
        QCOMPARE(shop.select("SELECT ehSoldeDu FROM Echeance ORDER BY ehID"), "60|0");

        QCOMPARE(failEachStatement(shop.db(), [&] { return payment->Delete(); }), "");
        QCOMPARE(shop.owedBy("ANA"), 120);
        QCOMPARE(shop.select("SELECT veEditCntr FROM PceVenEnt"), "3");
    }

    void aPaymentSurvivesTheRollbackAroundIt()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100}).first();
        const auto payment = newPayment("ANA", 70);
        for (int allocation : {70, 30}) {
            QVERIFY(payment->GetEcheancier().AllocateByID(due, allocation));
            {
                const Transaction undone(shop.db().GetConnection());
                QVERIFY(payment->Post());
            }
            Shop::save(*payment);
            QCOMPARE(shop.openOf(due), 100 - allocation);
            QCOMPARE(shop.owedBy("ANA"), 30);
        }
    }

    void aDueDatePaidMeanwhileIsNotPaidAgain()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100}).first();
        const auto late = newPayment("ANA"), unlocked = newPayment("ANA");
        unlocked->GetEcheancier().NoLock = true;
        QVERIFY(unlocked->AllocateEcheance(due));
        const int half = shop.payment("ANA", 50, {due});
        QVERIFY(!unlocked->Post());
        QVERIFY(unlocked->GetErrors().text().contains("Entretanto"));

        shop.payment("ANA", 50, {due});
        QVERIFY(!late->AllocateEcheance(due));
        QVERIFY(told().contains("Otro usuario"));
        QCOMPARE(shop.owedBy("ANA"), 0);

        // Whoever changes a payment has its documents to himself, too.
        const int document = shop.select("SELECT ehIDDoc FROM Echeance").toInt();
        const auto colleague = shop.colleague();
        QVERIFY(colleague->LockRecord("PceVenEnt", {document}));
        QVERIFY(!Shop::open<TVyReglementClient>(half)->Edit());
    }

    void twoProcessesPayOneDueDateAtOnce()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100}).first();
        QList<std::shared_ptr<QProcess>> clerks;
        for (const char *user : {"BEA", "EVA"}) {
            shop.addUser(user);
            clerks << startChild({shop.fileName(), user, QString::number(due)});
            QCOMPARE(lineFrom(*clerks.last()), "ready");
        }
        for (const auto &clerk : clerks) {
            clerk->write("\n");
            QVERIFY(clerk->waitForBytesWritten());
        }
        QStringList outcomes{lineFrom(*clerks[0]), lineFrom(*clerks[1])};
        outcomes.sort();
        QCOMPARE(outcomes, QStringList({"paid", "told"}));
        QCOMPARE(shop.select("SELECT egMontant FROM EchReg"), "100");
        for (const auto &clerk : clerks)
            QVERIFY(clerk->waitForFinished(-1));
    }
};

TARVOS_TEST(PaymentsTest)
#include "PaymentsTest.moc"
