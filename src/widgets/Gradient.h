#pragma once

#include <QColor>
#include <QRect>

class QPainter;

/// Fills `rect` with `steps` bands (at least one) that go from `from` to one step short of `to`.
void DrawGradient(QPainter &painter, const QColor &from, const QColor &to, int steps, const QRect &rect,
                  bool horizontal);
