// A duplication costs little more than its statements on bare SQLite, and a purge no more than the saves that
// it undoes, however many they are.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/company/Duplication.h"
#include "maintenance/purge/ProductPurge.h"
#include "platform/values/Clock.h"
#include "tests/maintenance/MaintenanceShop.h"

#include <QElapsedTimer>

#include <sqlite3.h>

namespace {

/// Notes the longest time for which Cancel would have gone unheard.
struct Watch : Steps {
    Watch() { pause.start(); }
    bool keepGoing() override
    {
        longest = std::max(longest, double(pause.restart()));
        return true;
    }

    QElapsedTimer pause;
    double longest = 0;
};

sqlite3_stmt *prepared(sqlite3 *database, const QString &sql)
{
    sqlite3_stmt *statement = nullptr;
    CHECK_INVARIANT(sqlite3_prepare_v2(database, sql.toUtf8(), -1, &statement, nullptr) == SQLITE_OK);
    return statement;
}

void copyBare(const TroDicoTable &table, sqlite3 *source, sqlite3 *target)
{
    const QStringList names = table.Columns().GetNames();
    const QString columns = '"' + names.join("\",\"") + '"',
                  places = QStringList(names.size(), "?").join(',');
    sqlite3_exec(target, ("DELETE FROM " + table.Name()).toUtf8(), nullptr, nullptr, nullptr);
    sqlite3_stmt *select = prepared(source, "SELECT " + columns + " FROM " + table.Name());
    sqlite3_stmt *insert =
        prepared(target, QString("INSERT INTO %1 (%2) VALUES (%3)").arg(table.Name(), columns, places));
    while (sqlite3_step(select) == SQLITE_ROW) {
        for (int column = 0; column < names.size(); ++column)
            sqlite3_bind_value(insert, column + 1, sqlite3_column_value(select, column));
        CHECK_INVARIANT(sqlite3_step(insert) == SQLITE_DONE);
        sqlite3_reset(insert);
    }
    sqlite3_finalize(select);
    sqlite3_finalize(insert);
}

void duplicateBare(const QString &sourceFile, const QString &targetFile)
{
    sqlite3 *source = nullptr, *target = nullptr;
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX;
    sqlite3_open_v2(readCompanyFile(sourceFile).DatabaseName.toUtf8(), &source, flags, nullptr);
    sqlite3_open_v2(readCompanyFile(targetFile).DatabaseName.toUtf8(), &target, flags, nullptr);
    sqlite3_exec(target, "PRAGMA cache_size=-32000; BEGIN", nullptr, nullptr, nullptr);
    for (const TroDicoTable *table : GetAppDatabase().GetDictionary().Tables())
        copyBare(*table, source, target);
    CHECK_INVARIANT(sqlite3_exec(target, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK);
    sqlite3_close(source);
    sqlite3_close(target);
}

void measureDuplication(const QString &source)
{
    const QString bare = QDir::current().filePath("Bare.egd"), copy = QDir::current().filePath("Copy.egd");
    TestCompany::make(GetAppDatabaseADO(), bare);
    TestCompany::make(GetAppDatabaseADO(), copy);
    TestCompany::open(GetAppDatabase(), copy);
    Watch watch;
    const double ours = millisecondsOf(
        [&] { CHECK_INVARIANT(TDBHandler(watch).duplicate(source) == TDBHandler::Outcome::Copied); });
    const double memory = peakMegabytes();
    report({.name = "Duplicate the company",
            .ours = ours,
            .yardstick = millisecondsOf([&] { duplicateBare(source, bare); }),
            .goalRatio = 2});
    report({.name = "Memory of the process", .ours = memory, .goal = 100, .unit = "MB"});
    report({.name = "Longest wait of Cancel meanwhile", .ours = watch.longest, .goal = 1000});
}

int salesDocuments()
{
    return valueAs<int>(GetAppDatabase().value("SELECT COUNT(*) FROM PceVenEnt"));
}

/// Of the documents that have gone to accounting.
double purge(Watch &watch, QDate limit)
{
    TEpurationVy engine(watch);
    engine.FileName = GetAppDatabase().FileName();
    for (const auto &plugin : engine.Plugins())
        plugin->Selected = dynamic_cast<TEpurationPluginDocVenCompta *>(plugin.get()) != nullptr;
    watch.pause.restart();
    return millisecondsOf([&] { CHECK_INVARIANT(engine.Execute(limit)); });
}

void measurePurge()
{
    TAppDatabase &database = GetAppDatabase();
    const int grown = salesDocuments(), tenth = documentsWanted() / 10;
    const auto customers = database.rows("SELECT DISTINCT veTiersID FROM PceVenEnt WHERE veType=11");
    const auto articles = database.rows("SELECT arID FROM Article WHERE arSuiviStk<>0");
    const auto pick = [](const QList<QVariantList> &codes, int n) {
        return codes[n % codes.size()][0].toString();
    };
    const QVariant lastKey = database.value("SELECT MAX(veID) FROM PceVenEnt");
    const QDate lastDay = valueAs<QDate>(database.value("SELECT veDate FROM PceVenEnt ORDER BY veDate DESC"));

    const double saving = millisecondsOf([&] {
        database.transaction([&] {
            for (int n = 0; n < tenth; ++n) {
                setClock(wallTime(lastDay.addDays(1 + n / 25)));
                TradeShop::invoice(pick(customers, n),
                                   {{pick(articles, n)}, {pick(articles, n + 7)}, {pick(articles, n + 13)}});
            }
        });
    });
    database.execute("UPDATE PceVenEnt SET veTransCpta=CASE WHEN veID>? THEN -1 ELSE 0 END", {lastKey});
    Watch watch;
    const double some = purge(watch, today());
    CHECK_INVARIANT(salesDocuments() == grown);
    report({.name = QString("Purge %1 invoices, against saving them").arg(tenth),
            .ours = some,
            .yardstick = saving,
            .goalRatio = 2});

    // The grown invoices are paid and have more lines, so the oldest tenth of them is a second yardstick.
    // Remittances would hold half of them back.
    database.execute("DELETE FROM EchCSB");
    database.execute("UPDATE PceVenEnt SET veTransCpta=-1");
    const auto dates = database.rows("SELECT veDate FROM PceVenEnt WHERE veType=11 ORDER BY veDate");
    const double oldest = purge(watch, valueAs<QDate>(dates[tenth][0]));
    const int goneFirst = grown - salesDocuments();
    const double all = oldest + purge(watch, today());
    const int gone = grown - salesDocuments();

    // Orders and notes stay, so the times are scaled to the round numbers.
    const double scaled = all * 10 * tenth / gone;
    const QString name = QString("Purge all %1, scaled, against the ").arg(gone);
    report(
        {.name = name + "oldest", .ours = scaled, .yardstick = oldest * tenth / goneFirst, .goalRatio = 12});
    report({.name = name + "new ones", .ours = scaled, .yardstick = some, .goalRatio = 12});
    report({.name = "Longest wait of Cancel meanwhile", .ours = watch.longest, .goal = 1000});
}

void measure()
{
    MaintenanceShop::registerClasses();
    measureDuplication(grownCompany());
    measurePurge();
    endProcessWideObjects();
}

} // namespace

TARVOS_BENCH(measure)
