// What the canvas shows.

#include "printing/designer/BandCanvas.h"

#include "platform/values/Format.h"
#include "reports/designer/LayoutEdits.h"

#include <QPainter>
#include <QScrollBar>

namespace {

constexpr double HandleSide = 7;
/// More than these are dragged as outlines.
constexpr int MostDrawnInFlight = 30;

/// Draws the marks of `length` millimetres from the origin along the x axis, below a line at `thickness`.
void paintScale(QPainter &painter, int length, double pixelsPerMillimetre, int thickness)
{
    const int numbered = pixelsPerMillimetre < 2.5 ? 20 : 10;
    for (int millimetre = 0; millimetre <= length; millimetre += pixelsPerMillimetre < 3 ? 5 : 1) {
        const double x = millimetre * pixelsPerMillimetre;
        const int mark = millimetre % 10 == 0 ? 7 : millimetre % 5 == 0 ? 5 : 2;
        painter.drawLine(QLineF(x, thickness - mark, x, thickness - 1));
        if (millimetre % numbered == 0)
            painter.drawText(QRectF(x - 20, 0, 40, thickness - 6), Qt::AlignCenter,
                             QString::number(millimetre));
    }
}

} // namespace

BandCanvas::BandCanvas(ModelEditor &editor) : editor_(editor)
{
    setFocusPolicy(Qt::StrongFocus);
    // A bar that came and went would change the width that the paper is fitted to.
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    for (QScrollBar *bar : {horizontalScrollBar(), verticalScrollBar()})
        bar->setSingleStep(2 * fontMetrics().height());
    viewport()->setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    setAcceptDrops(true);
}

void BandCanvas::refresh()
{
    arrange();
    if (const ObjectPath path = pathOf(editor_.current()); path != std::exchange(revealed_, path))
        reveal(editor_.current());
}

void BandCanvas::setZoom(int zoom)
{
    zoom_ = zoomLevels().contains(zoom) ? zoom : PageWidth;
    arrange();
    reveal(editor_.current());
    if (OnZoom)
        OnZoom();
}

