#include "reports/page/Chart.h"

#include "reports/page/ChartCanvas.h"

int Chart::pageCount() const
{
    return pointsPerPage <= 0 || isPie() || labels.isEmpty() ? 1
                                                             : int((labels.size() - 1) / pointsPerPage + 1);
}

Chart::Points Chart::shownPoints() const
{
    if (pageCount() == 1)
        return {0, labels.size()};
    const qsizetype first = qsizetype(std::clamp(page, 0, pageCount() - 1)) * pointsPerPage;
    return {first, std::min(first + pointsPerPage, labels.size())};
}

QColor chartColour(qsizetype index)
{
    constexpr QRgb palette[] = {0x2F6690, 0xE08E2B, 0x4C9A6A, 0xB8473F, 0x7A62A8,
                                0x3FA7B5, 0xC9B23A, 0x8C6A52, 0xCF7AA6, 0x7D8791};
    return palette[size_t(index) % std::size(palette)];
}

void drawChart(QPainter &painter, const QRectF &area, const Chart &chart, const Regional &settings)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    ChartCanvas canvas(painter, area, chart, settings);
    canvas.drawHeadings();
    if (!chart.series.isEmpty() && !chart.labels.isEmpty())
        chart.isPie() ? drawPie(canvas) : drawPlot(canvas);
    painter.restore();
}
