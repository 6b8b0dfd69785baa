// Categories and the editors of a list, with 100,000 customers in 1,000 categories.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "business/RecordTypes.h"
#include "business/categories/Categories.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/grids/ListGrid.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "main_window/Program.h"
#include "platform/database/SqliteFile.h"
#include "screens/list_editors/ColumnSetEditor.h"
#include "screens/list_editors/FilterEditor.h"
#include "screens/list_editors/ListPropertiesDialog.h"
#include "screens/list_editors/OrderEditor.h"
#include "screens/lists/ListWindow.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"

#include <sqlite3.h>

namespace {

constexpr int Customers = Screen::listOf(RecordType::Customer);
constexpr int CustomerCount = 100'000;
constexpr int CategoryCount = 1'000;
constexpr int Filed = 10'000;

/// Copies of one of the demo's customers, spread over the categories.
void grow(TAppDatabase &db)
{
    QStringList columns = db.GetDictionary().FindTable("Client")->Columns().GetNames();
    columns.removeIf([](const QString &name) { return name == "clID" || name == "clacID"; });
    const QString copy =
        QString("INSERT INTO Client (clID, clacID, %1) SELECT ?, ?, %1 FROM Client WHERE clID=?")
            .arg(columns.join(','));
    const QVariant model = db.value("SELECT MIN(clID) FROM Client WHERE clType='C'");
    db.transaction([&] {
        QStringList ids;
        for (int n = 0; n < CategoryCount; ++n)
            ids << AppendCategory(Customers, {.name = QString("Zona %1").arg(n)});
        for (int n = 0; n < CustomerCount; ++n)
            db.execute(copy, {QString("0%1").arg(CustomerCount + n), ids[n % CategoryCount], model});
    });
    db.execute("ANALYZE");
}

void fileOnBareSqlite(const QString &fileName, const QVariantList &keys, const QString &category)
{
    SqliteFile file(fileName, SqliteFile::Existing);
    const auto runForEach = [&](const QString &sql) {
        const SqliteStatement statement = file.prepare(sql);
        for (const QVariant &key : keys) {
            const QByteArray text = key.toByteArray();
            sqlite3_bind_text(statement.get(), 1, text.constData(), -1, SQLITE_STATIC);
            file.step(statement.get());
        }
    };
    file.run("BEGIN IMMEDIATE");
    runForEach(
        "INSERT INTO AppLock (lkID, lkAppli, lkCreation, lkMachine, lkUtilisat, lkCompteur, lkComptMax, "
        "lkGroup) VALUES (?, 'Tarvos', '2007-01-01 00:00:00', 'PC', 'ADM', 1, 1, 'group')");
    runForEach("UPDATE Client SET clacID='" + category + "', clEditCntr=clEditCntr+1 WHERE clID=?");
    runForEach("DELETE FROM AppLock WHERE lkID=?");
    file.run("COMMIT");
}

void measureChoice(TfrmNDList &list, RowList &categories)
{
    for (const bool withSubCategories : {false, true}) {
        list.ListProperties().SetShowSubCategories(withSubCategories);
        const auto chooseNext = [&] {
            categories.SetFocusedNode(categories.FocusedNode()->GetNext());
            list.grab();
            CHECK_INVARIANT(list.GetDataSet().rowCount() == CustomerCount / CategoryCount);
        };
        report(
            {.name = QString("categories: first page of one") + (withSubCategories ? " and those below" : ""),
             .ours = millisecondsOf(chooseNext, 5),
             .goal = 100});
    }
    categories.SetFocusedNode(categories.Item(0));
}

void measureDrop(TAppDatabase &db, TfrmNDList &list, TEdxTreeList &tree)
{
    double ours = std::numeric_limits<double>::max(), bare = ours;
    for (int run = 1; run <= 3; ++run) {
        list.Grid().setFocus();
        QTest::keyClick(&list.Grid(), Qt::Key_Home, Qt::ControlModifier);
        while (list.Grid().SelectedCount() < Filed)
            QTest::keyClick(&list.Grid(), Qt::Key_PageDown, Qt::ShiftModifier);
        const QVariantList keys = list.selectedKeys();
        bare = std::min(bare,
                        millisecondsOf([&] { fileOnBareSqlite(db.GetConnection().fileName(), keys, "ZZ"); }));
        ours = std::min(ours, millisecondsOf([&] { tree.OnDragDrop(list.Grid(), tree.nodeAt(run)); }));
        CHECK_INVARIANT(valueAs<int>(db.value("SELECT COUNT(*) FROM Client WHERE clacID='ZZ'")) == 0);
    }
    report({.name = "categories: dropping 10,000 rows", .ours = ours, .yardstick = bare, .goalRatio = 3});
}

template <class Editor, class Request>
void measureOpening(TAppDatabase &db, const QString &name, const Request &request)
{
    const StatementProbe probe(db.GetConnection());
    report({.name = "list editors: opening the " + name,
            .ours = millisecondsOf([&] { create<Editor>(request)->grab(); }, 3),
            .goal = 100});
    CHECK_INVARIANT(probe.count() == 0);
}

void measure()
{
    registerProgram();
    TAppDatabase &db = GetAppDatabase();
    TestCompany::open(db, demoCompany());
    grow(db);
    {
        Desk desk;
        auto &list = desk.open<TfrmNDList>(Customers);
        list.SetShowCategories(true);
        desk.settle();
        auto &tree = desk.control<TEdxTreeList>("CategoriesTree");
        measureChoice(list, tree.rows());
        measureDrop(db, list, tree);

        const DefinitionRequest fresh{.listId = Customers, .masterTable = "Client", .isNew = true};
        measureOpening<TfrmDPropList>(
            db, "properties",
            ListPropertiesRequest{list.Handle(), Customers, "Client", list.ListProperties()});
        measureOpening<TfrmDPropColumn>(db, "column editor", fresh);
        measureOpening<TfrmDPropFilter>(db, "filter editor", fresh);
        measureOpening<TfrmDPropOrder>(db, "order editor", fresh);
    }
    db.Close();
}

} // namespace

TARVOS_BENCH(measure)
