#pragma once

#include "printing/designer/BandSheet.h"

#include <QAbstractScrollArea>

/// The bands between their rulers, where components are placed, selected, moved and resized.
///
/// A drag changes nothing until the button is released, and is then one step; Esc gives it up. Meanwhile only
/// what moves is drawn, over a picture of the rest.
class BandCanvas : public QAbstractScrollArea {
public:
    static constexpr int PageWidth = 0;

    explicit BandCanvas(ModelEditor &editor);

    /// A double click on the selected component, or Enter.
    std::function<void()> OnOpen;
    std::function<void()> OnZoom;

    void refresh();

    /// In per cent, or `PageWidth`.
    int zoom() const { return zoom_; }
    void setZoom(int zoom);
    void stepZoom(int steps);
    static QList<int> zoomLevels() { return {50, 75, 100, 125, 150, 200, 300, 400}; }
    /// With it, what is dragged keeps to whole millimetres.
    bool hasGrid() const { return hasGrid_; }
    void setGrid(bool shown);

    /// The next click or drag places a component of that class; empty: it selects.
    void setTool(const QString &className);
    /// A class from the palette, or the three names of an `OfferedField`.
    void place(const QStringList &choice, ReportObject &holder, QPoint at);

    /// Where a component or band is, in the viewport.
    QRectF rectOf(const ReportObject &object) const { return sheet_->rectOf(object).translated(origin()); }
    double pixelsPerMillimetre() const { return sheet_->scale() * 1000; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int, int) override { redraw(); }
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    /// Points are on the sheet.
    struct Drag {
        enum Kind { Move, Resize, BandHeight, Lasso, Place } kind;
        QPointF from;
        QPointF to;
        ReportObject *object = nullptr; ///< the component or band that is held, or the holder to place in
        Qt::Edges edges;
        QList<ReportComponent *> carried;
        bool hasBegun = false; ///< the mouse has gone further than a click's does
        bool adds = false;     ///< to the selection

        QRectF span() const { return QRectF(from, to).normalized(); }
    };
    /// Where a move would end now.
    struct Landing {
        ReportObject *holder = nullptr; ///< null: each stays in its own
        QPoint by;
    };

    // BandCanvas.cpp
    int rulerWidth() const;
    QPointF origin() const;
    void arrange();
    void reveal(const ReportObject &object);
    void redraw();
    void paintStill();
    void paintRulers(QPainter &painter) const;
    void paintSelection(QPainter &painter) const;
    void paintDrag(QPainter &painter) const;
    void paintCarried(QPainter &painter) const;
    void paintMeasure(QPainter &painter, const QList<int> &distances) const;
    /// The handles of a selected component, and the edges that each drags.
    static QList<std::pair<QRectF, Qt::Edges>> handlesOf(const QRectF &rect);

    // BandCanvasInput.cpp
    Drag dragAt(QPointF point) const;
    void selectForDrag(const Drag &drag);
    void showCursorAt(QPointF point);
    void finish(const Drag &drag);
    void finishPlacing(const Drag &drag);
    void selectWithin(const Drag &drag);
    void stepOut();
    int snapped(int distance) const;
    QPoint snappedIn(const ReportObject &holder, QPointF point) const;
    /// How far the mouse has gone, so that `start` ends on the grid.
    QPoint travel(const Drag &drag, QPoint start) const;
    Landing landingOf(const Drag &drag) const;
    QPoint stretchOf(const Drag &drag) const;
    int bandHeightOf(const Drag &drag) const;

    ModelEditor &editor_;
    std::optional<BandSheet> sheet_;
    std::optional<Drag> drag_;
    QPixmap still_; ///< all that a drag leaves where it is; null when it is out of date
    ObjectPath revealed_;
    QString tool_;
    int zoom_ = PageWidth;
    bool hasGrid_ = true;
};
