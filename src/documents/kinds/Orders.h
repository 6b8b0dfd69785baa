#pragma once

#include "business/schema/DeliveryStates.h"
#include "documents/trade/TradeDocument.h"

/// An order: each line tells what has been delivered and what remains, and the stock counts what remains as
/// ordered. Once delivered or closed it loads read-only.
class TVyPceAchVteComm : public TVyPceAchVte {
public:
    using TVyPceAchVte::TVyPceAchVte;

    bool WarnsWhenPartlyDelivered = true; ///< at each load
    bool RecomputesStateOnWrite = false;

    /// From the lines that have a quantity, ordered or delivered. A closed order stays closed.
    QString GetEtatLivraison() const;
    static bool IsEtatLivre(const QString &state) { return DeliveryState::isFinal(state); }
    bool IsLigneLivree(const TVyNodePce &line) const;
    /// Whether more of a line has been delivered than the stored order asks for.
    static bool isDeliveredInExcess(const TradeSide &side, int order);
    /// To the decimals of the line, any remainder going away from zero.
    static double roundedUp(double quantity, const TVyNodePce &line);

    void AfterLineCalc(TVyNodePce &line) override;

protected:
    const RowListClass &GetTreeListClass() const override;
    bool InitNewRecord() override;
    bool DoLoad() override;
    bool DoValidate() override;
    bool DoWrite() override;
};

class TVyPceVteComm : public TVyPceAchVteComm {
public:
    static constexpr int NavigatorType = DocType::SalesOrder;
    using TVyPceAchVteComm::TVyPceAchVteComm;
};

class TVyPceAchComm : public TVyPceAchVteComm {
public:
    static constexpr int NavigatorType = DocType::PurchaseOrder;
    using TVyPceAchVteComm::TVyPceAchVteComm;
};
