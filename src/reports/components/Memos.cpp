#include "reports/components/Memos.h"

#include "platform/office_formats/Rtf.h"
#include "reports/ReportEnvironment.h"
#include "reports/page/Paragraphs.h"

namespace {

bool isBlank(const RichParagraph &paragraph)
{
    return std::ranges::all_of(paragraph.runs,
                               [](const RichRun &run) { return QStringView(run.text).trimmed().isEmpty(); });
}

} // namespace

QString ConvertMemoRtf(const QString &text)
{
    if (IsRtfText(text))
        return RtfToPlainText(text);
    const qsizetype start = text.indexOf("{\\rtf");
    return start < 0 ? text : text.left(start) + RtfToPlainText(text.mid(start));
}

int ParagraphsComponent::drawPlain(LayoutContext &context, const PaperArea &area, const QString &text) const
{
    static_assert(int(Printed::Alignment::Justified) == RichLayout::Justified);
    RichText lines = RichText::fromPlainText(ConvertMemoRtf(text));
    for (RichParagraph &line : lines.paragraphs)
        line.layout.alignment = RichLayout::Alignment(Alignment);
    return drawRich(context, area, std::move(lines));
}

int ParagraphsComponent::drawRich(LayoutContext &context, const PaperArea &area, RichText text) const
{
    while (!text.paragraphs.isEmpty() && isBlank(text.paragraphs.last()))
        text.paragraphs.removeLast();
    DrawRichText paragraphs{std::move(text), Font};
    PaperArea written = area;
    if (Stretch && context.canGrow()) {
        written.height = paragraphsHeight(paragraphs, area.width);
    } else {
        SplitParagraphs split = splitParagraphs(paragraphs, area.width, area.height);
        paragraphs.text = std::move(split.head);
        written.height = split.headHeight;
    }
    const int height = std::max(area.height, written.height);
    drawBackground(context, {area.left, area.top, area.width, height});
    if (written.height > 0)
        context.draw(written, std::move(paragraphs));
    return height;
}

int TEpMemo::layOut(LayoutContext &context, const PaperArea &area)
{
    return drawPlain(context, area, Text);
}

int TEpDBMemo::layOut(LayoutContext &context, const PaperArea &area)
{
    const BoundField field = context.field(*this);
    return drawPlain(context, area, printedText(field.value(), field.info().DisplayFormat));
}

int TEpRichText::layOut(LayoutContext &context, const PaperArea &area)
{
    return drawRich(context, area, readRtf(Rtf));
}

int TEpDBRichText::layOut(LayoutContext &context, const PaperArea &area)
{
    const auto text = valueAs<QString>(context.field(*this).value());
    return drawRich(context, area,
                    IsRtfText(text) ? readRtf(text)
                                    : RichText::fromPlainText(text, context.environment().richTextStyle));
}
