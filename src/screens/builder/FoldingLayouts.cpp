#include "screens/builder/FoldingLayouts.h"

#include <QStyle>
#include <QWidget>

namespace {

/// How much wider than necessary a panel that folds now has to be before it unfolds. The scroll bar that
/// folding brings or spares mustn't undo it: the page would go to and fro for ever.
int reserveOf(const QWidget &panel)
{
    // Before it is seen, a panel only passes through sizes on its way to its own.
    return panel.isVisible() ? panel.style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, &panel) : 0;
}

FoldingGrid *gridOf(QLayoutItem &item)
{
    const QWidget *block = item.widget();
    return block ? dynamic_cast<FoldingGrid *>(block->layout()) : nullptr;
}

} // namespace

// The grid

void FoldingGrid::letMove(int row)
{
    QLayoutItem &item = *itemAt(count() - 1);
    Place place{};
    getItemPosition(count() - 1, &place.row, &place.column, &place.rows, &place.columns);
    movable_ << Movable{&item, place, row, item.widget() ? item.widget()->contentsMargins().left() : 0};
}

void FoldingGrid::invalidate()
{
    foldedWidth_ = -1;
    QGridLayout::invalidate();
}

void FoldingGrid::setMayFold(bool mayFold)
{
    if (std::exchange(mayFold_, mayFold) == mayFold)
        return;
    invalidate();
    parentWidget()->updateGeometry();
}

int FoldingGrid::widthUnfolded() const
{
    return folded_ ? unfoldedWidth_ : QGridLayout::minimumSize().width();
}

int FoldingGrid::widthFolded() const
{
    if (movable_.isEmpty() || folded_)
        return QGridLayout::minimumSize().width();
    if (foldedWidth_ >= 0)
        return foldedWidth_;
    int captions = 0, cells = 0, wide = 0;
    for (int index = 0; index < count(); ++index) {
        Place place{};
        getItemPosition(index, &place.row, &place.column, &place.rows, &place.columns);
        const int width = itemAt(index)->isEmpty() ? 0 : itemAt(index)->minimumSize().width();
        if (place.column == 0 && place.columns > 1)
            wide = std::max(wide, width);
        else if (itemAt(index)->widget())
            captions = std::max(captions, width);
        else
            cells = std::max(cells, width);
    }
    const QMargins margins = contentsMargins();
    foldedWidth_ = std::max(wide, captions + horizontalSpacing() + cells) + margins.left() + margins.right();
    return foldedWidth_;
}

QSize FoldingGrid::minimumSize() const
{
    const QSize usual = QGridLayout::minimumSize();
    return mayFold_ && !folded_ ? QSize(std::min(usual.width(), widthFolded()), usual.height()) : usual;
}

void FoldingGrid::setGeometry(const QRect &bounds)
{
    const int needed = widthUnfolded() + (folded_ ? reserve_ : 0);
    const bool folded = mayFold_ && !movable_.isEmpty() && bounds.width() < needed;
    if (folded != folded_)
        fold(folded);
    QGridLayout::setGeometry(bounds);
}

void FoldingGrid::put(QLayoutItem &item, const Place &place)
{
    const Qt::Alignment alignment = item.alignment();
    takeAt(indexOf(&item));
    if (QLayout *layout = item.layout())
        addLayout(layout, place.row, place.column, place.rows, place.columns, alignment);
    else
        addItem(&item, place.row, place.column, place.rows, place.columns, alignment);
}

void FoldingGrid::fold(bool folded)
{
    unfoldedWidth_ = widthUnfolded();
    reserve_ = reserveOf(*parentWidget());
    folded_ = folded;
    const int columns = columnCount();
    for (const auto &[item, usual, foldedRow, indent] : std::as_const(movable_)) {
        const int column = item->widget() || usual.column == 0 ? 0 : 1;
        put(*item, folded ? Place{foldedRow, column, 1, item->widget() ? 1 : columns - column} : usual);
        if (item->widget())
            item->widget()->setContentsMargins(folded ? 0 : indent, 0, 0, 0);
    }
    parentWidget()->updateGeometry();
}

// The row

void FoldingRow::addBlock(QWidget &block, int stretch, const QList<QLabel *> &captions)
{
    for (QLabel *caption : captions)
        captions_.emplaceBack(caption, 0);
    if (auto *grid = dynamic_cast<FoldingGrid *>(block.layout()))
        grid->setMayFold(false);
    addWidget(&block, stretch);
}

int FoldingRow::widthUnfolded() const
{
    if (isFolded())
        return unfoldedWidth_;
    int width = -spacing();
    for (int index = 0; const QLayoutItem *item = itemAt(index); ++index) {
        if (!item->isEmpty())
            width += item->minimumSize().width() + spacing();
    }
    return width;
}

QSize FoldingRow::minimumSize() const
{
    int widest = 0;
    for (int index = 0; QLayoutItem *item = itemAt(index); ++index) {
        if (const FoldingGrid *grid = item->isEmpty() ? nullptr : gridOf(*item))
            widest = std::max(widest, grid->widthFolded());
        else if (!item->isEmpty())
            widest = std::max(widest, item->minimumSize().width());
    }
    return {widest + contentsMargins().left() + contentsMargins().right(),
            QBoxLayout::minimumSize().height()};
}

void FoldingRow::setGeometry(const QRect &bounds)
{
    const int needed = widthUnfolded() + (isFolded() ? reserve_ : 0);
    if (const bool folded = bounds.width() < needed; folded != isFolded())
        fold(folded);
    QBoxLayout::setGeometry(bounds);
}

void FoldingRow::fold(bool folded)
{
    unfoldedWidth_ = widthUnfolded();
    reserve_ = reserveOf(*parentWidget());
    setDirection(folded ? TopToBottom : LeftToRight);
    for (int index = 0; QLayoutItem *item = itemAt(index); ++index) {
        // One that doesn't stretch would stand in the middle.
        if (item->widget() && item->widget()->sizePolicy().horizontalPolicy() == QSizePolicy::Fixed)
            item->setAlignment(folded ? Qt::AlignLeft : Qt::Alignment());
        if (FoldingGrid *grid = gridOf(*item))
            grid->setMayFold(folded);
    }

    int widest = 0;
    for (const auto &[caption, usualWidth] : std::as_const(captions_))
        widest = std::max(widest, caption->minimumWidth());
    for (auto &[caption, usualWidth] : captions_)
        caption->setMinimumWidth(folded ? (usualWidth = caption->minimumWidth(), widest) : usualWidth);
    parentWidget()->updateGeometry();
}
