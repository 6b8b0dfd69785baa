#include "reports/ReportEnvironment.h"

#include "foundation/AppDB.h"
#include "foundation/AppDictionary.h"
#include "foundation/AppOptions.h"

ReportEnvironment ReportEnvironment::ofOpenCompany()
{
    TAppDatabase &database = GetAppDatabase();
    const TAppOptions &options = GetAppOptions();
    return {.connection = &database.GetConnection(),
            .dictionary = &database.GetDictionary(),
            .richTextStyle = {options.RTFFontName(), double(options.RTFFontSize())}};
}
