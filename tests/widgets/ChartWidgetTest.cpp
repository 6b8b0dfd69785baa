#include "widgets/charts/ChartWidget.h"
#include "reports/page/ReportPage.h"
#include "tests/support/Test.h"

#include <QPainter>
#include <QXmlStreamReader>

namespace {

Chart chartOf(ChartSeries::Kind kind, const QList<double> &values)
{
    Chart chart{.series = {{.kind = kind, .values = values}}, .showLegend = false, .view = {.solid = true}};
    for (qsizetype i = 0; i < values.size(); ++i) {
        chart.labels << "Punto " + QString::number(i + 1);
        chart.series[0].marks << QString::number(values[i]);
        chart.series[0].pointColours << Qt::red;
    }
    return chart;
}

int redDotsIn(const QImage &image)
{
    int dots = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x)
            dots += qRed(image.pixel(x, y)) > qGreen(image.pixel(x, y)) + 100;
    }
    return dots;
}

} // namespace

class ChartWidgetTest : public QObject {
    Q_OBJECT
private slots:
    void anyValuesDrawFromAnywhereAndStayInTheirArea()
    {
        constexpr QRect Area(40, 40, 240, 160);
        QImage blank(320, 240, QImage::Format_RGB32);
        blank.fill(Qt::white);
        const QList<double> cases[] = {{0}, {5}, {-5}, {3, -2, 0, 1E9}};
        for (const ChartSeries::Kind kind : {ChartSeries::Bars, ChartSeries::Pie}) {
            for (const QList<double> &values : cases) {
                for (int step = 0; step < 60; ++step) {
                    Chart chart = chartOf(kind, values);
                    chart.view = {true,
                                  step == 0,
                                  1 + step * 33 % 100,
                                  step * 45 % 720 - 360,
                                  step % 5 * 45 - 90,
                                  std::array{100, 5, 500}[step % 3]};
                    QImage image = blank;
                    QPainter painter(&image);
                    drawChart(painter, Area, chart);
                    if (values == QList{5.0} && chart.view.zoom == 100 && kind == ChartSeries::Bars)
                        QVERIFY2(redDotsIn(image) > 0, qPrintable(QString::number(step)));
                    painter.fillRect(Area.adjusted(-14, -14, 14, 14), Qt::white);
                    QVERIFY2(image == blank, qPrintable(QString::number(step)));
                }
            }
        }
    }

    void aBarInFrontHidesNeitherItselfNorTheOneBehind()
    {
        for (const bool redIsInFront : {false, true}) {
            Chart chart = chartOf(ChartSeries::Bars, {10});
            chart.series.insert(redIsInFront ? 0 : 1, {.values = {20}, .colour = Qt::blue});
            chart.barsInFront = true;
            chart.view.solid = false;
            ChartWidget widget;
            widget.setChart(chart);
            QVERIFY(redDotsIn(widget.toImage()) > 1000);
        }
    }

    void pagesAreTurnedAndWhatShowsIsExported()
    {
        Chart chart = chartOf(ChartSeries::Bars, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11});
        chart.title = "García & <Hijos> €";
        chart.pointsPerPage = 5;
        ChartWidget widget;
        widget.setChart(chart);
        for (const Qt::Key key : {Qt::Key_End, Qt::Key_PageDown, Qt::Key_Left})
            QTest::keyClick(&widget, key);

        QStringList texts;
        QXmlStreamReader svg(widget.toSvg());
        while (!svg.atEnd()) {
            if (svg.readNext() == QXmlStreamReader::StartElement &&
                (svg.name() == u"text" || svg.name() == u"title"))
                texts << svg.readElementText();
        }
        QVERIFY(!svg.hasError());
        QCOMPARE(texts.count(chart.title), 2);
        QCOMPARE(texts.filter("Punto").join(','), "Punto 6,Punto 7,Punto 8,Punto 9,Punto 10");

        const ReportPage page{
            {200'000, 100'000}, 1, {{{0, 0, 200'000, 100'000}, DrawChart{widget.chart(), {}}}}};
        QCOMPARE(pageImage(unpackPage(packPage(page)), 50), pageImage(page, 50));
    }
};

TARVOS_TEST(ChartWidgetTest)
#include "ChartWidgetTest.moc"
