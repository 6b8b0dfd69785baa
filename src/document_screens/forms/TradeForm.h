#pragma once

#include "document_screens/forms/DocumentControls.h"
#include "document_screens/forms/DocumentForm.h"
#include "platform/values/Currency.h"

class CornerLabel;
class TELabel;
class TVyPceAchVte;

/// The form of every sales and purchase document: third party, terms and totals around the lines, and pages
/// for the delivery, the due dates and the deposits. What a kind shows follows from the tables of kinds
/// (documents/DocumentKinds.h, DocumentFormKinds.h).
///
/// Enter in the third party's code goes straight to the lines; Tab passes through the header.
class TfrmNDFPceAchVte : public TfrmNDFPce {
public:
    TVyPceAchVte &document() const;

    QString GetCaption() const override;
    bool LoadData() override;
    void NotifyDataChanged() override;
    bool KeyDown(QKeyEvent &key) override;

protected:
    Form::Item declareHeader() override;
    Form::Item declareFooter() override;
    /// Under the number and the date.
    virtual Form::Items declareStates();

    /// Shows the document's present rates in the lists of VAT codes.
    void OnRegimeChanged();

    Form::Item paidState() const;
    /// The edit of an amount in the footer.
    Form::Item amount(const QString &name) const;

    void SetStandardColumns() override;
    void AddBuiltInConfigs(ColumnConfigs &configs) override;
    void SetupAfterLoad() override;

    void BuildActions() override;
    void CreateControls() override;
    void focusFirst() override;
    void DataChanged() override;
    void StateChanged() override;
    void addDoubts(Doubts &doubts) override;
    bool PostData() override;
    void WMDataChanged(const WM_DATACHANGED &message) override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;
    void NavigatorClosed(WindowId window) override;

    TEImageEdit *vatCodes_ = nullptr; ///< the one in the footer

private:
    Form::Item declareThirdParty();
    Form::Item deliveryPage();
    Form::Item schedulePage();
    Form::Item depositsPage();

    void enable(const QString &field, bool enabled);
    void updateEnabled();
    void tellFreedMoney();
    void showStanding();
    void OnTiersChanged();
    void UpdateAcompteEdits();

    /// The data type under which a change of any sale, or of any purchase, is announced.
    int familyScreen() const;
    bool isOutOfDate() const;

    // TradeFormCommands.cpp
    QString thirdParty() const;
    int thirdPartyScreen() const;
    std::function<void()> onceSaved(std::function<void()> command);
    void openDialog(void (*dialog)(TVyPceAchVte &));
    QList<ActionSpec> dialogCommands();
    QList<ListCommand> scheduleCommands();
    QList<ListCommand> depositCommands();
    bool hasCustomer();
    void createDeposit(int type);
    void viewDeposit();

    QWidget *bteClient = nullptr;
    CornerLabel *standing_ = nullptr;
    QString lostPayments_; ///< by the changes that aren't saved yet
    QString freedMoney_;   ///< that a save has taken off the document, and waits to be allocated
    QString tiersNotice_;  ///< of the customer who has been chosen since the document was loaded
    TELabel *untaxedCarriage_ = nullptr;
    void taxFirstCarriage();
    TELabel *formerRates_ = nullptr; ///< null in a deposit document
    void showFormerRates();

    ControlLock lock_;
    WindowId depositPicker_ = WindowId::None;
    WindowId depositForm_ = WindowId::None;
    bool awaitsCarriage_ = true; ///< none has been typed since the document was loaded
    bool viewOnly_ = false;      ///< opened from the document that deducts it
};

/// After a save that has given `document` its first deposit to pay, opens a new payment for it. `before` is
/// that amount as it was stored until then: 0 for a document that has just been made.
void ProposeDocumentPayment(TVyPceAchVte &document, const TfrmNavigator *form = nullptr,
                            Currency before = {});
