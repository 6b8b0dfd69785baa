// Statistics and histories in the grown company.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "business/rows/RowList.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/grids/ListGrid.h"
#include "foundation/ProcessWide.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/options/Options.h"
#include "main_window/Program.h"
#include "main_window/statistics/HistoryScreen.h"
#include "main_window/statistics/StatisticsScreen.h"
#include "platform/database/SqliteFile.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "widgets/Look.h"
#include "widgets/charts/ChartWidget.h"

#include <QKeyEvent>

namespace {

constexpr int Runs = 3;

double onBareFile(const QStringList &statements)
{
    SqliteFile file(GetAppDatabase().GetConnection().fileName(), SqliteFile::Existing);
    const auto readAll = [&] {
        for (const QString &sql : statements) {
            for (const SqliteStatement statement = file.prepare(sql); file.step(statement.get());) {
            }
        }
    };
    return millisecondsOf(readAll, Runs);
}

void clearPeriod(Desk &desk)
{
    for (const char *edit : {"dteDateStart", "dteDateEnd"})
        desk.control<TEDateEdit>(edit).SetDate({});
}

/// From Enter to the painted chart.
double timeOfRun(Desk &desk, RowNode &statistic)
{
    auto &screen = desk.front<TfrmNStats>();
    double best = qInf();
    for (int run = 0; run < Runs; ++run) {
        desk.focus("ttlStats");
        statistic.list().SetFocusedNode(&statistic);
        desk.settle();
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
        best = std::min(best, millisecondsOf([&] {
                            screen.KeyDown(enter);
                            screen.grab();
                        }));
    }
    CHECK_INVARIANT(!desk.control<ChartWidget>("chart").chart().labels.isEmpty());
    return best;
}

void measureStatistics(Desk &desk)
{
    desk.open(Screen::Statistics);
    const RowList &tree = desk.control<TEdxTreeList>("ttlStats").rows();
    report({.name = "statistics: twelve months of turnover",
            .ours = timeOfRun(desk, *tree.Item(0)->Item(0)),
            .goal = 100});

    // Without dates, the statement that the program writes is plain SQL for the library too.
    clearPeriod(desk);
    for (RowNode *node = tree.Item(0); node; node = node->GetNext()) {
        if (!node->Parent())
            continue;
        const StatementProbe probe(GetAppDatabase().GetConnection());
        const double ours = timeOfRun(desk, *node);
        const double bare = onBareFile({probe.statements().filter("GROUP BY").last()});
        report({.name = "statistics: ten years, " + statistics()[node->Data.toUInt()].name(),
                .ours = ours,
                .yardstick = bare,
                .goal = 1.5 * bare + 30});
    }
    closeNavigators();
}

void measureHistory(Desk &desk)
{
    const QString busiest = GetAppDatabase().SelectString(
        "SELECT TOP 1 veTiersID FROM PceVenEnt GROUP BY veTiersID ORDER BY COUNT(*) DESC");
    double best = qInf();
    for (int run = 0; run < Runs; ++run) {
        closeNavigators();
        best = std::min(best, millisecondsOf([&] {
                            ShowCustomerHistory({busiest});
                            desk.front().grab();
                        }));
    }
    const TEADODataSet &rows = *desk.control<TEdxDBGrid>("dbgHisto").DataSet();
    report({.name = QString("history: opening the busiest customer's, %1 rows").arg(rows.rowCount()),
            .ours = best,
            .goal = 100});

    clearPeriod(desk);
    desk.control<TECheckBox>("chkDetail").setChecked(true);
    const double before = megabytesInUse();
    const auto showAll = [&] {
        ShowCustomerHistory();
        desk.front().grab();
    };
    const double ours = millisecondsOf(showAll, Runs);
    const double megabytes = megabytesInUse() - before;
    const QString lines =
        " FROM PceVenEnt JOIN Client ON clID=veTiersID JOIN PceVenLig ON vlveID=veID JOIN Article ON "
        "arID=vlarID WHERE veDate IS NOT NULL AND veType IN (10,11,12,37,38,39,41,42,63)";
    report({.name = QString("history: first page and totals of all %1 lines").arg(rows.rowCount()),
            .ours = ours,
            .yardstick =
                onBareFile({"SELECT veNumero, veDate, clNom, arLib, vlQte, vlMontHTNet, "
                            "vlMontHTNet-COALESCE(vlPR,0)*vlQte" +
                                lines + " ORDER BY veDate DESC, veID DESC, vlOrdre LIMIT 64",
                            "SELECT COUNT(*)" + lines,
                            "SELECT SUM(vlMontHTNet), SUM(vlMontHTNet-COALESCE(vlPR,0)*vlQte)" + lines}),
            .goalRatio = 1.5});
    report({.name = "history: memory for all lines", .ours = megabytes, .goal = 50, .unit = "MB"});
}

void measure()
{
    applyLook();
    registerProgram();
    GetAppOptions().SetRealMDI(false);
    TestCompany::open(GetAppDatabase(), grownCompany());
    {
        Desk desk;
        measureHistory(desk);
        closeNavigators();
        measureStatistics(desk);
    }
    endProcessWideObjects();
}

} // namespace

TARVOS_BENCH(measure)
