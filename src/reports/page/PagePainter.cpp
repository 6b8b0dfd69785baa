#include "reports/page/Paragraphs.h"
#include "reports/page/Pictures.h"

#include <QCache>
#include <QPainter>
#include <QPainterPath>
#include <QTextLayout>

namespace {

using Printed::DotsPerUnit;

constexpr int RotatedTextFlags = Qt::TextExpandTabs | Qt::TextDontClip;

QSizeF uprightSize(const QString &text, const ReportFont &font)
{
    return QFontMetricsF(font.toFont()).size(RotatedTextFlags, text);
}

/// The same `QImage` each time, so that a PDF holds the logo of a thousand invoices once.
QImage decodedPicture(const QByteArray &file)
{
    constexpr int LargestSide = 2400;
    static QCache<QByteArray, QImage> pictures(48 << 20);
    if (const QImage *known = pictures.object(file))
        return *known;

    const QImage image = readPicture(file, {LargestSide, LargestSide});
    pictures.insert(file, new QImage(image), image.sizeInBytes() + file.size());
    return image;
}

class CommandPainter {
public:
    CommandPainter(QPainter &painter, const PaperArea &area)
        : painter_(painter), area_(area), box_(area.inDots())
    {
    }

    void operator()(const DrawText &text) const
    {
        if (text.text.isEmpty())
            return;
        const QFont font = text.font.toFont();
        QTextLayout layout(text.text, font);
        QTextLine line = onlyLine(layout);
        if (line.horizontalAdvance() > box_.width() && !text.number) {
            layout.setText(QFontMetricsF(font).elidedText(text.text, Qt::ElideRight, box_.width()));
            line = onlyLine(layout);
        }
        painter_.setPen(text.font.Color);
        const double spare = box_.width() - line.horizontalAdvance();
        if (spare < 0 && text.number) {
            painter_.save();
            painter_.translate(box_.topLeft());
            painter_.scale(box_.width() / line.horizontalAdvance(), 1);
            line.draw(&painter_, {});
            painter_.restore();
            return;
        }
        constexpr double shareBefore[] = {0, 0.5, 1, 0};
        line.draw(&painter_, box_.topLeft() + QPointF(spare * shareBefore[int(text.alignment)], 0));
    }

    void operator()(const DrawRotatedText &text) const
    {
        QRectF upright({}, uprightSize(text.text, text.font));
        upright.moveCenter({});
        painter_.save();
        painter_.translate(
            QRectF(box_.topLeft(), rotatedTextSize(text.text, text.font, text.angle)).center());
        painter_.rotate(-double(text.angle));
        painter_.setFont(text.font.toFont());
        painter_.setPen(text.font.Color);
        painter_.drawText(upright, RotatedTextFlags, text.text);
        painter_.restore();
    }

    void operator()(const DrawRichText &text) const { drawParagraphs(painter_, text, area_); }

    void operator()(const DrawLine &line) const
    {
        const QLineF edges[] = {{box_.topLeft(), box_.topRight()},
                                {box_.bottomLeft(), box_.bottomRight()},
                                {box_.topLeft(), box_.bottomLeft()},
                                {box_.topRight(), box_.bottomRight()}};
        painter_.setPen(line.pen.toPen());
        painter_.drawLine(edges[int(line.edge)]);
    }

    void operator()(const DrawShape &shape) const
    {
        constexpr double CornerRadius = 2000 * DotsPerUnit;
        painter_.setPen(shape.pen.toPen());
        painter_.setBrush(shape.fill.isValid() ? QBrush(shape.fill) : QBrush());
        switch (shape.outline) {
        case Printed::Outline::Rectangle: painter_.drawRect(box_); break;
        case Printed::Outline::RoundRectangle:
            painter_.drawRoundedRect(box_, CornerRadius, CornerRadius);
            break;
        case Printed::Outline::Ellipse: painter_.drawEllipse(box_); break;
        }
    }

    void operator()(const DrawPicture &picture) const
    {
        const QImage image = decodedPicture(picture.file);
        if (image.isNull())
            return;
        QRectF target = box_;
        if (picture.keepProportions)
            target.setSize(QSizeF(image.size()).scaled(box_.size(), Qt::KeepAspectRatio));
        if (picture.centred)
            target.moveCenter(box_.center());
        painter_.drawImage(target, image);
    }

    void operator()(const DrawFigure &figure) const
    {
        QPainterPath path;
        path.setFillRule(Qt::WindingFill);
        for (const QList<QPointF> &polygon : figure.polygons) {
            path.addPolygon(polygon);
            path.closeSubpath();
        }
        painter_.fillPath(QTransform(box_.width(), 0, 0, box_.height(), box_.left(), box_.top()).map(path),
                          figure.colour);
    }

    void operator()(const DrawChart &chart) const
    {
        painter_.setFont(chart.font.toFont());
        painter_.setPen(chart.font.Color);
        drawChart(painter_, box_, chart.chart, spanishRegional());
    }

private:
    static QTextLine onlyLine(QTextLayout &layout)
    {
        QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
        option.setWrapMode(QTextOption::NoWrap);
        option.setUseDesignMetrics(true);
        layout.setTextOption(option);
        layout.setCacheEnabled(true);
        layout.beginLayout();
        const QTextLine line = layout.createLine();
        layout.endLayout();
        return line;
    }

    QPainter &painter_;
    PaperArea area_;
    QRectF box_;
};

} // namespace

void paintPage(QPainter &painter, const ReportPage &page, const QRectF &target)
{
    const QSizeF dots = QSizeF(page.paper) * DotsPerUnit;
    painter.save();
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing |
                           QPainter::SmoothPixmapTransform);
    painter.translate(target.topLeft());
    painter.scale(target.width() / dots.width(), target.height() / dots.height());
    for (const DrawCommand &command : page.commands)
        std::visit(CommandPainter(painter, command.area), command.drawing);
    painter.restore();
}

QImage pageImage(const ReportPage &page, int dotsPerInch)
{
    QImage image((QSizeF(page.paper) * dotsPerInch / 25'400).toSize(), QImage::Format_RGB32);
    if (image.isNull())
        return image;
    image.fill(Qt::white);
    QPainter painter(&image);
    paintPage(painter, page, image.rect());
    painter.end();
    image.setDotsPerMeterX(qRound(dotsPerInch / 0.0254));
    image.setDotsPerMeterY(image.dotsPerMeterX());
    return image;
}

QSizeF rotatedTextSize(const QString &text, const ReportFont &font, int angle)
{
    return QTransform().rotate(-double(angle)).mapRect(QRectF({}, uprightSize(text, font))).size();
}
