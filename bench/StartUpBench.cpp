// From the start of a process to its main window waiting for the user, with the grown company.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "main_window/Program.h"
#include "screens/frame/Application.h"
#include "screens/frame/MainFrame.h"
#include "widgets/Look.h"

#include <QAbstractEventDispatcher>
#include <QProcess>

namespace {

constexpr char Empty[] = "empty";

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
    const QString file = grownCompany();
    report({.name = QString("Start with a company of %1 documents").arg(documentsWanted()),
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
