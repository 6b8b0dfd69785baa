#include "migration/wizard/MigrationWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "foundation/options/Options.h"
#include "tests/migration/OldInstallation.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"
#include "widgets/panels/Wizard.h"

#include <QProcess>
#include <QPushButton>
#include <QTreeWidget>

using enum WizardButton;

/// Does what a user would while the question is open, and then agrees.
struct Meanwhile : Prompts {
    std::function<void()> action;
    Answer show(const Message &) override { return action(), Answer::Yes; }
};

class MigrationWizardTest : public QObject {
    Q_OBJECT

    std::optional<OldInstallation> old_;
    std::optional<TfrmMain> window_;

    void start(const QString &settings = OldInstallation::shippedSettings(),
               const QStringList &arguments = {})
    {
        window_.emplace(settings, arguments).show();
        QVERIFY(QTest::qWaitForWindowActive(&*window_));
    }
    Wizard &wizard() { return *window_->findChild<Wizard *>(); }
    QString page() { return wizard().ActivePage()->objectName(); }
    QString label(const char *name) { return window_->findChild<QLabel *>(name)->text(); }
    void click(WizardButton kind) { QTest::mouseClick(&wizard().button(kind), Qt::LeftButton); }
    bool offers(WizardButton kind)
    {
        return wizard().button(kind).isVisible() && wizard().button(kind).isEnabled();
    }

    void browseTo(const QString &file)
    {
        scriptedPrompts().typed = {file};
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_F4);
    }

    QStringList lines()
    {
        QStringList texts;
        for (QTreeWidgetItemIterator line(window_->findChild<QTreeWidget *>()); *line; ++line)
            texts << (*line)->text(0).remove(old_->path({}) + '/');
        return texts;
    }

    void picture(const QString &name)
    {
        QCoreApplication::processEvents();
        if (const QString folder = qEnvironmentVariable("TARVOS_PICTURES"); !folder.isEmpty())
            QVERIFY(QDir().mkpath(folder) && window_->grab().save(folder + "/migration-" + name + ".png"));
    }

private slots:
    void initTestCase() { applyLook(); }
    void init() { old_.emplace(); }
    void cleanup()
    {
        window_.reset();
        old_.reset();
        installPrompts(&scriptedPrompts());
        QVERIFY(!ProcessWide<TAppOptions>::existing());
    }

    void aRunIsListedAndThenFinished()
    {
        old_->remove("Ostrel/Template");
        old_->write("Ostrel/LinkedFile/Red.ant", OldInstallation::companyFile("'Red'", "adtSQLServer"));
        old_->write("Ostrel/Data/a.txt");
        start();
        QCOMPARE(label("ELabelBienvenue").count('\n'), 3);
        picture("welcome");
        click(Next);
        QCOMPARE(label("ELabelSource"), "Fichero de opciones de origen: Ostrel");
        picture("choice");
        click(Finish);

        QCOMPARE(lines().size(), 5);
        QCOMPARE(lines()[1], "No se ha encontrado el fichero o la carpeta: Ostrel/Template");
        QCOMPARE(lines()[2], "Merxa/LinkedFile");
        QVERIFY(lines()[3].contains("Red.ant"));
        QCOMPARE(old_->filesIn("Merxa"), "Data/a.txt");
        QCOMPARE(wizard().button(Finish).text(), "&Terminado");
        QVERIFY(!offers(Cancel));
        click(Finish);
        QVERIFY(!window_->isVisible());
    }

    void aRunThatStopsIsNotCalledFinished()
    {
        old_->write("Ostrel/LinkedFile/Luna.mdb", QByteArray("\0\1\0\0Standard Jet DB\0rows", 24));
        old_->write("Merxa/Data", "a file in the folder's place");
        start();
        click(Next);
        click(Finish);
        picture("stopped");
        QVERIFY(lines().at(4).contains("No se puede crear la carpeta Merxa/Data"));
        QCOMPARE(lines().last(), "Operación interrumpida.");
        QCOMPARE(wizard().button(Finish).text(), "&Finalizar");
        QVERIFY(offers(Finish));
    }

    void leavingStopsTheEngineFirst_data()
    {
        QTest::addColumn<bool>("byCancel");
        QTest::newRow("cancel") << true;
        QTest::newRow("closing the window") << false;
    }

    void leavingStopsTheEngineFirst()
    {
        QFETCH(bool, byCancel);
        old_->write("Ostrel/Report/a.rtu", "new");
        old_->write("Ostrel/Data/b.txt");
        old_->write("Merxa/Report/a.rtu", "old");
        Meanwhile user;
        user.action = [&] {
            QVERIFY(!offers(Finish));
            byCancel ? click(Cancel) : void(window_->close());
            QCoreApplication::processEvents();
            QVERIFY(window_->isVisible());
        };
        installPrompts(&user);
        start();
        click(Next);
        click(Finish);
        QVERIFY(!window_->isVisible());
        QCOMPARE(old_->filesIn("Merxa"), "Report/a.rtu");
        QCOMPARE(old_->read("Merxa/Report/a.rtu"), "old");
    }

    void onlyAnOptionFileTurnsFinishOn()
    {
        old_->remove("Ostrel/Ostrel.ini");
        start();
        click(Next);
        QCOMPARE(label("ELabelErrorAccueil"), "No se ha encontrado el fichero Ostrel.ini.");
        QVERIFY(!offers(Finish));

        browseTo(old_->write("Other/good.ini", "object T\nend\n"));
        QCOMPARE(label("ELabelErrorAccueil"), "");
        QVERIFY(offers(Finish));
        browseTo(old_->write("Other/good.txt", "object T\nend\n"));
        QVERIFY(!offers(Finish));
        browseTo(old_->write("Other/binary.ini", QByteArray("\x7F"
                                                            "ELF\0\xFF\n\0object",
                                                            14)));
        QVERIFY(label("ELabelErrorAccueil").contains("binary.ini"));
        QVERIFY(!offers(Finish));
        picture("wrong-file");
    }

    void whatPreventsAnyRunGivesTheErrorPage()
    {
        start(old_->settingsWith("DstFileExt=.egd", ""));
        QCOMPARE(page(), "PageError");
        QCOMPARE(label("ELabelError"), "Error: falta DstFileExt en migration.INI.");

        old_->write("Merxa/Tarvos.ini", "[damaged]");
        start(OldInstallation::shippedSettings(), {"/install"});
        QVERIFY(!window_->hasEnded());
        QCOMPARE(page(), "PageError");
        QVERIFY(label("ELabelError").contains("Tarvos.ini"));
        picture("error");
        click(Cancel);
        QVERIFY(!window_->isVisible());
    }

    void anInstallerWithoutTheOlderProductSeesNothing()
    {
        old_->remove("Ostrel/Ostrel.ini");
        auto environment = QProcessEnvironment::systemEnvironment();
        environment.insert("HOME", old_->home());
        QProcess program;
        program.setProcessEnvironment(environment);
        program.start(QCoreApplication::applicationDirPath() + "/migration", {"/INSTALL"});
        QVERIFY(program.waitForFinished(-1));
        QCOMPARE(program.exitStatus(), QProcess::NormalExit);
        QCOMPARE(program.exitCode(), 0);
        QCOMPARE(old_->filesIn("../.."), "");
        QVERIFY(!FolderExists(old_->path("Merxa")));
    }
};

TARVOS_TEST(MigrationWizardTest)
#include "MigrationWizardTest.moc"
