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

        const auto runWizard = [&](const QString &action, const QString &archive = {}) {
            desk.inDialog([&] {
                const Wizard &wizard = desk.front<TfrmWizard>().wizard();
                if (!archive.isEmpty())
                    desk.control<QLineEdit>("ecbZipFileName").setText(archive);
                for (qsizetype step = 0; step < wizard.pages().size(); ++step)
                    wizard.button(WizardButton::Next).click();
                wizard.button(WizardButton::Finish).click();
                QVERIFY(wizard.Closing());
            });
            desk.settle();
            QVERIFY(MainWindow().action(action).isEnabled());
            MainWindow().action(action).Execute();
        };

        // Unlike the menu, this doesn't make it a recent file.
        GetAppDatabase().Open(company);
        runWizard("actToolsBackup");
        QCOMPARE(scriptedPrompts().takeShown(), QStringList(LoadText(TextId{1285})));
        QVERIFY(GetAppDatabase().GetAppUser().LoggedIn);
        QCOMPARE(MainWindow().GetFileName(), company);

        MainWindow().CloseFile(true);
        writeFile(installation.path("Sol.mdb"), "ruined");
        writeFile(company, "ruined");
        guarded([&] { MainWindow().OpenFile(company); });
        QVERIFY(!GetAppDatabase().GetConnected());
        QVERIFY(MainWindow().action("actToolsDBManager").isEnabled());

        scriptedPrompts().answers = {Answer::YesToAll};
        runWizard("actToolsRestore", GetAppOptions().LastZipNameSaved());
        QVERIFY(GetAppDatabase().GetAppUser().LoggedIn);
        QCOMPARE(MainWindow().GetFileName(), company);
        QCOMPARE(MainWindow().recentFiles(), QStringList(company));
    }
};

TARVOS_TEST(BackupCommandsTest)
#include "BackupCommandsTest.moc"
