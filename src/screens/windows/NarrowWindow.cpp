#include "screens/windows/NarrowWindow.h"

#include <QEvent>
#include <QGuiApplication>
#include <QScreen>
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

/// A scroll area gives its content all the height that it would like. This one makes do with less, as long as
/// its lists can shrink.
class Shrinkable : public QWidget {
public:
    explicit Shrinkable(QWidget *content)
    {
        auto *layout = new QVBoxLayout(this);
        layout->setContentsMargins({});
        layout->addWidget(content);
    }

    int heightForWidth(int width) const override { return layout()->totalMinimumHeightForWidth(width); }
};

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

QRect roomOn(const QScreen &screen)
{
    constexpr int Border = 4, TitleBar = 40;
    return screen.availableGeometry().adjusted(Border, TitleBar, -Border, -Border);
}

QSize WindowColumn::minimumSize() const
{
    const QSize needed = QVBoxLayout::minimumSize();
    const QWidget &window = *parentWidget();
    return window.isWindow() ? needed.boundedTo(roomOn(*window.screen()).size()) : needed;
}

ContentBox::ContentBox(QWidget *content)
{
    setWidget(new Shrinkable(content));
    this->content()->setAutoFillBackground(false);
    for (const QScrollBar *bar : {horizontalScrollBar(), verticalScrollBar()})
        connect(bar, &QScrollBar::rangeChanged, this, &QWidget::updateGeometry);
}

int ContentBox::heightForWidth(int width) const
{
    const QSize bars = barSizes();
    return content()->layout()->totalHeightForWidth(width - bars.width()) + bars.height();
}

QSize ContentBox::barSizes() const
{
    const auto thickness = [](const QScrollBar &bar, int size) { return bar.maximum() > 0 ? size : 0; };
    const QScrollBar &beside = *verticalScrollBar(), &below = *horizontalScrollBar();
    return {thickness(beside, beside.sizeHint().width()), thickness(below, below.sizeHint().height())};
}

bool ContentBox::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    return TEScrollBox::event(event);
}

StripBox::StripBox(QWidget *content) : ContentBox(content)
{
    setSizePolicy(QSizePolicy::Preferred, content->sizePolicy().verticalStretch() > 0 ? QSizePolicy::Expanding
                                                                                      : QSizePolicy::Maximum);
}

QSize StripBox::minimumSizeHint() const
{
    return {0, std::min(sizeHint().height(), 3 * fontMetrics().height())};
}

void scrollIntoView(QWidget &control)
{
    // What is being clicked must not move away.
    const bool isClicked = QGuiApplication::mouseButtons() != Qt::NoButton;
    if (!control.isVisible() || (isClicked && !control.visibleRegion().isEmpty()))
        return;
    for (QWidget *around = control.parentWidget(); around; around = around->parentWidget()) {
        if (auto *box = qobject_cast<QScrollArea *>(around))
            box->ensureWidgetVisible(&control);
    }
}
