#include "reports/layout/Strip.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "reports/page/Paragraphs.h"

namespace {

constexpr int HighestStack = 1'000'000'000;

bool crosses(const DrawCommand &command, int cut)
{
    return command.area.top < cut && command.area.bottom() > cut;
}

bool staysWhole(const DrawCommand &command)
{
    const auto *shape = command.as<DrawShape>();
    return shape ? shape->outline == Printed::Outline::Ellipse
                 : !command.as<DrawLine>() && !command.as<DrawRichText>();
}

/// The lowest place, down to `room`, that passes through nothing that stays whole.
int placeToCut(const Strip &strip, int room)
{
    int cut = room;
    for (int before = -1; cut != before;) {
        before = cut;
        for (const DrawCommand &command : strip.commands)
            if (staysWhole(command) && crosses(command, cut))
                cut = command.area.top;
    }
    return cut;
}

} // namespace

std::optional<Strip> cutStrip(Strip &strip, int room)
{
    const int cut = placeToCut(strip, room);

    // A line of text that the cut passes through goes whole to the rest, and all below makes room for it.
    std::map<const DrawCommand *, SplitParagraphs> splits;
    int regained = 0;
    for (const DrawCommand &command : strip.commands) {
        if (const auto *text = command.as<DrawRichText>(); text && crosses(command, cut)) {
            const auto &split = splits[&command] =
                splitParagraphs(*text, command.area.width, cut - command.area.top);
            regained = std::max(regained, cut - command.area.top - split.headHeight);
        }
    }
    const int rise = cut - regained;
    if (rise <= 0)
        return {};

    Strip head{strip.band, {}, cut};
    Strip rest{strip.band, {}, strip.height - rise};
    for (DrawCommand &command : strip.commands) {
        const PaperArea area = command.area;
        if (area.bottom() <= cut) {
            head.commands.push_back(std::move(command));
        } else if (area.top >= cut) {
            rest.commands.emplace_back(std::move(command)).area.top -= rise;
        } else if (const auto split = splits.find(&command); split != splits.end()) {
            const auto add = [&](Strip &part, const RichText &text, int top, int height) {
                if (text.paragraphs.isEmpty())
                    return;
                part.commands.emplace_back(command).area = {area.left, top, area.width, height};
                std::get<DrawRichText>(part.commands.back().drawing).text = text;
            };
            add(head, split->second.head, area.top, split->second.headHeight);
            add(rest, split->second.rest, 0, area.height - split->second.headHeight);
        } else {
            head.commands.emplace_back(command).area.height = cut - area.top;
            rest.commands.emplace_back(command).area = {area.left, 0, area.width, area.bottom() - rise};
        }
    }
    strip = std::move(rest);
    return head;
}

void StackedStrips::place(Strip strip, Tie)
{
    if (strip.height > HighestStack - result.height)
        throw Error(tr("le contenu est trop long pour être imprimé d'un bloc."));
    const int top = std::exchange(result.height, result.height + strip.height);
    appendMoved(result.commands, std::move(strip), 0, top);
}

void appendMoved(std::vector<DrawCommand> &target, Strip &&strip, int right, int down)
{
    for (DrawCommand &command : strip.commands) {
        command.area.left += right;
        command.area.top += down;
        target.push_back(std::move(command));
    }
}
