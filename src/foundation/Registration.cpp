#include "foundation/Registration.h"

#include "foundation/options/CommandLine.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/lists/ListTemplate.h"

void registerFoundation()
{
    registerProductObjects();
    GetCommandClasses().RegisterClass(classOf<TCommandUninstall>());
    registerObjectClass<TListTemplate>();
}
