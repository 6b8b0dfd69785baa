#pragma once

// How one cell is measured and drawn, the same in grids and tree lists.

#include "business/rows/RowList.h"

#include <QIcon>

class QPainter;
class QWidget;

/// All that a cell shows, from left to right: indent, expander, pictures, and a check mark or a text.
struct CellFace {
    CellLook look;
    QString rtf; ///< drawn in place of the text when it isn't empty
    bool wrap = false;
    std::optional<Qt::CheckState> check;
    QList<QIcon> pictures;

    int indent = 0;               ///< in steps of `PictureRoom`
    bool branchLine = false;      ///< joins the last step to the content
    std::optional<bool> expanded; ///< shows an expander in the last step

    /// The room before the text.
    int lead() const;
};

inline constexpr int CellMargin = 6;
inline constexpr int PictureRoom = 18;

Qt::Alignment toAlignment(TAlignment alignment);
/// The height of a row of `lines` lines of text.
int rowHeightFor(const QWidget &view, int lines = 1);
/// The height that the whole text of a wrapped or rich cell needs.
int heightOfCell(const QWidget &view, const CellFace &face, int width);
void paintCell(QPainter &painter, const QWidget &view, const QRect &rect, const CellFace &face);
/// A small filled triangle.
void paintArrow(QPainter &painter, const QRect &rect, Qt::ArrowType direction, const QColor &color);
/// `share` of `top` over `base`.
QColor blend(const QColor &base, const QColor &top, float share);

/// Shows the whole of a text that is too wide for `rect`, for a moment; removes the tip when it fits.
void tipIfCut(QWidget &widget, const QRect &rect, const QString &text);
