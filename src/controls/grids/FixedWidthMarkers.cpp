#include "controls/grids/FixedWidthMarkers.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/Error.h"
#include "widgets/cells/BandHeader.h"

#include <QFontDatabase>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>

namespace {

constexpr TextId MarkerHint{5040};
constexpr TextId ColumnHint{5041};

constexpr int Gap = 6, BarHeight = 10, BlinkMilliseconds = 300;

void paintTriangle(QPainter &painter, QPoint tip, const QColor &color)
{
    painter.setPen(color);
    painter.setBrush(color);
    painter.drawPolygon(QPolygon({tip, tip + QPoint(4, BarHeight - 3), tip + QPoint(-4, BarHeight - 3)}));
}

} // namespace

TEFixedFileImport::TEFixedFileImport(QWidget *parent)
    : QAbstractScrollArea(parent), bodyFont_(QFontDatabase::systemFont(QFontDatabase::FixedFont))
{
    bodyFont_.setPointSizeF(QFontInfo(font()).pointSizeF());
    const QFontMetrics metrics(bodyFont_);
    character_ = {metrics.horizontalAdvance('W'), metrics.height() + 2};
    setFocusPolicy(Qt::StrongFocus);
    setContextMenuPolicy(Qt::PreventContextMenu);
    viewport()->setMouseTracking(true);
    connect(&blink_, &QTimer::timeout, this, [this] {
        cursorLit_ = !cursorLit_;
        viewport()->update(0, rulerHeight(), viewport()->width(), BarHeight);
    });
}

void TEFixedFileImport::SetLines(const QStringList &lines)
{
    lines_ = lines;
    qsizetype longest = 0;
    for (const QString &line : lines)
        longest = std::max(longest, line.size());
    SetMaxLength(int(longest));
}

void TEFixedFileImport::SetMaxLength(int length)
{
    maxLength_ = length;
    updateScrollBars();
}

// Markers

std::optional<TEMarker> TEFixedFileImport::FindMarker(int position) const
{
    const qsizetype index = positions_.indexOf(position);
    if (index < 0)
        return std::nullopt;
    return TEMarker{.Start = positions_.value(index - 1) + 1, .Finish = position};
}

bool TEFixedFileImport::AddMarker(int position)
{
    if (position == AtCursor)
        position = cursor_;
    if (position < 1 || position > maxLength_ || positions_.contains(position))
        return false;
    positions_ << position;
    markersChanged();
    return true;
}

void TEFixedFileImport::RemoveMarker(int position)
{
    if (positions_.removeOne(position == AtCursor ? cursor_ : position))
        markersChanged();
}

void TEFixedFileImport::ToggleMarker()
{
    if (!AddMarker())
        RemoveMarker();
}

void TEFixedFileImport::ClearMarkers()
{
    positions_.clear();
    cursor_ = 1;
    horizontalScrollBar()->setValue(0);
    markersChanged();
}

void TEFixedFileImport::markersChanged()
{
    std::ranges::sort(positions_);
    updateScrollBars();
    if (OnMarkerChange)
        guarded(OnMarkerChange);
}

void TEFixedFileImport::SetCursorColumn(int column)
{
    if (column < 1 || column >= maxLength_)
        return;
    cursor_ = column;
    cursorLit_ = true;
    QScrollBar &bar = *horizontalScrollBar();
    bar.setValue(std::clamp(bar.value(), column - viewport()->width() / character_.width(), column - 1));
    while (edgeOf(column) + Gap > viewport()->width() && bar.value() < std::min(bar.maximum(), column - 1))
        bar.setValue(bar.value() + 1);
    viewport()->update();
}

// Geometry

int TEFixedFileImport::LeftColumn() const
{
    return horizontalScrollBar()->value();
}

int TEFixedFileImport::TopLine() const
{
    return verticalScrollBar()->value();
}

