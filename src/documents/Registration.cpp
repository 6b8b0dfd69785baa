#include "documents/Registration.h"

#include "business/company/DataUpgrades.h"
#include "business/objects/ObjectRegistry.h"
#include "documents/articles/Article.h"
#include "documents/kinds/StockDocuments.h"
#include "documents/kinds/TradeKinds.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "documents/stock/ProductStock.h"
#include "documents/trade/BilledGoods.h"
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
    RegisterObjDataClass<TVyFactPerio>();
    settlementLinks().refreshDocument = refreshPaidState;
    addDataUpgrade({fillBilledGoods, 1'0196});
}
