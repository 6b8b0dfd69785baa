// Importing and exporting 100,000 customers of ten columns, beside the same work written directly on SQLite.

#include "bench/Bench.h"
#include "maintenance/exchange/Export.h"
#include "maintenance/exchange/Import.h"
#include "maintenance/exchange/ImportFile.h"
#include "maintenance/wizards/ImportWizard.h"
#include "platform/files/Files.h"
#include "tests/maintenance/MaintenanceShop.h"

#include <sqlite3.h>

namespace {

constexpr int Customers = 100'000, Block = 100;
const QStringList Fields{"clID",   "clNom", "clAdr1", "clCP",       "clVille",
                         "clpaID", "clTel", "clMail", "clEncoursM", "clBloque"};

void writeCustomers()
{
    AtomicFile file("in.csv");
    for (int row = 0; row < Customers; ++row)
        file.write(
            QString("C%1;Muñoz e hijos %1;Calle Mayor, %2;28001;Madrid;ES;91%1;c%1@example.com;%2,50;N\r\n")
                .arg(row, 6, 10, QChar('0'))
                .arg(row % 300)
                .toUtf8());
    file.finish();
}

struct Bare {
    Bare(const QString &file, const QString &sql)
    {
        sqlite3_open(file.toUtf8(), &database);
        CHECK_INVARIANT(sqlite3_prepare_v2(database, sql.toUtf8(), -1, &statement, nullptr) == SQLITE_OK);
    }
    ~Bare()
    {
        sqlite3_finalize(statement);
        sqlite3_close(database);
    }
    void run(const char *sql) const { sqlite3_exec(database, sql, nullptr, nullptr, nullptr); }

    sqlite3 *database = nullptr;
    sqlite3_stmt *statement = nullptr;
};

void importBare(const QString &databaseFile)
{
    const Bare bare(databaseFile,
                    "INSERT INTO Client (" + Fields.join(',') + ",clType) VALUES (?,?,?,?,?,?,?,?,?,?,'C')");
    QFile file("in.csv");
    file.open(QIODevice::ReadOnly);
    bare.run("PRAGMA synchronous=FULL; BEGIN IMMEDIATE");
    for (int row = 1; !file.atEnd(); ++row) {
        const QByteArrayList values = file.readLine().trimmed().split(';');
        for (int column = 0; column < values.size(); ++column)
            sqlite3_bind_text(bare.statement, column + 1, values[column].data(), -1, SQLITE_STATIC);
        CHECK_INVARIANT(sqlite3_step(bare.statement) == SQLITE_DONE);
        sqlite3_reset(bare.statement);
        if (row % Block == 0)
            bare.run("COMMIT; BEGIN IMMEDIATE");
    }
    bare.run("COMMIT");
}

void exportBare(const QString &databaseFile)
{
    const Bare bare(databaseFile,
                    "SELECT " + Fields.join(',') + " FROM Client WHERE clType='C' ORDER BY clID");
    AtomicFile file("bare.csv");
    for (std::string line; sqlite3_step(bare.statement) == SQLITE_ROW; line.clear()) {
        for (int column = 0; column < Fields.size(); ++column) {
            const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(bare.statement, column));
            line.append(text ? text : "").append(";");
        }
        file.write(line.append("\r\n").c_str());
    }
    file.finish();
}

/// SQLite's cache of pages has a limit of its own.
double ownMegabytes()
{
    return megabytesInUse() - double(sqlite3_memory_used()) / (1 << 20);
}

void measure()
{
    const MaintenanceShop shop;
    writeCustomers();
    QFile::copy(shop.databaseFile(), "bare.db");
    TTablesIO tables;
    TTableIO &table = *tables.FindByTable("Client");
    ImportFormat format{{.separator = ";"}, {}};
    for (int column = 0; column < Fields.size(); ++column)
        format.fields.insert(column, Fields[column]);

    QElapsedTimer pause;
    qint64 longestPause = 0;
    double mostMemory = 0;
    const auto watch = [&](int row, int) {
        longestPause = std::max(longestPause, pause.restart());
        if (row % 10'000 == 0)
            mostMemory = std::max(mostMemory, ownMegabytes());
        return true;
    };
    const auto compare = [&](const QString &name, double goalRatio, int runs, const auto &ours,
                             const auto &bare) {
        const double before = mostMemory = ownMegabytes();
        longestPause = 0;
        const double time = millisecondsOf([&] { pause.start(), ours(); }, runs);
        report({.name = name + " 100,000 customers",
                .ours = time,
                .yardstick = millisecondsOf(bare, runs),
                .goalRatio = goalRatio});
        report({.name = "Further memory, without SQLite's cache",
                .ours = mostMemory - before,
                .goal = 10,
                .unit = "MB"});
        report({.name = "Longest wait of the window meanwhile", .ours = double(longestPause), .goal = 300});
    };
    compare(
        "Import", 15, 1,
        [&] {
            ImportFile file("in.csv");
            CHECK_INVARIANT(runImport(file, format, table, watch).rowsKept == Customers);
        },
        [] { importBare("bare.db"); });
    compare(
        "Export", 5, 3, [&] { runExport({.fileName = "out.csv", .fields = Fields}, table, watch); },
        [&] { exportBare(shop.databaseFile()); });

    report({.name = "Make the import wizard",
            .ours = millisecondsOf([] { create<TfrmWeImport>(); }, 3),
            .goal = 300});
    report({.name = "Read for the page of markers",
            .ours = millisecondsOf([] { ImportFile("in.csv").longestLine(); }, 3),
            .goal = 300});
    report({.name = "Read for the export's pages",
            .ours = millisecondsOf([&] { ExportSample{table}; }, 3),
            .goal = 300});
    // The shop compares each balance with its books when it ends.
    shop.db().execute("DELETE FROM Client WHERE clID<>'ANA'");
}

} // namespace

TARVOS_BENCH(measure)
