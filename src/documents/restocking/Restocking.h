#pragma once

#include "documents/restocking/RestockingNeeds.h"
#include "documents/trade/TransferRequests.h"

/// Orders what runs low, or what customers have asked for: one purchase order for each supplier, all of them
/// or none. Quantities follow the supplier's minimum and multiple without a question. The caller keeps other
/// users out meanwhile.
class TWrUpdaterReapproAuto {
public:
    /// One line of the account that it gives of its work.
    struct Step {
        int picture;       ///< one of the shared pictures, or -1
        QString text = {}; ///< empty: the last line keeps its text
        bool replacesLast = false;
    };

    RestockingSettings settings;
    std::function<void(const Step &)> OnProgress;

    /// False after a failure, whose reason is shown. To find nothing to order is none.
    bool Run();
    /// Of the last run.
    const TListPces &createdOrders() const { return orders_; }

private:
    using ElementsBySupplier = QList<QList<const TReapproListElement *>>;

    void restock();
    void chooseSuppliers(TReapproListElements &elements) const;
    TListPces createOrders(const ElementsBySupplier &groups) const;
    static ElementsBySupplier groupBySupplier(const TReapproListElements &elements);

    void addLine(int picture, const QString &text) const;
    void replaceLine(int picture, const QString &text = {}) const;

    TListPces orders_;
};
