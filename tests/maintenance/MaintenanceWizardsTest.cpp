#include "controls/edits/CheckList.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/wizards/ArchiveWizard.h"
#include "maintenance/wizards/BackupWizard.h"
#include "maintenance/wizards/DeleteWizard.h"
#include "maintenance/wizards/DuplicateWizard.h"
#include "maintenance/wizards/ProductPurgeWizard.h"
#include "maintenance/wizards/RepairWizard.h"
#include "maintenance/wizards/RestoreWizard.h"
#include "maintenance/zip/Zip.h"
#include "platform/files/Files.h"
#include "tests/maintenance/BackupService.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/maintenance/WizardUser.h"
#include "tests/support/Test.h"
#include "widgets/panels/Inspector.h"

#include <QLineEdit>
#include <QPushButton>

namespace {

struct User : WizardUser {
    QString lastStep() const { return control<WorkList>("lvwWorking").LastItem()->text(0); }
    void togglePlugin(int number)
    {
        auto &plugins = control<Inspector>("insDatas");
        plugins.setCurrentItem(plugins.RowByName(QString::number(number)));
        toggle("insDatas");
    }
    /// Goes through to Finish, with that company file; gives the last line of the work.
    QString runOn(const QString &edit, const QString &file, const QString &pictureName)
    {
        while (!control(edit).isVisible())
            next();
        fill({{edit, file}});
        next();
        return finishAndClose(pictureName);
    }
    QString finishAndClose(const QString &pictureName)
    {
        finish();
        picture(pictureName);
        const QString text = lastStep();
        wizard().button(WizardButton::Finish).click();
        return text;
    }
    void toggleTask(int row)
    {
        control<TECheckListBox>("clbTask").setCurrentRow(row);
        toggle("clbTask");
    }
};

/// A main window one of whose children won't close.
struct StubbornMainWindow : Mailbox {
    StubbornMainWindow()
    {
        becomeMain();
        on<WM_CLOSEWINDOWS>([](auto &message) { message.noneLeft = false; });
    }
};

} // namespace

class MaintenanceWizardsTest : public QObject {
    Q_OBJECT

private slots:
    void aRuinedCompanyComesBackFromItsBackup()
    {
        MaintenanceShop shop;
        User user;
        const QString archive = GetAppOptions().PathBackup() + "/Empresa - 150310.zip";
        user.inDialog([&] {
            QCOMPARE(user.next(), "PageDatabase");
            user.fill({{"ecbDBFileName", "nothing.egd"}});
            QCOMPARE(user.next(), "PageDatabase");
            QVERIFY(wasShown(1270));
            user.fill({{"ecbDBFileName", shop.fileName()}});
            QCOMPARE(user.next(), "PageDestination");
            QCOMPARE(user.push(WizardButton::Back), "PageDatabase");
            user.next();
            QCOMPARE(user.text("ecbZipFileName"), archive);
            user.toggle("chkDestHardDrive");
            QCOMPARE(user.next(), "PageDestination");
            user.toggle("chkDestHardDrive");
            QCOMPARE(user.next(), "PageProgress");
            user.finish();
            QVERIFY(wasShown(1285));
            user.picture("backup-done");
            user.finish();
        });
        ShowBackupWizard({});
        QCOMPARE(openCompanyFile(), shop.fileName());

        shop.db().Close();
        writeFile(shop.databaseFile(), "ruined");
        QVERIFY(!shop.db().Open());
        user.inDialog([&] {
            user.next();
            QCOMPARE(user.next(), "PageZip");
            QVERIFY(wasShown(1062));
            user.fill({{"ecbZipFileName", archive}});
            QCOMPARE(user.next(), "PageSelect");
            QCOMPARE(user.next(), "PageRepData");
            QCOMPARE(user.next(), "PageProgress");
            QCOMPARE(user.push(WizardButton::Back), "PageRepData");
            user.next();
            scriptedPrompts().answers = {Answer::Yes, Answer::YesToAll};
            user.finish();
            QVERIFY(wasShown(1072));
            user.finish();
        });
        ShowRestoreWizard();
        QCOMPARE(shop.owedBy("ANA"), "22.60"_eur);
    }

