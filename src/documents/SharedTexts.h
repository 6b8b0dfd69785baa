#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId DocumentInUse{11028};
inline constexpr TextId NoSuchThirdParty{11034};
inline constexpr TextId AlreadyInAccounts{12768};
} // namespace Text
