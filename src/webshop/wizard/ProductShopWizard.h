#pragma once

#include "webshop/wizard/ShopWizard.h"

/// The wizard of the product's own kind of shop.
class TfrmWdSiteWebVy : public TfrmWdSiteWeb {
public:
    static constexpr int SiteId = ProductSite;

    TfrmWdSiteWebVy() : TfrmWdSiteWeb(SiteId) {}

    QString GetCaption() const override;
    int GetOptionsPage() const override;
    void SetReceiveMode(bool receive) override;

protected:
    void OpenCreatedOrders() override;
    /// The list starts at the code that the edit holds.
    void PrepareSelector(TfrmNavigator &list) override;
    /// The list of customers also holds the prospects, whom it refuses.
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;
};
