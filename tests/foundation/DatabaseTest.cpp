#include "foundation/Registration.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/DatabaseFile.h"
#include "platform/files/Files.h"
#include "tests/foundation/SmallDictionary.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QDir>
#include <QProcess>
#include <QScopeGuard>

#include <sqlite3.h>
#include <sys/stat.h>

namespace {

/// A product whose upgrade adds a customer.
class Product : public TAppDatabaseADO {
public:
    std::function<void()> whileAsking;

protected:
    bool confirmUpgrade(const Upgrade &) override
    {
        if (whileAsking)
            whileAsking();
        return true;
    }

    void upgradeData(const Upgrade &upgrade) override
    {
        if (upgrade.kind == ukOpening)
            InsertRecord("Client", {"clID", "clNom"}, {"NEW", upgrade.fromVersion}, true);
    }
};

QString text(int id)
{
    return LoadText(TextId(id));
}

int customers(TAppDatabase &database)
{
    return database.SelectInteger("SELECT COUNT(*) FROM Client");
}

/// Leaves the company closed, as another version of the program would have written it.
void rewriteAs(TAppDatabase &database, const QString &version, int level)
{
    database.execute("UPDATE AppInfo SET aiVersion=?, aiLevel=?", {version, level});
    database.execute("ALTER TABLE Client DROP COLUMN clNom");
    database.Close();
}

/// Works on a database as another program would. One that `crashes` leaves its last work in a side file.
void runElsewhere(const QString &file, const char *statements, bool crashes = false)
{
    sqlite3 *handle = nullptr;
    sqlite3_open(QFile::encodeName(file), &handle);
    sqlite3_db_config(handle, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(crashes), nullptr);
    CHECK_INVARIANT(sqlite3_exec(handle, statements, nullptr, nullptr, nullptr) == SQLITE_OK);
    sqlite3_close(handle);
}

void shellIn(const QString &folder, const QString &command)
{
    QProcess shell;
    shell.setWorkingDirectory(folder);
    shell.start("sh", {"-ec", command});
    CHECK_INVARIANT(shell.waitForFinished(-1) && shell.exitCode() == 0);
}

bool isPrivate(const QString &file)
{
    return !QFile::permissions(file).testAnyFlags(QFile::ReadGroup | QFile::ReadOther);
}

} // namespace

class DatabaseTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerFoundation();
        SetAppDictionaryClass<SmallDictionary>();
        SetAppDatabaseClass<Product>();
    }

    void aFailureIsNotTakenForNoRow()
    {
        TestCompany company;
        auto &db = company.db();
        QVERIFY(isNull(db.SelectValue("SELECT clNom FROM Client WHERE clID=?", {"C1"})));
        QVERIFY(!db.lastFailed());
        QVERIFY(isNull(db.SelectValue("SELECT nothing FROM Client")));
        QVERIFY(db.lastFailed());

        QVERIFY(!db.ExecSQLList(
            {GetSQLInsert("Client", {"clID"}, {"C1"}), "", "UPDATE Nowhere SET x='se''cret'"}));
        QCOMPARE(customers(db), 0);
        QCOMPARE(db.StepIndex(), -1);
        db.ShowLastError();
        const QString shown = scriptedPrompts().takeShown().value(0);
        QVERIFY2(shown.contains("UPDATE Nowhere") && !shown.contains("cret"), qPrintable(shown));
    }

    void anotherProgramsDatabaseStaysAsItIs_data()
    {
        QTest::addColumn<bool>("crashed");
        QTest::newRow("closed") << false;
        QTest::newRow("with work in its side file") << true;
    }

    void anotherProgramsDatabaseStaysAsItIs()
    {
        QFETCH(const bool, crashed);
        TestCompany company;
        company.db().Close();
        const QString file = company.db().DatabaseName();
        QFile::remove(file);
        runElsewhere(file, "PRAGMA journal_mode=WAL; CREATE TABLE AppInfo (name); CREATE TABLE Song (title)",
                     crashed);
        const QByteArray before = readFile(file);
        const QStringList names = QDir(folderOf(file)).entryList();

        QVERIFY(!company.db().Open());
        const QString refusal = DatabaseError(DatabaseError::NotOurs, file).message();
        QCOMPARE(scriptedPrompts().takeShown(), QStringList(text(99) + '\n' + refusal));
        QCOMPARE(errorOf([&] { DatabaseFile::compact(file); }), refusal);
        QVERIFY(readFile(file) == before);
        QCOMPARE(QDir(folderOf(file)).entryList(), names);
    }

    void aCompanyWithoutItsMarkIsKnownByItsTables()
    {
        TestCompany company;
        company.db().Close();
        runElsewhere(company.db().DatabaseName(), "PRAGMA application_id=0; PRAGMA journal_mode=WAL");
        QVERIFY(company.db().Open());
        QVERIFY(company.db().InsertRecord("Client", {"clID"}, {"C1"}));
        QVERIFY(!QFile::exists(company.db().DatabaseName() + "-wal"));
    }

    void anInnerRollbackUndoesTheInnerWork()
    {
        TestCompany company;
        auto &db = company.db();
        QVERIFY(db.StartTransaction() && db.InsertRecord("Client", {"clID"}, {"OUTER"}));
        QVERIFY(db.StartTransaction() && db.InsertRecord("Client", {"clID"}, {"INNER"}));
        QVERIFY(db.Rollback() && db.Commit() && !db.Rollback());
        QCOMPARE(db.SelectRows("SELECT clID FROM Client"), QList<QVariantList>{{"OUTER"}});
    }

    void updateInsertAddsToTheFlaggedColumns()
    {
        TestCompany company;
        auto &db = company.db();
        const auto visit = [&](const QString &name) {
            return db.DoSQLUpdateInsert("Client", {"clVisites", "clNom"}, {2, name}, {"clID"}, {"O'N"},
                                        {true});
        };
        QVERIFY(!visit(QString(31, 'x')));
        QCOMPARE(failEachStatement(db, [&] { return visit("First"); }), "");
        QCOMPARE(failEachStatement(db, [&] { return visit("Second"); }), "");
        QCOMPARE(db.SelectRows("SELECT clVisites, clNom FROM Client"), (QList<QVariantList>{{4, "Second"}}));
    }

    void aDroppedLinkIsMendedOutsideTransactions_data()
    {
        QTest::addColumn<int>("drops");
        QTest::addColumn<bool>("inTransaction");
        QTest::addColumn<int>("reconnections");
        QTest::addColumn<bool>("done");
        QTest::newRow("three times") << 3 << false << 3 << true;
        QTest::newRow("four times") << 4 << false << 3 << false;
        QTest::newRow("in a transaction") << 1 << true << 0 << false;
    }
    void aDroppedLinkIsMendedOutsideTransactions()
    {
        QFETCH(int, drops);
        QFETCH(bool, inTransaction);
        TestCompany company;
        auto &db = company.db();
        int reconnections = 0;
        db.OnReconnected = [&](TAppDatabase &) { ++reconnections; };
        QVERIFY(!inTransaction || db.StartTransaction());
        db.GetConnection().onStatement = [&](const QString &) {
            if (drops-- > 0)
                throw DatabaseError(DatabaseError::LinkLost);
        };
        const bool done = db.InsertRecord("Client", {"clID"}, {"C1"});
        db.GetConnection().onStatement = nullptr;
        db.Rollback();
        QTEST(done, "done");
        QTEST(reconnections, "reconnections");
        QCOMPARE(customers(db), int(done));
        QCOMPARE(scriptedPrompts().shown.contains(text(101)), !done && !inTransaction);
    }

    void workGoesOnWhenTheFolderIsBack()
    {
        TestCompany company;
        auto &db = company.db();
        QVERIFY(QFile::rename(company.databaseFile(), company.path("away")));
        StatementProbe probe(db.GetConnection());
        probe.failAt(1, DatabaseError::LinkLost);
        QVERIFY(!db.InsertRecord("Client", {"clID"}, {"C1"}));
        QVERIFY(QFile::rename(company.path("away"), company.databaseFile()));
        QVERIFY(db.InsertRecord("Client", {"clID"}, {"C1"}));
    }

    void theCompanyFileSaysWhereTheDatabaseIs()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("A.egd");
        const auto db = create<Product>();
        db->SetDatabaseType(adtSQLServer);
        db->SetDatabaseName("Ventas.2024");
        db->SetServer("SRV");
        db->SetPassword("clave");
        db->SaveToFile(file);
        QCOMPARE(readFile(file),
                 "object Product\r\n  DatabaseType = adtSQLServer\r\n  DatabaseName = 'Ventas.2024'\r\n"
                 "  Password = 'clave'\r\n  Server = 'SRV'\r\nend\r\n");
        QVERIFY(isPrivate(file));

        const QString other = folder.filePath("B.egd");
        writeFile(other,
                  "object TAppDatabaseVy\n  DatabaseType = adtAccess\n  DatabaseName = 'B.mdb'\nend\n");
        db->LoadFromFile(other);
        QCOMPARE(db->DatabaseName(), folder.filePath("B.mdb"));
        QCOMPARE(db->Password() + db->Server(), "");
        db->SaveToFile(file);
        QCOMPARE(QFile::permissions(file), QFile::permissions(other));
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), (QStringList{"A.egd", "B.egd"}));
    }

    void aCompanyIsWhereItsFilesAre_data()
    {
        QTest::addColumn<QString>("way");
        QTest::addColumn<bool>("hasDataOfItsOwn");
        QTest::newRow("copied") << "cp -r a b" << true;
        QTest::newRow("moved") << "mv a b" << true;
        QTest::newRow("link to the folder") << "ln -s a b" << false;
        QTest::newRow("link to the company file") << "mkdir b; ln -s ../a/Empresa.egd b" << false;
        QTest::newRow("link to a link")
            << "ln -s Empresa.egd a/B; mkdir b; ln -s ../a/B b/Empresa.egd" << false;
    }
    void aCompanyIsWhereItsFilesAre()
    {
        QFETCH(const QString, way);
        QFETCH(const bool, hasDataOfItsOwn);
        TestCompany company;
        auto &db = company.db();
        const QString first = company.path("a"), second = company.path("b");
        QVERIFY(ForceFolders(first));
        TestCompany::make(db, first + "/Empresa.egd");
        QVERIFY(readFile(first + "/Empresa.egd").contains("DatabaseName = 'Empresa.mdb'"));

        shellIn(company.path({}), way);
        QVERIFY(db.Open(second + "/Empresa.egd"));
        QVERIFY(db.InsertRecord("Client", {"clID"}, {"C1"}));
        const QString used = db.DatabaseName();
        QVERIFY2(QFile::exists(used) && used.startsWith(hasDataOfItsOwn ? second : company.path({})),
                 qPrintable(used));
        if (QFile::exists(first + "/Empresa.egd")) {
            QVERIFY(db.Open(first + "/Empresa.egd"));
            QCOMPARE(customers(db), int(!hasDataOfItsOwn));
        }
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void aCompanyFileThatNamesAnotherFolderIsAskedAboutOnce_data()
    {
        QTest::addColumn<QString>("before"); // what was done to the folders "a", which is named, and "b"
        QTest::addColumn<QString>("file");
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<QString>("opened");
        QTest::addColumn<int>("questions"); // at two openings
        const auto row = [](const char *name, const QString &before, const QString &file, Answer answer,
                            const QString &opened, int questions) {
            QTest::newRow(name) << before << file << answer << opened << questions;
        };
        const QString longName = QString(250, 'x') + ".egd";
        row("the one beside", "", "E.egd", Answer::Yes, "b/E.mdb", 1);
        row("the one that is named", "", "E.egd", Answer::No, "a/E.mdb", 1);
        row("no answer", "", "E.egd", Answer::Cancel, "", 2);
        row("its server is off", "mv a c", "E.egd", Answer::Yes, "b/E.mdb", 1);
        row("one file", "ln -f a/E.mdb b", "E.egd", Answer::Cancel, "a/E.mdb", 0);
        row("none beside", "rm b/E.mdb", "E.egd", Answer::Cancel, "a/E.mdb", 0);
        row("the company's name", "mv b/E.mdb b/F.mdb; mv b/E.egd b/F.egd", "F.egd", Answer::Yes, "b/F.mdb",
            1);
        row("copied beside itself", "cp a/E.egd a/F.egd; cp a/E.mdb a/F.mdb", "../a/F.egd", Answer::Yes,
            "a/F.mdb", 1);
        row("a file that can't be written", "mv b/E.egd b/" + longName, longName, Answer::Yes, "b/E.mdb", 1);
        row("nobody to ask", "", "E.egd", Answer::None, "a/E.mdb", 0);
    }
    void aCompanyFileThatNamesAnotherFolderIsAskedAboutOnce()
    {
        QFETCH(const QString, before);
        QFETCH(const QString, file);
        QFETCH(const Answer, answer);
        QFETCH(const QString, opened);
        QFETCH(const int, questions);
        TestCompany company;
        auto &db = company.db();
        for (const QString folder : {"a", "b"}) {
            QVERIFY(ForceFolders(company.path(folder)));
            TestCompany::make(db, company.path(folder + "/E.egd"));
        }
        const QByteArray older = readFile(company.path("b/E.egd"))
                                     .replace("'E.mdb'", "'" + company.path("a/E.mdb").toUtf8() + "'");
        writeFile(company.path("b/E.egd"), older);
        shellIn(company.path({}), before);

        Prompts *const asked = answer == Answer::None ? installPrompts(nullptr) : nullptr;
        const auto back = qScopeGuard([asked] { asked ? installPrompts(asked) : nullptr; });
        scriptedPrompts().reset();
        for (int time = 0; time < 2; ++time) {
            scriptedPrompts().answers = {answer};
            errorOf([&] { db.Open(company.path("b/" + file)); });
            QCOMPARE(db.GetConnected() ? db.DatabaseName() : "",
                     opened.isEmpty() ? "" : company.path(opened));
            db.Close();
        }
        QCOMPARE(scriptedPrompts().shown.size(), questions);
        if (answer == Answer::No) {
            // What was said of one place doesn't hold for a copy in another.
            shellIn(company.path({}), "cp -r b c");
            scriptedPrompts().answers = {Answer::Yes};
            QVERIFY(db.Open(company.path("c/E.egd")));
            QCOMPARE(db.DatabaseName(), company.path("c/E.mdb"));
        }
        if (answer == Answer::None || answer == Answer::Cancel)
            QVERIFY(!QFile::exists(company.path("b/E.egd")) || readFile(company.path("b/E.egd")) == older);
    }

    void aNewCompanyIsForThoseWhoShareItsFolder_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::addColumn<QString>("files");
        for (const auto &[folder, files] :
             {std::pair("755", "644"), {"775", "664"}, {"770", "664"}, {"777", "666"}, {"1777", "644"}})
            QTest::newRow(folder) << folder << files;
    }
    void aNewCompanyIsForThoseWhoShareItsFolder()
    {
        QFETCH(const QString, folder);
        QFETCH(const QString, files);
        TestCompany company;
        const QString shared = company.path("shared");
        // Only root can choose any group; to the folder of anybody else the files belong anyway.
        shellIn(company.path({}), "mkdir -m " + folder + " shared; chgrp nogroup shared || true");
        const mode_t usual = umask(022);
        TestCompany::make(company.db(), shared + "/E.egd");
        company.db().SaveToFile();
        umask(usual);
        const bool groupIsIn = files != "644";
        for (const char *name : {"/E.egd", "/E.mdb"}) {
            const QFileInfo file(shared + name);
            QCOMPARE(QString::number(file.permissions().toInt() & 0x0FFF, 16), '6' + files.mid(1));
            QVERIFY(!groupIsIn || file.groupId() == QFileInfo(shared).groupId());
        }
    }

    void aMissingCompanyFileDoesNotOpenThePreviousCompany()
    {
        TestCompany company;
        QVERIFY(!company.db().Open(company.path("Otra.egd")));
        QVERIFY(scriptedPrompts().takeShown().value(0).contains("Otra.egd"));
        QVERIFY(company.db().Open(company.fileName()));
    }

    void aCompanyInExclusiveUseSaysSo()
    {
        TestCompany company;
        company.db().SetExclusive(true);
        QVERIFY(company.db().Open());
        QVERIFY(!create<Product>()->Open(company.fileName()));
        QCOMPARE(scriptedPrompts().shown, QStringList{text(99) + '\n' + text(100)});
    }

    void aDatabaseIsFollowedToTheNewDataFolder()
    {
        const auto dataFolder = [](const QString &maker) {
            return QDir::cleanPath(GetCommonAppDataFolder() + '/' + maker +
                                   GetAppVarsClass().GetProductFolder() + "/Data");
        };
        TestCompany company;
        auto &db = company.db();
        db.Close();
        QVERIFY(ForceFolders(dataFolder("Vel/")));
        QVERIFY(QFile::rename(company.databaseFile(), dataFolder("Vel/") + "/E.mdb"));
        db.SetDatabaseName(dataFolder("Qor/") + "/E.mdb");
        db.SaveToFile();
        QVERIFY(db.Open());
        QCOMPARE(db.DatabaseName(), dataFolder("Vel/") + "/E.mdb");
        QVERIFY(readFile(company.fileName()).startsWith("object Product"));
    }

    void theVersionDecidesAtTheOpening_data()
    {
        QTest::addColumn<QString>("version");
        QTest::addColumn<int>("level");
        QTest::addColumn<bool>("withoutQuestion");
        QTest::addColumn<bool>("yes");
        QTest::addColumn<int>("shown");
        QTest::addColumn<bool>("upgraded");
        QTest::newRow("newer level") << "1.0100" << 21 << false << true << 1511 << false;
        QTest::newRow("newer version") << "1.0192" << 19 << false << true << 610 << false;
        QTest::newRow("older, declined") << "1.0180" << 20 << false << false << 1510 << false;
        QTest::newRow("older, accepted") << "1.0180" << 20 << false << true << 1510 << true;
        QTest::newRow("older, unasked") << "1.0180" << 20 << true << false << 0 << true;
        QTest::newRow("a lower level is always asked") << "1.0191" << 19 << true << true << 1510 << true;
    }
    void theVersionDecidesAtTheOpening()
    {
        QFETCH(QString, version);
        QFETCH(int, level);
        QFETCH(bool, withoutQuestion);
        QFETCH(bool, yes);
        QFETCH(int, shown);
        QFETCH(bool, upgraded);
        TestCompany company;
        auto &db = company.db();
        rewriteAs(db, version, level);
        const QByteArray before = readFile(company.databaseFile());

        db.UpgradeWithoutQuestion = withoutQuestion;
        scriptedPrompts().answers = {yes ? Answer::Yes : Answer::No};
        QCOMPARE(db.Open(), upgraded);
        QCOMPARE(scriptedPrompts().shown.join('|'), text(shown));
        QCOMPARE(QFile::exists(company.path("Empresa.OLD")), upgraded);
        if (!upgraded) {
            QVERIFY(readFile(company.databaseFile()) == before);
            return;
        }
        QCOMPARE(db.SelectString("SELECT clNom FROM Client"), version);
        QCOMPARE(db.SelectRows("SELECT aiVersion, aiLevel FROM AppInfo"),
                 (QList<QVariantList>{{"1.0191", 20}}));
        QCOMPARE(db.SelectInteger("SELECT COUNT(*) FROM AppLock"), 0);
    }

    void anOpeningWithItsUpgradeIsWholeOrNothing()
    {
        TestCompany company;
        auto &db = company.db();
        db.OnLogin = nullptr;
        db.UpgradeWithoutQuestion = true;
        rewriteAs(db, "1.0180", 20);
        const QByteArray before = readFile(company.databaseFile());

        for (int n = 1;; ++n) {
            StatementProbe probe(db.GetConnection());
            probe.failAt(n);
            const bool opened = db.Open();
            // The planner's statistics come last, and a company works without them.
            const bool through = !probe.hasFailed() || probe.countContaining("sqlite_stat1") > 0;
            QCOMPARE(opened, through);
            if (through)
                break;
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
            QVERIFY2(readFile(company.databaseFile()) == before, qPrintable(probe.statements().join('\n')));
        }
        QCOMPARE(customers(db), 1);
    }

    void nobodyIsUpgradedUnderHisFeet()
    {
        TestCompany company;
        const auto bea = company.colleague();
        rewriteAs(company.db(), "1.0180", 20);
        company.db().UpgradeWithoutQuestion = true;
        QVERIFY(!company.db().Open());
        const QString told = scriptedPrompts().shown.join('|');
        QVERIFY2(told.startsWith(text(609)) && told.contains("(BEA)"), qPrintable(told));
    }

    void anUpgradeThatAColleagueRanMeanwhileIsNotRepeated()
    {
        TestCompany company;
        auto &db = dynamic_cast<Product &>(company.db());
        rewriteAs(db, "1.0180", 20);
        scriptedPrompts().answers = {Answer::Yes};
        db.whileAsking = [&] {
            Connection other;
            other.open(db.BuildConnectionString());
            other.execute("UPDATE AppInfo SET aiVersion='1.0191'");
        };
        QVERIFY(db.Open());
        QCOMPARE(customers(db), 0);
    }

    void compactionNeedsTheFileAlone()
    {
        TestCompany company;
        auto &db = company.db();
        db.InsertRecord("Client", {"clID"}, {"C1"}, true);
        auto bea = company.colleague();
        QVERIFY(!db.CompactDatabase());
        QCOMPARE(db.lastError()->kind(), DatabaseError::InUse);
        QCOMPARE(customers(db), 1);

        bea.reset();
        QVERIFY(db.CompactDatabase());
        QCOMPARE(customers(db), 1);
        QVERIFY(QFile::exists(company.path("Empresa.OLD")));
    }

    void aCopyReplacesAllRowsOrNone()
    {
        TestCompany company;
        auto &target = company.db();
        target.InsertRecord("Client", {"clID"}, {"OLD"}, true);

        const auto source = create<Product>();
        TestCompany::make(*source, company.path("Origen.egd"));
        TestCompany::open(*source, company.path("Origen.egd"));
        SmallDictionary::addText(*source->GetDictionary().FindTable("Client"), "XXZona")
            .SetDescription("Zona");
        QVERIFY(source->UpgradeDatabase(ukStructure));
        source->execute("INSERT INTO Client (clID, clNom, XXZona) VALUES ('C1', '', 'Norte')");
        source->execute("INSERT INTO Client (clID) VALUES ('C2')");
        QVERIFY(source->LockRecord("Client", {"C1"}));
        QCOMPARE(source->GetNextCounter("Client", "C3"), "C3");

        QVERIFY(
            !target.CopyDatabase(*source, [](const QString &table, int, int) { return table != "Client"; }));
        QCOMPARE(target.SelectRows("SELECT clID FROM Client"), QList<QVariantList>{{"OLD"}});
        {
            StatementProbe probe(target.GetConnection());
            probe.failOn("INSERT INTO " + SQLQuotedName("Client"), 2);
            bool toldFailure = false;
            QVERIFY(!target.CopyDatabase(*source, {},
                                         [&](const QString &, bool, bool failed) { toldFailure = failed; }));
            QVERIFY(toldFailure && probe.hasFailed());
        }
        QCOMPARE(target.SelectRows("SELECT clID FROM Client"), QList<QVariantList>{{"OLD"}});

        QVERIFY(target.CopyDatabase(*source));
        QCOMPARE(contentOf(target, {"AppLock", "Utilisat"}), contentOf(*source, {"AppLock", "Utilisat"}));
        QCOMPARE(target.SelectInteger("SELECT COUNT(*) FROM AppLock"), 0);
        QCOMPARE(target.CountConnectedUsers(), 0);

        target.Close();
        QVERIFY(!target.GetDictionary().FindColumn("Client", "XXZona"));
        QVERIFY(target.Open());
        QCOMPARE(target.GetDictionary().FindColumn("Client", "XXZona")->Description(), "Zona");
    }

    void serversAreListedFromTheirAnswer()
    {
        const QByteArray answer =
            "\x05\x70\x01ServerName;SRV;InstanceName;MSSQLSERVER;IsClustered;No;tcp;1433;;"
            "ServerName;SRV;InstanceName;VENTAS;IsClustered;No;;";
        QCOMPARE(serverNamesIn(answer), (QStringList{"SRV", "SRV\\VENTAS"}));
        QCOMPARE(serverNamesIn("\x05"), QStringList());
    }
};

TARVOS_TEST(DatabaseTest)
#include "DatabaseTest.moc"