    void aRestoreProposesAFolderThatItCanUse_data()
    {
        QTest::addColumn<QString>("origin");
        QTest::addColumn<QString>("inDataFolder");
        QTest::addColumn<QString>("choice");
        QTest::addColumn<QString>("otherFolder");
        const auto row = [](const char *name, const char *origin, const char *inDataFolder,
                            const char *choice, const char *otherFolder) {
            QTest::newRow(name) << origin << inDataFolder << choice << otherFolder;
        };
        row("replacing", "datos", "", "radRepOrigine", "");
        row("beside the company", "datos", "Empresa.egd", "radRepOrigine", "Empresa restaurada/");
        row("beside its data", "datos", "Empresa.mdb", "radRepOrigine", "Empresa restaurada/");
        row("a new computer", "none", "", "radRepAutre", "");
    }

    void aRestoreProposesAFolderThatItCanUse()
    {
        QFETCH(const QString, origin);
        QFETCH(const QString, inDataFolder);
        QFETCH(const QString, choice);
        QFETCH(const QString, otherFolder);
        MaintenanceShop shop;
        User user;
        const QString dataFolder = GetAppOptions().PathData();
        QVERIFY(ForceFolders(shop.path("datos")) && ForceFolders(dataFolder));
        if (!inDataFolder.isEmpty())
            writeFile(JoinPath(dataFolder, inDataFolder), "today's");
        const BackupDescriptor descriptor{.Product = GetAppVars().ProductName,
                                          .DBFileName = "Empresa.egd",
                                          .SourcePath = QDir(shop.path({})).absoluteFilePath(origin),
                                          .parts = BackupPart::Data};
        const QString archive = shop.path("a.zip");
        writeZip(archive, {{shop.fileName(), "PathData/Empresa.egd"}}, descriptor.toText());
        user.inDialog([&] {
            user.next();
            user.fill({{"ecbZipFileName", archive}});
            user.next();
            QCOMPARE(user.next(), "PageRepData");
            QVERIFY(user.control<QAbstractButton>(choice).isChecked());
            QCOMPARE(user.text("ecbRestorePath"), JoinPath(JoinPath(dataFolder, otherFolder), {}));
        });
        ShowRestoreWizard();
    }

    void aCompanyIsDuplicatedPurgedAndDeleted()
    {
        MaintenanceShop shop;
        User user;
        const QString copy = shop.TestCompany::path("Copia.egd");
        shop.quote("ANA", {{"NAIL"}});
        shop.db().Close();
        shop.make(shop.db(), shop.path("rota.egd"));
        QVERIFY(QFile::remove(shop.path("rota.mdb")));
        shop.make(shop.db(), copy);
        QVERIFY(shop.db().Open(copy));

        user.inDialog([&] {
            while (user.next() != "PageDossierSource") {
            }
            for (const auto &[file, refusal] :
                 {std::pair(QString(), 1904), {copy, 1902}, {"none.egd", 1903}}) {
                user.control<QLineEdit>("ecbDossier").setText(file);
                QCOMPARE(user.next(), "PageDossierSource");
                QVERIFY(wasShown(refusal));
            }
            QCOMPARE(user.runOn("ecbDossier", shop.path("rota.egd"), "duplicate-failed"),
                     LoadText(TextId{1911}));
        });
        QVERIFY(ShowFileCopyWizard());
        user.inDialog([&] { user.runOn("ecbDossier", shop.fileName(), "duplicate-done"); });
        QVERIFY(ShowFileCopyWizard() && wasShown(1913));
        QCOMPARE(shop.owedBy("ANA"), "22.60"_eur);

        shop.reopen();
        const auto choose = [&] {
            user.next();
            user.fill({{"foeDossier", copy}});
            QCOMPARE(user.next(), "PageSelectData");
            QCOMPARE(user.text("dteDateLimite"), asHere("15/03/2004"));
            user.fill({{"dteDateLimite", asHere("31/12/2010")}});
            user.next();
            QVERIFY(wasShown(3831));
            user.togglePlugin(3);
            user.next();
            QVERIFY(wasShown(10912));
            user.focus("insDatas");
            user.type("\t ");
            user.picture("purge-quotes");
            user.togglePlugin(2);
            user.type("\t ");
            user.picture("purge-invoices");
            user.togglePlugin(6);
            QCOMPARE(user.next(), "PageTerminer");
            QCOMPARE(user.lastStep(), "Tesorería - Cobros de clientes");
            scriptedPrompts().answers = {Answer::Yes};
        };
        user.inDialog([&] {
            choose();
            const auto colleague = GetAppDatabaseClass()();
            QVERIFY(colleague->Open(copy));
            QCOMPARE(user.finishAndClose("purge-failed"), LoadText(TextId{3840}));
        });
        ShowPurgeWizard();
        user.inDialog([&] {
            choose();
            QMetaObject::invokeMethod(&user.wizard().button(WizardButton::Cancel), "click",
                                      Qt::QueuedConnection);
            user.wizard().button(WizardButton::Finish).click();
            QVERIFY(user.lastStep().contains(LoadText(TextId{3841})));
            user.picture("purge-cancelled");
        });
        ShowPurgeWizard();
        user.inDialog([&] {
            choose();
            QCOMPARE(user.finishAndClose("purge-done"), "-- Depuración terminada --");
            QCOMPARE(shop.select("SELECT COUNT(*) FROM PceVenEnt"), "0");
        });
        ShowPurgeWizard();
        QCOMPARE(openCompanyFile(), shop.fileName());
        QCOMPARE(shop.select("SELECT COUNT(*) FROM PceVenEnt"), "2");

        const auto remove = [&](const QString &file, Answer answer, const QString &pictureName) {
            scriptedPrompts().answers = {answer};
            user.inDialog([&] { user.runOn("foeDossier", file, pictureName); });
            ShowDeleteFileWizard();
            return !QFile::exists(file);
        };
        QVERIFY(!remove(copy, Answer::No, "delete-declined"));
        QVERIFY(scriptedPrompts().takeShown().last().contains(shop.TestCompany::path("Copia.mdb")));
        QVERIFY(!remove(shop.path("rota.egd"), Answer::Yes, "delete-refused"));
        QVERIFY(scriptedPrompts().takeShown().last().contains("comprobar quién es usted"));
        QVERIFY(remove(copy, Answer::Yes, "delete-done"));
        QCOMPARE(openCompanyFile(), shop.fileName());
    }

