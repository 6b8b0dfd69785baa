#include "record_screens/Registration.h"

#include "record_screens/articles/ArticleForm.h"
#include "record_screens/articles/ArticleList.h"
#include "record_screens/reference_tables/PaymentTermsForm.h"
#include "record_screens/reference_tables/ReferenceForms.h"
#include "record_screens/reference_tables/ReferenceLists.h"
#include "record_screens/third_parties/ThirdPartyForm.h"
#include "screens/windows/ScreenRegistry.h"

void registerRecordScreens()
{
    registerReferenceLists();
    registerReferenceForms();
    RegisterNavigatorClass<TfrmNDFMdeRClient>();
    RegisterNavigatorClass<TfrmNDFArticle, TfrmNDLArticle>();
    registerThirdPartyScreens();
}
