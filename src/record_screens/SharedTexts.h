#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId History{3189};
inline constexpr TextId Statistics{3190};
} // namespace Text
