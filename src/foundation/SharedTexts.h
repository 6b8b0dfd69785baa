#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId ErrorTitle{32};
inline constexpr TextId WarningTitle{33};
inline constexpr TextId Tools{73};
inline constexpr TextId FileMissing{546};
inline constexpr TextId CompactFailed{985};
inline constexpr TextId DataSetFailed{612};
} // namespace Text
