#include "document_screens/Registration.h"

#include "document_screens/accounting/TransferScreen.h"
#include "document_screens/forms/FormOfEachKind.h"
#include "document_screens/lists/StockMoveList.h"
#include "document_screens/lists/TradeLists.h"
#include "document_screens/payments/DueDateLists.h"
#include "document_screens/payments/PaymentForm.h"
#include "document_screens/payments/PaymentLists.h"
#include "document_screens/payments/RemittanceForm.h"
#include "document_screens/payments/RemittanceList.h"
#include "document_screens/periodic/PeriodicInvoiceForm.h"
#include "document_screens/periodic/PeriodicInvoiceList.h"
#include "document_screens/restocking/RestockingWizard.h"
#include "document_screens/transfer/DeliveryForm.h"
#include "document_screens/transfer/DocumentFlows.h"
#include "screens/MainCommands.h"
#include "screens/windows/ScreenRegistry.h"

void registerDocumentScreens()
{
    registerDocumentForms();
    RegisterNavigatorClass<TfrmNDFPceVteComLivr, TfrmNDFPceAchComLivr>();
    registerDocumentFlows();
    RegisterNavigatorClass<TfrmNDFRglClientVy, TfrmNDFRglFournisseurVy>();
    RegisterNavigatorClass<TfrmNDLReglementVyClient, TfrmNDLReglementVyFournisseur>();
    RegisterNavigatorClass<TfrmNDLPceVte, TfrmNDLPceAch, TfrmNDLPceStk, TfrmNDLMvtStockVy>();
    RegisterNavigatorClass<TfrmNDLEcheancesVyClient, TfrmNDLEcheancesVyFournisseur>();
    RegisterNavigatorClass<TfrmNDFRemiseCSB19, TfrmNDLRemiseCSB19>();
    RegisterNavigatorClass<TfrmDTransfCptaVy>();
    RegisterNavigatorClass<TfrmNDFFactPerio, TfrmNDLFactPerio>();
    mainCommands().restocking = [] { StartRestockingWizard(); };
}
