#include "reports/page/Paragraphs.h"

#include <QPainter>
#include <QTextLayout>

#include <limits>

namespace {

constexpr double DotsPerTwip = Printed::DotsPerInch / 1440.0;
constexpr int BulletIndent = 284;
constexpr int TabDistance = 709;
constexpr int Unlimited = std::numeric_limits<int>::max();

ReportFont fontOf(const RichStyle &style, ReportFont font)
{
    if (!style.font.isEmpty())
        font.Name = style.font;
    if (style.size > 0)
        font.Size = style.size;
    font.Bold |= style.bold;
    font.Italic |= style.italic;
    font.Underline |= style.underline;
    font.StrikeOut |= style.strikeOut;
    if (style.colour)
        font.Color = QRgb(*style.colour);
    return font;
}

int indentOf(const RichLayout &layout)
{
    return layout.bullet ? BulletIndent : layout.leftIndent;
}

QTextOption optionOf(const RichLayout &layout)
{
    constexpr Qt::AlignmentFlag alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight,
                                                Qt::AlignJustify};
    QTextOption option(alignments[layout.alignment]);
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    option.setUseDesignMetrics(true);
    option.setTabStopDistance(TabDistance * DotsPerTwip);
    QList<qreal> tabs;
    for (int tab : layout.tabs)
        tabs << (tab - indentOf(layout) - layout.firstLineIndent) * DotsPerTwip;
    option.setTabArray(tabs);
    return option;
}

/// The lines of one paragraph, as many as fit into a height.
class Lines {
public:
    Lines(const RichParagraph &paragraph, const ReportFont &base, int width, int room)
        : first_(fontOf(paragraph.runs.value(0).style, base)), bullet_(paragraph.layout.bullet)
    {
        setText(paragraph, base);
        layout_.beginLayout();
        int indent = indentOf(paragraph.layout) + paragraph.layout.firstLineIndent;
        for (QTextLine line = layout_.createLine(); line.isValid(); line = layout_.createLine()) {
            const double left = std::min(indent * DotsPerTwip, width * Printed::DotsPerUnit / 2);
            line.setLeadingIncluded(true);
            line.setLineWidth(width * Printed::DotsPerUnit - left);
            line.setPosition({left, height_ * Printed::DotsPerUnit});
            const int lineHeight = Printed::unitsOfDots(line.height());
            if (lineHeight > room - height_) {
                firstLeftOut_ = line.textStart();
                break;
            }
            height_ += lineHeight;
            indent = indentOf(paragraph.layout);
        }
        layout_.endLayout();
    }

    int height() const { return height_; }
    /// The position of the first character that didn't fit.
    std::optional<int> firstLeftOut() const { return firstLeftOut_; }

    void draw(QPainter &painter, QPointF origin) const
    {
        painter.setPen(first_.Color);
        if (bullet_) {
            painter.setFont(layout_.font());
            painter.drawText(origin + QPointF(0, layout_.lineAt(0).ascent()), "•");
        }
        layout_.draw(&painter, origin);
    }

private:
    void setText(const RichParagraph &paragraph, const ReportFont &base)
    {
        QString text;
        QList<QTextLayout::FormatRange> formats;
        for (const RichRun &run : paragraph.runs) {
            if (paragraph.runs.size() > 1) {
                const ReportFont font = fontOf(run.style, base);
                QTextCharFormat format;
                format.setFont(font.toFont());
                format.setForeground(font.Color);
                formats.append({int(text.size()), int(run.text.size()), format});
            }
            text += run.text;
        }
        layout_.setText(text);
        layout_.setFont(first_.toFont());
        layout_.setFormats(formats);
        layout_.setTextOption(optionOf(paragraph.layout));
        layout_.setCacheEnabled(true);
    }

    QTextLayout layout_;
    ReportFont first_;
    bool bullet_;
    int height_ = 0;
    std::optional<int> firstLeftOut_;
};

std::pair<RichParagraph, RichParagraph> splitAt(const RichParagraph &paragraph, qsizetype position)
{
    RichParagraph head{paragraph.layout, {}};
    RichParagraph rest{
        {paragraph.layout.alignment, false, indentOf(paragraph.layout), 0, paragraph.layout.tabs}, {}};
    for (const RichRun &run : paragraph.runs) {
        if (position > 0)
            head.runs.append({run.text.left(position), run.style});
        if (position < run.text.size())
            rest.runs.append({run.text.mid(std::max<qsizetype>(position, 0)), run.style});
        position -= run.text.size();
    }
    if (QString &last = head.runs.last().text; last.endsWith(QChar::LineSeparator))
        last.chop(1);
    if (rest.runs.isEmpty())
        rest.runs.append({{}, head.runs.last().style});
    return {head, rest};
}

} // namespace

int paragraphsHeight(const DrawRichText &paragraphs, int width)
{
    int height = 0;
    for (const RichParagraph &paragraph : paragraphs.text.paragraphs)
        height += Lines(paragraph, paragraphs.font, width, Unlimited - height).height();
    return height;
}

SplitParagraphs splitParagraphs(const DrawRichText &paragraphs, int width, int height)
{
    const QList<RichParagraph> &all = paragraphs.text.paragraphs;
    SplitParagraphs split;
    for (qsizetype i = 0; i < all.size(); ++i) {
        const Lines lines(all[i], paragraphs.font, width, height - split.headHeight);
        split.headHeight += lines.height();
        if (!lines.firstLeftOut()) {
            split.head.paragraphs << all[i];
            continue;
        }
        split.rest.paragraphs = all.mid(i);
        if (*lines.firstLeftOut() > 0) {
            auto [head, rest] = splitAt(all[i], *lines.firstLeftOut());
            split.head.paragraphs << head;
            split.rest.paragraphs.first() = rest;
        }
        break;
    }
    return split;
}

void drawParagraphs(QPainter &painter, const DrawRichText &paragraphs, const PaperArea &area)
{
    PaperArea free = area;
    for (const RichParagraph &paragraph : paragraphs.text.paragraphs) {
        const Lines lines(paragraph, paragraphs.font, area.width, Unlimited);
        lines.draw(painter, free.inDots().topLeft());
        free.top += lines.height();
    }
}
