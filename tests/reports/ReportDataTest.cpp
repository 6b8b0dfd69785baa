#include "tests/platform/StatementProbe.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

#include <QScopedValueRollback>

using enum Printed::BandKind;
using enum ViewCriterion::Test;
using Criteria = QList<ViewCriterion>;

namespace {

/// Invoices 1 to 4, of 1 to 4 January at 10:30; the even ones are paid.
struct FourInvoices : InvoiceReport {
    FourInvoices()
    {
        invoice("Zoe", {1, 2});
        invoice("O'Neil", {10});
        invoice("álvarez", {});
        invoice("zoe", {"0.1"_eur, "0.2"_eur});
        putField(detail, "inID");
    }

    ReportBand &detail = report.addBand(Detail, 5'000);
};

/// Twenty lines joined to themselves six times: more than a thousand million rows.
struct EndlessView : InvoiceReport {
    EndlessView()
    {
        invoice("Zoe", QList<Currency>(20, 1), QString(200, 'x'));
        for (int copy = 1; copy <= 6; ++copy) {
            ViewTable &table = lines->Tables.emplace_back(ViewTable{"Line"});
            table.Name = "Copy" + QString::number(copy);
            table.JoinTable = "Line";
            table.Fields = table.JoinFields = "liInvoice";
        }
        lines->Order.clear();
        report.addBand(Detail, 5'000);
    }
};

} // namespace

class ReportDataTest : public QObject {
    Q_OBJECT

private slots:
    void criteriaSelect_data()
    {
        QTest::addColumn<Criteria>("own");
        QTest::addColumn<Criteria>("ofScreen");
        QTest::addColumn<QString>("printed");
        const auto row = [](const char *name, const ViewCriterion &criterion, const QString &printed) {
            QTest::newRow(name) << Criteria() << Criteria{criterion} << printed;
        };
        row("apostrophe", {"Invoice", "inCustomer", Equal, "O'Neil"}, "2");
        row("text is never SQL", {"Invoice", "inCustomer", Equal, "' OR ''='"}, "");
        row("true", {"Invoice", "inPaid", Equal, true}, "2 4");
        row("not false, as a text", {"Invoice", "inPaid", NotEqual, "0"}, "2 4");
        row("the whole last day", {"Invoice", "inDate", LessOrEqual, "02/01/2026"}, "1 2");
        row("between", {"Invoice", "inDate", Between, QDate(2026, 1, 2), QDate(2026, 1, 3)}, "2 3");
        row("list", {"Invoice", "inID", NotInList, "1, 4"}, "2 3");
        row("list of one number", {"Invoice", "inID", InList, 2}, "2");
        row("list with a comma in a text",
            {"Invoice", "inCustomer", InList, QVariantList{"O'Neil", "Zoe, 1"}}, "2");
        QVariantList thousands;
        for (int id = 3; id < 50'000; ++id)
            thousands << id;
        row("long list", {"Invoice", "inID", InList, thousands}, "3 4");
        row("pattern", {"Invoice", "inCustomer", Like, "Á%"}, "3");
        row("not blank", {"Invoice", "inCustomer", NotBlank}, "1 2 3 4");
        row("a table that the view lacks", {"Other", "x", Equal, 1}, "1 2 3 4");
        QTest::newRow("(A or B) and C")
            << Criteria{{"", "inID", Equal, 1}, {.Operator = Or}, {"", "inID", Equal, 2}}
            << Criteria{{"invoice", "inID", Greater, 1}} << "2";
    }
    void criteriaSelect()
    {
        QFETCH(Criteria, own);
        QFETCH(Criteria, ofScreen);
        FourInvoices f;
        f.invoices->Criteria = own;
        f.invoices->restrict(ofScreen[0]);
        QTEST(f.print().texts(), "printed");
    }

    void unreadableCriteriaAreRefused()
    {
        FourInvoices f;
        f.invoices->Restrictions = {{"", "inDate", Less, "31/02/2026"}};
        QVERIFY(f.failure().contains("31/02/2026"));
        // Otherwise a model could lift the restriction to one customer.
        f.invoices->Restrictions.clear();
        f.invoices->Criteria = {{"", "inID", Equal, 1},
                                {.Operator = End},
                                {.Operator = Or},
                                {.Operator = Begin},
                                {"", "inID", Equal, 2}};
        QVERIFY(f.failure().contains("paréntesis"));
    }

    void anOwnFieldOfAnotherCompanyIsBlank()
    {
        FourInvoices f;
        f.dictionary->SetUserColumnPrefix("XX");
        f.invoices->Fields << ViewField{"XXCOLOUR"}
                           << ViewField{.Name = "Weight", .Expression = "COALESCE(XXWEIGHT, 7) + inID"};
        f.invoices->Order = {{"XXCOLOUR"}, {.FieldName = "inID", .Descending = true}};
        f.invoices->Grouped = true;
        putField(f.detail, "XXCOLOUR");
        putField(f.detail, "Weight").DisplayFormat = "0";
        QCOMPARE(f.print().texts(), "4  11 3  10 2  9 1  8");

        // What it selects nobody could tell.
        f.invoices->Criteria = {{"", "Weight", Less, 10}};
        QVERIFY(f.failure().contains("XXWEIGHT"));
        f.invoices->Criteria = {{"Invoice", "XXCOLOUR", Blank}};
        QVERIFY(f.failure().contains("XXCOLOUR"));
        f.invoices->Criteria.clear();
        f.invoices->Fields << ViewField{"inColour"};
        QVERIFY(f.failure().contains("inColour"));
    }

    void ordersAsPeopleDo()
    {
        FourInvoices f;
        f.invoices->sortBy("Invoice", {"inCustomer", "inID"}, true);
        QCOMPARE(f.print().texts(), "4 1 2 3");
    }

    void joinsCalculatesAndGroups()
    {
        FourInvoices f;
        delete f.lines;
        f.invoices->Tables.append({.TableName = "Line", .Fields = "liInvoice", .JoinFields = "inID"});
        f.invoices->Fields = {
            {"inCustomer"},
            {.Name = "inID", .Expression = "SUM(CASE WHEN inState = 't' THEN Line.liAmount * 2 END) --1"},
            {.Name = "Seven", .Expression = "7"}};
        f.invoices->Order = {{"inID"}};
        QCOMPARE(f.print().texts(), "1,00 7,60 21,00");
        f.invoices->Tables[1].Required = true;
        QCOMPARE(f.print().texts(), "7,60 21,00");
        f.invoices->Criteria = {{"", "inID", Less, 10}};
        f.invoices->restrict({"Line", "liAmount", Less, 2});
        QCOMPARE(f.print().texts(), "3,60");
    }

    void aModelOnlyReadsAndSeesNoSecret_data()
    {
        QTest::addColumn<QString>("expression");
        QTest::addColumn<QString>("named");
        QTest::newRow("secret") << "UPPER(inPassword)"
                                << "inPassword";
        QTest::newRow("quoted secret") << "\"inPassword\""
                                       << "\"";
        QTest::newRow("secret in brackets") << "[inPassword]"
                                            << "[";
        QTest::newRow("sub-query") << "(SELECT inPassword FROM Invoice)"
                                   << "SELECT";
        QTest::newRow("second statement") << "1; DELETE FROM Line"
                                          << ";";
        QTest::newRow("leaving its parentheses") << "1) FROM Invoice ("
                                                 << ")";
        QTest::newRow("open text") << "'x"
                                   << "'";
        QTest::newRow("function of the engine") << "load_extension('x')"
                                                << "load_extension";
        QTest::newRow("today by a column") << "TODAY(inID)"
                                           << "TODAY";
        QTest::newRow("deep") << QString(100'000, '(') << "(";
    }
    void aModelOnlyReadsAndSeesNoSecret()
    {
        QFETCH(QString, expression);
        QFETCH(QString, named);
        FourInvoices f;
        f.invoices->Fields.append({.Name = "Trap", .Expression = expression});
        const StatementProbe probe(f.database.db);
        const QString failure = f.failure();
        QVERIFY2(failure.contains("Invoices: ") && failure.contains("«" + named + "»"), qPrintable(failure));
        QCOMPARE(probe.count(), 0);
    }

    void aSecretCannotBeGuessedThroughCriteriaOrOrder()
    {
        FourInvoices f;
        f.invoices->Criteria = {{"", "inPassword", Like, "s%"}};
        QVERIFY(f.failure().contains("confidencial"));
        f.invoices->Criteria.clear();
        f.invoices->Order = {{"inPassword"}};
        QVERIFY(f.failure().contains("confidencial"));
        f.invoices->Order.clear();
        f.invoices->Tables.append(ViewTable{.TableName = "Line", .Condition = "inPassword LIKE 's%'"});
        QVERIFY(f.failure().contains("confidencial"));
    }

    void anEndlessViewIsStopped_data()
    {
        QTest::addColumn<bool>("sorted");
        QTest::newRow("its rows fill the memory") << false;
        QTest::newRow("sorting them fills the disk") << true;
    }
    void anEndlessViewIsStopped()
    {
        QFETCH(const bool, sorted);
        EndlessView f;
        if (sorted)
            f.lines->Order = {{"liText", "Copy6"}};
        f.environment.roomForRows = 50'000'000;
        const QString failure = f.failure();
        QVERIFY2(failure.contains("Lines: ") && failure.contains("demasiados"), qPrintable(failure));

        f.environment.roomForRows = 1'000'000'000;
        const QScopedValueRollback cancel(scriptedPrompts().cancelProgress, true);
        QVERIFY_THROWS_EXCEPTION(EAbort, f.print());
        f.lines->Tables.resize(1);
        f.lines->Order.clear();
        QCOMPARE(f.failure(), "");
    }

    void detailsAreReadOnceAndNobodyIsHeldUp()
    {
        FourInvoices f;
        f.invoices->restrict({"Invoice", "inID", NotEqual, 2});
        f.lines->restrict({"Line", "liAmount", Greater, "0,15"});
        BandedReport &lines = put<TEpSubReport>(f.detail, "", {50, 0, 40, 5}).Report();
        lines.DataPipeline = "Lines";
        putField(lines.addBand(Detail, 5'000), "liAmount");
        f.report.PaperHeight = 30'000;

        Connection colleague;
        colleague.open(f.database.connectionString());
        colleague.setBusyWait({});
        f.report.OnProgress = [&](int) { colleague.execute("DELETE FROM Line"); };
        const StatementProbe probe(f.database.db);
        QCOMPARE(f.print().texts(), "1 1,00 2,00|3 4 0,20");
        QCOMPARE(probe.count(), 2);
    }
};

TARVOS_TEST(ReportDataTest)
#include "ReportDataTest.moc"
