// Bringing a large company and a folder of many files over, beside the system's own tools.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/installation/Paths.h"
#include "migration/engine/FolderWalk.h"
#include "migration/wizard/MigrationWizard.h"
#include "widgets/panels/Wizard.h"

#include <QProcess>
#include <QPushButton>

namespace {

constexpr int Runs = 3;
constexpr int ManyFiles = 100'000;

QString place(const QString &name)
{
    return GetCommonAppDataFolder() + "/Vel/" + name;
}

void shell(const QString &script, const QStringList &arguments)
{
    CHECK_INVARIANT(QProcess::execute("sh", QStringList{"-c", script, "sh"} + arguments) == 0);
}

struct WizardRun {
    double total = 0;
    double longestPause = 0;           ///< between two turns of the event loop, but for the last flush
    std::optional<double> afterCancel; ///< none when the copy was complete before
};

/// Clicks Finish, and Cancel at that turn of the event loop, if any.
WizardRun runWizard(int cancelAtTurn = -1)
{
    QDir(place("Merxa")).removeRecursively();
    TfrmMain window(sourcePath("src/migration/migration.INI"), {});
    window.show();
    const Wizard &wizard = *window.findChild<Wizard *>();
    wizard.button(WizardButton::Next).click();
    QCoreApplication::processEvents();

    WizardRun run;
    QElapsedTimer sinceTurn;
    QTimer turns;
    QObject::connect(&turns, &QTimer::timeout, [&] {
        const double pause = double(sinceTurn.restart());
        if (!QFile::exists(place("Merxa/Data/Sol.mdb")))
            run.longestPause = std::max(run.longestPause, pause);
        if (FolderExists(place("Merxa/Data")) && --cancelAtTurn == 0) {
            wizard.button(WizardButton::Cancel).click();
            turns.stop();
        }
    });
    turns.start(0);
    sinceTurn.start();
    run.total = millisecondsOf([&] { wizard.button(WizardButton::Finish).click(); });
    if (!QFile::exists(place("Merxa/Data/Sol.mdb"))) {
        CHECK_INVARIANT(!turns.isActive());
        run.afterCancel = double(sinceTurn.elapsed());
    }
    return run;
}

void copyCompany()
{
    const QString database = place("Ostrel/Data/Sol.mdb"), copy = place("copy.mdb");
    ForceFolders(folderOf(database));
    writeFile(place("Ostrel/Ostrel.ini"), "object TAppOptions\nend\n");
    writeFile(database, "small");
    runWizard(); // what the window itself takes is not the copy's
    const double memoryBefore = megabytesInUse();
    CHECK_INVARIANT(QFile::remove(database) && QFile::link(withExtension(keptCompany(), ".mdb"), database));

    double ours = qInf(), yardstick = qInf(), pause = qInf();
    for (int round = 0; round < Runs; ++round) {
        yardstick = std::min(yardstick, millisecondsOf([&] {
                                 shell(R"(cp --reflink=never "$1" "$2" && sync "$2")", {database, copy});
                             }));
        QFile::remove(copy);
        const WizardRun run = runWizard();
        ours = std::min(ours, run.total);
        pause = std::min(pause, run.longestPause);
    }
    report({.name = "migration: copy a large company", .ours = ours, .yardstick = yardstick, .goalRatio = 2});
    report(
        {.name = "migration: more memory", .ours = peakMegabytes() - memoryBefore, .goal = 20, .unit = "MB"});
    report({.name = "migration: longest pause of the window", .ours = pause, .goal = 200});
    if (const auto wait = runWizard(3).afterCancel)
        report({.name = "migration: Cancel inside the file", .ours = *wait, .goal = 200});
}

void checkSpace()
{
    const QString root = place("Ostrel/LinkedFile");
    for (int number = 0; number < ManyFiles; ++number) {
        const QString folder = root + '/' + QString::number(number / 1000);
        if (number % 1000 == 0)
            ForceFolders(folder);
        QFile file(folder + QString("/foto%1.jpg").arg(number));
        CHECK_INVARIANT(file.open(QIODevice::WriteOnly) && file.resize(10));
    }
    const WalkRules rules{.ignoredExtensions = {".ldb"},
                          .ignoredFiles = {"Thumbs.db", "desktop.ini"},
                          .destinations = {place("Merxa/LinkedFile")}};
    report({.name = "migration: space check of 100,000 files",
            .ours = millisecondsOf([&] { CHECK_INVARIANT(FolderSize(root, rules) == 10 * ManyFiles); }, Runs),
            .yardstick = millisecondsOf([&] { shell(R"(du -s "$1" >/dev/null)", {root}); }, Runs),
            .goalRatio = 3});
}

void migration()
{
    copyCompany();
    checkSpace();
}

} // namespace

TARVOS_BENCH(migration)
