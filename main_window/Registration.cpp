#include "main_window/Registration.h"

#include "business/Registration.h"
#include "controls/Registration.h"
#include "documents/Registration.h"
#include "foundation/Registration.h"
#include "reports/Registration.h"
#include "settlements/Registration.h"

#include <utility>

void registerMainWindow() {}

void registerProgram()
{
    static bool registered = false;
    if (std::exchange(registered, true))
        return;

    registerFoundation();
    registerBusiness();
    registerSettlements();
    registerDocuments();
    registerReports();
    registerControls();
    registerMainWindow();
}
