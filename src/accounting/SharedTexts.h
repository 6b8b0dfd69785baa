#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId DepositsAccount{11489};
} // namespace Text
