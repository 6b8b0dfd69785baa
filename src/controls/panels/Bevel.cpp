#include "controls/panels/Bevel.h"

#include <QStylePainter>
#include <qdrawutil.h>

namespace {
/// A line is one of shadow beside one of light.
constexpr int LineWidth = 2;
} // namespace

Qt::Alignment toQtAlignment(TAlignment alignment)
{
    return alignment == taRightJustify ? Qt::AlignRight
           : alignment == taCenter     ? Qt::AlignHCenter
                                       : Qt::AlignLeft;
}

TEBevel *groupHeading(const QString &caption, QWidget &parent)
{
    auto *heading = new TEBevel(bsSeparator, caption, &parent);
    QFont font = heading->font();
    font.setBold(true);
    heading->setFont(font);
    QPalette palette = heading->palette();
    const QColor colour = palette.color(QPalette::Highlight).darker(120);
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::WindowText, colour);
    heading->setPalette(palette);
    return heading;
}

TEBevel::TEBevel(TEBevelShape shape, const QString &caption, QWidget *parent)
    : QWidget(parent), shape_(shape), caption_(caption.trimmed())
{
    changed();
}

void TEBevel::SetShape(TEBevelShape shape)
{
    shape_ = shape;
    changed();
}

void TEBevel::SetStyle(TEBevelStyle style)
{
    style_ = style;
    changed();
}

void TEBevel::SetCaption(const QString &caption)
{
    caption_ = caption.trimmed();
    changed();
}

void TEBevel::SetAlignment(TAlignment alignment)
{
    alignment_ = alignment;
    changed();
}

void TEBevel::SetWordWrap(bool wordWrap)
{
    wordWrap_ = wordWrap;
    changed();
}

void TEBevel::SetCaptionMargin(const QMargins &margin)
{
    captionMargin_ = margin;
    changed();
}

void TEBevel::SetTransparent(bool transparent)
{
    transparent_ = transparent;
    changed();
}

void TEBevel::changed()
{
    const bool lying = shape_ == bsTopLine || shape_ == bsBottomLine || shape_ == bsSeparator;
    const bool upright = shape_ == bsLeftLine || shape_ == bsRightLine;
    QSizePolicy policy(upright ? QSizePolicy::Fixed : QSizePolicy::Preferred,
                       lying ? QSizePolicy::Fixed : QSizePolicy::Preferred);
    policy.setHeightForWidth(wordWrap_);
    setSizePolicy(policy);
    setAccessibleName(caption_);
    updateGeometry();
    update();
}

QMargins TEBevel::captionInset() const
{
    const int indent = fontMetrics().height() / 2;
    switch (shape_) {
    case bsFrame: return captionMargin_ + QMargins(indent, 0, indent, 0);
    case bsSeparator: return captionMargin_ + QMargins(0, 0, indent, 0);
    case bsSpacerCaption: return captionMargin_;
    default: return captionMargin_ + QMargins(indent, LineWidth, indent, LineWidth);
    }
}

int TEBevel::captionFlags() const
{
    return int(toQtAlignment(alignment_) | Qt::AlignTop) | Qt::TextExpandTabs |
           (wordWrap_ ? Qt::TextWordWrap : 0);
}

QRect TEBevel::captionRect(const QRect &area) const
{
    if (caption_.isEmpty() || shape_ == bsSpacer)
        return {};
    return fontMetrics().boundingRect(area - captionInset(), captionFlags(), caption_);
}

QSize TEBevel::sizeHint() const
{
    constexpr int CharactersPerLine = 30;
    const QRect caption = captionRect({0, 0, fontMetrics().averageCharWidth() * CharactersPerLine, 0});
    const QSize size =
        caption.isNull() ? QSize(LineWidth, LineWidth) : caption.size().grownBy(captionInset());
    return size.grownBy(contentsMargins());
}

int TEBevel::heightForWidth(int width) const
{
    const QRect caption = captionRect(QRect(0, 0, width, 0) - contentsMargins());
    return caption.isNull() ? sizeHint().height() : (caption + captionInset() + contentsMargins()).height();
}

void TEBevel::paintEvent(QPaintEvent *)
{
    QStylePainter painter(this);
    if (!transparent_)
        painter.fillRect(contentsRect(), palette().base());

    const QRect caption = captionRect(contentsRect());
    if (!caption.isNull()) {
        painter.drawItemText(contentsRect() - captionInset(), captionFlags(), palette(), isEnabled(),
                             caption_, QPalette::WindowText);
        const int gap = fontMetrics().horizontalAdvance(' ');
        painter.setClipRegion(QRegion(rect()) - caption.adjusted(-gap, 0, gap, 0));
    }
    paintShape(painter, caption);
}

void TEBevel::paintShape(QPainter &painter, const QRect &caption) const
{
    QPalette colors = palette();
    colors.setColor(QPalette::Dark, colors.color(QPalette::Mid));
    const bool lowered = style_ == bsLowered;
    const QRect area = contentsRect();
    const auto lying = [&](int y) {
        qDrawShadeLine(&painter, area.left(), y, area.right() + 1, y, colors, lowered);
    };
    const auto upright = [&](int x) {
        qDrawShadeLine(&painter, x, area.top(), x, area.bottom() + 1, colors, lowered);
    };
    const int firstLine = caption.top() + fontMetrics().height() / 2;

    switch (shape_) {
    case bsBox: return qDrawShadePanel(&painter, area, colors, lowered);
    case bsFrame:
        return qDrawShadeRect(
            &painter,
            QRect(QPoint(area.left(), caption.isNull() ? area.top() : firstLine), area.bottomRight()), colors,
            lowered);
    case bsTopLine: return lying(area.top() + 1);
    case bsBottomLine: return lying(area.bottom());
    case bsLeftLine: return upright(area.left() + 1);
    case bsRightLine: return upright(area.right());
    case bsSeparator: return lying((caption.isNull() ? area.center().y() : firstLine) + 1);
    case bsSpacer:
    case bsSpacerCaption: return;
    }
}
