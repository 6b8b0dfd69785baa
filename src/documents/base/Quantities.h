#pragma once

#include "foundation/tools/ValueTools.h"

/// Rids sums and differences of quantities of the noise of binary fractions.
inline double cleaned(double quantity)
{
    return RoundFloat(quantity, 8);
}
