// What the mouse and the keys do on the canvas.

#include "printing/designer/BandCanvas.h"
#include "printing/designer/ChoiceTree.h"
#include "reports/designer/LayoutEdits.h"
#include "widgets/editing/EditKeys.h"

#include <QMouseEvent>
#include <QScrollBar>

namespace {

constexpr int Millimetre = 1000;
constexpr int FineStep = 100;
constexpr int LeastDragPixels = 4;

Qt::CursorShape cursorFor(Qt::Edges edges)
{
    if (edges == (Qt::LeftEdge | Qt::TopEdge) || edges == (Qt::RightEdge | Qt::BottomEdge))
        return Qt::SizeFDiagCursor;
    if (!(edges & (Qt::TopEdge | Qt::BottomEdge)))
        return Qt::SizeHorCursor;
    return edges & (Qt::LeftEdge | Qt::RightEdge) ? Qt::SizeBDiagCursor : Qt::SizeVerCursor;
}

QPoint directionOf(int key)
{
    return {(key == Qt::Key_Right) - (key == Qt::Key_Left), (key == Qt::Key_Down) - (key == Qt::Key_Up)};
}

bool anyRegion(const ReportObject &)
{
    return true;
}

} // namespace

void BandCanvas::setTool(const QString &className)
{
    tool_ = className;
    viewport()->setCursor(tool_.isEmpty() ? Qt::ArrowCursor : Qt::CrossCursor);
}

void BandCanvas::place(const QStringList &choice, ReportObject &holder, QPoint at)
{
    setTool({});
    setFocus();
    if (choice.size() == 3)
        placeField(editor_, {choice[0], choice[1], choice[2]}, holder, at);
    else
        placeComponent(editor_, choice.first(), holder, at);
}

// The mouse

BandCanvas::Drag BandCanvas::dragAt(QPointF point) const
{
    if (!tool_.isEmpty())
        return {Drag::Place, point, point, sheet_->holderAt(point, anyRegion)};
    const QList<ReportComponent *> selected = editor_.selectedComponents();
    for (ReportComponent *component : selected)
        for (const auto &[handle, edges] : handlesOf(sheet_->rectOf(*component)))
            if (handle.contains(point))
                return {Drag::Resize, point, point, component, edges};
    if (ReportBand *band = sheet_->gripAt(point))
        return {Drag::BandHeight, point, point, band};
    // What is selected can be taken although something covers it.
    for (ReportComponent *component : selected)
        if (sheet_->touches(*component, point))
            return {Drag::Move, point, point, component};
    if (ReportComponent *component = sheet_->componentAt(point))
        return {Drag::Move, point, point, component};
    const bool onPaper =
        point.x() >= BandSheet::Border && point.x() <= sheet_->size().width() - BandSheet::Border;
    ReportBand *band = sheet_->bandAt(point);
    return {Drag::Lasso, point, point,
            band && onPaper && point.y() <= sheet_->rectOf(*band).bottom() ? band : nullptr};
}

void BandCanvas::selectForDrag(const Drag &drag)
{
    if (drag.kind == Drag::Move && !editor_.selection().contains(drag.object))
        editor_.select(drag.adds && !editor_.selectedComponents().isEmpty()
                           ? editor_.selection() << drag.object
                           : QList{drag.object});
}

void BandCanvas::showCursorAt(QPointF point)
{
    const Drag drag = dragAt(point);
    constexpr Qt::CursorShape shapes[] = {
        Qt::SizeAllCursor, {}, Qt::SplitVCursor, Qt::ArrowCursor, Qt::CrossCursor};
    viewport()->setCursor(drag.kind == Drag::Resize ? cursorFor(drag.edges) : shapes[drag.kind]);
}

void BandCanvas::mousePressEvent(QMouseEvent *event)
{
    guarded([&] {
        Drag drag = dragAt(event->position() - origin());
        drag.adds = event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
        if (event->button() == Qt::LeftButton)
            drag_ = drag;
        else if (event->button() == Qt::RightButton && drag.kind == Drag::Place)
            setTool({});
        else if (event->button() == Qt::RightButton && !editor_.selection().contains(drag.object))
            editor_.select({drag.object});
    });
}

