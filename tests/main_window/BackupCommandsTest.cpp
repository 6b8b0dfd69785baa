#include "foundation/installation/Paths.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/rights/UserRights.h"
#include "main_window/Program.h"
#include "main_window/frame/MainWindow.h"
#include "platform/files/Files.h"
#include "screens/windows/WizardDialog.h"
#include "tests/foundation/Installation.h"
#include "tests/foundation/TestCompany.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QPushButton>

class BackupCommandsTest : public QObject {
    Q_OBJECT

private slots:
    void theMenusLeadBackIntoARuinedCompany()
    {
        const Installation installation;
        registerProgram();
        GetAppOptionsVy().SetShowHomePage(false);
        GetAppOptions().SetBackupDays({});
        const QString company = installation.path("Sol.egd");
        TestCompany::make(GetAppDatabaseADO(), company);
        FreeAppDatabase();
        MainWindow().show();
        const auto end = qScopeGuard(FreeMainWindow);
        Desk desk(navigatorArea());

        bool finished = false;
        const auto runWizard = [&](const QString &action, const QString &archive = {},
                                   const QString &folder = {}) {
            desk.inDialog([&] {
                const Wizard &wizard = desk.front<TfrmWizard>().wizard();
                QVERIFY(!wizard.findChild<QWidget *>("lblWhy"));
                if (!archive.isEmpty())
                    desk.control<QLineEdit>("ecbZipFileName").setText(archive);
                for (qsizetype step = 0; step < wizard.pages().size(); ++step) {
                    if (!folder.isEmpty() && desk.control("ecbRestorePath").isVisible()) {
                        desk.control<QAbstractButton>("radRepAutre").click();
                        desk.control<QLineEdit>("ecbRestorePath").setText(folder);
                    }
                    wizard.button(WizardButton::Next).click();
                }
                wizard.button(WizardButton::Finish).click();
                finished = wizard.Closing();
            });
            desk.settle();
            QVERIFY(MainWindow().action(action).isEnabled());
            MainWindow().action(action).Execute();
        };

        // Unlike the menu, this doesn't make it a recent file.
        GetAppDatabase().Open(company);
        runWizard("actToolsBackup");
        const QString told = scriptedPrompts().takeShown().join('|');
        QVERIFY2(told.startsWith(LoadText(TextId{1285})) && told.endsWith(GetAppOptions().LastZipNameSaved()),
                 qPrintable(told));
        QVERIFY(finished);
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
        runWizard("actToolsRestore", archive);
        QVERIFY(GetAppDatabase().GetAppUser().LoggedIn);
        QCOMPARE(MainWindow().GetFileName(), company);
        QCOMPARE(MainWindow().recentFiles(), QStringList(company));

        // A copy looks the same, so the user says with which one he goes on, and then sees where he is.
        const QString copy = installation.path("otra/Sol.egd");
        scriptedPrompts().reset();
        runWizard("actToolsRestore", archive, folderOf(copy));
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

        scriptedPrompts().answers = {Answer::YesToAll, Answer::Yes};
        runWizard("actToolsRestore", archive, folderOf(copy));
        QCOMPARE(MainWindow().GetFileName(), copy);
        QCOMPARE(ownCompanies(), QStringList({copy, company}));
        QVERIFY2(MainWindow().windowTitle().contains(copy), qPrintable(MainWindow().windowTitle()));

        // He stops the restore of another one, or keeps what is there.
        for (const Answer answer : {Answer::Cancel, Answer::None}) {
            const QByteArray before = readFile(installation.path("Sol.mdb"));
            scriptedPrompts().reset();
            if (answer != Answer::None)
                scriptedPrompts().answers = {answer};
            runWizard("actToolsRestore", archive, folderOf(company));
            QCOMPARE(MainWindow().GetFileName(), copy);
            QVERIFY(readFile(installation.path("Sol.mdb")) == before);
        }

        // In the backup folder both would have the same archive.
        const QByteArray before = readFile(archive);
        scriptedPrompts().reset();
        runWizard("actToolsBackup");
        QVERIFY(finished && scriptedPrompts().shown.size() == 1);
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
};

TARVOS_TEST(BackupCommandsTest)
#include "BackupCommandsTest.moc"
