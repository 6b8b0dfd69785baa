#include "documents/Registration.h"

#include "business/AppObjRegistry.h"
#include "documents/AppObjDBVyArticle.h"
#include "documents/AppObjDBVyPceStock.h"
#include "documents/AppObjVyStock.h"
#include "documents/TradeKinds.h"
#include "documents/trade/PaidState.h"
#include "settlements/SettlementLinks.h"

namespace {

template <class... Classes>
void registerInOrder()
{
    (RegisterObjDataClass<Classes>(), ...);
}

} // namespace

void registerDocuments()
{
    RegisterTablesInfoClass<TVyTablesInfo>();
    RegisterObjDataClass<TVyArticle>();

    // A document can be turned into the kinds that follow it here.
    registerInOrder<TVyPceVteDevis, TVyPceVteComm, TVyPceVteCommLivr, TVyPceVteBL, TVyPceVteBR, TVyPceVteFact,
                    TVyPceVteAvo, TVyPceVteFacAc, TVyPceVteAvoAc>();
    registerInOrder<TVyPceStockEnt, TVyPceStockSor, TVyPceVteFactRectif>();
    registerInOrder<TVyPceAchDevis, TVyPceAchComm, TVyPceAchCommLivr, TVyPceAchBL, TVyPceAchBR, TVyPceAchFact,
                    TVyPceAchAvo, TVyPceAchFactRectif>();
    settlementLinks().refreshDocument = refreshPaidState;
}
