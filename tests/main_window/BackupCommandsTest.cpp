#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/rights/UserRights.h"
#include "main_window/Program.h"
#include "main_window/frame/MainWindow.h"
#include "platform/database/Connection.h"
#include "platform/database/ConnectionString.h"
#include "platform/files/Files.h"
#include "platform/values/Value.h"
#include "screens/windows/WizardDialog.h"
#include "tests/foundation/Installation.h"
#include "tests/foundation/TestCompany.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QDir>
#include <QPushButton>

namespace {

/// The main window of a user with the company "Sol", which isn't open yet.
struct Office {
    Office()
    {
        registerProgram();
        scriptedPrompts().reset();
        GetAppOptionsVy().SetShowHomePage(false);
        GetAppOptions().SetBackupDays({});
        TestCompany::make(GetAppDatabaseADO(), company);
        FreeAppDatabase();
        MainWindow().show();
        desk.emplace(navigatorArea());
    }
    ~Office()
    {
        desk.reset();
        FreeMainWindow();
    }

    /// Goes through it to its end. A restore takes that archive, and puts it into `folder` if one is given.
    void runWizard(const QString &action, const QString &archive = {}, const QString &folder = {})
    {
        desk->inDialog([&] {
            const Wizard &wizard = desk->front<TfrmWizard>().wizard();
            QVERIFY(!wizard.findChild<QWidget *>("lblWhy"));
            if (!archive.isEmpty())
                desk->control<QLineEdit>("ecbZipFileName").setText(archive);
            for (qsizetype step = 0; step < wizard.pages().size(); ++step) {
                if (!folder.isEmpty() && desk->control("ecbRestorePath").isVisible()) {
                    desk->control<QAbstractButton>("radRepAutre").click();
                    desk->control<QLineEdit>("ecbRestorePath").setText(folder);
                }
                wizard.button(WizardButton::Next).click();
            }
            wizard.button(WizardButton::Finish).click();
            finished = wizard.Closing();
        });
        desk->settle();
        QVERIFY(MainWindow().action(action).isEnabled());
        MainWindow().action(action).Execute();
    }

    const Installation installation;
    const QString company = installation.path("Sol.egd");
    std::optional<Desk> desk;
    bool finished = false;
};

/// What the administrator of a closed company is called, which tells one state of its data from another.
QString nameIn(const QString &companyFile, const QString &newName = {})
{
    Connection connection;
    connection.open(connectionStringFor(FileSource{.fileName = withExtension(companyFile, ".mdb")}));
    if (!newName.isEmpty())
        connection.execute("UPDATE Utilisat SET utNom=?", {newName});
    return valueAs<QString>(connection.value("SELECT utNom FROM Utilisat"));
}

} // namespace

