// Periodic invoices and restocking in the grown company, whose catalogue is filled up with copies of one of
// its articles.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "documents/restocking/Restocking.h"
#include "foundation/dictionary/Dictionary.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "main_window/Program.h"
#include "platform/values/Clock.h"
#include "tests/documents/TradeShop.h"

#include <QElapsedTimer>

#include <malloc.h>

namespace {

constexpr int Rules = 1000;
constexpr int Ordered = 2000;
constexpr int Suppliers = 50;

QString numbers(int count)
{
    return QString("WITH RECURSIVE N(n) AS (SELECT 0 UNION ALL SELECT n+1 FROM N WHERE n+1<%1) ").arg(count);
}

/// Copies the first row that meets `condition`; the SQL of `changes` can use the number `n` of the copy.
void copyRow(const QString &table, const QString &condition, int count,
             const QHash<QString, QString> &changes)
{
    QStringList names, values;
    for (const TroDicoColumn *column : GetAppDatabase().GetDictionary().FindTable(table)->Columns()) {
        names << column->Name();
        values << changes.value(column->Name(), column->Name());
    }
    CHECK_INVARIANT(GetAppDatabase().execute(
                        QString("INSERT INTO %1(%2) %3 SELECT %4 FROM N,(SELECT * FROM %1 WHERE %5 LIMIT 1)")
                            .arg(table, names.join(','), numbers(count), values.join(','), condition)) ==
                    count);
}

void measureGeneration(TAppDatabase &database)
{
    const QList<QVariantList> models = database.rows(
        QString("SELECT veID FROM PceVenEnt WHERE veType=11 ORDER BY veID DESC LIMIT %1").arg(Rules));
    double saving = 0;
    database.transaction([&] {
        for (const QVariantList &model : models) {
            const auto invoice = TVyPceAchVte::CopyPce({.sourceKey = model[0],
                                                        .sourceType = DocType::SalesInvoice,
                                                        .date = today(),
                                                        .clearDeposits = true,
                                                        .silent = true});
            saving += millisecondsOf([&] { TradeShop::post(*invoice); });
            Shop::add<TVyFactPerio>({{"fpveID", model[0]},
                                     {"fpDateDebut", toValue(today())},
                                     {"fpTypeFreq", 2},
                                     {"fpNumJour", today().day()}});
        }
    });

    QList<int> keys;
    const double generating = millisecondsOf([&] {
        TVyFactPerio::GenerateInvoices({.upTo = today(), .datedToday = true, .rereadCustomer = true}, keys);
    });
    CHECK_INVARIANT(keys.size() == models.size());
    report({.name = "Bill 1,000 periodic invoices, against saving them",
            .ours = generating,
            .yardstick = saving,
            .goalRatio = 4});
}

/// Runs it and takes the orders back; gives the time, and the longest without a sign of life.
std::pair<double, double> restock(const RestockingSettings &settings, int expectedOrders)
{
    const Transaction undone(GetAppDatabase().GetConnection());
    TWrUpdaterReapproAuto engine;
    engine.settings = settings;
    QElapsedTimer pause;
    qint64 longest = 0;
    engine.OnProgress = [&](const auto &) { longest = std::max(longest, pause.restart()); };
    pause.start();
    const double time = millisecondsOf([&] { CHECK_INVARIANT(engine.Run()); });
    CHECK_INVARIANT(engine.createdOrders().size() == expectedOrders);
    return {time, double(longest)};
}

void measureRestocking(TAppDatabase &database)
{
    const QString code = "printf('ZZ%06d',n)",
                  supplier = QString("'ZS'||(n%") + QString::number(Suppliers) + ')';
    const int articles = std::max(documentsWanted(), 10 * Ordered);
    database.transaction([&] {
        database.execute("UPDATE StockDepots SET sdStkMini=sdStkVirtuel");
        copyRow("Article", "arSuiviStk<>0", articles, {{"arID", code}, {"arCodeBarre", "NULL"}});
        copyRow("StockDepots", "1", articles, {{"sdarID", code}});
        copyRow("Fournisseur", "1", Suppliers, {{"foID", supplier}});
        copyRow("ArticleTarifFr", "atDefTarif<>0", articles,
                {{"atID", "100000000+n"}, {"atarID", code}, {"atfoID", supplier}});
        copyRow("PceVenEnt", "veType=39", Ordered, {{"veID", "100000000+n"}, {"veNumero", code}});
        copyRow("PceVenLig", "vlQte>0 AND vlType='A'", 10 * Ordered,
                {{"vlID", "100000000+n"}, {"vlveID", "100000000+n/10"}, {"vlarID", code}});
        database.execute("ANALYZE");
    });

    const double bare = millisecondsOf(
        [&] {
            database.rows("SELECT arID FROM StockDepots JOIN Article ON arID=sdarID "
                          "WHERE arSuiviStk<>0 AND sdStkVirtuel<sdStkMini");
        },
        3);
    report({.name = "Find nothing to order",
            .ours = millisecondsOf([] { restock({}, 0); }, 3),
            .yardstick = bare,
            .goalRatio = 3});

    database.execute(
        "UPDATE StockDepots SET sdStkMini=sdStkMini+7 WHERE sdarID BETWEEN 'ZZ000000' AND 'ZZ001999'");
    malloc_trim(0); // or the run would only use again what earlier work has freed
    const double memory = megabytesInUse();
    const auto [time, pause] = restock({}, Suppliers);
    report({.name = "Order 2,000 articles from 50 suppliers", .ours = time, .goal = 3000});
    report({.name = "  longest time without painting", .ours = pause, .goal = 250});
    report({.name = "  more memory", .ours = megabytesInUse() - memory, .goal = 50, .unit = "MB"});

    const auto ofLinesUpTo = [](const QString &number) {
        return restock({.basis = RestockingSettings::SalesDocuments, .documents = {"ZZ000000", number}},
                       Suppliers)
            .first;
    };
    report({.name = "Order 20,000 sales lines, against 2,000",
            .ours = ofLinesUpTo("ZZ001999"),
            .yardstick = ofLinesUpTo("ZZ000199"),
            .goalRatio = 12});
}

void measure()
{
    registerProgram();
    TestCompany::open(GetAppDatabase(), grownCompany());
    measureGeneration(GetAppDatabase());
    measureRestocking(GetAppDatabase());
    FreeAppDatabase();
}

} // namespace

TARVOS_BENCH(measure)
