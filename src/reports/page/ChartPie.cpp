// The pie is drawn on the unit circle, whose lower half is the near one, and then tilted.

#include "reports/page/ChartCanvas.h"

#include <QtMath>

#include <numeric>

namespace {

constexpr QRectF UnitCircle(-1, -1, 2, 2);

/// It runs clockwise. Angles count anticlockwise from three o'clock, as Qt's do.
struct Slice {
    qsizetype point;
    double start;
    double span;
};

QList<Slice> slicesOf(const Chart &chart)
{
    QList<double> shares;
    for (qsizetype i = 0; i < chart.labels.size(); ++i)
        shares << std::max(valueAt(chart.series.first(), i), 0.0);
    const double total = std::reduce(shares.cbegin(), shares.cend());

    QList<Slice> slices;
    double start = 90 - (chart.view.solid ? chart.view.rotation % 360 : 0);
    for (qsizetype i = 0; i < shares.size(); ++i) {
        if (shares[i] == 0)
            continue;
        slices << Slice{i, start, shares[i] / total * 360};
        start -= slices.last().span;
    }
    return slices;
}

QPainterPath faceOf(const Slice &slice)
{
    QPainterPath face;
    if (slice.span >= 360) {
        face.addEllipse(UnitCircle);
    } else {
        face.arcTo(UnitCircle, slice.start, -slice.span);
        face.closeSubpath();
    }
    return face;
}

/// The parts of its edge that are turned to the reader: none, one or two.
QList<QPainterPath> nearArcsOf(const Slice &slice)
{
    QList<QPainterPath> arcs;
    for (const double right : {360, 0, -360}) {
        const double from = std::min(slice.start, right);
        const double to = std::max(slice.start - slice.span, right - 180);
        if (from > to) {
            arcs.emplaceBack().arcMoveTo(UnitCircle, from);
            arcs.last().arcTo(UnitCircle, from, to - from);
        }
    }
    return arcs;
}

} // namespace

void drawPie(ChartCanvas &canvas)
{
    const Chart &chart = canvas.chart;
    const ChartSeries &series = chart.series.first();
    QList<ChartCanvas::LegendEntry> legend;
    for (qsizetype i = 0; i < chart.labels.size(); ++i)
        legend << canvas.entryOfPoint(series, i);
    canvas.drawLegend(legend);

    const bool solid = chart.view.solid;
    const double tilt = qDegreesToRadians(solid ? std::clamp(chart.view.elevation, -90, 90) : 90);
    const double squash = std::sin(tilt);
    const double thickness = std::cos(tilt) * chart.view.depth / 100;
    const double forMarks = chart.showMarks && !series.marks.isEmpty() ? canvas.line * 3 : 0;
    const double radius =
        canvas.zoom() * std::min((canvas.free().width() - forMarks) / (solid ? 2.4 : 2),
                                 (canvas.free().height() - forMarks) / (2 * std::abs(squash) + thickness));
    if (!(radius > 0))
        return;

    // From below, the face in sight is the lower one and the rim rises from it.
    const QPointF rim(0, std::copysign(thickness * radius, squash));
    const QPointF centre = canvas.free().center() - rim / 2;
    const QTransform onCanvas(radius, 0, 0, radius * squash, centre.x(), centre.y());
    const QList<Slice> slices = slicesOf(chart);
    for (const Slice &slice : slices) {
        const QColor colour = legend[slice.point].colour;
        const QPen pen(solid ? colour.darker(150) : Qt::white, canvas.line / 14, Qt::SolidLine, Qt::RoundCap,
                       Qt::RoundJoin);
        for (const QPainterPath &arc : solid ? nearArcsOf(slice) : QList<QPainterPath>()) {
            QPainterPath side = onCanvas.map(arc);
            side.connectPath(side.toReversed().translated(rim));
            side.closeSubpath();
            canvas.drawShape(side, colour.darker(125), pen);
        }
        canvas.drawShape(onCanvas.map(faceOf(slice)), colour, pen);
    }
    for (const Slice &slice : slices) {
        const QPointF outwards = QLineF::fromPolar(1, slice.start - slice.span / 2).p2();
        canvas.drawMark(series, slice.point,
                        onCanvas.map(outwards * (solid ? 0.7 : 1 + canvas.line / radius)));
    }
}
