#include "tests/webshop/OnlineShop.h"

#include "tests/support/Test.h"
#include "webshop/Registration.h"

OnlineShop::OnlineShop()
{
    registerWebShop();
    setClock(wallTime({2024, 3, 6}, {12, 0}));
    setParameter("soSiteName", QString(ShopPlatform::Site));
    setParameter("soSitePassword", QString(ShopPlatform::Password));
    article("NAIL", {{"arLib", "Café & té"}, {"arDispoWeb", true}, {"arPV", 12.5}});
    scriptedPrompts().reset();
}

std::unique_ptr<TAppObjSiteWeb> OnlineShop::link(const UploadChoices &choices)
{
    std::unique_ptr<TAppObjSiteWeb> made = FindWebShopLinkClass(ProductSite)();
    made->Choices = choices;
    made->DateFrom = {2024, 3, 5};
    made->DateTo = {2024, 3, 9};
    return made;
}

QString OnlineShop::send(const UploadChoices &choices)
{
    const auto upload = link(choices);
    const bool done = upload->Send();
    CHECK_INVARIANT(done == upload->LastError.isEmpty());
    return upload->LastError;
}

QString OnlineShop::download()
{
    const auto orders = link();
    const bool done = orders->DownloadOrders(false);
    CHECK_INVARIANT(done == orders->LastError.isEmpty());
    return (orders->Fetcher->Refusals.values() << orders->LastError).join('\n').trimmed();
}

QString OnlineShop::pending() const
{
    return select("SELECT wlID, wlAction FROM WebLog WHERE wlTsf=0 ORDER BY wlType, wlID");
}

QString OnlineShop::orderNumbers() const
{
    return select("SELECT veWebNumero FROM PceVenEnt ORDER BY veID");
}

QString OnlineShop::locks() const
{
    return select("SELECT * FROM AppLock");
}
