// From the click on "print" in an invoice to its first page on the screen, in a company of 100,000 documents.

#include "bench/Bench.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/window/PagePreview.h"
#include "tests/printing/PrintShop.h"
#include "tests/screens/Desk.h"

namespace {

constexpr int Documents = 100'000;

void addInvoices(TAppDatabase &db)
{
    const QString numbers =
        QString("WITH RECURSIVE n(i) AS (SELECT 1000 UNION ALL SELECT i+1 FROM n WHERE i<%1) ")
            .arg(999 + Documents);
    db.execute(numbers + "INSERT INTO PceVenEnt(veID,veNumero,veDate,veType,veTiersID) SELECT "
                         "i,'X'||i,'2010-01-15 00:00:00',11,'ANA' FROM n");
    db.execute(numbers + "INSERT INTO Echeance(ehID,ehIDDoc,ehType) SELECT i,i,0 FROM n");
    for (int line = 0; line < 3; ++line)
        db.execute(numbers +
                   QString("INSERT INTO PceVenLig(vlID,vlveID,vlOrdre,vlType) SELECT i*3+%1,i,%1,'A' FROM n")
                       .arg(line));
}

void measure()
{
    const PrintShop shop;
    const QString number = shop.numberOf(shop.invoice("ANA", Items(8, {"NAIL", 3, "20.00"_eur})));
    addInvoices(shop.db());
    scriptedPrompts().reset();
    {
        Desk desk;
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
    for (const char *rows : {"PceVenEnt WHERE veID", "Echeance WHERE ehIDDoc", "PceVenLig WHERE vlveID"})
        shop.db().execute(QString("DELETE FROM %1>=1000").arg(rows));
}

} // namespace

TARVOS_BENCH(measure)
