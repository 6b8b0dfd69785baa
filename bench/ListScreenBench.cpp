// List windows in the grown company, by fixed limits. ScaleBench compares all of them with the demo.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "controls/edits/ListEdits.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "main_window/Program.h"
#include "screens/lists/ListWindow.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"

#include <QLineEdit>

namespace {

void measureInvoices(Desk &desk, TAppDatabase &db)
{
    const auto open = [] {
        auto *list = OpenNavigator<TfrmNDList>(Screen::SalesDocuments, {.filterId = DocType::SalesInvoice});
        list->grab();
        CHECK_INVARIANT(list->GetDataSet().rowCount() > documentsWanted() / 10);
    };
    report({.name = "lists: first page of the invoices, first window of the run",
            .ours = millisecondsOf(open),
            .goal = 100});
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < 3; ++run) {
        closeNavigators();
        best = std::min(best, millisecondsOf(open));
    }
    report({.name = "lists: first page of the invoices", .ours = best, .goal = 100});

    constexpr int Presses = 500;
    desk.settle();
    const StatementProbe probe(db.GetConnection());
    for (int press = 0; press < Presses; ++press)
        desk.press(Qt::Key_Down);
    CHECK_INVARIANT(desk.front<TfrmNDList>().GetDataSet().currentRow() == Presses);
    report({.name = "lists: statements for 500 times Down",
            .ours = double(probe.count()),
            .goal = 25,
            .unit = ""});
}

void measureQuickSearch(Desk &desk)
{
    auto &list = desk.open<TfrmNDList>(Screen::listOf(RecordType::Customer));
    const int all = list.GetDataSet().rowCount();
    desk.control<TEImageEdit>("searchColumn").SetValue("clNom");
    desk.focus("searchValue");
    for (const QString text : {"a", "ab"}) {
        desk.control<QLineEdit>("searchValue").setText(text);
        QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, {});
        const double time = millisecondsOf([&] {
            list.KeyDown(down);
            list.grab();
        });
        const int rows = list.GetDataSet().rowCount();
        CHECK_INVARIANT(rows > 0 && rows < all);
        report(
            {.name = QString("lists: quick search by name, %1 rows").arg(rows), .ours = time, .goal = 100});
        desk.focus("searchValue");
    }
}

void measure()
{
    registerProgram();
    TestCompany::open(GetAppDatabase(), grownCompany());
    {
        Desk desk;
        measureInvoices(desk, GetAppDatabase());
        measureQuickSearch(desk);
    }
    GetAppDatabase().Close();
}

} // namespace

TARVOS_BENCH(measure)
