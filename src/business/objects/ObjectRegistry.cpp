#include "business/objects/ObjectRegistry.h"

#include "foundation/installation/NumberedTexts.h"

namespace {

constexpr TextId LoadFailed{848};
constexpr int VariantOfType = 0x8000;

QList<const ObjDataClass *> &classes()
{
    static QList<const ObjDataClass *> registered;
    return registered;
}

} // namespace

void RegisterObjDataClass(const ObjDataClass &type)
{
    if (CheckObjDataTypeFree(type))
        classes() << &type;
}

void UnregisterObjDataClass(const ObjDataClass &type)
{
    classes().removeOne(&type);
}

bool CheckObjDataTypeFree(const ObjDataClass &type)
{
    const ObjDataClass *holder = classes().value(IndexOfObjDataType(type.NavigatorType));
    if (holder && holder != &type)
        throw Error(QString("Le NavigatorType %1 est déjà utiliser par %2")
                        .arg(type.NavigatorType)
                        .arg(holder->name));
    return !holder;
}

const QList<const ObjDataClass *> &GetObjDataClassList()
{
    return classes();
}

const ObjDataClass *FindObjDataClass(int navigatorType)
{
    for (const ObjDataClass *type : GetObjDataClassList()) {
        if ((type->NavigatorType | VariantOfType) == (navigatorType | VariantOfType))
            return type;
    }
    return nullptr;
}

int IndexOfObjDataType(int navigatorType)
{
    for (int index = 0; index < classes().size(); ++index) {
        if (classes().at(index)->NavigatorType == navigatorType)
            return index;
    }
    return -1;
}

bool LoadObjectByType(int navigatorType, const QVariant &key, TAppObjData &destination)
{
    const ObjDataClass *type = FindObjDataClass(navigatorType);
    if (!type)
        return false;
    const auto object = type->create(nullptr);
    object->SetKeyValue(key);
    if (!object->Refresh()) {
        object->GetErrors().AddError(
            FormatText(LoadFailed, convertValue<QString>(key).value_or(object->keyText())));
        object->ShowErrors({}, true);
        return false;
    }
    object->AssignTo(destination);
    return destination.inEditOrInsert();
}
