#pragma once

// The numbered texts that several files use, from this room on.

#include "foundation/installation/NumberedTexts.h"

namespace Text {
inline constexpr TextId Customer{3216};
inline constexpr TextId Customers{3218};
inline constexpr TextId Supplier{3222};
inline constexpr TextId Suppliers{3223};
inline constexpr TextId UnknownThirdParty{3233};
inline constexpr TextId AmountBelowAllocations{3237};
inline constexpr TextId OverAllocated{3241};
inline constexpr TextId UnknownReference{10934};
inline constexpr TextId RemittanceBankRequired{12164};
inline constexpr TextId DateRequired{12166};
} // namespace Text
