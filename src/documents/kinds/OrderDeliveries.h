#pragma once

#include "documents/kinds/Orders.h"

/// A stored order, opened to be delivered: each line takes a quantity to deliver now (`SetQteALivrer`, once
/// the order is being edited), and the save makes a delivery note or an invoice of them, in one transaction
/// with the order's own new state. After a failure the quantities are still there, and it can be saved again.
///
/// Made by `CreatePceByType` it stands for the plain order, and its save creates nothing.
class TVyPceAchVteCommLivr : public TVyPceAchVteComm {
public:
    using TVyPceAchVteComm::TVyPceAchVteComm;

    // What the save creates
    int DeliveryType = -1; ///< the delivery note of its side, until it is changed
    QDate DeliveryDate;    ///< empty: today
    bool MergeLines = false;

    bool createsDelivery() const { return createsDelivery_; }
    /// What the last save has created, if anything.
    const std::optional<TListPce> &createdDocument() const { return created_; }

    // Each does nothing when the order can't be edited.
    void ClearQteALivrer() { InitQteALivrer(false); }
    /// With `fill`, all that remains of each line; otherwise nothing.
    void InitQteALivrer(bool fill);
    void LivrerReste() { InitQteALivrer(true); }
    /// The next save closes the order instead of delivering: the stock no longer expects its rest.
    void SetSolder(bool close);

    void FinishTransfer(TVyPceAchVte &target) override;

protected:
    void opening() override;
    void standForPlainOrder() override;
    bool DoLoad() override;
    bool DoValidate() override;
    bool DoWrite() override;
    void WriteStockMove(TVyStock &stock, bool cancelAll, bool regenerateAll) override;
    double GetQteLine(const TVyNodePce &line) const override { return line.QteALivrer(); }

private:
    bool CreerBL();

    bool createsDelivery_ = true;
    bool closes_ = false;
    std::optional<TListPce> created_;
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
