#pragma once

#include "foundation/tools/ValueTools.h"

/// To so many decimals, any remainder going away from zero. The noise of a subtraction is no remainder.
inline double roundQuantityUp(double quantity, int decimals)
{
    constexpr int MeaningfulDecimals = 8;
    const double nearest = RoundFloat(quantity, decimals);
    const bool exact = RoundFloat(quantity - nearest, MeaningfulDecimals) == 0;
    return exact ? nearest : RoundFloat(quantity, decimals, true);
}
