#pragma once

#include "document_screens/payments/SettlementList.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "settlements/payments/PaymentTotals.h"

#include <QTimer>

#include <array>

class AfterPicture;
class TLabelMontant;

/// The payments of one side, under a box that compares what is due with what was paid and allocated.
class TfrmNDLReglement : public TfrmNDLSettlement {
public:
    static constexpr int WindowImage = Picture::Reglement;
    static constexpr int HelpContext = 1300;
    /// The filter ids of its tabs.
    enum Tab { All = -1, Affected = 1, NotAffected, InBank };

    QString GetCaption() const override;

protected:
    struct Words {
        TextId payments;
        TextId thirdParty;
        TextId bankedTab;
        TextId paymentsColumn;
    };
    TfrmNDLReglement(const TradeSide &side, const Words &words) : TfrmNDLSettlement(side), words_(words) {}

    DefaultColumns defaultColumns() const override;
    QString GetThirdPartyPath() const override { return "\\Reglement.rgTiersID"; }
    void BuildActions() override;
    void BuildPopupMenu() override;
    void InitData() override;
    void CreateControls() override;
    void ApplyOptions() override;
    void ApplyFilterTab() override;
    void ApplyTiersFilter() override;
    void Refresh() override;
    QString GetDeleteConfirmText() const override;
    bool DoAppend() override;
    bool DoDelete() override;

private:
    QWidget *totalsBox();
    /// They are blank until they have been added up again, after the picture.
    void UpdateTotals();
    void addUpTotals();
    void showTotals(const TEchRegInfos &sums);
    void transferToAccounts();

    const Words words_;
    /// Totals, allocated and remaining; each of due dates, of payments, and their difference.
    std::array<std::array<TLabelMontant *, 3>, 3> totals_{};
    AfterPicture *totalsWhenSeen_ = nullptr;
    std::optional<PaymentTotalsReading> totalsReading_;
    QTimer nextStep_;
};

class TfrmNDLReglementVyClient : public TfrmNDLReglement {
public:
    static constexpr int FormId = Screen::listOf(RecordType::CustomerPayment);
    static constexpr int RightsType = Right::CustomerPayments;

    TfrmNDLReglementVyClient()
        : TfrmNDLReglement(salesSide(), {.payments = TextId{11186},
                                         .thirdParty = TextId{11187},
                                         .bankedTab = TextId{11184},
                                         .paymentsColumn = TextId{3540}})
    {
    }
};

class TfrmNDLReglementVyFournisseur : public TfrmNDLReglement {
public:
    static constexpr int FormId = Screen::listOf(RecordType::SupplierPayment);
    static constexpr int WindowImage = Picture::Paiement;
    static constexpr int RightsType = Right::SupplierPayments;

    TfrmNDLReglementVyFournisseur()
        : TfrmNDLReglement(purchaseSide(), {.payments = TextId{11189},
                                            .thirdParty = TextId{11188},
                                            .bankedTab = TextId{11190},
                                            .paymentsColumn = TextId{11191}})
    {
    }
};
