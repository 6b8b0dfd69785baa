#include "widgets/Gradient.h"

#include <QPainter>

void DrawGradient(QPainter &painter, const QColor &from, const QColor &to, int steps, const QRect &rect,
                  bool horizontal)
{
    steps = std::max(steps, 1);
    const int length = horizontal ? rect.width() : rect.height();
    for (int band = 0; band < steps; ++band) {
        const auto at = [&](int step, int first, int last) {
            return first + qRound(double(step) * (last - first) / steps);
        };
        const QColor color(at(band, from.red(), to.red()), at(band, from.green(), to.green()),
                           at(band, from.blue(), to.blue()));
        const int start = at(band, 0, length), size = at(band + 1, 0, length) - start;
        painter.fillRect(horizontal ? QRect(rect.left() + start, rect.top(), size, rect.height())
                                    : QRect(rect.left(), rect.top() + start, rect.width(), size),
                         color);
    }
}
