#include "controls/edits/CheckAndRadio.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/options/Options.h"
#include "foundation/tools/SqlText.h"
#include "main_window/Program.h"
#include "main_window/statistics/ChartDialogs.h"
#include "main_window/statistics/ChartPalette.h"
#include "main_window/statistics/HistoryScreen.h"
#include "main_window/statistics/StatisticsScreen.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/output/PrinterDevice.h"
#include "screens/MainCommands.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/printing/PrintShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/charts/ChartWidget.h"

#include <QClipboard>
#include <QMimeData>
#include <QPrinter>
#include <QProcess>
#include <QScopedValueRollback>

namespace {

enum Tab { Selection, Data, Graphic };

struct Office : TradeShop {
    Office()
    {
        registerProgram();
        setClock(wallTime({2026, 12, 26}));
        GetAppOptions().SetRealMDI(false);
        insert("FamCli", {{"fcID", "VIP"}, {"fcLib", "Buenos"}});
        insert("FamArt", {{"faID", "FE"}, {"faLib", "Hierros"}});
        customer("ANA", {{"clNom", "Ana"}, {"clfcID", "VIP"}});
        customer("LUIS", {{"clNom", "Luis"}});
        article("NAIL", {{"arfaID", "FE"}});
        sell({2026, 1, 10}, "ANA", "100"_eur);
        sell({2026, 1, 31}, "ANA", "50"_eur);
        sell({2026, 2, 5}, "ANA", "30"_eur, DocType::SalesCreditNote);
        sell({2026, 2, 6}, "ANA", "999"_eur, DocType::SalesQuote);
        sell({2026, 2, 20}, "LUIS", "200"_eur);
    }

    static void sell(QDate day, const QString &customer, Currency amount, int type = DocType::SalesInvoice)
    {
        enter(type, customer, {{"NAIL", 1, amount}}, {{"veDate", toValue(day)}});
        scriptedPrompts().reset();
    }
    void announce(int type, int times = 1) const
    {
        while (times-- > 0)
            SendMessageToAllForms(WM_DATACHANGED{WindowId::None, type});
        desk.settle();
    }

    TEPageControl &pages() const { return desk.control<TEPageControl>("pacForm"); }
    void turnTo(Tab tab) const
    {
        pages().setCurrentIndex(tab);
        desk.settle();
    }
    /// Moves so many rows in the tree; Enter is left to the caller.
    void move(int rows)
    {
        turnTo(Selection);
        desk.focus("ttlStats");
        for (int row = 0; row < std::abs(rows); ++row)
            desk.press(rows > 0 ? Qt::Key_Down : Qt::Key_Up);
    }
    ChartWidget &chart() const { return desk.control<ChartWidget>("chart"); }
    QString bars() const { return chart().chart().series.value(0).marks.join('|'); }

    TEdxDBGrid &grid() const { return desk.control<TEdxDBGrid>("dbgHisto"); }
    QString history() const
    {
        const GridColumn *amount = grid().ColumnByFieldName("MontantHT");
        return QString::number(grid().DataSet()->rowCount()) + " rows: " + grid().footerText(*amount);
    }

    Desk desk;
};

} // namespace

class StatisticsScreensTest : public QObject {
    Q_OBJECT
public:
    static int child(const QStringList &arguments)
    {
        registerProgram();
        TestCompany::open(GetAppDatabase(), arguments.first(), "BEA");
        GetAppDatabase().GetConnection().setBusyWait({});
        const bool saved = GetAppDatabase().ExecSQL("UPDATE Client SET clNom='Anita' WHERE clID='ANA'");
        FreeAppDatabase();
        return saved ? 0 : 1;
    }

private slots:
    void aStatisticFollowsItsCriteriaAndTheData()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(Screen::Statistics);
        desk.picture("statistics");
        desk.press(Qt::Key_Return);
        QCOMPARE(office.pages().currentIndex(), Graphic);
        QCOMPARE(office.bars(), "150,00|170,00");
        desk.press(Qt::Key_PageUp, Qt::ControlModifier);
        QCOMPARE(office.pages().currentIndex(), Data);
        desk.press(Qt::Key_PageDown, Qt::ControlModifier);
        QCOMPARE(office.pages().currentIndex(), Graphic);

