#include "business/Registration.h"

#include "business/company/ProductDatabase.h"
#include "business/company/ProductParameters.h"
#include "business/objects/ControlLinks.h"
#include "business/objects/ObjectRegistry.h"
#include "business/records/ReferenceRecords.h"
#include "business/records/UserRecords.h"
#include "business/schema/ProductSchema.h"
#include "foundation/installation/PictureLibrary.h"

#include <QIcon>

void registerBusiness()
{
    SetAppDictionaryClass<TAppDictionaryVy>();
    SetAppDatabaseClass<TAppDatabaseVy>();
    RegisterAppParamsClass<TAppParamsVy>();
    RegisterObjDataClass<TUserGroup>();
    RegisterObjDataClass<TUser>();
    registerReferenceRecords();
    valueListImages() = pictureIcon;
}