class BackupCommandsTest : public QObject {
    Q_OBJECT

private slots:
    void theMenusLeadBackIntoARuinedCompany()
    {
        Office office;
        const Installation &installation = office.installation;
        const QString company = office.company;
        Desk &desk = *office.desk;

        // Unlike the menu, this doesn't make it a recent file.
        GetAppDatabase().Open(company);
        office.runWizard("actToolsBackup");
        const QString told = scriptedPrompts().takeShown().join('|');
        QVERIFY2(told.startsWith(LoadText(TextId{1285})) && told.endsWith(GetAppOptions().LastZipNameSaved()),
                 qPrintable(told));
        QVERIFY(office.finished);
        QVERIFY(GetAppDatabase().GetAppUser().LoggedIn);
        QCOMPARE(MainWindow().GetFileName(), company);

        MainWindow().CloseFile(true);
        writeFile(installation.path("Sol.mdb"), "ruined");
        writeFile(company, "ruined");
        guarded([&] { MainWindow().OpenFile(company); });
        QVERIFY(!GetAppDatabase().GetConnected());
        QVERIFY(MainWindow().action("actToolsDBManager").isEnabled());

        const QString archive = GetAppOptions().LastZipNameSaved();
        scriptedPrompts().answers = {Answer::Yes, Answer::YesToAll};
        office.runWizard("actToolsRestore", archive);
        QVERIFY(GetAppDatabase().GetAppUser().LoggedIn);
        QCOMPARE(MainWindow().GetFileName(), company);
        QCOMPARE(MainWindow().recentFiles(), QStringList(company));

        // A copy looks the same, so the user says with which one he goes on, and then sees where he is.
        const QString copy = installation.path("otra/Sol.egd");
        ForceFolders(GetSpecialFolder(SpecialFolder::Desktop));
        QVERIFY(CreateShortcut(company, {}, true, false));
        scriptedPrompts().reset();
        office.runWizard("actToolsRestore", archive, folderOf(copy));
        const QString question = scriptedPrompts().takeShown().last();
        QVERIFY2(question.contains(company) && question.contains(copy), qPrintable(question));
        QCOMPARE(MainWindow().GetFileName(), company);
        QCOMPARE(GetAppOptions().MRUList(), QStringList({company, copy}));
        QVERIFY2(MainWindow().windowTitle().contains(company), qPrintable(MainWindow().windowTitle()));

        // He practises in the copy, and finds his company in the morning.
        MainWindow().OpenFile(copy);
        QVERIFY2(MainWindow().windowTitle().contains(copy), qPrintable(MainWindow().windowTitle()));
        QCOMPARE(GetAppOptions().GetLastFile(), company);
        desk.inDialog([&] {
            desk.picture("copy-properties");
            desk.focus("chkAside");
            desk.press(Qt::Key_Space);
            desk.press(Qt::Key_Escape);
        });
        MainWindow().ShowFileProperties();
        QCOMPARE(GetAppOptions().GetLastFile(), copy);
        const QString icon = JoinPath(GetSpecialFolder(SpecialFolder::Desktop), "Sol.desktop");
        QVERIFY(readFile(icon).contains(copy.toUtf8()));

        scriptedPrompts().answers = {Answer::YesToAll};
        office.runWizard("actToolsRestore", archive, folderOf(copy));
        QCOMPARE(MainWindow().GetFileName(), copy);
        QCOMPARE(ownCompanies(), QStringList({copy, company}));
        QVERIFY2(MainWindow().windowTitle().contains(copy), qPrintable(MainWindow().windowTitle()));

        // He stops the restore of another one, or keeps what is there.
        for (const Answer answer : {Answer::Cancel, Answer::None}) {
            const QByteArray before = readFile(installation.path("Sol.mdb"));
            scriptedPrompts().reset();
            if (answer != Answer::None)
                scriptedPrompts().answers = {answer};
            office.runWizard("actToolsRestore", archive, folderOf(company));
            QCOMPARE(MainWindow().GetFileName(), copy);
            QVERIFY(readFile(installation.path("Sol.mdb")) == before);
        }

        // In the backup folder both would have the same archive.
        const QByteArray before = readFile(archive);
        scriptedPrompts().reset();
        office.runWizard("actToolsBackup");
        QVERIFY(office.finished && scriptedPrompts().shown.size() == 1);
        QVERIFY(GetAppOptions().LastZipNameSaved() != archive && readFile(archive) == before);

        QVERIFY(GetAppDatabase().ChangePassword("clave"));
        MainWindow().CloseFile(true);
        desk.inDialog([&] {
            QCOMPARE(desk.text("lblFolder"), installation.path("otra"));
            desk.picture("login-copy");
            desk.type("clave\n");
        });
        MainWindow().OpenFile(copy);

        GetAppOptions().SetBackupDays(ToptBackupDays::fromInt(127));
        desk.inDialog([&] {
            QVERIFY(desk.control("lblWhy").isVisible());
            desk.press(Qt::Key_Escape);
        });
        MainWindow().CloseFile(false);
    }

    /// In the morning the program, and the icon on the desktop, open the company that the user means by
    /// "mine".
    void aRestoreLeadsNobodyIntoTheWrongCompany_data()
    {
        QTest::addColumn<QString>("open");
        QTest::addColumn<QString>("folder"); // empty: where the archive comes from
        QTest::addColumn<QList<Answer>>("answers");
        QTest::addColumn<QString>("replaced");
        QTest::addColumn<QString>("isIn");
        QTest::addColumn<QString>("tomorrow");
        const QString mine = "Sol.egd", copy = "copia/Sol.egd", added = "nueva/Sol.egd", none;
        const QList<Answer> enter, yes{Answer::Yes};
        // clang-format off
        QTest::newRow("his company")              << mine << ""      << enter << mine << mine  << mine;
        QTest::newRow("none is open")             << none << ""      << enter << mine << mine  << mine;
        QTest::newRow("practising, Enter")        << copy << ""      << enter << none << copy  << mine;
        QTest::newRow("practising, back to his")  << copy << ""      << yes   << mine << mine  << mine;
        QTest::newRow("the copy he is in")        << copy << "copia" << yes   << copy << copy  << mine;
        QTest::newRow("the copy, from his own")   << mine << "copia" << yes   << copy << mine  << mine;
        QTest::newRow("the copy, Enter")          << mine << "copia" << enter << none << mine  << mine;
        QTest::newRow("the copy, none is open")   << none << "copia" << yes   << copy << copy  << mine;
        QTest::newRow("a second one, Enter")      << mine << "nueva" << enter << none << mine  << mine;
        QTest::newRow("a second one, he goes on") << mine << "nueva" << yes   << none << added << added;
        QTest::newRow("one more copy, Enter")     << copy << "nueva" << enter << none << copy  << mine;
        // clang-format on
    }

