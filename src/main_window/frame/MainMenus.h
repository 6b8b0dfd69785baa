#pragma once

// The screens and reports that the main window opens. Each row names an action and its bar button.

#include <span>

namespace Screen {
inline constexpr int Home = 34;
} // namespace Screen

struct ScreenEntry {
    static constexpr int NewRecord = -2;

    const char *action;
    const char *button;
    const char *caption;
    int screenId;
    int imageIndex = -1;
    int start = -1; ///< the tab on which a list opens, or `NewRecord`
};

struct ReportEntry {
    const char *action;
    const char *button;
    const char *caption;
    int printId;
    int imageIndex = -1;
};

std::span<const ScreenEntry> screenEntries();
std::span<const ReportEntry> reportEntries();
