#include "printing/Registration.h"

#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/PrintScreenTable.h"
#include "printing/catalogue/ProductPrintScreen.h"
#include "printing/designer/ModelDesigner.h"
#include "printing/letters/MailingWizard.h"
#include "screens/MainCommands.h"
#include "screens/windows/ScreenRegistry.h"

namespace {

/// The class of one row of the table, since the registry of screens knows classes only.
template <size_t Row>
class ListedScreen : public TfrmNPVy {
public:
    static constexpr const PrintScreenRow &Definition = PrintScreenTable[Row];
    static constexpr int FormId = printFormId(Definition.number);
    static constexpr int RightsType = Definition.rightsType;
    static constexpr TextId CaptionText = Definition.caption;
    static bool CanOpen() { return mayPrint(RightsType); }

protected:
    const PrintScreenRow &definition() const override { return Definition; }
};

template <size_t... Rows>
void registerRows(std::index_sequence<Rows...>)
{
    RegisterNavigatorClass<ListedScreen<Rows>...>();
}

} // namespace

void registerPrinting()
{
    registerRows(std::make_index_sequence<std::size(PrintScreenTable)>());
    registerModelDesigner();
    mainCommands().customerMailing = ShowMailingWizard;
    printScreenOpener() = [](const PrintRequest &request) {
        return ShowPrintScreenWithProperties(request.printId, request.mode, request.paramNames,
                                             request.paramValues, -1, request.modal);
    };
}
