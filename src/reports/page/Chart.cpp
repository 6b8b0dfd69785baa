#include "reports/page/Chart.h"

#include "platform/values/Format.h"

#include <QPainter>

#include <cmath>
#include <numeric>

namespace {

struct LegendEntry {
    QString text;
    QColor colour;
};

/// A range of round numbers that holds 0 and all values.
struct ValueAxis {
    double low = 0;
    double step = 1;
    int steps = 1;

    double at(int tick) const { return low + tick * step; }
    double yOf(double value, const QRectF &plot) const
    {
        return plot.bottom() - (value - low) / (step * steps) * plot.height();
    }
};

double valueAt(const ChartSeries &series, qsizetype point)
{
    const double value = series.values.value(point);
    return std::abs(value) < 1E100 ? value : 0;
}

ValueAxis axisOf(const Chart &chart)
{
    double low = 0;
    double high = 0;
    for (const ChartSeries &series : chart.series) {
        for (qsizetype i = 0; i < chart.labels.size(); ++i) {
            low = std::min(low, valueAt(series, i));
            high = std::max(high, valueAt(series, i));
        }
    }
    if (high - low < 1E-4)
        return {};
    const double rough = (high - low) / 5;
    const double decade = std::pow(10, std::floor(std::log10(rough)));
    const double step = decade * (rough > 5 * decade ? 10 : rough > 2 * decade ? 5 : rough > decade ? 2 : 1);
    const double first = std::floor(low / step);
    return {first * step, step, int(std::ceil(high / step) - first)};
}

class ChartPainter {
public:
    ChartPainter(QPainter &painter, const QRectF &area, const Chart &chart)
        : painter_(painter), chart_(chart), free_(area), ink_(painter.pen().color()),
          metrics_(painter.font(), painter.device()), line_(metrics_.height())
    {
    }

    void draw()
    {
        drawHeading(chart_.title, true);
        drawHeading(chart_.subtitle, false);
        if (chart_.series.isEmpty() || chart_.labels.isEmpty())
            return;
        free_.adjust(0, line_ * 0.6, 0, 0);
        if (chart_.series.first().kind == ChartSeries::Pie)
            drawPie(chart_.series.first());
        else
            drawPlot();
    }

private:
    void drawText(const QRectF &box, Qt::Alignment alignment, const QString &text)
    {
        painter_.setPen(ink_);
        painter_.drawText(box, int(alignment | Qt::AlignVCenter) | Qt::TextDontClip,
                          metrics_.elidedText(text, Qt::ElideRight, box.width() + 1));
    }

    void drawHeading(const QString &text, bool bold)
    {
        if (text.isEmpty())
            return;
        painter_.save();
        QFont font = painter_.font();
        font.setBold(bold);
        painter_.setFont(font);
        drawText({free_.topLeft(), QSizeF(free_.width(), line_ * 1.3)}, Qt::AlignHCenter, text);
        painter_.restore();
        free_.adjust(0, line_ * 1.3, 0, 0);
    }

    void drawLegend(const QList<LegendEntry> &entries)
    {
        if (!chart_.showLegend || entries.isEmpty())
            return;
        double widest = 0;
        for (const LegendEntry &entry : entries)
            widest = std::max(widest, metrics_.horizontalAdvance(entry.text));
        const double width = std::min(widest + line_, free_.width() * 0.45);
        const double pitch = line_ * 1.2;
        const qsizetype shown = std::min(entries.size(), qsizetype(free_.height() / pitch));
        QRectF row(free_.right() - width, free_.center().y() - double(shown) * pitch / 2, width, pitch);
        for (qsizetype i = 0; i < shown; ++i, row.translate(0, pitch)) {
            painter_.fillRect(QRectF(row.left(), row.center().y() - line_ * 0.3, line_ * 0.6, line_ * 0.6),
                              entries[i].colour);
            drawText(row.adjusted(line_, 0, 0, 0), Qt::AlignLeft, entries[i].text);
        }
        free_.adjust(0, 0, -width - line_, 0);
    }

    void drawMark(const QString &text, QPointF centre)
    {
        QRectF box(0, 0, metrics_.horizontalAdvance(text), line_);
        box.moveCenter(centre);
        drawText(box, Qt::AlignHCenter, text);
    }

    void drawPie(const ChartSeries &series)
    {
        QList<LegendEntry> legend;
        QList<double> shares;
        for (qsizetype i = 0; i < chart_.labels.size(); ++i) {
            shares << std::max(valueAt(series, i), 0.0);
            legend << LegendEntry{chart_.labels[i], chartColour(i)};
        }
        drawLegend(legend);
        const double total = std::reduce(shares.cbegin(), shares.cend());
        const double radius =
            std::min(free_.width(), free_.height()) / 2 - (series.marks.isEmpty() ? 0 : line_ * 1.5);
        if (total <= 0 || radius <= 0)
            return;
        const QRectF disc(free_.center() - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius));
        double start = 90;
        for (qsizetype i = 0; i < shares.size(); ++i) {
            if (shares[i] == 0)
                continue;
            const double span = shares[i] / total * 360;
            painter_.setPen(QPen(Qt::white, line_ / 14));
            painter_.setBrush(chartColour(i));
            painter_.drawPie(disc, qRound(start * 16), -qRound(span * 16));
            drawMark(series.marks.value(i),
                     disc.center() + QLineF::fromPolar(radius + line_, start - span / 2).p2());
            start -= span;
        }
    }

