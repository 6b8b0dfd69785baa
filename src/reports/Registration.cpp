#include "reports/Registration.h"

#include "reports/Report.h"
#include "reports/script/ProductAdditions.h"

void registerReports()
{
    RegisterReportItems();
    registerProductReportFunctions();
}
