#include "widgets/cells/CellFace.h"

#include "platform/office_formats/Rtf.h"
#include "widgets/cells/WholeNumber.h"
#include "widgets/markup/Markup.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QStyleOption>
#include <QTextDocument>
#include <QToolTip>
#include <QWidget>

namespace {

constexpr int VerticalMargin = 3;
constexpr int PictureSize = 16;
constexpr int WrapFlags = Qt::TextWordWrap | Qt::TextExpandTabs;

QFont fontOf(const QWidget &view, const CellLook &look)
{
    QFont font = view.font();
    font.setBold(look.bold || font.bold());
    font.setItalic(look.italic);
    font.setStrikeOut(look.strikeOut);
    return font;
}

void layOut(QTextDocument &document, const QWidget &view, const CellFace &face, int width)
{
    document.setUndoRedoEnabled(false);
    document.setDefaultFont(fontOf(view, face.look));
    readRtf(face.rtf).toDocument(document, view.logicalDpiX());
    document.setDocumentMargin(0);
    document.setTextWidth(width);
}

void paintRichText(QPainter &painter, const QWidget &view, const QRect &rect, const CellFace &face)
{
    QTextDocument document;
    layOut(document, view, face, rect.width());
    QAbstractTextDocumentLayout::PaintContext context;
    context.palette.setColor(QPalette::Text, painter.pen().color());
    context.clip = QRect(QPoint(), rect.size());
    painter.save();
    painter.translate(rect.topLeft());
    painter.setClipRect(context.clip, Qt::IntersectClip);
    document.documentLayout()->draw(&painter, context);
    painter.restore();
}

void paintCheck(QPainter &painter, const QWidget &view, const QRect &rect, Qt::CheckState state)
{
    QStyleOptionButton option;
    option.initFrom(&view);
    option.state &= QStyle::State_Enabled;
    option.state |= state == Qt::Checked     ? QStyle::State_On
                    : state == Qt::Unchecked ? QStyle::State_Off
                                             : QStyle::State_NoChange;
    const int size = view.style()->pixelMetric(QStyle::PM_IndicatorWidth, &option, &view);
    option.rect = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {size, size}, rect);
    view.style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &option, &painter, &view);
}

void paintText(QPainter &painter, const QWidget &view, const QRect &rect, const CellFace &face)
{
    painter.setFont(fontOf(view, face.look));
    if (face.look.markup) {
        DrawMarkupText(painter, face.look.text, rect, {.palette = view.palette()});
        return;
    }
    if (face.look.alignment == taRightJustify && isFigure(face.look.text)) {
        const QRect line(rect.topLeft(), QSize(rect.width(), painter.fontMetrics().height()));
        return paintWholeNumber(painter, line, Qt::AlignRight | Qt::AlignVCenter, face.look.text);
    }
    const int alignment = toAlignment(face.look.alignment) | Qt::AlignTop;
    if (face.wrap)
        return painter.drawText(rect, alignment | WrapFlags, face.look.text);

    // No column is wide enough for more, and a note may have pages.
    constexpr int MostCharacters = 500;
    QString line = face.look.text.left(MostCharacters);
    line.remove(u'\r').replace(u'\n', u' ').replace(u'\t', u' ');
    painter.drawText(rect, alignment | Qt::TextSingleLine,
                     painter.fontMetrics().elidedText(line, Qt::ElideRight, rect.width()));
}

void paintPicture(QPainter &painter, const QWidget &view, const QRect &step, const QIcon &picture,
                  const QColor &background)
{
    const QRect rect =
        QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {PictureSize, PictureSize}, step);
    // The pictures are thin lines, made for a light ground.
    if (!picture.isNull() && background.isValid() && background.lightness() < 128)
        painter.fillRect(rect, blend(view.palette().color(QPalette::Base), background, 0.16f));
    picture.paint(&painter, rect);
}

void paintBranch(QPainter &painter, const QWidget &view, const QRect &step, const CellFace &face)
{
    if (face.expanded) {
        paintArrow(painter, step, *face.expanded ? Qt::DownArrow : Qt::RightArrow, painter.pen().color());
    } else if (face.branchLine) {
        const QColor color = view.palette().color(QPalette::Mid);
        painter.fillRect(QRect(step.center().x(), step.top(), 1, step.height() / 2), color);
        painter.fillRect(QRect(step.center().x(), step.center().y(), step.width() / 2, 1), color);
    }
}

} // namespace

