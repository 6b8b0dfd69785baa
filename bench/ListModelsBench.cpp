// The shipped lists in a company of 100,000 documents.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/Database.h"
#include "foundation/installation/Paths.h"
#include "main_window/Program.h"
#include "platform/values/Clock.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "printing/window/PagePreview.h"
#include "reports/data/ReportData.h"
#include "tests/printing/PrintShop.h"

#include <QPainter>
#include <QPdfWriter>

#include <sqlite3.h>

using namespace print_screens;

namespace {

/// Writes the texts of the pages, and nothing else.
double drawingAlone(PageStore &pages)
{
    QPdfWriter writer("plain.pdf");
    writer.setPageOrientation(QPageLayout::Landscape);
    writer.setResolution(Printed::DotsPerInch);
    QPainter painter(&writer);
    painter.setFont(ReportFont{.Size = 8.5}.toFont());
    double time = 0;
    for (int i = 0; i < pages.pageCount(); ++i) {
        const ReportPage page = pages.page(i);
        time += millisecondsOf([&] {
            for (const DrawCommand &command : page.commands)
                if (const auto *text = command.as<DrawText>())
                    painter.drawText(command.area.inDots().bottomLeft(), text->text);
            writer.newPage();
        });
    }
    return time + millisecondsOf([&] { painter.end(); });
}

void journal()
{
    const auto screen = PrintShop::screen(SalesJournal);
    const double before = megabytesInUse();
    const double time =
        millisecondsOf([&] { CHECK_INVARIANT(!screen->ExportTo("journal.pdf", "PDF").isEmpty()); });
    const double memory = peakMegabytes() - before;
    screen->Preview();
    report({.name = QString("Sales journal of %1 pages to PDF").arg(screen->Viewer().PageCount()),
            .ours = time,
            .yardstick = drawingAlone(screen->Viewer().pages()),
            .goalRatio = 2.5});
    report({.name = "Memory that it takes", .ours = memory, .goal = 100, .unit = "MB"});
}

/// Of the customer with most documents for a year, and of an ordinary one for ever.
void statements()
{
    const QString byDocuments =
        "SELECT veTiersID FROM PceVenEnt GROUP BY veTiersID ORDER BY COUNT(*) DESC LIMIT 1 OFFSET ?";
    for (const int rank : {0, 1000}) {
        const QString code = GetAppDatabase().SelectString(byDocuments, {rank});
        const auto screen = PrintShop::screen(
            CustomerStatements, {{"ClientDu", code},
                                 {"ClientAu", code},
                                 {"DateDu", rank == 0 ? QVariant(today().addYears(-1)) : QVariant()}});
        report({.name = rank == 0 ? "A year's statement of the busiest customer"
                                  : "Statement of an ordinary customer",
                .ours = millisecondsOf([&] { screen->Preview(); }, 3),
                .goal = 200});
    }
}

void statistics(const QString &databaseFile)
{
    TEpReport model;
    model.LoadFromFile(PrintShop::screen(CustomerStatistics)->ModelFile());
    model.dataViews().first()->restrict({"Client", "clType", ViewCriterion::Equal, "C"});
    const double ours = millisecondsOf([&] { ReportData(model, ReportEnvironment::ofOpenCompany()); }, 3);

    sqlite3 *database = nullptr;
    sqlite3_open(databaseFile.toUtf8(), &database);
    const double bare = millisecondsOf(
        [&] {
            CHECK_INVARIANT(
                sqlite3_exec(
                    database,
                    "SELECT veTiersID, clNom, vlarID, arLib, SUM(vlQte), SUM(vlMontHTNet), SUM(vlMontHTNet - "
                    "vlPR * vlQte) "
                    "FROM PceVenEnt JOIN PceVenLig ON vlveID = veID AND vlType = 'A' JOIN Client ON clID = "
                    "veTiersID "
                    "LEFT JOIN Article ON arID = vlarID WHERE veType IN (11, 12, 63) AND clType = 'C' "
                    "GROUP BY veTiersID, vlarID ORDER BY veTiersID, vlarID",
                    nullptr, nullptr, nullptr) == SQLITE_OK);
        },
        3);
    sqlite3_close(database);
    report({.name = "Rows of the customer statistics", .ours = ours, .yardstick = bare, .goalRatio = 2});
}

void measure()
{
    registerProgram();
    const QString company = grownCompany();
    TestCompany::open(GetAppDatabase(), company);
    journal();
    statements();
    statistics(withExtension(company, ".mdb"));
}

} // namespace

TARVOS_BENCH(measure)
