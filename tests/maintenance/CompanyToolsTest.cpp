#include "business/company/ProductParameters.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/company/Deletion.h"
#include "maintenance/company/Duplication.h"
#include "maintenance/company/SqlServerTools.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Misnamed.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <filesystem>
#include <sys/resource.h>

using Outcome = TDBHandler::Outcome;

namespace {

struct Lines : Steps {
    void begin(const QString &text) override { lines << text; }
    void reword(const QString &text) override { lines.last() = text; }
    void add(int, const QString &text) override { lines << text; }
    bool keepGoing() override { return !meanwhile || meanwhile(); }

    QStringList lines;
    std::function<bool()> meanwhile;
};

/// Beside "Empresa", which has traded, stands "Otra", which is open. Each has a user column of its own.
struct TwoCompanies : MaintenanceShop {
    TwoCompanies()
    {
        addUserColumn("XXZona");
        db().Close();
        make(db(), other());
        CHECK_INVARIANT(db().Open(other()));
        insert("Client", {{"clID", "LUIS"}, {"clNom", "Luis"}});
        addUserColumn("XXRuta");
        scriptedPrompts().reset();
    }

    void addUserColumn(const QString &name) const
    {
        db().execute("ALTER TABLE Client ADD " + name + " VARCHAR(10)");
        db().execute("UPDATE Client SET " + name + "='Norte'");
        db().Close();
        CHECK_INVARIANT(db().Open());
    }
    QString other() const { return TestCompany::path("Otra.egd"); }
    QString otherDatabase() const { return TestCompany::path("Otra.mdb"); }
    static QString linked(const QString &name) { return JoinPath(GetAppOptions().PathLinkedFile(), name); }
    static QString link(const QString &name, const QByteArray &content = "x")
    {
        ForceFolders(folderOf(linked(name)));
        writeFile(linked(name), content);
        return linked(name);
    }
    QString companyFileFor(const QString &name, const QString &database) const
    {
        const auto company = create<TAppDatabaseADO>();
        company->SetDatabaseName(database);
        company->SaveToFile(TestCompany::path(name));
        return TestCompany::path(name);
    }
    QStringList contentOfSource() const
    {
        const auto source = GetAppDatabaseClass()();
        CHECK_INVARIANT(source->Open(fileName()));
        return contentOf(*source, {"UtilLog", "Utilisat"});
    }
    QStringList contentOfTarget() const { return contentOf(db(), {"UtilLog", "Utilisat"}); }

    Outcome duplicate() { return TDBHandler(heard).duplicate(fileName()); }
    bool remove(const QString &file, const QList<Answer> &answers = {})
    {
        scriptedPrompts().answers = answers;
        const bool deleted = deleteCompany(file, heard);
        if (FileExistsQuiet(other()))
            db().Open(other());
        return deleted;
    }

    Lines heard;
};

} // namespace

class CompanyToolsTest : public QObject {
    Q_OBJECT

public:
    /// "work" and "look" stay in the company; "die" duplicates into it until so many statements have run.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        if (arguments[0] != "die")
            return MaintenanceShop::visit(arguments[0], arguments[1]);
        TestCompany::open(GetAppDatabase(), arguments[1]);
        MaintenanceShop::dieAtStatement(arguments[3].toInt());
        Steps steps;
        TDBHandler(steps).duplicate(arguments[2]);
        FreeAppDatabase();
        return 0;
    }

