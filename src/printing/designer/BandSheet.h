#pragma once

#include "reports/designer/ModelEditor.h"
#include "reports/designer/Sketcher.h"

class QPalette;

/// The bands of one report or sub-report, each below its title bar on a strip of paper: where everything lies
/// in pixels, and how it looks. It holds for the model as it was when this was made.
class BandSheet {
public:
    /// Around the paper.
    static constexpr int Border = 12;
    /// Below each band lies the strip by which its height is dragged.
    static constexpr int GripHeight = 5;

    /// `scale` is pixels for a thousandth of a millimetre.
    BandSheet(const ModelEditor &editor, double scale, int barHeight);
    /// As it is shown, whatever a damaged model says.
    static int paperWidth(const TEpReport &report);

    double scale() const { return scale_; }
    QSizeF size() const { return size_; }
    const QList<ReportBand *> &bands() const { return bands_; }
    /// Where positions are counted from.
    double leftMargin() const { return left_; }

    /// Of a component, or of a band between the margins.
    QRectF rectOf(const QObject &object) const;
    QRectF rectIn(const QObject &holder, const PaperArea &area) const;
    QPoint positionIn(const QObject &holder, QPointF point) const;
    /// The band at that height, or the nearest; null when there is none.
    ReportBand *bandAt(QPointF point) const;
    ReportBand *gripAt(QPointF point) const;
    /// The smallest, so that what lies under a larger one can be reached; null when there is none.
    ReportComponent *componentAt(QPointF point) const;
    /// The innermost region at that point that is `suitable`, else the band.
    ReportObject *holderAt(QPointF point, const std::function<bool(const ReportObject &)> &suitable) const;
    /// Whether the mouse is on it. Thin things are given some room.
    bool touches(const ReportComponent &component, QPointF point) const;

    struct Look {
        bool withGrid = true;
        const ReportBand *current = nullptr;
        QList<ReportComponent *> leftOut;
    };
    void paint(QPainter &painter, const QRectF &visible, const QPalette &palette, const Look &look) const;
    /// With all that it holds, wherever and however large `rect` says.
    void paintComponent(QPainter &painter, ReportComponent &component, const QRectF &rect,
                        const QList<ReportComponent *> &leftOut = {}) const;

private:
    QRectF acrossPaper(double top, double height) const;
    QRectF scaled(const PaperArea &area) const;
    QString titleOf(const ReportBand &band) const;
    void paintBand(QPainter &painter, const ReportBand &band, const QPalette &palette,
                   const Look &look) const;
    void paintGrid(QPainter &painter, const QRectF &body) const;

    const TEpReport &report_;
    Sketcher sketcher_;
    double scale_;
    int barHeight_;
    double left_;
    QList<ReportBand *> bands_;
    QHash<const QObject *, QRectF> bodies_;
    QSizeF size_;
};
