#include "main_window/Registration.h"

#include "business/AppObjRegistry.h"
#include "main_window/DOptionsVy.h"
#include "main_window/DWelcomeVy.h"
#include "main_window/MDIVy.h"
#include "main_window/NDFArticle.h"
#include "main_window/NDFMdeR.h"
#include "main_window/NDFReference.h"
#include "main_window/NDFTiers.h"
#include "main_window/NDLVy.h"
#include "main_window/UsersVy.h"
#include "maintenance/WdFileNewADO.h"
#include "screens/AppForms.h"
#include "screens/MainCommands.h"

void registerMainWindow()
{
    RegisterMainWindowClass<TfrmMDIVy>();
    RegisterOptionsDialogClass<TfrmDOptionsVy>();
    RegisterObjDataClass<TUserVy>();
    RegisterObjDataClass<TUserGroupVy>();
    RegisterNavigatorClass<TfrmNDFUserVy, TfrmNDLUserVy>();
    RegisterWelcomeClass<TfrmDWelcomeVy>();
    RegisterNavigatorClass<TfrmNDFMdeRClient>();
    mainCommands().newFile = [] { return ShowNewFileWizard(MainWindow().DatabaseAdds()); };
    registerReferenceLists();
    registerReferenceForms();
    RegisterNavigatorClass<TfrmNDFArticle>();
    registerThirdPartyScreens();
}
