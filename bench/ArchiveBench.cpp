// An archive costs little more than writing the rows as text and packing them, and holds none of them in
// memory.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "maintenance/purge/ArchiveFormat.h"
#include "maintenance/purge/Archiver.h"
#include "tests/maintenance/MaintenanceShop.h"

#include <QProcess>

#include <sqlite3.h>

namespace {

void writeBare(sqlite3 *database, const TroDicoTable &table)
{
    QStringList names;
    for (const TroDicoColumn *column : archivedColumns(table))
        names << '"' + column->Name() + '"';
    const QString sql = "SELECT " + names.join(',') + " FROM \"" + table.Name() + '"';
    sqlite3_stmt *rows = nullptr;
    CHECK_INVARIANT(sqlite3_prepare_v2(database, sql.toUtf8(), -1, &rows, nullptr) == SQLITE_OK);
    FILE *file = fopen(qPrintable("bare/" + tableFileName(table)), "wb");
    for (std::string line; sqlite3_step(rows) == SQLITE_ROW; line.clear()) {
        for (int column = 0; column < names.size(); ++column) {
            const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(rows, column));
            line.append("\"").append(text ? text : "").append("\";");
        }
        fputs(line.append("\r\n").c_str(), file);
    }
    fclose(file);
    sqlite3_finalize(rows);
}

void archiveBare()
{
    sqlite3 *database = nullptr;
    sqlite3_open_v2(GetAppDatabase().GetConnection().fileName().toUtf8(), &database,
                    SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX, nullptr);
    QDir().mkdir("bare");
    for (const TroDicoTable *table : archivedTables(GetAppDatabase().GetDictionary()))
        writeBare(database, *table);
    sqlite3_close(database);
    CHECK_INVARIANT(QProcess::execute("zip", {"-qrm", "bare.zip", "bare"}) == 0 && QFile::remove("bare.zip"));
}

void measure()
{
    MaintenanceShop::registerClasses();
    TestCompany::open(GetAppDatabase(), grownCompany());

    TArchiver &archiver = GetArchiver();
    archiver.Destination = QDir::current().filePath("archive");
    QElapsedTimer pause;
    qint64 longestPause = 0;
    archiver.OnPacking = [&] { longestPause = std::max(longestPause, pause.restart()); };
    archiver.OnProgress = [&](const ArchiveProgress &) { archiver.OnPacking(); };
    const auto archive = [&] {
        QDir(archiver.Destination).removeRecursively();
        pause.start();
        CHECK_INVARIANT(archiver.Execute());
    };
    double ours = INFINITY, bare = INFINITY;
    for (int run = 0; run < 3; ++run) {
        ours = std::min(ours, millisecondsOf(archive));
        bare = std::min(bare, millisecondsOf(archiveBare));
    }
    report({.name = "Archive 100,000 documents", .ours = ours, .yardstick = bare, .goalRatio = 2});
    report({.name = "Memory of the process", .ours = peakMegabytes(), .goal = 100, .unit = "MB"});
    report({.name = "Longest wait of the window meanwhile", .ours = double(longestPause), .goal = 200});
    endProcessWideObjects();
}

} // namespace

TARVOS_BENCH(measure)
