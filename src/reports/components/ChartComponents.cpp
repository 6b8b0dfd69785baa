#include "reports/components/ChartComponents.h"

#include "platform/values/Format.h"

int TEpChart::layOut(LayoutContext &context, const PaperArea &area)
{
    Chart chart{.title = Title, .showLegend = ShowLegend};
    QHash<QString, qsizetype> positions;
    for (const ReportSeries &series : std::as_const(Series)) {
        ChartSeries drawn{.title = series.Title, .kind = series.Kind, .colour = series.Color};
        for (const Point &point : pointsOf(series, context)) {
            if (!positions.contains(point.label)) {
                positions[point.label] = chart.labels.size();
                chart.labels << point.label;
            }
            drawn.values.resize(chart.labels.size());
            drawn.values[positions[point.label]] += point.value;
        }
        if (!series.MarksFormat.isEmpty())
            for (double value : std::as_const(drawn.values))
                drawn.marks << formatNumber(value, series.MarksFormat, spanishRegional());
        chart.series << drawn;
    }
    context.draw(area, DrawChart{chart, Font});
    return area.height;
}

QList<TEpChart::Point> TEpChart::pointsOf(const ReportSeries &series, LayoutContext &) const
{
    QList<Point> points;
    for (qsizetype i = 0; i < series.Values.size(); ++i)
        points.append({series.Labels.value(i, QString::number(i + 1)), valueAs<double>(series.Values[i])});
    return points;
}

QList<TEpChart::Point> TEpDPChart::pointsOf(const ReportSeries &series, LayoutContext &context) const
{
    if (series.YValueSource.isEmpty())
        return TEpChart::pointsOf(series, context);
    const ReportPipeline &pipeline = context.pipeline(series.DataPipeline);
    const BoundField values = pipeline.field(series.YValueSource);
    const QString labels = series.XLabelsSource.isEmpty() ? series.XValueSource : series.XLabelsSource;
    const RowRange rows = pipeline.rows();
    const auto valueOr = [&](const QString &field, int row) {
        return field.isEmpty() ? QVariant(row - rows.first + 1) : pipeline.field(field).valueAt(row);
    };
    QList<Point> points;
    for (int row = rows.first; row < rows.end; ++row)
        points.append({printedText(valueOr(labels, row), {}), valueAs<double>(values.valueAt(row)),
                       valueOr(series.XValueSource, row)});
    std::ranges::stable_sort(points,
                             [](const Point &a, const Point &b) { return compareValues(a.x, b.x) < 0; });
    return points;
}
