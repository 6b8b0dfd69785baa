// Regenerating the stock of the grown company, which must come out as it was.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "maintenance/company/ProductRepairs.h"
#include "tests/foundation/TestCompany.h"

namespace {

constexpr double SecondsPerDocument = 0.0004;

struct Unwatched : TaskProgress {
    void showStatus(const QString &) override {}
    void showPosition(int, int) override {}
};

QList<QVariantList> stockOnHand()
{
    return GetAppDatabase().rows("SELECT arID, ROUND(arStkReel, 4) FROM Article ORDER BY arID");
}

double millisecondsToRegenerate(int documents)
{
    GetAppDatabase().Close();
    TestCompany::open(GetAppDatabase(), grownCompany(documents));
    const QList<QVariantList> before = stockOnHand();
    Unwatched progress;
    const double time = millisecondsOf([&] { CHECK_INVARIANT(regenerateStock(GetAppDatabase(), progress)); });
    CHECK_INVARIANT(stockOnHand() == before);
    return time;
}

void measure()
{
    registerProgram();
    const double tenth = millisecondsToRegenerate(documentsWanted() / 10);
    const double time = millisecondsToRegenerate(documentsWanted());
    report({.name = QString("Regenerate the stock of %1 real documents").arg(documentsWanted()),
            .ours = time / 1000,
            .goal = SecondsPerDocument * documentsWanted(),
            .unit = "s"});
    report({.name = "The same, against a tenth of them", .ours = time, .yardstick = tenth, .goalRatio = 12});
}

} // namespace

TARVOS_BENCH(measure)
