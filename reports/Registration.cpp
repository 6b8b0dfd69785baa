#include "reports/Registration.h"

#include "reports/PrintManager.h"
#include "reports/PrintManagerVy.h"

void registerReports()
{
    RegisterReportItems();
    registerProductReportFunctions();
}
