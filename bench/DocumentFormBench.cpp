// The invoice form in the grown company; each time includes the painting.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "document_screens/forms/DocumentForm.h"
#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "tests/foundation/TestCompany.h"
#include "tests/screens/Desk.h"

namespace {

constexpr int Lines = 20;
constexpr int Runs = 9;

/// The key of a new invoice.
int saveInvoice()
{
    const std::unique_ptr<TVyPce> invoice = TVyPce::CreatePceByType(DocType::SalesInvoice);
    invoice->setOption(ooSilent);
    CHECK_INVARIANT(invoice->Append());
    invoice->field("veTiersID").SetValue(GetAppDatabase().value("SELECT MAX(veTiersID) FROM PceVenEnt"));
    const QVariant article = GetAppDatabase().value("SELECT MAX(smarID) FROM StockMvmts");
    for (int line = 0; line < Lines; ++line)
        invoice->appendLine()->SetValue(invoice->pl().arID, article);
    CHECK_INVARIANT(invoice->Post());
    return invoice->key();
}

double median(QList<double> times)
{
    std::ranges::sort(times);
    return times[times.size() / 2];
}

void measure()
{
    registerProgram();
    TestCompany::open(GetAppDatabase(), grownCompany());
    const int invoice = saveInvoice();
    {
        Desk desk;
        desk.settle();
        const auto open = [&] { desk.open(DocType::SalesInvoice, {.key = invoice}); };
        report(
            {.name = "Open the first invoice form of a session", .ours = millisecondsOf(open), .goal = 100});
        QList<double> openings, quantities;
        for (int run = 0; run < Runs; ++run) {
            desk.front().close();
            desk.settle();
            openings << millisecondsOf(open);
        }
        report({.name = "Open an invoice form in the grown company", .ours = median(openings), .goal = 100});

        TVyPce &document = desk.front<TfrmNDFPce>().document();
        document.Lines().SetFocusedColumn(document.pl().Qte);
        for (int run = 0; run < Runs; ++run) {
            const QString before = desk.text("veMontTTC");
            desk.type("7");
            quantities << millisecondsOf([&] { desk.press(Qt::Key_Down); });
            CHECK_INVARIANT(desk.text("veMontTTC") != before);
        }
        report({.name = "A confirmed quantity is in the totals", .ours = median(quantities), .goal = 16});
        document.Cancel();
    }
    GetAppDatabase().Close();
}

} // namespace

TARVOS_BENCH(measure)