private slots:
    void aCompanyGoesWithItsFiles()
    {
        TwoCompanies shop;
        QVERIFY(shop.db().Open(shop.fileName()));
        for (const char *name :
             {"Otra/Images/a.png", "Otra/Images/.b", "Otra/Docs/c.pdf", "Empresa/Docs/d.pdf"})
            shop.link(name);
        QVERIFY(QFile::link(shop.linked("Empresa/Docs"), shop.linked("Otra/Docs/folder")));
        QVERIFY(QFile::link(shop.linked("nowhere"), shop.linked("Otra/dangling")));
        const Misnamed old(shop.link("Otra/España.jpg"));
        QFile damaged(shop.otherDatabase());
        QVERIFY(damaged.resize(5000));

        QVERIFY(shop.remove(shop.other(), {Answer::Yes, Answer::YesToAll, Answer::Yes, Answer::Yes,
                                           Answer::Yes, Answer::Yes}));
        QCOMPARE(scriptedPrompts().shown.size(), 6);
        QCOMPARE(QDir(folderOf(shop.other())).entryList({"Otra*"}), QStringList());
        QVERIFY(!QFileInfo::exists(shop.linked("Otra")) &&
                QFileInfo::exists(shop.linked("Empresa/Docs/d.pdf")));
        QCOMPARE(ServerSQL::drop("a]; DROP DATABASE b"), "DROP DATABASE [a]]; DROP DATABASE b]");
    }

    void noKeepsAFileAndWhatFollows()
    {
        TwoCompanies shop;
        const QString kept = shop.link("Otra/Images/a.png"), gone = shop.link("Otra/Images/b.png"),
                      untouched = shop.link("Otra/Docs/c.pdf");
        QVERIFY(!shop.remove(shop.other(), {Answer::No, Answer::Yes, Answer::Yes}));
        QCOMPARE(shop.heard.lines.last(), FormatText(TextId{1412}, shop.linked("Otra/Images")));
        QVERIFY(QFile::exists(kept) && !QFile::exists(gone) && QFile::exists(untouched));
    }

    void onlyTheCompanysOwnDatabaseIsDeleted()
    {
        TwoCompanies shop;
        const QString letter = shop.write("letter.txt", "Dear Ana"),
                      alias = shop.TestCompany::path("alias.mdb");
        std::filesystem::create_hard_link(shop.otherDatabase().toStdString(), alias.toStdString());
        ForceFolders(GetSpecialFolder(SpecialFolder::Desktop));
        for (const QString &named : {letter, shop.path("missing.mdb"), shop.otherDatabase(), alias}) {
            const bool isOfOther = named == alias || named == shop.otherDatabase();
            const QString file = shop.companyFileFor("Trampa.egd", named),
                          picture = shop.link("Trampa/Images/a");
            const bool existed = QFile::exists(named);
            QVERIFY(CreateShortcut(file, {}, true, false));
            QVERIFY(isOfOther || (!shop.remove(file) && QFile::exists(file)));

            // Whoever insists is rid of the company, and of nothing else.
            QVERIFY(shop.remove(file, {isOfOther ? Answer::None : Answer::Yes, Answer::YesToAll}));
            QCOMPARE(QFile::exists(picture), isOfOther);
            QCOMPARE(QFile::exists(named), existed);
            QCOMPARE(shop.heard.lines.filter(shop.other()).isEmpty(), !isOfOther);
            QVERIFY(shop.heard.lines.contains(LoadText(TextId{1414})) && !QFile::exists(file));
            shop.heard.lines.clear();
        }
    }

    void aCompanyFileThatWasCopiedGoesAlone_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::addColumn<bool>("isLink");
        QTest::newRow("beside") << "" << false;
        QTest::newRow("beside, moved and not opened since") << "antes" << false;
        QTest::newRow("in the data folder") << "datos" << false;
        QTest::newRow("among the recent") << "recientes" << false;
        QTest::newRow("a link") << "enlaces" << true;
    }

    /// The company that keeps its data isn't open.
    void aCompanyFileThatWasCopiedGoesAlone()
    {
        QFETCH(const QString, folder);
        QFETCH(const bool, isLink);
        TwoCompanies shop;
        const QString picture = shop.link("Empresa/Images/a"),
                      copy = shop.TestCompany::path("Empresa (copia).egd");
        QString original = shop.fileName();
        if (isLink) {
            QVERIFY(QFile::link(original, copy));
        } else if (folder.isEmpty()) {
            QVERIFY(QFile::copy(original, copy));
        } else if (folder == "antes") {
            QVERIFY(QFile::copy(original, copy));
            writeFile(original, readFile(original).replace("'Empresa.mdb'", "'/antes/Empresa.mdb'"));
        } else {
            // It lies elsewhere, and names the database in full.
            original = JoinPath(shop.path(folder), "Empresa.egd");
            ForceFolders(folderOf(original));
            const QByteArray inFull = "'" + shop.databaseFile().toUtf8() + "'";
            writeFile(original, readFile(shop.fileName()).replace("'Empresa.mdb'", inFull));
            QVERIFY(QFile::rename(shop.fileName(), copy));
            folder == "datos" ? GetAppOptions().SetPathData(shop.path(folder))
                              : GetAppOptions().SetMRUList({original});
        }
        QVERIFY(shop.remove(copy));
        QVERIFY(!QFile::exists(copy) && QFile::exists(picture) && QFile::exists(shop.databaseFile()));
        QCOMPARE(shop.heard.lines.filter(original).size(), 1);
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(shop.db().Open(original));
        QFile::copy(original, shop.fileName()); // where the fixture looks for it
    }

    void onlyWhoMayDeletesACompanyThatIsNotOpen_data()
    {
        QTest::addColumn<QString>("user");
        QTest::addColumn<QString>("password");
        QTest::addColumn<bool>("deleted");
        QTest::newRow("wrong password") << "ADM"
                                        << "" << false;
        QTest::newRow("without the right") << "BEA"
                                           << "" << false;
        QTest::newRow("administrator") << "ADM"
                                       << "clave" << true;
    }

    void onlyWhoMayDeletesACompanyThatIsNotOpen()
    {
        QFETCH(const QString, user);
        QFETCH(const QString, password);
        QFETCH(const bool, deleted);
        TwoCompanies shop;
        shop.addUser("BEA");
        shop.db().execute("UPDATE Utilisat SET utInfos='4=0' WHERE utID='BEA'");
        shop.db().execute("DROP TABLE UtilLog"); // as in an older company
        QVERIFY(shop.db().ChangePassword("clave"));
        QVERIFY(shop.db().Open(shop.fileName()));
        const QByteArray before = readFile(shop.otherDatabase());

        shop.credentials = {.userCode = user, .password = password};
        const QString other = shop.other();
        QCOMPARE(deleteCompany(other, shop.heard), deleted);
        QCOMPARE(QFile::exists(other), !deleted);
        QVERIFY(deleted || readFile(shop.otherDatabase()) == before);
    }

    void aCopyIsDuplicatedAndDeletedWithoutItsOriginal_data()
    {
        QTest::addColumn<bool>("namesTheOriginal");
        QTest::newRow("copy") << false;
        QTest::newRow("copy of an older company") << true;
    }

    void aCopyIsDuplicatedAndDeletedWithoutItsOriginal()
    {
        QFETCH(const bool, namesTheOriginal);
        TwoCompanies shop;
        shop.db().Close();
        const QString folder = shop.TestCompany::path("copia"), copy = folder + "/Otra.egd";
        ForceFolders(folder);
        QVERIFY(QFile::copy(shop.otherDatabase(), folder + "/Otra.mdb"));
        const QByteArray original = "'" + shop.otherDatabase().toUtf8() + "'";
        writeFile(copy,
                  readFile(shop.other()).replace("'Otra.mdb'", namesTheOriginal ? original : "'Otra.mdb'"));

        QVERIFY(shop.db().Open(shop.other()));
        shop.db().execute("DELETE FROM Client");
        if (namesTheOriginal)
            scriptedPrompts().answers = {Answer::Yes};
        QCOMPARE(TDBHandler(shop.heard).duplicate(copy), Outcome::Copied);
        QCOMPARE(shop.select("SELECT clID FROM Client"), "LUIS");

        QVERIFY(shop.remove(copy));
        QCOMPARE(QDir(folder).entryList(QDir::Files), QStringList());
        QCOMPARE(shop.select("SELECT clID FROM Client"), "LUIS");
    }

    void otherCompaniesKeepTheirLinkedFiles_data()
    {
        QTest::addColumn<QString>("name");
        for (const char *name : {".egd", "..egd", "...egd", "old/Otra.egd", "old/Empresa.egd", "Enlace.egd"})
            QTest::newRow(name) << name;
    }

    void otherCompaniesKeepTheirLinkedFiles()
    {
        QFETCH(QString, name);
        TwoCompanies shop;
        QStringList files;
        for (const char *file : {"logo.png", "Images/a", "../Docs/b", "Otra/Images/c", "Otra/d", "Empresa/e"})
            files << shop.link(file);
        QVERIFY(QFile::link(shop.linked("Otra"), shop.linked("Enlace")));
        GetAppOptions().SetMRUList({shop.fileName()}); // the other is open
        ForceFolders(shop.TestCompany::path("old"));
        const QString database = shop.TestCompany::path("copy.mdb");
        QVERIFY(QFile::copy(shop.databaseFile(), database));

        QVERIFY(shop.remove(shop.companyFileFor(name, database), QList<Answer>(5, Answer::YesToAll)));
        QVERIFY(!QFile::exists(database));
        for (const QString &file : std::as_const(files))
            QVERIFY2(QFile::exists(file), qPrintable(file));
    }

    void aDuplicateEqualsItsSource()
    {
        TwoCompanies shop;
        shop.link("Empresa/Images/logo.png", "theirs");
        shop.link("Empresa/Docs/2010/letter.txt");
        const QString own = shop.link("Otra/Images/logo.png", "ours"), lost = shop.link("Empresa/Docs/a/b");
        shop.link("Otra/Docs/a", "a file where a folder is wanted");
        const Misnamed old(shop.link("Empresa/Docs/España.jpg"));
        const QStringList source = shop.contentOfSource();
        bool anybodyCameIn = false;
        shop.heard.meanwhile = [&] {
            const auto colleague = GetAppDatabaseClass()();
            anybodyCameIn |=
                shop.heard.lines.last() == LoadText(TextId{1941}) && colleague->Open(shop.other());
            return true;
        };

        TDBHandler handler(shop.heard);
        QCOMPARE(handler.duplicate(shop.fileName()), Outcome::Copied);
        QVERIFY(!anybodyCameIn);
        QCOMPARE(shop.contentOfTarget(), source);
        QCOMPARE(shop.contentOfSource(), source);
        QCOMPARE(shop.select("SELECT XXZona FROM Client"), "Norte");
        QVERIFY(!shop.db().GetDictionary().FindColumn("Client", "XXRuta"));
        QCOMPARE(shop.db().CountConnectedUsers(), 1);
        QCOMPARE(GetAppParams().GetCompanyName(), "Ferretería Sol");
        QCOMPARE(shop.headerOf(shop.invoice("ANA", {{"NAIL"}}), "veNumero").right(1), "2");

        QCOMPARE(readFile(own), "ours");
        QVERIFY(QFile::exists(shop.linked("Otra/Docs/2010/letter.txt")));
        QCOMPARE(handler.notCopied(),
                 QStringList({shop.linked("Empresa/Docs/España.jpg"), folderOf(lost).chopped(1)}));
    }

    void aSourceMayBeRefused()
    {
        TwoCompanies shop;
        const QString alias = shop.TestCompany::path("alias.mdb");
        QVERIFY(QFile::link(shop.otherDatabase(), alias));
        for (const QString &same : {shop.other(), shop.companyFileFor("Alias.egd", alias)})
            QCOMPARE(errorOf([&] { TDBHandler::checkSource(same); }), FormatText(TextId{1902}, same));

        const QStringList target = shop.contentOfTarget();
        const auto source = GetAppDatabaseClass()();
        QVERIFY(source->Open(shop.fileName()));
        source->execute("INSERT INTO Utilisat (utID, utNom) VALUES ('BEA', 'Bea')");
        shop.credentials = {.userCode = "ZOE"};
        QCOMPARE(shop.duplicate(), Outcome::SourceRefused);
        QCOMPARE(shop.heard.lines.last(), LoadText(TextId{1911}));

        source->execute("UPDATE AppInfo SET aiVersion='1.0100'");
        const QByteArray bytes = readFile(shop.databaseFile());
        QCOMPARE(shop.duplicate(), Outcome::SourceRefused);
        QCOMPARE(shop.heard.lines.last(), LoadText(TextId{1912}));
        QVERIFY(readFile(shop.databaseFile()) == bytes);
        QCOMPARE(shop.contentOfTarget(), target);
        source->execute("UPDATE AppInfo SET aiVersion=?", {shop.db().Version});
    }

    void nobodyElseMayBeIn()
    {
        TwoCompanies shop;
        shop.addUser("BEA");
        for (const char *visit : {"work", "look"}) {
            const auto colleague = startChild({visit, shop.other()});
            QVERIFY(colleague->waitForReadyRead(-1));
            const QStringList before = shop.contentOfTarget();
            QCOMPARE(shop.duplicate(), Outcome::OthersConnected);
            QVERIFY(!shop.remove(shop.other()) && wasShown(1395));
            QCOMPARE(shop.contentOfTarget(), before);
            colleague->closeWriteChannel();
            QVERIFY(colleague->waitForFinished(-1));
        }
    }

    void aDuplicationIsAllOrNothing_data()
    {
        QTest::addColumn<QString>("mishap");
        QTest::addColumn<int>("stride");
        QTest::newRow("failure") << "failure" << (qEnvironmentVariableIsSet("TARVOS_STORIES") ? 1 : 7);
        QTest::newRow("cancel") << "cancel" << 3;
        QTest::newRow("kill") << "kill" << 47;
        QTest::newRow("full disk") << "full disk" << 150'000;
    }

    void aDuplicationIsAllOrNothing()
    {
        QFETCH(QString, mishap);
        QFETCH(int, stride);
        TwoCompanies shop;
        const QStringList source = shop.contentOfSource(), target = shop.contentOfTarget();
        rlimit usual = {};
        getrlimit(RLIMIT_FSIZE, &usual);
        std::signal(SIGXFSZ, SIG_IGN);

        int mishaps = 0;
        for (int n = 1; shop.contentOfTarget() != source; n += stride, ++mishaps) {
            QCOMPARE(shop.contentOfTarget(), target);
            QCOMPARE(shop.select("SELECT XXRuta FROM Client"), "Norte");
            QVERIFY(shop.db().GetDictionary().FindColumn("Client", "XXRuta") &&
                    !shop.db().GetDictionary().FindColumn("Client", "XXZona"));
            QVERIFY(mishaps < 2000);
            if (mishap == "kill") {
                shop.db().Close();
                QVERIFY(startChild({"die", shop.other(), shop.fileName(), QString::number(n)})
                            ->waitForFinished(-1));
                scriptedPrompts().answers = {Answer::Yes}; // to remove the locks of the dead
                QVERIFY(shop.db().Open());
                continue;
            }
            StatementProbe probe(shop.db().GetConnection());
            probe.failAt(mishap == "failure" ? n : 0);
            shop.heard.meanwhile = [&, calls = 0]() mutable {
                const rlimit small = {rlim_t(n + 50'000), usual.rlim_max};
                if (mishap == "full disk")
                    setrlimit(RLIMIT_FSIZE, &small);
                return mishap != "cancel" || ++calls < n;
            };
            const Outcome outcome = shop.duplicate();
            setrlimit(RLIMIT_FSIZE, &usual);
            probe.failAt(0);
            if (mishap == "full disk") {
                shop.db().Close();
                scriptedPrompts().answers = {Answer::Yes}; // the lock couldn't be given back either
                QVERIFY(shop.db().Open());
            }
            QVERIFY(mishap != "cancel" || outcome != Outcome::Failed);
            QCOMPARE(outcome == Outcome::Copied, shop.contentOfTarget() == source);
        }
        QVERIFY(mishaps > 2);
        QCOMPARE(shop.contentOfSource(), source);
    }
};

TARVOS_TEST(CompanyToolsTest)
#include "CompanyToolsTest.moc"
