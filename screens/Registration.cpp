#include "screens/Registration.h"

#include "foundation/AppDB.h"
#include "screens/AppForms.h"
#include "screens/MainCommands.h"
#include "screens/options/DOptions.h"
#include "screens/search/DFindTreeList.h"
#include "screens/startup/DLogin.h"
#include "screens/users/NDFUser.h"
#include "screens/users/NDLUser.h"

void registerScreens()
{
    setLoginDialog(LoginDialog);
    RegisterNavigatorClass<TfrmNDFUser, TfrmNDFUserGroup, TfrmNDLUser, TfrmNDLUserGroup>();
    mainCommands().options = [] { ShowOptionsDialog(); };
    registerTreeListSearch();
}
