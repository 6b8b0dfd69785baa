#include "main_window/Registration.h"

#include "business/objects/ObjectRegistry.h"
#include "main_window/options/ProductOptionsDialog.h"
#include "main_window/frame/ProductWelcome.h"
#include "main_window/frame/MainWindow.h"
#include "record_screens/articles/ArticleForm.h"
#include "record_screens/reference_tables/PaymentTermsForm.h"
#include "record_screens/reference_tables/ReferenceForms.h"
#include "record_screens/third_parties/ThirdPartyForm.h"
#include "record_screens/reference_tables/ReferenceLists.h"
#include "main_window/options/ProductUsers.h"
#include "maintenance/wizards/NewCompanyWizard.h"
#include "screens/windows/ScreenRegistry.h"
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
