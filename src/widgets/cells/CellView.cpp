#include "widgets/cells/CellView.h"

#include "platform/Error.h"
#include "widgets/cells/ColumnWidths.h"
#include "widgets/cells/RowDrag.h"

#include <QApplication>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace {

constexpr int IndicatorWidth = 14;
/// Fixed columns that would leave less than this to the others scroll like them.
constexpr int NarrowestMiddleBand = 60;

int heightOfBar(const QWidget *bar)
{
    return bar && !bar->isHidden() ? bar->sizeHint().height() : 0;
}

} // namespace

PaintedStrip::PaintedStrip(QWidget *parent, std::function<void(QPainter &, const QRect &)> paint)
    : QWidget(parent), paint_(std::move(paint))
{
}

void PaintedStrip::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    paint_(painter, rect());
}

CellView::CellView(QWidget *parent)
    : QAbstractScrollArea(parent), headerRow_(new PaintedStrip(this, [this](QPainter &painter, QRect rect) {
          paintHeaderPlate(painter, rect.adjusted(0, 0, 1, 0), palette());
          paintHeaderPlate(painter, QRect(0, 0, indicatorWidth(), rect.height()), palette());
      }))
{
    for (BandHeader *&header : headers_) {
        header = new BandHeader(headerRow_);
        header->onPress = [this] { headerPressed(); };
        header->onClick = [this](int column) { columnClicked(column); };
        header->onResize = [this](int column, int width) { resizeByUser(column, width); };
        header->onResized = [this] {
            resized_ = -1;
            invalidateLayout();
        };
        header->onMove = [this](int from, int to) { columnMoved(from, to); };
        header->onDropOutside = [this](int column, QPoint place) { return columnDropped(column, place); };
    }
    setFocusPolicy(Qt::StrongFocus);
    horizontalScrollBar()->setSingleStep(20);
}

CellView::~CellView() = default;

void CellView::SetPopupMenu(QMenu *menu)
{
    menu_ = menu;
}

QSize CellView::sizeHint() const
{
    return {fontMetrics().averageCharWidth() * 50, rowHeightFor(*this) * 8};
}

bool CellView::hasKeyboard() const
{
    return isAncestorOf(window()->focusWidget());
}

int CellView::indicatorWidth() const
{
    return frame_.indicator ? IndicatorWidth : 0;
}

// Layout

void CellView::setColumns(const QList<ShownColumn> &columns, const Frame &frame)
{
    wanted_ = columns;
    frame_ = frame;
    invalidateLayout();
}

void CellView::setBars(QWidget *above, QWidget *below)
{
    above_ = above;
    below_ = below;
    invalidateLayout();
}

void CellView::invalidateLayout()
{
    if (!std::exchange(layoutIsStale_, true))
        QCoreApplication::postEvent(this, new QEvent(QEvent::LayoutRequest));
    viewport()->update();
}

void CellView::settleLayout()
{
    if (layingOut_)
        return;
    const QScopedValueRollback layingOut(layingOut_, true);
    while (std::exchange(layoutIsStale_, false)) {
        layOutBars();
        layOutColumns();
        const int count = lineCount();
        const int lastTop = count > 0 ? topLineFor(count - 1) : 0;
        verticalScrollBar()->setRange(0, lastTop);
        verticalScrollBar()->setPageStep(std::max(1, count - lastTop));
        placeBands();
        arranged();
    }
}

void CellView::layOutBars()
{
    const int header = frame_.headerLines > 0 ? rowHeightFor(*this, frame_.headerLines) + 2 : 0;
    const QMargins margins(0, heightOfBar(above_) + header, 0, heightOfBar(below_));
    if (margins != viewportMargins())
        setViewportMargins(margins);

    const QRect area = viewport()->geometry();
    headerRow_->setGeometry(area.left(), area.top() - header, area.width(), header);
    if (above_)
        above_->setGeometry(area.left(), area.top() - margins.top(), area.width(), heightOfBar(above_));
    if (below_)
        below_->setGeometry(area.left(), area.bottom() + 1, area.width(), margins.bottom());
}

