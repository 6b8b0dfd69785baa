#include "settlements/Registration.h"

#include "business/objects/ObjectRegistry.h"
#include "settlements/SettlementLinks.h"
#include "settlements/due_dates/PaymentTerms.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"
#include "settlements/web_lookups/MapProviders.h"
#include "settlements/web_lookups/SolvencyProviders.h"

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
