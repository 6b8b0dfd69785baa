#pragma once

#include "tests/documents/TradeShop.h"
#include "tests/foundation/Installation.h"
#include "tests/webshop/ShopPlatform.h"
#include "webshop/link/ShopLink.h"

/// A company with a site on the platform, which offers the article NAIL. It is 6 March 2024.
class OnlineShop : public Installation, public TradeShop {
public:
    OnlineShop();

    ShopPlatform platform;

    /// Its period is 5 to 9 March.
    static std::unique_ptr<TAppObjSiteWeb> link(const UploadChoices &choices = {});
    /// Both give the reasons for a failure, or for refusing an order, or else an empty text.
    static QString send(const UploadChoices &choices);
    static QString download();

    /// As "NAIL,UPDATE|BOLT,DELETE".
    QString pending() const;
    QString orderNumbers() const;
    QString locks() const;
};