    void aRestoreLeadsNobodyIntoTheWrongCompany()
    {
        QFETCH(const QString, open);
        QFETCH(const QString, folder);
        QFETCH(const QList<Answer>, answers);
        Office office;
        const auto path = [&](const QString &name) {
            return name.isEmpty() ? name : office.installation.path(name);
        };
        MainWindow().OpenFile(office.company);
        office.runWizard("actToolsBackup");
        const QString archive = GetAppOptions().LastZipNameSaved(), copy = path("copia/Sol.egd");
        office.runWizard("actToolsRestore", archive, folderOf(copy));
        MainWindow().CloseFile(true);
        for (const QString &file : {office.company, copy})
            nameIn(file, "since the backup");
        const QString icon = JoinPath(GetSpecialFolder(SpecialFolder::Desktop), "Mi tienda.desktop");
        for (const QString &folder : {folderOf(icon), path("nueva")})
            ForceFolders(folder);
        writeFile(icon, "[Desktop Entry]\nName=La tienda\nExec=tarvos " + office.company.toUtf8() + "\n");

        if (!open.isEmpty())
            MainWindow().OpenFile(path(open));
        scriptedPrompts().reset();
        scriptedPrompts().answers = answers;
        office.runWizard("actToolsRestore", archive, path(folder));
        QVERIFY(scriptedPrompts().answers.isEmpty());
        // To replace what is there, or with which of the two he goes on; then that it is done.
        QVERIFY2(scriptedPrompts().shown.size() <= 2, qPrintable(scriptedPrompts().shown.join('|')));

        QTEST(QDir(path(".")).relativeFilePath(MainWindow().GetFileName()), "isIn");
        QFETCH(const QString, tomorrow);
        QCOMPARE(GetAppOptions().GetLastFile(), path(tomorrow));
        QFETCH(const QString, replaced);
        if (replaced == "copia/Sol.egd")
            QVERIFY(scriptedPrompts().shown.last().contains(path(tomorrow)));
        const QByteArray entry = readFile(icon);
        QVERIFY2(entry.contains("Name=La tienda\n") && entry.contains(path(tomorrow).toUtf8()), entry);
        MainWindow().CloseFile(true);
        for (const QString &file : {office.company, copy})
            QCOMPARE(nameIn(file) != "since the backup", file == path(replaced));
    }

    void aCopyThatWasPutAsideIsNobodysCompany()
    {
        Office office;
        MainWindow().OpenFile(office.company);
        office.runWizard("actToolsBackup");
        const QString archive = GetAppOptions().LastZipNameSaved();
        const QString restored = office.installation.path("nueva/Sol.egd");
        office.runWizard("actToolsRestore", archive, office.installation.path("copia"));
        MainWindow().CloseFile(true);

        // The disk with his company breaks.
        QVERIFY(QFile::remove(office.company) && QFile::remove(withExtension(office.company, ".mdb")));
        ForceFolders(folderOf(restored));
        scriptedPrompts().reset();
        office.runWizard("actToolsRestore", archive, folderOf(restored));
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        QCOMPARE(MainWindow().GetFileName(), restored);
        QCOMPARE(GetAppOptions().GetLastFile(), restored);
    }

    void aCompanyThatWasPutAsideIsNoCopy()
    {
        Office office;
        MainWindow().OpenFile(office.company);
        office.runWizard("actToolsBackup");
        MainWindow().CloseFile(true);
        putAside(office.company, true); // since another of his companies is to open at the start

        const QString folder = office.installation.path("nueva");
        ForceFolders(folder);
        scriptedPrompts().reset();
        office.runWizard("actToolsRestore", GetAppOptions().LastZipNameSaved(), folder);
        QVERIFY(scriptedPrompts().shown.last().contains("¿Quiere seguir trabajando en la restaurada?"));
        QCOMPARE(MainWindow().GetFileName(), office.company);
    }
};

TARVOS_TEST(BackupCommandsTest)
#include "BackupCommandsTest.moc"
