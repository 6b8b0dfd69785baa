#pragma once

#include "foundation/tools/ValueTools.h"

/// Rids sums and differences of quantities of the noise of binary fractions.
inline double cleaned(double quantity)
{
    return RoundFloat(quantity, 8);
}

/// What of `quantity` there is room for. Both may be negative.
inline double fitting(double quantity, double room)
{
    return quantity * room <= 0 ? 0 : std::abs(quantity) < std::abs(room) ? quantity : room;
}

/// To so many decimals, any remainder going away from zero. The noise of a subtraction is no remainder.
inline double roundQuantityUp(double quantity, int decimals)
{
    const double nearest = RoundFloat(quantity, decimals);
    return cleaned(quantity - nearest) == 0 ? nearest : RoundFloat(quantity, decimals, true);
}
