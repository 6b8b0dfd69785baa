#pragma once

// Markup as a row of pieces, each with the style that the tags before it add up to. Nothing is measured here.

#include "widgets/markup/Markup.h"

#include <QFont>

struct MarkupStyle {
    QFont font;
    QColor color;
    QColor background = {};
    int rise = 0; ///< 1 for raised text, -1 for lowered
    int angle = 0;
    bool shadow = false;
    bool blink = false;
    int link = -1; ///< a position in `MarkupPieces::links`

    // Of the paragraph
    Qt::Alignment alignment = Qt::AlignLeft;
    QColor lineBackground = {};
};

struct MarkupPiece {
    enum Kind { Text, Tab, Image, Bullet, Indent, LineEnd, Rule };

    Kind kind;
    MarkupStyle style;
    QString text = {};
    int offset = 0; ///< of a bullet from what is before it, of an indent from the left edge
    QPixmap picture = {};
    QSize size = {};                           ///< at which the picture is drawn
    Qt::Alignment textPlace = Qt::AlignBottom; ///< of the line's text beside the picture
};

struct MarkupPieces {
    std::vector<MarkupPiece> pieces;
    QStringList links;
    QColor background;
    QPixmap tile;
    QString plainText;
};

MarkupPieces readMarkup(const QString &markup, const MarkupStyle &start, const MarkupOptions &options);
