#include "widgets/cells/WholeNumber.h"

#include <QPainter>

bool isFigure(const QString &text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.isDigit(); }) &&
           std::ranges::none_of(text, [](QChar c) { return c.isLetter(); });
}

void paintWholeNumber(QPainter &painter, const QRect &rect, Qt::Alignment alignment, const QString &number)
{
    constexpr int SmallestPercentage = 60, Step = 5;
    const QFont usual = painter.font();
    const auto wanted = [&] { return painter.fontMetrics().horizontalAdvance(number); };
    QFont font = usual;
    for (int percentage = 100; wanted() > rect.width() && percentage > SmallestPercentage;) {
        percentage -= Step;
        font.setPointSizeF(QFontInfo(usual).pointSizeF() * percentage / 100);
        painter.setFont(font);
    }
    const bool fits = wanted() <= rect.width();
    if (!fits)
        painter.setFont(usual);
    painter.drawText(rect, int(alignment) | Qt::TextSingleLine, fits ? number : "###");
    painter.setFont(usual);
}
