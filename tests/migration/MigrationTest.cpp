#include "migration/engine/Migration.h"

#include "foundation/installation/Paths.h"
#include "migration/engine/CompanyFile.h"
#include "migration/engine/ComponentProperties.h"
#include "platform/database/Presence.h"
#include "platform/database/SqliteFile.h"
#include "tests/documents/TradeShop.h"
#include "tests/migration/OldInstallation.h"
#include "tests/support/Misnamed.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// The engine with its settings loaded. It keeps what it tells, with names counted from the maker's folder.
class Engine : public TAppMigration {
public:
    explicit Engine(const QString &settings = OldInstallation::shippedSettings())
    {
        OnEvent = [this](QString text, MigrationEvent kind) {
            text.remove(GetCommonAppDataFolder() + "/Vel/");
            if (kind == MigrationEvent::Error)
                errors << text;
            else if (kind == MigrationEvent::Warning || kind == MigrationEvent::LeftBehind)
                warnings << text;
        };
        LoadSettings(settings);
    }

    QStringList warnings;
    QStringList errors;
};

/// For `KeepGoing`: asks `midway` once this process has written `bytes` more than now.
std::function<bool()> afterWriting(qint64 bytes, std::function<bool()> midway)
{
    const auto written = [] { return readFile("/proc/self/io").split('\n').value(1).mid(7).toLongLong(); };
    return [=, limit = written() + bytes] { return written() < limit || midway(); };
}

} // namespace

class MigrationTest : public QObject {
    Q_OBJECT

    std::optional<OldInstallation> old_;

    void link(const QString &name, const QString &target) { QVERIFY(QFile::link(target, old_->path(name))); }

    /// A database with the text `saved`, and the journal of a change that a crash cut short.
    void writeCrashedDatabase(const QString &name, const QString &saved)
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("crashed.mdb");
        SqliteFile database(file, SqliteFile::New);
        database.run("CREATE TABLE Note(text)");
        database.run("INSERT INTO Note VALUES (?)", {saved});
        database.run("PRAGMA cache_size = 1");
        database.run("BEGIN");
        database.run("UPDATE Note SET text = 'unsaved'");
        database.run("INSERT INTO Note VALUES (zeroblob(200000))");
        old_->write(name, readFile(file));
        old_->write(name + "-journal", readFile(file + "-journal"));
    }

public:
    /// Prints the source's option file, or is killed in the middle of a large file.
    static int child(const QStringList &arguments)
    {
        Engine engine;
        if (arguments.contains("locate"))
            return std::fputs(qPrintable(engine.SrcFileIni), stdout) < 0;
        engine.KeepGoing = afterWriting(2 << 20, [] { return std::raise(SIGKILL) != 0; });
        scriptedPrompts().answers = {Answer::Yes};
        return engine.Run();
    }

