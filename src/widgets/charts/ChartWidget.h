#pragma once

#include "reports/page/Chart.h"

#include <QWidget>

/// Shows a chart on white, and gives what it shows as a picture. Where the chart has several pages, the
/// arrows, Page Up and Down, Home, End and the wheel turn them.
class ChartWidget : public QWidget {
    Q_OBJECT
public:
    explicit ChartWidget(QWidget *parent = nullptr);

    const Chart &chart() const { return chart_; }
    /// Its page becomes the nearest that exists.
    void setChart(Chart chart);
    void showPage(int page);
    /// Stands in the middle while there are no points.
    void setEmptyText(const QString &text);

    /// Both have the size of the widget.
    QImage toImage() const;
    QByteArray toSvg() const;

signals:
    /// The chart, or its page.
    void changed();

protected:
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    void drawOn(QPaintDevice &device) const;

    Chart chart_;
    QString emptyText_;
    int wheelTurned_ = 0;
};