    void aWindowThatStaysStopsWhatDestroys()
    {
        MaintenanceShop shop;
        User user;
        const QString other = shop.TestCompany::path("Otra.egd");
        shop.db().Close();
        shop.make(shop.db(), other);
        shop.reopen();
        const QStringList before = shop.content();
        const StubbornMainWindow stubborn;
        const auto tryToFinish = [&] {
            while (user.page() != "PageTerminer") {
                if (user.page() == "PageDossierSource")
                    user.fill({{"ecbDossier", other}});
                if (user.page() == "PageSelectData") {
                    user.fill({{"dteDateLimite", asHere("31/12/2010")}});
                    user.togglePlugin(2);
                    user.type("\t ");
                }
                user.next();
            }
            scriptedPrompts().answers = {Answer::Yes};
            user.finish();
            QVERIFY(!user.wizard().Closing());
        };
        for (const std::function<void()> &show :
             {std::function<void()>(ShowDeleteFileWizard), {ShowFileCopyWizard}, {ShowPurgeWizard}}) {
            user.inDialog(tryToFinish);
            show();
            QCOMPARE(shop.content(), before);
        }
    }

    void aBackupLooksBeforeItClosesWindows()
    {
        MaintenanceShop shop;
        User user;
        struct : Mailbox {
            bool windowsClosed = false;
        } main;
        main.becomeMain();
        main.on<WM_CLOSEWINDOWS>([&](auto &) { main.windowsClosed = true; });
        const auto colleague = shop.colleague("EVA");
        user.inDialog([&] {
            while (user.next() != "PageProgress") {
            }
            user.finish();
            QVERIFY(scriptedPrompts().takeShown().join("").contains("(EVA), en el equipo"));
            QVERIFY(!main.windowsClosed && !user.wizard().Closing());
            user.push(WizardButton::Cancel);
        });
        ShowBackupWizard({});
    }

    void cancelStopsABackup()
    {
        MaintenanceShop shop;
        User user;
        user.inDialog([&] {
            while (user.next() != "PageProgress") {
            }
            Wizard &wizard = user.wizard();
            QMetaObject::invokeMethod(&wizard.button(WizardButton::Cancel), "click", Qt::QueuedConnection);
            wizard.button(WizardButton::Finish).click();
        });
        ShowBackupWizard({});
        QVERIFY(wasShown(1280));
        QCOMPARE(QDir(GetAppOptions().PathBackup()).entryList(QDir::Files), QStringList("Backup.Log"));
        QCOMPARE(openCompanyFile(), shop.fileName());
    }

