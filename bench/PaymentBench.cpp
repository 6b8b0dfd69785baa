// Saving a payment takes no longer in a large company than in a small one.

#include "bench/Bench.h"
#include "platform/values/Clock.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/third_parties/Balances.h"
#include "tests/platform/StatementProbe.h"
#include "tests/settlements/Shop.h"

namespace {

constexpr int Payments = 15;
constexpr int OtherDueDates = 100'000;
constexpr int OtherCustomers = 1000;
constexpr int FirstOtherKey = 1'000'000;

/// From the new payment to its commit, the best of several.
double millisecondsToPay(const Shop &shop, const QString &customer)
{
    QList<int> dueDates = shop.bill(shop.customer(customer), QList<Currency>(Payments, 100));
    return millisecondsOf([&] { shop.payment(customer, 100, {dueDates.takeFirst()}); }, Payments);
}

/// Each is half paid.
void addOtherDueDates(const Shop &shop)
{
    TAppDatabase &books = shop.db();
    books.transaction([&] {
        for (int n = 0; n < OtherCustomers; ++n)
            shop.customer("C" + QString::number(n));
        for (int key = FirstOtherKey; key < FirstOtherKey + OtherDueDates; ++key) {
            const QString customer = "C" + QString::number(key % OtherCustomers);
            books.execute("INSERT INTO PceVenEnt (veID,veType,veNumero,veDate,veTiersID) VALUES (?,11,?,?,?)",
                          {key, QString::number(key), toValue(today()), customer});
            books.execute(
                "INSERT INTO Echeance (ehID,ehIDDoc,ehDate,ehMontant,ehSoldeDu) VALUES (?,?,?,100,50)",
                {key, key, toValue(today())});
            books.execute("INSERT INTO Reglement (rgID,rgType,rgTiersID,rgMontant,rgAffected,rgAllAffected) "
                          "VALUES (?,'C',?,50,50,?)",
                          {key, customer, true});
            books.execute("INSERT INTO EchReg (egID,egehID,egrgID,egMontant) VALUES (?,?,?,50)",
                          {key, key, key});
        }
        recalcBalance(books, salesSide(), {});
    });
}

void measure()
{
    const Shop shop;
    const double alone = millisecondsToPay(shop, "ANA");
    addOtherDueDates(shop);
    report({.name = "Save a payment beside 100,000 due dates",
            .ours = millisecondsToPay(shop, "BEA"),
            .yardstick = alone,
            .goalRatio = 1.5});

    TVyEcheancierClient schedule("C7");
    schedule.GetTreeList();
    const StatementProbe probe(shop.db().GetConnection());
    schedule.Refresh();
    CHECK_INVARIANT(schedule.GetTreeList().Count() == OtherDueDates / OtherCustomers);
    report({.name = "Show a schedule of 100 due dates",
            .ours = double(probe.count()),
            .goal = 2,
            .unit = "queries"});
}

} // namespace

TARVOS_BENCH(measure)
