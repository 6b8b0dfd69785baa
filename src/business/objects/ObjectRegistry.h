#pragma once

// The classes of business objects by navigator type, in the order of their registration.

#include "business/objects/BusinessObject.h"

/// A class that is there already is ignored; another one of the same type throws.
void RegisterObjDataClass(const ObjDataClass &type);
template <class T>
void RegisterObjDataClass()
{
    RegisterObjDataClass(classOf<T>());
}
/// False when the class is registered; throws when another one has its type.
bool CheckObjDataTypeFree(const ObjDataClass &type);
const QList<const ObjDataClass *> &GetObjDataClassList();

/// Ignores the bit 0x8000 of both types; null when there is none.
const ObjDataClass *FindObjDataClass(int navigatorType);
/// Of exactly that type; -1 when there is none.
int IndexOfObjDataType(int navigatorType);

/// Loads a record and copies it into `destination` with `AssignTo`. A failed load is shown.
bool LoadObjectByType(int navigatorType, const QVariant &key, TAppObjData &destination);

// The rest of the interface, which nothing in the program calls.

void UnregisterObjDataClass(const ObjDataClass &type);