    void aBackupGoesOnline()
    {
        MaintenanceShop shop;
        const BackupService service;
        User user;
        const auto goOnline = [&] {
            while (user.next() != "PageDestination") {
            }
            QVERIFY(!user.control("edtSaveTitle").isEnabled());
            user.toggle("chkDestHardDrive");
            user.toggle("chkDestInternet");
            user.fill({{"edtSavePasswordPartenaire", "socio"}});
            QCOMPARE(user.next(), "PageProgress");
        };

        service.soap.misbehave("BackupRegister", "silent");
        const int account = GetAppOptions().SaveAccountNumber();
        GetAppOptions().SetSaveAccountNumber(-1);
        user.inDialog([&] {
            while (user.next() != "PageDestination") {
            }
            user.toggle("chkDestInternet");
            QCOMPARE(user.next(), "PageDestination");
            QVERIFY(scriptedPrompts().takeShown().join(' ').contains(LoadText(TextId{64})));
            GetAppOptions().SetSaveAccountNumber(account);
            user.toggle("chkDestInternet");
            user.push(WizardButton::Back);
            goOnline();
            QTimer watch;
            connect(&watch, &QTimer::timeout, [&] {
                if (!user.text("memLog").contains("Registro"))
                    return;
                watch.stop();
                user.picture("online-running");
                user.wizard().button(WizardButton::Cancel).click();
            });
            watch.start(10);
            user.wizard().button(WizardButton::Finish).click();
        });
        ShowBackupWizard({});
        QVERIFY(readFile(GetAppOptions().PathBackup() + "/Backup.Log").contains("(paso 4)\nError 4:"));
        QCOMPARE(scriptedPrompts().takeShown(), QStringList(LoadText(TextId{1280})));

        service.soap.misbehave("BackupRegister", "500");
        user.inDialog([&] {
            goOnline();
            user.finish();
            user.picture("online-failed");
            QVERIFY(user.text("memLog").contains("(paso 3)\nError 500:") && wasShown(1280));
        });
        ShowBackupWizard({});

        service.soap.misbehave("BackupRegister", {});
        user.inDialog([&] {
            goOnline();
            user.finish();
            QVERIFY(wasShown(1285));
        });
        ShowBackupWizard({});
        QCOMPARE(service.registered("BackupTitle"), "Copia de Empresa.egd");
        QVERIFY(service.registered("BackupDescription").startsWith("Copia del 15/03/2010 a las "));
        QCOMPARE(service.registered("BackupPassword"), "socio");
        QCOMPARE(openCompanyFile(), shop.fileName());
    }

    void theChosenCompanyIsArchivedOrNone()
    {
        MaintenanceShop shop;
        const QString other = shop.path("Otra.egd");
        TestCompany::make(dynamic_cast<TAppDatabaseADO &>(*GetAppDatabaseClass()()), other);
        User user;
        const auto archive = [&](const QString &picture) {
            user.inDialog([&] {
                QCOMPARE(user.next(), "PageDossierAArchiver");
                QCOMPARE(user.text("ecbDBFileName"), other);
                user.next();
                user.fill({{"EcbDossier", shop.path("archivo")}});
                QCOMPARE(user.next(), "PageTerminer");
                user.finish();
                user.picture(picture);
            });
            ShowArchivingWizard(other);
            QCOMPARE(openCompanyFile(), shop.fileName());
        };

        QFile::rename(shop.path("Otra.mdb"), shop.path("away"));
        archive("archive-failed");
        QVERIFY(wasShown(2012));
        QCOMPARE(filesIn(shop.path("archivo")), QStringList());

        QFile::rename(shop.path("away"), shop.path("Otra.mdb"));
        archive("archive-done");
        QCOMPARE(scriptedPrompts().shown, QStringList());
        QCOMPARE(QDir(shop.path("archivo")).entryList(QDir::Files), QStringList("Archivo_Otra_150310.zip"));
    }

    void aWindowThatStaysOpenKeepsTheCompanyOpen()
    {
        MaintenanceShop shop;
        User user;
        const StubbornMainWindow main;
        const auto goThrough = [&] {
            user.next();
            if (user.next() == "PageType")
                user.toggleTask(1);
            user.next();
            user.finish();
            QVERIFY(shop.db().GetConnected() && !user.wizard().Closing());
            user.push(WizardButton::Cancel);
        };
        user.inDialog(goThrough);
        ShowBackupWizard({});
        user.inDialog(goThrough);
        ShowFileRepairWizard();
    }

