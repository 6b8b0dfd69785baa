#include "foundation/company/DatabaseLocation.h"
#include "foundation/options/Options.h"
#include "foundation/options/PendingCommands.h"
#include "main_window/Program.h"
#include "platform/files/Files.h"
#include "screens/frame/Application.h"
#include "screens/frame/MainFrame.h"
#include "screens/startup/BrandFolders.h"
#include "tests/foundation/TestCompany.h"
#include "tests/support/Test.h"

#include <QProcess>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>

namespace {

QStringList said;

class SayCommand : public TCommand {
public:
    static constexpr char Name[] = "SAY";
    static constexpr bool IsUnattended = true;
    using TCommand::TCommand;

    bool Execute() override
    {
        said << text_.Value;
        if (text_.Value == "fail")
            throw Error("no ha podido ser");
        return true;
    }

protected:
    void DeclareParams() override { declare(text_, "Text"); }

private:
    TKeyValuePair text_;
};

class WhisperCommand : public SayCommand {
public:
    static constexpr char Name[] = "WHISPER";
    static constexpr TCommandKind Kind = ckSilent;
    using SayCommand::SayCommand;
};

/// Runs the program; once its event loop runs, does `work` and closes the main window.
int run(
    const QStringList &arguments, const std::function<void()> &work = [] {})
{
    QTimer watch;
    QObject::connect(&watch, &QTimer::timeout, [&] {
        if (QThread::currentThread()->loopLevel() == 0)
            return;
        watch.stop();
        work();
        MainWindow().close();
    });
    watch.start(0);
    return RunApplication(arguments);
}

void write(const QString &file, const QByteArray &content, int daysAgo)
{
    QDir().mkpath(QFileInfo(file).path());
    writeFile(file, content);
    QFile written(file);
    QVERIFY(written.open(QIODevice::Append));
    written.setFileTime(QDateTime::currentDateTime().addDays(-daysAgo), QFile::FileModificationTime);
}

} // namespace

class StartUpTest : public QObject {
    Q_OBJECT

public:
    static int child(const QStringList &arguments)
    {
        registerProgram();
        return RunApplication(arguments);
    }

private slots:
    void initTestCase()
    {
        registerProgram();
        mainCommands().backup = [](const QString &) {};
        GetCommandClasses().RegisterClass(classOf<SayCommand>());
        GetCommandClasses().RegisterClass(classOf<WhisperCommand>());
    }

    void init()
    {
        said.clear();
        scriptedPrompts().reset();
    }

    void startsThatEndByThemselves_data()
    {
        QTest::addColumn<QString>("commandLine");
        QTest::addColumn<int>("exitCode");
        QTest::addColumn<QString>("told");
        QTest::addColumn<QString>("ran");
        QTest::newRow("usage") << "-?" << 0 << "Uso:"
                               << "";
        QTest::newRow("one argument is no command") << "/UNINSTALL" << 2 << "\"UNINSTALL\""
                                                    << "";
        QTest::newRow("missing company") << "nt nada.EGD" << 2 << "\"nada.EGD\""
                                         << "";
        QTest::newRow("uninstall") << "/uninstall -x=1" << 0 << ""
                                   << "";
        QTest::newRow("silent") << "/whisper -TEXT=A=b x /SAY -text=c /NONE /SAY" << 0 << ""
                                << "A=b c";
        QTest::newRow("a failure stops") << "/WHISPER -text=fail /SAY -text=c" << 1 << ""
                                         << "fail";
    }

    void startsThatEndByThemselves()
    {
        QFETCH(QString, commandLine);
        QFETCH(QString, told);
        QTEST(RunApplication(commandLine.split(' ')), "exitCode");
        QTEST(said.join(' '), "ran");
        QCOMPARE(scriptedPrompts().shown.size(), told.isEmpty() ? 0 : 1);
        QVERIFY(scriptedPrompts().shown.join(' ').contains(told));
    }

