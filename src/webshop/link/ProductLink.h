#pragma once

#include "webshop/link/ShopLink.h"
#include "webshop/upload/ProductSections.h"

/// The link to the product's own kind of shop, which takes articles, customers and representatives.
class TAppObjSiteWebVy : public TAppObjSiteWeb {
public:
    static constexpr int SiteId = ProductSite;

    TAppObjSiteWebVy() : TAppObjSiteWeb(SiteId) {}

protected:
    QList<DataSection> dataSections() const override
    {
        return {productsSection(Choices), usersSection(Choices), salesRepsSection()};
    }
};