    void aCompanyOnAServerHasPagesOfItsOwn()
    {
        MaintenanceShop shop;
        User user;
        const auto company = create<TAppDatabaseADO>();
        company->SetDatabaseType(adtSQLServer);
        company->SetDatabaseName("Sol");
        company->SetServer("127.0.0.1");
        company->SetUserName("ana");
        company->SaveToFile(shop.path("Sol.egd"));
        WriteSQLBackupPaths("Sol", {shop.path("program"), R"(d:\copias)"});
        user.inDialog([&] {
            user.next();
            QCOMPARE(user.next(), "PageSQL");
            QCOMPARE(user.text("edtSQLRepReel"), R"(D:\COPIAS)");
            QCOMPARE(user.next(), "PageSQLUser");
            QCOMPARE(user.text("edtSQLLogin"), "ana");
            user.next();
            QCOMPARE(user.push(WizardButton::Back), "PageSQLUser");
        });
        ShowBackupWizard(shop.path("Sol.egd"));

        BackupDescriptor descriptor{
            .Product = "Another",
            .DBFileName = "Sol.egd",
            .SourcePath = R"(C:\Datos\)",
            .onServer = true,
            .server = {.server = "127.0.0.1", .database = "Sol", .network = "Dbmssocn"},
            .parts = BackupPart::Data};
        const QList<ZipItem> items{{shop.path("Sol.egd"), "PathData/Sol.egd"},
                                   {shop.fileName(), "PathBackup/VelBat.Bak"}};
        writeZip(shop.path("Sol.zip"), items, descriptor.toText());
        user.inDialog([&] {
            user.next();
            user.fill({{"ecbZipFileName", shop.path("Sol.zip")}});
            QCOMPARE(user.next(), "PageZip");
            descriptor.Product = "VEL MERXA";
            writeZip(shop.path("Sol.zip"), items, descriptor.toText());
            user.next();
            user.next();
            user.fill({{"ecbRestorePath", shop.path("program")}});
            QCOMPARE(user.next(), "PageSQLServer");
            QCOMPARE(user.next(), "PageSQLNet");
            QCOMPARE(user.text("edtAddress"), "127.0.0.1,1433");
            user.push(WizardButton::Back);
            user.fill({{"cboServersSQL", "127.0.0.1,1"}}); // nobody listens there
            user.next();
            QCOMPARE(user.text("edtAddress"), "127.0.0.1,1");
            QCOMPARE(user.next(), "PageSQLDestination");
            QCOMPARE(user.next(), "PageSQLRep");
            QCOMPARE(user.next(), "PageSQLRep");
            user.fill({{"pkeSQLRep", shop.path("program")}, {"edtSQLRepReel", "D:"}});
            QCOMPARE(user.next(), "PageProgress");
            const QStringList before = filesIn(shop.path("program"));
            user.finish();
            QVERIFY(wasShown(1074));
            QCOMPARE(filesIn(shop.path("program")), before);
            user.finish();
        });
        ShowRestoreWizard();
    }

    void theRepairRunsWhatIsTicked()
    {
        MaintenanceShop shop;
        shop.addUser("BEA");
        shop.db().execute("INSERT INTO AppLock (lkID, lkUtilisat) VALUES ('Client¤ZOE¤', 'BEA')");
        shop.db().execute("UPDATE Client SET clSolde=999");
        User user;
        user.inDialog([&] {
            user.next();
            QCOMPARE(user.next(), "PageType");
            QCOMPARE(user.next(), "PageType");
            const auto &tasks = user.control<TECheckListBox>("clbTask");
            for (const int row : {0, 4, 8, 14})
                user.toggleTask(row);
            QVERIFY(tasks.IsChecked(2) && tasks.IsChecked(15));
            QCOMPARE(tasks.GetState(3), Qt::PartiallyChecked);

            user.inDialog([&] {
                user.type("bea");
                user.picture("mantenimiento-user");
                user.press(Qt::Key_Escape);
            });
            QCOMPARE(user.next(), "PageTerminer");
            QVERIFY(wasShown(1006));
            user.finish();
            QCOMPARE(user.control<WorkList>("lvwWorking").LastItem()->text(0),
                     "-- Mantenimiento terminado --");
            scriptedPrompts().answers = {Answer::No}; // the opening offers to remove the lock
            user.finish();
        });
        ShowFileRepairWizard();
        QCOMPARE(shop.owedBy("ANA"), "22.60"_eur);
        QCOMPARE(shop.select("SELECT lkUtilisat FROM AppLock"), "BEA");
    }
};

TARVOS_TEST(MaintenanceWizardsTest)
#include "MaintenanceWizardsTest.moc"
