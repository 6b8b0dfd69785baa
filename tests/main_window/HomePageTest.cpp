#include "business/company/QuoteStates.h"
#include "controls/commands/SpeedButtons.h"
#include "documents/home/HomeLists.h"
#include "foundation/options/ProductOptions.h"
#include "main_window/Program.h"
#include "main_window/home/BlockList.h"
#include "main_window/home/ProductHomePage.h"
#include "platform/values/Clock.h"
#include "tests/documents/TradeShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/charts/ChartWidget.h"

#include <QApplication>
#include <QScopeGuard>

namespace {

const QStringList Lists = {"lastSales",    "quotes",        "dueDates",
                           "salesFigures", "lastPurchases", "purchaseFigures"};

/// It is 26 December 2026.
struct Office : TradeShop {
    Office()
    {
        registerProgram();
        setClock(wallTime({2026, 12, 26}));
        customer("ANA", {{"clNom", "Ana"}});
        supplier("ACME");
        article("NAIL");
    }

    static Doc sell(QDate day, Currency amount, int type = DocType::SalesInvoice, FieldValues header = {})
    {
        header.prepend({"veDate", toValue(day)});
        const Doc sold = enter(type, "ANA", {{"NAIL", 1, amount}}, header);
        scriptedPrompts().reset();
        return sold;
    }
    static Doc offer(QDate validUntil, int state = PendingQuote)
    {
        return sell({2026, 12, 1}, "10"_eur, DocType::SalesQuote,
                    {{"veValidite", toValue(validUntil)}, {"veEtat", state}});
    }

    void openPage()
    {
        page = &desk.open<TfrmNHomePage>(Screen::Home);
        CHECK_INVARIANT(QTest::qWaitFor([this] { return !page->isLoading(); }));
    }
    TTreeListDBList &list(const QString &name) const
    {
        return dynamic_cast<TTreeListDBList &>(*page->findChild<QWidget *>(name));
    }
    const Chart &chart() const { return page->findChild<ChartWidget *>()->chart(); }

    /// Its captions, and the last cell of its other rows.
    QString summaryOf(const QString &name) const
    {
        const RowList &rows = list(name).rows();
        QStringList lines;
        for (const RowNode *node : rows.nodes())
            lines << node->GetAsString(rows.columns().first()) +
                         rows.look(*node, *rows.columns().last()).text;
        return lines.join('|');
    }
    /// For each block in turn, "x" when it shows something.
    QString filledBlocks() const
    {
        QString marks;
        for (const QString &name : Lists)
            marks += list(name).lineCount() > 0 ? 'x' : '-';
        return marks + (chart().series.isEmpty() ? '-' : 'x');
    }
    void click(const QString &name, int line) const
    {
        QTest::mouseClick(list(name).viewport(), Qt::LeftButton, {}, list(name).cellRect(line, 0).center());
        desk.settle();
    }
    bool isInFront(Doc document) const
    {
        return desk.front().GetFormId() == document.type && sameKey(desk.front().GetKey(), document.key);
    }

    Desk desk;
    QPointer<TfrmNHomePage> page;
};

struct ProgressWatch : ScriptedPrompts {
    bool showProgress(const Progress &progress) override
    {
        texts << progress.text;
        return isShown = true;
    }
    void hideProgress() override { isShown = false; }

    QStringList texts;
    bool isShown = false;
};

} // namespace

class HomePageTest : public QObject {
    Q_OBJECT

private slots:
    void aNewCompanyShowsEveryEmptyText()
    {
        Office office;
        office.openPage();
        office.desk.picture("home-empty");
        QCOMPARE(office.summaryOf("lastSales"), "Todavía no hay documentos");
        QCOMPARE(office.summaryOf("lastPurchases"), "Todavía no hay documentos");
        QCOMPARE(office.summaryOf("quotes"), "Ningún presupuesto caducado a 26/12/2026|"
                                             "Ningún presupuesto caduca entre el 26/12/2026 y el 31/12/2026");
        QCOMPARE(office.summaryOf("dueDates"), "Ningún vencimiento atrasado a 26/12/2026|Ningún vencimiento "
                                               "pendiente entre el 26/12/2026 y el 31/12/2026");
        QCOMPARE(office.summaryOf("salesFigures"), "Desde el 01/12/2025|0|0|0|0||0,00|0,00|0,00");
        QCOMPARE(office.summaryOf("purchaseFigures"), "Desde el 01/12/2025|0|0|0||0,00|0,00|0,00");
        QVERIFY(office.chart().labels.isEmpty());
        QCOMPARE(office.desk.sideBar.join(' '),
                 "actEcheance actDocumentVte actReportRelanceDevis actReportRelance");
    }

