// The invoice form in a company of 100,000 documents; each time includes the painting.

#include "bench/Bench.h"
#include "document_screens/Registration.h"
#include "document_screens/forms/DocumentForm.h"
#include "foundation/company/Database.h"
#include "platform/values/Clock.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"

namespace {

constexpr int OtherDocuments = 100'000;
constexpr int FirstOtherKey = 1'000'000;
constexpr int Lines = 20;
constexpr int Runs = 9;

/// Bare headers of quotes.
void addOtherDocuments(TAppDatabase &books)
{
    books.transaction([&] {
        for (int key = FirstOtherKey; key < FirstOtherKey + OtherDocuments; ++key)
            books.execute(
                "INSERT INTO PceVenEnt (veID,veType,veNumero,veDate,veTiersID) VALUES (?,?,?,?,'ANA')",
                {key, DocType::SalesQuote, QString::number(key), toValue(today())});
    });
}

double median(QList<double> times)
{
    std::ranges::sort(times);
    return times[times.size() / 2];
}

void measure()
{
    TradeShop shop;
    registerDocumentScreens();
    shop.customer("ANA");
    shop.article("NAIL", {{"arPV", toValue("10.00"_eur)}});
    const Doc invoice = shop.invoice("ANA", Items(Lines, {"NAIL", 2}));
    addOtherDocuments(shop.db());
    {
        Desk desk;
        desk.settle();
        const auto open = [&] { desk.open(invoice.type, {.key = invoice.key}); };
        report(
            {.name = "Open the first invoice form of a session", .ours = millisecondsOf(open), .goal = 100});
        QList<double> openings, quantities;
        for (int run = 0; run < Runs; ++run) {
            desk.front().close();
            desk.settle();
            openings << millisecondsOf(open);
        }
        report(
            {.name = "Open an invoice form beside 100,000 documents", .ours = median(openings), .goal = 100});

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
    shop.db().execute("DELETE FROM PceVenEnt WHERE veID>=?", {FirstOtherKey});
}

} // namespace

TARVOS_BENCH(measure)