void BandCanvas::mouseMoveEvent(QMouseEvent *event)
{
    guarded([&] {
        if (!drag_)
            return showCursorAt(event->position() - origin());
        const QPoint mouse = event->position().toPoint();
        const QRect view = viewport()->rect();
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + mouse.x() -
                                        std::clamp(mouse.x(), 0, view.right()));
        verticalScrollBar()->setValue(verticalScrollBar()->value() + mouse.y() -
                                      std::clamp(mouse.y(), 0, view.bottom()));
        drag_->to = event->position() - origin();
        if (!drag_->hasBegun && (drag_->to - drag_->from).manhattanLength() >= LeastDragPixels) {
            // Selecting arranges the sheet anew, which ends any drag.
            Drag drag = *drag_;
            selectForDrag(drag);
            drag.hasBegun = true;
            if (drag.kind == Drag::Move || drag.kind == Drag::Resize)
                drag.carried = editor_.selectedComponents();
            drag_ = drag;
            redraw();
        }
        viewport()->update();
    });
}

void BandCanvas::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || !drag_)
        return;
    const Drag drag = *std::exchange(drag_, {});
    redraw();
    guarded([&] { finish(drag); });
}

void BandCanvas::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton &&
        sheet_->componentAt(event->position() - origin()) == &editor_.current())
        guarded(OnOpen);
    else
        mousePressEvent(event);
}

void BandCanvas::finish(const Drag &drag)
{
    if (drag.kind == Drag::Place)
        return finishPlacing(drag);
    if (!drag.hasBegun) {
        ReportObject *front = sheet_->componentAt(drag.from);
        ReportObject *clicked = front ? front : drag.object;
        QList<ReportObject *> selection = editor_.selection();
        if (!drag.adds || !front || editor_.selectedComponents().isEmpty())
            selection = {clicked};
        else if (!selection.removeOne(clicked))
            selection << clicked;
        return editor_.select(selection);
    }
    switch (drag.kind) {
    case Drag::Move: return moveSelection(editor_, landingOf(drag).by, landingOf(drag).holder);
    case Drag::Resize: return resizeSelection(editor_, drag.edges, stretchOf(drag));
    case Drag::BandHeight:
        return setBandHeight(editor_, static_cast<ReportBand &>(*drag.object), bandHeightOf(drag));
    default: return selectWithin(drag);
    }
}

void BandCanvas::finishPlacing(const Drag &drag)
{
    const QString className = tool_;
    setTool({});
    if (!drag.object)
        return;
    const QPoint start = snappedIn(*drag.object, drag.span().topLeft());
    const QPoint extent = snappedIn(*drag.object, drag.span().bottomRight()) - start;
    placeComponent(editor_, className, *drag.object, start,
                   drag.hasBegun && extent.manhattanLength() > 2 * Millimetre ? QSize(extent.x(), extent.y())
                                                                              : QSize());
}

void BandCanvas::selectWithin(const Drag &drag)
{
    QList<ReportObject *> selection;
    if (drag.adds && !editor_.selectedComponents().isEmpty())
        selection = editor_.selection();
    for (const ReportBand *band : sheet_->bands())
        for (ReportComponent *component : band->parts<ReportComponent>())
            if (sheet_->rectOf(*component)
                    .adjusted(0, 0, 1, 1)
                    .intersects(drag.span().adjusted(0, 0, 1, 1)) &&
                !selection.contains(component))
                selection << component;
    editor_.select(selection);
}

void BandCanvas::wheelEvent(QWheelEvent *event)
{
    if (!(event->modifiers() & Qt::ControlModifier))
        QAbstractScrollArea::wheelEvent(event);
    else if (event->angleDelta().y() != 0)
        stepZoom(event->angleDelta().y());
}

// From pixels to the paper

int BandCanvas::snapped(int distance) const
{
    const int step = hasGrid_ ? Millimetre : FineStep;
    return qRound(double(distance) / step) * step;
}

QPoint BandCanvas::snappedIn(const ReportObject &holder, QPointF point) const
{
    const QPoint position = sheet_->positionIn(holder, point);
    return {std::max(snapped(position.x()), 0), std::max(snapped(position.y()), 0)};
}

