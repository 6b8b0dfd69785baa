// Bars and lines stand in a unit cube: x runs along the points, y up the values, z away from the reader. A
// flat chart is that cube without depth.

#include "platform/values/Format.h"
#include "reports/page/ChartCanvas.h"

#include <QtMath>

#include <array>

namespace {

enum Direction { X, Y, Z };
using Place = std::array<double, 3>;

/// A range of round numbers that holds 0 and all values.
struct ValueAxis {
    double low = 0;
    double step = 1;
    int steps = 1;

    double at(int tick) const { return low + tick * step; }
    double yOf(double value) const { return (value - low) / (step * steps); }
};

ValueAxis axisOf(const Chart &chart)
{
    double low = 0;
    double high = 0;
    bool whole = true;
    for (const ChartSeries &series : chart.series) {
        for (qsizetype i = 0; i < chart.labels.size(); ++i) {
            low = std::min(low, valueAt(series, i));
            high = std::max(high, valueAt(series, i));
            whole = whole && std::trunc(valueAt(series, i)) == valueAt(series, i);
        }
    }
    if (high - low < 1E-4)
        return {};
    const double rough = std::max((high - low) / 5, whole ? 1.0 : 0.0);
    const double decade = std::pow(10, std::floor(std::log10(rough)));
    const double step = decade * (rough > 5 * decade ? 10 : rough > 2 * decade ? 5 : rough > decade ? 2 : 1);
    const double first = std::floor(low / step);
    return {first * step, step, int(std::ceil(high / step) - first)};
}

/// Into how many the width is divided. A lone solid bar would otherwise be a wall.
qsizetype slotsOf(const Chart &chart)
{
    if (chart.pageCount() > 1)
        return chart.pointsPerPage;
    return std::max<qsizetype>(chart.labels.size(), chart.view.solid ? 3 : 1);
}

/// The parallel projection of the cube that fills a rectangle.
class Projection {
public:
    Projection() = default;
    Projection(const ChartView &view, const QRectF &room, double zoom)
    {
        const double width = room.width();
        const double height = room.height();
        const double depth = view.solid ? std::min(width, height) * std::clamp(view.depth, 1, 100) / 100 : 0;
        if (!view.solid || view.orthogonal) {
            const double slant = depth * 0.4;
            edges_ = {QPointF(width - slant, 0), QPointF(0, slant - height), QPointF(slant, -slant)};
        } else {
            const double turn = qDegreesToRadians(view.rotation);
            const double tilt = qDegreesToRadians(std::clamp(view.elevation, -90, 90));
            edges_ = {QPointF(std::cos(turn), std::sin(turn) * std::sin(tilt)) * width,
                      QPointF(0, -std::cos(tilt)) * height,
                      QPointF(std::sin(turn), -std::cos(turn) * std::sin(tilt)) * depth};
        }
        QSizeF extent(0, 0);
        for (const QPointF edge : edges_)
            extent += QSizeF(std::abs(edge.x()), std::abs(edge.y()));
        for (QPointF &edge : edges_)
            edge *= zoom * std::min(width / extent.width(), height / extent.height());
        origin_ = room.center() - (edges_[X] + edges_[Y] + edges_[Z]) / 2;
    }

    QPointF edge(Direction direction) const { return edges_[direction]; }
    QPointF map(const Place &place) const
    {
        return origin_ + edges_[X] * place[X] + edges_[Y] * place[Y] + edges_[Z] * place[Z];
    }
    QPainterPath path(const QList<Place> &places) const
    {
        QPainterPath path(map(places.first()));
        for (const Place &place : places.sliced(1))
            path.lineTo(map(place));
        return path;
    }
    /// Whether the end of the cube at 1 is the one turned to the reader.
    bool seesHighEnd(Direction direction) const
    {
        const QPointF a = edges_[(direction + 1) % 3];
        const QPointF b = edges_[(direction + 2) % 3];
        return a.x() * b.y() - a.y() * b.x() > 0;
    }
    /// The side of a box that lies across `direction`, at its high or its low end.
    QPainterPath side(const Place &low, const Place &high, Direction direction, bool atHighEnd) const
    {
        QList<Place> corners(4, low);
        for (int corner = 0; corner < 4; ++corner) {
            const auto raise = [&](int along, bool raised) {
                corners[corner][along % 3] = (raised ? high : low)[along % 3];
            };
            raise(direction, atHighEnd);
            raise(direction + 1, corner == 1 || corner == 2);
            raise(direction + 2, corner >= 2);
        }
        QPainterPath side = path(corners);
        side.closeSubpath();
        return side;
    }

private:
    QPointF origin_;
    std::array<QPointF, 3> edges_;
};

class Plot {
public:
    explicit Plot(ChartCanvas &canvas)
        : canvas_(canvas), chart_(canvas.chart), line_(canvas.line), points_(chart_.shownPoints()),
          slot_(1.0 / double(slotsOf(chart_))), axis_(axisOf(chart_))
    {
        for (qsizetype i = 0; i < chart_.series.size(); ++i)
            (chart_.series[i].kind == ChartSeries::Line ? lines_ : bars_) << i;
        for (int tick = 0; tick <= axis_.steps; ++tick) {
            ticks_ << formatNumber(axis_.at(tick), "#,##0.#####", canvas.settings);
            ticksWidth_ = std::max(ticksWidth_, canvas.metrics.horizontalAdvance(ticks_.last()));
        }
    }

