#include "platform/files/Files.h"
#include "reports/components/BarCode.h"
#include "reports/components/ChartComponents.h"
#include "reports/components/CrossTab.h"
#include "reports/components/RuledTable.h"
#include "tests/reports/ReportFixture.h"
#include "tests/support/Test.h"

#include <QBuffer>

using enum Printed::BandKind;
using Printed::Alignment;

namespace {

QByteArray sunset()
{
    QImage image(60, 40, QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixel(x, y, qRgb(250, 200 - 4 * y, 4 * x));
    QBuffer file;
    image.save(&file, "PNG");
    return file.data();
}

void addStandardComponents(ReportBand &band)
{
    auto &label = put<TEpLabel>(band, "", {0, 0, 120, 9});
    label.Caption = "Muestra de componentes";
    label.Font = {.Size = 18, .Bold = true, .Color = chartColour(0)};
    put<TEpSystemVariable>(band, "", {150, 2, 40, 5}).Alignment = Alignment::Right;
    put<TEpLine>(band, "", {0, 10, 190, 1}).Pen.Weight = 1;
    auto &memo = put<TEpMemo>(band, "", {0, 13, 55, 5});
    memo.Text =
        "Un texto largo, justificado, que crece con su contenido y empuja hacia abajo lo que tiene debajo.";
    memo.Alignment = Alignment::Justified;
    put<TEpRichText>(band, "", {62, 13, 60, 5}).Rtf =
        R"({\rtf1{\colortbl;\red184\green71\blue63;}\b Negrita\b0 , \i cursiva\i0 , {\ul\cf1\fs28 grande}\par)"
        R"({\pntext\bullet}uno, que ocupa m\'e1s de una l\'ednea de esta columna\par\pard\tx1700 a\tab b\par})";
    put<TEpImage>(band, "", {128, 13, 30, 18}).Picture = sunset();
    auto &rotated = put<TRotatedLabel>(band, "", {165, 13, 1, 1});
    rotated.Caption = "Duplicado";
    rotated.Transparent = false;
    rotated.Color = Qt::yellow;
    rotated.SetAngle(35);
    put<TEpBarCode>(band, "", {0, 36, 38, 18}).Data = "841234567890";
    auto &square = put<TEpBarCode>(band, "", {42, 36, 22, 22});
    square.Data = "Señal";
    square.Symbology = TEpBarCode::QRCode;
    auto &shape = put<TEpShape>(band, "", {70, 36, 30, 18});
    shape.Shape = Printed::Outline::RoundRectangle;
    shape.Pen.Style = Printed::Stroke::Dash;
    put<TEpVariable>(band, "", {72, 42, 26, 5}).OnCalc = "return 'Un texto que no cabe entero'";
    put<TEpVariable>(band, "", {72, 47, 16, 5}).OnCalc = "return 123456789012";
    put<TEpCheckBox>(band, "", {105, 36, 4, 4}).Checked = true;
    auto &grid = put<TSimpleGrid>(band, "", {115, 36, 40, 18});
    grid.SetColCount(5);
    grid.SetRowCount(3);
}

void addDataComponents(InvoiceReport &f)
{
    ReportBand &detail = f.report.addBand(Detail, 16'000);
    auto &frame = put<TEpTableau>(detail, "", {0, 0, 190, 16});
    frame.Groups = {{{{30'000, false, {QColor("#eef3f8")}}, {8'000}, {64'000}, {40'000}, {16'000}}}};
    frame.StretchWithParent = frame.KeepLines = true;
    putField(detail, "inCustomer", {1, 1, 28, 5});
    putField<TEpDBCheckBox>(detail, "inPaid", {32, 1, 4, 4});
    auto &region = put<TEpRegion>(detail, "", {39, 1, 62, 6});
    region.Transparent = false;
    region.Brush.Color = QColor("#fbf4e4");
    putField<TEpDBMemo>(region, "liText", {1, 0, 30, 5}).DataPipeline = "Lines";
    putField<TEpDBRichText>(region, "liText", {32, 0, 30, 5}).DataPipeline = "Lines";
    putField<TEpDBBarCode>(detail, "inCustomer", {103, 1, 38, 13}).Symbology = TEpBarCode::Code128;
    f.invoices->Fields.append({.Name = "Photo", .Expression = "'Foto.PNG'", .ResultKind = ViewField::Text});
    putField<TEpDBImage>(detail, "Photo", {143, 1, 14, 10});
    BandedReport &lines = put<TEpSubReport>(detail, "", {160, 1, 29, 5}).Report();
    lines.DataPipeline = "Lines";
    putField(lines.addBand(Detail, 4'500), "liAmount", {0, 0, 29, 4}).Alignment = Alignment::Right;
    auto &sum = putField<TEpDBCalc>(lines.addBand(Summary, 4'500), "liAmount", {0, 0, 29, 4});
    sum.Alignment = Alignment::Right;
    sum.Font.Bold = true;
}

void addChartsAndCrossTab(InvoiceReport &f)
{
    auto &all = f.report.add<ReportDataView>("All");
    all.Tables = {{"Line"}, {.TableName = "Invoice", .Fields = "inID", .JoinFields = "liInvoice"}};
    all.Fields = {{.FieldName = "inCustomer", .FieldAlias = "Cliente"}, {"inDate"}, {"inPaid"}, {"liAmount"}};
    ReportBand &summary = f.report.addBand(Summary, 80'000);
    auto &fixed = put<TEpChart>(summary, "", {0, 4, 72, 48});
    fixed.Title = "Ventas";
    const QStringList months{"ene", "feb", "mar", "abr"};
    fixed.Series = {{.Title = "Cifra", .Labels = months, .Values = {"1200", "1800", "900", "2100"}},
                    {.Title = "Margen", .Labels = months, .Values = {"300", "500", "-200", "700"}},
                    {.Title = "Meta",
                     .Kind = ChartSeries::Line,
                     .Labels = months,
                     .Values = {"1000", "1300", "1600", "1900"}}};
    ReportSeries byCustomer{.MarksFormat = "#,##0",
                            .DataPipeline = "All",
                            .YValueSource = "liAmount",
                            .XLabelsSource = "Cliente"};
    put<TEpDBChart>(summary, "", {138, 4, 52, 48}).Series = {byCustomer};
    byCustomer.Kind = ChartSeries::Pie;
    put<TEpDPChart>(summary, "Pie", {78, 4, 56, 48}).Series = {byCustomer};
    auto &table = put<TEpCrossTab>(summary, "Cross", {0, 56, 190, 20});
    table.DataPipeline = "All";
    table.DataField = "liAmount";
    table.RowField = "inCustomer";
    table.ColumnField = "inPaid";
}

struct EveryComponent : InvoiceReport {
    EveryComponent()
    {
        invoice("Ana", {"1200.5"_eur, 30},
                R"({\rtf1\fs16 Tornillo de \b acero\b0  inoxidable, caja de cien unidades})");
        invoice("Bea", {450, 20, 5, 1}, "Tuerca");
        invoice("Ana", {100});
        environment.imagesFolder = database.folder.path();
        writeFile(database.folder.filePath("foto.png"), sunset());
        report.PaperHeight = 297'000;
        addStandardComponents(report.addBand(Title, 62'000));
        addDataComponents(*this);
        addChartsAndCrossTab(*this);
        put<TEpSystemVariable>(report.addBand(Footer, 5'000), "").Shows = TEpSystemVariable::PageSetDesc;
    }
};

struct ThreePages : InvoiceReport {
    ThreePages()
    {
        for (const char *customer : {"Ana", "Bea", "Cid"})
            invoice(customer, {1});
        putField(detail, "inCustomer");
        output.mkpath(".");
    }

    QStringList written() const
    {
        return output.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    ReportBand &detail = report.addBand(Detail, 90'000, "Detalle");
    QDir output{database.folder.filePath("out")};
};

} // namespace

class ReportTest : public QObject {
    Q_OBJECT

private slots:
    /// With TARVOS_SAMPLES set to a folder, the PDF stays there to be looked at.
    void everyComponentPrintsAndIsStored()
    {
        EveryComponent f;
        for (const PaletteItem &item : reportPalette())
            QVERIFY2(f.report.saveText().contains(item.className + "\r\n"), qPrintable(item.className));
        const PrintedPages pages = f.print();
        QCOMPARE(
            pages.texts("Cross"),
            "Cliente No Sí Total Ana 1.330,50 1.330,50 Bea 476,00 476,00 Total 1.330,50 476,00 1.806,50");
        QCOMPARE(pages.commands(0, "Pie")[0].as<DrawChart>()->chart.series[0].values, QList({1330.5, 476.0}));
        QCOMPARE(pages.commands(0, "Photo").size(), 3);

        const QString model = f.database.folder.filePath("Muestra.rtm");
        f.report.SaveToFile(model);
        f.report.LoadFromFile(model);
        QCOMPARE(f.report.saveText().toUtf8(), readFile(model));
        PageStore store;
        f.report.print(store, f.environment);
        QCOMPARE(pageImage(store.page(0), 72), pageImage(pages.pages[0], 72));
        QVERIFY(!errorOf([&] { unpackPage(packPage(pages.pages[0]).chopped(9)); }).isEmpty());

        const QString pdf = qEnvironmentVariable("TARVOS_SAMPLES", f.database.folder.path()) + "/Muestra.pdf";
        PdfDevice device(pdf);
        f.report.print(device, f.environment);
        const QString text = outputOf("pdftotext", {"-layout", pdf, "-"});
        for (const char *expected : {"Muestra de componentes", "1.230,50", "123456789012", "Página 1 de 1"})
            QVERIFY2(text.contains(expected), expected);
        outputOf("pdftoppm", {"-r", "200", "-png", "-singlefile", pdf, pdf});
        const QString codes = outputOf("zbarimg", {"-q", pdf + ".png"});
        QVERIFY2(codes.contains("EAN-13:8412345678905") && codes.contains("CODE-128:Bea"), qPrintable(codes));
    }

    void aWrongCodeGetsNoBars()
    {
        InvoiceReport f;
        put<TEpBarCode>(f.report.addBand(Title, 20'000), "Code").Data = "8412345678901";
        const PrintedPages pages = f.print();
        QCOMPARE(pages.commands(0, "Code").size(), 1);
        QCOMPARE(pages.texts(), "8412345678901");
    }

    void picturesAreListedAndDeleted_data()
    {
        QTest::addColumn<QString>("format");
        for (const char *format : {"bmp", "jpg", "tif"})
            QTest::newRow(format) << format;
    }
    void picturesAreListedAndDeleted()
    {
        QFETCH(QString, format);
        ThreePages f;
        PictureDevice device(f.output.filePath("Hoja." + format), 50);
        f.report.print(device, f.environment);
        QCOMPARE(f.written(),
                 QStringList({"Hoja-0001." + format, "Hoja-0002." + format, "Hoja-0003." + format}));
        QCOMPARE(QImage(f.report.GetExportedFiles().value(2)).size(), QSize(413, 236));
        f.report.DeleteExportedFiles();
        QCOMPARE(f.written(), QStringList());
    }

    void aJobThatEndsEarlyLeavesOldFilesAlone()
    {
        ThreePages f;
        const QString path = f.output.filePath("Factura.pdf");
        PdfDevice pdf(path);
        f.report.print(pdf, f.environment);
        QCOMPARE(f.report.GetExportedFiles(), QStringList{path});
        const QByteArray first = readFile(path);

        f.report.OnProgress = [&](int pages) { pages == 2 ? f.report.Cancel() : void(); };
        PictureDevice pictures(f.output.filePath("Hoja.jpg"));
        QVERIFY_THROWS_EXCEPTION(EAbort, f.report.print(pictures, f.environment));
        QVERIFY_THROWS_EXCEPTION(EAbort, f.report.print(pdf, f.environment));
        f.report.OnProgress = {};
        f.detail.OnAfterPrint = "if (Invoices['inID'] == 3) throw 'no'";
        QVERIFY_THROWS_EXCEPTION(Error, f.report.print(pdf, f.environment));

        QVERIFY(f.report.GetExportedFiles().isEmpty());
        QCOMPARE(f.written(), QStringList{"Factura.pdf"});
        QCOMPARE(readFile(path), first);
    }

    void paperKeepsItsSize()
    {
        ThreePages f;
        f.report.PaperWidth = 297'000;
        f.report.PaperHeight = 210'000;
        PdfDevice pdf(f.output.filePath("Apaisado.pdf"));
        f.report.print(pdf, f.environment);
        const QString facts = outputOf("pdfinfo", pdf.files()).simplified();
        QVERIFY2(facts.contains("Pages: 2") && facts.contains("842 x 595"), qPrintable(facts));
    }

    void subReportsThatMultiplyAndPrintNothingAreStopped()
    {
        ThreePages f;
        std::array<CallbackPipeline, 4> unrelated;
        ReportBand *band = &f.detail;
        for (CallbackPipeline &pipeline : unrelated) {
            pipeline.Name = "P" + QString::number(f.report.Pipelines.size());
            pipeline.RecordCount = 10'000;
            f.report.Pipelines << &pipeline;
            BandedReport &inner = put<TEpSubReport>(*band, "Sub", {0, 0, 10, 0}).Report();
            inner.DataPipeline = pipeline.Name;
            band = &inner.addBand(Detail, 0);
        }
        delete band;
        QVERIFY(f.failure().contains("sin fin"));
    }

    void onlyAPrinterNeedsAPrinter()
    {
        struct MissingPrinter : PrintedPages {
            bool isUsable() const override { return false; }
        } printer;
        ThreePages f;
        QVERIFY(errorOf([&] { f.report.print(printer, f.environment); }).contains("impresora"));
        QVERIFY(printer.pages.isEmpty());
    }

    void damagedModelsNameThePlace_data()
    {
        QTest::addColumn<QString>("content");
        QTest::addColumn<QString>("message");
        const auto row = [](const char *name, const QString &content, const QString &message) {
            QTest::newRow(name) << content << message;
        };
        const auto inBand = [](const QString &content) { return "object B: ReportBand " + content + " end"; };
        const QString view =
            "Tables = <item TableName = 'Invoice' end> Fields = <item FieldName = 'inID' end> ";
        const QString invoices = "DataPipeline = 'V' object V: ReportDataView " + view + "end ";
        row("unknown class", inBand("object X: TBomb end"), "TBomb");
        row("component outside a band", "object X: TEpLabel end", "TEpLabel");
        row("no paper", "MarginTop = 290000 " + inBand(""), "márgenes");
        row("band higher than the page", inBand("Height = 300000"), "B: la banda no cabe");
        row("picture higher than the page", inBand("object X: TEpChart Height = 400000 end"),
            "B: la banda no cabe");
        row("letters higher than the page", inBand("object X: TEpMemo Font.Size = 999 Text = 'a' end"),
            "B: la banda no cabe");
        row("header and footer leave no room",
            "object H: ReportBand Kind = Header Height = 200000 end object F: ReportBand Kind = Footer "
            "Height = 200000 end",
            "H: la banda no cabe");
        row("absurd size", inBand("object X: TEpLine Top = 2147483647 Height = 2147483647 end"),
            "X: la posición");
        row("unknown field", invoices + inBand("object X: TEpDBText DataField = 'q' end"), "X: «V» no tiene");
        row("unknown table",
            "object V: ReportDataView " + QString(view).replace("Invoice", "sqlite_master") + "end", "V: ");
        row("view that is its own master", "object V: ReportDataView Master = 'V' " + view + "end",
            "V: el origen de datos depende");
        row("sub-report that holds itself",
            invoices + inBand("object S: TEpSubReport object BandedReport DataPipeline = 'V' end end"),
            "S: el subinforme");
        row("whole report in a sub-report", inBand("object S: TEpSubReport object R: TEpReport end end"),
            "TEpReport");
    }
    void damagedModelsNameThePlace()
    {
        QFETCH(QString, content);
        QFETCH(QString, message);
        ThreePages f;
        const QString path = f.output.filePath("Mala.rtu");
        writeFile(path, ("object R: TEpReport " + content + " end").toUtf8());
        const QString failure = errorOf([&] {
            f.report.LoadFromFile(path);
            f.print();
        });
        QVERIFY2(failure.contains("«Mala»") && failure.contains(message), qPrintable(failure));
        QVERIFY(!f.failure().isEmpty()); // nor does the model that was loaded before print in its place
    }
};

TARVOS_TEST(ReportTest)
#include "ReportTest.moc"
