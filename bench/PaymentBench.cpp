// Saving a payment takes no longer in a company with ten years of trade than in the demo.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/Database.h"
#include "settlements/Registration.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/ProductPayments.h"
#include "tests/platform/StatementProbe.h"
#include "tests/settlements/Shop.h"

namespace {

constexpr int Payments = 15;

void open(const QString &company)
{
    GetAppDatabase().Close();
    TestCompany::open(GetAppDatabase(), company);
}

/// From the new payment to its commit, the best of several. Each pays one euro of a due date.
double millisecondsToPay()
{
    const QVariantList due =
        GetAppDatabase()
            .rows("SELECT TOP 1 ehID, veTiersID FROM Echeance INNER JOIN PceVenEnt ON veID=ehIDDoc"
                  " WHERE ehType=False AND ehSoldee=False AND ehSoldeDu>? ORDER BY ehID DESC",
                  {2 * Payments})
            .constFirst();
    return millisecondsOf([&] { Shop::payment(valueAs<QString>(due[1]), 1, {valueAs<int>(due[0])}); },
                          Payments);
}

void measureSchedule()
{
    const QString busiest = valueAs<QString>(GetAppDatabase().value(
        "SELECT TOP 1 veTiersID FROM PceVenEnt GROUP BY veTiersID ORDER BY COUNT(*) DESC"));
    TVyEcheancierClient schedule(busiest);
    schedule.GetTreeList();
    const StatementProbe probe(GetAppDatabase().GetConnection());
    schedule.Refresh();
    report({.name = QString("Show a schedule of %1 due dates").arg(schedule.GetTreeList().Count()),
            .ours = double(probe.count()),
            .goal = 2,
            .unit = "queries"});
}

void measure()
{
    const ProductClasses classes;
    registerSettlements();
    const QString grown = grownCompany();
    open(demoCompany());
    const double small = millisecondsToPay();
    open(grown);
    report({.name = QString("Save a payment among %1 documents").arg(documentsWanted()),
            .ours = millisecondsToPay(),
            .yardstick = small,
            .goalRatio = 1.5});
    measureSchedule();
    GetAppDatabase().Close();
}

} // namespace

TARVOS_BENCH(measure)
