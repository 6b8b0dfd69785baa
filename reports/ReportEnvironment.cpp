#include "reports/ReportEnvironment.h"

#include "business/AppParams.h"
#include "foundation/AppDB.h"
#include "foundation/AppDictionary.h"
#include "foundation/AppOptions.h"

ReportEnvironment ReportEnvironment::ofOpenCompany()
{
    TAppDatabase &database = GetAppDatabase();
    const TAppOptions &options = GetAppOptions();
    return {.connection = &database.GetConnection(),
            .dictionary = &database.GetDictionary(),
            .imagesFolder = GetAppParams().GetImagesFolder(),
            .richTextStyle = {options.RTFFontName(), double(options.RTFFontSize())}};
}
