#pragma once

// The inside of `drawChart`.

#include "reports/page/Chart.h"

#include <QPainter>
#include <QPainterPath>

/// What plots and pies share: headings and legend, which each take their room from the free area, and the
/// strokes of the figure itself, which a zoom can't push over them.
class ChartCanvas {
public:
    struct LegendEntry {
        QString text;
        QColor colour;
        QString figure = {};
    };

    ChartCanvas(QPainter &painter, const QRectF &area, const Chart &chart, const Regional &settings);

    const Chart &chart;
    const Regional &settings;
    const QFontMetricsF metrics;
    const double line; ///< the height of a line of text, the unit of all spacing

    const QRectF &free() const { return free_; }
    double zoom() const { return std::max(chart.view.zoom, 1) / 100.0; }
    /// The colour of texts, as opaque as `alpha` of 255.
    QColor ink(int alpha) const;

    void drawHeadings();
    void drawLegend(const QList<LegendEntry> &entries);
    LegendEntry entryOfPoint(const ChartSeries &series, qsizetype point) const;

    /// An invalid `fill` leaves it open.
    void drawShape(const QPainterPath &shape, const QColor &fill, const QPen &pen);
    /// Shortened to its box.
    void drawLabel(const QRectF &box, Qt::Alignment alignment, const QString &text);
    void drawMark(const ChartSeries &series, qsizetype point, QPointF centre);

private:
    void drawText(const QRectF &box, Qt::Alignment alignment, const QString &text);
    void drawHeading(const QString &text, bool bold);
    bool sticksOut(const QRectF &box) const;

    QPainter &painter_;
    QRectF free_;
    QColor ink_;
    QList<QRectF> marks_;
};

/// 0 for what is missing, infinite or no number.
double valueAt(const ChartSeries &series, qsizetype point);

void drawPlot(ChartCanvas &canvas);
void drawPie(ChartCanvas &canvas);
