// The transfer to accounting of 100,000 invoices of five lines, for 10,000 customers with accounts of their
// own.

#include "accounting/chart/Chart.h"
#include "accounting/conversion/DocumentEntries.h"
#include "bench/Bench.h"
#include "document_screens/accounting/TransferScreen.h"
#include "main_window/Program.h"
#include "platform/database/SqliteFile.h"
#include "platform/files/Files.h"
#include "printing/window/PagePreview.h"
#include "record_screens/accounting/ChartLists.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/screens/Desk.h"

#include <sqlite3.h>

using namespace accounting;

namespace {

constexpr int Invoices = 100'000;
constexpr int Customers = 10'000;
constexpr int InvoicesADay = 40;
constexpr int FirstCopy = 1000;
const QDate FirstDay(2000, 1, 1);

/// Copies the rows that `condition` selects so many times; `changes` are SQL, in which `i` counts the copies.
void copyRows(SqliteFile &file, const QString &table, const QString &condition, int copies,
              const QHash<QString, QString> &changes)
{
    QStringList values;
    for (const QStringList &column : file.run("SELECT name FROM pragma_table_info(?)", {table}))
        values << changes.value(column.first(), column.first());
    file.run(QString("WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i+1 FROM n WHERE i+1<%1) "
                     "INSERT INTO %2 SELECT %3 FROM n CROSS JOIN (SELECT * FROM %2 WHERE %4)")
                 .arg(QString::number(copies), table, values.join(','), condition));
}

void multiply(SqliteFile &file, Doc invoice)
{
    const QString key = QString::number(invoice.key), copy = QString("%1+i").arg(FirstCopy);
    const QString day =
        QString("datetime('%1',(i/%2)||' days')").arg(FirstDay.toString(Qt::ISODate)).arg(InvoicesADay);
    copyRows(file, "Client", "clID='ANA'", Customers,
             {{"clID", "'C'||i"}, {"clNom", "'Muñoz e Hijos '||i"}, {"clCompte", "4300000000+i"}});
    copyRows(file, "PceVenEnt", "veID=" + key, Invoices,
             {{"veID", copy},
              {"veNumero", "'FB'||(10000000+i)"},
              {"veDate", day},
              {"veNom", "'Muñoz e Hijos '||i"},
              {"veTiersID", QString("'C'||(i*7919 % %1)").arg(Customers)}});
    copyRows(file, "PceVenLig", "vlveID=" + key, Invoices,
             {{"vlID", "(" + copy + ")*10+vlID"}, {"vlveID", copy}});
    copyRows(file, "Echeance", "ehIDDoc=" + key, Invoices,
             {{"ehID", "(" + copy + ")*10+ehID"}, {"ehIDDoc", copy}});
    file.run("ANALYZE");
}

void removeCopies(SqliteFile &file)
{
    for (const char *rows : {"PceVenEnt WHERE veID", "Echeance WHERE ehIDDoc", "PceVenLig WHERE vlveID"})
        file.run(QString("DELETE FROM %1>=%2").arg(rows).arg(FirstCopy));
    file.run("DELETE FROM Client WHERE clID LIKE 'C%'");
}

/// The yardstick: every column in the type that it is stored in.
void bareRead(SqliteFile &file)
{
    for (const char *table : {"PceVenEnt", "PceVenLig", "Echeance"}) {
        const SqliteStatement owner = file.prepare(QString("SELECT * FROM ") + table);
        sqlite3_stmt *statement = owner.get();
        const int columns = sqlite3_column_count(statement);
        while (sqlite3_step(statement) == SQLITE_ROW) {
            for (int column = 0; column < columns; ++column) {
                if (sqlite3_column_type(statement, column) == SQLITE_TEXT)
                    sqlite3_column_text(statement, column);
                else
                    sqlite3_column_double(statement, column);
            }
        }
    }
}

Selection firstInvoices(int count)
{
    return {.to = FirstDay.addDays(count / InvoicesADay - 1)};
}

void convertAndWrite(const TComptaFileFormat &format, int invoices)
{
    TComptaInfo ledger(format.needs());
    CHECK_INVARIANT(TransferDocumentsToCpta(salesSide(), firstInvoices(invoices), ledger).size() == invoices);
    ledger.MergeAccounts();
    AtomicFile file("entries.txt");
    format.WriteFiles(ledger, QList<FileSink>(format.otherFileNames().size() + 1, [&](QByteArrayView bytes) {
                          file.write(bytes.data(), bytes.size());
                      }));
    file.finish();
}

void measureFormats(double reading)
{
    for (const auto &format : GetComptaFileFormats()) {
        const double tenth = millisecondsOf([&] { convertAndWrite(*format, Invoices / 10); }, 3);
        const double all = millisecondsOf([&] { convertAndWrite(*format, Invoices); }, 2);
        const QString name = "Convert and write 100,000 invoices, " + format->GetName();
        report({.name = name, .ours = all, .yardstick = reading, .goalRatio = 3});
        report({.name = "The same, beside 10,000", .ours = all, .yardstick = tenth, .goalRatio = 12});
    }
    report({.name = "Peak memory of these", .ours = peakMegabytes(), .goal = 300, .unit = "MB"});
}

/// The yardstick of the marks. It takes them away, which costs the same.
void bareMark(SqliteFile &file)
{
    const SqliteStatement owner =
        file.prepare("UPDATE PceVenEnt SET veTransCpta=0,veEditCntr=veEditCntr+1,"
                     "veModiDate='2010-03-15 10:00:00',veModiUser='ADM' WHERE veID=?");
    file.run("BEGIN IMMEDIATE");
    for (int key = FirstCopy; key < FirstCopy + Invoices; ++key) {
        sqlite3_bind_int(owner.get(), 1, key);
        file.step(owner.get());
    }
    file.run("COMMIT");
}

/// Notes the longest time for which a Cancel would have gone unheard.
struct WatchfulUser : ScriptedPrompts {
    QElapsedTimer silence;
    qint64 longest = 0;