int TEFixedFileImport::rulerHeight() const
{
    return fontMetrics().height() + 10;
}

int TEFixedFileImport::linesTop() const
{
    return rulerHeight() + BarHeight;
}

int TEFixedFileImport::linesLeft() const
{
    return fontMetrics().horizontalAdvance("0000");
}

int TEFixedFileImport::lastColumnInSight() const
{
    return LeftColumn() + viewport()->width() / character_.width();
}

int TEFixedFileImport::edgeOf(int column) const
{
    // Markers that are scrolled out of sight leave no gap.
    const auto before =
        std::ranges::count_if(positions_, [&](int at) { return at > LeftColumn() && at < column; });
    return linesLeft() + (column - LeftColumn()) * character_.width() + int(before) * Gap +
           (positions_.contains(column) ? Gap / 2 : 0);
}

int TEFixedFileImport::columnAt(int x) const
{
    int column = LeftColumn() + 1;
    while (std::abs(edgeOf(column + 1) - x) < std::abs(edgeOf(column) - x))
        ++column;
    return column;
}

bool TEFixedFileImport::isOverColumns(QPoint position) const
{
    return position.x() >= linesLeft() && position.y() >= rulerHeight();
}

void TEFixedFileImport::updateScrollBars()
{
    // At the right end, only the markers that are then in sight take room.
    int room = viewport()->width() - linesLeft() - Gap, columns = 0;
    while (columns < maxLength_ &&
           (room -= character_.width() + (positions_.contains(maxLength_ - columns) ? Gap : 0)) >= 0)
        ++columns;
    horizontalScrollBar()->setRange(0, maxLength_ - columns);
    horizontalScrollBar()->setPageStep(std::max(columns, 1));
    const int lines = std::max(1, (viewport()->height() - linesTop()) / character_.height());
    verticalScrollBar()->setRange(0, std::max(0, int(lines_.size()) - lines));
    verticalScrollBar()->setPageStep(lines);
    viewport()->update();
}

QSize TEFixedFileImport::sizeHint() const
{
    return {linesLeft() + 60 * character_.width(), linesTop() + 11 * character_.height()};
}

void TEFixedFileImport::resizeEvent(QResizeEvent *)
{
    updateScrollBars();
}

// Keyboard and mouse

void TEFixedFileImport::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Space: return ToggleMarker();
    case Qt::Key_Insert: return void(AddMarker());
    case Qt::Key_Delete: return RemoveMarker();
    case Qt::Key_Left:
    case Qt::Key_Minus: return SetCursorColumn(cursor_ - 1);
    case Qt::Key_Right:
    case Qt::Key_Plus: return SetCursorColumn(cursor_ + 1);
    default: QAbstractScrollArea::keyPressEvent(event);
    }
}

void TEFixedFileImport::mousePressEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    const int column = columnAt(position.x());
    const bool isMarked = positions_.contains(column);
    if (dragging_ || !isOverColumns(position) || (column >= maxLength_ && !isMarked))
        return;
    cursor_ = column;
    if (event->button() == Qt::RightButton)
        RemoveMarker();
    else if (event->button() == Qt::LeftButton)
        dragging_ = !AddMarker();
    viewport()->update();
}

void TEFixedFileImport::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint position = event->position().toPoint();
    if (dragging_) {
        dragTo(position.x());
        showHint(cursor_);
        QToolTip::showText(event->globalPosition().toPoint(), viewport()->toolTip(), viewport());
    } else {
        showHint(isOverColumns(position) ? columnAt(position.x()) : 0);
    }
}

void TEFixedFileImport::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || !std::exchange(dragging_, false))
        return;
    viewport()->setToolTip({});
    QToolTip::hideText();
}

void TEFixedFileImport::dragTo(int x)
{
    if (x < linesLeft() || x >= viewport()->width())
        horizontalScrollBar()->setValue(LeftColumn() + (x < linesLeft() ? -1 : 1));
    const int column = columnAt(std::min(x, viewport()->width() - Gap));
    if (column >= maxLength_ || positions_.contains(column) || !positions_.removeOne(cursor_))
        return;
    cursor_ = column;
    AddMarker();
}

