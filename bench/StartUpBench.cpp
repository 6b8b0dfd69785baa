// From the start of a process to its main window waiting for the user, with a company of 100,000 invoices.

#include "bench/Bench.h"
#include "foundation/company/DatabaseLocation.h"
#include "main_window/Program.h"
#include "screens/frame/Application.h"
#include "screens/frame/MainFrame.h"
#include "tests/foundation/TestCompany.h"
#include "widgets/Look.h"

#include <QAbstractEventDispatcher>
#include <QProcess>

namespace {

constexpr char Empty[] = "empty";

void makeCompany(const QString &file)
{
    auto &database = dynamic_cast<TAppDatabaseADO &>(GetAppDatabase());
    TestCompany::make(database, file);
    TestCompany::open(database, file, "ADM");
    const auto insert = [&](const QString &into, const QString &values) {
        database.execute("INSERT INTO " + into +
                         " WITH RECURSIVE counted(n) AS (SELECT 1 UNION ALL SELECT n+1" +
                         " FROM counted WHERE n<100000) SELECT " + values + " FROM counted");
    };
    const QString date = "datetime('now', 'start of day', '-'||(n%1500)||' days')";
    insert("Client (clID, clNom, clType)", "'C'||n, 'Cliente '||n, 'C'");
    insert("PceVenEnt (veID, veType, veDate, veTiersID, veMontHT)", "n, 11, " + date + ", 'C'||n, 100");
    insert("Echeance (ehID, ehIDDoc, ehType, ehDate, ehMontant, ehSoldeDu)",
           "n, n, 0, " + date + ", 121, CASE WHEN n%20=0 THEN 121 ELSE 0 END");
    FreeAppDatabase();
    endProcessWideObjects();
}

double millisecondsUntilIdle(const QString &argument)
{
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < 5; ++run) {
        QProcess process;
        best = std::min(best, millisecondsOf([&] {
                            process.start(QCoreApplication::applicationFilePath(), {argument});
                            CHECK_INVARIANT(process.waitForReadyRead());
                        }));
        process.waitForFinished();
    }
    return best;
}

void startUp()
{
    registerProgram();
    const QString file = QDir::current().filePath("large.egd");
    makeCompany(file);
    report({.name = "Start with a company of 100,000 documents",
            .ours = millisecondsUntilIdle(file),
            .yardstick = millisecondsUntilIdle(Empty),
            .goal = 500});
}

/// Writes a line when the event loop first has nothing left to do, and ends.
int runUntilIdle(int argc, char **argv)
{
    const Application application(argc, argv);
    const QString argument = QCoreApplication::arguments().at(1);
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, [&] {
        if (argument == Empty || MainWindow().IsFileOpen()) {
            puts("idle");
            fflush(stdout);
        }
        QCoreApplication::exit();
    });
    if (argument == Empty) {
        QMainWindow window;
        window.show();
        return QApplication::exec();
    }
    return TestHome::run([&] {
        applyLook();
        registerProgram();
        return RunApplication({"-NT", argument});
    });
}

} // namespace

int main(int argc, char **argv)
{
    if (argc > 1)
        return runUntilIdle(argc, argv);
    return runInTestSurroundings<QApplication>(argc, argv, [] { return startUp(), 0; });
}
