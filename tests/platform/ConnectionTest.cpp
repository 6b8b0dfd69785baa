#include "platform/database/ConnectionString.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "tests/platform/DatabaseFixture.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

using namespace std::chrono_literals;

class ConnectionTest : public QObject {
    Q_OBJECT

    std::optional<ScratchDatabase> scratch_;

    Connection &db() { return scratch_->db; }
    QString read(const QString &sql) { return rowsAsText(db(), sql); }
    QString keys() { return read("SELECT id FROM Doc ORDER BY id"); }
    void add(int id) { db().execute("INSERT INTO Doc (id) VALUES (?)", {id}); }

private slots:
    void init()
    {
        scratch_.emplace();
        db().execute(
            "CREATE TABLE Doc (id INTEGER, name VARCHAR(30), day DATETIME, total CURRENCY, paid BIT, "
            "rate DOUBLE, memo LONGTEXT)");
        db().execute("ALTER TABLE Doc ADD CONSTRAINT docPK PRIMARY KEY (id)");
    }

    void cleanup() { scratch_.reset(); }

    void valuesComeBackWithTheirTypes()
    {
        const QVariantList row = {
            1,    "O'Neil ñ€😀", wallTime({2007, 3, 5}, {14, 7, 9}), toValue("-99999999999.9999"_eur),
            true, 3.0,          QString::fromLatin1("a\0b", 3)};
        db().execute("INSERT INTO Doc VALUES (?, ?, ?, ?, ?, ?, ?)", row);
        db().execute("INSERT INTO Doc VALUES (2, '', ?, NULL, NULL, ?, NULL)", {QDate(), QVariant()});

        for (Rows (Connection::*start)(const QString &, const QVariantList &) :
             {&Connection::query, &Connection::snapshot}) {
            Rows rows = (db().*start)("SELECT * FROM Doc ORDER BY id", {});
            QCOMPARE(rows.indexOf(u"TOTAL"), 3);
            QVERIFY(rows.next());
            QCOMPARE(rows.values(), row);
            for (int i = 0; i < row.size(); ++i)
                QCOMPARE(rows.value(i).metaType(), row[i].metaType());
            QVERIFY(rows.next());
            QCOMPARE(rows.values(),
                     (QVariantList{2, "", nullValue(), nullValue(), false, nullValue(), nullValue()}));
            QVERIFY(!rows.next() && !rows.next());
        }
        QCOMPARE(read("SELECT day || '', paid + 0 FROM Doc WHERE id = 1"), "2007-03-05 14:07:09,-1");
        QCOMPARE(db().value("SELECT MAX(day) FROM Doc"), row[2]);
        QVERIFY(isNull(db().value("SELECT id FROM Doc WHERE id = 3")));
    }

    void dialect_data()
    {
        QTest::addColumn<QString>("sql");
        QTest::addColumn<QString>("rows");
        const auto row = [](const char *sql, const char *rows) { QTest::newRow(sql) << sql << rows; };
        row("SELECT id FROM Doc WHERE day = #2007-02-28#", "2");
        row("SELECT id FROM Doc WHERE day BETWEEN #2007-02-01# AND #2007-02-28# ORDER BY 1 DESC", "2|1");
        row("SELECT #2007-03-05# FROM Doc WHERE day > #2007-02-28 23:59:59#", "2007-03-05 00:00:00");
        row("SELECT TOP 2 id FROM Doc ORDER BY id DESC;", "3|2");
        row("select distinct top 1 paid from Doc order by paid -- TOP 2 it's", "True");
        row("SELECT name FROM Doc WHERE name = 'x top 5 #2007-01-01# ?;'", "x TOP 5 #2007-01-01# ?;");
        row("SELECT id FROM Doc WHERE id IN (SELECT TOP 2 id FROM Doc ORDER BY id) AND id > 1", "2");
        row("SELECT TOP 1 id FROM Doc WHERE id > 2 UNION ALL SELECT TOP 2 id FROM Doc WHERE id < 3", "3|1|2");
        row("SELECT id FROM Doc WHERE total = -0.1 OR total = 5 -2", "2|3");
        row("SELECT total / 2 FROM Doc WHERE name IS NOT NULL AND id = 3", "1.5");
        row("SELECT COUNT(*) FROM Doc WHERE id > 0 GROUP BY paid ORDER BY 1", "1|2");
    }

