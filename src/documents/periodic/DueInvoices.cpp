#include "documents/periodic/DueInvoices.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Clock.h"

bool aPeriodicInvoiceIsDue()
{
    return GetAppDatabase().SelectInteger("SELECT MIN(fpID) FROM FactPerio WHERE fpDateSuiv < " +
                                          SQLDateToStr(today().addDays(1))) > 0;
}
