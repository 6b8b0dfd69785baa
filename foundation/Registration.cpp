#include "foundation/Registration.h"

#include "foundation/AppObjVy.h"

void registerFoundation()
{
    registerProductObjects();
}
