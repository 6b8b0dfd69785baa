#pragma once

#include "document_screens/payments/SettlementScreens.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

#include <QDate>

class CornerLabel;
class TEButtonEdit;
class TEcheancier;
class TEdxTreeList;
class TELabel;
class TReglement;
struct TEcheance;

/// A payment above the open due dates of its third party, to which the user allocates it. The rules and the
/// save are those of the payment and its schedule.
class TfrmNDFRgl : public TfrmNDForm {
public:
    static constexpr int WindowImage = Picture::Reglement;
    static constexpr int HelpContext = 1303;

    TReglement &payment() const;
    /// Brings the due dates in line with the payment's third party, and shows the totals.
    void UpdateFooter();
    /// Tells the user of a code that nobody has. With `set`, the payment takes a valid one.
    bool CheckTiers(const QString &code, bool set);

    bool IsEditingInPlace() const override;
    bool PostData() override;
    void NotifyDataChanged() override;
    bool KeyDown(QKeyEvent &key) override;
    QSize sizeHint() const override;

protected:
    explicit TfrmNDFRgl(const TradeSide &side) : screens_(screensOf(side)) {}

    void BuildActions() override;
    void CreateControls() override;
    void InitNewRecord() override { ApplyLock(); }
    bool AfterCopyRecord(const QVariant &key) override;
    void focusFirst() override;
    void DataChanged() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    void StateChanged() override;
    bool DoDelete() override;
    QStringList GetPrintParamNames() const override { return {SelectedRecords::PrintParameter}; }
    QVariantList GetPrintParamValues() const override { return {QVariant::fromValue(shownRecord())}; }
    /// Date, amount, means and bank stay as they are once the accounts or a remittance hold the payment.
    virtual void ApplyLock();

private:
    TEcheancier &schedule() const;
    QString thirdParty() const;
    QMenu &allocationMenu();
    bool canAllocate(const TEcheance &due) const;
    void checkThirdPartyOnExit();
    void refuseAmount();
    void showTotals();

    const SettlementScreens &screens_;
    TEButtonEdit *thirdParty_ = nullptr;
    TEdxTreeList *dueDates_ = nullptr;
    TELabel *lblValDocs = nullptr;
    TELabel *lblSoldeDocs = nullptr;
    TELabel *lblSoldeRegs = nullptr;
    CornerLabel *standing_ = nullptr;
    TELabel *unallocated_ = nullptr; ///< warns while the customer owes what this payment could settle
    TEAction *actAffectMax = nullptr;
};

class TfrmNDFRglClientVy : public TfrmNDFRgl {
public:
    static constexpr int FormId = RecordType::CustomerPayment;
    static constexpr int RightsType = Right::CustomerPayments;
    static constexpr TextId CaptionText{3475};

    TfrmNDFRglClientVy() : TfrmNDFRgl(salesSide()) {}
};

class TfrmNDFRglFournisseurVy : public TfrmNDFRgl {
public:
    static constexpr int FormId = RecordType::SupplierPayment;
    static constexpr int WindowImage = Picture::Paiement;
    static constexpr int RightsType = Right::SupplierPayments;
    static constexpr TextId CaptionText{3476};

    TfrmNDFRglFournisseurVy() : TfrmNDFRgl(purchaseSide()) {}
};

/// What a new payment starts with; each may be left out.
struct NewPayment {
    QString thirdParty = {};
    QDate date = {};                 ///< today
    QString means = {};              ///< for a due date: a cheque
    std::optional<int> dueDate = {}; ///< all that is open of it is allocated, and is the payment's amount
    /// No other due date is listed, nor locked: another window may be editing their document.
    bool onlyThatDueDate = false;
};

OpenRequest newPaymentRequest(const NewPayment &proposal);
/// False when the form didn't open, of which the user knows the reason.
bool openNewPayment(ScreenWindow &caller, const TradeSide &side, const NewPayment &proposal);
