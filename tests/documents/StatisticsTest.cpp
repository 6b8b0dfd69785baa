#include "documents/statistics/Statistics.h"
#include "documents/statistics/History.h"
#include "documents/statistics/StatisticExport.h"
#include "foundation/data_sets/DataSet.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/Office.h"
#include "tests/support/Test.h"

#include <QProcess>

namespace {

const QString Awkward = "García & <Hijos> €";

/// Ana is a good customer and buys nails, which cost 12; Luis buys a saw; Pía is a prospect.
struct Trade : TradeShop {
    Trade()
    {
        setClock(wallTime({2026, 12, 26}));
        insert("FamCli", {{"fcID", "VIP"}, {"fcLib", "Buenos"}});
        insert("FamArt", {{"faID", "FE"}, {"faLib", "Hierros"}});
        insert("FamFour", {{"ffID", "NAC"}, {"ffLib", "Nacionales"}});
        customer("ANA", {{"clNom", "Ana"}, {"clfcID", "VIP"}});
        customer("LUIS", {{"clNom", "Luis"}});
        supplier("ACME", {{"foffID", "NAC"}});
        supplier("ZINC");
        article("NAIL", {{"arPR", 12}, {"arfaID", "FE"}});
        article("SAW");

        using namespace DocType;
        on({2025, 12, 31}, PurchaseInvoice, "ZINC", {{"SAW", 1, "7"_eur}});
        on({2026, 1, 2}, PurchaseInvoice, "ACME", {{"NAIL", 10, "12"_eur}});
        first = on({2026, 1, 10}, SalesInvoice, "ANA", {{"NAIL", 3, "20"_eur}, {"SAW", 1, "40"_eur}});
        on({2026, 1, 31}, SalesInvoice, "ANA", {{"SAW", 1, "50"_eur}});
        on({2026, 2, 5}, SalesCreditNote, "ANA", {{"NAIL", 1, "20"_eur}, {"SAW", 1, "10"_eur}});
        on({2026, 2, 6}, SalesQuote, "ANA", {{"SAW", 1, "999"_eur}});
        on({2026, 2, 20}, SalesInvoice, "LUIS", {{"SAW", 1, "200"_eur}});
        // What saws cost doesn't matter here.
        db().execute("UPDATE PceVenLig SET vlPR=vlMontHTNet/vlQte WHERE vlarID='SAW'");
    }

    static Doc on(QDate day, int type, const QString &party, const Items &items)
    {
        return enter(type, party, items, {{"veDate", toValue(day)}});
    }

    Doc first;
};

QList<StatPoint> pointsOf(int name, const StatCriteria &criteria = {})
{
    return std::ranges::find(statistics(), TextId(name), &TStatItem::Name)->run(criteria);
}

QString figuresOf(int name, const StatCriteria &criteria = {})
{
    QStringList figures;
    for (const auto &[label, value] : pointsOf(name, criteria))
        figures << QString(label).remove('.') + ' ' + formatNumber(value, "0.##");
    return figures.join('|');
}

/// "4 rows: 1119", the totals being those of quantity, amount and margin where they are asked for.
QString historyOf(const HistoryCriteria &criteria, const QStringList &summed = {"MontantHT"},
                  const TradeSide &side = salesSide())
{
    const auto rows = GetAppDatabase().CreateDataSet();
    openHistory(*rows, side, criteria);
    QString text = QString::number(rows->rowCount()) + " rows:";
    for (const QString &field : summed)
        text += ' ' + formatNumber(valueAs<Currency>(rows->summary(rows->requireField(field))), "0.##");
    return text;
}

} // namespace

class StatisticsTest : public QObject {
    Q_OBJECT
private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void eachStatisticAddsUpItsRows()
    {
        Trade trade;
        trade.pay(trade.first, "21"_eur);
        trade.payment("ACME", "5"_eur, {}, purchaseSide());
        const DatePeriod january{{2026, 1, 1}, {2026, 1, 31}};
        const struct {
            int name;
            StatCriteria criteria;
            const char *figures;
        } cases[] = {
            {3072, {}, "ene 2026 150|feb 2026 170"},
            {3072, {.top = 1}, "ene 2026 150"},
            {3072, {.period = {{2026, 1, 31}, {2026, 2, 5}}}, "ene 2026 50|feb 2026 -30"},
            {3072, {.ranges = {.codeFrom = "b"}}, "feb 2026 200"},
            {3072, {.ranges = {.codeFrom = "O'Neil", .codeTo = "O'Neil"}}, ""},
            {3075, {}, "ene 2026 24|feb 2026 -8"},
            {3080, {}, "Luis 200|Ana 120"},
            {3080, {.top = 1}, "Luis 200"},
            {3080, {.ranges = {.familyFrom = "VIP", .familyTo = "VIP"}}, "Ana 120"},
            {3083, {}, "Ana 16|Luis 0"},
            {12289, {}, "dic 2025 7|ene 2026 120"},
            {12289, {.ranges = {.familyTo = "NAC"}}, "ene 2026 120"},
            {3086, {}, "SAW 280|NAIL 40"},
            {3089, {.ranges = {.familyFrom = "FE"}}, "NAIL 16"},
            {3092, {.ranges = {.codeTo = "NAIL"}}, "NAIL 2"},
            {3101, {.top = 1, .ranges = {.codeFrom = "Z"}}, "ene 2026 2|feb 2026 1"},
            {3104, {}, "feb 2026 1"},
            {3107, {}, "feb 2026 1"},
            {3093, {.period = january}, ""},
            {3108, {.period = january}, "ene 2026 181,5"},
            {3111, {}, "dic 2026 21"},
        };
        for (const auto &[name, criteria, figures] : cases)
            QCOMPARE(QString::number(name) + figuresOf(name, criteria), QString::number(name) + figures);

        Trade::on({2026, 3, 1}, DocType::SalesQuote, "LUIS", {{"SAW", 1, "1"_eur}});
        QCOMPARE(pointsOf(3093).size(), 10);
        QCOMPARE(pointsOf(3093).first().value, "2"_eur);
        QCOMPARE(pointsOf(3096, {.period = {.last = {2026, 2, 28}}}).first().value, "999"_eur);

        trade.db().execute("UPDATE Client SET clType='P' WHERE clID='LUIS'");
        QCOMPARE(figuresOf(3080), "Ana 120");
    }

