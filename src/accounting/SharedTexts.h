#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId ErrorBoxTitle{3024};
inline constexpr TextId DepositsAccount{11489};
inline constexpr TextId AccountingFolder{11553};
} // namespace Text
