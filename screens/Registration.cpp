#include "screens/Registration.h"

#include "foundation/AppDB.h"
#include "screens/startup/DLogin.h"

void registerScreens()
{
    setLoginDialog(LoginDialog);
}
