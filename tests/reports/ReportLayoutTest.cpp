#include "platform/office_formats/Rtf.h"
#include "reports/components/RuledTable.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

#include <QRegularExpression>

using enum Printed::BandKind;
using Printed::Edge;

namespace {

/// A report over the lines themselves, each 20 mm high.
struct LineReport : InvoiceReport {
    LineReport()
    {
        lines->Master.clear();
        report.DataPipeline = "Lines";
        putField(detail, "liAmount").DisplayFormat = "0";
    }

    ReportGroup &groupByInvoice()
    {
        auto &group = report.add<ReportGroup>("ByInvoice");
        group.BreakField = "liInvoice";
        return group;
    }

    ReportBand &detail = report.addBand(Detail, 20'000, "Detalle");
};

TEpDBCalc &putSum(ReportObject &band, const QString &name, const QString &group = {})
{
    auto &sum = put<TEpDBCalc>(band, name, {100, 0, 30, 5});
    sum.DataPipeline = "Lines";
    sum.DataField = "liAmount";
    sum.DisplayFormat = "0.##";
    sum.ResetGroup = group;
    return sum;
}

/// The heights in millimetres at which a frame has horizontal lines.
QList<int> rulesOf(const PrintedPages &pages, int page)
{
    QList<int> rules;
    for (const DrawCommand &command : pages.commands(page, "Frame"))
        if (const auto *line = command.as<DrawLine>(); line && line->edge <= Edge::Bottom)
            rules << (line->edge == Edge::Top ? command.area.top : command.area.bottom()) / 1000;
    return rules;
}

} // namespace

class ReportLayoutTest : public QObject {
    Q_OBJECT

private slots:
    void eachDocumentCountsItsPagesAndCarriesItsSumForward()
    {
        InvoiceReport f;
        f.invoice("Ana", {1, 2, 3, 4, 5, 6, 7});
        f.invoice("Bea", {});
        f.invoice("Cid", {10, 20, 30, 40});
        auto &document = f.report.add<ReportGroup>("Document");
        document.BreakField = "inID";
        document.ResetPageNo = true;
        ReportBand &header = f.report.addBand(Header, 10'000);
        putField(header, "inCustomer");
        put<TEpSystemVariable>(header, "Page").Shows = TEpSystemVariable::PageSet;
        putSum(header, "Brought", "Document");
        putSum(f.report.addBand(Footer, 10'000), "Carried", "Document").OnPrint =
            "this.Visible = Report.Continues";
        putSum(document.addBand(GroupFooter, 5'000), "Total");
        putSum(f.report.addBand(Summary, 5'000), "All");
        BandedReport &lines = put<TEpSubReport>(f.report.addBand(Detail, 5'000), "Sub").Report();
        lines.DataPipeline = "Lines";
        put<TEpLabel>(lines.addBand(Header, 5'000), "Heading").Caption = "Importe";
        putField(lines.addBand(Detail, 22'000), "liAmount").DisplayFormat = "0";

        const PrintedPages pages = f.print();
        QCOMPARE(pages.texts("liAmount"), "1 2 3|4 5 6|7||10 20 30|40");
        QCOMPARE(pages.texts("Page"), "1/3|2/3|3/3|1/1|1/2|2/2");
        QCOMPARE(pages.texts("inCustomer"), "Ana|Ana|Ana|Bea|Cid|Cid");
        QCOMPARE(pages.texts("Heading"), "Importe|Importe|Importe||Importe|Importe");
        QCOMPARE(pages.texts("Brought"), "0|6|21|0|0|60");
        QCOMPARE(pages.texts("Carried"), "6|21|||60|");
        QCOMPARE(pages.texts("Total"), "||28|0||100");
        QCOMPARE(pages.texts("All"), "|||||128");
    }

    void groupHeadersRepeatAndAreNeverLeftAlone()
    {
        LineReport f;
        f.invoice("Ana", {1, 2, 3});
        f.invoice("Bea", {4, 5, 6, 7, 8});
        ReportBand &header = f.groupByInvoice().addBand(GroupHeader, 10'000);
        putSum(header, "Ahead");
        putSum(f.detail, "Running", "ByInvoice");
        putField(f.report.addBand(Footer, 10'000), "liInvoice");

        // The second header would just fit on the first page, but none of its lines.
        const PrintedPages pages = f.print();
        QCOMPARE(pages.texts("liAmount"), "1 2 3|4 5 6 7|8");
        QCOMPARE(pages.texts("Ahead"), "6|30|30");
        QCOMPARE(pages.texts("Running"), "1 3 6|4 9 15 22|30");
        QCOMPARE(pages.texts("liInvoice"), "1|2|2");
    }

    void nestedGroupsThatStartPagesLeaveNoneBlank()
    {
        LineReport f;
        f.invoice("Ana", {1, 2});
        f.invoice("Bea", {3});
        ReportGroup &outer = f.groupByInvoice();
        outer.NewPage = true;
        put<TEpLabel>(outer.addBand(GroupHeader, 5'000), "").Caption = "G";
        auto &inner = f.report.add<ReportGroup>();
        inner.BreakField = "liAmount";
        inner.ResetPageNo = true;
        put<TEpSystemVariable>(f.report.addBand(Footer, 5'000), "").Shows = TEpSystemVariable::PageSet;
        QCOMPARE(f.print().texts(), "G 1 1/1|G 2 1/1|G 3 1/1");
    }

    void sumsAreExact()
    {
        LineReport f;
        f.invoice("Ana", {"90000000000.0001"_eur, "0.1"_eur, "0.2"_eur, "-90000000000.3"_eur});
        putSum(f.report.addBand(Summary, 5'000), "Sum").DisplayFormat = "0.00000000";
        QCOMPARE(f.print().texts("Sum"), "0,00010000");
    }

    void longTextContinuesAndSparesTheFooter_data()
    {
        QTest::addColumn<QString>("separator");
        QTest::addColumn<bool>("rich");
        QTest::newRow("one paragraph") << " " << false;
        QTest::newRow("many paragraphs") << "\r\n" << false;
        QTest::newRow("rich text") << " " << true;
    }
    void longTextContinuesAndSparesTheFooter()
    {
        QFETCH(QString, separator);
        QFETCH(bool, rich);
        QStringList words;
        for (int i = 0; i < 300; ++i)
            words << "palabra" + QString::number(i);
        LineReport f;
        const QString text = words.join(separator);
        f.invoice("Ana", {1},
                  rich ? PlainTextToRtf(text, "Arial", 12).replace("palabra1", "\\b palabra1") : text);
        f.report.addBand(Footer, 10'000);
        putField<TEpDBRichText>(f.detail, "liText", {50, 0, 60, 5});
        put<TEpLabel>(f.detail, "Below", {0, 6, 40, 5}).Caption = "fin";
        put<TEpTableau>(f.detail, "Frame", {0, 0, 190, 20}).StretchWithParent = true;

        const PrintedPages pages = f.print();
        const int last = int(pages.pages.size()) - 1;
        QVERIFY(last >= 3);
        QCOMPARE(pages.texts("liText").split(QRegularExpression("[\\s|]+"), Qt::SkipEmptyParts), words);
        for (int page = 0; page <= last; ++page) {
            for (const DrawCommand &command : pages.pages[page].commands)
                QVERIFY(command.area.top >= 10'000 && command.area.bottom() <= 100'000);
            QCOMPARE(rulesOf(pages, page).size(), 2);
        }
        QCOMPARE(pages.texts("Below").remove('|'), "fin");
        if (const auto end = pages.commands(last, "liText"); !end.isEmpty())
            QCOMPARE(pages.commands(last, "Below")[0].area.top, end[0].area.bottom() + 1000);
    }

    void emptyComponentsGiveUpTheirRoom()
    {
        LineReport f;
        f.invoice("Ana", {1, 2});
        putField(f.detail, "liText", {0, 5, 40, 5}).CollapseWhenEmpty = true;
        put<TEpLabel>(f.detail, "Town", {0, 10, 40, 5}).Caption = "Soria";
        const auto towns = f.print().commands(0, "Town");
        QCOMPARE(towns[0].area.top, 15'000);
        QCOMPARE(towns[1].area.top, 30'000);
    }

    void labelsFillTheirColumns()
    {
        LineReport f;
        f.invoice("Ana", {1, 2, 3, 4, 5, 6, 7});
        f.detail.Height = 40'000;
        f.report.Columns = 3;
        f.report.ColumnPitch = 60'000;
        const PrintedPages pages = f.print();
        QCOMPARE(pages.texts(), "1 2 3 4 5 6|7");
        QVERIFY(pages.commands(0, "liAmount")[4].area == PaperArea({70'000, 50'000, 40'000, 5'000}));
        QCOMPARE(pages.commands(1, "liAmount")[0].area.left, 10'000);
    }

    void withoutRowsThereIsStillAPage()
    {
        LineReport f;
        f.groupByInvoice().addBand(GroupHeader, 5'000);
        put<TEpLabel>(f.report.addBand(Title, 5'000), "").Caption = "Lista";
        putSum(f.report.addBand(Summary, 5'000), "");
        QCOMPARE(f.print().texts(), "Lista 0");
    }

    void framesOfRowsAreJoined_data()
    {
        QTest::addColumn<bool>("keepLines");
        QTest::addColumn<bool>("upperLine");
        QTest::addColumn<QList<int>>("rules");
        QTest::newRow("one box") << false << true << QList{10, 110};
        QTest::newRow("five boxes") << true << true << QList{10, 30, 50, 70, 90, 110};
        QTest::newRow("open at the top") << false << false << QList{110};
    }
    void framesOfRowsAreJoined()
    {
        QFETCH(bool, keepLines);
        QFETCH(bool, upperLine);
        LineReport f;
        f.invoice("Ana", {1, 2, 3, 4, 5});
        auto &frame = put<TEpTableau>(f.detail, "Frame", {0, 0, 100, 20});
        frame.KeepLines = keepLines;
        frame.ShowUpperLine = upperLine;
        QTEST(rulesOf(f.print(), 0), "rules");
    }

    void pageFrameReachesFromHeadersToFooters()
    {
        LineReport f;
        f.invoice("Ana", {1, 2, 3, 4, 5});
        auto &frame = put<TEpTableau>(f.report.addBand(PageStyle, 100'000), "Frame", {0, 0, 100, 5});
        frame.Groups = {{{{30'000}, {90'000, false, {Qt::yellow}}}}};
        put<TEpLabel>(f.report.addBand(Header, 10'000), "", {0, 0, 40, 8}).Caption = "arriba";
        put<TEpLabel>(f.report.addBand(Footer, 10'000), "", {0, 2, 40, 5}).Caption = "abajo";
        ReportGroup &group = f.groupByInvoice();
        ReportBand &vat = group.addBand(GroupFooter, 10'000, "Vat");
        put<TEpLabel>(vat, "VatText").Caption = "IVA";
        ReportBand &total = f.report.add<ReportGroup>().addBand(GroupFooter, 6'000, "Total");
        put<TEpLabel>(total, "TotalText").Caption = "total";
        vat.OnAfterPrint = "AlignGroupFooter(null); AlignGroupFooter(Vat); AlignGroupFooterOn(Total, Vat)";

        const PrintedPages pages = f.print();
        QCOMPARE(pages.commands(1, "VatText")[0].area.top, 90'000);
        QCOMPARE(pages.commands(1, "TotalText")[0].area.top, 84'000);
        QCOMPARE(rulesOf(pages, 0), QList({18, 101}));
        QCOMPARE(rulesOf(pages, 1), QList({18, 83}));
        // The second column is cut at the frame's edge and has no line of its own.
        const auto drawn = pages.commands(0, "Frame");
        QCOMPARE(drawn.size(), 6);
        QVERIFY(drawn[0].area == PaperArea({40'000, 18'000, 70'000, 83'000}));
    }

    void aScriptCanEndThePage()
    {
        LineReport f;
        f.invoice("Ana", {1, 2, 3, 4});
        f.detail.OnBeforePrint = "this.OutOfSpace = Lines['liAmount'] % 2 == 1";
        QCOMPARE(f.print().texts(), "1 2|3 4");
    }

    void gridHasEqualCellsAndRotatedLabelItsTurnedSize()
    {
        InvoiceReport f;
        ReportBand &band = f.report.addBand(Summary, 50'000);
        auto &grid = put<TSimpleGrid>(band, "Grid", {0, 0, 10, 10});
        grid.SetColCount(3);
        grid.SetRowCount(-4);
        const auto lines = f.print().commands(0, "Grid");
        QCOMPARE(lines.size(), 4 + 2);
        QCOMPARE(lines[3].area.left, lines[4].area.right());
        QCOMPARE(lines[3].area.left - lines[2].area.left, lines[1].area.left - lines[0].area.left);

        TRotatedLabel label;
        label.SetAngle(0);
        const QSize upright(label.Width, label.Height);
        label.SetAngle(90);
        QVERIFY(upright.width() > upright.height());
        QCOMPARE(QSize(label.Height, label.Width), upright);
    }

    void memosShowRtfAsPlainText()
    {
        QCOMPARE(ConvertMemoRtf(R"({\rtf1\b a\'f1o})"), "año");
        QCOMPARE(ConvertMemoRtf(R"(Nota: {\rtf1 dos})"), "Nota: dos");

        LineReport f;
        f.invoice("Ana", {1}, "llano");
        f.environment.richTextStyle = {"Courier New", 14};
        putField<TEpDBRichText>(f.detail, "liText");
        const DrawCommand text = f.print().commands(0, "liText")[0];
        QVERIFY(text.as<DrawRichText>()->text.paragraphs[0].runs[0].style == f.environment.richTextStyle);
    }
};

TARVOS_TEST(ReportLayoutTest)
#include "ReportLayoutTest.moc"