    void theHistoryAddsUpWhatIsTicked()
    {
        using namespace DocType;
        Trade trade;
        const QList<int> billed = {SalesInvoice, SalesCreditNote};
        const QStringList all = {"Qte", "MontantHT", "MargeHT"};
        QCOMPARE(historyOf({.filter = {"ANA"}, .types = billed + QList{SalesQuote}}), "4 rows: 1119");
        QCOMPARE(historyOf({.filter = {"ANA"}, .types = billed}), "3 rows: 120");
        QCOMPARE(historyOf({.filter = {"ANA"}}), "0 rows: 0");
        QCOMPARE(historyOf({.filter = {"O'Neil", "veRojo'", "?", "'"}, .types = billed}), "0 rows: 0");
        QCOMPARE(
            historyOf({.filter = {.thirdPartyFamily = "VIP"}, .period = {{2026, 1, 31}}, .types = billed}),
            "2 rows: 20");
        // The whole of each document that has nails, or only those lines.
        QCOMPARE(historyOf({.filter = {.articleFamily = "FE"}, .types = billed}), "2 rows: 70");
        QCOMPARE(historyOf({.filter = {"ANA", "VIP", "NAIL", "FE"}, .types = billed, .detailed = true}, all),
                 "2 rows: 2 40 16");
        QCOMPARE(historyOf({.types = billed, .detailed = true}, all), "6 rows: 0 320 16");
        QCOMPARE(historyOf({.filter = {{}, "NAC", "NAIL"}, .types = {PurchaseInvoice}, .detailed = true},
                           {"Qte", "MontantHT"}, purchaseSide()),
                 "1 rows: 10 120");
    }

    void exportsKeepTheirLayouts()
    {
        const QList<StatPoint> points = {{Awkward, "1234.5"_eur}, {"Ana", "-120"_eur}};
        const auto file = [&](StatFormat format) { return exportStatistic(format, "Facturación", points); };
        QCOMPARE(file(StatFormat::Text),
                 "Concepto\tFacturación\r\nGarcía & <Hijos> €\t1234,5\r\nAna\t-120\r\n\r\n");
        QCOMPARE(file(StatFormat::Html),
                 "<table border=\"1\">\r\n"
                 "<tr><td>Concepto</td><td>Facturaci&#243;n</td></tr>\r\n"
                 "<tr><td>Garc&#237;a &amp; &lt;Hijos&gt; &#8364;</td><td>1234,5</td></tr>\r\n"
                 "<tr><td>Ana</td><td>-120</td></tr>\r\n\r\n</table>");
        QCOMPARE(exportStatistic(StatFormat::Text, "Margen", {{"", "1"_eur}}), "Margen\r\n1\r\n\r\n");
        QCOMPARE(
            exportStatistic(StatFormat::Spreadsheet, {}, {{"€", "1"_eur}}),
            QByteArray::fromHex("0908 0800 0000 1000 0000 0000  0002 0a00 0000 0200 0000 0200 0000"
                                "0400 1000 0000 0000 000000 08 436f6e636570746f"
                                "0400 0d00 0000 0100 000000 05 56616c6f72  0400 0900 0100 0000 000000 01 80"
                                "0300 0f00 0100 0100 000000 000000000000f03f  0a00 0000"));
        const auto spreadsheetOf = [&](int count) {
            return errorOf([&] {
                exportStatistic(StatFormat::Spreadsheet, {}, QList<StatPoint>(count, points.last()));
            });
        };
        QCOMPARE(spreadsheetOf(65'534), "");
        QVERIFY(spreadsheetOf(65'535).contains("65.535"));

        writeFile("ranking.xml", file(StatFormat::Xml));
        QProcess reader;
        reader.start("xmllint",
                     {"--xpath", "concat(/series/@title, //points/@count, //point/@text, //point/@Valor)",
                      "ranking.xml"});
        QVERIFY(reader.waitForFinished(-1));
        QCOMPARE(QString::fromUtf8(reader.readAllStandardOutput()).trimmed(),
                 "Facturación2" + Awkward + "1234,5");
    }

    void officeReadsTheSpreadsheet()
    {
        if (!hasOffice())
            QSKIP("LibreOffice isn't installed");
        writeFile("ranking.xls", exportStatistic(StatFormat::Spreadsheet, {}, {{Awkward, "-1234"_eur}}));
        QVERIFY(convertWithOffice("ranking.xls", AllSheetsAsCsv));
        QCOMPARE(QString::fromUtf8(readFile(QDir().entryList({"ranking*.csv"}).value(0))),
                 "Concepto|Valor\n" + Awkward + "|-1234\n");
    }
};

TARVOS_TEST(StatisticsTest)
#include "StatisticsTest.moc"
