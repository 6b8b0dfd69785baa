#include "foundation/Registration.h"

#include "foundation/lists/ListTemplate.h"
#include "foundation/options/CommandLine.h"
#include "foundation/options/ProductOptions.h"

void registerFoundation()
{
    registerProductObjects();
    GetCommandClasses().RegisterClass(classOf<TCommandUninstall>());
    registerObjectClass<TListTemplate>();
}
