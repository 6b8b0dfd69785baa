#include "business/Registration.h"

#include "business/AppDBVy.h"
#include "business/AppDictionaryVy.h"
#include "business/AppObjDBVy.h"
#include "business/AppObjRegistry.h"
#include "business/AppObjUser.h"
#include "business/AppParamsVy.h"
#include "business/CtrlLinks.h"
#include "foundation/AppImages.h"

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