void BandCanvas::stepZoom(int steps)
{
    const int now = qRound(sheet_->scale() * 25'400 / logicalDpiX() * 100);
    const QList<int> levels = zoomLevels();
    const qsizetype next = steps > 0 ? std::ranges::upper_bound(levels, now) - levels.begin()
                                     : std::ranges::lower_bound(levels, now) - levels.begin() - 1;
    setZoom(levels[std::clamp<qsizetype>(next, 0, levels.size() - 1)]);
}

void BandCanvas::setGrid(bool shown)
{
    hasGrid_ = shown;
    redraw();
}

int BandCanvas::rulerWidth() const
{
    return fontMetrics().height() + 4;
}

QPointF BandCanvas::origin() const
{
    return QPoint(rulerWidth() - horizontalScrollBar()->value(), rulerWidth() - verticalScrollBar()->value());
}

void BandCanvas::arrange()
{
    const QSize room = viewport()->size() - QSize(rulerWidth(), rulerWidth());
    const double scale = zoom_ == PageWidth ? std::max(room.width() - 2.0 * BandSheet::Border, 100.0) /
                                                  BandSheet::paperWidth(editor_.report())
                                            : zoom_ / 100.0 * logicalDpiX() / 25'400;
    drag_.reset();
    sheet_.emplace(editor_, scale, fontMetrics().height() + 4);
    const QSize beyond = sheet_->size().toSize() - room;
    horizontalScrollBar()->setRange(0, beyond.width());
    horizontalScrollBar()->setPageStep(room.width());
    verticalScrollBar()->setRange(0, beyond.height());
    verticalScrollBar()->setPageStep(room.height());
    redraw();
}

void BandCanvas::reveal(const ReportObject &object)
{
    const int margin = 3 * rulerWidth();
    // A band counts as seen while its title bar is.
    const QRectF rect = rectOf(object).adjusted(-1, -rulerWidth(), 1, BandSheet::GripHeight);
    if (!qobject_cast<const BandHolder *>(&object) && !rect.intersects(viewport()->rect())) {
        const QPoint corner = sheet_->rectOf(object).topLeft().toPoint();
        horizontalScrollBar()->setValue(corner.x() - margin);
        verticalScrollBar()->setValue(corner.y() - margin);
    }
}

void BandCanvas::redraw()
{
    still_ = {};
    viewport()->update();
}

void BandCanvas::resizeEvent(QResizeEvent *)
{
    arrange();
}

void BandCanvas::paintEvent(QPaintEvent *)
{
    if (still_.isNull())
        paintStill();
    QPainter painter(viewport());
    painter.drawPixmap(0, 0, still_);
    painter.setClipRect(viewport()->rect().adjusted(rulerWidth(), rulerWidth(), 0, 0));
    painter.translate(origin());
    if (drag_ && drag_->hasBegun)
        paintDrag(painter);
    else
        paintSelection(painter);
}

void BandCanvas::paintStill()
{
    still_ = QPixmap(viewport()->size() * devicePixelRatioF());
    still_.setDevicePixelRatio(devicePixelRatioF());
    still_.fill(palette().color(QPalette::Mid));
    QPainter painter(&still_);
    painter.setFont(font());
    painter.translate(origin());
    sheet_->paint(painter, QRectF(viewport()->rect()).translated(-origin()), palette(),
                  {hasGrid_, qobject_cast<ReportBand *>(&editor_.current()),
                   drag_ && drag_->hasBegun ? drag_->carried : QList<ReportComponent *>()});
    painter.resetTransform();
    paintRulers(painter);
}

void BandCanvas::paintRulers(QPainter &painter) const
{
    const int thickness = rulerWidth();
    QFont small = font();
    small.setPointSizeF(small.pointSizeF() * 0.75);
    painter.setFont(small);
    painter.setPen(palette().color(QPalette::WindowText));
    painter.fillRect(0, 0, thickness, viewport()->height(), palette().window());
    for (const ReportBand *band : sheet_->bands()) {
        const QRectF body = rectOf(*band);
        painter.setTransform(QTransform().translate(thickness, body.top()).rotate(90));
        painter.fillRect(QRectF(0, 0, body.height(), thickness), palette().base());
        paintScale(painter, int(body.height() / pixelsPerMillimetre()), pixelsPerMillimetre(), thickness);
    }
    painter.resetTransform();
    painter.fillRect(0, 0, viewport()->width(), thickness, palette().window());
    const double length = sheet_->size().width() - BandSheet::Border - sheet_->leftMargin();
    painter.translate(origin().x() + sheet_->leftMargin(), 0);
    painter.fillRect(QRectF(0, 0, length, thickness), palette().base());
    paintScale(painter, int(length / pixelsPerMillimetre()), pixelsPerMillimetre(), thickness);
    painter.resetTransform();
    painter.fillRect(0, 0, thickness, thickness, palette().window());
    painter.drawText(QRect(0, 0, thickness, thickness), Qt::AlignCenter, "mm");
}

QList<std::pair<QRectF, Qt::Edges>> BandCanvas::handlesOf(const QRectF &rect)
{
    // They stand outside, so that a small component can still be taken by its middle.
    const QRectF around = rect.adjusted(-2, -2, 2, 2);
    const std::pair<double, Qt::Edges> across[] = {
        {around.center().x(), {}}, {around.right(), Qt::RightEdge}, {around.left(), Qt::LeftEdge}};
    const std::pair<double, Qt::Edges> down[] = {
        {around.center().y(), {}}, {around.bottom(), Qt::BottomEdge}, {around.top(), Qt::TopEdge}};
    QList<std::pair<QRectF, Qt::Edges>> handles;
    for (const auto &[y, vertical] : down)
        for (const auto &[x, horizontal] : across)
            if (horizontal | vertical)
                handles.append({{x - HandleSide / 2, y - HandleSide / 2, HandleSide, HandleSide},
                                horizontal | vertical});
    return handles;
}

void BandCanvas::paintSelection(QPainter &painter) const
{
    const QList<ReportComponent *> components = editor_.selectedComponents();
    painter.setPen(QPen(palette().color(QPalette::Highlight), 1));
    for (const ReportComponent *component : components) {
        const QRectF rect = sheet_->rectOf(*component);
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(rect);
        // The others are aligned with the first.
        painter.setBrush(component == components.first() ? palette().highlight() : palette().base());
        for (const auto &[handle, edges] : handlesOf(rect))
            painter.drawRect(handle.adjusted(0.5, 0.5, -0.5, -0.5));
    }
}

void BandCanvas::paintDrag(QPainter &painter) const
{
    const QColor accent = palette().color(QPalette::Highlight);
    painter.setPen(QPen(accent, 1));
    if (drag_->kind == Drag::BandHeight) {
        const double y = sheet_->rectOf(*drag_->object).top() + bandHeightOf(*drag_) * sheet_->scale();
        painter.fillRect(QRectF(0, y - 1, sheet_->size().width(), 2), accent);
        paintMeasure(painter, {bandHeightOf(*drag_)});
    } else if (drag_->carried.isEmpty()) {
        painter.setBrush(QColor(accent.red(), accent.green(), accent.blue(), 40));
        painter.drawRect(drag_->span());
    } else {
        paintCarried(painter);
    }
}

void BandCanvas::paintCarried(QPainter &painter) const
{
    const bool moves = drag_->kind == Drag::Move;
    const Landing landing = moves ? landingOf(*drag_) : Landing{nullptr, stretchOf(*drag_)};
    const Qt::Edges edges = drag_->edges;
    if (landing.holder && landing.holder != drag_->object->parent())
        painter.drawRect(sheet_->rectOf(*landing.holder));
    QList<int> measure;
    for (ReportComponent *component : drag_->carried) {
        const PaperArea area =
            moves ? PaperArea{component->Left + landing.by.x(), component->Top + landing.by.y(),
                              component->Width, component->Height}
                  : withEdgesMoved(component->area(), edges, landing.by);
        const QRectF rect = sheet_->rectIn(landing.holder ? *landing.holder : *component->parent(), area);
        if (drag_->carried.size() <= MostDrawnInFlight)
            sheet_->paintComponent(painter, *component, rect);
        painter.drawRect(rect);
        if (component == drag_->object)
            measure = moves ? QList{area.left, area.top} : QList{area.width, area.height};
    }
    paintMeasure(painter, measure);
}

void BandCanvas::paintMeasure(QPainter &painter, const QList<int> &distances) const
{
    QStringList figures;
    for (int distance : distances)
        figures << formatNumber(distance / 1000.0, "0.#");
    const QString text = figures.join(drag_->kind == Drag::Resize ? " × " : " ; ") + " mm";
    const QRectF box(drag_->to + QPointF(14, 16), fontMetrics().size(0, text) + QSize(10, 4));
    painter.setBrush(palette().toolTipBase());
    painter.drawRect(box);
    painter.setPen(palette().color(QPalette::ToolTipText));
    painter.drawText(box, Qt::AlignCenter, text);
}