    void silentFailuresAddUpInTheReportFile()
    {
        QFile::remove(TCommandsList::ReportFile());
        for (int n = 0; n < 2; ++n)
            RunApplication({"/WHISPER", "-text=fail"});
        QCOMPARE(readFile(TCommandsList::ReportFile()).count("**********\nno ha podido ser\n"), 2);
    }

    void aFailureOfTheStartIsTold()
    {
        const QScopedValueRollback noClass(mainWindowClass(), {});
        QCOMPARE(RunApplication({}), ExitFailed);
        QCOMPARE(scriptedPrompts().shown.size(), 1);
    }

    void theLastCompanyOpensAgainUntilItIsGone()
    {
        const QString file = QDir::current().filePath("mía.egd");
        TestCompany::make(dynamic_cast<TAppDatabaseADO &>(GetAppDatabase()), file);
        QStringList opened;
        const auto note = [&] { opened << MainWindow().GetFileName(); };
        QCOMPARE(run({"-nt", file}, note), ExitDone);
        run({"-nt", "-nw"}, note);
        QCOMPARE(scriptedPrompts().takeShown(), QStringList());
        QFile::remove(file);
        run({"-nt", "-nw"}, note);
        run({"-nt", "-nw"}, note);
        QCOMPARE(opened, QStringList({file, file, "", ""}));
        QCOMPARE(scriptedPrompts().shown.size(), 1);
    }

    void laterStartsHandOverCommandLinesAndCompanies()
    {
        const QString file = QDir::current().filePath("tuya.egd");
        TestCompany::make(dynamic_cast<TAppDatabaseADO &>(GetAppDatabase()), file);
        QList<int> exitCodes;
        bool restored = false;
        QString opened;
        const auto startAgain = [&](const QStringList &arguments) {
            const auto second = startChild(arguments);
            const bool ended =
                QTest::qWaitFor([&] { return second->state() == QProcess::NotRunning; }, 30'000);
            exitCodes << (ended ? second->exitCode() : -1);
        };
        run({"-nt", "-nw"}, [&] {
            MainWindow().showMinimized();
            startAgain({"-nt"});
            restored = !MainWindow().isMinimized();
            startAgain({"/SAY", "-text=never", "/NONE"});
            startAgain({"/SAY", "-text= con \"comillas\"", "/SAY", "-text="});
            startAgain({"tuya.egd"});
            opened = MainWindow().GetFileName();
        });
        QVERIFY(restored);
        QCOMPARE(opened, file);
        QCOMPARE(exitCodes, QList({0, 0, 0, 0}));
        QCOMPARE(said, QStringList({" con \"comillas\"", ""}));
    }

    void aRepeatedMoveKeepsNewerFiles()
    {
        write("old/Data/a.mdb", "old a", 9);
        write("old/Data/sub/b.mdb", "old b", 9);
        write("old/Report/mine.RTU", "mine", 9);
        write("old/Report/shipped.rtm", "shipped", 9);
        write("old/Template/t", "t", 9);
        write("new/Template", "a file in the way", 0);
        QVERIFY(!MigrateOldBrandFolders("old", "new"));
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);

        write("new/Data/a.mdb", "worked on since", 1);
        write("old/Data/sub/b.mdb", "worked on in the old program", 1);
        QFile::remove("new/Template");
        QVERIFY(MigrateOldBrandFolders("old", "new"));
        QCOMPARE(readFile("new/Data/a.mdb"), "worked on since");
        QCOMPARE(readFile("new/Data/sub/b.mdb"), "worked on in the old program");
        QCOMPARE(QDir("new/Report").entryList(QDir::Files), QStringList{"mine.RTU"});
        QVERIFY(QFile::exists("old_OLD/Data/a.mdb") && !QFile::exists("old"));
    }
};

TARVOS_TEST(StartUpTest)
#include "StartUpTest.moc"