    void dialect()
    {
        QFETCH(QString, sql);
        QFETCH(QString, rows);
        const QString insert = "INSERT INTO Doc (id, name, day, total, paid) VALUES ";
        db().execute(insert + "(1, NULL, #2007-02-01 10:00:00#, 12.5, -1)");
        db().execute(insert + "(2, 'x TOP 5 #2007-01-01# ?;', #2007-02-28#, -0.1, 0)");
        db().execute(insert + "(3, 'it''s', ?, 3, 0)", {QDate(2007, 3, 1)});
        QCOMPARE(read(sql), rows);
    }

    void refusals_data()
    {
        QTest::addColumn<QString>("sql");
        QTest::addColumn<int>("kind");
        const auto row = [](const QString &sql, int kind) { QTest::newRow(qPrintable(sql)) << sql << kind; };
        row("INSERT INTO Doc (id) VALUES (1)", DatabaseError::Duplicate);
        row("INSERT INTO Doc (id) VALUES (NULL)", DatabaseError::Refused);
        row("UPDATE Doc SET name = '" + QString(31, 'x') + "'", DatabaseError::Refused);
        row("UPDATE Doc SET total = 100000000000", DatabaseError::Refused);
        row("UPDATE Doc SET day = '2007-02-28'", DatabaseError::Refused);
        row("UPDATE Doc SET day = #2007-02-30#", DatabaseError::Refused);
        row("UPDATE Doc SET name = \"nmae\"", DatabaseError::Other);
        row("UPDATE Doc SET name = ?", DatabaseError::Other);
        row("SELECT fts3_tokenizer('simple', x'4141414141414141')", DatabaseError::Other);
        row("UPDATE Doc SET name = 'a'; DELETE FROM Doc", DatabaseError::Other);
        row("ALTER TABLE Doc ALTER COLUMN name VARCHAR(30) NOT NULL", DatabaseError::Refused);
    }

    void refusals()
    {
        QFETCH(QString, sql);
        QFETCH(int, kind);
        Transaction transaction(db());
        add(1);
        QCOMPARE(failureOf([&] { db().execute(sql); }), kind);
        QCOMPARE(db().lastError()->kind(), kind);
        QVERIFY(!db().lastError()->message().contains("constraint failed"));

        add(2);
        transaction.commit();
        QVERIFY(!db().lastError());
        QCOMPARE(read("SELECT id, name, day, total FROM Doc"), "1,-,-,-|2,-,-,-");
        QCOMPARE(db().schema().tables.size(), 1);
    }

    void statementsCountTheirRowsAndQueriesOnlyRead()
    {
        add(1);
        add(2);
        QCOMPARE(db().execute("UPDATE Doc SET name = ? WHERE id > 0", {QString(30, u'ñ')}), 2);
        QCOMPARE(db().execute("CREATE VIEW Paid AS SELECT TOP 1 id FROM Doc WHERE paid <> 0"), 0);
        QCOMPARE(db().execute("DELETE FROM Doc WHERE id = 7"), 0);
        QCOMPARE(failureOf([&] { db().query("DELETE FROM Doc RETURNING id"); }), DatabaseError::Other);

        int pairs = 0;
        for (Rows outer = db().query("SELECT id FROM Doc"); outer.next();)
            pairs += int(db().rows("SELECT id FROM Doc").size());
        QCOMPARE(pairs, 4);
    }

    void aStatementRunsAgainWithItsOwnConstants()
    {
        add(1);
        add(2);
        for (const char *name : {"a", "b"}) {
            db().execute("UPDATE Doc SET total = 5, name = ? WHERE id = 1", {name});
            db().execute("UPDATE Doc SET total = 7, name = ? WHERE id = 2", {name});
        }
        QCOMPARE(read("SELECT id, total, name FROM Doc"), "1,5,b|2,7,b");
    }

