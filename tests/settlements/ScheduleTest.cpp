#include "platform/values/Clock.h"
#include "settlements/SettlementLinks.h"
#include "settlements/due_dates/PaymentTerms.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/third_parties/Balances.h"
#include "tests/platform/StatementProbe.h"
#include "tests/settlements/Shop.h"
#include "tests/support/Test.h"

namespace {

/// The first document that a shop bills.
constexpr int Document = 1;

template <class Schedule = TVyEcheancierClient>
std::unique_ptr<TEcheancier> documentSchedule(Currency amountToSpread)
{
    auto schedule = std::make_unique<Schedule>();
    schedule->SetBaseDate(today());
    schedule->Montant = amountToSpread;
    schedule->LoadDocument(Document);
    return schedule;
}

QString amountsOf(const TEcheancier &schedule)
{
    QStringList amounts;
    for (const TEcheance *due : schedule.Echeances())
        amounts << due->ehMontant.toString();
    return amounts.join(' ');
}

/// Half in cash, half on the 10th after 30 days.
QString halves()
{
    const auto terms = create<TVyModeReg>();
    terms->Append();
    TModeRegList &lines = terms->Lines();
    lines.Item(0)->SetValue(lines.mePercent, 50);
    RowNode *second = terms->AddLine();
    second->SetValue(lines.meModePmnt, "NL");
    second->SetValue(lines.meNbrJ, 30);
    second->SetValue(lines.meJour, 10);
    Shop::save(*terms, {{"mrID", "HALVES"}});
    return "HALVES";
}

} // namespace

class ScheduleTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void cleanup() { settlementLinks() = {}; }

    void termsGiveDueDatesThatFollowTheBaseDate()
    {
        const Shop shop;
        shop.bill(shop.customer("ANA"), {});
        const auto schedule = documentSchedule("100.01"_eur);
        schedule->SetModeReg(halves());
        schedule->JourFixe = 20;
        schedule->Recalculate();
        QCOMPARE(amountsOf(*schedule), "50 50.01");
        QCOMPARE(schedule->FindByIndex(1)->ehDate, QDate(2010, 4, 20));

        schedule->RecalcDates({2010, 4, 1});
        QCOMPARE(schedule->FindByIndex(0)->ehDate, QDate(2010, 4, 1));
        QCOMPARE(schedule->FindByIndex(1)->ehDate, QDate(2010, 5, 20));

        TTreeListEcheancier &rows = schedule->GetTreeList();
        rows.Item(1)->SetValue(rows.GetColumns().ehDate, QDate(2010, 12, 24));
        schedule->RecalcDates({2010, 4, 2});
        QCOMPARE(schedule->FindByIndex(1)->ehDate, QDate(2010, 12, 24));
        QVERIFY(scriptedPrompts().takeShown().join("").contains("a mano"));

        QCOMPARE(failEachStatement(shop.db(), [&] { return schedule->Save(); }), "");
        QCOMPARE(shop.owedBy("ANA"), "100.01"_eur);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM AppLock"), "0");
    }

    void creditNotesAndMissingTermsGetOneDueDate()
    {
        const Shop shop;
        shop.bill(shop.customer("ANA"), {10, 20});
        const auto schedule = documentSchedule(70);
        QVERIFY(schedule->GenerateFromModeReg("NONE", nullptr, 70));
        QCOMPARE(amountsOf(*schedule), "70");

        schedule->IsAvoir = true;
        schedule->Montant = -70;
        QVERIFY(schedule->GenerateFromModeReg(halves(), nullptr, 70));
        schedule->Acompte = 50;
        schedule->UpdateAcompte();
        QCOMPARE(amountsOf(*schedule), "-70 -50");
    }

    void aSupplierKeepsHisDeposit()
    {
        const Shop shop;
        shop.bill(shop.supplier("ACME"), {}, purchaseSide());
        const auto schedule = documentSchedule<TVyEcheancierFournisseur>(80);
        schedule->Acompte = 20;
        QVERIFY(schedule->GenerateFromModeReg(halves(), nullptr, 80));
        schedule->Montant = 100;
        schedule->Recalculate();
        QCOMPARE(amountsOf(*schedule), "50 50 20");
        schedule->Acompte = 0;
        schedule->UpdateAcompte();
        QVERIFY(schedule->Save());
        QCOMPARE(shop.owedTo("ACME"), 100);
    }

    void aNewTotalIsSpread_data()
    {
        QTest::addColumn<QList<Currency>>("before");
        QTest::addColumn<Currency>("total");
        QTest::addColumn<QString>("after");
        QTest::newRow("thirds") << QList<Currency>{100, 100, 100} << Currency(1000) << "333.33 333.33 333.34";
        QTest::newRow("no proportions") << QList<Currency>{0, 0, 0} << Currency(90) << "0 0 90";
        QTest::newRow("nothing left") << QList<Currency>{10, 20} << Currency(0) << "";
    }
    void aNewTotalIsSpread()
    {
        QFETCH(QList<Currency>, before);
        QFETCH(Currency, total);
        const Shop shop;
        shop.bill(shop.customer("ANA"), before);
        const auto schedule = documentSchedule(total);
        schedule->Recalculate();
        QTEST(amountsOf(*schedule), "after");
        QVERIFY(schedule->Save());
        QCOMPARE(shop.owedBy("ANA"), total);
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Echeance WHERE ehMontant=0"), "0");
    }

    void aLostAllocationCountsOnceHoweverOftenTheSaveIsTried()
    {
        const Shop shop;
        const int changed = shop.bill(shop.customer("ANA"), {30}).first();
        shop.payment("ANA", 100, {changed, shop.bill("ANA", {70}).first()});
        const auto schedule = documentSchedule(45);
        schedule->Recalculate();
        QVERIFY(scriptedPrompts().takeShown().join("").contains("15/03/2010, de 30,00"));

        {
            const Transaction undone(shop.db().GetConnection());
            QVERIFY(schedule->Save());
        }
        QCOMPARE(shop.openOf(changed), 0);
        QCOMPARE(failEachStatement(shop.db(), [&] { return schedule->Save(); }), "");
        QVERIFY(schedule->Lock() && schedule->Save());
        QCOMPARE(shop.select("SELECT rgAffected FROM Reglement"), "70");
        QCOMPARE(shop.openOf(changed), 45);
    }

    void aRemovalReachesTheRemittancesOnlyAtTheSave()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {10, 20});
        QList<int> removed;
        settlementLinks().removeFromRemittances = [&](int ehID) { return removed << ehID, true; };
        const auto schedule = documentSchedule(30);

        schedule->DeleteEcheanceAt(0);
        QVERIFY(schedule->Cancel());
        schedule->DeleteEcheanceAt(1);
        QVERIFY(removed.isEmpty());
        QVERIFY(schedule->Save());
        QCOMPARE(removed, QList{dues[1]});
        QCOMPARE(shop.select("SELECT ehMontant FROM Echeance"), "10");
    }

    void aCreditNoteThatPaysAnInvoiceCannotVanish()
    {
        const Shop shop;
        const int credit = shop.bill(shop.customer("ANA"), {-100}).first();
        shop.payment("ANA", 0, {credit, shop.bill("ANA", {100}).first()});
        const auto schedule = documentSchedule(0);
        QVERIFY(schedule->ClearEcheances());
        QVERIFY(!schedule->Save());
        QVERIFY(schedule->lastError().contains("compensa"));
    }

    void anotherThirdPartyMovesBothBalances()
    {
        const Shop shop;
        shop.bill(shop.customer("ANA"), {100});
        const auto schedule = documentSchedule(100);
        schedule->SetTiersID(shop.customer("BEA"));
        schedule->Recalculate();
        shop.db().execute("UPDATE PceVenEnt SET veTiersID='BEA'");
        QVERIFY(schedule->Save());
        QCOMPARE(shop.owedBy("ANA"), 0);
        QCOMPARE(shop.owedBy("BEA"), 100);

        // Without its lock, a due date may have been written off meanwhile.
        schedule->SetTiersID("ANA");
        schedule->Recalculate();
        shop.db().execute("UPDATE PceVenEnt SET veTiersID='ANA'");
        shop.db().execute("UPDATE Echeance SET ehSoldee=?", {true});
        recalcBalance(shop.db(), salesSide(), {});
        QVERIFY(!schedule->Save());
    }

    void writingOffRefreshesTheDocument()
    {
        const Shop shop;
        const int due = shop.bill(shop.customer("ANA"), {100}).first();
        shop.bill("ANA", {5});
        shop.bill(shop.supplier("ANA"), {7}, purchaseSide());
        shop.payment("ANA", 99, {due});
        QList<int> refreshed;
        settlementLinks().refreshDocument = [&](const TradeSide &, int key) {
            return refreshed << key, true;
        };

        TVyEcheancierClient schedule("ANA");
        schedule.SetLockLinked(true);
        QVERIFY(schedule.Refresh());
        QCOMPARE(amountsOf(schedule), "100 5");
        QVERIFY(schedule.SetSoldee(due) && schedule.Save());
        QCOMPARE(refreshed, QList{Document});
        QCOMPARE(shop.owedBy("ANA"), 5);
        TTreeListEcheancier &rows = schedule.GetTreeList();
        QVERIFY(rows.look(*rows.Item(0), *rows.GetColumns().ehDate).strikeOut);

        QVERIFY(schedule.ResetSoldee(due) && schedule.Save());
        QCOMPARE(shop.owedBy("ANA"), 6);
    }

    void anEditedCellFreesThePaymentsOfItsRow()
    {
        const Shop shop;
        const QList<int> dues = shop.bill(shop.customer("ANA"), {50, 50});
        shop.payment("ANA", 100, dues);
        const auto schedule = documentSchedule(100);
        TTreeListEcheancier &rows = schedule->GetTreeList();
        const EcheancierColumns &columns = rows.GetColumns();
        RowNode &row = *rows.Item(0);

        row.SetValue(columns.ehTypePaie, "Cheque");
        QCOMPARE(row.GetAsCurrency(columns.ehSoldeDu), 0);
        row.SetValue(columns.ehTypePaie, "CHQ");
        QCOMPARE(rows.look(row, *columns.ehTypePaie).text, "Cheque");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QVERIFY(schedule->Save());
        QCOMPARE(rows.Item(0), &row);
        QCOMPARE(shop.openOf(dues[0]), 50);
        QCOMPARE(shop.openOf(dues[1]), 0);
    }

    void amountsShowTheirThousands()
    {
        const Shop shop;
        shop.bill(shop.customer("ANA"), {"1512570.40"_eur, -1000});
        TVyEcheancierClient schedule("ANA");
        TTreeListEcheancier &rows = schedule.GetTreeList();
        QVERIFY(schedule.Refresh());
        QStringList shown;
        for (const RowNode *row : rows.nodes())
            shown << rows.look(*row, *rows.GetColumns().ehMontant).text;
        QCOMPARE(shown, QStringList({"1.512.570,40", "-1.000,00"}));
    }

    void showingRunsNoQueryARowAndUnlockedSavesNothing()
    {
        const Shop shop;
        shop.bill(shop.customer("ANA"), QList<Currency>(40, 10));
        TVyEcheancierClient schedule("ANA");
        TTreeListEcheancier &rows = schedule.GetTreeList();
        const StatementProbe probe(shop.db().GetConnection());
        QVERIFY(schedule.Refresh() && schedule.Save());
        QCOMPARE(rows.Item(39)->GetAsString(rows.GetColumns().fldNumDoc), "F1");
        QCOMPARE(probe.count(), 2);
    }
};

TARVOS_TEST(ScheduleTest)
#include "ScheduleTest.moc"