    bool showProgress(const Progress &) override
    {
        longest = std::max(longest, silence.restart());
        return true;
    }
};

void measureTransfer(SqliteFile &file, double reading)
{
    WatchfulUser user;
    const QScopeGuard restore([before = installPrompts(&user)] { installPrompts(before); });
    for (const auto &format : GetComptaFileFormats()) {
        user.longest = 0;
        user.silence.start();
        const double ours = millisecondsOf([&] {
            CHECK_INVARIANT(runTransfer(firstInvoices(Invoices), format->GetFormatId(), "a.txt") ==
                            Outcome::Done);
        });
        report({.name = "Transfer and mark 100,000 invoices, " + format->GetName(),
                .ours = ours,
                .yardstick = reading + millisecondsOf([&] { bareMark(file); }),
                .goalRatio = 3});
        report({.name = "Longest time without hearing Cancel", .ours = double(user.longest), .goal = 500});
    }
}

void measurePreview()
{
    const QVariantList period{toValue(FirstDay), toValue(firstInvoices(1000).to)};
    auto &screen = *static_cast<TfrmNPrint *>(
        OpenPrintScreen(print_screens::AccountingTransfer, pmNone, {"DateDu", "DateAu"}, period));
    QElapsedTimer clock;
    qint64 firstPage = 0;
    QObject::connect(&screen.Viewer(), &TEpViewer::changed, &screen, [&] {
        if (firstPage == 0 && screen.Viewer().PageCount() > 0) {
            firstPage = clock.elapsed();
            screen.CancelEdit();
        }
    });
    qint64 best = std::numeric_limits<qint64>::max();
    for (int run = 0; run < 3; ++run) {
        firstPage = 0;
        clock.start();
        screen.Preview();
        CHECK_INVARIANT(firstPage > 0);
        best = std::min(best, firstPage);
    }
    report({.name = "First page of the journal of 1,000 invoices", .ours = double(best), .goal = 500});
    closeNavigators();
}

void measureChart(const BookkeepingShop &shop, Desk &desk)
{
    provideChart(shop, {"WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<100000) "
                        "INSERT INTO Compte SELECT 4300000000+i,'Muñoz e Hijos '||i FROM n"});
    const auto open = [&] { desk.open(TfrmNDLComptaVelCpte::FormId).grab(); };
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < 3; ++run) {
        closeNavigators();
        FreeCptDatabase();
        best = std::min(best, millisecondsOf(open));
    }
    report({.name = "Open a chart of 100,000 accounts and its list", .ours = best, .goal = 200});
    const auto turn = [&] { desk.front().SetFilterId(4), desk.front().grab(); };
    report({.name = "Turn to the tab that holds them", .ours = millisecondsOf(turn, 3), .goal = 200});
}

void measure()
{
    registerProgram();
    const BookkeepingShop shop;
    const Doc invoice = shop.enter(
        DocType::SalesInvoice, "ANA",
        {goods("12.34"_eur), goods("5.55"_eur, 2), goods("99.99"_eur), goods("0.75"_eur, 2), goods(40)},
        {{"veRemise", 3.0}, {"vemrID", shop.terms("2P", {30, 60})}});
    SqliteFile file(shop.databaseFile(), SqliteFile::Existing);
    multiply(file, invoice);

    const double reading = millisecondsOf([&] { bareRead(file); }, 2);
    measureFormats(reading);
    measureTransfer(file, reading);
    {
        Desk desk;
        measurePreview();
        measureChart(shop, desk);
    }
    removeCopies(file);
}

} // namespace

TARVOS_BENCH(measure)