    void aChangedColumnKeepsRowsIndexesAndViews()
    {
        db().execute("INSERT INTO Doc (id, name, total) VALUES (1, 'Ana', 2.5)");
        db().execute("CREATE INDEX byName ON Doc (name, day DESC)");
        db().execute("ALTER TABLE Doc ADD CONSTRAINT oneTotal UNIQUE (total)");
        db().execute("CREATE VIEW Names AS SELECT name FROM Doc");
        QCOMPARE(db().query("SELECT * FROM Doc").columnCount(), 7);

        db().execute("ALTER TABLE Doc ALTER COLUMN name VARCHAR(40) DEFAULT 'it''s, (a)' NOT NULL");
        db().execute("ALTER TABLE Doc DROP COLUMN memo");
        db().execute("INSERT INTO Doc (id, name) VALUES (2, ?)", {QString(40, 'x')});
        QCOMPARE(db().query("SELECT * FROM Doc").columnCount(), 6);
        QCOMPARE(read("SELECT id, total FROM Doc WHERE name = 'ANA'"), "1,2.5");
        QCOMPARE(read("SELECT COUNT(*) FROM Names"), "2");

        const Schema::Table table = db().schema().tables.value(0);
        const Schema::Column name = table.columns.value(1);
        QCOMPARE(std::tuple(name.typeName, name.size, name.nullable, name.defaultValue),
                 std::tuple(QString("VARCHAR"), 40, false, QString("it's, (a)")));
        QCOMPARE(table.indexes.size(), 3);
        QVERIFY(table.indexes[0].name == "docPK" && table.indexes[0].primary);
        QVERIFY(table.indexes[1].name == "byName" && table.indexes[1].columns[1].descending);
        QVERIFY(table.indexes[2].name == "oneTotal" && table.indexes[2].unique);

        db().execute("DROP INDEX BYNAME ON doc");
        db().execute("ALTER TABLE Doc DROP CONSTRAINT oneTotal");
        db().execute("ALTER TABLE Doc DROP CONSTRAINT docPK");
        QVERIFY(db().schema().tables[0].indexes.isEmpty());
        add(1);
        QCOMPARE(keys(), "1|1|2");
    }

    void levelsKeepOrUndoTheirOwnWork()
    {
        QStringList events;
        const auto work = [&](int id) {
            add(id);
            db().afterCommit(
                [&, id] { events << QString("saved %1 at depth %2").arg(id).arg(db().depth()); });
            db().onRollback([&, id] { events << QString("undone %1 leaving %2").arg(id).arg(keys()); });
        };
        {
            Transaction outer(db());
            work(1);
            {
                const Transaction abandoned(db());
                work(2);
            }
            Transaction inner(db());
            work(3);
            inner.commit();
            showInformation("later");
            QCOMPARE(std::exchange(events, {}), QStringList{"undone 2 leaving 1"});
            QVERIFY(scriptedPrompts().shown.isEmpty());
            outer.commit();
        }
        QCOMPARE(std::exchange(events, {}), (QStringList{"saved 1 at depth 0", "saved 3 at depth 0"}));
        QTRY_COMPARE(scriptedPrompts().shown, QStringList{"later"});

        StatementProbe probe(db());
        probe.failOn("COMMIT");
        Transaction outer(db());
        work(4);
        Transaction inner(db());
        work(5);
        inner.commit();
        QCOMPARE(failureOf([&] { outer.commit(); }), DatabaseError::Other);
        QCOMPARE(events, (QStringList{"undone 5 leaving 1|3", "undone 4 leaving 1|3"}));
        QVERIFY(db().lastError() && !db().inTransaction());
    }

