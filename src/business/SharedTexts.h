#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId QuestionTitle{34};
inline constexpr TextId ValueRequired{163};
inline constexpr TextId InformationTitle{3025};
inline constexpr TextId PictureMissing{11491};
} // namespace Text
