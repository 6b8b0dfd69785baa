#pragma once

#include "reports/model/ReportComponent.h"

/// A series of a chart component: figures written in the model, or the rows of a pipeline.
struct ReportSeries {
    Q_GADGET
    Q_PROPERTY(QString Title MEMBER Title)
    Q_PROPERTY(ChartSeries::Kind Kind MEMBER Kind)
    Q_PROPERTY(QColor Color MEMBER Color)
    Q_PROPERTY(QString MarksFormat MEMBER MarksFormat)
    Q_PROPERTY(QStringList Labels MEMBER Labels)
    Q_PROPERTY(QStringList Values MEMBER Values)
    Q_PROPERTY(QString DataPipeline MEMBER DataPipeline)
    Q_PROPERTY(QString XValueSource MEMBER XValueSource)
    Q_PROPERTY(QString YValueSource MEMBER YValueSource)
    Q_PROPERTY(QString XLabelsSource MEMBER XLabelsSource)

public:
    QString Title;
    ChartSeries::Kind Kind = ChartSeries::Bars;
    QColor Color;
    QString MarksFormat; ///< a pattern for numbers; with one, each point shows its value
    QStringList Labels;
    QStringList Values;
    QString DataPipeline;  ///< empty: that of the report or sub-report around the chart
    QString XValueSource;  ///< the field that orders the points; empty: they follow the rows
    QString YValueSource;  ///< empty: the series has its `Values`
    QString XLabelsSource; ///< empty: the X value

    bool operator==(const ReportSeries &) const = default;
};

/// A chart of the figures in its series. The series share their points by label, and the values of one label
/// add up.
class TEpChart : public ReportComponent {
    Q_OBJECT
    Q_PROPERTY(QString Title MEMBER Title)
    Q_PROPERTY(bool ShowLegend MEMBER ShowLegend)
    Q_PROPERTY(ReportFont Font MEMBER Font)
    Q_PROPERTY(QList<ReportSeries> Series MEMBER Series)

public:
    TEpChart() { setArea({0, 0, 90'000, 55'000}); }

    QString Title;
    bool ShowLegend = true;
    ReportFont Font{.Size = 8};
    QList<ReportSeries> Series;

    int layOut(LayoutContext &context, const PaperArea &area) override;

protected:
    struct Point {
        QString label;
        double value = 0;
        QVariant x;
    };
    virtual QList<Point> pointsOf(const ReportSeries &series, LayoutContext &context) const;
};

/// A chart of the rows of pipelines; of a detail pipeline, those of the current master.
class TEpDPChart : public TEpChart {
    Q_OBJECT

protected:
    QList<Point> pointsOf(const ReportSeries &series, LayoutContext &context) const override;
};

/// The same under the other name that models use: a report reads the database through pipelines only.
class TEpDBChart : public TEpDPChart {
    Q_OBJECT
};