    void aWriterIsWaitedForThenReportedBusy()
    {
        Connection other;
        other.open(scratch_->connectionString());
        other.setBusyWait(20ms);
        add(1);
        add(2);

        Rows leisurely = other.snapshot("SELECT id FROM Doc");
        QVERIFY(leisurely.next());
        Transaction transaction(db());
        add(3);
        QCOMPARE(failureOf([&] { other.begin(); }), DatabaseError::Busy);
        QCOMPARE(rowsAsText(other, "SELECT COUNT(*) FROM Doc"), "2");
        transaction.commit();
        QVERIFY(leisurely.next() && !leisurely.next());

        Rows forgotten = other.query("SELECT id FROM Doc");
        other.close();
        add(4);
        QCOMPARE(failureOf([&] { forgotten.next(); }), DatabaseError::Closed);
    }

    void onlyReadsAreCancelled()
    {
        const QString many =
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 20000) ";
        db().setCancelCheck([] { return true; });
        Transaction transaction(db());
        QCOMPARE(db().execute(many + "INSERT INTO Doc (id) SELECT i FROM n"), 20000);
        QCOMPARE(failureOf([&] { db().value(many + "SELECT SUM(i) FROM n"); }), DatabaseError::Cancelled);
        transaction.commit();

        // Too few rows for the library to ask by itself, and so it is the sort that is cancelled.
        const QString sorted =
            "SELECT id FROM Doc WHERE id <= 1000 ORDER BY CAST(id * 7919 % 1000 AS TEXT) COLLATE SPANISH";
        QCOMPARE(failureOf([&] { db().value(sorted); }), DatabaseError::Cancelled);
        db().setCancelCheck({});
        QCOMPARE(db().value(sorted), 1000);
    }

    void exclusiveUseNeedsEverybodyOut()
    {
        Connection other;
        other.open(scratch_->connectionString());
        QCOMPARE(failureOf([&] { db().setExclusive(true); }), DatabaseError::InUse);
        QCOMPARE(db().lastError()->sqlState(), "3045");
        other.close();

        db().setExclusive(true);
        QCOMPARE(failureOf([&] { other.reopen(); }), DatabaseError::InUse);
        QCOMPARE(failureOf([&] { other.value("SELECT 1"); }), DatabaseError::LinkLost);
        db().setExclusive(false);
        QCOMPARE(failureOf([&] {
                     other.open(
                         connectionStringFor(FileSource{.fileName = scratch_->file, .exclusive = true}));
                 }),
                 DatabaseError::InUse);
        other.open(scratch_->connectionString());
    }

    void aForeignOrMissingFileIsNamedForWhatItIs()
    {
        QFile old(scratch_->folder.filePath("a;b \"c\".mdb"));
        const auto open = [&] { db().open(connectionStringFor(FileSource{old.fileName()})); };
        QCOMPARE(failureOf(open), DatabaseError::Missing);
        QVERIFY(!old.exists());

        QVERIFY(old.open(QIODevice::WriteOnly));
        old.write(QByteArray("\0\1\0\0Standard Jet DB", 19) + QByteArray(4096, '\0'));
        old.close();
        QCOMPARE(failureOf(open), DatabaseError::NotOurs);
        QVERIFY(db().lastError()->message().contains("Access"));
        QCOMPARE(failureOf([&] { add(1); }), DatabaseError::Closed);
    }

    void aSavepointMayChangeMoreThanFitsInMemory()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("large.mdb");
        writeFile(file, {});
        Connection large;
        large.open(connectionStringFor(FileSource{file}));
        Transaction outer(large);
        large.execute("CREATE TABLE Sheet (n INT, body TEXT)");
        large.execute(
            "INSERT INTO Sheet WITH RECURSIVE c(n) AS (SELECT 1 UNION ALL SELECT n+1 FROM c WHERE n<3000)"
            " SELECT n, hex(zeroblob(1500)) FROM c");
        Transaction inner(large);
        QCOMPARE(errorOf([&] { large.execute("UPDATE Sheet SET n=-n"); }), "");
    }
};

TARVOS_TEST(ConnectionTest)
#include "ConnectionTest.moc"