    QColor colourOf(qsizetype series) const
    {
        return chart_.series[series].colour.isValid() ? chart_.series[series].colour : chartColour(series);
    }

    void drawPlot()
    {
        QList<LegendEntry> legend;
        QList<qsizetype> bars;
        QList<qsizetype> lines;
        for (qsizetype i = 0; i < chart_.series.size(); ++i) {
            if (!chart_.series[i].title.isEmpty() && !chart_.series[i].colourEachPoint)
                legend << LegendEntry{chart_.series[i].title, colourOf(i)};
            (chart_.series[i].kind == ChartSeries::Line ? lines : bars) << i;
        }
        drawLegend(legend);
        axis_ = axisOf(chart_);
        free_.adjust(0, 0, 0, -line_ * 1.3);
        if (free_.isEmpty())
            return;
        drawValueAxis();
        drawLabels();
        for (qsizetype i = 0; i < bars.size(); ++i)
            drawBars(bars[i], i, bars.size());
        for (qsizetype series : lines)
            drawLine(series);
    }

    void drawValueAxis()
    {
        QStringList texts;
        double widest = 0;
        for (int tick = 0; tick <= axis_.steps; ++tick) {
            texts << formatNumber(axis_.at(tick), "#,##0.#####");
            widest = std::max(widest, metrics_.horizontalAdvance(texts.last()));
        }
        const double left = free_.left();
        free_.adjust(widest + line_ / 2, 0, 0, 0);
        for (int tick = 0; tick <= axis_.steps; ++tick) {
            const double y = axis_.yOf(axis_.at(tick), free_);
            drawText({left, y - line_ / 2, widest, line_}, Qt::AlignRight, texts[tick]);
            QColor rule = ink_;
            rule.setAlpha(std::abs(axis_.at(tick)) < axis_.step / 2 ? 170 : 40);
            painter_.setPen(QPen(rule, line_ / 20));
            painter_.drawLine(QLineF(free_.left(), y, free_.right(), y));
        }
    }

    double slotWidth() const { return free_.width() / double(chart_.labels.size()); }
    double centreOf(qsizetype point) const { return free_.left() + (double(point) + 0.5) * slotWidth(); }

    /// Where the labels are too many to read, only every second, third… one is written.
    void drawLabels()
    {
        const qsizetype every = qCeil(line_ * 3 / std::max(slotWidth(), line_ / 1E6));
        const double width = slotWidth() * double(every) - line_ / 4;
        for (qsizetype i = 0; i < chart_.labels.size(); i += every)
            drawText({centreOf(i) - width / 2, free_.bottom(), width, line_ * 1.3}, Qt::AlignHCenter,
                     chart_.labels[i]);
    }

    void drawBars(qsizetype index, qsizetype position, qsizetype sideBySide)
    {
        const ChartSeries &series = chart_.series[index];
        const double width = slotWidth() * 0.7 / double(sideBySide);
        for (qsizetype i = 0; i < chart_.labels.size(); ++i) {
            const double left = centreOf(i) + (double(position) - double(sideBySide) / 2) * width;
            const QRectF bar = QRectF(QPointF(left, axis_.yOf(valueAt(series, i), free_)),
                                      QPointF(left + width, axis_.yOf(0, free_)))
                                   .normalized();
            painter_.fillRect(bar, series.colourEachPoint ? chartColour(i) : colourOf(index));
            drawMark(series.marks.value(i), {bar.center().x(), bar.top() - line_ / 2});
        }
    }

    void drawLine(qsizetype index)
    {
        const ChartSeries &series = chart_.series[index];
        QPolygonF points;
        for (qsizetype i = 0; i < chart_.labels.size(); ++i)
            points << QPointF(centreOf(i), axis_.yOf(valueAt(series, i), free_));
        painter_.setPen(QPen(colourOf(index), line_ / 7, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter_.setBrush(colourOf(index));
        painter_.drawPolyline(points);
        for (const QPointF &point : std::as_const(points))
            painter_.drawEllipse(point, line_ / 9, line_ / 9);
        for (qsizetype i = 0; i < points.size(); ++i)
            drawMark(series.marks.value(i), points[i] - QPointF(0, line_ * 0.7));
    }

    QPainter &painter_;
    const Chart &chart_;
    QRectF free_; ///< what headings, legend and axes have left over
    QColor ink_;
    QFontMetricsF metrics_;
    double line_;
    ValueAxis axis_;
};

} // namespace

QColor chartColour(qsizetype index)
{
    constexpr QRgb palette[] = {0x2F6690, 0xE08E2B, 0x4C9A6A, 0xB8473F, 0x7A62A8,
                                0x3FA7B5, 0xC9B23A, 0x8C6A52, 0xCF7AA6, 0x7D8791};
    return palette[size_t(index) % std::size(palette)];
}

void drawChart(QPainter &painter, const QRectF &area, const Chart &chart)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    ChartPainter(painter, area, chart).draw();
    painter.restore();
}
