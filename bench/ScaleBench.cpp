// The real screens, to their painted picture, in a grown company against the same steps in the demo.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "document_screens/forms/DocumentForm.h"
#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"
#include "foundation/data_sets/PagedKeys.h"
#include "foundation/options/Options.h"
#include "foundation/tools/SqlRanges.h"
#include "main_window/Program.h"
#include "main_window/home/ProductHomePage.h"
#include "screens/lists/ListWindow.h"
#include "tests/foundation/TestCompany.h"
#include "tests/screens/Desk.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QThread>

#include <sqlite3.h>

#include <thread>

namespace {

constexpr int Runs = 3;
constexpr double TimesTheDemo = 4, Instant = 60;
constexpr int Payments = Screen::listOf(RecordType::CustomerPayment);
constexpr int DueDates = Screen::listOf(RecordType::CustomerDueDate);
constexpr int Moves = Screen::listOf(RecordType::StockMove);
constexpr int Customers = Screen::listOf(RecordType::Customer);

struct Step {
    QString name;
    double time;
    double floor = Instant; ///< what is always good enough
};
using Steps = QList<Step>;

/// The shortest of a few times, each after `prepare`.
double timeOf(const std::function<void()> &prepare, const std::function<void()> &work)
{
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < Runs; ++run) {
        prepare();
        best = std::min(best, millisecondsOf(work));
    }
    return best;
}

void closeAll(Desk &desk)
{
    closeNavigators();
    desk.settle();
}

void openAndPaint(int formId, const OpenRequest &request = {})
{
    TfrmNavigator *window = OpenNavigator(formId, request);
    CHECK_INVARIANT(window);
    window->grab();
}

void press(TfrmNDList &list, Qt::Key key)
{
    QKeyEvent event(QEvent::KeyPress, key, {});
    QCoreApplication::sendEvent(&list.Grid(), &event);
    list.grab();
}

/// The slower of the two directions.
double timeToSort(TfrmNDList &list, const GridColumn column)
{
    const auto click = [&] {
        list.Grid().OnColumnClick(column);
        list.grab();
    };
    return std::max(timeOf(click, click), (click(), timeOf(click, click)));
}

double timeToSearch(Desk &desk, TfrmNDList &list, const QString &field, const QString &text)
{
    desk.control<TEImageEdit>("searchColumn").SetValue(field);
    const auto search = [&](const QString &typed) {
        desk.control<QLineEdit>("searchValue").setText(typed);
        QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, {});
        list.KeyDown(down);
        list.grab();
    };
    const auto clear = [&] {
        desk.focus("searchValue");
        search({});
        desk.focus("searchValue");
    };
    const double time = timeOf(clear, [&] { search(text); });
    CHECK_INVARIANT(!list.GetDataSet().isEmpty() && list.ListTemplate()->GetSQL().contains(text));
    return time;
}

void walkList(Desk &desk, int formId, Steps &steps)
{
    const double opening = timeOf([&] { closeAll(desk); }, [&] { openAndPaint(formId); });
    auto &list = desk.front<TfrmNDList>();
    const QString name = list.windowTitle().left(32) + ": ";
    steps.append({name + "open", opening});
    const auto showAgain = [&] {
        list.RefreshList();
        list.grab();
        desk.settle();
    };
    steps.append({name + "End", timeOf(showAgain, [&] { press(list, Qt::Key_End); })});

    auto &tabs = *list.findChild<TETabControl *>();
    for (int tab = 1; tab < tabs.count(); ++tab) {
        const auto turn = [&] {
            tabs.setCurrentIndex(tab);
            list.grab();
        };
        steps.append({name + tabs.tabText(tab).left(25), timeOf([&] { tabs.setCurrentIndex(0); }, turn)});
    }
    tabs.setCurrentIndex(0);
    for (const GridColumn &column : QList(list.Grid().Columns())) {
        if (column.Visible && (column.FieldName.endsWith("Numero", Qt::CaseInsensitive) ||
                               column.FieldName.endsWith("Date", Qt::CaseInsensitive)))
            steps.append({name + "sort by " + column.FieldName, timeToSort(list, column)});
    }
}

