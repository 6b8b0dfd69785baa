#include "screens/windows/NarrowWindow.h"

#include <QEvent>
#include <QScrollBar>

namespace {

/// Those of its widgets and of the layouts within it that take room.
QList<QLayoutItem *> shownWidgets(const QLayout &layout)
{
    QList<QLayoutItem *> items;
    for (int index = 0; QLayoutItem *item = layout.itemAt(index); ++index) {
        if (item->layout())
            items << shownWidgets(*item->layout());
        else if (item->widget() && !item->isEmpty())
            items << item;
    }
    return items;
}

} // namespace

QSize ButtonRow::sizeHint() const
{
    return QHBoxLayout::sizeHint() + QSize(0, addedHeight_);
}

QSize ButtonRow::minimumSize() const
{
    QSize widest(0, 0);
    for (const QLayoutItem *item : shownWidgets(*this))
        widest = widest.expandedTo(item->sizeHint());
    return widest.grownBy(contentsMargins()) + QSize(0, addedHeight_);
}

QSize ButtonRow::maximumSize() const
{
    return {QLAYOUTSIZE_MAX, QLAYOUTSIZE_MAX};
}

void ButtonRow::setGeometry(const QRect &bounds)
{
    int added = 0;
    if (bounds.width() >= QHBoxLayout::minimumSize().width()) {
        QHBoxLayout::setGeometry(bounds);
    } else {
        QLayout::setGeometry(bounds);
        added = breakIntoLines(bounds.marginsRemoved(contentsMargins()));
    }
    if (std::exchange(addedHeight_, added) != added)
        parentWidget()->updateGeometry();
}

int ButtonRow::breakIntoLines(const QRect &room)
{
    const QList<QLayoutItem *> items = shownWidgets(*this);
    const int height = QHBoxLayout::sizeHint().shrunkBy(contentsMargins()).height();
    int raised = 0, taken = 0;
    for (auto item = items.crbegin(); item != items.crend(); ++item) {
        const int width = (*item)->sizeHint().width();
        if (taken > 0 && taken + width > room.width()) {
            raised += height + spacing();
            taken = 0;
        }
        (*item)->setGeometry(
            {room.right() + 1 - taken - width, room.bottom() + 1 - raised - height, width, height});
        taken += width + spacing();
    }
    return raised;
}

StripBox::StripBox(QWidget *content)
{
    setWidget(content);
    content->setAutoFillBackground(false);
    setSizePolicy(QSizePolicy::Preferred, content->sizePolicy().verticalStretch() > 0 ? QSizePolicy::Expanding
                                                                                      : QSizePolicy::Maximum);
    connect(horizontalScrollBar(), &QScrollBar::rangeChanged, this, &QWidget::updateGeometry);
}

QSize StripBox::minimumSizeHint() const
{
    return {0, std::min(sizeHint().height(), 3 * fontMetrics().height())};
}

int StripBox::barHeight() const
{
    const QScrollBar &bar = *horizontalScrollBar();
    return bar.maximum() > 0 ? bar.sizeHint().height() : 0;
}

bool StripBox::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    return TEScrollBox::event(event);
}

void scrollIntoView(QWidget &control)
{
    if (!control.isVisible() || !control.visibleRegion().isEmpty())
        return;
    for (QWidget *around = control.parentWidget(); around; around = around->parentWidget()) {
        if (auto *box = qobject_cast<QScrollArea *>(around))
            box->ensureWidgetVisible(&control);
    }
}