    void figuresAndChartStartOnTheSameDay()
    {
        Office office;
        office.sell({2025, 11, 30}, "999"_eur);
        office.pay(office.sell({2025, 12, 1}, "100"_eur), "21"_eur);
        office.sell({2026, 1, 31}, "250"_eur);
        office.sell({2026, 1, 31}, "50"_eur, DocType::SalesCreditNote);
        office.sell({2026, 2, 1}, "600"_eur);
        office.offer({2027, 3, 1});
        office.offer({2027, 3, 1}, TransformedQuote);
        office.pay(office.purchase("ACME", {{"NAIL", 1, "10"_eur}}), "2"_eur);
        office.openPage();
        QCOMPARE(office.summaryOf("salesFigures"), "Desde el 01/12/2025|2|1|3|1||1.089,00|21,00|1.068,00");
        QCOMPARE(office.summaryOf("purchaseFigures"), "Desde el 01/12/2025|0|1|0||12,10|2,00|10,10");
        QCOMPARE(office.chart().labels.join('|'), "dic 2025|ene 2026|feb 2026");
        QCOMPARE(office.chart().series[0].marks.join('|'), "100,00|200,00|600,00");
        QCOMPARE(office.chart().series[2].values, QList<double>({50, 300, 550}));

        GetAppOptionsVy().SetPeriodeGraphCA(11);
        office.page->Refresh();
        QCOMPARE(office.chart().labels.join('|'), "feb 2026");
        QCOMPARE(office.chart().series.size(), 2);
    }

    void quotesAreListedByTheirValidity()
    {
        Office office;
        for (const QDate day : {QDate(2026, 12, 31), {2026, 12, 25}, {2027, 1, 1}, {2026, 12, 26}})
            office.offer(day);
        office.offer({2026, 12, 27}, TransformedQuote);
        office.openPage();
        QCOMPARE(office.summaryOf("quotes"), "Caducados|25/12/2026|A punto de caducar|26/12/2026|31/12/2026");

        office.setParameter("hpEtatEnCours", int(TransformedQuote));
        office.setParameter("hpNbJourDev", 1);
        office.setParameter("hpNbJourEch", 2);
        office.page->Refresh();
        QCOMPARE(office.summaryOf("quotes"),
                 "Ningún presupuesto caducado a 26/12/2026|A punto de caducar|27/12/2026");
        QVERIFY(office.summaryOf("dueDates").endsWith("28/12/2026"));
        QVERIFY(office.summaryOf("salesFigures").contains("|5|4|"));
    }

    void itSaysWhenItsFiguresWereRead()
    {
        Office office;
        setClock(wallTime({2026, 12, 26}, QTime(9, 5)));
        office.openPage();
        const auto *title = office.page->findChild<TEOfficeHeaderBar *>();
        QCOMPARE(title->text(), asHere("Cuadro de mando (cifras del 26/12/2026 09:05)"));
        setClock(wallTime({2026, 12, 26}, QTime(17, 30)));
        office.desk.settle();
        QVERIFY(title->text().contains("09:05"));
        office.page->Refresh();
        QVERIFY(title->text().contains("17:30"));
    }

