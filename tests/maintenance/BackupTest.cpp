#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/rights/ProductRights.h"
#include "maintenance/backup/Restore.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/zip/Zip.h"
#include "platform/database/DatabaseFile.h"
#include "platform/database/SqliteFile.h"
#include "platform/files/Files.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/support/Misnamed.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

namespace {

const BackupParts Everything =
    BackupPart::Data | BackupPart::Reports | BackupPart::Configuration | BackupPart::LinkedFiles;

QString outputOf(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, arguments);
    const bool done = process.waitForFinished(-1) && process.exitCode() == 0;
    return done ? process.readAllStandardOutput().trimmed() : "failed: " + process.readAllStandardOutput();
}

QString put(const QString &folder, const QString &name, const QByteArray &content)
{
    const QString file = JoinPath(folder, name);
    ForceFolders(folderOf(file));
    writeFile(file, content);
    return file;
}

bool backUp(const BackupPlan &plan)
{
    RunLog log;
    return runBackup(plan, log);
}

bool restore(const QString &archive, const QString &folder, BackupParts parts = BackupPart::Data)
{
    RunLog log;
    return runRestore({.archiveFile = archive, .parts = parts, .dataFolder = folder}, log);
}

void overwrite(const QString &fileName, qint64 position, const QByteArray &bytes)
{
    QFile file(fileName);
    CHECK_INVARIANT(file.open(QIODevice::ReadWrite) && file.seek(position) && file.write(bytes) > 0);
}

/// Adds an executable entry, whose name and announced size need not be possible.
void plant(const QString &archive, const QString &name, qint64 announcedSize = 7)
{
    constexpr char Script[] = R"(
import sys, zipfile
with zipfile.ZipFile(sys.argv[1], "a") as archive:
    entry = zipfile.ZipInfo(sys.argv[2])
    entry.external_attr = 0o100755 << 16
    archive.writestr(entry, "planted")
    entry.file_size = int(sys.argv[3])
)";
    CHECK_INVARIANT(
        outputOf("python3", {"-c", Script, archive, name, QString::number(announcedSize)}).isEmpty());
}

/// Replaces the archive by one with the same description, and these as its company file and database.
void repack(const QString &archive, const QString &companyFile, const QString &database)
{
    writeZip(archive, {{companyFile, "PathData/Empresa.egd"}, {database, "PathData/Empresa.mdb"}},
             readBackupDescriptor(archive).toText());
}

/// A user with a box of disks, which are folders. He answers a request for a disk by putting in the next of
/// `toInsert`, and gives up when there is none left.
class DiskJockey : public ScriptedPrompts {
public:
    DiskJockey(QString box, qint64 capacity)
        : box_(std::move(box)), capacity_(capacity), former_(installPrompts(this))
    {
        insert(1);
    }
    ~DiskJockey() override { installPrompts(former_); }

    QList<int> toInsert;

    QString disk(int number) const { return box_ + "/disk" + QString::number(number); }
    QString archive() const { return box_ + "/drive/Empresa.zip"; }
    RemovableDrive drive() const
    {
        return {.folder = box_ + "/drive",
                .freeSpace = [this] { return capacity_ - QFileInfo(archive()).size(); }};
    }
    void insert(int number) const
    {
        ForceFolders(disk(number));
        QFile::remove(drive().folder);
        QFile::link(disk(number), drive().folder);
    }

    Answer show(const Message &message) override
    {
        if (message.buttons != (Answer::Ok | Answer::Cancel))
            return ScriptedPrompts::show(message);
        shown << message.text;
        if (toInsert.isEmpty())
            return Answer::Cancel;
        insert(toInsert.takeFirst());
        return Answer::Ok;
    }

private:
    QString box_;
    qint64 capacity_;
    Prompts *former_;
};

} // namespace

class BackupTest : public QObject {
    Q_OBJECT

public:
    /// "work company", or "restore archive folder microseconds": it dies so long after the last file is
    /// unpacked.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        if (arguments[0] == "work") {
            TestCompany::open(GetAppDatabase(), arguments[1], "BEA");
            QTextStream(stdout) << "in" << Qt::endl;
            QTextStream(stdin).readLine();
            FreeAppDatabase();
            return 0;
        }
        RunLog log;
        log.OnProgress = [&, armed = false](const RunProgress &progress) mutable {
            if (progress.totalPercent == 100 && !std::exchange(armed, true))
                ualarm(arguments[3].toInt(), 0);
            return true;
        };
        const bool done = runRestore(
            {.archiveFile = arguments[1], .dataFolder = arguments[2], .replacesCompany = true}, log);
        std::signal(SIGALRM, SIG_IGN);
        return done ? 0 : 1;
    }