QPoint BandCanvas::travel(const Drag &drag, QPoint start) const
{
    // A hand that means to go across leaves the other direction as it is, on the grid or not.
    const auto along = [this](double pixels, int from) {
        const int distance = qRound(pixels / sheet_->scale());
        return snapped(distance) == 0 ? 0 : snapped(from + distance) - from;
    };
    return {along(drag.to.x() - drag.from.x(), start.x()), along(drag.to.y() - drag.from.y(), start.y())};
}

BandCanvas::Landing BandCanvas::landingOf(const Drag &drag) const
{
    const auto &held = static_cast<const ReportComponent &>(*drag.object);
    Landing landing{nullptr, travel(drag, {held.Left, held.Top})};
    if (std::ranges::all_of(drag.carried,
                            [&](const QObject *other) { return other->parent() == held.parent(); })) {
        QRectF bounds;
        for (const ReportComponent *component : drag.carried)
            bounds |= sheet_->rectOf(*component).translated(drag.to - drag.from);
        // A region keeps what it has while the mouse is on it, but takes only what fits.
        landing.holder = sheet_->holderAt(drag.to, [&](const ReportObject &region) {
            return !drag.carried.contains(&region) &&
                   (isWithin(&held, &region) || sheet_->rectOf(region).contains(bounds));
        });
        if (landing.holder != held.parent()) {
            const QPoint at =
                sheet_->positionIn(*landing.holder, sheet_->rectOf(held).topLeft() + drag.to - drag.from);
            landing.by = {snapped(at.x()) - held.Left, snapped(at.y()) - held.Top};
        }
    }
    landing.by = stoppedAtEdges(drag.carried, landing.by);
    return landing;
}

QPoint BandCanvas::stretchOf(const Drag &drag) const
{
    const PaperArea area = static_cast<const ReportComponent &>(*drag.object).area();
    return travel(drag, {drag.edges & Qt::LeftEdge ? area.left : area.right(),
                         drag.edges & Qt::TopEdge ? area.top : area.bottom()});
}

int BandCanvas::bandHeightOf(const Drag &drag) const
{
    const int shown = qRound(sheet_->rectOf(*drag.object).height() / sheet_->scale());
    return std::max(shown + travel(drag, {0, shown}).y(), contentHeight(*drag.object));
}

// The keys

void BandCanvas::keyPressEvent(QKeyEvent *event)
{
    guarded([&] {
        const QPoint step =
            directionOf(event->key()) * (event->modifiers() & Qt::ControlModifier ? FineStep : Millimetre);
        if (event->key() == Qt::Key_Escape)
            stepOut();
        else if (IsPlainEnter(*event))
            OnOpen();
        else if (step.isNull() || editor_.selectedComponents().isEmpty())
            QAbstractScrollArea::keyPressEvent(event);
        else if (event->modifiers() & Qt::ShiftModifier)
            resizeSelection(editor_, Qt::RightEdge | Qt::BottomEdge, step, "resize");
        else
            moveSelection(editor_, step, nullptr, "move");
    });
}

void BandCanvas::stepOut()
{
    if (drag_ || !tool_.isEmpty()) {
        drag_.reset();
        setTool({});
        redraw();
    } else {
        editor_.select({static_cast<ReportObject *>(editor_.current().parent())});
    }
}

// What is dragged from the palette and the fields

void BandCanvas::dragEnterEvent(QDragEnterEvent *event)
{
    dragMoveEvent(event);
}

void BandCanvas::dragMoveEvent(QDragMoveEvent *event)
{
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(!ChoiceTree::draggedValue(*event->mimeData()).isEmpty() && !sheet_->bands().isEmpty());
}

void BandCanvas::dropEvent(QDropEvent *event)
{
    const QPointF point = event->position() - origin();
    const QStringList choice = ChoiceTree::draggedValue(*event->mimeData());
    ReportObject *holder = sheet_->holderAt(point, anyRegion);
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(holder && !choice.isEmpty() &&
                       guarded([&] { place(choice, *holder, snappedIn(*holder, point)); }));
}
