// The pieces of a markup are laid out into lines; the lines are then tested against a point, and drawn.

#include "widgets/markup/Markup.h"

#include "widgets/markup/MarkupReader.h"

#include <QPainter>
#include <QWidget>

namespace {

constexpr int LeftIndent = 1;
constexpr int CharactersPerTab = 8;

/// A piece, or one of its words, at its place in a line.
struct Placed {
    const MarkupPiece *piece;
    QString text;
    qreal left;
    qreal width;
    qreal ascent = 0; ///< of its font
    qreal descent = 0;

    const MarkupStyle &style() const { return piece->style; }
    bool isPicture() const { return piece->kind == MarkupPiece::Image; }
    qreal rise() const { return style().rise * (ascent + descent) / 4; }
};

struct Line {
    std::vector<Placed> parts;
    const MarkupStyle *paragraph = nullptr;
    qreal width = 0; ///< without the blank at its end
    qreal ascent = 0;
    qreal descent = 0;
    int pictureHeight = 0;
    Qt::Alignment textPlace = Qt::AlignBottom;
    bool hasBullet = false;
    bool ruled = false;
    QPoint origin;

    int textHeight() const { return qCeil(ascent + descent); }
    int height() const { return std::max(textHeight(), pictureHeight); }

    qreal baseline() const
    {
        const int spare = height() - textHeight();
        return origin.y() + ascent +
               (textPlace == Qt::AlignTop       ? 0
                : textPlace == Qt::AlignVCenter ? spare / 2
                                                : spare);
    }

    QRectF boxOf(const Placed &part) const
    {
        const qreal left = origin.x() + part.left;
        if (part.isPicture())
            return {QPoint(qRound(left), origin.y() + height() - part.piece->size.height()),
                    part.piece->size};
        return {left, baseline() - part.rise() - part.ascent, part.width, part.ascent + part.descent};
    }
};

/// The lines that find room in a rectangle. Every piece is used up by the line that it begins, so it ends.
class Layout {
public:
    /// `device` is null for the screen.
    Layout(const MarkupPieces &markup, const QFont &font, const QRect &rect, const QPaintDevice *device)
        : rect_(rect.adjusted(LeftIndent, 0, 0, 0)), device_(device)
    {
        for (const MarkupPiece &piece : markup.pieces) {
            if (!full_)
                add(piece);
        }
        if (!line_.parts.empty())
            endLine();
        if (lines_.empty())
            size_.setHeight(qCeil(metricsOf(font).height()));
    }

    const std::vector<Line> &lines() const { return lines_; }
    QSize size() const { return size_; }

    /// -1 when there is none.
    int linkAt(QPoint point) const
    {
        for (const Line &line : lines_) {
            for (const Placed &part : line.parts) {
                if (part.style().link >= 0 && rect_.contains(point) && line.boxOf(part).contains(point))
                    return part.style().link;
            }
        }
        return -1;
    }

private:
    QFontMetricsF metricsOf(const QFont &font) const
    {
        return device_ ? QFontMetricsF(font, device_) : QFontMetricsF(font);
    }

    void add(const MarkupPiece &piece)
    {
        const QFontMetricsF metrics = metricsOf(piece.style.font);
        switch (piece.kind) {
        case MarkupPiece::Text: return addText(piece, metrics);
        case MarkupPiece::Image: return addPicture(piece, metrics);
        case MarkupPiece::Bullet: return addBullet(piece, metrics);
        case MarkupPiece::Indent: x_ = std::max<qreal>(x_, piece.offset); return;
        case MarkupPiece::Tab: {
            const qreal tab = std::max(1.0, CharactersPerTab * metrics.averageCharWidth());
            x_ = (std::floor(x_ / tab) + 1) * tab;
            return;
        }
        case MarkupPiece::LineEnd:
        case MarkupPiece::Rule:
            if (line_.parts.empty())
                join(piece, metrics, 0);
            line_.ruled = piece.kind == MarkupPiece::Rule;
            return endLine();
        }
    }

    void addText(const MarkupPiece &piece, const QFontMetricsF &metrics)
    {
        // Most texts fit as they are, and are measured and drawn once instead of word by word.
        const QString &text = piece.text;
        if (const qreal width = metrics.horizontalAdvance(text); x_ + width <= rect_.width())
            return place(piece, text, width, metrics);

        for (qsizetype from = 0; from < text.size() && !full_;) {
            const qsizetype blank = text.indexOf(u' ', from);
            const QString word = text.mid(from, blank < 0 ? -1 : blank - from + 1);
            const qreal width = metrics.horizontalAdvance(word);
            if (word != u" ")
                makeRoomFor(width - blankAfter(word, metrics));
            place(piece, word, width, metrics);
            from += word.size();
        }
    }

    void addPicture(const MarkupPiece &piece, const QFontMetricsF &metrics)
    {
        makeRoomFor(piece.size.width());
        place(piece, {}, piece.size.width(), metrics);
        line_.pictureHeight = std::max(line_.pictureHeight, piece.size.height());
        line_.textPlace = piece.textPlace;
    }

    void addBullet(const MarkupPiece &piece, const QFontMetricsF &metrics)
    {
        if (line_.hasBullet)
            endLine();
        line_.hasBullet = true;
        x_ += piece.offset;
        place(piece, piece.text, metrics.horizontalAdvance(piece.text), metrics);
    }

    static qreal blankAfter(const QString &text, const QFontMetricsF &metrics)
    {
        return text.endsWith(u' ') ? metrics.horizontalAdvance(u' ') : 0;
    }

