// A user field costs what SQLite needs to alter and compact the file, and the counts what it needs to count.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/TableCounts.h"
#include "foundation/company/UserFieldChanges.h"
#include "platform/database/SqliteFile.h"
#include "tests/business/ProductCompany.h"

namespace {

constexpr char Headers[] = "PceVenEnt";

double bareChange(const QString &fileName, const QString &change)
{
    const QString compacted = "compacted.db";
    const double time = millisecondsOf([&] {
        SqliteFile file(fileName, SqliteFile::Existing);
        file.run("ALTER TABLE " + QString(Headers) + change);
        file.run("VACUUM INTO ?", {compacted});
        SqliteFile copy(compacted, SqliteFile::Existing);
        copy.run("PRAGMA integrity_check");
        copy.run("ANALYZE");
    });
    QFile::remove(compacted);
    return time;
}

void measure()
{
    const ProductClasses classes;
    TAppDatabase &database = GetAppDatabase();
    TestCompany::open(database, grownCompany());
    const QString bare = "bare.db";
    CHECK_INVARIANT(QFile::copy(database.GetConnection().fileName(), bare));

    UserFieldChanges changes(database);
    const auto save = [&](const QString &name, const QString &change) {
        report({.name = name,
                .ours = millisecondsOf([&] { CHECK_INVARIANT(changes.save()); }),
                .yardstick = bareChange(bare, change),
                .goalRatio = 1.5});
    };
    const UserField &field = changes.add(Headers);
    save("Add a user field to 100,000 sales headers", " ADD XXFIELD1 VARCHAR(50)");
    changes.remove(field);
    save("Drop it", " DROP COLUMN XXFIELD1");

    const QList<TableCount> counts = countTableRows(database);
    SqliteFile file(database.GetConnection().fileName(), SqliteFile::Existing);
    const auto bareCounts = [&] {
        for (const TableCount &count : counts)
            file.run("SELECT COUNT(*) FROM " + count.table);
    };
    report({.name = "Count the rows of all tables",
            .ours = millisecondsOf([&] { countTableRows(database); }, 5),
            .yardstick = millisecondsOf(bareCounts, 5),
            .goalRatio = 1.5});
    FreeAppDatabase();
}

} // namespace

TARVOS_BENCH(measure)
