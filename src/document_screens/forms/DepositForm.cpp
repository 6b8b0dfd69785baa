#include "document_screens/forms/DepositForm.h"

#include "controls/edits/ListEdits.h"
#include "controls/rich_text/RichEdit.h"
#include "document_screens/SharedTexts.h"
#include "documents/kinds/DepositDocuments.h"

using namespace Form;

namespace {

constexpr TextId AmountWithoutVat{11426};
constexpr TextId AmountWithVat{11427};
constexpr TextId Wording{11429};
constexpr TextId DeductedIn{11430};

} // namespace

void TfrmNDFPceVteFactAvoAc::InitData()
{
    TfrmNDFPceAchVte::InitData();
    objectAs<TVyPceVteFacAvoAc>().EditGuard = true;
}

Items TfrmNDFPceVteFactAvoAc::declareStates()
{
    return {paidState(), shown("veDocLink").caption(LoadText(DeductedIn))};
}

Item TfrmNDFPceVteFactAvoAc::declareBody()
{
    return Group{LoadText(Wording), field("vlAcLib").noCaption().as<TERichEdit>().grow()};
}

Item TfrmNDFPceVteFactAvoAc::declareFooter()
{
    const HeaderItems ve(document());
    return Stack{
        Row{spacer(), Stack{amount("vlAcMontHT").caption(LoadText(AmountWithoutVat)),
                            Row{ve.vatCode("vlAcTvID").caption(LoadText(Text::Vat)).into(vatCodes_),
                                amount("veTVA").noCaption().readOnly()},
                            amount("vlAcTTC").caption(LoadText(AmountWithVat)).bold(), formerRatesNotice()}
                          .stretch(0)}};
}