    void theTenDocumentsSavedLastAreListed()
    {
        Office office;
        for (int minute = 1; minute <= 11; ++minute) {
            setClock(wallTime({2026, 12, 26}, QTime(9, minute)));
            office.sell(QDate(2026, 12, 20 - minute), "100"_eur * minute, DocType::SalesQuote);
        }
        office.openPage();
        QCOMPARE(office.list("lastSales").lineCount(), 10);
        QVERIFY(office.summaryOf("lastSales").startsWith("1.331,00|1.210,00|"));

        // A row that doesn't fit isn't shown in part.
        office.page->window()->setFixedSize(1166, 640);
        office.desk.settle();
        office.desk.picture("home-full");
        TTreeListDBList &list = office.list("salesFigures");
        const QImage seen = list.viewport()->grab().toImage();
        constexpr int CutLine = 6;
        const QRect cut = list.cellRect(CutLine, 0);
        QVERIFY(cut.top() < seen.height() - 5 && cut.bottom() > seen.height());
        const QImage strip = seen.copy(0, cut.top(), seen.width(), seen.height() - cut.top());
        QImage blank = strip;
        blank.fill(Qt::white);
        QCOMPARE(strip, blank);
    }

    void aDueDateOpensItsDocumentAndGoesOncePaid()
    {
        Office office;
        const Doc invoice = office.sell({2026, 12, 20}, "100"_eur);
        const Doc purchase = office.purchase("ACME", {{"NAIL", 1, "10"_eur}});
        QCOMPARE(purchase.key, invoice.key);
        office.pay(invoice, "50"_eur);
        office.openPage();
        QCOMPARE(office.summaryOf("dueDates").section('|', 0, 1), "Vencidos|71,00");

        office.click("dueDates", 0);
        QCOMPARE(&office.desk.front(), office.page);
        for (const auto &[list, line, document] : {std::tuple("dueDates", 1, invoice),
                                                   {"lastSales", 0, invoice},
                                                   {"lastPurchases", 0, purchase}}) {
            office.click(list, line);
            QVERIFY2(office.isInFront(document), list);
            office.desk.front().close();
            office.desk.settle();
        }

        office.pay(invoice, "71"_eur);
        office.desk.settle();
        QVERIFY(office.summaryOf("dueDates").contains("71,00"));
        office.page->Refresh();
        QVERIFY(office.summaryOf("dueDates").startsWith("Ningún vencimiento atrasado"));
    }

