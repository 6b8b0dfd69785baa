#include "reports/page/ChartCanvas.h"

#include <cmath>

double valueAt(const ChartSeries &series, qsizetype point)
{
    const double value = series.values.value(point);
    return std::abs(value) < 1E100 ? value : 0;
}

ChartCanvas::ChartCanvas(QPainter &painter, const QRectF &area, const Chart &chart, const Regional &settings)
    : chart(chart), settings(settings), metrics(painter.font(), painter.device()), line(metrics.height()),
      painter_(painter), free_(area), ink_(painter.pen().color())
{
}

QColor ChartCanvas::ink(int alpha) const
{
    return {ink_.red(), ink_.green(), ink_.blue(), alpha};
}

void ChartCanvas::drawText(const QRectF &box, Qt::Alignment alignment, const QString &text)
{
    painter_.setPen(ink_);
    painter_.drawText(box, int(alignment | Qt::AlignVCenter) | Qt::TextDontClip,
                      metrics.elidedText(text, Qt::ElideRight, box.width() + 1));
}

void ChartCanvas::drawHeading(const QString &text, bool bold)
{
    if (text.isEmpty())
        return;
    painter_.save();
    QFont font = painter_.font();
    font.setBold(bold);
    painter_.setFont(font);
    drawText({free_.topLeft(), QSizeF(free_.width(), line * 1.3)}, Qt::AlignHCenter, text);
    painter_.restore();
    free_.adjust(0, line * 1.3, 0, 0);
}

void ChartCanvas::drawHeadings()
{
    drawHeading(chart.title, true);
    drawHeading(chart.subtitle, false);
    free_.adjust(0, line * 0.6, 0, 0);
}

ChartCanvas::LegendEntry ChartCanvas::entryOfPoint(const ChartSeries &series, qsizetype point) const
{
    return {chart.labels[point], series.pointColours.value(point, chartColour(point)),
            chart.showMarks ? QString() : series.marks.value(point)};
}

void ChartCanvas::drawLegend(const QList<LegendEntry> &entries)
{
    const double pitch = line * 1.2;
    const qsizetype shown = std::min(entries.size(), qsizetype(free_.height() / pitch));
    if (!chart.showLegend || shown <= 0)
        return;
    double texts = 0;
    double figures = 0;
    for (const LegendEntry &entry : entries.first(shown)) {
        texts = std::max(texts, metrics.horizontalAdvance(entry.text));
        if (!entry.figure.isEmpty())
            figures = std::max(figures, metrics.horizontalAdvance(entry.figure) + line);
    }
    const double width = std::min(line + texts + figures, free_.width() * (chart.isPie() ? 0.45 : 0.33));
    QRectF row(free_.right() - width, free_.center().y() - double(shown) * pitch / 2, width, pitch);
    for (const LegendEntry &entry : entries.first(shown)) {
        painter_.setPen(chart.view.solid ? QPen(entry.colour.darker(150), line / 20) : Qt::NoPen);
        painter_.setBrush(entry.colour);
        painter_.drawRect(QRectF(row.left(), row.center().y() - line * 0.3, line * 0.6, line * 0.6));
        drawText(row.adjusted(line, 0, -figures, 0), Qt::AlignLeft, entry.text);
        drawText(row, Qt::AlignRight, entry.figure);
        row.translate(0, pitch);
    }
    free_.adjust(0, 0, -width - line, 0);
}

bool ChartCanvas::sticksOut(const QRectF &box) const
{
    // Not by `contains`, which takes a level line for no rectangle at all.
    return zoom() > 1 && (box.left() < free_.left() || box.right() > free_.right() ||
                          box.top() < free_.top() || box.bottom() > free_.bottom());
}

void ChartCanvas::drawShape(const QPainterPath &shape, const QColor &fill, const QPen &pen)
{
    if (!sticksOut(shape.boundingRect())) {
        painter_.setPen(pen);
        painter_.setBrush(fill.isValid() ? QBrush(fill) : Qt::NoBrush);
        painter_.drawPath(shape);
        return;
    }
    QPainterPath window;
    window.addRect(free_);
    if (fill.isValid())
        painter_.fillPath(shape & window, fill);
    if (pen.style() != Qt::NoPen)
        painter_.fillPath(QPainterPathStroker(pen).createStroke(shape) & window, pen.color());
}

void ChartCanvas::drawLabel(const QRectF &box, Qt::Alignment alignment, const QString &text)
{
    if (!sticksOut(box))
        drawText(box, alignment, text);
}

void ChartCanvas::drawMark(const ChartSeries &series, qsizetype point, QPointF centre)
{
    const QString text = series.marks.value(point);
    if (!chart.showMarks || text.isEmpty())
        return;
    QRectF box(0, 0, metrics.horizontalAdvance(text) + line / 3, line);
    box.moveCenter(centre);
    // Here a mark may lie on a wall, on a bar or on another mark.
    if (chart.view.solid || chart.barsInFront) {
        const auto covers = [&](const QRectF &other) { return box.intersects(other); };
        if (const auto other = std::ranges::find_if(marks_, covers); other != marks_.end()) {
            // Below a bar without height stands the text of its point.
            if (valueAt(series, point) == 0)
                box.moveBottom(other->top());
            else
                box.moveTop(other->bottom());
        }
        if (sticksOut(box) || std::ranges::any_of(marks_, covers))
            return;
        marks_ << box;
        painter_.fillRect(box, QColor(255, 255, 255, 215));
    }
    drawLabel(box, Qt::AlignHCenter, text);
}