QString busiestCustomer()
{
    return valueAs<QString>(GetAppDatabase().value(
        "SELECT TOP 1 veTiersID FROM PceVenEnt GROUP BY veTiersID ORDER BY COUNT(*) DESC"));
}

/// Saves an invoice from its form and deletes it from the list, again and again.
void saveAndDelete(Desk &desk, const QString &name, const QString &customer, const QList<int> &lists,
                   Steps &steps)
{
    const QVariant article = GetAppDatabase().value("SELECT MAX(smarID) FROM StockMvmts");
    closeAll(desk);
    for (const int list : lists)
        desk.open(list);
    double saving = std::numeric_limits<double>::max(), deleting = saving;
    for (int run = 0; run < 3 * Runs; ++run) {
        auto &form = desk.open<TfrmNDFPce>(DocType::SalesInvoice, {.append = true});
        TVyPce &invoice = form.document();
        invoice.KindFlags |= kfNoCreditWarning;
        invoice.field("veTiersID").SetValue(customer);
        invoice.appendLine()->SetValue(invoice.pl().arID, article);
        desk.settle();
        saving = std::min(saving, millisecondsOf([&] { desk.click("actPost"); }));
        CHECK_INVARIANT(invoice.State() == osBrowse);

        const int key = invoice.key();
        form.close();
        auto &list = desk.open<TfrmNDList>(Screen::SalesDocuments, {.key = key});
        CHECK_INVARIANT(list.GetKey() == key);
        scriptedPrompts().answers = {Answer::Yes};
        deleting = std::min(deleting, millisecondsOf([&] { desk.click("actDelete"); }));
        CHECK_INVARIANT(list.GetKey() != key);
    }
    steps.append({"Save " + name, saving});
    steps.append({"Delete " + name, deleting});
}

void walkHomePage(Desk &desk, Steps &steps)
{
    const auto close = [&] { closeAll(desk); };
    const auto openAndFill = [] {
        auto *page = OpenNavigator<TfrmNHomePage>(Screen::Home);
        while (page->isLoading())
            QCoreApplication::processEvents();
        page->grab();
    };
    steps.append({"Home page: first picture", timeOf(close, [] { openAndPaint(Screen::Home); })});
    steps.append({"Home page: all blocks", timeOf(close, openAndFill), 100});
}

Steps walkCompany(Desk &desk)
{
    Steps steps;
    walkHomePage(desk, steps);
    for (const NavigatorClass *screen : GetNavigatorClassList()) {
        if (Screen::isList(screen->FormId) && FindNavigatorClass(screen->FormId) == screen &&
            screen->CanOpen())
            walkList(desk, screen->FormId, steps);
    }

    closeAll(desk);
    auto &sales = desk.open<TfrmNDList>(Screen::SalesDocuments);
    for (const QString number : {"FA", "FA0000001"})
        steps.append(
            {"Quick search for the number " + number, timeToSearch(desk, sales, "veNumero", number)});

    const QString busiest = busiestCustomer();
    const QString usual = valueAs<QString>(GetAppDatabase().value("SELECT MAX(veTiersID) FROM PceVenEnt"));
    saveAndDelete(desk, "an invoice with five lists open", usual,
                  {Screen::SalesDocuments, Payments, DueDates, Moves, Customers}, steps);
    saveAndDelete(desk, "an invoice of the busiest customer", busiest, {}, steps);
    steps.append(
        {"Open the form of the busiest customer",
         timeOf([&] { closeAll(desk); }, [&] { openAndPaint(RecordType::Customer, {.key = busiest}); }), 0});
    closeAll(desk);
    return steps;
}

/// Of the same page of keys, and its count.
double bareTimeOf(const TfrmNDList &list)
{
    const ListQuery query = list.ListTemplate()->query();
    const auto read = [&] {
        GetAppDatabase().rows(query.statement + SQLPage(0, PagedKeys::BlockSize));
        GetAppDatabase().rows(query.select({"COUNT(*)"}));
    };
    return millisecondsOf(read, Runs);
}

