#pragma once

// Short texts in colours and fonts: `<FONT color="clBlue">Y</FONT> a &lt; b`.
//
// Any text can be drawn and comes to an end, and the painter is left as it was found. A tag is known by its
// first letter, in either case; an unknown one is skipped, and a "<" that no ">" follows is text.
//
//     <B> <I> <U> <S> <SUB> <SUP> <SHAD> <BLINK>     each up to its closing tag
//     <FONT face= size= color= bgcolor=>             a colour is "clRed", "clHighlight" or "#FF0000"
//     <A href=>                                      a link
//     <R a=>                                         turned to the left by so many degrees
//     <P align= bgcolor=>                            left, center or right; </P> ends the line
//     <BR> <HR> <IND x=>                             a new line, one after a rule, a place in the line
//     <UL> <LI>                                      a level of a list, an item
//     <IMG src= align=>                              the line's text at its top, middle or foot
//     <BODY bgcolor= background=>                    under the whole rectangle
//
// Values stand in double quotes. A picture is "idx:3" (of the given list), "res://NAME" (of the picture
// library), "file://path", or "ssys:" and "lsys:" with a position or a path (the desktop's small and large
// icons); one that is missing takes no room.

#include <QIcon>
#include <QPalette>

#include <functional>
#include <optional>

class ImageList;
class QPainter;

struct MarkupOptions {
    bool checkOnly = false; ///< measures and tests the point, but draws nothing
    std::optional<QPoint> hitPoint = {};
    QColor linkColor = Qt::blue;
    /// Of the link under the point; an invalid one changes nothing.
    QColor hoverColor = {};
    QColor hoverBackground = {};
    QColor blinkColor = Qt::red;
    QColor shadowColor = QColor(128, 128, 128);
    int shadowOffset = 1;
    const ImageList *images = nullptr;
    bool scaleImages = false;
    double imageScale = 1;
    QPalette palette = {}; ///< gives the colours of the desktop
};

struct MarkupResult {
    bool onLink = false;
    QString href;
    QSize size;        ///< of the lines that found room
    QString plainText; ///< of the whole text, with "\r" for each <BR>
};

/// Starts with the painter's font and the colour of its pen. Words wrap; a word or picture that is wider than
/// `rect` gets a line of its own and is clipped. After the first line, only whole ones are drawn.
MarkupResult DrawMarkupText(QPainter &painter, const QString &markup, const QRect &rect,
                            const MarkupOptions &options = {});

/// The room that it takes on the screen when it is wrapped at `width`.
QSize markupSize(const QString &markup, const QFont &font, int width);

/// "clred", "clhighlight"…; black for an unknown name.
QColor MarkupColorByName(const QString &name, const QPalette &palette = {});
/// Invalid unless `value` is "#" and six hexadecimal digits.
QColor MarkupHexColor(const QString &value);

/// Gives the icon for what follows "ssys:" or "lsys:". The controls fill it.
std::function<QIcon(const QString &entry)> &markupSystemIcon();

// The rest of the interface, which nothing in the program calls.

/// The short form of `DrawMarkupText`. It has no point to test, so it gives false.
bool DrawMarkup(QPainter &painter, const QString &markup, const QRect &rect,
                const QColor &linkColor = Qt::blue);
