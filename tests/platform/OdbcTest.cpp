#include "platform/database/SqlTokens.h"
#include "platform/values/Clock.h"
#include "tests/platform/DatabaseFixture.h"
#include "tests/platform/StatementProbe.h"
#include "tests/platform/TestServers.h"
#include "tests/support/Test.h"

#include <QTcpServer>

namespace {

/// The real driver, logged in to a stand-in that answers every statement with 7.
struct StandInServer {
    StandInServer()
    {
        db.open(
            connectionStringFor(ServerSource{.server = server.host().replace(':', ','), .userName = "sa"}));
    }

    PythonServer server{"tests/platform/servers/sql_server.py"};
    Connection db;
};

} // namespace

/// The server's connection, run against the ODBC driver for SQLite or a stand-in, for want of a server.
class OdbcTest : public QObject {
    Q_OBJECT

    std::optional<QTemporaryDir> folder_;
    Connection db_;

public:
    /// Gives up its log-in to the silent server on that port, and ends.
    static int child(const QStringList &arguments)
    {
        scriptedPrompts().cancelProgress = true;
        return failureOf([&] {
            Connection().open(connectionStringFor(ServerSource{.server = "127.0.0.1," + arguments[0]}));
        });
    }

private:
    void add(int id) { db_.execute("INSERT INTO Doc (id) VALUES (?)", {id}); }
    QString keys() { return rowsAsText(db_, "SELECT id FROM Doc ORDER BY id"); }

private slots:
    void init()
    {
        folder_.emplace();
        db_.open(
            connectionStringFor(ServerSource{.server = "here", .database = folder_->filePath("server.db")}) +
            "ODBC Driver=SQLite3;");
        db_.execute(
            "CREATE TABLE Doc (id int NOT NULL, name varchar(30) DEFAULT 'it''s', day datetime, total money, "
            "paid bit, rate float, memo text, picture blob, CONSTRAINT docPK PRIMARY KEY (id))");
    }

    void cleanup() { db_.close(); }

    void connectionStrings()
    {
        QCOMPARE(connectionStringFor(FileSource{.fileName = "/d/a.mdb", .exclusive = true}),
                 "Provider=Microsoft.Jet.OLEDB.4.0;Data Source=/d/a.mdb;Persist Security Info=False;User "
                 "ID=Admin;Mode=12;");

        const QString trusted =
            connectionStringFor(ServerSource{.server = "srv\\one", .network = "DBMSSOCN"});
        QCOMPARE(trusted, "Persist Security Info=False;Provider=SQLOLEDB.1;Data source=srv\\one;"
                          "Network Library=DBMSSOCN;Integrated Security=SSPI;");
        QCOMPARE(ConnectionSettings(trusted).odbcString(),
                 "DRIVER=FreeTDS;SERVER=srv\\one;Trusted_Connection=Yes;ClientCharset=UTF-8;");

        const QString hostile = connectionStringFor(ServerSource{.server = "srv",
                                                                 .database = "Ventas",
                                                                 .address = "10.0.0.2,1433",
                                                                 .password = "a\"};Initial Catalog=x"});
        QCOMPARE(
            hostile,
            "Persist Security Info=False;Provider=SQLOLEDB.1;Data source=srv;Initial Catalog=Ventas;"
            "Network Address=10.0.0.2,1433;Network Library=;User ID=;Password=\"a\"\"};Initial Catalog=x\";");
        QCOMPARE(ConnectionSettings(hostile).odbcString(),
                 "DRIVER=FreeTDS;SERVER=10.0.0.2,1433;DATABASE=Ventas;UID=;"
                 "PWD={a\"}};Initial Catalog=x};ClientCharset=UTF-8;");
    }

    void theDriverGetsAnAddressThatItCanUse()
    {
        const std::pair<const char *, const char *> addresses[] = {
            {"srv", "srv,1433"},
            {"srv,1500", "srv,1500"},
            {R"(srv\one)", R"(srv\one)"},
            {R"(\\srv\pipe\sql\query)", "srv,1433"},
            {R"(\\srv\one\pipe\sql\query)", R"(srv\one)"},
            {R"(\\srv\PIPE\MSSQL$one\sql\query)", R"(srv\one)"},
            {R"(\\.\pipe\sql\query)", "localhost,1433"},
        };
        for (const auto &[given, used] : addresses) {
            for (const ServerSource &source :
                 {ServerSource{.server = given}, {.server = "x", .address = given}})
                QCOMPARE(ConnectionSettings(connectionStringFor(source)).odbcString().section(';', 1, 1),
                         QString("SERVER=") + used);
        }
    }

    void aCharacterThatTheServerLacksFailsOnlyItsStatement()
    {
        StandInServer server;
        const auto lookUp = [&](const QString &town) {
            return server.db.value("SELECT 7 WHERE town=?", {town});
        };
        for (int round = 0; round < 2; ++round) {
            QCOMPARE(lookUp("Logroño €"), 7);
            QCOMPARE(failureOf([&] { lookUp("Łódź"); }), DatabaseError::Refused);
            QCOMPARE(server.db.value("SELECT 7"), 7);
        }

        // The half of a save that follows must not be written alone.
        Transaction save(server.db);
        QCOMPARE(failureOf([&] { lookUp("Łódź"); }), DatabaseError::Refused);
        QCOMPARE(failureOf([&] { lookUp("Soria"); }), DatabaseError::TransactionLost);
        save.rollback();
        QCOMPARE(lookUp("Soria"), 7);
    }