void measureWithoutIndex(Desk &desk)
{
    constexpr double TimesBare = 1.5;
    auto &list = desk.open<TfrmNDList>(Screen::SalesDocuments);
    for (const QString field : {"veNom", "veNetPayer"}) {
        const GridColumn column = *list.Grid().ColumnByFieldName(field);
        const auto click = [&] {
            list.Grid().OnColumnClick(column);
            list.grab();
            list.GetDataSet().rowCount(); // bare SQL counts too
        };
        const double ours = timeOf(click, click);
        report({"Sort the sales by " + field + ", against bare SQL", ours, bareTimeOf(list), TimesBare});
    }
    closeAll(desk);
    auto &again = desk.open<TfrmNDList>(Screen::SalesDocuments);
    const double picture = timeToSearch(desk, again, "veNom", "Lozano");
    const double count = millisecondsOf([&] { again.GetDataSet().rowCount(); });
    report({"Search the sales by name, against bare SQL", picture + count, bareTimeOf(again), TimesBare});
    closeAll(desk);
}

/// The longest that somebody who wants to write has to wait during `work`.
double longestWaitDuring(const std::function<void()> &work)
{
    const QByteArray file = QFile::encodeName(GetAppDatabase().GetConnection().fileName());
    double longest = 0;
    std::jthread colleague([&](const std::stop_token &stop) {
        sqlite3 *handle = nullptr;
        sqlite3_open(file.constData(), &handle);
        sqlite3_busy_handler(
            handle, [](void *, int) { return QThread::msleep(1), 1; }, nullptr);
        const auto write = [&] {
            sqlite3_exec(handle, "BEGIN EXCLUSIVE; COMMIT", nullptr, nullptr, nullptr);
        };
        for (write(); !stop.stop_requested(); QThread::msleep(5))
            longest = std::max(longest, millisecondsOf(write));
        sqlite3_close(handle);
    });
    work();
    colleague.request_stop();
    colleague.join();
    return longest;
}

void measureColleague(Desk &desk)
{
    const auto openLists = [&] {
        for (const int list : {Screen::SalesDocuments, DueDates, Moves, Payments})
            desk.open(list);
        while (desk.text("total00").isEmpty())
            desk.settle();
    };
    report({.name = "A colleague waits while lists open and totals follow",
            .ours = longestWaitDuring(openLists),
            .goal = 100});
    closeAll(desk);
}

void open(const QString &company)
{
    GetAppDatabase().Close();
    TestCompany::open(GetAppDatabase(), company);
}

void dropSpeedIndexes()
{
    for (const QVariantList &index :
         GetAppDatabase().rows("SELECT name, tbl_name FROM sqlite_master WHERE name GLOB '*.ix_*'")) {
        const QString name = valueAs<QString>(index[0]).section(u'.', 1);
        GetAppDatabase().execute("DROP INDEX " + name + " ON " + valueAs<QString>(index[1]));
    }
}

/// What all the speed indexes together cost a small company. The two take turns, so that whatever else the
/// machine does slows both alike.
void measurePriceOfIndexes(Desk &desk)
{
    const QString with = demoCompany(), without = demoCompany();
    open(without);
    dropSpeedIndexes();
    const auto timeToSave = [&](const QString &company) {
        open(company);
        Steps steps;
        saveAndDelete(desk, {}, busiestCustomer(), {}, steps);
        closeAll(desk);
        return steps.first().time;
    };
    double ours = std::numeric_limits<double>::max(), yardstick = ours;
    for (int run = 0; run < Runs; ++run) {
        yardstick = std::min(yardstick, timeToSave(without));
        ours = std::min(ours, timeToSave(with));
    }
    report({"Save in the demo, against none of the speed indexes", ours, yardstick, 1.2});
}

void measure()
{
    registerProgram();
    const QString grown = keptCompany();
    open(demoCompany());
    GetAppOptions().SetAlwaysMaximized(true);
    Desk desk;
    const Steps small = walkCompany(desk);
    measurePriceOfIndexes(desk);
    open(grown);
    const Steps large = walkCompany(desk);
    for (qsizetype step = 0; step < large.size(); ++step) {
        report({.name = large[step].name,
                .ours = large[step].time,
                .yardstick = small.at(step).time,
                .goal = std::max(large[step].floor, TimesTheDemo * small.at(step).time)});
    }
    measureWithoutIndex(desk);
    measureColleague(desk);
    report({.name = "Memory of the process", .ours = peakMegabytes(), .goal = 150, .unit = "MB"});
    GetAppDatabase().Close();
}

} // namespace

TARVOS_BENCH(measure)
