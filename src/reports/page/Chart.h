#pragma once

// Charts of bars, lines and pies, for reports and screens alike.

#include "platform/values/Regional.h"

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
    QList<QColor> pointColours; ///< they hold over the other colours, and the legend then names the points
};

/// From where a chart is seen. Angles are in degrees.
struct ChartView {
    bool solid = false;     ///< a flat chart heeds nothing of this but the zoom
    bool orthogonal = true; ///< bars face the reader whatever the angles, and their depth runs obliquely
    int depth = 15;         ///< per cent of the height of the plot, or of the radius of the pie
    int rotation = 15;      ///< to the right of the front
    int elevation = 15;     ///< above the floor, from -90 to 90
    int zoom = 100;         ///< per cent
};

/// When the first series is a pie, the chart shows it alone, without its values below 0.
struct Chart {
    QString title;
    QString subtitle;
    QStringList labels;
    QList<ChartSeries> series;
    bool showLegend = true;
    bool showMarks = true;    ///< otherwise a legend that names the points shows their marks
    bool barsInFront = false; ///< each series of bars stands in front of the former, not beside it
    ChartView view;
    QColor wallColour{196, 220, 234}; ///< of the side wall
    int pointsPerPage = 0;            ///< 0 for all; a pie has one page. All pages have the same axis.
    int page = 0;

    struct Points {
        qsizetype first;
        qsizetype end;
    };
    bool isPie() const { return !series.isEmpty() && series.first().kind == ChartSeries::Pie; }
    /// At least 1.
    int pageCount() const;
    /// Those of `page`, or of the nearest page that exists.
    Points shownPoints() const;
};

/// The palette, which repeats.
QColor chartColour(qsizetype index);

/// Fills `area`, with the numbers of the axis in the form of `settings`. Texts have the painter's font and
/// the colour of its pen, and all spacing follows that font. It sets no clipping, which not every device has:
/// what a zoom pushes out is cut off the shapes themselves.
void drawChart(QPainter &painter, const QRectF &area, const Chart &chart,
               const Regional &settings = regional());
