#include "document_screens/Registration.h"

#include "document_screens/DocumentCommands.h"
#include "document_screens/DocumentFlows.h"
#include "document_screens/DocumentForms.h"
#include "document_screens/NDFPceCommLivr.h"
#include "document_screens/NDFReglement.h"
#include "document_screens/NDFRemiseCSB19.h"
#include "document_screens/NDLEcheances.h"
#include "document_screens/NDLMvtStock.h"
#include "document_screens/NDLPceAchVte.h"
#include "document_screens/NDLReglement.h"
#include "document_screens/NDLRemiseCSB19.h"
#include "screens/AppForms.h"
#include "screens/search/DFindTreeList.h"

void registerDocumentScreens()
{
    registerDocumentForms();
    RegisterNavigatorClass<TfrmNDFPceVteComLivr, TfrmNDFPceAchComLivr>();
    registerDocumentFlows();
    documentCommands().searchLines = [](TreeListView &lines) { TSearchTreeList::of(lines).ShowDialog(); };
    RegisterNavigatorClass<TfrmNDFRglClientVy, TfrmNDFRglFournisseurVy>();
    RegisterNavigatorClass<TfrmNDLReglementVyClient, TfrmNDLReglementVyFournisseur>();
    RegisterNavigatorClass<TfrmNDLPceVte, TfrmNDLPceAch, TfrmNDLPceStk, TfrmNDLMvtStockVy>();
    RegisterNavigatorClass<TfrmNDLEcheancesVyClient, TfrmNDLEcheancesVyFournisseur>();
    RegisterNavigatorClass<TfrmNDFRemiseCSB19, TfrmNDLRemiseCSB19>();
}
