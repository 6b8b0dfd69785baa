#pragma once

#include "documents/Orders.h"

/// A stored order, opened to be delivered.
class TVyPceAchVteCommLivr : public TVyPceAchVteComm {
public:
    using TVyPceAchVteComm::TVyPceAchVteComm;

protected:
    void standForPlainOrder() override { WarnsWhenPartlyDelivered = false; }
};

class TVyPceVteCommLivr : public TVyPceAchVteCommLivr {
public:
    static constexpr int NavigatorType = DocType::SalesOrderDelivery;
    using TVyPceAchVteCommLivr::TVyPceAchVteCommLivr;
};

class TVyPceAchCommLivr : public TVyPceAchVteCommLivr {
public:
    static constexpr int NavigatorType = DocType::PurchaseOrderDelivery;
    using TVyPceAchVteCommLivr::TVyPceAchVteCommLivr;
};
