#include "main_window/Program.h"

#include "accounting/Registration.h"
#include "business/Registration.h"
#include "controls/Registration.h"
#include "document_screens/Registration.h"
#include "documents/Registration.h"
#include "foundation/Registration.h"
#include "main_window/Registration.h"
#include "maintenance/Registration.h"
#include "printing/Registration.h"
#include "record_screens/Registration.h"
#include "reports/Registration.h"
#include "screens/Registration.h"
#include "settlements/Registration.h"
#include "webshop/Registration.h"

void registerProgram()
{
    registerFoundation();
    registerBusiness();
    registerSettlements();
    registerDocuments();
    registerAccounting();
    registerReports();
    registerControls();
    registerScreens();
    registerPrinting();
    registerDocumentScreens();
    registerMaintenance();
    registerWebShop();
    registerRecordScreens();
    registerMainWindow();
}
