// From the click on "print" in an invoice to its first page on the screen, in a company with ten years of
// trade.

#include "bench/Bench.h"
#include "bench/GrownCompany.h"
#include "foundation/company/Database.h"
#include "main_window/Program.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/window/PagePreview.h"
#include "printing/window/PrintScreen.h"
#include "tests/foundation/TestCompany.h"
#include "tests/screens/Desk.h"

namespace {

void measure()
{
    registerProgram();
    TestCompany::open(GetAppDatabase(), grownCompany());
    const QVariant number =
        GetAppDatabase().value("SELECT MAX(veNumero) FROM PceVenEnt WHERE veType=?", {DocType::SalesInvoice});
    {
        Desk desk;
        scriptedPrompts().reset();
        for (const char *name :
             {"Print screen and first page of an invoice, the first time", "The same again"}) {
            TfrmNPrint *screen = nullptr;
            const double time = millisecondsOf([&] {
                screen = static_cast<TfrmNPrint *>(
                    OpenPrintScreen(DocType::SalesInvoice, pmRecord, {"DocDu", "DocAu"}, {number, number}));
                screen->Preview();
                screen->grab();
            });
            CHECK_INVARIANT(screen->Viewer().PageCount() == 1 && scriptedPrompts().shown.isEmpty());
            report({.name = name, .ours = time, .goal = 200});
            closeNavigators();
        }
    }
    GetAppDatabase().Close();
}

} // namespace

TARVOS_BENCH(measure)
