// The time of a remittance grows no faster than the number of its debits.

#include "bench/Bench.h"
#include "platform/values/Clock.h"
#include "settlements/remittances/Remittance.h"
#include "tests/settlements/Shop.h"

namespace {

/// From selecting the due dates to the written file, with a payment for each.
double millisecondsToRemit(int customers)
{
    const Shop shop;
    shop.remittingBank("3");
    QList<int> dueDates;
    shop.db().transaction([&] {
        for (int n = 0; n < customers; ++n)
            dueDates << shop.directDebits(shop.debtor("C" + QString::number(n)), {100});
    });
    return millisecondsOf([&] {
        CHECK_INVARIANT(
            TVyRemiseCSB19::Generate(nullptr, shop.remit(dueDates), true, shop.path("remesa.C19"), today()));
    });
}

void measure()
{
    const double hundred = millisecondsToRemit(100);
    report({.name = "Remit and pay 1,000 debits, beside 100",
            .ours = millisecondsToRemit(1000),
            .yardstick = hundred,
            .goalRatio = 12});
}

} // namespace

TARVOS_BENCH(measure)