    void draw()
    {
        canvas_.drawLegend(legend());
        const bool turned = chart_.view.solid && !chart_.view.orthogonal;
        const QRectF room =
            canvas_.free().adjusted(ticksWidth_ + line_ / 2, 0, 0, -line_ * (turned ? 2 : 1.3));
        if (room.isEmpty())
            return;
        cube_ = Projection(chart_.view, room, canvas_.zoom());
        if (chart_.view.solid)
            drawWalls();
        drawValueAxis();
        drawBars();
        for (const qsizetype series : std::as_const(lines_))
            drawLine(series);
        drawLabels();
        drawMarks();
    }

private:
    struct Box {
        Place low;
        Place high;
    };

    QColor colourOf(qsizetype series) const
    {
        return chart_.series[series].colour.isValid() ? chart_.series[series].colour : chartColour(series);
    }
    double centreOf(qsizetype point) const
    {
        return 0.5 + (double(point) - double(points_.first + points_.end - 1) / 2) * slot_;
    }
    double farEnd(Direction direction) const { return cube_.seesHighEnd(direction) ? 0 : 1; }

    QList<ChartCanvas::LegendEntry> legend() const
    {
        QList<ChartCanvas::LegendEntry> entries;
        for (qsizetype i = 0; i < chart_.series.size(); ++i) {
            const ChartSeries &series = chart_.series[i];
            if (!series.pointColours.isEmpty()) {
                for (qsizetype point = points_.first; point < points_.end; ++point)
                    entries << canvas_.entryOfPoint(series, point);
            } else if (!series.title.isEmpty() && !series.colourEachPoint) {
                entries << ChartCanvas::LegendEntry{series.title, colourOf(i)};
            }
        }
        return entries;
    }

    /// Those behind the bars, from wherever they are seen.
    void drawWalls()
    {
        const QColor colours[] = {chart_.wallColour, QColor(232, 234, 237), QColor(248, 249, 251)};
        for (const Direction direction : {X, Y, Z}) {
            canvas_.drawShape(cube_.side({0, 0, 0}, {1, 1, 1}, direction, !cube_.seesHighEnd(direction)),
                              colours[direction], QPen(canvas_.ink(70), line_ / 20));
        }
    }

    void drawValueAxis()
    {
        const double leftX = cube_.edge(X).x() < 0 ? 1 : 0;
        const double leftZ = cube_.edge(Z).x() < 0 ? 1 : 0;
        const double pitch = std::abs(cube_.edge(Y).y()) / axis_.steps;
        const int every = qCeil(line_ / std::max(pitch, line_ / 100));
        for (int tick = 0; tick <= axis_.steps; ++tick) {
            const double y = double(tick) / axis_.steps;
            const bool isZero = std::abs(axis_.at(tick)) < axis_.step / 2;
            canvas_.drawShape(cube_.path({{farEnd(X), y, 1 - farEnd(Z)},
                                          {farEnd(X), y, farEnd(Z)},
                                          {1 - farEnd(X), y, farEnd(Z)}}),
                              {}, QPen(canvas_.ink(isZero ? 170 : 40), line_ / 20));
            if (tick % every == 0) {
                const QPointF corner =
                    cube_.map({leftX, y, leftZ}) - QPointF(ticksWidth_ + line_ / 2, line_ / 2);
                canvas_.drawLabel({corner, QSizeF(ticksWidth_, line_)}, Qt::AlignRight, ticks_[tick]);
            }
        }
    }

    /// The width that a point needs to be written about. Bars in front of each other have their marks in
    /// the middle of the plot, where those of the neighbours would hide everything.
    double widthOfTexts() const
    {
        double width = line_ * 3;
        if (!chart_.barsInFront)
            return width;
        QStringList texts = chart_.labels;
        for (const ChartSeries &series : chart_.series)
            texts << series.marks;
        for (const QString &text : std::as_const(texts))
            width = std::max(width, canvas_.metrics.horizontalAdvance(text) + line_ / 3);
        return width;
    }
    double pointPitch() const { return std::abs(cube_.edge(X).x()) * slot_; }
    qsizetype pointsPerText() const { return qCeil(widthOfTexts() / std::max(pointPitch(), line_ / 100)); }
    /// Marks that are wider than their bar keep clear of the axis.
    qsizetype firstWithText(qsizetype every) const
    {
        return points_.first + (chart_.barsInFront ? every / 2 : 0);
    }