    void makeRoomFor(qreal width)
    {
        if (x_ + width <= rect_.width())
            return;
        if (!line_.parts.empty())
            endLine();
        x_ = 0;
    }

    void place(const MarkupPiece &piece, const QString &text, qreal width, const QFontMetricsF &metrics)
    {
        line_.parts.push_back({&piece, text, x_, width, metrics.ascent(), metrics.descent()});
        join(piece, metrics, line_.parts.back().rise());
        x_ += width;
        line_.width = x_ - blankAfter(text, metrics);
    }

    /// The line takes the paragraph of the piece, and the height that its font needs.
    void join(const MarkupPiece &piece, const QFontMetricsF &metrics, qreal rise)
    {
        line_.paragraph = &piece.style;
        line_.ascent = std::max(line_.ascent, metrics.ascent() + std::max(rise, 0.0));
        line_.descent = std::max(line_.descent, metrics.descent() - std::min(rise, 0.0));
    }

    void endLine()
    {
        Line line = std::exchange(line_, {});
        x_ = 0;
        full_ = full_ || (!lines_.empty() && line.height() > rect_.height() - size_.height());
        if (full_)
            return;
        const int width = qCeil(std::min<qreal>(line.width, QWIDGETSIZE_MAX));
        const int spare = std::max(0, rect_.width() - width);
        const Qt::Alignment alignment = line.paragraph->alignment;
        const int shift = alignment == Qt::AlignRight ? spare : alignment == Qt::AlignHCenter ? spare / 2 : 0;
        line.origin = rect_.topLeft() + QPoint(shift, size_.height());
        size_ = {std::max(size_.width(), LeftIndent + width), size_.height() + line.height()};
        lines_.push_back(std::move(line));
    }

    QRect rect_;
    const QPaintDevice *device_;
    std::vector<Line> lines_;
    QSize size_{0, 0};
    Line line_;
    qreal x_ = 0;
    bool full_ = false;
};

struct Drawing {
    QPainter &painter;
    const QRect &rect;
    const MarkupOptions &options;
    int hoveredLink;

    void draw(const MarkupPieces &markup, const Layout &layout) const
    {
        painter.save();
        painter.setClipRect(rect, painter.hasClipping() ? Qt::IntersectClip : Qt::ReplaceClip);
        painter.setBackgroundMode(Qt::TransparentMode);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        fill(rect, markup.background);
        if (!markup.tile.isNull())
            painter.drawTiledPixmap(rect, markup.tile);
        for (const Line &line : layout.lines())
            drawLine(line);
        painter.restore();
    }

    void fill(const QRectF &area, const QColor &color) const
    {
        if (color.isValid())
            painter.fillRect(area, color);
    }

    void drawLine(const Line &line) const
    {
        const QRect area(rect.left(), line.origin.y(), rect.width(), line.height());
        fill(area, line.paragraph->lineBackground);
        if (line.ruled)
            fill(QRect(area.bottomLeft(), area.bottomRight()), Qt::black);

        // Neighbours of one angle turn together, around the start of the first.
        const QTransform upright = painter.worldTransform();
        int angle = 0;
        for (const Placed &part : line.parts) {
            const QRectF box = line.boxOf(part);
            if (std::exchange(angle, part.style().angle) != part.style().angle) {
                const QPointF pivot(box.left(), line.baseline());
                painter.setWorldTransform(QTransform(upright)
                                              .translate(pivot.x(), pivot.y())
                                              .rotate(-angle)
                                              .translate(-pivot.x(), -pivot.y()));
            }
            if (part.isPicture())
                painter.drawPixmap(box, part.piece->picture, part.piece->picture.rect());
            else
                drawText(part, box);
        }
        if (angle != 0)
            painter.setWorldTransform(upright);
    }

    void drawText(const Placed &part, const QRectF &box) const
    {
        const MarkupStyle &style = part.style();
        const auto unlessHovered = [&](const QColor &usual, const QColor &hover) {
            return style.link >= 0 && style.link == hoveredLink && hover.isValid() ? hover : usual;
        };
        fill(box, unlessHovered(style.background, options.hoverBackground));

        const QPointF start(box.left(), box.top() + part.ascent);
        painter.setFont(style.font);
        if (style.shadow) {
            painter.setPen(options.shadowColor);
            painter.drawText(start + QPoint(options.shadowOffset, options.shadowOffset), part.text);
        }
        painter.setPen(unlessHovered(style.blink ? options.blinkColor : style.color, options.hoverColor));
        painter.drawText(start, part.text);
    }
};

} // namespace

MarkupResult DrawMarkupText(QPainter &painter, const QString &markup, const QRect &rect,
                            const MarkupOptions &options)
{
    const MarkupPieces pieces = readMarkup(markup, {painter.font(), painter.pen().color()}, options);
    const Layout layout(pieces, painter.font(), rect, painter.device());
    const int link = options.hitPoint ? layout.linkAt(*options.hitPoint) : -1;
    if (!options.checkOnly)
        Drawing{painter, rect, options, link}.draw(pieces, layout);
    return {.onLink = link >= 0,
            .href = pieces.links.value(link),
            .size = layout.size(),
            .plainText = pieces.plainText};
}

bool DrawMarkup(QPainter &painter, const QString &markup, const QRect &rect, const QColor &linkColor)
{
    return DrawMarkupText(painter, markup, rect, {.linkColor = linkColor}).onLink;
}

QSize markupSize(const QString &markup, const QFont &font, int width)
{
    const MarkupPieces pieces = readMarkup(markup, {font, Qt::black}, {});
    return Layout(pieces, font, {0, 0, width, QWIDGETSIZE_MAX}, nullptr).size();
}
