#include "printing/window/PagePreview.h"

#include "platform/Error.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

namespace {

constexpr int Border = 14;
constexpr int SmallestZoom = 10;
constexpr int LargestZoom = 1000;
constexpr int SmallestZoomByKeys = 20;
constexpr int LargestZoomByKeys = 500;

} // namespace

TEpViewer::TEpViewer(QWidget *parent) : QAbstractScrollArea(parent)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    // A bar that came and went would change the width that the page is fitted to.
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    for (QScrollBar *bar : {horizontalScrollBar(), verticalScrollBar()})
        bar->setSingleStep(2 * fontMetrics().height());
    pages_.OnPage = [this] { number_ == 0 ? GotoPage(1) : emit changed(); };
}

void TEpViewer::Reset()
{
    pages_.clear();
    page_ = {};
    number_ = 0;
    arrange();
}

void TEpViewer::GotoPage(int number)
{
    number = std::min(std::max(number, 1), PageCount());
    if (number != number_) {
        page_ = pages_.page(number - 1);
        number_ = number;
        verticalScrollBar()->setValue(0);
    }
    arrange();
}

void TEpViewer::SetZoom(Zoom zoom)
{
    zoom_ = zoom;
    arrange();
    horizontalScrollBar()->setValue(horizontalScrollBar()->maximum() / 2);
}

int TEpViewer::ZoomPercentage() const
{
    return qRound(scale() * 100);
}

void TEpViewer::SetZoomPercentage(int percentage)
{
    percentage_ = std::clamp(percentage, SmallestZoom, LargestZoom);
    SetZoom(Percentage);
}

QSizeF TEpViewer::paperAtFullSize() const
{
    return QSizeF(page_.paper) * logicalDpiX() / 25'400;
}

double TEpViewer::scale() const
{
    if (zoom_ == Percentage || number_ == 0)
        return percentage_ / 100.0;
    const double across = (viewport()->width() - 2 * Border) / paperAtFullSize().width();
    const double down = (viewport()->height() - 2 * Border) / paperAtFullSize().height();
    return std::max(zoom_ == PageWidth ? across : std::min(across, down), SmallestZoom / 100.0);
}

void TEpViewer::arrange()
{
    const QSize beyond =
        (paperAtFullSize() * scale()).toSize() + QSize(2 * Border, 2 * Border) - viewport()->size();
    horizontalScrollBar()->setRange(0, beyond.width());
    horizontalScrollBar()->setPageStep(viewport()->width());
    verticalScrollBar()->setRange(0, beyond.height());
    verticalScrollBar()->setPageStep(viewport()->height());
    viewport()->update();
    emit changed();
}

void TEpViewer::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), palette().mid());
    if (number_ == 0)
        return;
    const QSize size = (paperAtFullSize() * scale()).toSize();
    const QSize spare = viewport()->size() - size;
    const QRect paper({std::max(spare.width() / 2, Border) - horizontalScrollBar()->value(),
                       std::max(spare.height() / 2, Border) - verticalScrollBar()->value()},
                      size);
    painter.fillRect(paper.translated(2, 2), QColor(0, 0, 0, 60));
    painter.fillRect(paper, Qt::white);
    painter.setClipRect(paper);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    paintPage(painter, page_, paper);
}

void TEpViewer::resizeEvent(QResizeEvent *)
{
    arrange();
}

bool TEpViewer::handleKey(const QKeyEvent &key)
{
    if (key.modifiers() & (Qt::ControlModifier | Qt::AltModifier))
        return false;
    const int zoom = ZoomPercentage();
    switch (key.key()) {
    case Qt::Key_PageUp: GotoPage(number_ - 1); break;
    case Qt::Key_PageDown: GotoPage(number_ + 1); break;
    case Qt::Key_Home: GotoPage(1); break;
    case Qt::Key_End: GotoPage(PageCount()); break;
    case Qt::Key_Up: verticalScrollBar()->triggerAction(QScrollBar::SliderSingleStepSub); break;
    case Qt::Key_Down: verticalScrollBar()->triggerAction(QScrollBar::SliderSingleStepAdd); break;
    case Qt::Key_Plus: SetZoomPercentage(zoom < LargestZoomByKeys ? zoom + ZoomStep : zoom); break;
    case Qt::Key_Minus: SetZoomPercentage(zoom > SmallestZoomByKeys ? zoom - ZoomStep : zoom); break;
    default: return false;
    }
    return true;
}

void TEpViewer::keyPressEvent(QKeyEvent *event)
{
    guarded([&] {
        if (!handleKey(*event))
            QAbstractScrollArea::keyPressEvent(event);
    });
}

void TEpViewer::wheelEvent(QWheelEvent *event)
{
    const int turn = event->angleDelta().y();
    if (event->modifiers() & Qt::ControlModifier)
        return SetZoomPercentage(ZoomPercentage() + turn / 10);
    QScrollBar &bar = *verticalScrollBar();
    if (turn == 0 || bar.value() != (turn > 0 ? bar.minimum() : bar.maximum()))
        return QAbstractScrollArea::wheelEvent(event);

    // Beyond the edge of the page, a whole notch leads on to its neighbour; a touch pad sends fractions of
    // one.
    turnBeyondEdge_ += turn;
    if (std::abs(turnBeyondEdge_) < QWheelEvent::DefaultDeltasPerStep)
        return;
    turnBeyondEdge_ = 0;
    const int before = number_;
    guarded([&] { GotoPage(number_ + (turn > 0 ? -1 : 1)); });
    if (number_ < before)
        bar.setValue(bar.maximum());
}
