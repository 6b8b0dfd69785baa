#include "record_screens/Registration.h"

#include "accounting/chart/Chart.h"
#include "record_screens/accounting/ChartLists.h"
#include "record_screens/articles/ArticleForm.h"
#include "record_screens/articles/ArticleList.h"
#include "record_screens/reference_tables/PaymentTermsForm.h"
#include "record_screens/reference_tables/ReferenceForms.h"
#include "record_screens/reference_tables/ReferenceLists.h"
#include "record_screens/third_parties/ThirdPartyForm.h"
#include "screens/MainCommands.h"
#include "screens/windows/ScreenRegistry.h"

void registerRecordScreens()
{
    registerReferenceLists();
    registerReferenceForms();
    RegisterNavigatorClass<TfrmNDFMdeRClient>();
    RegisterNavigatorClass<TfrmNDFArticle, TfrmNDLArticle>();
    registerThirdPartyScreens();
    RegisterNavigatorClass<TfrmNDLComptaVelCpte, TfrmNDLComptaVelJnal>();
    mainCommands().afterCompanyClosed << accounting::FreeCptDatabase;
}