    void aLongReadFromAServerCanBeCancelled()
    {
        StandInServer server;
        server.db.setCancelCheck([] { return true; });
        QCOMPARE(failureOf([&] { server.db.query("SELECT many"); }), DatabaseError::Cancelled);
        server.db.setCancelCheck({});
        QCOMPARE(server.db.value("SELECT 7"), 7);
    }

    void aServerThatNeverAnswersIsGivenUp()
    {
        // It accepts, since the system does, and says nothing.
        QTcpServer silent;
        QVERIFY(silent.listen(QHostAddress::LocalHost));
        const QString port = QString::number(silent.serverPort());
        const auto logIn = [&] {
            Connection().open(
                connectionStringFor(ServerSource{.server = "127.0.0.1," + port, .userName = "sa"}));
        };
        scriptedPrompts().cancelProgress = true;
        QCOMPARE(failureOf(logIn), DatabaseError::Cancelled);
        scriptedPrompts().cancelProgress = false;
        QCOMPARE(failureOf(logIn), DatabaseError::TimedOut);

        // The driver still waits, here and in a program that ends.
        QCOMPARE(StandInServer().db.value("SELECT 7"), 7);
        const auto program = startChild({port});
        QVERIFY(program->waitForFinished(-1));
        QCOMPARE(program->exitCode(), int(DatabaseError::Cancelled));
    }

    void valuesComeBackWithTheirTypes()
    {
        const QVariantList full = {
            1,    "O'Neil ñ€", wallTime({2007, 3, 5}, {14, 7, 9}),   toValue("-1234.5678"_eur),
            true, 2.5,         QString("0123456789").repeated(2000), QByteArray("\0\1\2", 3)};
        QVariantList blank(full.size(), nullValue());
        blank[0] = 2;
        blank[1] = "";
        for (const QVariantList &row : {full, blank})
            QCOMPARE(db_.execute("INSERT INTO Doc VALUES (?, ?, ?, ?, ?, ?, ?, ?)", row), 1);

        const QList<QVariantList> rows = db_.rows("SELECT * FROM Doc WHERE id > ? ORDER BY id", {0});
        QCOMPARE(rows.size(), 2);
        for (int i = 0; i < full.size(); ++i) {
            QCOMPARE(rows[0][i], full[i]);
            QCOMPARE(rows[0][i].metaType(), full[i].metaType());
            QCOMPARE(rows[1][i], blank[i]);
        }
        QCOMPARE(db_.execute("UPDATE Doc SET rate = 1"), 2);
        QCOMPARE(db_.execute("DELETE FROM Doc WHERE id = 3"), 0);
    }

    void transactions()
    {
        {
            Transaction outer(db_);
            add(1);
            {
                const Transaction inner(db_);
                add(2);
            }
            QCOMPARE(failureOf([&] { add(1); }), DatabaseError::Duplicate);
            add(3);
            outer.commit();
        }
        {
            const Transaction dropped(db_);
            add(4);
            StatementProbe probe(db_);
            probe.failAt(1, DatabaseError::LinkLost);
            QCOMPARE(failureOf([&] { add(5); }), DatabaseError::LinkLost);
            QCOMPARE(failureOf([&] { add(5); }), DatabaseError::TransactionLost);
            QCOMPARE(failureOf([&] { db_.reopen(); }), DatabaseError::TransactionLost);
        }
        add(6);
        db_.reopen();
        QCOMPARE(keys(), "1|3|6");
    }

    void structure()
    {
        db_.execute("CREATE INDEX byName ON Doc (name, day)");
        db_.execute("CREATE VIEW Names AS SELECT name FROM Doc");
        const Schema schema = db_.schema();
        QCOMPARE(schema.views, QStringList{"Names"});
        QCOMPARE(schema.tables.size(), 1);
        const Schema::Table &table = schema.tables[0];
        QCOMPARE(table.columns.size(), 8);
        QVERIFY(!table.columns[0].nullable && table.columns[1].nullable);
        QCOMPARE(table.columns[1].typeName, "VARCHAR");
        QCOMPARE(table.columns[1].size, 30);
        QVERIFY(std::ranges::any_of(table.indexes, [](const Schema::Index &index) {
            return index.name == "byName" && !index.unique && index.columns.size() == 2;
        }));
    }

    void aServersDefaultsAreReadWithoutTheirWrapping()
    {
        const std::pair<const char *, const char *> defaults[] = {{"((0))", "0"},      {"((-1.5))", "-1.5"},
                                                                  {"('a''b')", "a'b"}, {"(N'(x)')", "(x)"},
                                                                  {"(NULL)", ""},      {"('')", ""}};
        for (const auto &[reported, meant] : defaults)
            QCOMPARE(plainDefault(reported), meant);
    }

    void failuresSayWhatTheDriverSaysButNoPassword()
    {
        QCOMPARE(failureOf([&] { db_.value("SELECT nmae FROM Doc"); }), DatabaseError::Other);
        QVERIFY(db_.lastError()->message().contains("nmae"));

        const ServerSource nowhere{.server = "127.0.0.1,1", .userName = "sa", .password = "s3cret"};
        QVERIFY(failureOf([&] { db_.open(connectionStringFor(nowhere)); }) != NoFailure);
        QVERIFY2(db_.lastError()->sqlState().startsWith("08"), db_.lastError()->what());
        QVERIFY(!db_.lastError()->message().contains("s3cret") && !db_.isOpen());
    }
};

TARVOS_TEST(OdbcTest)
#include "OdbcTest.moc"
