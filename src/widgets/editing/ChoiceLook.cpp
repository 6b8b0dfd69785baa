#include "widgets/editing/ChoiceLook.h"

#include <QRadioButton>
#include <QStyleOptionButton>
#include <QStylePainter>

namespace {

struct Mark {
    QStyle::PrimitiveElement element;
    QSize size;
    int room; ///< with the space between it and the caption
};

Mark markOf(const QAbstractButton &button)
{
    const bool radio = qobject_cast<const QRadioButton *>(&button);
    const auto metric = [&](QStyle::PixelMetric ofRadio, QStyle::PixelMetric ofCheck) {
        return button.style()->pixelMetric(radio ? ofRadio : ofCheck, nullptr, &button);
    };
    const QSize size(metric(QStyle::PM_ExclusiveIndicatorWidth, QStyle::PM_IndicatorWidth),
                     metric(QStyle::PM_ExclusiveIndicatorHeight, QStyle::PM_IndicatorHeight));
    return {radio ? QStyle::PE_IndicatorRadioButton : QStyle::PE_IndicatorCheckBox, size,
            size.width() + metric(QStyle::PM_RadioButtonLabelSpacing, QStyle::PM_CheckBoxLabelSpacing)};
}

int textFlags(const ChoiceLook &look)
{
    return int(look.horizontal | look.vertical) | Qt::TextShowMnemonic |
           (look.wordWrap ? Qt::TextWordWrap : 0);
}

} // namespace

void ChoiceLook::applyTo(QAbstractButton &button) const
{
    QSizePolicy policy(wordWrap ? QSizePolicy::Preferred : QSizePolicy::Minimum,
                       wordWrap ? QSizePolicy::Preferred : QSizePolicy::Fixed,
                       button.sizePolicy().controlType());
    policy.setHeightForWidth(wordWrap);
    button.setSizePolicy(policy);
    button.updateGeometry();
    button.update();
}

QSize ChoiceLook::size(const QAbstractButton &button, int width) const
{
    constexpr int CharactersPerLine = 24;

    QStyleOptionButton option;
    option.initFrom(&button);
    const Mark mark = markOf(button);
    const int room =
        width < 0 ? option.fontMetrics.averageCharWidth() * CharactersPerLine : width - mark.room;
    const QSize text =
        option.fontMetrics.boundingRect(QRect(0, 0, room, 0), textFlags(*this), button.text()).size();
    if (pushLike)
        return button.style()->sizeFromContents(QStyle::CT_PushButton, &option, text, &button);
    return QSize(mark.room + text.width() + 1, text.height()).expandedTo(mark.size);
}

void ChoiceLook::paint(QAbstractButton &button, QStyleOptionButton option) const
{
    QStylePainter painter(&button);
    if (pushLike)
        return painter.drawControl(QStyle::CE_PushButton, option);

    const Mark mark = markOf(button);
    const QRect caption = markOnRight ? button.rect().adjusted(0, 0, -mark.room, 0)
                                      : button.rect().adjusted(mark.room, 0, 0, 0);
    option.rect = QStyle::alignedRect(
        Qt::LeftToRight, vertical | (markOnRight ? Qt::AlignRight : Qt::AlignLeft), mark.size, button.rect());
    painter.drawPrimitive(mark.element, option);
    painter.drawItemText(caption, textFlags(*this), option.palette, button.isEnabled(), button.text(),
                         QPalette::WindowText);
    if (button.hasFocus()) {
        QStyleOptionFocusRect focus;
        focus.initFrom(&button);
        focus.rect = option.fontMetrics.boundingRect(caption, textFlags(*this), button.text());
        painter.drawPrimitive(QStyle::PE_FrameFocusRect, focus);
    }
}
