#include "bench/Bench.h"
#include "platform/values/Format.h"
#include "tests/platform/StatementProbe.h"
#include "tests/reports/ReportFixture.h"

#include <QPainter>
#include <QPdfWriter>

using enum Printed::BandKind;

namespace {

constexpr int ListRows = 100'000;
constexpr int RowsOnPage = 54;
const QStringList Columns{"inID", "inCustomer", "inDate", "inState", "liText", "liAmount"};

void fill(InvoiceReport &f, int invoices, int linesEach)
{
    Transaction transaction(f.database.db);
    for (int i = 0; i < invoices; ++i)
        f.invoice("Cliente nº " + QString::number(i),
                  QList<Currency>(linesEach, Currency::fromRaw(i * 1300LL)),
                  "Tornillo " + QString::number(i % 977));
    transaction.commit();
    f.report.PaperHeight = 297'000;
    put<TEpSystemVariable>(f.report.addBand(Footer, 6'000), "Page").Shows = TEpSystemVariable::PageSetDesc;
}

void printToPdf(InvoiceReport &f)
{
    PdfDevice pdf(f.database.folder.filePath("report.pdf"));
    f.report.print(pdf, f.environment);
}

/// The texts are ready beforehand: only the drawing counts.
double drawingAlone(InvoiceReport &f)
{
    QStringList texts;
    const QString sql = "SELECT " + Columns.join(',') + " FROM Invoice JOIN Line ON liInvoice = inID";
    for (Rows rows = f.database.db.query(sql); rows.next();)
        for (const QVariant &value : rows.values())
            texts << printedText(value, {});
    return millisecondsOf([&] {
        QPdfWriter writer(f.database.folder.filePath("plain.pdf"));
        writer.setResolution(Printed::DotsPerInch);
        QPainter painter(&writer);
        painter.setFont(ReportFont{.Size = 8}.toFont());
        for (int i = 0; i < texts.size(); ++i) {
            const int row = i / 6;
            if (i > 0 && i % (6 * RowsOnPage) == 0)
                writer.newPage();
            painter.drawText(QPointF(i % 6 * 900, 100 + row % RowsOnPage * 140), texts[i]);
        }
    });
}

void longList()
{
    InvoiceReport f;
    fill(f, ListRows, 1);
    delete f.lines;
    f.invoices->Tables.append({.TableName = "Line", .Fields = "liInvoice", .JoinFields = "inID"});
    f.invoices->Fields.clear();
    ReportBand &detail = f.report.addBand(Detail, 5'000);
    for (int i = 0; i < Columns.size(); ++i) {
        f.invoices->Fields.append({Columns[i]});
        putField(detail, Columns[i], {i * 31, 0, 30, 5}).Font.Size = 8;
    }
    const double time = millisecondsOf([&] { printToPdf(f); });
    const double memory = peakMegabytes();
    report(
        {.name = "List of 100,000 rows to PDF", .ours = time, .yardstick = drawingAlone(f), .goalRatio = 2});
    report({.name = "Memory for that list", .ours = memory, .goal = 100, .unit = "MB"});
}

void manyInvoices()
{
    InvoiceReport f;
    fill(f, 1000, 10);
    auto &document = f.report.add<ReportGroup>();
    document.BreakField = "inID";
    document.ResetPageNo = true;
    putField(f.report.addBand(Header, 30'000), "inCustomer");
    auto &total = putField<TEpDBCalc>(document.addBand(GroupFooter, 10'000), "liAmount");
    total.DataPipeline = "Lines";
    BandedReport &lines = put<TEpSubReport>(f.report.addBand(Detail, 5'000), "Sub").Report();
    lines.DataPipeline = "Lines";
    ReportBand &line = lines.addBand(Detail, 5'000);
    putField<TEpDBMemo>(line, "liText");
    putField(line, "liAmount", {100, 0, 30, 5}).OnPrint = "this.Font.Bold = Lines['liAmount'] > 50";

    const StatementProbe probe(f.database.db);
    report({.name = "1,000 invoices of 10 lines to PDF",
            .ours = millisecondsOf([&] { printToPdf(f); }),
            .goal = 5000});
    report(
        {.name = "Queries for those invoices", .ours = double(probe.count()), .goal = 2, .unit = "queries"});
}

void measure()
{
    longList();
    manyInvoices();
}

} // namespace

TARVOS_BENCH(measure)
