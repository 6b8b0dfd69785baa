// From the start of a process to its main window taking input, and to its home page, with the grown company.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/options/ProductOptions.h"
#include "main_window/Program.h"
#include "main_window/home/HomePage.h"
#include "screens/frame/Application.h"
#include "screens/frame/MainFrame.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/Look.h"
#include "widgets/charts/ChartWidget.h"

#include <QElapsedTimer>
#include <QProcess>

namespace {

constexpr char Empty[] = "empty";
constexpr char WithHome[] = "home";
constexpr char WithoutHome[] = "plain";
constexpr double Never = std::numeric_limits<double>::max();

/// The best of several starts, in milliseconds.
struct Start {
    QStringList arguments;
    double takesInput = Never;
    double filled = Never; ///< from `takesInput` on
    double refresh = Never;

    void run()
    {
        QProcess process;
        const auto nextLine = [&] {
            while (!process.canReadLine())
                CHECK_INVARIANT(process.waitForReadyRead());
            return process.readLine().trimmed().toDouble();
        };
        takesInput = std::min(takesInput, millisecondsOf([&] {
                                  process.start(QCoreApplication::applicationFilePath(), arguments);
                                  nextLine();
                              }));
        if (arguments.first() == WithHome) {
            filled = std::min(filled, nextLine());
            refresh = std::min(refresh, nextLine());
        }
        process.waitForFinished();
    }
};

void startUp()
{
    const QString file = grownCompany();
    Start empty{{Empty}}, plain{{WithoutHome, file}}, home{{WithHome, file}};
    for (int run = 0; run < 9; ++run) {
        for (Start *start : {&empty, &plain, &home})
            start->run();
    }
    report({.name = QString("Start with a company of %1 documents").arg(documentsWanted()),
            .ours = home.takesInput,
            .yardstick = empty.takesInput,
            .goal = 500});
    report({"The same, against a start without the home page", home.takesInput, plain.takesInput, 1.1});
    report({.name = "Then until the home page is filled and painted", .ours = home.filled, .goal = 100});
    report({.name = "Refresh of the home page", .ours = home.refresh, .goal = 60});
}

// The started process

void tell(double milliseconds = 0)
{
    printf("%f\n", milliseconds);
    fflush(stdout);
}

/// Runs `then` from the event loop, as a key would be, after the first painting that `counts`.
class PaintWatch : public QObject {
public:
    PaintWatch(std::function<bool(QWidget *)> counts, std::function<void()> then)
        : counts_(std::move(counts)), then_(std::move(then))
    {
        qApp->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() == QEvent::Paint && then_ && watched->isWidgetType() &&
            counts_(static_cast<QWidget *>(watched)))
            QMetaObject::invokeMethod(this, std::exchange(then_, {}), Qt::QueuedConnection);
        return false;
    }

private:
    std::function<bool(QWidget *)> counts_;
    std::function<void()> then_;
};

double millisecondsOfRefresh()
{
    auto &page = dynamic_cast<TfrmNHomePage &>(*activeNavigator());
    return millisecondsOf([&] {
        page.Refresh();
        page.repaint();
    });
}

/// Writes a line when its window has been painted and takes input; with the home page, two more with times.
int runStarted(int argc, char **argv)
{
    const Application application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    const QString mode = arguments.at(1);

    QElapsedTimer sinceInput;
    const auto isMainWindow = [&](QWidget *widget) {
        return mode == Empty || (qobject_cast<QMainWindow *>(widget->window()) && MainWindow().IsFileOpen());
    };
    const PaintWatch window(isMainWindow, [&] {
        tell();
        sinceInput.start();
        if (mode != WithHome)
            QCoreApplication::exit();
    });
    const PaintWatch lastBlock([](QWidget *painted) { return qobject_cast<ChartWidget *>(painted); },
                               [&] {
                                   tell(double(sinceInput.nsecsElapsed()) / 1E6);
                                   tell(millisecondsOfRefresh());
                                   QCoreApplication::exit();
                               });
    if (mode == Empty) {
        QMainWindow empty;
        empty.show();
        return QApplication::exec();
    }
    return TestHome::run([&] {
        applyLook();
        registerProgram();
        GetAppOptionsVy().SetShowHomePage(mode == WithHome);
        return RunApplication({"-NT", arguments.at(2)});
    });
}

} // namespace

int main(int argc, char **argv)
{
    if (argc > 1)
        return runStarted(argc, argv);
    return runInTestSurroundings<QApplication>(argc, argv, [] { return startUp(), 0; });
}