void CellView::layOutColumns()
{
    const int room = viewport()->width() - indicatorWidth();
    QList<ShownColumn> columns = wanted_;
    for (ShownColumn &column : columns)
        column.width = std::max(column.width, BandHeader::NarrowestColumn);
    if (resized_ >= 0 && placed_.size() == columns.size()) {
        for (int column = 0; column < columns.size(); ++column)
            columns[column].width = (column == resized_ ? columns : placed_)[column].width;
    } else {
        // Without headings it is no table, but a list that is read at a glance.
        const int readable = frame_.headerLines > 0 ? 20 : 0, comfortable = 32;
        const int character = fontMetrics().horizontalAdvance(u'0');
        fitColumns(columns, room, readable * character, comfortable * character);
    }
    int fixedWidth = 0;
    for (const ShownColumn &column : std::as_const(columns))
        fixedWidth += column.band == Band::Middle ? 0 : column.width;

    std::array<QList<ShownColumn>, 3> byBand;
    bandWidths_ = {};
    offsets_.clear();
    for (ShownColumn &column : columns) {
        if (fixedWidth > room - NarrowestMiddleBand)
            column.band = Band::Middle;
        const auto band = size_t(column.band);
        offsets_ << std::exchange(bandWidths_[band], bandWidths_[band] + column.width);
        byBand[band] << column;
    }
    const bool sameWidths =
        std::ranges::equal(columns, placed_, {}, &ShownColumn::width, &ShownColumn::width);
    placed_ = columns;
    if (!sameWidths)
        columnWidthsChanged();

    const auto [left, middle, right] = bandWidths_;
    const int middleRoom = std::clamp(room - left - right, 0, middle);
    bands_ = {Span{indicatorWidth(), left}, Span{indicatorWidth() + left, middleRoom},
              Span{indicatorWidth() + left + middleRoom, right}};
    int first = 0;
    for (size_t band = 0; band < headers_.size(); ++band) {
        headers_[band]->setColumns(first, byBand[band]);
        first += int(byBand[band].size());
    }
    horizontalScrollBar()->setRange(0, middle - middleRoom);
    horizontalScrollBar()->setPageStep(middleRoom);
}

void CellView::placeBands()
{
    for (size_t band = 0; band < headers_.size(); ++band)
        headers_[band]->setGeometry(bands_[band].left, 0, bands_[band].width, headerRow_->height());
    headers_[size_t(Band::Middle)]->setOffset(horizontalScrollBar()->value());
    headerRow_->update();
    if (below_)
        below_->update();
    viewport()->update();
}

/// The others wait until the border is let go: it would slip from the mouse.
void CellView::resizeByUser(int column, int width)
{
    resized_ = column;
    columnResized(column, width);
}

int CellView::topLineFor(int line) const
{
    int room = viewport()->height() - lineHeight(line);
    while (line > 0 && (room -= lineHeight(line - 1)) >= 0)
        --line;
    return line;
}

CellView::Span CellView::spanOf(int column) const
{
    const int scrolled = placed_[column].band == Band::Middle ? horizontalScrollBar()->value() : 0;
    return {bandOf(column).left + offsets_[column] - scrolled, placed_[column].width};
}

QRect CellView::lineRect(int line) const
{
    int top = 0, each = verticalScrollBar()->value();
    if (line < each || line >= lineCount())
        return {};
    while (each < line && top < viewport()->height())
        top += lineHeight(each++);
    return each < line ? QRect() : QRect(0, top, viewport()->width(), lineHeight(line));
}

QRect CellView::cellRect(int line, int column)
{
    settleLayout();
    const QRect rect = lineRect(line);
    if (rect.isNull() || column < 0 || column >= placed_.size())
        return {};
    const Span span = spanOf(column);
    return {span.left, rect.top(), span.width, rect.height()};
}

CellView::Hit CellView::hitAt(QPoint position)
{
    Hit hit;
    int line = topLine();
    for (int bottom = 0; position.y() >= 0 && hit.line < 0 && line < lineCount(); ++line) {
        bottom += lineHeight(line);
        if (position.y() < bottom)
            hit.line = line;
    }
    const auto holds = [&](const Span &span) {
        return position.x() >= span.left && position.x() < span.left + span.width;
    };
    for (int column = 0; column < placed_.size(); ++column) {
        if (holds(bandOf(column)) && holds(spanOf(column)))
            hit.column = column;
    }
    return hit;
}

// Scrolling

int CellView::topLine()
{
    settleLayout();
    return verticalScrollBar()->value();
}

void CellView::setTopLine(int line)
{
    settleLayout();
    verticalScrollBar()->setValue(line);
}

void CellView::reveal(int line, int column)
{
    settleLayout();
    if (line >= 0 && line < lineCount())
        setTopLine(std::clamp(topLine(), topLineFor(line), line));
    if (column >= 0 && column < placed_.size() && placed_[column].band == Band::Middle) {
        const int toShowEnd = offsets_[column] + placed_[column].width - bandOf(column).width;
        QScrollBar &bar = *horizontalScrollBar();
        bar.setValue(std::min(offsets_[column], std::max(bar.value(), toShowEnd)));
    }
}

