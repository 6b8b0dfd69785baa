#include "reports/components/RuledTable.h"

#include <span>

using Printed::BandKind;
using Printed::Edge;

namespace {

constexpr int GapAboveFooter = 1000;

const DrawLine *frameLine(const DrawCommand &command)
{
    const auto *line = command.as<DrawLine>();
    return line && line->role != DrawLine::Plain ? line : nullptr;
}

bool isOfFrame(const DrawCommand &command)
{
    return frameLine(command) || (command.as<DrawShape>() && command.as<DrawShape>()->ofFrame);
}

/// The top of what follows the first run of details.
int endOfDetails(const ReportPage &page, const PaperArea &printable)
{
    const auto isDetail = [](const DrawCommand &command) { return command.mainBand == BandKind::Detail; };
    const auto after =
        std::find_if_not(std::ranges::find_if(page.commands, isDetail), page.commands.end(), isDetail);
    return after == page.commands.end() ? printable.bottom() : after->area.top;
}

void stretchPageFrames(ReportPage &page, const PaperArea &printable)
{
    const int detailsEnd = endOfDetails(page, printable);
    int top = printable.top;
    int footerTop = printable.bottom();
    for (const DrawCommand &command : page.commands) {
        const BandKind band = command.mainBand;
        if (band == BandKind::Footer || band == BandKind::GroupFooter)
            footerTop = std::min(footerTop, command.area.top);
        else if (band >= BandKind::Title && band <= BandKind::GroupHeader && command.area.top < detailsEnd)
            top = std::max(top, command.area.bottom());
    }
    for (DrawCommand &command : page.commands) {
        if (command.band == BandKind::PageStyle && isOfFrame(command)) {
            command.area.top = top;
            command.area.height = std::max(footerTop - GapAboveFooter - top, 0);
        }
    }
}

/// Takes the pen from the lines between the rows of one section that are not to be seen.
void joinRows(std::span<DrawCommand> section)
{
    const auto hide = [](DrawCommand &command) {
        std::get<DrawLine>(command.drawing).pen = ReportPen::none();
    };
    struct Seen {
        bool top = false;
        DrawCommand *bottom = nullptr; ///< the latest, unless a top line came after it
    };
    QHash<std::pair<QString, int>, Seen> frames;
    for (DrawCommand &command : section) {
        const DrawLine *line = frameLine(command);
        if (!line || (line->edge != Edge::Top && line->edge != Edge::Bottom))
            continue;
        Seen &seen = frames[{command.component, command.area.left}];
        const bool keeps = line->role == DrawLine::FrameThatKeepsLines;
        if (line->edge == Edge::Bottom) {
            if (seen.bottom && !keeps)
                hide(*seen.bottom);
            seen.bottom = &command;
        } else if (keeps ? std::exchange(seen.bottom, nullptr) != nullptr : std::exchange(seen.top, true)) {
            hide(command);
        }
    }
}

} // namespace

int TEpTableau::layOut(LayoutContext &context, const PaperArea &area)
{
    const DrawLine::Role role = KeepLines ? DrawLine::FrameThatKeepsLines : DrawLine::Frame;
    QList<int> boundaries;
    int left = area.left;
    for (const TEpColumn &column : Groups.value(0).Columns) {
        const int width = std::clamp(column.Width, 0, area.right() - left);
        if (!column.Transparent && width > 0)
            context.draw(
                {left, area.top, width, area.height},
                DrawShape{.pen = ReportPen::none(), .fill = column.AppStyle.BackColor, .ofFrame = true});
        left += width;
        if (width > 0 && left < area.right())
            boundaries << left;
    }
    for (int boundary : std::as_const(boundaries))
        context.draw({boundary, area.top, 0, area.height}, DrawLine{Pen, Edge::Left, role});
    for (auto [edge, shown] : {std::pair{Edge::Top, ShowUpperLine},
                               {Edge::Bottom, ShowLowerLine},
                               {Edge::Left, true},
                               {Edge::Right, true}})
        if (shown)
            context.draw(area, DrawLine{Pen, edge, role});
    return area.height;
}

void TableFrameAdjustPage(ReportPage &page, const PaperArea &printable)
{
    if (std::ranges::none_of(page.commands, isOfFrame))
        return;
    for (auto start = page.commands.begin(); start != page.commands.end();) {
        const auto end = std::find_if(start, page.commands.end(), [&](const DrawCommand &command) {
            return command.band != start->band;
        });
        joinRows({start, end});
        start = end;
    }
    stretchPageFrames(page, printable);
    std::erase_if(page.commands, [](const DrawCommand &command) {
        return frameLine(command) && frameLine(command)->pen.Style == Printed::Stroke::None;
    });
}
