#include "reports/ReportEnvironment.h"

#include "business/company/Parameters.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/options/Options.h"

ReportEnvironment ReportEnvironment::ofOpenCompany()
{
    TAppDatabase &database = GetAppDatabase();
    const TAppOptions &options = GetAppOptions();
    return {.connection = &database.GetConnection(),
            .dictionary = &database.GetDictionary(),
            .imagesFolder = GetAppParams().GetImagesFolder(),
            .richTextStyle = {options.RTFFontName(), double(options.RTFFontSize())}};
}
