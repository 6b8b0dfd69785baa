// A backup costs little more than packing the files, and regenerating the stock grows with the documents.

#include "bench/Bench.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/backup/Backup.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/company/ProductRepairs.h"
#include "tests/documents/TradeShop.h"

#include <QProcess>

namespace {

constexpr int Articles = 1000;

struct Unwatched : TaskProgress {
    void showStatus(const QString &) override {}
    void showPosition(int, int) override {}
};

/// Copies the rows that `where` picks once for each number `n` from `first` to `last`.
void multiply(TAppDatabase &books, const QString &table, const QString &where, int first, int last,
              const QHash<QString, QString> &changed)
{
    QStringList names, values;
    for (const QString &name : books.query("SELECT * FROM " + table).names()) {
        names << SQLQuotedName(name);
        values << changed.value(name, names.last());
    }
    books.execute(QString("INSERT INTO %1 (%2) WITH RECURSIVE numbers(n) AS (SELECT %5 UNION ALL SELECT n+1"
                          " FROM numbers WHERE n<%6) SELECT %3 FROM numbers, %1 WHERE %4")
                      .arg(table, names.join(','), values.join(','), where)
                      .arg(first)
                      .arg(last));
}

/// Delivery notes of three lines, forty a day.
void addDocuments(TAppDatabase &books, Doc model, int first, int last)
{
    const QString key = QString::number(model.key), id = "n+1000";
    multiply(
        books, "PceVenEnt", "veID=" + key, first, last,
        {{"veID", id}, {"veOrdre", id}, {"veNumero", "'X'||n"}, {"veDate", SQLAddDays("veDate", "n/40")}});
    multiply(books, "PceVenLig", "vlveID=" + key, first, last,
             {{"vlID", "n*10+1000+vlID"},
              {"vlveID", id},
              {"vlarID", "'A'||((n*7+vlID)%" + QString::number(Articles) + ')'}});
}

double millisecondsToRegenerate(const TradeShop &shop, int documents)
{
    Unwatched progress;
    const double time = millisecondsOf([&] { CHECK_INVARIANT(regenerateStock(shop.db(), progress)); });
    CHECK_INVARIANT(shop.db().value("SELECT COUNT(*) FROM StockMvmts").toInt() == 3 * documents);
    return time;
}

void measureBackup(const TradeShop &shop)
{
    RunLog log;
    const BackupPlan plan{.companyFile = shop.fileName(), .archiveFile = shop.path("ours.zip")};
    const double ours = millisecondsOf([&] { CHECK_INVARIANT(runBackup(plan, log)); }, 2);
    const auto zip = [&] {
        QFile::remove(shop.path("bare.zip"));
        CHECK_INVARIANT(
            !QProcess::execute("zip", {"-q", shop.path("bare.zip"), shop.fileName(), shop.databaseFile()}));
    };
    report({.name =
                QString("Back up 100,000 documents (%1 MB)").arg(QFileInfo(shop.databaseFile()).size() >> 20),
            .ours = ours,
            .yardstick = millisecondsOf(zip, 2),
            .goalRatio = 1.5});
    TestCompany::open(shop.db(), shop.fileName());
}

void backUpAlone(const QString &companyFile)
{
    const ProductClasses classes;
    RunLog log;
    CHECK_INVARIANT(runBackup({.companyFile = companyFile, .archiveFile = companyFile + ".zip"}, log));
    printf("%f", peakMegabytes());
}

void measure()
{
    SetAppDatabaseCreatedHandler([](TAppDatabase &database) {
        database.OnLogin = [](TAppDatabase &opened) { return opened.Login({}); };
    });
    if (TestHome::isChild())
        return backUpAlone(QCoreApplication::arguments().last());

    const TradeShop shop;
    shop.db().transaction([&] {
        for (int n = 0; n < Articles; ++n)
            shop.article("A" + QString::number(n));
    });
    const Doc model = shop.deliver(shop.customer("ANA"), {{"A1", 1, 10}, {"A2", 2, 20}, {"A3", 3, 30}});
    addDocuments(shop.db(), model, 2, 10'000);
    const double small = millisecondsToRegenerate(shop, 10'000);
    addDocuments(shop.db(), model, 10'001, 100'000);
    report({.name = "Regenerate the stock of 100,000 documents, against 10,000",
            .ours = millisecondsToRegenerate(shop, 100'000),
            .yardstick = small,
            .goalRatio = 12});
    measureBackup(shop);

    shop.db().Close();
    const auto child = startChild({shop.fileName()});
    CHECK_INVARIANT(child->waitForFinished(-1) && QFile::exists(shop.fileName() + ".zip"));
    report({.name = "Memory of a process that backs them up",
            .ours = child->readAllStandardOutput().toDouble(),
            .goal = 100,
            .unit = "MB"});

    // The shop checks its books at its end, document by document.
    TestCompany::open(shop.db(), shop.fileName());
    shop.db().execute("DELETE FROM PceVenLig WHERE vlveID<>?", {model.key});
    shop.db().execute("DELETE FROM PceVenEnt WHERE veID<>?", {model.key});
    millisecondsToRegenerate(shop, 1);
}

} // namespace

TARVOS_BENCH(measure)
