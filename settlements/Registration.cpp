#include "settlements/Registration.h"

#include "business/AppObjRegistry.h"
#include "settlements/AppObjDBVyContact.h"
#include "settlements/AppObjDBVyReglement.h"
#include "settlements/AppObjDBVyRemiseCSB19.h"
#include "settlements/AppObjDBVyTiers.h"
#include "settlements/AppWebMap.h"
#include "settlements/AppWebSolvency.h"
#include "settlements/ModeReg.h"
#include "settlements/SettlementLinks.h"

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
    RegisterObjDataClass<TVyModeReg>();
    RegisterObjDataClass<TVyReglementClient>();
    RegisterObjDataClass<TVyReglementFournisseur>();
    RegisterObjDataClass<TObjEcheanceVyClient>();
    RegisterObjDataClass<TObjEcheanceVyFournisseur>();
    RegisterObjDataClass<TVyRemiseCSB19>();
    settlementLinks().removeFromRemittances = [](int ehID) {
        return TVyRemiseCSB19::RemoveEcheanceFromRemises(ehID, true);
    };

    GetWebMapProviders().Add<TWebMapProviderBing>();
    GetWebMapProviders().Add<TWebMapProviderGoogleMap>();
    GetWebMapProviders().Add<TWebMapProviderMappy>();
    GetWebMapProviders().Add<TWebMapProviderYahoo>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderEchos>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderManageo>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderSociete>();
}
