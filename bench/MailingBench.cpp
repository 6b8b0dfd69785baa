// A mailing in the grown company, which gets as many customers as it has documents.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "business/Registration.h"
#include "foundation/Registration.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/SqliteFile.h"
#include "reports/letters/MailingSelection.h"
#include "tests/foundation/TestCompany.h"
#include "tests/reports/Letters.h"

#include <zip.h>

namespace {

constexpr int Runs = 3;
constexpr int Letters = 10'000;

/// Copies of the real customers, among whom the documents are dealt out, four to each.
void growCustomers(TAppDatabase &database)
{
    const QString columns = "clType, clAdr1, clCP, clVille, clPays, clTel, clMail";
    const int missing = documentsWanted() - database.SelectInteger("SELECT COUNT(*) FROM Client");
    database.execute(
        QString("INSERT INTO Client (clID, clNom, %1) SELECT printf('M%06d', row_number() OVER ()), "
                "substr(clNom, 1, 24) || ' ' || veID, %1 FROM PceVenEnt JOIN Client ON clID=veTiersID "
                "LIMIT %2")
            .replace("%1", columns)
            .replace("%2", QString::number(missing)));
    database.execute("UPDATE PceVenEnt SET veTiersID=printf('M%06d', 1 + veID / 4)");
    database.execute("ANALYZE");
}

/// The time that the library needs to pack the parts of that archive, when they are in memory.
double packingTime(const QString &result)
{
    QList<std::pair<QByteArray, QByteArray>> parts;
    zip_t *archive = zip_open(qPrintable(result), ZIP_RDONLY, nullptr);
    for (zip_stat_t entry; zip_stat_index(archive, parts.size(), 0, &entry) == 0;) {
        QByteArray bytes(qsizetype(entry.size), 0);
        zip_file_t *file = zip_fopen_index(archive, entry.index, 0);
        zip_fread(file, bytes.data(), entry.size);
        zip_fclose(file);
        parts.emplaceBack(entry.name, bytes);
    }
    zip_discard(archive);
    const auto pack = [&] {
        zip_t *packed = zip_open("yardstick.zip", ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto &[name, bytes] : std::as_const(parts))
            zip_file_add(packed, name, zip_source_buffer(packed, bytes.constData(), bytes.size(), 0), 0);
        CHECK_INVARIANT(zip_close(packed) == 0);
    };
    return millisecondsOf(pack, Runs);
}

void measureLetters()
{
    TMailMergeManagerClt manager;
    manager.Run({.codes = {"M000001", QString::asprintf("M%06d", Letters)}});
    const double before = megabytesInUse();
    double most = before;
    manager.MailMerge().OnProgress = [&](qint64, qint64) {
        return most = std::max(most, megabytesInUse()), true;
    };

    QList<std::pair<QString, double>> results;
    for (const char *extension : {"docx", "odt"}) {
        const auto merge = [&] {
            manager.prepareMerge(sampleLetter(extension));
            manager.MailMerge().Execute(QDir::currentPath());
        };
        const double ours = millisecondsOf(merge, Runs);
        results.emplaceBack(manager.MailMerge().ResultFile(), ours);
    }
    for (const auto &[result, ours] : results) {
        const double bare = packingTime(result);
        report({.name = QString("mailing: %1 letters as .%2")
                            .arg(manager.DataSet().rowCount())
                            .arg(QFileInfo(result).suffix()),
                .ours = ours,
                .yardstick = bare,
                .goal = 3 * bare + 500});
    }
    report({.name = "mailing: memory for the letters", .ours = most - before, .goal = 100, .unit = "MB"});
}

void measureSelection(TAppDatabase &database)
{
    const MailingCriteria criteria{.prospects = false, .turnover = {{.atLeast = Currency(500)}}};
    TMailMergeManagerClt manager;
    const double ours = millisecondsOf([&] { manager.Run(criteria); }, Runs);

    // Bare SQLite has no Spanish order.
    const QString sql = manager.BuildQuery(criteria).replace(SQLCollated("clNom"), "clNom");
    SqliteFile file(database.GetConnection().fileName(), SqliteFile::Existing);
    const auto readAll = [&] {
        for (const SqliteStatement statement = file.prepare(sql); file.step(statement.get());) {
        }
    };
    report({.name = QString("mailing: preview of %1 customers by turnover").arg(manager.DataSet().rowCount()),
            .ours = ours,
            .yardstick = millisecondsOf(readAll, Runs),
            .goalRatio = 1.5});
}

void measure()
{
    registerFoundation();
    registerBusiness();
    TAppDatabase &database = GetAppDatabase();
    TestCompany::open(database, grownCompany());
    growCustomers(database);
    measureLetters();
    measureSelection(database);
    FreeAppDatabase();
}

} // namespace

TARVOS_BENCH(measure)
