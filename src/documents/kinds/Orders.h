#pragma once

#include "documents/trade/TradeDocument.h"

/// The values of `veLivree`.
namespace DeliveryState {
inline constexpr QLatin1String Nothing{"N"};
inline constexpr QLatin1String Partly{"P"};
inline constexpr QLatin1String Totally{"T"};
inline constexpr QLatin1String Closed{"S"}; ///< by hand: no more is expected
} // namespace DeliveryState

/// An order: each line tells what has been delivered and what remains, and the stock counts what remains as
/// ordered. Once delivered or closed it loads read-only.
class TVyPceAchVteComm : public TVyPceAchVte {
public:
    using TVyPceAchVte::TVyPceAchVte;

    bool WarnsWhenPartlyDelivered = true; ///< at each load
    bool RecomputesStateOnWrite = false;

    /// From the lines that have a quantity, ordered or delivered. A closed order stays closed.
    QString GetEtatLivraison() const;
    static bool IsEtatLivre(const QString &state)
    {
        return state == DeliveryState::Totally || state == DeliveryState::Closed;
    }
    bool IsLigneLivree(const TVyNodePce &line) const;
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
