#include "tests/business/SampleObjects.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

using namespace sample;

namespace {

/// Key and days of each line, in their stored order.
QString storedLines(const QString &code)
{
    return selected("SELECT meID, meNbrJ FROM ModeRegEch WHERE memrID='" + code + "' ORDER BY meJour");
}

std::unique_ptr<Terms> newTerms(const QString &code, const QList<int> &days)
{
    auto terms = appended<Terms>(code);
    for (const int lineDays : days)
        terms->add(lineDays);
    return terms;
}

} // namespace

class MasterDetailObjectTest : public QObject {
    Q_OBJECT

    std::optional<TestCompany> company;
    std::unique_ptr<Terms> terms;
    TAppDatabase &db() { return company->db(); }

private slots:
    void initTestCase() { registerRooms(); }
    void init()
    {
        company.emplace();
        db().execute("DELETE FROM ModeRegEch");
        db().execute("DELETE FROM Societe WHERE soField='acModeRegEch'");
        QVERIFY(newTerms("A", {30, 60, 90})->Post());
        terms = loaded<Terms>("A");
    }
    void cleanup()
    {
        terms.reset();
        company.reset();
    }

    void newLinesAreNumberedInOneStep()
    {
        QCOMPARE(storedLines("A"), "0 30, 1 60, 2 90");
        QCOMPARE(selected("SELECT soValue FROM Societe WHERE soField='acModeRegEch'"), "3");
        QCOMPARE(selected("SELECT mePercent FROM ModeRegEch WHERE meID=0"), "0");
    }

    void aFailedSaveTakesItsKeysBack()
    {
        const auto failing = newTerms("B", {1, 2, 3});
        {
            StatementProbe probe(db().GetConnection());
            probe.failOn("INSERT INTO ModeRegEch", 2);
            QVERIFY(!failing->Post());
        }
        QCOMPARE(selected("SELECT mrID FROM ModeReg WHERE mrID='B'"), "");
        QVERIFY(failing->GetErrors().HasErrors() && scriptedPrompts().shown.isEmpty());

        QVERIFY(newTerms("C", {7, 8})->Post());
        QVERIFY(failing->Post());
        QCOMPARE(storedLines("C"), "3 7, 4 8");
        QCOMPARE(storedLines("B"), "5 1, 6 2, 7 3");
    }

    void aRollbackAroundTheSaveBringsTheMarksBack()
    {
        terms->DeleteLine(terms->lines(), terms->lines().Item(2));
        terms->lines().Item(0)->SetValue(terms->days, 31);
        terms->add(120);
        terms->add(150);
        {
            const Transaction transaction(db().GetConnection());
            QVERIFY(terms->Post());
            terms->DeleteLine(terms->lines(), terms->lines().Item(3));
        }
        QVERIFY(newTerms("C", {7, 8})->Post());
        QVERIFY(terms->Post());
        QCOMPARE(storedLines("A"), "0 31, 1 60, 5 120");
        QCOMPARE(storedLines("C"), "3 7, 4 8");
    }

    void everyFailureLeavesTheCompanyAsItWas()
    {
        terms->DeleteLine(terms->lines(), terms->lines().Item(1));
        terms->InsertLine(terms->lines(), terms->lines().Item(0))->SetValue(terms->days, 15);
        QCOMPARE(failEachStatement(db(), [&] { return terms->Post(); }), "");
        QCOMPARE(storedLines("A"), "3 15, 0 30, 2 90");

        QCOMPARE(failEachStatement(db(), [&] { return terms->Delete(); }), "");
        QCOMPARE(storedLines("A"), "");
        QCOMPARE(terms->lines().Count(), 0);
    }

    void onlyChangedAndShiftedLinesAreWritten()
    {
        TTreeListCom &lines = terms->lines();
        terms->DeleteLine(lines, terms->add(1));
        terms->MoveLine(lines, lines.Item(2), lines.Item(1));
        const StatementProbe probe(db().GetConnection());
        QVERIFY(terms->Post());
        QCOMPARE(probe.countContaining("ModeRegEch"), 2);
        QCOMPARE(storedLines("A"), "0 30, 2 90, 1 60");
    }

    void gapsInStoredPositionsDoNotDisturbTheOrder()
    {
        db().execute("UPDATE ModeRegEch SET meJour=meJour*10");
        QVERIFY(terms->Refresh());
        terms->add(120);
        QVERIFY(terms->Post());
        QCOMPARE(storedLines("A"), "0 30, 1 60, 2 90, 3 120");
    }

