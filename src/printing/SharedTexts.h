#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId From{45};
inline constexpr TextId To{46};
} // namespace Text
