// A screen full of coloured lines is drawn within one frame.

#include "bench/Bench.h"
#include "widgets/markup/Markup.h"

#include <QPainter>

namespace {

void measure()
{
    constexpr int Lines = 100, LineHeight = 20;
    const QString line =
        R"(<FONT color="clBlue">Y</FONT> Nombre del cliente <FONT color="clBlue">empieza por)"
        R"(</FONT> Ferretería %1, <FONT color="clRed">negado</FONT>)";
    QImage screen(800, Lines * LineHeight, QImage::Format_RGB32);
    screen.fill(Qt::white);
    QPainter painter(&screen);
    const auto draw = [&] {
        for (int n = 0; n < Lines; ++n)
            DrawMarkup(painter, line.arg(n), {0, n * LineHeight, screen.width(), LineHeight});
    };
    report({.name = "Draw 100 lines of markup", .ours = millisecondsOf(draw, 20), .goal = 16});
}

} // namespace

TARVOS_BENCH(measure)