void TEFixedFileImport::showHint(int column)
{
    const std::optional<TEMarker> marker = FindMarker(column);
    viewport()->setCursor(marker ? Qt::SizeHorCursor : Qt::ArrowCursor);
    if (marker)
        viewport()->setToolTip(FormatText(MarkerHint, column, marker->Length()));
    else
        viewport()->setToolTip(column > 0 ? FormatText(ColumnHint, column) : QString());
}

void TEFixedFileImport::focusInEvent(QFocusEvent *)
{
    cursorLit_ = true;
    blink_.start(BlinkMilliseconds);
    viewport()->update();
}

void TEFixedFileImport::focusOutEvent(QFocusEvent *)
{
    blink_.stop();
    viewport()->update();
}

// Painting

void TEFixedFileImport::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), palette().base());
    paintHeaderPlate(painter, QRect(0, 0, viewport()->width() + 1, linesTop()), palette());
    PaintRowHeader(painter);
    PaintHeader(painter);
    PaintLines(painter);
    PaintMarkerBar(painter);
}

void TEFixedFileImport::PaintRowHeader(QPainter &painter) const
{
    QRect cell(0, linesTop(), linesLeft() - 2, character_.height());
    for (int line = TopLine(); line < lines_.size() && cell.top() < viewport()->height(); ++line) {
        paintHeaderPlate(painter, cell, palette());
        painter.setPen(palette().color(QPalette::WindowText));
        painter.drawText(cell, Qt::AlignCenter, QString::number(line + 1));
        cell.translate(0, character_.height());
    }
}

void TEFixedFileImport::PaintHeader(QPainter &painter) const
{
    painter.setPen(palette().color(QPalette::WindowText));
    const int foot = rulerHeight() - 1, room = linesLeft();
    for (int column = LeftColumn() + 1; column <= lastColumnInSight(); ++column) {
        const int x = edgeOf(column);
        painter.drawLine(x, foot - (column % 5 == 0 ? 7 : 3), x, foot);
        if (column % 10 == 0)
            painter.drawText(QRect(x - room, 1, 2 * room, fontMetrics().height()), Qt::AlignCenter,
                             QString::number(column));
    }
}

void TEFixedFileImport::PaintLines(QPainter &painter) const
{
    painter.setFont(bodyFont_);
    painter.setPen(palette().color(QPalette::Text));
    const int endLine = std::min(int(lines_.size()), TopLine() + verticalScrollBar()->pageStep() + 1);
    // One by one, so that each stands under its tick whatever font supplies it.
    for (int column = LeftColumn() + 1; column <= lastColumnInSight(); ++column) {
        const int left = edgeOf(column) - character_.width() - (positions_.contains(column) ? Gap / 2 : 0);
        for (int line = TopLine(); line < endLine; ++line) {
            const QPoint corner(left, linesTop() + (line - TopLine()) * character_.height());
            painter.drawText(QRect(corner, character_), Qt::AlignCenter | Qt::TextDontClip,
                             lines_[line].mid(column - 1, 1));
        }
    }
}

void TEFixedFileImport::PaintMarkerBar(QPainter &painter) const
{
    const QColor color = palette().color(QPalette::Text);
    for (const int position : positions_) {
        if (position <= LeftColumn())
            continue;
        const int x = edgeOf(position);
        paintTriangle(painter, {x, rulerHeight() + 1}, color);
        painter.drawLine(x, linesTop() - 2, x, viewport()->height());
    }
    if (hasFocus() && cursorLit_ && cursor_ > LeftColumn())
        paintTriangle(painter, {edgeOf(cursor_), rulerHeight() + 1}, palette().color(QPalette::Highlight));
}
