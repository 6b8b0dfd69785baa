// 250 delivery notes of three stock lines, for 25 customers, become 25 invoices.

#include "bench/Bench.h"
#include "foundation/options/ProductOptions.h"
#include "tests/documents/TradeShop.h"

namespace {

constexpr int Customers = 25;
constexpr int Notes = 250;

void measure()
{
    const TradeShop shop;
    GetAppOptionsVy().SetShowMessRuptureArt(false);
    const Items items{
        {shop.article("NAIL"), 2, 10}, {shop.article("BOLT"), 1, 30}, {shop.article("NUT"), 5, 2}};
    QStringList customers;
    for (int n = 0; n < Customers; ++n)
        customers << shop.customer('C' + QString::number(n));

    double oneByOne = 0;
    for (int n = 0; n < Notes; ++n) {
        TradeShop::deliver(customers[n % Customers], items);
        const auto invoice = TradeShop::draft(DocType::SalesInvoice, customers[n % Customers], items);
        oneByOne += millisecondsOf([&] { TradeShop::post(*invoice); });
    }

    const double grouped =
        millisecondsOf([] { CHECK_INVARIANT(TVyPceAchVte::RegrouperBL({}).size() == Customers); });
    report({.name = "Group 250 notes, against saving 250 invoices",
            .ours = grouped,
            .yardstick = oneByOne,
            .goalRatio = 1});
}

} // namespace

TARVOS_BENCH(measure)
