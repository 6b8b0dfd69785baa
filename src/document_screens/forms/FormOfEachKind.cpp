#include "document_screens/forms/FormOfEachKind.h"

#include "document_screens/forms/DepositForm.h"
#include "document_screens/forms/DocumentFormKinds.h"
#include "document_screens/forms/StockForm.h"
#include "document_screens/forms/TradeForm.h"
#include "screens/windows/ScreenRegistry.h"

namespace {

template <int Type, class Base = TfrmNDFPceAchVte>
class FormOf : public Base {
public:
    static constexpr int FormId = Type;
    static constexpr int RightsType = documentFormKind(Type).right;
    static constexpr TextId CaptionText = documentFormKind(Type).caption;
    static constexpr int WindowImage = documentFormKind(Type).picture;
    static constexpr int HelpContext = documentFormKind(Type).help.form;
};

using namespace DocType;

// clang-format off
class TfrmNDFPceVteDevis      : public FormOf<SalesQuote> {};
class TfrmNDFPceVteComm       : public FormOf<SalesOrder> {};
class TfrmNDFPceVteBL         : public FormOf<SalesDeliveryNote> {};
class TfrmNDFPceVteBR         : public FormOf<SalesReturnNote> {};
class TfrmNDFPceVteFact       : public FormOf<SalesInvoice> {};
class TfrmNDFPceVteFactRectif : public FormOf<SalesCorrective> {};
class TfrmNDFPceVteAvoir      : public FormOf<SalesCreditNote> {};
class TfrmNDFPceVteFactAc     : public FormOf<DepositInvoice, TfrmNDFPceVteFactAvoAc> {};
class TfrmNDFPceVteAvoAc      : public FormOf<DepositCreditNote, TfrmNDFPceVteFactAvoAc> {};
class TfrmNDFPceAchDevis      : public FormOf<PurchaseQuote> {};
class TfrmNDFPceAchComm       : public FormOf<PurchaseOrder> {};
class TfrmNDFPceAchBL         : public FormOf<PurchaseDeliveryNote> {};
class TfrmNDFPceAchBR         : public FormOf<PurchaseReturnNote> {};
class TfrmNDFPceAchFact       : public FormOf<PurchaseInvoice> {};
class TfrmNDFPceAchFactRectif : public FormOf<PurchaseCorrective> {};
class TfrmNDFPceAchAvoir      : public FormOf<PurchaseCreditNote> {};
class TfrmNDFPceStkEnt        : public FormOf<StockEntry, TfrmNDFPceStk> {};
class TfrmNDFPceStkSor        : public FormOf<StockExit, TfrmNDFPceStk> {};
// clang-format on

} // namespace

void registerDocumentForms()
{
    RegisterNavigatorClass<TfrmNDFPceVteDevis, TfrmNDFPceVteComm, TfrmNDFPceVteBL, TfrmNDFPceVteBR,
                           TfrmNDFPceVteFact, TfrmNDFPceVteAvoir, TfrmNDFPceVteAvoAc, TfrmNDFPceVteFactAc,
                           TfrmNDFPceStkEnt, TfrmNDFPceStkSor, TfrmNDFPceVteFactRectif>();
    RegisterNavigatorClass<TfrmNDFPceAchDevis, TfrmNDFPceAchComm, TfrmNDFPceAchBL, TfrmNDFPceAchBR,
                           TfrmNDFPceAchFact, TfrmNDFPceAchAvoir, TfrmNDFPceAchFactRectif>();
}
