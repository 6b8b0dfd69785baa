#include "widgets/cells/BandHeader.h"

#include "platform/Error.h"
#include "widgets/cells/CellFace.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStandardItemModel>

BandHeader::BandHeader(QWidget *parent)
    : QHeaderView(Qt::Horizontal, parent), captions_(new QStandardItemModel(this))
{
    setModel(captions_);
    setSectionsMovable(true);
    setMinimumSectionSize(NarrowestColumn);
    setFocusPolicy(Qt::NoFocus);
    setAutoScroll(false);
    connect(this, &QHeaderView::sectionResized, this, guardedSlot([this](int section, int, int width) {
                if (arranging_)
                    return;
                pressed_ = -1;
                resizing_ = true;
                onResize(first_ + section, width);
            }));
}

void BandHeader::setColumns(int first, const QList<ShownColumn> &columns)
{
    const QScopedValueRollback arranging(arranging_, true);
    first_ = first;
    columns_ = columns;
    captions_->setColumnCount(int(columns.size()));
    for (int section = 0; section < columns.size(); ++section) {
        const ShownColumn &column = columns[section];
        if (captions_->headerData(section, Qt::Horizontal) != column.caption)
            captions_->setHeaderData(section, Qt::Horizontal, column.caption);
        setSectionResizeMode(section, column.sizable ? Interactive : Fixed);
        resizeSection(section, column.width);
    }
    viewport()->update();
}

void BandHeader::paintSection(QPainter *painter, const QRect &rect, int section) const
{
    const ShownColumn column = columns_.value(section);
    paintHeaderPlate(*painter, rect, palette());
    // As in any header view, the model may give a section its colours.
    const auto colorOf = [&](Qt::ItemDataRole role, QPalette::ColorRole usual) {
        const auto given = captions_->headerData(section, Qt::Horizontal, role).value<QColor>();
        return given.isValid() ? given : palette().color(usual);
    };
    painter->fillRect(rect.adjusted(0, 0, -1, -1), colorOf(Qt::BackgroundRole, QPalette::Window));
    QRect room = rect.adjusted(CellMargin, 0, -CellMargin - 1, -1);
    if (column.sorted != ColumnSort::None) {
        constexpr int MarkWidth = 10;
        room.setRight(room.right() - MarkWidth);
        paintArrow(*painter, QRect(room.right() + 1, room.top(), MarkWidth, room.height()),
                   column.sorted == ColumnSort::Ascending ? Qt::UpArrow : Qt::DownArrow,
                   palette().color(QPalette::Highlight));
    }
    const bool wraps = rect.height() >= rowHeightFor(*this, 2);
    painter->setFont(font());
    painter->setPen(colorOf(Qt::ForegroundRole, QPalette::WindowText));
    painter->drawText(room, toAlignment(column.alignment) | Qt::AlignVCenter | (wraps ? Qt::TextWordWrap : 0),
                      wraps ? column.caption
                            : fontMetrics().elidedText(column.caption, Qt::ElideRight, room.width()));
}

void BandHeader::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    guarded(onPress);
    pressPosition_ = event->position().toPoint();
    const int section = logicalIndexAt(pressPosition_);
    setSectionsMovable(columns_.value(section).movable);
    pressed_ = testAttribute(Qt::WA_SetCursor) ? -1 : section; // the cursor is set over a sizing handle
    QHeaderView::mousePressEvent(event);
}

void BandHeader::mouseMoveEvent(QMouseEvent *event)
{
    QHeaderView::mouseMoveEvent(event);
    const int section = logicalIndexAt(event->position().toPoint());
    if (!event->buttons() && std::exchange(hovered_, section) != section && section >= 0)
        tipIfCut(*viewport(), QRect(sectionViewportPosition(section), 0, sectionSize(section), height()),
                 columns_.value(section).caption);
}

void BandHeader::mouseReleaseEvent(QMouseEvent *event)
{
    QHeaderView::mouseReleaseEvent(event);
    const int section = std::exchange(pressed_, -1);
    const int place = visualIndex(section);
    for (int each = 0; each < count(); ++each)
        moveSection(visualIndex(each), each);
    if (std::exchange(resizing_, false))
        guarded(onResized);
    if (section < 0)
        return;

    const QPoint position = event->position().toPoint();
    guarded([&] {
        if ((position - pressPosition_).manhattanLength() < QApplication::startDragDistance())
            return onClick(first_ + section);
        if (!rect().contains(position) && onDropOutside(first_ + section, mapToGlobal(position)))
            return;
        if (place != section)
            onMove(first_ + section, first_ + place);
    });
}

void paintHeaderPlate(QPainter &painter, const QRect &rect, const QPalette &palette)
{
    painter.fillRect(rect, palette.color(QPalette::Mid));
    painter.fillRect(rect.adjusted(0, 0, -1, -1), palette.color(QPalette::Window));
}
