#include "settlements/Registration.h"

#include "business/company/DataUpgrades.h"
#include "business/objects/ObjectRegistry.h"
#include "settlements/SettlementLinks.h"
#include "settlements/due_dates/PaymentTerms.h"
#include "settlements/payments/ProductPayments.h"
#include "settlements/remittances/Remittance.h"
#include "settlements/third_parties/Balances.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/ThirdParty.h"
#include "settlements/web_lookups/MapProviders.h"
#include "settlements/web_lookups/SolvencyProviders.h"

namespace {

/// A save moves a balance by what it changes, so one that was off would stay so.
void correctAllBalances(TAppDatabase &database)
{
    recalcBalance(database, salesSide(), {});
    recalcBalance(database, purchaseSide(), {});
}

} // namespace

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
    addDataUpgrade({correctAllBalances, 1'0194});

    GetWebMapProviders().Add<TWebMapProviderBing>();
    GetWebMapProviders().Add<TWebMapProviderGoogleMap>();
    GetWebMapProviders().Add<TWebMapProviderMappy>();
    GetWebMapProviders().Add<TWebMapProviderYahoo>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderEchos>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderManageo>();
    GetWebSolvencyProviders().Add<TWebSolvencyProviderSociete>();
}