int CellFace::lead() const
{
    return (indent + int(pictures.size())) * PictureRoom;
}

Qt::Alignment toAlignment(TAlignment alignment)
{
    return alignment == taRightJustify ? Qt::AlignRight
           : alignment == taCenter     ? Qt::AlignHCenter
                                       : Qt::AlignLeft;
}

int rowHeightFor(const QWidget &view, int lines)
{
    const QFontMetrics metrics = view.fontMetrics();
    return metrics.height() + (lines - 1) * metrics.lineSpacing() + 2 * VerticalMargin + 1;
}

int heightOfCell(const QWidget &view, const CellFace &face, int width)
{
    const int room = std::max(1, width - face.lead() - 2 * CellMargin);
    int height = 0;
    if (!face.rtf.isEmpty()) {
        QTextDocument document;
        layOut(document, view, face, room);
        height = qCeil(document.size().height());
    } else if (face.wrap && face.look.markup) {
        height = markupSize(face.look.text, fontOf(view, face.look), room).height();
    } else if (face.wrap) {
        const QFontMetrics metrics(fontOf(view, face.look), &view);
        height = metrics.boundingRect(QRect(0, 0, room, 0), WrapFlags, face.look.text).height();
    }
    return std::max(rowHeightFor(view), height + 2 * VerticalMargin + 1);
}

void paintCell(QPainter &painter, const QWidget &view, const QRect &rect, const CellFace &face)
{
    const CellLook &look = face.look;
    if (look.background.isValid())
        painter.fillRect(rect, look.background);
    if (look.topLine.isValid())
        painter.fillRect(QRect(rect.topLeft(), QSize(rect.width(), 1)), look.topLine);
    painter.setPen(look.color.isValid() ? look.color : view.palette().color(QPalette::Text));

    QRect step(rect.left() + (face.indent - 1) * PictureRoom + 1, rect.top(), PictureRoom,
               std::min(rect.height(), rowHeightFor(view)));
    if (face.indent > 0)
        paintBranch(painter, view, step, face);
    for (const QIcon &picture : face.pictures) {
        step.translate(PictureRoom, 0);
        paintPicture(painter, view, step, picture, look.background);
    }

    const QRect room = rect.adjusted(face.lead() + CellMargin, VerticalMargin, -CellMargin, -1);
    if (face.check)
        paintCheck(painter, view, QRect(room.left(), step.top(), room.width(), step.height()), *face.check);
    else if (!face.rtf.isEmpty())
        paintRichText(painter, view, room, face);
    else if (!look.text.isEmpty())
        paintText(painter, view, room, face);
}

void paintArrow(QPainter &painter, const QRect &rect, Qt::ArrowType direction, const QColor &color)
{
    const QPointF rightwards[] = {{-2, -4}, {2.5, 0}, {-2, 4}};
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(QRectF(rect).center());
    painter.rotate(direction == Qt::DownArrow ? 90 : direction == Qt::UpArrow ? -90 : 0);
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawPolygon(rightwards, std::size(rightwards));
    painter.restore();
}

QColor blend(const QColor &base, const QColor &top, float share)
{
    return QColor::fromRgbF(std::lerp(base.redF(), top.redF(), share),
                            std::lerp(base.greenF(), top.greenF(), share),
                            std::lerp(base.blueF(), top.blueF(), share));
}

void tipIfCut(QWidget &widget, const QRect &rect, const QString &text)
{
    constexpr int Milliseconds = 1500;
    const QString whole = text.trimmed();
    if (whole.isEmpty() || widget.fontMetrics().horizontalAdvance(whole) <= rect.width() - 2 * CellMargin)
        return QToolTip::hideText();
    // Converted, so that what a user has typed is never taken for mark-up.
    QToolTip::showText(widget.mapToGlobal(rect.center()),
                       Qt::convertFromPlainText(whole, Qt::WhiteSpaceNormal), &widget, rect, Milliseconds);
}
