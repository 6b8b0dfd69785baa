#include "business/Registration.h"

#include "business/AppDictionaryVy.h"
#include "foundation/AppDB.h"

void registerBusiness()
{
    SetAppDictionaryClass<TAppDictionaryVy>();
}