std::optional<int> CellView::lineAfterKey(int key, int line)
{
    settleLayout();
    const int last = lineCount() - 1;
    if (last < 0)
        return std::nullopt;
    line = std::min(line, last);
    switch (key) {
    case Qt::Key_Up: return std::max(line - 1, 0);
    case Qt::Key_Down: return std::min(line + 1, last);
    case Qt::Key_PageUp: return line <= 0 ? 0 : std::min(topLineFor(line), line - 1);
    case Qt::Key_PageDown: {
        int room = viewport()->height() - lineHeight(std::max(line, 0));
        int target = std::min(line + 1, last);
        room -= lineHeight(target);
        while (target < last && (room -= lineHeight(target + 1)) >= 0)
            ++target;
        return target;
    }
    default: return std::nullopt;
    }
}

void CellView::scrollContentsBy(int, int)
{
    placeBands();
    if (!layingOut_)
        arranged();
}

void CellView::resizeEvent(QResizeEvent *)
{
    invalidateLayout();
    guarded([this] { settleLayout(); });
}

// Painting

QColor CellView::background() const
{
    const QColor &color = hasKeyboard() ? ColorActive : ColorInactive;
    return color.isValid() ? color : palette().color(QPalette::Base);
}

void CellView::markSelected(CellLook &look, bool strong) const
{
    const QColor highlight = palette().color(QPalette::Highlight);
    look.background =
        strong ? highlight
               : blend(look.background.isValid() ? look.background : background(), highlight, 0.16f);
    if (strong)
        look.color = palette().color(QPalette::HighlightedText);
}

void CellView::paintEvent(QPaintEvent *event)
{
    guarded([this] { settleLayout(); });
    QPainter painter(viewport());
    painter.fillRect(event->rect(), background());
    try {
        paintLines(painter, event->rect());
    } catch (...) {
        // A message box would cause the next painting, and with it the next failure.
        painter.setClipping(false);
        painter.fillRect(viewport()->rect(), background());
        painter.setPen(palette().color(QPalette::Text));
        painter.drawText(viewport()->rect(), Qt::AlignCenter | Qt::TextWordWrap, currentErrorText());
    }
}

void CellView::paintLines(QPainter &painter, const QRect &area)
{
    const int width = bands_.back().left + bands_.back().width - indicatorWidth();
    const int current = currentLine(), count = lineCount();
    if (count == 0) {
        painter.setPen(palette().color(QPalette::PlaceholderText));
        painter.drawText(QRect(0, 0, viewport()->width(), 3 * rowHeightFor(*this)) & viewport()->rect(),
                         Qt::AlignCenter, tr("Aucune donnée à afficher"));
    }
    for (int line = topLine(), top = 0; line < count && top <= area.bottom(); ++line) {
        const QRect rect(indicatorWidth(), top, width, lineHeight(line));
        top += rect.height();
        if (top <= area.top())
            continue;
        paintLine(painter, line, rect);
        if (frame_.indicator) {
            QRect plate(0, rect.top(), IndicatorWidth, rect.height());
            paintHeaderPlate(painter, plate, palette());
            plate.setHeight(std::min(plate.height(), rowHeightFor(*this)));
            if (line == current)
                paintArrow(painter, plate, Qt::RightArrow, palette().color(QPalette::WindowText));
        }
        if (line == dropLine_) {
            painter.setPen(QPen(palette().color(QPalette::Highlight), 2));
            const QRect frame = rect.adjusted(1, 1, -1, -1);
            if (dropsAboveLine())
                painter.drawLine(frame.topLeft(), frame.topRight());
            else
                painter.drawRect(frame);
        }
    }
}

void CellView::paintCells(QPainter &painter, const QRect &rect,
                          const std::function<void(int, const QRect &)> &paint) const
{
    for (int column = 0; column < placed_.size(); ++column) {
        const Span span = spanOf(column);
        QRect cell(span.left, rect.top(), span.width, rect.height());
        const QRect clip = cell & QRect(bandOf(column).left, rect.top(), bandOf(column).width, rect.height());
        if (clip.isEmpty())
            continue;
        painter.setClipRect(clip);
        if (frame_.gridLines) {
            const QColor color = palette().color(QPalette::Midlight);
            painter.fillRect(QRect(cell.topRight(), cell.bottomRight()), color);
            painter.fillRect(QRect(cell.bottomLeft(), cell.bottomRight()), color);
            cell.adjust(0, 0, -1, -1);
        }
        paint(column, cell);
    }
    painter.setClipping(false);

    const auto divide = [&](int x) {
        painter.fillRect(QRect(x - 1, rect.top(), 1, rect.height()), palette().color(QPalette::Dark));
    };
    if (bands_.front().width > 0)
        divide(bands_[size_t(Band::Middle)].left);
    if (bands_.back().width > 0)
        divide(bands_.back().left);
}

