#include "bench/Bench.h"
#include "business/Registration.h"
#include "business/objects/DetailRows.h"
#include "controls/grids/ControlSetup.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/grids/ListGrid.h"
#include "foundation/Registration.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/office_formats/Rtf.h"
#include "tests/foundation/TestCompany.h"
#include "widgets/Look.h"

namespace {

constexpr int Customers = 100'000;
constexpr int DocumentLines = 2000;
constexpr QSize Screen(1400, 800);
/// Anything quicker shows no pause.
constexpr double Instant = 50;

void showOnScreen(QWidget &widget)
{
    widget.resize(Screen);
    widget.show();
    CHECK_INVARIANT(QTest::qWaitForWindowActive(&widget));
}

/// Until the picture is complete; the average of `times` presses.
double timeOfKey(CellView &view, Qt::Key key, int times = 1, Qt::KeyboardModifiers modifiers = {})
{
    const auto pressAll = [&] {
        for (int each = 0; each < times; ++each) {
            QKeyEvent press(QEvent::KeyPress, key, modifiers);
            QApplication::sendEvent(&view, &press);
            view.repaint();
        }
    };
    return millisecondsOf(pressAll) / times;
}

void grid()
{
    const TestCompany company;
    company.db().transaction([&] {
        for (int n = 0; n < Customers; ++n)
            company.db().execute(
                "INSERT INTO Client (clID, clNom, clAdr1, clCP, clVille, clTel, clSolde, clType, "
                "clCreaDate) VALUES (?,?,'Calle Mayor, 12','28013',?,'910000000',?,'C',?)",
                {QString::number(Customers + n), QString("Ferretería Núñez %1").arg(n),
                 QString("Villa %1").arg(n % 500), n, toValue(QDate(2020, 1, 1).addDays(n % 999))});
    });
    TListTemplate list("Client");
    for (const char *field : {"clID", "clNom", "clAdr1", "clCP", "clVille", "clTel", "clType", "clBloque",
                              "clCreaDate", "clSolde"})
        list.Columns().Add(field)->SetWidth(135);
    list.FindColumn("clSolde")->SetSummaryType(lstSum);
    const auto rows = company.db().CreateDataSet();
    CHECK_INVARIANT(company.db().OpenListDataSet(*rows, list));
    for (int row = Customers - 1; row >= 0; row -= 50)
        rows->values(row);
    rows->values(0);

    // The program has its pictures and its window before any list is opened.
    report({.name = "grid: opening the picture library, once",
            .ours = millisecondsOf([] { pictureIcon(0); }),
            .goal = 100});
    TEdxDBGrid grid;
    grid.SetOptions({.MultiSelect = true});
    showOnScreen(grid);
    const double before = megabytesInUse();
    const auto firstPicture = [&] {
        grid.SetDataSet(rows.get());
        SetupGridFromTemplate(list, grid);
        grid.repaint();
    };
    report({.name = "grid: first picture of 100,000 rows", .ours = millisecondsOf(firstPicture), .goal = 20});
    report({.name = "grid: End", .ours = timeOfKey(grid, Qt::Key_End), .goal = 20});
    report({.name = "grid: Home", .ours = timeOfKey(grid, Qt::Key_Home), .goal = 20});
    report({.name = "grid: Page Down", .ours = timeOfKey(grid, Qt::Key_PageDown, 200), .goal = 20});
    report({.name = "grid: select to the end",
            .ours = timeOfKey(grid, Qt::Key_End, 1, Qt::ShiftModifier),
            .goal = 20});
    report({.name = "grid: memory beside the data set",
            .ours = megabytesInUse() - before,
            .goal = 10,
            .unit = "MB"});
    report({.name = "grid: 100,000 rows exported as XLS",
            .ours = millisecondsOf([&] { grid.SaveToExcel("list.xls"); }),
            .goal = 5000});
    report({.name = "grid: 100,000 rows exported as text",
            .ours = millisecondsOf([&] { grid.SaveToText("list.txt"); }),
            .goal = 5000});
}

class Lines : public TTreeListCom {
public:
    using TTreeListCom::TTreeListCom;

    CellHeight DoCalcRowLineHeight(const RowNode &, const TreeColumn &column) const override
    {
        return column.kind() == ColumnKind::Rtf ? CellHeight::RichText : CellHeight::OneLine;
    }
};

void treeList()
{
    const auto lines = create<Lines>();
    TreeColumn *label = lines->AddColumn<TEdxTreeListRTFColumn>("label");
    QList<TECurrencyColumn *> amounts;
    for (int n = 0; n < 9; ++n) {
        amounts << lines->AddColumn<TECurrencyColumn>(QString::number(n));
        amounts.last()->SetDisplayFormat("#,##0.00");
    }
    TEdxTreeList tree;
    tree.setRows(lines.get());
    showOnScreen(tree);
    for (int n = 0; n < DocumentLines; ++n)
        lines->Add()->SetValue(
            label, PlainTextToRtf(QString("Tornillo de acero. ").repeated(1 + n % 4), "Arial", 10));

    int round = 0;
    const auto recalculate = [&] {
        ++round;
        lines->updating([&] {
            for (RowNode *line : lines->nodes()) {
                for (const TreeColumn *column : amounts)
                    line->SetValue(column, Currency(line->Index() + round));
            }
        });
        tree.repaint();
    };
    report({.name = "tree list: 2,000 lines rewritten and repainted",
            .ours = millisecondsOf(recalculate, 3),
            .goal = Instant});
    report({.name = "tree list: Down", .ours = timeOfKey(tree, Qt::Key_Down, 100), .goal = 20});
    report({.name = "tree list: to the last line",
            .ours = timeOfKey(tree, Qt::Key_End, 1, Qt::ControlModifier),
            .goal = Instant});
}

void grids()
{
    applyLook();
    registerFoundation();
    registerBusiness();
    grid();
    treeList();
}

} // namespace

TARVOS_BENCH(grids)
