#include "widgets/grid/GroupPanel.h"

#include "platform/Error.h"
#include "widgets/cells/CellFace.h"

#include <QMouseEvent>
#include <QPainter>

namespace {
constexpr int Gap = 5;
}

void GroupPanel::setCaptions(const QStringList &captions)
{
    captions_ = captions;
    update();
}

QSize GroupPanel::sizeHint() const
{
    return {0, rowHeightFor(*this) + 2 * Gap};
}

QRect GroupPanel::tagRect(int tag) const
{
    const int left = (tag > 0 ? tagRect(tag - 1).right() : 0) + Gap;
    return {left, Gap, fontMetrics().horizontalAdvance(captions_.value(tag)) + 2 * CellMargin + PictureRoom,
            rowHeightFor(*this)};
}

QRect GroupPanel::crossRect(int tag) const
{
    QRect rect = tagRect(tag);
    rect.setLeft(rect.right() - PictureRoom);
    return rect;
}

int GroupPanel::placeAt(int x) const
{
    int place = 0;
    while (place < captions_.size() && tagRect(place).center().x() < x)
        ++place;
    return place;
}

void GroupPanel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), palette().color(QPalette::Mid));
    painter.fillRect(rect().adjusted(0, 0, 0, -1), palette().color(QPalette::Midlight));
    if (captions_.isEmpty()) {
        painter.setPen(palette().color(QPalette::Disabled, QPalette::Text));
        painter.drawText(rect().adjusted(2 * Gap, 0, 0, 0), Qt::AlignVCenter, invitation);
    }
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(palette().color(QPalette::Base));
    for (int tag = 0; tag < captions_.size(); ++tag) {
        painter.setPen(palette().color(QPalette::Mid));
        painter.drawRoundedRect(QRectF(tagRect(tag)).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
        painter.setPen(palette().color(QPalette::Text));
        painter.drawText(tagRect(tag).adjusted(CellMargin + 2, 0, 0, 0), Qt::AlignVCenter, captions_[tag]);
        painter.drawText(crossRect(tag), Qt::AlignCenter, "×");
    }
}

void GroupPanel::mousePressEvent(QMouseEvent *event)
{
    for (int tag = 0; tag < captions_.size() && event->button() == Qt::LeftButton; ++tag) {
        if (tagRect(tag).contains(event->position().toPoint())) {
            pressed_ = tag;
            setCursor(Qt::ClosedHandCursor);
        }
    }
}

void GroupPanel::mouseReleaseEvent(QMouseEvent *event)
{
    unsetCursor();
    const int tag = std::exchange(pressed_, -1);
    if (tag < 0)
        return;
    const QPoint position = event->position().toPoint();
    const bool removed = !rect().contains(position) || crossRect(tag).contains(position);
    const int place = placeAt(position.x());
    guarded([&] { onMove(tag, removed ? -1 : place > tag ? place - 1 : place); });
}
