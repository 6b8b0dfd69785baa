#include "printing/designer/ModelDesigner.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/ProgramFacts.h"
#include "printing/designer/DesignerWindow.h"
#include "reports/script/ProductAdditions.h"
#include "screens/MainCommands.h"

namespace {

std::shared_ptr<TModeleDesigner> &instance()
{
    static std::shared_ptr<TModeleDesigner> designer;
    return designer;
}

} // namespace

TModeleDesigner::TModeleDesigner() : dictionary_(GetAppDatabase().GetDictionary())
{
    PrepareCompanyPipeline(company_);
    PreparePeriodPipeline(criteria_);
}

QString TModeleDesigner::OpenDesigner(const QString &fileName, bool system, ModelLoader forPreview) const
{
    // The window must outlast a `FreeModeleDesigner` that comes while it is open.
    const std::shared_ptr<TModeleDesigner> alive = instance();
    ModelEditor editor(dictionary_, pipelines());
    if (!fileName.isEmpty())
        editor.open(fileName);

    TEpReport unrestricted;
    unrestricted.Pipelines = pipelines();
    if (!forPreview) {
        forPreview = [&unrestricted](const QString &text) -> TEpReport & {
            unrestricted.loadText(text);
            return unrestricted;
        };
    }
    const auto window = create<TfrmReportDesigner>(
        editor, system ? GetAppVars().ReportExtSys : GetAppVars().ReportExtUser, forPreview);
    window->ShowModal();
    return window->savedFile();
}

TModeleDesigner &GetModeleDesigner()
{
    if (!instance())
        instance() = std::make_shared<TModeleDesigner>();
    return *instance();
}

void FreeModeleDesigner()
{
    instance().reset();
}

void registerModelDesigner()
{
    modelDesigner() = [](const QString &file, const ModelLoader &forPreview) {
        return GetModeleDesigner().OpenDesigner(file, false, forPreview);
    };
    mainCommands().reportDesigner = [] { GetModeleDesigner().OpenDesigner({}, true); };
    mainCommands().afterCompanyClosed << FreeModeleDesigner;
    mainCommands().afterUserFieldsChanged << FreeModeleDesigner;
}
