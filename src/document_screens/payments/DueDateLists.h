#pragma once

#include "document_screens/payments/SettlementList.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"

class TEcheancier;
class TEDateEdit;

/// The due dates of one side in a period. They are made and deleted with their documents; here the user
/// writes one off, pays it, or goes to its document.
class TfrmNDLEcheances : public TfrmNDLSettlement {
public:
    static constexpr int WindowImage = Picture::Echeancier;
    static constexpr int HelpContext = 1301;
    /// The filter ids of its tabs.
    enum Tab { Paid = 1, Open, WrittenOff };

    QString GetCaption() const override;
    bool CanAppend() const override { return false; }
    bool CanEdit() const override { return false; }
    void NotifyDataChanged() override;

protected:
    struct Kind {
        int printId;
        TextId thirdParties;
        TextId openThirdParty;
        TextId newPayment;
        QList<int> documentKinds; ///< those whose forms it opens
    };
    TfrmNDLEcheances(const TradeSide &side, Kind kind) : TfrmNDLSettlement(side), kind_(std::move(kind)) {}

    virtual std::unique_ptr<TEcheancier> createSchedule(const QString &thirdParty) const = 0;
    int currentDueDate() const { return valueAs<int>(GetKey()); }
    /// Whether there is a current row, and the user has the right to change it.
    bool mayChangeRow() const;

    DefaultColumns defaultColumns() const override;
    QString GetThirdPartyPath() const override;
    /// Every document has one, and its key is found without reading its row.
    QString thirdPartyProof() const override { return documentPath("veID"); }
    void BuildActions() override;
    void InitData() override;
    void CreateControls() override;
    void ApplyFilterTab() override;
    void RowChanged() override;
    int GetPrintFormId() const override { return kind_.printId; }
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;

private:
    QString documentPath(const QString &column) const;
    void orderDates();
    void closeOrReopen();
    void NewPaymentForDueDate();
    void OpenDueDateDocument();

    const Kind kind_;
    TEDateEdit *dDeb = nullptr;
    TEDateEdit *dFin = nullptr;
    bool CurrentSettled = false;
};

/// A customer's due date can also be marked as sent to the bank, or as returned by it.
class TfrmNDLEcheancesVyClient : public TfrmNDLEcheances {
public:
    static constexpr int FormId = Screen::listOf(RecordType::CustomerDueDate);
    static constexpr int RightsType = Right::CustomerPayments;

    TfrmNDLEcheancesVyClient();

protected:
    std::unique_ptr<TEcheancier> createSchedule(const QString &thirdParty) const override;
    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
    void RowChanged() override;

private:
    QString CurrentDueState;
};

class TfrmNDLEcheancesVyFournisseur : public TfrmNDLEcheances {
public:
    static constexpr int FormId = Screen::listOf(RecordType::SupplierDueDate);
    static constexpr int RightsType = Right::SupplierPayments;

    TfrmNDLEcheancesVyFournisseur();

protected:
    std::unique_ptr<TEcheancier> createSchedule(const QString &thirdParty) const override;
};
