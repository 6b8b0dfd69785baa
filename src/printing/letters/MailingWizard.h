#pragma once

#include "foundation/rights/ProductRights.h"
#include "reports/letters/MailingSelection.h"
#include "screens/windows/WizardDialog.h"

class QLabel;
class TEButtonEdit;
class TECheckBox;
class TECurrencyEdit;
class TEDateEdit;
class TEdxDBGrid;
class TEPickDateList;
class TERadioManager;

/// The wizard that gathers `MailingCriteria`, shows who meets them, merges them into a letter and opens the
/// result. After a merge that failed or was cancelled it can try again. A subclass brings the manager and the
/// look-ups of the ranges.
class TfrmWdMailing : public TfrmWizard {
public:
    static constexpr int RightsType = Right::MailMerge;
    static constexpr int HelpContext = 1800;

    QString GetCaption() const override;

protected:
    struct RangeEdits {
        TEButtonEdit *from = nullptr;
        TEButtonEdit *to = nullptr;

        MailingCriteria::Range range() const;
    };

    explicit TfrmWdMailing(std::unique_ptr<TMailMergeManager> manager) : manager_(std::move(manager)) {}

    void CreateControls() override;
    void closing() override;
    /// After each change of the kinds of addressee or of the financial criterion.
    virtual void followChoices();
    MailingCriteria criteria() const;

    RangeEdits codes_;
    RangeEdits families_;
    RangeEdits postCodes_;
    RangeEdits articles_;

private:
    void addRangesPage();
    void addTurnoverPage();
    void orderDates();
    WizardPage *nextPage(WizardPage *proposed);
    void preview();
    void finish();
    void merge(const QString &letter);

    std::unique_ptr<TMailMergeManager> manager_;

    WizardPage *PageSelectData1 = nullptr;
    WizardPage *PagePreview = nullptr;
    TECheckBox *chkClient = nullptr;
    TECheckBox *chkProspect = nullptr;
    TERadioManager *financial_ = nullptr;
    TECurrencyEdit *curMontantDe = nullptr;
    TECurrencyEdit *curMontantA = nullptr;
    TEPickDateList *period_ = nullptr;
    TEDateEdit *dteDeb = nullptr;
    TEDateEdit *dteFin = nullptr;
    TEdxDBGrid *grid_ = nullptr;
    QLabel *lblTerminer = nullptr;
};

/// For customers and prospects.
class TfrmWdMailingClt : public TfrmWdMailing {
public:
    TfrmWdMailingClt() : TfrmWdMailing(std::make_unique<TMailMergeManagerClt>()) {}

protected:
    void CreateControls() override;
    void followChoices() override;
};

void ShowMailingWizard();
