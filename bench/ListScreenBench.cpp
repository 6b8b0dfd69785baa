// List windows in a company of 100,000 invoices and as many customers.

#include "bench/Bench.h"
#include "controls/edits/ListEdits.h"
#include "document_screens/Registration.h"
#include "document_screens/lists/DocumentList.h"
#include "foundation/data_sets/DataSet.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "widgets/Look.h"

#include <QLineEdit>

namespace {

constexpr int Records = 100'000;

class CustomerList : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Customer);

protected:
    DefaultColumns defaultColumns() const override
    {
        return {{"clNom", "clID", "clVille", "clTel"}, "clNom"};
    }
};

void fill(TAppDatabase &db)
{
    const QString numbers =
        QString("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<%1) ").arg(Records);
    db.execute(numbers + "INSERT INTO Client(clID,clNom,clType) SELECT 'C'||i,"
                         "char(65+i*7%26,97+i*11/26%26,97+i/676%26)||' Hermanos '||i,'C' FROM n");
    db.execute(numbers + "INSERT INTO PceVenEnt(veID,veNumero,veDate,veType,veTiersID,veNom) SELECT i,"
                         "printf('FA%08d',i),'2010-01-15 00:00:00',11,'C'||i,'Hermanos '||i FROM n");
}

void measureInvoices(Desk &desk, TAppDatabase &db)
{
    const auto open = [] {
        auto *list = OpenNavigator<TfrmNDList>(Screen::SalesDocuments, {.filterId = DocType::SalesInvoice});
        list->grab();
        CHECK_INVARIANT(list->GetDataSet().rowCount() == Records);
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
    auto &list = desk.open<TfrmNDList>(CustomerList::FormId);
    desk.focus("searchValue");
    for (const QString text : {"a", "ab"}) {
        desk.control<QLineEdit>("searchValue").setText(text);
        QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, {});
        const double time = millisecondsOf([&] {
            list.KeyDown(down);
            list.grab();
        });
        const int rows = list.GetDataSet().rowCount();
        CHECK_INVARIANT(rows > 0 && rows < Records);
        report(
            {.name = QString("lists: quick search by name, %1 rows").arg(rows), .ours = time, .goal = 100});
        desk.focus("searchValue");
    }
}

void measure()
{
    applyLook();
    const TradeShop shop;
    registerDocumentScreens();
    RegisterNavigatorClass<CustomerList>();
    fill(shop.db());
    {
        Desk desk;
        measureInvoices(desk, shop.db());
        measureQuickSearch(desk);
    }
    for (const char *table : {"PceVenEnt", "Client"})
        shop.db().execute(QString("DELETE FROM ") + table);
}

} // namespace

TARVOS_BENCH(measure)