// Keyboard and mouse

bool CellView::event(QEvent *event)
{
    switch (event->type()) {
    case QEvent::FontChange:
    case QEvent::StyleChange:
        columnWidthsChanged();
        invalidateLayout();
        break;
    case QEvent::LayoutRequest: guarded([this] { settleLayout(); }); break;
    case QEvent::FocusIn:
    case QEvent::FocusOut: viewport()->update(); break;
    case QEvent::Hide: finishDrag(false); break;
    case QEvent::ShortcutOverride:
        if (drag_) {
            event->accept();
            return true;
        }
        break;
    default: break;
    }
    return QAbstractScrollArea::event(event);
}

void CellView::keyPressEvent(QKeyEvent *event)
{
    bool used = true;
    guarded([&] {
        if (!drag_)
            used = (OnKeyDown && OnKeyDown(*event)) || keyPressed(*event);
        else if (event->key() == Qt::Key_Escape)
            finishDrag(false);
        else
            drag_->setModifiers(QGuiApplication::queryKeyboardModifiers());
    });
    event->setAccepted(used);
}

void CellView::keyReleaseEvent(QKeyEvent *event)
{
    if (drag_)
        guarded([this] { drag_->setModifiers(QGuiApplication::queryKeyboardModifiers()); });
    else
        event->ignore();
}

void CellView::mousePressEvent(QMouseEvent *event)
{
    finishDrag(false);
    press_.reset();
    pressPosition_ = event->position().toPoint();
    guarded([&] {
        const Hit hit = hitAt(pressPosition_);
        if (pressed(hit, *event) && hit.line >= 0 && event->button() == Qt::LeftButton)
            press_ = hit;
    });
}

void CellView::mouseMoveEvent(QMouseEvent *event)
{
    if (!event->buttons().testFlag(Qt::LeftButton) || (!press_ && !drag_))
        return;
    const QPoint position = event->position().toPoint();
    guarded([&] {
        if (!drag_ && (position - pressPosition_).manhattanLength() < QApplication::startDragDistance())
            return;
        if (!drag_ && Draggable) {
            press_.reset();
            if (beginDrag())
                drag_ = std::make_unique<RowDrag>(*this);
        }
        if (drag_)
            return drag_->moveTo(viewport()->mapToGlobal(position), event->modifiers());

        const int line = position.y() < 0 ? topLine() - 1 : hitAt(position).line;
        if (press_ && line >= 0 && line != currentLine()) {
            press_->line = -1; // it is no click any more
            swept(line);
        }
    });
}

void CellView::mouseReleaseEvent(QMouseEvent *event)
{
    if (drag_)
        return finishDrag(true);
    if (const auto press = std::exchange(press_, std::nullopt); press && press->line >= 0)
        guarded([&] { clicked(*press, event->modifiers()); });
}

void CellView::mouseDoubleClickEvent(QMouseEvent *event)
{
    guarded([&] {
        const Hit hit = hitAt(event->position().toPoint());
        if (event->button() == Qt::LeftButton && hit.line >= 0 && hit.line == currentLine())
            doubleClicked(hit);
        else
            mousePressEvent(event);
    });
}

void CellView::contextMenuEvent(QContextMenuEvent *event)
{
    if (!menu_)
        return event->ignore();
    const QRect line = lineRect(currentLine());
    const bool byKey = event->reason() == QContextMenuEvent::Keyboard && !line.isNull();
    menu_->popup(byKey ? viewport()->mapToGlobal(line.bottomLeft() + QPoint(PictureRoom, 0))
                       : event->globalPos());
}

void CellView::setDropLine(int line)
{
    if (std::exchange(dropLine_, line) != line)
        viewport()->update();
}

void CellView::finishDrag(bool dropped)
{
    std::unique_ptr<RowDrag> drag = std::move(drag_);
    if (!drag)
        return;
    const std::function<void()> carryOut = drag->dropAction();
    drag.reset();
    const QPointer alive(this);
    if (dropped && carryOut)
        guarded(carryOut);
    if (alive)
        guarded([this] { endDrag(); });
}
