#include "screens/Registration.h"

#include "foundation/company/Database.h"
#include "screens/MainCommands.h"
#include "screens/file_properties/FileProperties.h"
#include "screens/options/OptionsDialog.h"
#include "screens/search/FindInTreeList.h"
#include "screens/user_fields/UserFieldsDialog.h"
#include "screens/users/LoginDialog.h"
#include "screens/users/UserForms.h"
#include "screens/users/UserLists.h"
#include "screens/windows/ScreenRegistry.h"

void registerScreens()
{
    setLoginDialog(LoginDialog);
    RegisterNavigatorClass<TfrmNDFUser, TfrmNDFUserGroup, TfrmNDLUser, TfrmNDLUserGroup>();
    mainCommands().options = [] { ShowOptionsDialog(); };
    mainCommands().userFields = ShowUserFieldsEditor;
    RegisterFilePropertiesClass<TfrmDPropFileDB>();
    mainCommands().fileProperties = [] { ShowFilePropertiesDialog(); };
    registerTreeListSearch();
}
