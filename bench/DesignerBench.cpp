// The report designer in a company of 100,000 documents: opening the invoice, dragging, and the preview.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "platform/values/Value.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/window/PagePreview.h"
#include "reports/components/TextComponents.h"
#include "tests/foundation/TestCompany.h"
#include "tests/printing/DesignerDesk.h"

#include <QElapsedTimer>

namespace {

constexpr int Components = 500;
constexpr int Runs = 7;

void measurePreview(DesignerDesk &desk, double printScreen)
{
    auto &viewer = desk.control<TEpViewer>("viewer");
    double best = std::numeric_limits<double>::max();
    for (int run = 0; run < Runs; ++run) {
        desk.turnTo(DesignerDesk::Data);
        best = std::min(best, millisecondsOf([&] { desk.turnTo(DesignerDesk::Preview); }));
        CHECK_INVARIANT(viewer.PageCount() == 1);
    }
    report({.name = "Designer: first page of the preview, beside the print screen's",
            .ours = best,
            .yardstick = printScreen,
            .goalRatio = 1.2});
}

void fillWithLabels(ModelEditor &editor)
{
    editor.startEmpty();
    editor.edit({}, [&] {
        for (int i = 0; i < Components; ++i) {
            auto &label =
                editor.report().band(Printed::BandKind::Header)->add<TEpLabel>("L" + QString::number(i));
            label.setArea({i % 15 * 12'000, i / 15 * 3'000, 11'000, 2'800});
            label.Caption = "Texto " + QString::number(i);
            label.Font.Size = 6;
        }
    });
}

void measureDrag(DesignerDesk &desk, const QString &name)
{
    constexpr int Steps = 100;
    desk.settle();
    const int stepsBefore = desk.editor().history().index();
    QWidget *paper = desk.canvas().viewport();
    const QPoint from = desk.pointIn("L20", {3, 1.4});
    QTest::mousePress(paper, Qt::LeftButton, {}, from);
    const double time = millisecondsOf(
        [&] {
            for (int step = 5; step < 5 + Steps; ++step) {
                QTest::mouseMove(paper, from + QPoint(step, step));
                QCoreApplication::processEvents();
            }
        },
        3);
    QTest::mouseRelease(paper, Qt::LeftButton, {}, from + QPoint(Steps, Steps));
    CHECK_INVARIANT(desk.editor().history().index() == stepsBefore + 1);
    desk.editor().history().undo();
    report({.name = name, .ours = time / Steps, .goal = 16});
}

void measure()
{
    registerProgram();
    TestCompany::open(GetAppDatabase(), grownCompany());
    const QVariant number = GetAppDatabase().GetConnection().value(
        "SELECT MAX(veNumero) FROM PceVenEnt WHERE veType=?", {DocType::SalesInvoice});
    DesignerDesk desk;
    auto &screen = static_cast<TfrmNPrint &>(
        *OpenPrintScreen(DocType::SalesInvoice, pmRecord, {"DocDu", "DocAu"}, {number, number}));
    const double printScreen = millisecondsOf(
        [&] {
            screen.Preview();
            desk.settle();
        },
        Runs);

    QElapsedTimer opening;
    desk.inDialog([&] {
        report({.name = "Designer: the invoice opens, the first time",
                .ours = double(opening.elapsed()),
                .goal = 300});
        measurePreview(desk, printScreen);
        desk.front<QWidget>().resize(1600, 1000);
        desk.turnTo(DesignerDesk::Design);
        fillWithLabels(desk.editor());
        measureDrag(desk, "Designer: a step of dragging one of 500 components");
        desk.click("actSelectAll");
        measureDrag(desk, "Designer: a step of dragging all 500");
    });
    opening.start();
    desk.click("actDesign");
}

} // namespace

TARVOS_BENCH(measure)
