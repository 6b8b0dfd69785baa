#pragma once

// Charts of bars, lines and pies, for reports and screens alike.

#include <QColor>
#include <QList>
#include <QObject>
#include <QStringList>

class QPainter;

struct ChartSeries {
    Q_GADGET

public:
    enum Kind { Bars, Line, Pie };
    Q_ENUM(Kind)

    QString title;
    Kind kind = Bars;
    QList<double> values; ///< one for each label of the chart; missing ones count as 0
    QColor colour;        ///< none: the next of the palette
    QStringList marks;    ///< texts shown at the points
    bool colourEachPoint = false;
};

/// When the first series is a pie, the chart shows it alone, without its values below 0.
struct Chart {
    QString title;
    QString subtitle;
    QStringList labels;
    QList<ChartSeries> series;
    bool showLegend = true;
};

/// The palette, which repeats.
QColor chartColour(qsizetype index);

/// Fills `area`. Texts have the painter's font and the colour of its pen, and all spacing follows that font.
void drawChart(QPainter &painter, const QRectF &area, const Chart &chart);
