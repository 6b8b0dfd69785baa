// A company of 100,000 customers, of whom one has 10,000 invoices, each with a due date that was paid.

#include "bench/Bench.h"
#include "record_screens/third_parties/ThirdPartyForm.h"
#include "settlements/third_parties/Balances.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/settlements/Shop.h"

namespace {

void fill(TAppDatabase &database)
{
    const auto insert = [&](int count, const QString &into, const QString &values) {
        database.execute(
            QString("INSERT INTO %2 WITH RECURSIVE counted(n) AS (SELECT 1 UNION ALL SELECT n+1 FROM "
                    "counted WHERE n<%1) SELECT %3 FROM counted")
                .arg(count)
                .arg(into, values));
    };
    const QString customer = "'C'||(CASE WHEN n%10=0 THEN 1 ELSE n END)", date = "'2009-06-01 00:00:00'";
    database.transaction([&] {
        insert(100'000, "Client (clID, clNom, clType)", "'C'||n, 'Cliente '||n, 'C'");
        insert(100'000, "PceVenEnt (veID, veType, veDate, veTiersID, veMontHT, veMargeHT)",
               "n, 11, " + date + ", " + customer + ", 100, 20");
        insert(100'000, "Echeance (ehID, ehIDDoc, ehType, ehDate, ehMontant, ehSoldeDu, ehSoldee)",
               "n, n, 0, " + date + ", 121, 0, -1");
        insert(100'000, "Reglement (rgID, rgType, rgTiersID, rgDate, rgMontant)",
               "n, 'C', " + customer + ", " + date + ", 121");
        insert(100'000, "EchReg (egID, egehID, egrgID, egMontant)", "n, n, n, 121");
    });
}

void screens(TAppDatabase &database)
{
    registerThirdPartyScreens();
    Desk desk;
    double fastest = std::numeric_limits<double>::max();
    for (int run = 0; run < 5; ++run) {
        fastest = std::min(fastest, millisecondsOf([&] { desk.open(RecordType::Customer, {.key = "C1"}); }));
        closeNavigators();
    }
    report({.name = "Open that customer in his form", .ours = fastest, .goal = 100});

    desk.open(Screen::listOf(RecordType::Customer));
    const StatementProbe probe(database.GetConnection());
    for (int row = 0; row < 1000; ++row)
        desk.press(Qt::Key_Down);
    report({.name = "Hold Down over 1,000 customers",
            .ours = double(probe.count()),
            .goal = 20,
            .unit = "queries"});
}

void thirdParties()
{
    Shop shop;
    fill(shop.db());
    report({.name = "Recompute 100,000 balances",
            .ours = millisecondsOf([&] { RecalcCustomerBalance(shop.db(), nullptr, {}); }),
            .goal = 5000});

    const auto openWithAgeing = [] {
        const auto customer = Shop::open<TVyClient>("C1");
        using enum DueAge;
        for (const DueAge age : {NotYetDue, LastMonth, MonthBefore, Older, CreditNotes, Overdue})
            customer->GetOpenBalance(age);
    };
    report({.name = "Load a customer of 10,000 invoices, with all figures",
            .ours = millisecondsOf(openWithAgeing, 5),
            .goal = 100});
    screens(shop.db());
}

} // namespace

TARVOS_BENCH(thirdParties)
