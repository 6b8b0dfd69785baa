#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "maintenance/purge/ArchiveFormat.h"
#include "maintenance/purge/Archiver.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QProcess>
#include <QXmlStreamReader>

#include <csignal>
#include <sys/resource.h>

namespace {

/// With a folder of its own for temporary files.
struct ArchiveShop : MaintenanceShop {
    ArchiveShop()
    {
        ForceFolders(path("temp"));
        qputenv("TMPDIR", path("temp").toUtf8());
        GetArchiver().Destination = path("archivo/2010");
    }
    ~ArchiveShop() { formerTemp_.isEmpty() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", formerTemp_); }

    QString zip() const { return path("archivo/2010/Archivo_Empresa_150310.zip"); }
    /// Agrees to replace the archive.
    static bool run()
    {
        scriptedPrompts().answers = {Answer::Yes};
        GetArchiver().Errors.clear();
        return GetArchiver().Execute();
    }
    QString unzip(const QString &option, const QStringList &names = {}) const
    {
        QProcess process;
        process.start("unzip", QStringList{option, zip()} + names);
        CHECK_INVARIANT(process.waitForFinished(-1) && process.exitCode() == 0);
        return process.readAllStandardOutput();
    }
    /// All that a failed run must leave as it was.
    QStringList state() const
    {
        return filesIn(path("archivo")) + contentOf(db(), {"UtilLog"}) +
               QDir(path("temp")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    }

private:
    QByteArray formerTemp_ = qgetenv("TMPDIR");
};

} // namespace

class ArchiveTest : public QObject {
    Q_OBJECT

public:
    /// "work company" or "look company", without a log-in, stay until their input ends; "die company folder"
    /// dies while it packs.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        if (arguments[0] == "look") {
            GetAppDatabase().OnLogin = {};
            GetAppDatabase().Open(arguments[1]);
        } else {
            TestCompany::open(GetAppDatabase(), arguments[1], arguments[0] == "work" ? "BEA" : "ADM");
        }
        if (arguments[0] == "die") {
            setClock(wallTime({2010, 3, 15}));
            GetArchiver().Destination = arguments[2];
            GetArchiver().OnPacking = [calls = 0]() mutable {
                if (++calls == 20)
                    raise(SIGKILL);
            };
            return ArchiveShop::run();
        }
        QTextStream(stdout) << "in" << Qt::endl;
        QTextStream(stdin).readLine();
        FreeAppDatabase();
        return 0;
    }

private slots:
    void valuesAreWrittenWhole()
    {
        QByteArray text;
        appendTableLine(text, {"A1", nullValue(), R"(Peña "El 5")"});
        QCOMPARE(text, R"("A1";"";"Peña "El 5"";)"
                       "\r\n");

        text.clear();
        appendTableLine(text, {toValue("-1234.5678"_eur), 0.000001234567890123456, 3'000'000'000LL, true,
                               false, wallTime({1926, 1, 2}, {3, 4, 5}), R"({\rtf1 {\b A\'f1o}\par dos})"});
        QCOMPARE(text, R"("-1234.5678";"0.000001234567890123456";"3000000000";"1";"0";"02/01/1926 03:04:05";)"
                       "\"Año\r\ndos\";\r\n");
    }

    void anArchiveHoldsEveryTable()
    {
        const ArchiveShop shop;
        shop.db().execute("DELETE FROM Societe WHERE soField='soSitePassword'");
        shop.db().execute("INSERT INTO Societe (soField,soValue,soUser,soWks) VALUES "
                          "('soSitePassword','s3cret','*','*'),('soOther','plain','*','*')");
        TroDicoTable &customers = *shop.db().GetDictionary().FindTable("Client");
        const QString own = shop.db().GetDictionary().UserColumnPrefix() + "Zona";
        customers.Columns().AddColumn(own, "Zona <€> & \"año\"", dtVarChar, 20);
        shop.db().execute("ALTER TABLE Client ADD " + own + " VARCHAR(20)");
        shop.db().execute("UPDATE Client SET clTel='s3cret', " + own + "='Norte'");
        customers.ColumnByName("clTel")->SetSecret(true);
        const QStringList before = contentOf(shop.db(), {});

        QVERIFY2(shop.run(), qPrintable(GetArchiver().Errors.text()));
        QCOMPARE(contentOf(shop.db(), {}), before);
        QVERIFY(QDir(shop.path("temp")).isEmpty());
        QVERIFY(shop.unzip("-z").remove('\r').contains("Product=" + GetAppVars().ProductName +
                                                       "\nDate=15/03/2010\n"));
        const QStringList names = shop.unzip("-Z1").split('\n', Qt::SkipEmptyParts);
        QCOMPARE(names.first(3).join(' '), "Diccionario.xml Styles/Diccionario.xsl Styles/Diccionario.css");
        QCOMPARE(names.size(), 45);
        for (const QString &name : names.sliced(3)) {
            const QString text = shop.unzip("-p", {name});
            QCOMPARE(text.count(";\r\n") - 1,
                     shop.db().value("SELECT COUNT(*) FROM " + name.chopped(4)).toInt());
            QVERIFY2(!text.contains("s3cret") && !text.contains("\\rtf"), qPrintable(name));
        }
        QVERIFY(shop.unzip("-p", {"Client.csv"}).endsWith("\"Norte\";\r\n"));
        QVERIFY(shop.unzip("-p", {"Societe.csv"}).contains(R"("soOther";"plain";)"));

        QStringList captions;
        QXmlStreamReader description(shop.unzip("-p", {"Diccionario.xml"}).toLatin1());
        while (!description.atEnd()) {
            if (description.readNextStartElement() && description.attributes().value("name") == own)
                captions << description.attributes().value("description").toString();
        }
        QCOMPARE(captions, QStringList("Zona <€> & \"año\""));
    }