private slots:
    void init() { old_.emplace(); }
    void cleanup() { old_.reset(); }

    void aPropertyIsRead_data()
    {
        QTest::addColumn<QString>("lines");
        QTest::addColumn<QString>("value");
        QTest::newRow("continued") << "PathData = '/srv/Pe'#241'a' +\r\n    '/Datos'"
                                   << "/srv/Peña/Datos";
        QTest::newRow("a code begins a line") << "PathData = \r\n  'Pe' +\r\n  #241'a'"
                                              << "Peña";
        QTest::newRow("without the plus") << "pathdata='abc'\n'def'"
                                          << "abcdef";
        QTest::newRow("quotes") << "PathData = 'O''Neil '#39'a + b = #3'"
                                << "O'Neil 'a + b = #3";
        QTest::newRow("a word") << "PathData\t= adtAccess"
                                << "adtAccess";
        QTest::newRow("only as first word")
            << "OldPathData = 'a'\n Note = 'PathData = b'\n PathData2 = 'c'\n PathData = 'd'"
            << "d";
        QTest::newRow("without a value") << "PathData = "
                                         << "";
        QTest::newRow("absent") << ""
                                << "";
    }

    void aPropertyIsRead()
    {
        QFETCH(QString, lines);
        QTEST(GetComponentProperty("PathData", "object T\r\n  " + lines + "\r\n  Next = 'x'\r\nend\r\n"),
              "value");
    }

    void aCompanyFileChangesOnlyInItsDatabaseName()
    {
        const QByteArray head = "object T\r\n  Owner = 'Mu\xF1oz'\r\n  DatabaseType = ADTACCESS\r\n  ";
        const QByteArray tail = "\r\n  Unknown = <>\r\nend\r\n";
        const auto moved =
            moveCompany(head + "DatabaseName = \r\n    'C:\\Viejo\\O' +\r\n    #39'Neil.mdb'" + tail);
        QCOMPARE(moved->content, head + "DatabaseName='O'#39'Neil.mdb'" + tail);
        QCOMPARE(GetComponentProperty("DatabaseName", moved->content), "O'Neil.mdb");
    }

    void tarvosOpensTheCopiedCompany()
    {
        TradeShop shop;
        shop.customer("ANA");
        shop.article("NAIL");
        shop.pay(shop.invoice("ANA", {{"NAIL", 3, "20.00"_eur}}), "50.00"_eur);
        const QStringList rows = contentOf(shop.db(), {"AppLock", "UtilLog", "Utilisat"});
        shop.db().Close();
        old_->write("Ostrel/Data/Sol.mdb", readFile(shop.databaseFile()));
        old_->write("Ostrel/Data/Sol.ANT", OldInstallation::companyFile(R"('C:\Viejo\Data\Sol.mdb')"));
        QVERIFY(QFile::remove(shop.databaseFile()));

        Engine engine;
        QVERIFY(engine.Run());
        QCOMPARE(engine.warnings, QStringList());
        QCOMPARE(old_->filesIn("Merxa"), "Data/Sol.egd Data/Sol.mdb");
        TestCompany::open(shop.db(), old_->path("Merxa/Data/Sol.egd"));
        QCOMPARE(shop.db().DatabaseName(), old_->path("Merxa/Data/Sol.mdb"));
        QCOMPARE(contentOf(shop.db(), {"AppLock", "UtilLog", "Utilisat"}), rows);

        scriptedPrompts().answers = {Answer::Yes, Answer::Yes};
        QVERIFY(!engine.Run());
        QCOMPARE(engine.errors.size(), 1);
        QVERIFY(engine.errors[0].contains("Merxa/Data/Sol.mdb"));
        scriptedPrompts().reset();
    }

    void optionFilesGiveTheFolders()
    {
        old_->remove("Ostrel/Ostrel.ini");
        old_->write("Ostrel/OSTREL.INI", "object T\r\n  PathData = '/srv/Pe\xF1"
                                         "a'\r\nend\r\n");
        old_->write("Merxa/Tarvos.ini", "object T\r\n  PathReport = '/srv/modelos'\r\nend\r\n");
        const Engine engine;
        QCOMPARE(engine.SourcePaths.first().folder, old_->path("Ostrel/Report"));
        QCOMPARE(engine.SourcePaths.last().folder, "/srv/Peña");
        QCOMPARE(engine.DestPaths.first().folder, "/srv/modelos");
        QCOMPARE(engine.DestPaths.last().folder, old_->path("Merxa/Data"));

        old_->write("Ostrel/OSTREL.INI", "");
        const Engine withoutSource;
        QCOMPARE(withoutSource.warnings, {"El fichero Ostrel/OSTREL.INI no tiene un formato correcto."});
        QCOMPARE(withoutSource.DestPaths.first().folder, "/srv/modelos");

        QCOMPARE(Engine(old_->settingsWith("[From]", "[Nobody]")).errors,
                 {"Error: falta SrcFileIni en migration.INI."});
    }

    void theAssociatedProgramsOptionFileComesFirst()
    {
        // In a process of its own, since one keeps the types that it has read.
        const auto located = [] {
            const auto child = startChild({"locate"});
            child->waitForFinished(-1);
            return QString(child->readAllStandardOutput());
        };
        const QString program = old_->write("Old Program/ostrel", "#!/bin/sh\ntouch \"$0.ran\"\n");
        QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
        old_->write("../mime/packages/old.xml",
                    "<mime-info xmlns='http://www.freedesktop.org/standards/shared-mime-info'>"
                    "<mime-type type='application/x-old'><glob pattern='*.ant'/></mime-type></mime-info>");
        old_->write("../applications/old.desktop",
                    "[Desktop Entry]\nType=Application\nExec=env A=b \"" + program.toUtf8() + "\" %f\n");
        old_->write("../../config/mimeapps.list", "[Default Applications]\napplication/x-old=old.desktop\n");
        QCOMPARE(located(), old_->path("Ostrel/Ostrel.ini"));

        const QString beside = old_->write("Old Program/ostrel.ini", "object T\nend\n");
        QCOMPARE(located(), beside);
        QCOMPARE(old_->filesIn("Old Program"), "ostrel ostrel.ini");
    }

    void spaceIsCountedPerDrive()
    {
        old_->write("Ostrel/Report/Ventas/a.rtu", QByteArray(600, 'a'));
        old_->write("Ostrel/Data/b.txt", QByteArray(400, 'b'));
        old_->write("Ostrel/Data/c.txt", QByteArray(100, 'c'));
        Engine engine;
        engine.FreeBytes = [](const QString &) { return 1000; };
        QVERIFY(!engine.Run());
        QCOMPARE(engine.errors, {"No hay espacio suficiente en la unidad " + driveOf(old_->home()) +
                                 ". Necesario: 1.100 bytes. Disponible: 1.000 bytes."});
        QVERIFY(!FolderExists(old_->path("Merxa")));

        engine.IgnoreFiles << "C.TXT";
        QVERIFY(engine.Run());
        QCOMPARE(old_->filesIn("Merxa"), "Data/b.txt Report/Ventas/a.rtu");
    }

    void whatStaysBehindIsSaid()
    {
        old_->write("Ostrel/Ostrel.ini", "object T\r\n  PathReport = 'C:\\Viejo\\Report'\r\nend\r\n");
        old_->write("Ostrel/Data/Red.ant", OldInstallation::companyFile("'Red'", "adtSQLServer"));
        old_->write("Ostrel/Data/Lejos.ant", OldInstallation::companyFile(R"('D:\Otra\Lejos.mdb')"));
        old_->write("Ostrel/Data/Rota.ant", OldInstallation::companyFile("'Rota"));
        old_->write("Ostrel/Data/Luna.ant", OldInstallation::companyFile("'LUNA.MDB'"));
        old_->write("Ostrel/Data/Luna.mdb", QByteArray("\0\1\0\0Standard Jet DB\0rows", 24));
        old_->write("Ostrel/Data/Luna.LDB");
        old_->write("Ostrel/Data/Demo.2009/a.txt");
        QCOMPARE(mkfifo(QFile::encodeName(old_->path("Ostrel/Data/tubo")), 0600), 0);
        QVERIFY(ForceFolders(old_->path("Ostrel/LinkedFile/Año")));
        const Misnamed folder(old_->path("Ostrel/LinkedFile/Año"));
        Engine engine;
        engine.IgnoreFiles << "demo.ant";
        engine.DestPaths.remove(1);

        QVERIFY(engine.Run());
        QCOMPARE(old_->filesIn("Merxa"), "Data/Lejos.egd Data/Luna.egd Data/Luna.mdb");
        QCOMPARE(old_->read("Merxa/Data/Luna.mdb"), old_->read("Ostrel/Data/Luna.mdb"));
        const QStringList expected = {"carpeta: C:/Viejo/Report",
                                      "sin definir",
                                      "Red.ant",
                                      "«Lejos.mdb»",
                                      "Rota.ant",
                                      "Luna.mdb» es una base de datos de Access",
                                      "tubo",
                                      "LinkedFile/Año»: su nombre"};
        for (const QString &words : expected)
            QVERIFY2(engine.warnings.filter(words).size() == 1, qPrintable(words));
        QCOMPARE(engine.warnings.size(), expected.size());
    }

    void anExistingFileIsAskedAbout_data()
    {
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<bool>("replaced");
        QTest::newRow("yes") << Answer::Yes << true;
        QTest::newRow("no") << Answer::No << false;
        QTest::newRow("cancel") << Answer::Cancel << false;
    }

    void anExistingFileIsAskedAbout()
    {
        QFETCH(Answer, answer);
        old_->write("Ostrel/Report/a.rtu");
        old_->write("Ostrel/Data/Sol.ant", OldInstallation::companyFile("'Sol.mdb'"));
        old_->write("Merxa/Report/a.rtu", "mine");
        old_->write("Merxa/Data/Sol.egd", "mine");
        scriptedPrompts().answers = {answer, answer};
        QCOMPARE(Engine().Run(), answer != Answer::Cancel);
        QTEST(old_->read("Merxa/Report/a.rtu") != "mine", "replaced");
        QTEST(old_->read("Merxa/Data/Sol.egd") != "mine", "replaced");
    }

    void theWalkEndsAndCopiesNothingOntoItself()
    {
        old_->write("Ostrel/Report/a.rtu");
        old_->write("Ostrel/Data/Sub/b.txt");
        old_->write("Elsewhere/c.txt");
        link("Ostrel/Data/Sub/back", "..");
        link("Ostrel/Data/root", "/");
        link("Ostrel/Data/Sub/ahead", old_->path("Ostrel/Data/New/Sub"));
        link("Ostrel/Data/aside", old_->path("Elsewhere"));
        link("Same", old_->path("Ostrel/Report"));
        Engine engine;
        engine.DestPaths.first().folder = old_->path("Same");
        engine.DestPaths.last().folder = old_->path("Ostrel/Data/New");

        QVERIFY(engine.Run());
        QCOMPARE(scriptedPrompts().shown, QStringList());
        QCOMPARE(old_->filesIn("Ostrel/Data/New"), "Sub/b.txt aside/c.txt");
    }

    void aJournalGoesWithItsOwnDatabase_data()
    {
        QTest::addColumn<bool>("sourceCrashed");
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<QString>("files");
        QTest::addColumn<QString>("text");
        QTest::newRow("both crashed") << true << Answer::Yes << "Sol.mdb Sol.mdb-journal"
                                      << "source";
        QTest::newRow("target kept") << true << Answer::No << "Sol.mdb Sol.mdb-journal"
                                     << "target";
        QTest::newRow("target crashed") << false << Answer::Yes << "Sol.mdb"
                                        << "source";
    }

    void aJournalGoesWithItsOwnDatabase()
    {
        QFETCH(bool, sourceCrashed);
        QFETCH(Answer, answer);
        const auto textOf = [&](const QString &name) {
            return SqliteFile(old_->path(name), SqliteFile::Existing).run("SELECT text FROM Note")[0][0];
        };
        writeCrashedDatabase("Merxa/Data/Sol.mdb", "target");
        if (sourceCrashed) {
            writeCrashedDatabase("Ostrel/Data/Sol.mdb", "source");
        } else {
            writeCrashedDatabase("Mended.mdb", "source");
            QCOMPARE(textOf("Mended.mdb"), "source");
            old_->write("Ostrel/Data/Sol.mdb", old_->read("Mended.mdb"));
        }
        old_->write("Ostrel/Data/Sol.mdb-users", "");
        old_->write("Ostrel/LinkedFile/sales-journal");
        scriptedPrompts().answers = {answer};

        QVERIFY(Engine().Run());
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        QTEST(old_->filesIn("Merxa/Data"), "files");
        QTEST(textOf("Merxa/Data/Sol.mdb"), "text");
        QCOMPARE(old_->filesIn("Merxa/LinkedFile"), "sales-journal");
    }

    void aCopyKeepsItsPrivacyAndItsDate()
    {
        const QDateTime then(QDate(2009, 5, 4), QTime(12, 0));
        QFile model(old_->write("Ostrel/Report/a.rtm"));
        QVERIFY(model.open(QIODevice::Append) && model.setFileTime(then, QFile::FileModificationTime));
        model.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
        old_->write("Ostrel/Data/Sol.ant", OldInstallation::companyFile("'Sol.mdb'\r\n  Password = 'x'"));
        QVERIFY(Engine().Run());
        QCOMPARE(QFileInfo(old_->path("Merxa/Report/a.rtm")).lastModified(), then);
        for (const QString name : {"Merxa/Report/a.rtm", "Merxa/Data/Sol.egd"})
            QVERIFY(!QFile::permissions(old_->path(name)).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));
    }

    void aStopInsideAFileLeavesTheOldTarget_data()
    {
        QTest::addColumn<QString>("error");
        QTest::newRow("kill") << "";
        QTest::newRow("full disk") << "Merxa/Data/Sol.mdb";
        QTest::newRow("cancel") << "Operación interrumpida.";
        QTest::newRow("source opened") << "Ostrel/Data/Sol.mdb";
    }

    void aStopInsideAFileLeavesTheOldTarget()
    {
        QFETCH(QString, error);
        const QByteArray how = QTest::currentDataTag(), large(6 << 20, 'n');
        const QString source = old_->write("Ostrel/Data/Sol.mdb", large);
        old_->write("Merxa/Data/Sol.mdb", "old");
        scriptedPrompts().answers = {Answer::Yes};
        if (how == "kill") {
            const auto child = startChild({});
            QVERIFY(child->waitForFinished(-1));
            QCOMPARE(child->exitStatus(), QProcess::CrashExit);
        } else {
            std::optional<Presence> user;
            rlimit usual = {};
            getrlimit(RLIMIT_FSIZE, &usual);
            const rlimit small = {3'000'000, usual.rlim_max};
            std::signal(SIGXFSZ, SIG_IGN);
            Engine engine;
            engine.KeepGoing = afterWriting(2 << 20, [&] {
                if (how == "full disk")
                    setrlimit(RLIMIT_FSIZE, &small);
                if (how == "source opened")
                    user.emplace(source, Presence::Shared);
                return how != "cancel";
            });
            const bool ended = engine.Run();
            setrlimit(RLIMIT_FSIZE, &usual);
            QVERIFY(!ended);
            QCOMPARE(engine.errors.filter(error).size(), 1);
        }
        QCOMPARE(old_->read("Merxa/Data/Sol.mdb"), "old");

        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(Engine().Run());
        QCOMPARE(old_->filesIn("Merxa"), "Data/Sol.mdb");
        QVERIFY(old_->read("Merxa/Data/Sol.mdb") == large);
    }

    void aRefusalNamesWhatWasRefused_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("rights");
        QTest::newRow("unreadable file") << "Ostrel/Data/Sub/b.txt" << 0;
        QTest::newRow("unreadable folder") << "Ostrel/Data/Sub" << 0;
        QTest::newRow("read-only destination") << "Merxa/Data" << 0555;
    }

    void aRefusalNamesWhatWasRefused()
    {
        QFETCH(QString, name);
        QFETCH(int, rights);
        old_->write("Ostrel/Data/Sub/b.txt");
        ForceFolders(old_->path("Merxa/Data"));
        QCOMPARE(QProcess::execute("chmod", {"-R", "a+rwX", old_->home()}), 0);
        Engine engine;
        chmod(QFile::encodeName(old_->path(name)), rights);
        // Root ignores rights.
        const uid_t self = geteuid();
        QCOMPARE(seteuid(self == 0 ? 65534 : self), 0);
        const bool ended = engine.Run();
        QCOMPARE(seteuid(self), 0);
        chmod(QFile::encodeName(old_->path(name)), 0700);

        QVERIFY(!ended);
        QCOMPARE((engine.warnings + engine.errors).filter(name).size(), 1);
        QCOMPARE(old_->filesIn("Merxa"), "");
    }
};

TARVOS_TEST(MigrationTest)
#include "MigrationTest.moc"
