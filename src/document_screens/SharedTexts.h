#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId Reminders{3187};
inline constexpr TextId SendByMail{3188};
inline constexpr TextId Transform{3207};
inline constexpr TextId StockMoves{3212};
inline constexpr TextId Representative{3228};
inline constexpr TextId Province{10532};
inline constexpr TextId Close{10534};
inline constexpr TextId DocumentGone{10561};
inline constexpr TextId KindOfDocument{10566};
inline constexpr TextId Phone{10840};
inline constexpr TextId Fax{10842};
inline constexpr TextId Vat{11521};
inline constexpr TextId Receipt{11535};
inline constexpr TextId DocumentDateRequired{11653};
} // namespace Text
