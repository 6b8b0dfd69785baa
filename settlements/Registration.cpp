#include "settlements/Registration.h"

#include "business/AppObjRegistry.h"
#include "settlements/AppObjDBVyContact.h"
#include "settlements/AppObjDBVyTiers.h"
#include "settlements/AppWebMap.h"
#include "settlements/AppWebSolvency.h"

void registerSettlements()
{
    RegisterObjDataClass<TVyClient>();
    RegisterObjDataClass<TVyProspect>();
    RegisterObjDataClass<TVyFournisseur>();
    RegisterObjDataClass<TVyRepresentant>();
    RegisterObjDataClass<TVyContactTiers>();
    RegisterObjDataClass<TVyContactClient>();
    RegisterObjDataClass<TVyContactProspect>();
    RegisterObjDataClass<TVyContactFournisseur>();

    GetWebMapProviders().Add<TWebMapProviderBing>();
    GetWebMapProviders().Add<TWebMapProviderGoogleMap>();
    GetWebMapProviders().Add<TWebMapProviderMappy>();
    GetWebMapProviders().Add<TWebMapProviderYahoo>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderEchos>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderManageo>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderSociete>();
}
