// The busiest customer of a company with ten years of trade: one sales document in twenty is his.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "settlements/third_parties/Balances.h"
#include "settlements/third_parties/ThirdParty.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/settlements/Shop.h"

namespace {

constexpr int Runs = 5;

void measureScreens(const QString &busiest)
{
    Desk desk;
    double fastest = std::numeric_limits<double>::max();
    for (int run = 0; run < Runs; ++run) {
        fastest =
            std::min(fastest, millisecondsOf([&] { desk.open(RecordType::Customer, {.key = busiest}); }));
        closeNavigators();
    }
    report({.name = "Open that customer in his form", .ours = fastest, .goal = 100});

    desk.open(Screen::listOf(RecordType::Customer));
    const StatementProbe probe(GetAppDatabase().GetConnection());
    for (int row = 0; row < 1000; ++row)
        desk.press(Qt::Key_Down);
    report({.name = "Hold Down over 1,000 customers",
            .ours = double(probe.count()),
            .goal = 25,
            .unit = "queries"});
}

void measure()
{
    registerProgram();
    TestCompany::open(GetAppDatabase(), grownCompany());
    const QVariantList row = GetAppDatabase()
                                 .rows("SELECT TOP 1 veTiersID, COUNT(*) FROM PceVenEnt GROUP BY veTiersID "
                                       "ORDER BY COUNT(*) DESC")
                                 .constFirst();
    const QString busiest = valueAs<QString>(row[0]);
    report({.name = QString("Recompute all balances from %1 documents").arg(documentsWanted()),
            .ours = millisecondsOf([&] { RecalcCustomerBalance(GetAppDatabase(), nullptr, {}); }),
            .goal = 5000});
    const auto openWithAgeing = [&] {
        const auto customer = Shop::open<TVyClient>(busiest);
        using enum DueAge;
        for (const DueAge age : {NotYetDue, LastMonth, MonthBefore, Older, CreditNotes, Overdue})
            customer->GetOpenBalance(age);
    };
    report({.name = QString("Load a customer of %1 documents, with all figures").arg(valueAs<int>(row[1])),
            .ours = millisecondsOf(openWithAgeing, Runs),
            .goal = 100});
    measureScreens(busiest);
    GetAppDatabase().Close();
}

} // namespace

TARVOS_BENCH(measure)
