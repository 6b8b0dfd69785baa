#include "foundation/Registration.h"

#include "foundation/AppCommand.h"
#include "foundation/AppObjVy.h"
#include "foundation/ListTemplate.h"

void registerFoundation()
{
    registerProductObjects();
    GetCommandClasses().RegisterClass(classOf<TCommandUninstall>());
    registerObjectClass<TListTemplate>();
}