    void anUnreadableDateOrAVanishedLineFailsTheSave()
    {
        terms->setOption(ooSilent, false);
        terms->lines().Item(1)->SetText(terms->date, "31/02/2024");
        QVERIFY(!terms->Post());
        QCOMPARE(scriptedPrompts().takeShown(), {"Línea 2: «31/02/2024» no es una fecha válida."});

        terms->lines().Item(1)->SetText(terms->date, "29/02/2024");
        db().execute("DELETE FROM ModeRegEch WHERE meID=1");
        QVERIFY(!terms->Post());
        QCOMPARE(selected("SELECT mrEditCntr FROM ModeReg WHERE mrID='A'"), "1");
    }

    void cancelledLinesAreGone()
    {
        terms->DeleteLine(terms->lines(), terms->lines().Item(0));
        terms->add(1);
        QVERIFY(terms->Cancel());
        terms->field("mrLibelle").SetAsString("Tres plazos");
        QVERIFY(terms->Post());
        QCOMPARE(storedLines("A"), "0 30, 1 60, 2 90");
    }

    void aHalfLoadedRecordKeepsNoLinesOfTheFormer()
    {
        QVERIFY(newTerms("B", {5})->Post());
        StatementProbe probe(db().GetConnection());
        probe.failOn("FROM ModeRegEch");
        terms->SetKeyValue("B");
        QVERIFY(!errorOf([&] { terms->Refresh(); }).isEmpty());
        QVERIFY(terms->lines().Count() == 0 && terms->lines().DeletedNodes().isEmpty());
    }

    void aNewRecordLeavesTheFormerLinesAlone()
    {
        QVERIFY(terms->Append());
        terms->SetKeyValue("B");
        terms->add(5);
        QVERIFY(terms->Post());

        const auto copy = appended<Terms>("C");
        loaded<Terms>("A")->AssignTo(*copy);
        QVERIFY(copy->Post());
        QCOMPARE(storedLines("A"), "0 30, 1 60, 2 90");
        QCOMPARE(storedLines("B"), "3 5");
        QCOMPARE(storedLines("C"), "4 30, 5 60, 6 90");
    }

    void batchModeRunsNothingAndSkipWriteNoLines()
    {
        terms->DeleteLine(terms->lines(), terms->lines().Item(2));
        terms->add(5);
        terms->setOption(ooSQLBatch);
        QVERIFY(terms->Write());
        QStringList shapes;
        for (const QString &statement : terms->GetSQLBatch())
            shapes << statement.left(6) + statement.back();
        QCOMPARE(shapes.join(' '), "UPDATE; DELETE; INSERT;");

        terms->setOption(ooSQLBatch, false);
        terms->Details().GetItem(0).SkipWrite = true;
        terms->SetModified(true);
        QVERIFY(terms->Post());
        QCOMPARE(storedLines("A"), "0 30, 1 60, 2 90");
    }

    void cellsPassTheEditGate()
    {
        TNodeCom *line = terms->lines().Item(0);
        line->SetText(terms->days, "30");
        line->SetText(terms->percent, "0");
        QVERIFY(terms->State() == osBrowse && !line->Modified() && line->isEmptyCell(terms->percent));
        QCOMPARE(line->GetValue(terms->percent), toValue(Currency()));
        QCOMPARE(terms->lines().look(*line, *terms->percent).text, "");

        terms->SetReadOnly(true);
        line->SetValue(terms->days, 31);
        QVERIFY(line->GetAsInteger(terms->days) == 30 && !terms->lines().acceptsTyping());
        terms->SetReadOnly(false);

        // The record is reloaded under the change, which is dropped with its row.
        db().execute("UPDATE ModeRegEch SET meNbrJ=45 WHERE meID=0");
        db().execute("UPDATE ModeReg SET mrEditCntr=9");
        line->SetValue(terms->days, 31);
        QCOMPARE(line->Index(), -1);
        QCOMPARE(terms->lines().Item(0)->GetAsInteger(terms->days), 45);
        QVERIFY(terms->lines().DeletedNodes().isEmpty());
    }
};

TARVOS_TEST(MasterDetailObjectTest)
#include "MasterDetailObjectTest.moc"
