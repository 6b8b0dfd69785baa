#include "screens/picture/PictureCanvas.h"

#include "platform/Translation.h"

#include <QGraphicsPixmapItem>
#include <QMouseEvent>

namespace {
constexpr double ZoomStep = 1.5;
constexpr double SmallestZoom = 0.02;
constexpr double LargestZoom = 32;
} // namespace

PictureCanvas::PictureCanvas(QWidget *parent) : QGraphicsView(parent)
{
    setScene(new QGraphicsScene(this));
    setAccessibleName(::tr("Image"));
    setBackgroundBrush(palette().mid());
    setMode(Mode::Scroll);
}

void PictureCanvas::setPicture(const QImage &picture)
{
    picture_ = picture;
    picture_.setDevicePixelRatio(1);
    scene()->clear();
    scene()->addPixmap(QPixmap::fromImage(picture_))->setTransformationMode(Qt::SmoothTransformation);
    setSceneRect(picture_.rect());
    select({});
    zoomed_ = false;
    fit();
}

void PictureCanvas::setMode(Mode mode)
{
    mode_ = mode;
    setDragMode(mode == Mode::Scroll ? ScrollHandDrag : NoDrag);
    if (mode != Mode::Scroll)
        viewport()->setCursor(marks() ? Qt::CrossCursor : Qt::PointingHandCursor);
}

void PictureCanvas::select(const QRect &area)
{
    selection_ = area & picture_.rect();
    viewport()->update();
}

double PictureCanvas::scaleToFit(QSize size) const
{
    const QSizeF room = maximumViewportSize() - QSize(2, 2);
    return std::min(room.width() / size.width(), room.height() / size.height());
}

void PictureCanvas::fit()
{
    if (zoomed_ || picture_.isNull())
        return;
    const double factor = std::min(1.0, scaleToFit(picture_.size()));
    setTransform(QTransform::fromScale(factor, factor));
}

void PictureCanvas::zoomTo(double factor, QPointF centre)
{
    zoomed_ = true;
    factor = std::clamp(factor, SmallestZoom, LargestZoom);
    setTransform(QTransform::fromScale(factor, factor));
    centerOn(centre);
}

void PictureCanvas::drawForeground(QPainter *painter, const QRectF &)
{
    if (picture_.isNull()) {
        painter->resetTransform();
        painter->drawText(viewport()->rect(), Qt::AlignCenter | Qt::TextWordWrap,
                          ::tr("Ouvrez une image (Ctrl+O) ou collez-en une (Ctrl+V)."));
    }
    if (selection_.isEmpty())
        return;
    // Two pens, so that it shows on any picture; as thick at every zoom.
    for (QPen pen : {QPen(Qt::white), QPen(Qt::black, 1, Qt::DashLine)}) {
        pen.setCosmetic(true);
        pen.setWidthF(devicePixelRatioF());
        painter->setPen(pen);
        painter->drawRect(selection_);
    }
}

void PictureCanvas::resizeEvent(QResizeEvent *event)
{
    QGraphicsView::resizeEvent(event);
    fit();
}

void PictureCanvas::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Plus && event->key() != Qt::Key_Minus)
        return QGraphicsView::keyPressEvent(event);
    zoomTo(transform().m11() * (event->key() == Qt::Key_Plus ? ZoomStep : 1 / ZoomStep),
           mapToScene(viewport()->rect().center()));
}

void PictureCanvas::mousePressEvent(QMouseEvent *event)
{
    const bool left = event->button() == Qt::LeftButton;
    if (mode_ == Mode::Zoom) {
        zoomTo(transform().m11() * (left ? ZoomStep : 1 / ZoomStep), mapToScene(event->pos()));
    } else if (marks() && left) {
        anchor_ = mapToScene(event->pos()).toPoint();
        select({});
    } else {
        QGraphicsView::mousePressEvent(event);
    }
}

void PictureCanvas::mouseMoveEvent(QMouseEvent *event)
{
    if (marks() && event->buttons().testFlag(Qt::LeftButton))
        select(QRectF(anchor_, mapToScene(event->pos()).toPoint()).normalized().toRect());
    else
        QGraphicsView::mouseMoveEvent(event);
}

void PictureCanvas::mouseReleaseEvent(QMouseEvent *event)
{
    QGraphicsView::mouseReleaseEvent(event);
    if (event->button() == Qt::RightButton) {
        select({});
    } else if (mode_ == Mode::SelectZoom && !selection_.isEmpty()) {
        zoomTo(scaleToFit(selection_.size()), QRectF(selection_).center());
        select({});
    }
}

bool PictureCanvas::viewportEvent(QEvent *event)
{
    // The right button opens the menu only while it has nothing else to do.
    if (event->type() == QEvent::ContextMenu && (mode_ == Mode::Zoom || !selection_.isEmpty()))
        return true;
    return QGraphicsView::viewportEvent(event);
}
