#pragma once

#include "reports/page/ReportPage.h"

class ReportBand;

/// What a band prints for one row, as high as it needs, measured from its own top and from the left margin.
struct Strip {
    const ReportBand *band = nullptr;
    std::vector<DrawCommand> commands;
    int height = 0;
    int keptBelow = 0; ///< the height of what must follow on the same page, if any page can hold both

    bool isBlank() const { return std::ranges::all_of(commands, &DrawCommand::isBlankField); }
};

/// Takes from the top of `strip` as much as fits into `room`, and leaves the rest in it. Paragraphs part
/// between two lines, frames and shapes anywhere, and all else stays whole. No result, and no change, when
/// nothing fits.
std::optional<Strip> cutStrip(Strip &strip, int room);

/// Where strips go, one below the other.
class StripFlow {
public:
    enum Tie {
        Free,
        WithNext, ///< never the last thing on a page
        Repeated, ///< nor this one, and it is printed again on each new page until it is released
        Column,   ///< beside the one before, where the report has columns
    };

    virtual ~StripFlow() = default;

    /// Before each band, so that the scripts of the page header run before those of the bands below it.
    virtual void needPage() {}
    virtual void place(Strip strip, Tie tie) = 0;
    /// After each row, also one that printed nothing.
    virtual void endRow() {}
    virtual void release(const ReportBand &) {}
    /// What comes next begins a page, unless this one is still unused; with `newDocument`, page 1.
    virtual void breakPage(bool /*newDocument*/) {}
    virtual bool hasPages() const { return false; }
};

/// Makes one strip of all.
class StackedStrips : public StripFlow {
public:
    void place(Strip strip, Tie tie) override;

    Strip result;
};

/// Moves the commands of `strip` to the end of `target`.
void appendMoved(std::vector<DrawCommand> &target, Strip &&strip, int right, int down);
