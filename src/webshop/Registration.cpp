#include "webshop/Registration.h"

#include "screens/MainCommands.h"
#include "webshop/link/ProductLink.h"
#include "webshop/orders/OrderImport.h"
#include "webshop/wizard/ProductShopWizard.h"

void registerWebShop()
{
    RegisterOrderFetcherClass<TWebServerGetCommandeVy>();
    RegisterWebShopLinkClass<TAppObjSiteWebVy>();
    RegisterWebShopWizardClass<TfrmWdSiteWebVy>();
    mainCommands().sendToWebShop = [] { ShowWebShopWizard(false, ProductSite); };
    mainCommands().receiveWebOrders = [] { ShowWebShopWizard(true, ProductSite); };
}
