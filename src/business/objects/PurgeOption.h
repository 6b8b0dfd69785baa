#pragma once

#include "business/objects/BusinessObject.h"

/// The option that only the purge sets. The record is then forgotten rather than undone: its delete gives no
/// goods back and reopens nothing, and is refused where something would be owed again.
inline constexpr ObjOptions ooPurge = ObjOptions::fromInt(0x10000);

inline bool isBeingPurged(const TAppObjData &object)
{
    return object.Options().testFlags(ooPurge);
}