private slots:
    void aCompanyOpensInAnotherFolderWithTheSameRows()
    {
        MaintenanceShop shop;
        const QStringList rows = shop.content();
        shop.backUp();
        QCOMPARE(outputOf("unzip", {"-Z1", shop.archive()}), "PathData/Empresa.egd\nPathData/Empresa.mdb");
        const QString comment = outputOf("unzip", {"-z", shop.archive()}).remove('\r');
        QVERIFY2(comment.contains("\nDBFileName=Empresa.egd\nPath=" + folderOf(shop.fileName()) +
                                  "\nDatabaseType=Access\nIncludeData=Yes\nDate=15/03/2010\nTime="),
                 qPrintable(comment));
        QCOMPARE(GetAppOptions().LastZipNameSaved(), shop.archive());
        QVERIFY(readFile(GetAppOptions().PathBackup() + "/Backup.Log").contains("Ficheros copiados: 2"));

        shop.customer("NEW");
        QVERIFY(restore(shop.archive(), shop.path("otra/año")));
        QVERIFY(openRestoredCompany(shop.path("otra/año/Empresa.egd")));
        QCOMPARE(shop.db().GetConnection().fileName(), shop.path("otra/año/Empresa.mdb"));
        QCOMPARE(shop.content(), rows);
        QCOMPARE(scriptedPrompts().shown.join('|'), "");
    }

    void eachFileGoesBackToWhereItBelongs()
    {
        MaintenanceShop shop;
        TAppOptions &options = GetAppOptions();
        // The company lies inside the folder of the models, and that of the forms begins like that of the
        // formats.
        options.SetPathUseDefault(false);
        options.SetPathReport(folderOf(shop.fileName()));
        const QStringList files{put(options.PathReport(), "Facturas/Mía.rtu", "model"),
                                put(options.GetPathFormat(), "a.ini", "format"),
                                put(options.GetPathForm(), "a.ini", ""),
                                put(options.PathLinkedFile(), "Empresa/PathData/logo.mdb", "logo")};
        put(options.PathReport(), "Facturas/Shipped.rtm", "shipped");
        put(options.PathLinkedFile(), "Otra/logo", "theirs");
        options.SaveToFile();
        shop.backUp(Everything);
        QCOMPARE(outputOf("unzip", {"-Z1", shop.archive()}).split('\n').filter("Path").size(), 7);
        QVERIFY(!QFile::permissions(shop.archive()).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));

        for (const QString &file : files)
            QFile::remove(file);
        options.SetShowTips(false);
        options.SetPathBackup(shop.path("elsewhere"));
        options.SaveToFile();
        QVERIFY(restore(shop.archive(), {}, BackupPart::Reports));
        QVERIFY(QFile::exists(files[0]) && !QFile::exists(files[1]) && shop.db().GetConnected());

        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(restore(shop.archive(), shop.path("nueva"), Everything));
        QCOMPARE(readFile(files[0]) + readFile(files[1]) + readFile(files[2]) + readFile(files[3]),
                 "modelformatlogo");
        QVERIFY(shop.has("nueva/Empresa.mdb"));
        QVERIFY(readFile(options.OptionsFile() + ".old").contains("ShowTips"));
        reloadRestoredOptions();
        QVERIFY(options.ShowTips());
        QCOMPARE(options.PathBackup(), shop.path("elsewhere"));
    }

    void aFileAndALinkToItAreBothRestored()
    {
        MaintenanceShop shop;
        const QString file = put(GetAppOptions().PathLinkedFile(), "Empresa/logo", "saved");
        QVERIFY(QFile::link(file, file + "-link"));
        shop.backUp(Everything);
        writeFile(file, "changed");

        scriptedPrompts().answers = {Answer::YesToAll};
        QVERIFY(
            restore(shop.archive(), folderOf(shop.fileName()), BackupPart::Data | BackupPart::LinkedFiles));
        QCOMPARE(readFile(file + "-link"), "saved");
    }

    void aNameFromAnOldArchiveIsPackedAsItWasMeant()
    {
        MaintenanceShop shop;
        const QString folder = GetAppOptions().PathLinkedFile() + "/Empresa/Images";
        const Misnamed picture(put(folder, "España.jpg", "old"));
        put(folder, "España.jpg", "new");
        put(folder, "Año/a.jpg", "inside");
        QVERIFY(QFile::link(folder, folder + "/Año/back"));
        const Misnamed year(folder + "/Año");
        shop.backUp(Everything);

        scriptedPrompts().answers = {Answer::YesToAll};
        QVERIFY(restore(shop.archive(), shop.path("nueva"), BackupPart::Data | BackupPart::LinkedFiles));
        QCOMPARE(readFile(folder + "/España.jpg"), "new");
        QCOMPARE(readFile(folder + "/España1.jpg"), "old");
        QCOMPARE(readFile(folder + "/Año/a.jpg"), "inside");
    }

    void aBackupWaitsForTheOthersToLeave()
    {
        MaintenanceShop shop;
        shop.addUser("BEA");
        shop.backUp();
        shop.invoice("ANA", {{"BOLT", 1, 5}});
        const QStringList before = filesIn(shop.path("copias"));
        const auto colleague = startChild({"work", shop.fileName()});
        QVERIFY(colleague->waitForReadyRead(-1));

        QVERIFY(!backUp(shop.plan()));
        QVERIFY(scriptedPrompts().takeShown().join("").contains("(BEA), en el equipo"));
        QCOMPARE(filesIn(shop.path("copias")), before);
        QVERIFY(!restore(shop.archive(), folderOf(shop.fileName())));

        colleague->closeWriteChannel();
        QVERIFY(colleague->waitForFinished(-1));
        QVERIFY(backUp(shop.plan()));
        writeFile(shop.databaseFile(), "ruined");
        scriptedPrompts().answers = {Answer::Yes, Answer::YesToAll};
        QVERIFY(restore(shop.archive(), folderOf(shop.fileName())));
        shop.reopen();
        QCOMPARE(shop.owedBy("ANA"), "28.65"_eur);
        QCOMPARE(shop.disagreements(), QStringList());
    }

    void aBackupThatFailsLeavesThePreviousOne()
    {
        MaintenanceShop shop;
        shop.backUp();
        const QStringList before = filesIn(shop.path("copias"));
        for (int stopAt = 0; stopAt < 8; ++stopAt) {
            RunLog log;
            log.OnProgress = [calls = 0, stopAt](const RunProgress &) mutable { return calls++ < stopAt; };
            QVERIFY(!runBackup(shop.plan(), log));
            QCOMPARE(filesIn(shop.path("copias")), before);
        }

        const QString linked = put(GetAppOptions().PathLinkedFile(), "Empresa/foto", shop.noise(1'000'000));
        RunLog log;
        log.OnProgress = [&](const RunProgress &progress) {
            if (progress.file == linked && progress.filePercent > 50)
                QFile::resize(linked, 900'000);
            return true;
        };
        QVERIFY(!runBackup(shop.plan(Everything), log));
        QVERIFY(!backUp(shop.plan(BackupPart::Reports))); // there are none

        // Damage that doesn't keep the company from opening
        const QByteArray sound = readFile(shop.databaseFile());
        overwrite(shop.databaseFile(), sound.lastIndexOf("BOLT"), "ZZZZ");
        overwrite(shop.databaseFile(), 36, QByteArray("\0\0\0\7", 4));
        scriptedPrompts().reset();
        QVERIFY(!backUp(shop.plan()));
        QVERIFY(scriptedPrompts().shown.join(' ').contains(
            DatabaseError(DatabaseError::Damaged, shop.databaseFile()).message()));
        QFile::remove(shop.databaseFile());
        QVERIFY(!backUp(shop.plan()) && wasShown(1286));
        QCOMPARE(filesIn(shop.path("copias")), before);
        writeFile(shop.databaseFile(), sound);
    }

    void onlyAUserWithTheRightGetsTheData()
    {
        MaintenanceShop shop;
        shop.addUser("BEA");
        shop.db().execute("UPDATE Utilisat SET utInfos=? WHERE utID='BEA'",
                          {QString("%1=0").arg(Right::Backup)});
        SetAppDatabaseCreatedHandler([](TAppDatabase &database) {
            database.OnLogin = [](TAppDatabase &opened) {
                return opened.Login({.userCode = "BEA"}, loTryGiven);
            };
        });
        QVERIFY(!backUp(shop.plan()));
        SetAppDatabaseCreatedHandler({});
        QVERIFY(!backUp(shop.plan()) && wasShown(1325));
        QVERIFY(!QFile::exists(shop.archive()));
    }

    void anOlderCompanyIsBackedUpBeforeItsUpgrade()
    {
        MaintenanceShop shop;
        shop.db().execute("UPDATE AppInfo SET aiVersion='1.0180'");
        shop.db().execute("DROP TABLE UtilLog"); // it didn't have one yet
        shop.db().Close();
        const QByteArray before = readFile(shop.databaseFile());
        QVERIFY2(backUp(shop.plan()), qPrintable(scriptedPrompts().shown.join('\n')));
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());

        // Working in it still takes the upgrade.
        QVERIFY(!shop.db().Open(shop.fileName()) && wasShown(1510));
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(shop.db().Open(shop.fileName()));
        QVERIFY(readFile(shop.databaseFile()) != before);
        scriptedPrompts().answers = {Answer::YesToAll};
        QVERIFY(restore(shop.archive(), folderOf(shop.fileName())));
        QVERIFY(!shop.db().Open(shop.fileName()) && wasShown(1510));
        scriptedPrompts().answers = {Answer::Yes};
    }

    void whoKeepsADamagedCompanyReadsNothingOfPasswords()
    {
        MaintenanceShop shop;
        shop.backUp();
        shop.db().Close();
        const QByteArray sound = readFile(shop.databaseFile());
        writeFile(shop.databaseFile(), "ruined");
        QVERIFY(!restore(shop.archive(), folderOf(shop.fileName())));
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        writeFile(shop.databaseFile(), sound);
    }

    void aMovedCompanyIsBackedUpWithTheDatabaseBesideIt()
    {
        MaintenanceShop shop;
        shop.db().Close();
        const QByteArray describing = readFile(shop.fileName()).replace("Empresa.mdb", "gone/Vieja.mdb");
        const QString moved = put(shop.path("movida"), "Empresa.egd", describing);
        DatabaseFile::copy(shop.databaseFile(), shop.path("movida/Empresa.mdb"));
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(backUp({.companyFile = moved, .archiveFile = shop.archive()}));
        QVERIFY(restore(shop.archive(), shop.path("otra")));
        QCOMPARE(readCompanyFile(shop.path("otra/Empresa.egd")).DatabaseName, shop.path("otra/Empresa.mdb"));
    }

    void aSecondFolderSparesTheLinkedFilesOfTheFirst()
    {
        MaintenanceShop shop;
        const QString changed = put(GetAppOptions().PathLinkedFile(), "Empresa/letter", "saved"),
                      lost = put(GetAppOptions().PathLinkedFile(), "Empresa/logo", "saved");
        shop.backUp(Everything);
        writeFile(changed, "today's");
        QFile::remove(lost);
        QVERIFY(restore(shop.archive(), shop.path("otra"), BackupPart::Data | BackupPart::LinkedFiles));
        QCOMPARE(readFile(changed) + ' ' + readFile(lost), "today's saved");
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void whoKeepsHisCompanyKeepsItsLinkedFiles()
    {
        MaintenanceShop shop;
        const QString letter = put(GetAppOptions().PathLinkedFile(), "Empresa/letter", "saved");
        shop.backUp(Everything);
        writeFile(letter, "today's");
        const auto restoreAnswering = [&](const QList<Answer> &answers) {
            scriptedPrompts().answers = answers;
            return restore(shop.archive(), folderOf(shop.fileName()),
                           BackupPart::Data | BackupPart::LinkedFiles);
        };
        QVERIFY(restoreAnswering({Answer::No}));
        QCOMPARE(readFile(letter), "today's");
        // A copy that is put aside shares them with the company.
        putAside(shop.fileName(), true);
        QVERIFY(restoreAnswering({Answer::Yes}));
        QCOMPARE(readFile(letter), "today's");
        putAside(shop.fileName(), false);
        QVERIFY(restoreAnswering({Answer::Yes}));
        QCOMPARE(readFile(letter), "saved");
    }

    void whoCannotEnterACompanyRestoresElsewhere()
    {
        MaintenanceShop shop;
        shop.backUp();
        shop.addUser("BEA");
        shop.customer("NEW");
        QVERIFY(shop.db().ChangePassword("clave"));
        shop.db().OnLogin = {};
        shop.db().Close();
        // A crash has left her session.
        const auto company = GetAppDatabaseClass()();
        QVERIFY(company->Open(shop.fileName()));
        company->execute("UPDATE Utilisat SET utConnecte=?, utInfos=?",
                         {true, QString("%1=0").arg(Right::Restore)});
        company->Close();
        const QByteArray before = readFile(shop.databaseFile());

        for (const QString user : {"ADM", "BEA"}) {
            shop.credentials = {.userCode = user};
            QVERIFY(!restore(shop.archive(), folderOf(shop.fileName())));
            QVERIFY(scriptedPrompts().takeShown().last().contains("en otra carpeta"));
            QVERIFY(readFile(shop.databaseFile()) == before);
        }
        QVERIFY(restore(shop.archive(), shop.path("otra")));
        scriptedPrompts().answers = {Answer::YesToAll};
        shop.credentials = {.userCode = "ADM", .password = "clave"};
        QVERIFY(restore(shop.archive(), folderOf(shop.fileName())));
        shop.reopen();
        QCOMPARE(shop.select("SELECT clID FROM Client"), "ANA");
    }

    void aRestoreSaysWhichDatabaseItLeaves()
    {
        MaintenanceShop shop;
        shop.backUp();
        shop.customer("NEW");
        shop.db().Close();
        // A computer on its own, whose company file names the database that everybody uses
        const QByteArray shared = "'" + shop.databaseFile().toUtf8() + "'";
        const QString file = put(shop.path("local"), "Empresa.egd",
                                 readFile(shop.fileName()).replace("'Empresa.mdb'", shared));
        const QString second = shop.path("local/Empresa.mdb");

        scriptedPrompts().answers = {Answer::No};
        QVERIFY(!restore(shop.archive(), shop.path("local")));
        const QString warning = scriptedPrompts().takeShown().join('|');
        QVERIFY2(warning.contains(shop.databaseFile()) && warning.contains(second), qPrintable(warning));
        QVERIFY(!QFile::exists(second) && readFile(file).contains(shared));

        scriptedPrompts().answers = {Answer::Yes, Answer::Yes};
        QVERIFY(restore(shop.archive(), shop.path("local")));
        QVERIFY(openRestoredCompany(file));
        QCOMPARE(shop.db().DatabaseName(), second);
        QCOMPARE(shop.select("SELECT clID FROM Client"), "ANA");
        shop.reopen();
        QCOMPARE(shop.select("SELECT COUNT(*) FROM Client"), "2");
    }

    void aRestoreThatFailsChangesNothing_data()
    {
        QTest::addColumn<QString>("fault");
        for (const char *fault :
             {"flipped byte", "cut short", "no database", "unsound database", "folder in the way",
              "cancelled", "../out", "PathData/../../out", "PathLinkedFile/..\\out", "/out"})
            QTest::newRow(fault) << fault;
    }

    void aRestoreThatFailsChangesNothing()
    {
        QFETCH(const QString, fault);
        MaintenanceShop shop;
        const QString linked = GetAppOptions().PathLinkedFile(), folder = shop.path("datos/a");
        const QString logo = put(linked, "Empresa/logo", shop.noise(5000));
        shop.backUp(Everything);
        QVERIFY(restore(shop.archive(), folder));
        QVERIFY(backUp(
            {.parts = Everything, .companyFile = folder + "/Empresa.egd", .archiveFile = shop.archive()}));
        writeFile(logo, "newer");

        QList<ZipItem> items{{shop.fileName(), "PathData/Empresa.egd"},
                             {shop.fileName(), "PathLinkedFile/Empresa/logo"},
                             {shop.fileName(), "PathLinkedFile/Empresa/new/one"}};
        const auto repackWith = [&](const QList<ZipItem> &more) {
            writeZip(shop.archive(), items + more, readBackupDescriptor(shop.archive()).toText());
        };
        scriptedPrompts().answers = {Answer::YesToAll};
        if (fault == "flipped byte")
            overwrite(shop.archive(), QFileInfo(shop.archive()).size() - 2000, "flip");
        else if (fault == "cut short")
            QFile::resize(shop.archive(), QFileInfo(shop.archive()).size() - 10);
        else if (fault == "no database")
            repackWith({});
        else if (fault == "unsound database")
            repackWith({{shop.fileName(), "PathData/Empresa.mdb"}});
        else if (fault == "folder in the way")
            QVERIFY(QFile::remove(logo) && ForceFolders(logo));
        else if (fault == "cancelled")
            scriptedPrompts().answers = {Answer::Yes, Answer::Cancel};
        else
            repackWith({{shop.databaseFile(), "PathData/Empresa.mdb"}, {shop.fileName(), fault}});

        QFile::remove(GetAppOptions().PathBackup() + "/Restore.Log");
        const QStringList before = filesIn(shop.path({}));
        QVERIFY(!restore(shop.archive(), folder, Everything));
        QVERIFY(QFile::remove(GetAppOptions().PathBackup() + "/Restore.Log"));
        QCOMPARE(filesIn(shop.path({})), before);
        QVERIFY(!FolderExists(linked + "/Empresa/new"));
    }

    void onlyACompanyThatCanBeOpenedIsRestored_data()
    {
        QTest::addColumn<QString>("change");
        QTest::addColumn<QString>("refusal");
        const auto row = [](const char *change, const QString &refusal) {
            QTest::newRow(change) << change << refusal;
        };
        const QString foreign = DatabaseError(DatabaseError::NotOurs).message();
        row("PRAGMA application_id=0; DROP TABLE AppInfo", foreign);
        row("DROP TABLE AppInfo", foreign);
        row("DROP TABLE Echeance", foreign);
        row("UPDATE AppInfo SET aiVersion='1.0180'; DROP TABLE Client", foreign);
        row("UPDATE AppInfo SET aiVersion='1.01b'", foreign);
        row("UPDATE AppInfo SET aiVersion='9.0'", LoadText(TextId{610}));
        row("UPDATE AppInfo SET aiLevel=99", LoadText(TextId{1511}));
        row("UPDATE AppInfo SET aiVersion='1.0189'; DROP TABLE EchCSB", "");
        row("PRAGMA application_id=0; UPDATE Utilisat SET utConnecte=-1", "");
    }

    void onlyACompanyThatCanBeOpenedIsRestored()
    {
        QFETCH(const QString, change);
        QFETCH(const QString, refusal);
        MaintenanceShop shop;
        shop.backUp();
        const QString other = shop.path("other.db"), folder = shop.path("otra");
        QVERIFY(restore(shop.archive(), folder));
        shop.reopen();
        QVERIFY(shop.db().LockApplication());
        DatabaseFile::copy(shop.databaseFile(), other);
        QVERIFY(shop.db().UnlockApplication());
        for (SqliteFile file(other, SqliteFile::Existing); const QString &statement : change.split(';'))
            file.run(statement);
        repack(shop.archive(), shop.fileName(), other);

        const QStringList before = filesIn(folder);
        scriptedPrompts().answers = {Answer::YesToAll};
        QCOMPARE(restore(shop.archive(), folder), refusal.isEmpty());
        QVERIFY2(scriptedPrompts().shown.last().contains(refusal),
                 qPrintable(scriptedPrompts().shown.last()));
        QCOMPARE(filesIn(folder) == before, !refusal.isEmpty());
    }

    void otherFilesForTheRestoreFolderAreNamedFirst()
    {
        MaintenanceShop shop;
        QFile::setPermissions(shop.fileName(), QFile::permissions(shop.fileName()) | QFile::ExeOwner);
        shop.backUp();
        const QStringList others{".bash_aliases", ".config/autostart/x.desktop"};
        plant(shop.archive(), others[0]);
        plant(shop.archive(), "PathData/" + others[1]);
        const QDir home(shop.path("casa"));

        QVERIFY(restore(shop.archive(), home.path()));
        QCOMPARE(home.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                 (QStringList{"Empresa.egd", "Empresa.mdb"}));
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        QVERIFY(scriptedPrompts().shown[0].contains(others.join('\n')));

        QFile::setPermissions(home.filePath("Empresa.mdb"), QFile::permissions(shop.fileName()));
        scriptedPrompts().answers = {Answer::Yes, Answer::YesToAll};
        QVERIFY(restore(shop.archive(), home.path()));
        QCOMPARE(readFile(home.filePath(others[1])), "planted");
        for (const QString &name : others + QStringList{"Empresa.egd", "Empresa.mdb"})
            QVERIFY2(!QFileInfo(home.filePath(name)).isExecutable(), qPrintable(name));
    }

    void aFileOfTheBackupFolderIsNotReplacedUnasked()
    {
        MaintenanceShop shop;
        shop.backUp();
        const QString theirs = put(GetAppOptions().PathBackup(), "Otra.zip", "theirs");
        plant(shop.archive(), "PathBackup/Otra.zip");

        // Yes to all of his own company's files says nothing about this one.
        scriptedPrompts().answers = {Answer::YesToAll};
        QVERIFY(restore(shop.archive(), folderOf(shop.fileName())));
        QCOMPARE(readFile(theirs), "theirs");
        QCOMPARE(scriptedPrompts().shown.last(), FormatText(TextId{1087}, theirs));

        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(restore(shop.archive(), shop.path("otra")));
        QCOMPARE(readFile(theirs), "planted");
    }

    void anotherCompanyInTheFolderStaysAsItIs_data()
    {
        QTest::addColumn<QString>("planted");
        for (const char *name :
             {"PathData/Otra.mdb", "Otra.egd", "PathData/otra.MDB", "PathData/a\\..\\Otra.mdb",
              "PathData/Otra.mdb-journal", "PathReport/Otra.mdb", "PathLinkedFile/Empresa/../Otra.mdb"})
            QTest::newRow(name) << name;
    }

    void anotherCompanyInTheFolderStaysAsItIs()
    {
        QFETCH(const QString, planted);
        MaintenanceShop shop;
        const QString folder = folderOf(shop.fileName());
        GetAppOptions().SetPathUseDefault(false);
        GetAppOptions().SetPathReport(folder);
        GetAppOptions().SetPathLinkedFile(folder);
        shop.backUp();
        put(folder, "Otra.egd", "theirs");
        put(folder, "Otra.mdb", "theirs");
        plant(shop.archive(), planted);

        const auto theirs = [&] { return filesIn(folder).filter("otra.", Qt::CaseInsensitive); };
        const QStringList before = theirs();
        scriptedPrompts().answers = {Answer::Yes, Answer::YesToAll, Answer::YesToAll};
        QVERIFY(restore(shop.archive(), folder, Everything));
        QCOMPARE(theirs(), before);
        QVERIFY(readFile(GetAppOptions().PathBackup() + "/Restore.Log").contains("No se restaura"));
    }

    void whatCannotFitIsRefusedAtOnce_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<qint64>("size");
        QTest::addColumn<QString>("refusal");
        const QString impossible = "No se puede restaurar el fichero";
        QTest::newRow("deep") << QString("a/").repeated(2500) + 'x' << 7LL << impossible;
        QTest::newRow("long") << QString(128, u'ñ') << 7LL << impossible;
        QTest::newRow("larger than the disk") << "x" << (1LL << 62) << "espacio";
        QTest::newRow("padded company file") << "" << 11'000'000LL << impossible;
    }

    void whatCannotFitIsRefusedAtOnce()
    {
        QFETCH(const QString, name);
        QFETCH(const qint64, size);
        QFETCH(const QString, refusal);
        MaintenanceShop shop;
        shop.backUp();
        if (name.isEmpty()) {
            const QByteArray padded = readFile(shop.fileName()).leftJustified(size, ' ');
            repack(shop.archive(), put(shop.path({}), "padded", padded), shop.databaseFile());
        } else {
            plant(shop.archive(), "PathData/" + name, size);
        }
        QVERIFY(!restore(shop.archive(), shop.path("otra")));
        const QString shown = scriptedPrompts().shown.join('|');
        QVERIFY2(shown.contains(refusal) && !shown.contains('|') && shown.size() < 400,
                 qPrintable(shown.left(400)));
        QVERIFY(!FolderExists(shop.path("otra")));
    }

    void aFileThatTheUserKeepsStays()
    {
        MaintenanceShop shop;
        shop.backUp();
        shop.customer("NEW");
        RunLog log;
        QVERIFY(runRestore({.archiveFile = shop.archive(),
                            .parts = BackupPart::Data,
                            .dataFolder = folderOf(shop.fileName())},
                           log));
        QVERIFY(!log.caveat.isEmpty());
        shop.reopen();
        QCOMPARE(shop.select("SELECT clID FROM Client ORDER BY clID"), "ANA|NEW");
    }

    void aKilledRestoreLeavesOneWholeCompany()
    {
        MaintenanceShop shop;
        shop.backUp();
        shop.customer("NEW");
        shop.db().Close();
        int deaths = 0;
        for (int delay = 200;; delay += delay / 2) {
            // The database is there, but the company file has been lost.
            const QString folder = shop.path(QString::number(delay));
            ForceFolders(folder);
            DatabaseFile::copy(shop.databaseFile(), folder + "/Empresa.mdb");
            const auto child = startChild(
                {"restore", shop.archive(), folder, QString::number(delay < 1'000'000 ? delay : 0)});
            QVERIFY(child->waitForFinished(-1));

            DatabaseFile::verify(folder + "/Empresa.mdb");
            Connection connection;
            connection.open(connectionStringFor(FileSource{folder + "/Empresa.mdb"}));
            const bool isRestored = connection.value("SELECT COUNT(*) FROM Client").toInt() == 1;
            if (QFile::exists(folder + "/Empresa.egd")) {
                QVERIFY(isRestored);
                QCOMPARE(readCompanyFile(folder + "/Empresa.egd").DatabaseName, folder + "/Empresa.mdb");
            }
            if (child->exitStatus() == QProcess::NormalExit) {
                QVERIFY(child->exitCode() == 0 && isRestored);
                break;
            }
            ++deaths;

            connection.close();
            scriptedPrompts().answers = {Answer::YesToAll};
            QVERIFY(restore(shop.archive(), folder));
            QCOMPARE(QDir(folder).entryList(QDir::Files), (QStringList{"Empresa.egd", "Empresa.mdb"}));
        }
        QVERIFY(deaths > 0);
    }

    void aFullDiskKeepsThePreviousArchive()
    {
        MaintenanceShop shop;
        shop.backUp();
        const QStringList before = filesIn(folderOf(shop.archive()));
        put(GetAppOptions().PathLinkedFile(), "Empresa/photo", shop.noise(3'000'000));

        rlimit usual = {};
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit small = {2'000'000, usual.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &small);
        const bool done = backUp(shop.plan(Everything));
        setrlimit(RLIMIT_FSIZE, &usual);

        QVERIFY(!done);
        const QString shown = scriptedPrompts().shown.join('|');
        QVERIFY2(shown.endsWith("Empresa.zip»: " + qt_error_string(EFBIG)), qPrintable(shown));
        QCOMPARE(filesIn(folderOf(shop.archive())), before);
    }

    void aBackupSpansDisks()
    {
        MaintenanceShop shop;
        const QString photo = put(GetAppOptions().PathLinkedFile(), "Empresa/a", shop.noise(1'500'000));
        put(GetAppOptions().PathLinkedFile(), "Empresa/b", shop.noise(1'100'000));
        const QStringList linked = filesIn(GetAppOptions().PathLinkedFile());
        DiskJockey user(shop.path("box"), 1'200'000);
        const BackupPlan plan{.parts = Everything, .companyFile = shop.fileName(), .removable = user.drive()};

        QVERIFY(!backUp(plan)); // he has only one disk
        QCOMPARE(filesIn(user.disk(1)), QStringList());

        // He forgets to change the first disk, and the third holds an older archive.
        put(user.disk(9), "Empresa.zip", "a stranger");
        put(user.disk(3), "Empresa.zip", "oldest");
        user.toInsert = {1, 2, 3};
        user.answers = {Answer::Yes};
        QVERIFY(backUp(plan));
        for (const int number : {1, 2, 3})
            QVERIFY(QFileInfo(user.disk(number) + "/Empresa.zip").size() <= 1'200'000);

        // Other programs read it too, under their names for the pieces.
        QFile::copy(user.disk(1) + "/Empresa.zip", shop.path("x.z01"));
        QFile::copy(user.disk(2) + "/Empresa.zip", shop.path("x.z02"));
        QFile::copy(user.disk(3) + "/Empresa.zip", shop.path("x.zip"));
        outputOf("zip", {"-q", "-F", shop.path("x.zip"), "--out", shop.path("whole.zip")});
        QVERIFY(outputOf("unzip", {"-tq", shop.path("whole.zip")}).startsWith("No errors"));

        QDir(folderOf(photo)).removeRecursively();
        user.insert(2);
        QCOMPARE(errorOf([&] { readBackupDescriptor(user.archive()); }), LoadText(TextId{1061}));
        user.insert(3);
        user.toInsert = {2, 9, 1, 2, 3};
        QVERIFY(restore(user.archive(), shop.path("otra"), BackupPart::Data | BackupPart::LinkedFiles));
        QCOMPARE(filesIn(GetAppOptions().PathLinkedFile()), linked);
        QVERIFY(user.toInsert.isEmpty());
    }

    void theServerGetsItsNamesQuoted()
    {
        QCOMPARE(ServerSQL::backup("a]b", ServerSQL::path(R"(D:\O'Neil)", "VelBat.Bak1")),
                 R"(BACKUP DATABASE [a]]b] TO DISK = 'D:\O''Neil\VelBat.Bak1' WITH INIT)");
        const QStringList files{R"(Sol | C:\Data\Sol.mdf )", "no file", R"(Sol_log|C:\Data\Sol.ldf)"};
        QCOMPARE(ServerSQL::restore("Sol", "x", {}, files),
                 "RESTORE DATABASE [Sol] FROM DISK = 'x' WITH REPLACE");
        QCOMPARE(ServerSQL::restore("Sol", "x", "/sql", files),
                 "RESTORE DATABASE [Sol] FROM DISK = 'x' WITH MOVE 'Sol' TO '/sql/Sol.mdf', "
                 "MOVE 'Sol_log' TO '/sql/Sol.ldf', REPLACE");
        QVERIFY(!errorOf([] { ServerSQL::restore("Sol", "x", "/sql", {}); }).isEmpty());
        QCOMPARE(ServerSQL::shrink("Sol"), "DBCC SHRINKDATABASE ([Sol])");

        const BackupDescriptor written{
            .DBFileName = "Sol.egd",
            .onServer = true,
            .server = {.server = "S\nIncludeReport=Yes", .database = "Sol", .password = "secret"},
            .LogicalFiles = QStringList(12, "a|b=c"),
            .parts = BackupPart::Data};
        QVERIFY(!written.toText().contains("secret"));
        const auto read =
            BackupDescriptor::fromText(written.toText().replace("DatabaseName", "DATABASENAME"));
        QVERIFY(read.onServer && read.parts == BackupPart::Data && read.server.database == "Sol");
        QCOMPARE(read.LogicalFiles, QStringList(11, "a|b=c"));
    }

    void theServerLetsEverybodyInAgain()
    {
        QStringList statements;
        const RunStatement modernServer = [&](const QString &sql, std::chrono::seconds) {
            statements << sql;
            if (!sql.startsWith("ALTER"))
                throw DatabaseError(DatabaseError::Other, {}, sql.contains("sp_dboption") ? 2812 : 7919);
        };
        const auto repair = [&] { modernServer(ServerSQL::repair("Sol"), {}); };
        QVERIFY(!errorOf([&] { asSingleUser(modernServer, "Sol", repair); }).isEmpty());
        QCOMPARE(statements, QStringList({"exec sp_dboption [Sol],'Single User','True'",
                                          "ALTER DATABASE [Sol] SET SINGLE_USER WITH NO_WAIT",
                                          "DBCC CHECKDB ([Sol], REPAIR_ALLOW_DATA_LOSS) WITH NO_INFOMSGS",
                                          "exec sp_dboption [Sol],'Single User','False'",
                                          "ALTER DATABASE [Sol] SET MULTI_USER"}));
    }
};

TARVOS_TEST(BackupTest)
#include "BackupTest.moc"
