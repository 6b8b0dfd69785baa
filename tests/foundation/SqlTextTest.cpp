#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"
#include "tests/platform/DatabaseFixture.h"
#include "tests/support/Test.h"

class SqlTextTest : public QObject {
    Q_OBJECT

private slots:
    void init() { SetSQLDialect(sdAccess); }

    void literals_data()
    {
        QTest::addColumn<QVariant>("value");
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("server");
        const auto row = [](const QVariant &value, const char *file, const char *server = nullptr) {
            QTest::addRow("%s %s", value.typeName() ? value.typeName() : "Empty", file)
                << value << file << (server ? server : file);
        };
        row("O'Neil", "'O''Neil'");
        row("", "NULL");
        row(nullValue(), "NULL");
        row(QDate(), "NULL");
        row({}, "");
        row(-12, "-12");
        row(5'000'000'000LL, "5000000000");
        row(0.0, "0.0");
        row(1234.5, "1234.5");
        row(0.1 + 0.2, "0.3");
        row(toValue("1234.50"_eur), "1234.5");
        row(true, "-1", "1");
        row(wallTime({2007, 3, 5}, {14, 7, 9}), "#2007-03-05 14:07:09#", "{ts '2007-03-05 14:07:09'}");
    }

    void literals()
    {
        QFETCH(QVariant, value);
        QTEST(SQLVarToStr(value), "file");
        SetSQLDialect(sdSQLServer);
        QTEST(SQLVarToStr(value), "server");
    }

    void statements()
    {
        QCOMPARE(GetSQLSelect("T"), "SELECT * FROM T");
        QCOMPARE(GetSQLSelect("T", "a=1", "b"), "SELECT * FROM T WHERE a=1 ORDER BY b");
        QCOMPARE(GetSQLDelete("T", "a=" + SQLDateToStr({2007, 2, 28})), "DELETE FROM T WHERE a=#2007-02-28#");
        {
            const KeepEmptyTexts keep;
            QCOMPARE(GetSQLInsert("T", {"a", "b"}, {1, ""}), "INSERT INTO T (a, b) VALUES (1, '')");
        }
        QCOMPARE(GetSQLUpdate("T", {"a", "b"}, {1, ""}, "c=2"), "UPDATE T SET a=1, b=NULL WHERE c=2");
        QCOMPARE(errorOf([] { GetSQLInsert("", {}, {}); }), "TableName is empty");
        QCOMPARE(errorOf([] {
                     GetSQLUpdate("T", {"a", "b"}, {1});
                 }),
                 "GetSQLInsert : FieldNames count differs from Values");
        QVERIFY(!errorOf([] { SQLFloatToStr(qInf()); }).isEmpty());
    }

    void serverShapes()
    {
        SetSQLDialect(sdSQLServer);
        QCOMPARE(SQLDateToStr({2007, 2, 28}), "{d '2007-02-28'}");
        QCOMPARE(SQLQuotedName("a]b"), "[a]]b]");
        QCOMPARE(SQLLikePattern("[5%", LikeMatch::Beginning),
                 R"('\[5\%%' COLLATE Modern_Spanish_CI_AI ESCAPE '\')");
        QCOMPARE(SQLAddDays("d", "-3"), "DATEADD(day, -3, d)");
        QCOMPARE(SQLDaysBetween("a", "b"), "DATEDIFF(day, a, b)");
    }

    void peopleSortAndSearchInSpanish()
    {
        ScratchDatabase scratch;
        scratch.db.execute("CREATE TABLE T (name VARCHAR(30))");
        scratch.db.execute(
            "INSERT INTO T VALUES ('Zapata'), ('Ñandú'), ('azcona'), ('Nuñez'), ('Álvarez'), ('Alba'), "
            "('García'), ('5%_\\'), ('5ab\\')");
        const auto names = [&](const QString &condition) {
            return rowsAsText(scratch.db,
                              "SELECT name FROM T WHERE " + condition + " ORDER BY " + SQLCollated("name"));
        };
        const auto like = [&](const QString &text, LikeMatch match) {
            return names("name LIKE " + SQLLikePattern(text, match));
        };
        QCOMPARE(names("name NOT LIKE '5%'"), "Alba|Álvarez|azcona|García|Nuñez|Ñandú|Zapata");
        QCOMPARE(names(SQLCollated("name") + " = 'GARCÍA'"), "García");
        QCOMPARE(names("name LIKE '%a_a%a'"), "Zapata");
        QCOMPARE(like("GARCÍA", LikeMatch::Whole), "García");
        QCOMPARE(like("al", LikeMatch::Beginning), "Alba|Álvarez");
        QCOMPARE(like("Ñ", LikeMatch::Anywhere), "Nuñez|Ñandú");
        QCOMPARE(like("%_\\", LikeMatch::End), "5%_\\");
        QCOMPARE(like("b\\", LikeMatch::End), "5ab\\");
    }

    void sumsAreExactAndDatesStayDates()
    {
        ScratchDatabase scratch;
        scratch.db.execute("CREATE TABLE T (amount CURRENCY, day DATETIME)");
        scratch.db.execute("INSERT INTO T VALUES (0.1, #2008-02-28 23:30:00#), (0.2, NULL), (-0.3, NULL)");
        const auto read = [&](const QStringList &expressions) {
            return rowsAsText(scratch.db, "SELECT " + SQLTop(1) + expressions.join(", ") + " FROM T");
        };
        QCOMPARE(read({"SUM(amount) = 0", SQLSum("amount") + " = 0", SQLRound("0.1 + 0.2") + " = 0.3"}),
                 "0,1,1");
        QCOMPARE(read({SQLAddDays("day", "2"), SQLDateOnly(SQLAddDays("day", "-28"))}),
                 "2008-03-01 23:30:00,2008-01-31 00:00:00");
        QCOMPARE(read({SQLDaysBetween("day", SQLDateToStr({2008, 3, 1})), SQLYear("day"), SQLMonth("day"),
                       SQLDay("day")}),
                 "2,2008,2,28");
    }

    void onlyOneReadingStatementPasses()
    {
        for (const char *sql : {"select 1", "SELECT 'x; DELETE', [set] FROM T -- drop\n;",
                                "WITH a AS (SELECT 1.5e-3) SELECT * FROM a"})
            QVERIFY2(IsSingleSelect(sql), sql);
        for (const char *sql :
             {"", "DELETE FROM T", "SELECT 1; SELECT 2", "SELECT 1 DROP TABLE T", "SELECT 1DELETE FROM T",
              "SELECT * INTO U FROM T", "WITH a AS (SELECT 1) UPDATE T SET b = 1",
              "SELECT 1 /* /* */ ' */ DROP TABLE T --'"})
            QVERIFY2(!IsSingleSelect(sql), sql);
    }
};

TARVOS_TEST(SqlTextTest)
#include "SqlTextTest.moc"
