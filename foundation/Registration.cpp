#include "foundation/Registration.h"

#include "foundation/AppObjVy.h"
#include "foundation/ListTemplate.h"

void registerFoundation()
{
    registerProductObjects();
    registerObjectClass<TListTemplate>();
}
