#pragma once

#include <QString>

struct TipsState {
    bool showNextTime = true;
    int lastTip = -1; ///< the number of the tip shown last; -1 for none
};

/// Shows the tips of the section "Tips" of an ini file in their order, from the one after the last.
/// An empty name stands for the file beside the program.
TipsState TipOfTheDay(const QString &tipsFile, TipsState state);
