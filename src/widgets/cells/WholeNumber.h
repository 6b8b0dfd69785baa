#pragma once

#include <Qt>

class QPainter;
class QRect;
class QString;

/// Whether `text` is a figure, perhaps with a sign, a currency or a per cent mark.
bool isFigure(const QString &text);

/// Draws the number in one line with all its digits, condensed where `rect` is too narrow: cut, it would be
/// read as another one. Where that would be too small to read it draws "###".
void paintWholeNumber(QPainter &painter, const QRect &rect, Qt::Alignment alignment, const QString &number);