    void aSecondClickLeavesWhatTheFirstOpenedAlone()
    {
        struct Presses : QWidget {
            void mousePressEvent(QMouseEvent *) override { ++count; }
            int count = 0;
        } opened;
        Office office;
        const Doc invoice = office.sell({2026, 12, 20}, "100"_eur);
        office.openPage();
        TTreeListDBList &list = office.list("lastSales");
        const QPoint place = list.cellRect(0, 0).center();
        const QPoint below = opened.mapFromGlobal(list.viewport()->mapToGlobal(place));

        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place);
        QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
        QTest::mouseClick(&opened, Qt::LeftButton, {}, below);
        QCOMPARE(opened.count, 0);
        QTest::mouseClick(&opened, Qt::LeftButton, {}, below);
        QCOMPARE(opened.count, 1);
        QVERIFY(office.isInFront(invoice));
    }

    void theKeyboardPassesOverCaptionsAndOpensRows()
    {
        Office office;
        office.offer({2026, 12, 25});
        const Doc soon = office.offer({2026, 12, 26});
        office.openPage();
        QCOMPARE(office.desk.focused(), "lastSales");
        office.desk.press(Qt::Key_Tab);
        QList<int> underlined{office.list("quotes").underlinedLine()};
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Up, Qt::Key_Up, Qt::Key_End}) {
            office.desk.press(key);
            underlined << office.list("quotes").underlinedLine();
        }
        QCOMPARE(underlined, QList<int>({1, 3, 1, 1, 3}));
        office.desk.press(Qt::Key_Return);
        QVERIFY(office.isInFront(soon));
    }

    void aDeletedDocumentOpensNothing()
    {
        Office office;
        const Doc quote = office.offer({2026, 12, 25});
        office.openPage();
        QVERIFY(office.reopen(quote)->Delete());
        office.click("quotes", 1);
        QVERIFY(wasShown(23700));
        QCOMPARE(office.desk.captions(), QStringList{"Cuadro de mando"});
    }

    void aFailedReadIsToldOnceAndLeavesBlanks()
    {
        Office office;
        office.sell({2026, 12, 20}, "100"_eur);
        office.openPage();
        QStringList outcomes;
        for (int n = 1;; ++n) {
            StatementProbe probe(GetAppDatabase().GetConnection());
            probe.failAt(n, n % 2 ? DatabaseError::Busy : DatabaseError::Other);
            office.page->close();
            office.openPage();
            if (!probe.hasFailed())
                break;
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
            office.page->Refresh();
            QCOMPARE(office.filledBlocks(), "xxxxxxx");

            probe.failAt(n);
            QVERIFY(!errorOf([&] { office.page->Refresh(); }).isEmpty());
            outcomes << office.filledBlocks();
        }
        outcomes.removeDuplicates();
        QCOMPARE(outcomes.join(' '), "------- x------ xx----- xxx---- xxxx--- xxxxx-- xxxxxx-");
    }

    void aSlowLoadingShowsProgressUntilItEnds()
    {
        Office office;
        ProgressWatch watch;
        const auto restore = qScopeGuard([former = installPrompts(&watch)] { installPrompts(former); });
        office.openPage();
        watch.texts.clear();

        // The second block takes long, and the third fails.
        GetAppDatabase().GetConnection().onStatement = [](const QString &sql) {
            if (sql.contains("veValidite"))
                QTest::qSleep(260);
            if (sql.contains("Echeance"))
                throw DatabaseError(DatabaseError::Busy, "busy");
        };
        QVERIFY(!errorOf([&] { office.page->Refresh(); }).isEmpty());
        GetAppDatabase().GetConnection().onStatement = nullptr;
        QCOMPARE(watch.texts.value(watch.texts.size() - 1), "Cargando el cuadro de mando: bloque 3 de 7…");
        QVERIFY(!watch.isShown);
    }

    void itFillsAfterItsPictureAndMayCloseMeanwhile()
    {
        Office office;
        StatementProbe probe(GetAppDatabase().GetConnection());
        office.page = OpenNavigator<TfrmNHomePage>(Screen::Home);
        QCOMPARE(probe.countContaining("PceVenEnt"), 0);
        while (probe.countContaining("PceVenEnt") == 0)
            QCoreApplication::processEvents();
        QVERIFY(office.page->isLoading());

        office.page->close();
        const int before = probe.count();
        office.desk.settle();
        office.desk.settle();
        QCOMPARE(probe.count(), before);
        QVERIFY(!office.page);
    }

    void itTakesNoFocusBack()
    {
        Office office;
        office.page = OpenNavigator<TfrmNHomePage>(Screen::Home);
        const TfrmNavigator &list = office.desk.open(Screen::SalesDocuments);
        office.page->Refresh();
        office.desk.settle();
        QCOMPARE(&office.desk.front(), &list);
        QVERIFY(list.isAncestorOf(QApplication::focusWidget()));
    }

    void refreshesLeaveNothingBehind()
    {
        Office office;
        office.sell({2026, 12, 20}, "100"_eur);
        office.openPage();
        const qsizetype objects = office.page->findChildren<QObject *>().size();
        for (int n = 0; n < 100; ++n)
            office.page->Refresh();
        QCOMPARE(office.page->findChildren<QObject *>().size(), objects);
        QCOMPARE(office.list("lastSales").lineCount(), 1);
    }

    void aMergedColumnStandsInForAnother()
    {
        Office office;
        office.offer({2027, 1, 15});
        office.sell({2026, 12, 20}, "100"_eur);
        TDBList list{.ListTemplate = std::make_unique<TListTemplate>("PceVenEnt")};
        TListColumns &columns = list.ListTemplate->Columns();
        list.MergedCols << TMergedCol{
            columns.Add("veDate"), columns.Add("veValidite"), columns.Add("veType"), {"10"}};
        list.ListTemplate->Order().Columns().AddColumn("\\PceVenEnt.veID");
        const QList<QVariantList> rows = list.read();
        QCOMPARE(valueAs<QDate>(rows[0][0]), QDate(2027, 1, 15));
        QCOMPARE(valueAs<QDate>(rows[1][0]), QDate(2026, 12, 20));
        QVERIFY(!list.shows(*list.MergedCols[0].SourceColumn));
    }
};

TARVOS_TEST(HomePageTest)
#include "HomePageTest.moc"
