#pragma once

#include <QGraphicsView>

/// A picture that can be moved, zoomed and marked with the mouse. A new one is centred, and reduced to fit
/// until the user zooms. The keys + and - zoom, the arrows scroll, and the right button drops the selection.
class PictureCanvas : public QGraphicsView {
public:
    /// What the left button does. In `Zoom` it enlarges, and the right one reduces.
    enum class Mode { Scroll, Zoom, Select, SelectZoom };

    explicit PictureCanvas(QWidget *parent = nullptr);

    const QImage &picture() const { return picture_; }
    void setPicture(const QImage &picture);
    Mode mode() const { return mode_; }
    void setMode(Mode mode);
    /// In the pixels of the picture, and within it; empty when there is none.
    QRect selection() const { return selection_; }

protected:
    void drawForeground(QPainter *painter, const QRectF &exposed) override;
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    bool viewportEvent(QEvent *event) override;

private:
    bool marks() const { return mode_ == Mode::Select || mode_ == Mode::SelectZoom; }
    void select(const QRect &area);
    double scaleToFit(QSize size) const;
    void fit();
    void zoomTo(double factor, QPointF centre);

    QImage picture_;
    Mode mode_ = Mode::Scroll;
    QRect selection_;
    QPoint anchor_;
    bool zoomed_ = false;
};
