#include "main_window/Registration.h"

#include "business/objects/ObjectRegistry.h"
#include "main_window/frame/MainWindow.h"
#include "main_window/frame/ProductWelcome.h"
#include "main_window/home/ProductHomePage.h"
#include "main_window/options/ProductOptionsDialog.h"
#include "main_window/options/ProductUsers.h"
#include "main_window/statistics/HistoryScreen.h"
#include "main_window/statistics/StatisticsScreen.h"
#include "maintenance/wizards/NewCompanyWizard.h"
#include "screens/MainCommands.h"
#include "screens/windows/ScreenRegistry.h"

void registerMainWindow()
{
    RegisterMainWindowClass<TfrmMDIVy>();
    RegisterOptionsDialogClass<TfrmDOptionsVy>();
    RegisterObjDataClass<TUserVy>();
    RegisterObjDataClass<TUserGroupVy>();
    RegisterNavigatorClass<TfrmNDFUserVy, TfrmNDLUserVy>();
    RegisterNavigatorClass<TfrmNHomePageVy, TfrmNStats, TfrmNHistoC, TfrmNHistoF>();
    RegisterWelcomeClass<TfrmDWelcomeVy>();
    mainCommands().newFile = [] { return ShowNewFileWizard(MainWindow().DatabaseAdds()); };
    mainCommands().customerHistory = [] { ShowCustomerHistory(); };
    mainCommands().supplierHistory = [] { ShowSupplierHistory(); };
}