    void thePreviousArchiveIsReplacedOnlyOnRequest()
    {
        const ArchiveShop shop;
        QVERIFY(shop.run());
        shop.customer("LUIS");
        const QStringList before = shop.state();
        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!GetArchiver().Execute() && GetArchiver().Errors.isEmpty());
        QCOMPARE(shop.state(), before);
        QVERIFY(shop.run());
        QVERIFY(shop.unzip("-p", {"Client.csv"}).contains("LUIS"));
    }

    void nobodyElseMayBeInTheCompany()
    {
        const ArchiveShop shop;
        shop.addUser("BEA");
        for (const char *visit : {"work", "look"}) {
            const auto colleague = startChild({visit, shop.fileName()});
            QVERIFY(colleague->waitForReadyRead(-1));
            const QStringList before = shop.state();
            QVERIFY(!shop.run());
            QVERIFY(GetArchiver().Errors.text().startsWith(LoadText(TextId{2024})));
            QCOMPARE(shop.state(), before);
            colleague->closeWriteChannel();
            QVERIFY(colleague->waitForFinished(-1));
        }

        QVERIFY(shop.db().LockApplication());
        QVERIFY(!shop.run());
        QVERIFY(shop.db().UnlockApplication());
        QVERIFY(shop.run());
        QVERIFY(shop.colleague()->GetConnected());
    }

    void aFailingStatementChangesNothing()
    {
        const ArchiveShop shop;
        QVERIFY(shop.run());
        shop.customer("LUIS");
        const QStringList before = shop.state();
        for (int n = 1;; ++n) {
            StatementProbe probe(shop.db().GetConnection());
            probe.failOn("SELECT", n);
            const bool done = shop.run();
            if (!probe.hasFailed()) {
                QVERIFY(done && n > 80);
                break;
            }
            QVERIFY2(!done && GetArchiver().Errors.HasErrors(), qPrintable(probe.statements().last()));
            QCOMPARE(shop.state(), before);
        }
    }

    void aFullDiskOrAKillChangesNothing()
    {
        const ArchiveShop shop;
        QVERIFY(shop.run());
        shop.customer("LUIS");
        const QStringList before = shop.state();
        TArchiver &archiver = GetArchiver();

        archiver.OnProgress = [&](const ArchiveProgress &) {
            const QFileInfo work =
                QDir(shop.path("temp")).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot).first();
            QVERIFY(!work.permissions().testAnyFlags(QFile::ExeGroup | QFile::ExeOther));
            QFile::link("/dev/full", work.filePath() + "/PceVenLig.csv");
        };
        QVERIFY(!shop.run());
        QVERIFY2(archiver.Errors.text().contains("PceVenLig.csv"), qPrintable(archiver.Errors.text()));
        QCOMPARE(shop.state(), before);

        rlimit usual = {};
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit small = {5'000, usual.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        archiver.OnProgress = {};
        archiver.OnPacking = [&] { setrlimit(RLIMIT_FSIZE, &small); };
        const bool done = shop.run();
        setrlimit(RLIMIT_FSIZE, &usual);
        archiver.OnPacking = {};
        QVERIFY(!done && archiver.Errors.text().contains(shop.zip()));
        QCOMPARE(shop.state(), before);

        const QByteArray previous = readFile(shop.zip());
        const QStringList rows = shop.content();
        shop.db().Close();
        const auto victim = startChild({"die", shop.fileName(), archiver.Destination});
        QVERIFY(victim->waitForFinished(-1) && victim->exitStatus() == QProcess::CrashExit);
        QVERIFY(readFile(shop.zip()) == previous);
        scriptedPrompts().answers = {Answer::Yes};
        shop.reopen();
        QCOMPARE(shop.content(), rows);
        QVERIFY(shop.run());
        QCOMPARE(filesIn(shop.path("archivo")).size(), 1);
    }
};

TARVOS_TEST(ArchiveTest)
#include "ArchiveTest.moc"