        office.sell({2026, 3, 1}, "LUIS", "7"_eur);
        const StatementProbe probe(office.db().GetConnection());
        office.announce(RecordType::Article);
        QCOMPARE(office.bars(), "150,00|170,00");
        office.announce(DocType::SalesInvoice, 100);
        QCOMPARE(office.bars(), "150,00|170,00|7,00");
        QCOMPARE(probe.countContaining("GROUP BY"), 1);
        office.sell({2026, 3, 2}, "LUIS", "5"_eur);
        office.announce(DocType::SalesCorrective);
        QCOMPARE(office.bars(), "150,00|170,00|12,00");

        office.turnTo(Selection);
        desk.fill({{"dteDateStart", "28/02/2026"}});
        desk.focus("dteDateEnd");
        desk.press(Qt::Key_A, Qt::ControlModifier);
        desk.type("01/02/2026");
        office.turnTo(Graphic);
        QCOMPARE(office.bars(), "170,00");
        QCOMPARE(desk.text("dteDateStart"), "01/02/2026");

        office.turnTo(Selection);
        desk.fill({{"edtCodeDu", "O'Neil"}});
        QCOMPARE(desk.text("edtCodeAu"), "O'Neil");
        desk.fill({{"edtCodeDu", "M"}});
        QCOMPARE(desk.text("edtCodeAu"), "O'Neil");
        desk.focus("ttlStats");
        desk.press(Qt::Key_Return);
        QCOMPARE(office.pages().currentIndex(), Selection);
        office.turnTo(Data);
        QVERIFY(office.bars().isEmpty() && !desk.offers("actExportTXT"));
        QCOMPARE(scriptedPrompts().takeShown(), {});
    }

    void eachCategoryRemembersItsRanges()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(Screen::Statistics);
        desk.fill({{"edtCodeDu", "ANA"}});
        office.move(4);
        QVERIFY(desk.text("edtCodeDu").isEmpty() && desk.offers("actNavTiersFrn") &&
                !desk.offers("actNavTiersClient"));
        office.move(1);
        desk.focus("edtCodeDu");
        desk.press(Qt::Key_F4);
        desk.press(Qt::Key_Return);
        QCOMPARE(desk.text("edtCodeAu"), "NAIL");
        office.move(6);
        QVERIFY(!desk.control("grpSelect").isVisible() && !office.pages().isTabVisible(Data));
        desk.press(Qt::Key_Return);
        QVERIFY(office.chart().chart().isPie());
        office.move(-11);
        QCOMPARE(desk.text("edtCodeDu") + desk.text("edtCodeAu"), "ANAANA");
    }

    void theChartIsTurnedEditedAndTakenBack()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(Screen::Statistics);
        desk.press(Qt::Key_Return);
        const QImage first = office.chart().toImage();
        for (const int depth : {10, 5, 1, 1}) {
            desk.click("actChartDepthDown");
            QCOMPARE(office.chart().chart().view.depth, depth);
        }
        for (const QString command :
             {"LeanUp", "RotateRight", "DepthUp", "ZoomIn", "LeanDown", "RotateLeft", "ZoomOut"}) {
            const QImage before = office.chart().toImage();
            desk.click("actChart" + command);
            QVERIFY2(office.chart().toImage() != before, qPrintable(command));
        }
        desk.inDialog([&] {
            desk.fill({{"title", "Ventas"}, {"pointsPerPage", "1"}});
            desk.click("spreadColour");
            desk.picture("chart-editor");
            desk.front<QDialog>().accept();
        });
        desk.click("actChartProperty");
        desk.click("actChartLast");
        QCOMPARE(desk.text("lblChartPage"), "Página 2 de 2");
        const Chart &edited = office.chart().chart();
        QVERIFY(edited.title == "Ventas" &&
                edited.series[0].pointColours[0] == edited.series[0].pointColours[1]);
        desk.click("actChartCancel");
        QCOMPARE(office.chart().toImage(), first);
    }

    void figuresAndPicturesLeaveTheProgram()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(Screen::Statistics);
        office.move(2);
        office.turnTo(Data);
        desk.picture("statistics-data");
        scriptedPrompts().typed = {"ranking.txt", "chart.bmp", "chart.svg", "nowhere/chart.svg",
                                   "nowhere/ranking.xls"};
        desk.focus("grdData");
        desk.press(Qt::Key_T, Qt::ControlModifier);
        QCOMPARE(readFile("ranking.txt"), "Concepto\tFacturación\r\nLuis\t200\r\nAna\t120\r\n\r\n");

        office.turnTo(Graphic);
        desk.click("actChartSaveBMP");
        QCOMPARE(QImage("chart.bmp"), office.chart().toImage());
        desk.click("actChartSaveWMF");
        desk.click("actChartCopyWMF");
        QCOMPARE(QApplication::clipboard()->mimeData()->data("image/svg+xml"), readFile("chart.svg"));
        QVERIFY(!QApplication::clipboard()->image().isNull());

        const QScopedValueRollback toFile(printerChooser(), {[](QPrinter &printer, QWidget *) {
                                              printer.setOutputFileName("chart.pdf");
                                              return true;
                                          }});
        desk.inDialog([&] {
            desk.picture("chart-preview");
            desk.click("print");
        });
        desk.click("actChartPrint");
        QVERIFY(readFile("chart.pdf").startsWith("%PDF"));
        QFile::remove("chart.pdf");
        desk.inDialog([&] { desk.click("print"); });
        QVERIFY(desk.front().Print(true) && QFile::exists("chart.pdf"));
        QCOMPARE(scriptedPrompts().takeShown(), {});

        desk.click("actChartSaveWMF");
        office.turnTo(Data);
        desk.click("actExportXLS");
        const QStringList told = scriptedPrompts().takeShown();
        QVERIFY(told.size() == 2 && told[0].contains("nowhere/chart.svg") &&
                told[1].contains("nowhere/ranking.xls"));
    }

    void allPointsOfAChartReachThePaper()
    {
        Office office;
        Chart chart{.series = {{.title = "Ventas"}}, .pointsPerPage = 5, .page = 1};
        for (char name = 'A'; name <= 'M'; ++name) {
            chart.labels << QString(name) + "-punto";
            chart.series[0].values << name;
        }
        const QScopedValueRollback toFile(printerChooser(), {[](QPrinter &printer, QWidget *) {
                                              printer.setOutputFileName("points.pdf");
                                              return true;
                                          }});
        office.desk.inDialog([&] {
            office.desk.picture("chart-points");
            office.desk.click("print");
        });
        previewChart(chart);
        QProcess reader;
        reader.start("pdftotext", {"points.pdf", "-"});
        QVERIFY(reader.waitForFinished(-1));
        const QString printed = reader.readAllStandardOutput();
        for (const QString &label : std::as_const(chart.labels))
            QVERIFY2(printed.contains(label), qPrintable(label + " is not in: " + printed));
    }

    void aFailingQueryLeavesNoFormerFigures()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(Screen::Statistics);
        desk.press(Qt::Key_Return);
        StatementProbe probe(office.db().GetConnection());
        probe.failOn("GROUP BY");
        office.announce(RecordType::Customer);
        QVERIFY(scriptedPrompts().takeShown().size() == 1 && office.bars().isEmpty());
        office.turnTo(Data);
        QCOMPARE(office.bars(), "150,00|170,00");
        desk.press(Qt::Key_Escape);

        ShowCustomerHistory();
        desk.settle();
        for (int statement = 1;; ++statement) {
            probe.failOn("PceVenEnt", statement);
            desk.press(Qt::Key_F5);
            if (!probe.hasFailed())
                break;
            QVERIFY(!scriptedPrompts().takeShown().isEmpty());
            QVERIFY(office.grid().DataSet()->isEmpty() && !desk.offers("actDoc"));
        }
        probe.failAt(0);
        QCOMPARE(office.history(), "5 rows: 1.319,00");
    }

    void theHistoryFollowsItsFiltersAndKeepsItsRow()
    {
        Office office;
        Desk &desk = office.desk;
        ShowCustomerHistory({"ANA", "VIP", "NAIL", "FE"});
        desk.settle();
        QCOMPARE(desk.focused(), "F_PickDateFilters");
        QCOMPARE(desk.text("bteTiersIDName") + desk.text("bteFamArtIDName"), "AnaHierros");
        QCOMPARE(office.history(), "4 rows: 1.119,00");
        QVERIFY(desk.offers("actTiers") && !desk.offers("actArticle"));
        desk.focus("chkDevis");
        desk.press(Qt::Key_Space);
        desk.control<TECheckBox>("chkDetail").setChecked(true);
        desk.click("actRefreshHisto");
        QCOMPARE(office.history(), "3 rows: 120,00");
        desk.picture("history");

        desk.focus("dbgHisto");
        desk.press(Qt::Key_Down);
        office.sell({2026, 3, 1}, "ANA", "7"_eur);
        {
            const StatementProbe probe(office.db().GetConnection());
            office.announce(RecordType::Unit, 100);
            QCOMPARE(probe.countContaining(SQLSum("vlMontHTNet")), 1);
        }
        QCOMPARE(office.history(), "4 rows: 127,00");
        QCOMPARE(valueAs<Currency>(office.grid().DataSet()->value("MontantHT")), "50"_eur);

        const std::pair<const char *, int> ways[] = {{"actDoc", DocType::SalesInvoice},
                                                     {"actTiers", RecordType::Customer},
                                                     {"actArticle", RecordType::Article},
                                                     {"actFamTiers", RecordType::CustomerFamily},
                                                     {"actFamArt", RecordType::ArticleFamily}};
        for (const auto &[action, formId] : ways) {
            desk.click(action);
            QCOMPARE(desk.front().GetFormId(), formId);
            desk.front().close();
            desk.settle();
        }

        mainCommands().customerHistory();
        QCOMPARE(office.history(), "5 rows: 327,00");
        QCOMPARE(scriptedPrompts().takeShown(), {});
    }

    void theHistoryPrintsWhatItShows_data()
    {
        QTest::addColumn<bool>("sales");
        QTest::newRow("customers") << true;
        QTest::newRow("suppliers") << false;
    }

    void theHistoryPrintsWhatItShows()
    {
        QFETCH(bool, sales);
        Office office;
        Desk &desk = office.desk;
        office.insert("FamFour", {{"ffID", "VIP"}, {"ffLib", "Buenos"}});
        for (const QString party : {"UNO", "DOS", "TRES"}) {
            const QVariant family = party == "TRES" ? QVariant("") : QVariant("VIP");
            sales ? office.customer(party, {{"clfcID", family}})
                  : office.supplier(party, {{"foffID", family}});
        }
        office.article("BOLT", {{"arfaID", "FE"}});
        office.article("BOOK");
        const int invoice = sales ? DocType::SalesInvoice : DocType::PurchaseInvoice;
        const struct {
            int type;
            const char *party, *article;
            QDate day;
            Currency price;
        } documents[] = {
            {invoice, "UNO", "NAIL", {2024, 1, 1}, "708"_eur},
            {invoice, "UNO", "NAIL", {2026, 3, 1}, "701"_eur},
            {invoice, "DOS", "NAIL", {2026, 3, 2}, "702"_eur},
            {invoice, "TRES", "NAIL", {2026, 3, 3}, "703"_eur},
            {invoice, "UNO", "BOLT", {2026, 3, 4}, "704"_eur},
            {invoice, "UNO", "BOOK", {2026, 3, 31}, "705"_eur},
            {invoice, "UNO", "NAIL", {2026, 4, 1}, "706"_eur},
            {sales ? DocType::SalesOrder : DocType::PurchaseOrder, "UNO", "NAIL", {2026, 5, 1}, "707"_eur}};
        scriptedPrompts().answers = {Answer::Yes}; // the first is older than the last that is stored
        for (const auto &[type, party, article, day, price] : documents)
            office.enter(type, party, {{article, 1, price}}, {{"veDate", toValue(day)}});
        scriptedPrompts().reset();

        const int history = sales ? Screen::CustomerHistory : Screen::SupplierHistory;
        // The last digits of the prices on the paper. The print screen stays open, and serves again.
        const auto printed = [&] {
            desk.click("actPrint");
            auto &screen = desk.front<TfrmNPrint>();
            desk.picture("history-print-" + QString(QTest::currentDataTag()));
            const QString text = PrintShop::printed(screen);
            QString digits = screen.GetFormId() == printFormId(sales ? 2009 : 2028) ? "" : "?";
            for (const QChar digit : QString("123456789"))
                digits += text.contains(QString(" 70%1,00").arg(digit)) ? digit : QString();
            return digits;
        };
        const std::pair<HistoryFilter, const char *> cases[] = {{{.thirdParty = "UNO"}, "14567"},
                                                                {{.thirdPartyFamily = "VIP"}, "124567"},
                                                                {{.article = "NAIL"}, "12367"},
                                                                {{.articleFamily = "FE"}, "123467"},
                                                                {{}, "1234567"}};
        for (const auto &[filter, expected] : cases) {
            ShowThirdPartyHistory(history, filter);
            desk.settle();
            QCOMPARE(printed(), expected);
        }
        desk.open(history);
        desk.control<TECheckBox>("chkCommandes").setChecked(false);
        QCOMPARE(printed(), "123456");
        desk.open(history);
        desk.fill({{"dteDateStart", "02/03/2026"}, {"dteDateEnd", "31/03/2026"}});
        QCOMPARE(printed(), "2345");
        desk.open(history);
        desk.fill({{"dteDateStart", ""}, {"dteDateEnd", ""}});
        QCOMPARE(printed(), "1234568");
        if (sales) {
            office.sell({2026, 6, 1}, office.prospect("PEPE"), "709"_eur, DocType::SalesQuote);
            ShowCustomerHistory({"PEPE"});
            desk.settle();
            QCOMPARE(printed(), "9");
        }
        QCOMPARE(scriptedPrompts().takeShown(), {});
    }

    void otherScreensLeadHereWithTheirRights()
    {
        Office office;
        Desk &desk = office.desk;
        const auto from = [&](int recordType, const char *action) {
            desk.open(Screen::listOf(recordType));
            desk.click(action);
            return desk.front().GetFormId();
        };
        QCOMPARE(from(RecordType::Customer, "actStats"), Screen::Statistics);
        office.turnTo(Graphic);
        QCOMPARE(office.bars(), "150,00|-30,00");
        QCOMPARE(from(RecordType::ArticleFamily, "actNavStats"), Screen::Statistics);
        QCOMPARE(office.pages().currentIndex(), Selection);
        QCOMPARE(desk.text("edtFamAu") + desk.text("edtCodeAu"), "FE");
        office.turnTo(Graphic);
        QCOMPARE(office.bars(), "320,00");
        QCOMPARE(from(RecordType::Customer, "actHistorique"), Screen::CustomerHistory);
        QCOMPARE(office.history(), "4 rows: 1.119,00");

        QCOMPARE(from(RecordType::CustomerFamily, "actNavHistorique"), Screen::CustomerHistory);
        QCOMPARE(desk.text("bteFamTiersID") + desk.text("bteTiersID"), "VIP");
        QCOMPARE(from(DocType::SalesQuote, "actHistoClient"), Screen::CustomerHistory);
        QCOMPARE(from(RecordType::Article, "actNavStats"), Screen::Statistics);
        QCOMPARE(desk.text("edtFamAu") + desk.text("edtCodeAu"), "NAIL");

        const Doc purchase = office.purchase(office.supplier("ACME"), {{"NAIL", 1, "12"_eur}});
        scriptedPrompts().reset();
        QCOMPARE(from(RecordType::Supplier, "actStats"), Screen::Statistics);
        office.turnTo(Graphic);
        QCOMPARE(office.bars(), "12,00");
        desk.open(purchase.type, {.key = purchase.key});
        desk.click("actHistoTiers");
        QCOMPARE(desk.text("bteTiersID") + ' ' + office.history(), "ACME 1 rows: 12,00");

        office.addUser("BEA");
        const auto colleague = startChild({office.fileName()});
        QVERIFY(colleague->waitForFinished(-1) && colleague->exitCode() == 0);

        closeNavigators();
        TAppUser &user = office.db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(Right::Customers)->Value = RightBit::View;
        for (const int right : {Right::Statistics, Right::ThirdPartyHistory})
            user.Rights().FindByID(right)->Value = 0;
        QCOMPARE(from(RecordType::Customer, "actStats"), Screen::listOf(RecordType::Customer));
        QCOMPARE(from(RecordType::Customer, "actHistorique"), Screen::listOf(RecordType::Customer));
        mainCommands().supplierHistory();
        QCOMPARE(desk.captions().size(), 1);
        QCOMPARE(scriptedPrompts().takeShown().size(), 3);
    }

    void thePaletteGoesBackByThreeAndStartsOver()
    {
        TVelColorsList palette;
        QList<QColor> colours;
        while (colours.size() < 37)
            colours << palette.NextColor();
        QCOMPARE(colours.mid(0, 2), (QList<QColor>{{244, 237, 234}, {193, 224, 247}}));
        QCOMPARE(colours.mid(35), (QList<QColor>{{216, 219, 176}, {244, 237, 234}}));
    }
};

TARVOS_TEST(StatisticsScreensTest)
#include "StatisticsScreensTest.moc"