    /// Where the labels are too many to read, only every second, third… one is written.
    void drawLabels()
    {
        const QPointF along = cube_.edge(X);
        if (std::abs(along.x()) < line_ * 3)
            return;
        const qsizetype every = pointsPerText();
        const double room = pointPitch() * double(every) - line_ / 4;
        const double lowerZ = cube_.edge(Z).y() > 0 ? 1 : 0;
        for (qsizetype i = firstWithText(every); i < points_.end; i += every) {
            const double width = std::min(room, canvas_.metrics.horizontalAdvance(chart_.labels[i]));
            const double belowSlope = std::min(std::abs(along.y() / along.x()) * width / 2, line_ * 1.5);
            const QPointF corner = cube_.map({centreOf(i), 0, lowerZ}) + QPointF(-width / 2, belowSlope);
            canvas_.drawLabel({corner, QSizeF(width, line_ * 1.3)}, Qt::AlignHCenter, chart_.labels[i]);
        }
    }

    /// `rank` counts among the series of bars.
    Box barOf(qsizetype rank, qsizetype point) const
    {
        const double share = 1.0 / double(bars_.size());
        const double zero = axis_.yOf(0);
        const double value = axis_.yOf(valueAt(chart_.series[bars_[rank]], point));
        double width = slot_ * 0.7;
        double left = centreOf(point) - width / 2;
        double depth = 0.7;
        double front = 0.15;
        if (chart_.barsInFront) {
            // Narrower, so that a bar never hides the one behind it.
            width *= std::pow(0.65, double(rank));
            left = centreOf(point) - width / 2;
            depth *= share;
            front += depth * double(bars_.size() - 1 - rank);
        } else {
            width *= share;
            left += width * double(rank);
        }
        return {{left, std::min(zero, value), front}, {left + width, std::max(zero, value), front + depth}};
    }

    void drawBars()
    {
        QList<std::pair<Box, QColor>> bars;
        for (qsizetype rank = 0; rank < bars_.size(); ++rank) {
            const ChartSeries &series = chart_.series[bars_[rank]];
            for (qsizetype i = points_.first; i < points_.end; ++i) {
                const QColor usual = series.colourEachPoint ? chartColour(i) : colourOf(bars_[rank]);
                bars.emplaceBack(barOf(rank, i), series.pointColours.value(i, usual));
            }
        }
        // The farthest first.
        std::ranges::sort(bars, std::greater(), [&](const auto &bar) {
            const Place &corner = bar.first.low;
            return std::pair(std::abs(1 - farEnd(Z) - corner[Z]), std::abs(1 - farEnd(X) - corner[X]));
        });
        for (const auto &[box, colour] : std::as_const(bars))
            drawBar(box, colour);
    }

    void drawBar(const Box &box, const QColor &colour)
    {
        if (!chart_.view.solid)
            return canvas_.drawShape(cube_.side(box.low, box.high, Z, false), colour, Qt::NoPen);
        const QColor shades[] = {colour.darker(128), colour.darker(112), colour};
        const QPen pen(colour.darker(160), line_ / 20, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
        for (const Direction direction : {X, Y, Z}) {
            canvas_.drawShape(cube_.side(box.low, box.high, direction, cube_.seesHighEnd(direction)),
                              shades[direction], pen);
        }
    }

    Place placeOnLine(qsizetype series, qsizetype point) const
    {
        return {centreOf(point), axis_.yOf(valueAt(chart_.series[series], point)), 1 - farEnd(Z)};
    }

    void drawLine(qsizetype series)
    {
        QList<Place> places;
        QPainterPath dots;
        for (qsizetype i = points_.first; i < points_.end; ++i) {
            places << placeOnLine(series, i);
            dots.addEllipse(cube_.map(places.last()), line_ / 9, line_ / 9);
        }
        const auto stroke = [&](const QColor &colour, double width) {
            const QPen pen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
            canvas_.drawShape(cube_.path(places), {}, pen);
            canvas_.drawShape(dots, colour, pen);
        };
        constexpr int TooPaleForWhite = 210;
        if (qGray(colourOf(series).rgb()) > TooPaleForWhite)
            stroke(colourOf(series).darker(220), line_ / 4);
        stroke(colourOf(series), line_ / 7);
    }

    void drawMarks()
    {
        const qsizetype every = chart_.barsInFront ? pointsPerText() : 1;
        for (qsizetype i = firstWithText(every); i < points_.end; i += every) {
            for (qsizetype rank = 0; rank < bars_.size(); ++rank) {
                const auto [low, high] = barOf(rank, i);
                const QPointF top = cube_.map({(low[X] + high[X]) / 2, high[Y], (low[Z] + high[Z]) / 2});
                canvas_.drawMark(chart_.series[bars_[rank]], i, top - QPointF(0, line_ / 2));
            }
            for (const qsizetype series : std::as_const(lines_)) {
                canvas_.drawMark(chart_.series[series], i,
                                 cube_.map(placeOnLine(series, i)) - QPointF(0, line_ * 0.7));
            }
        }
    }

    ChartCanvas &canvas_;
    const Chart &chart_;
    const double line_;
    const Chart::Points points_;
    const double slot_; ///< the share of the width that one point has
    const ValueAxis axis_;
    QList<qsizetype> bars_;
    QList<qsizetype> lines_;
    QStringList ticks_;
    double ticksWidth_ = 0;
    Projection cube_;
};

} // namespace

void drawPlot(ChartCanvas &canvas)
{
    Plot(canvas).draw();
}
