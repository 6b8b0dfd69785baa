#pragma once

#include "accounting/transfer/Transfer.h"
#include "document_screens/payments/SettlementScreens.h"
#include "foundation/rights/ProductRights.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/window/PrintScreen.h"

class TEFileSaveEdit;

class TFormPropertiesDCompta : public TFormPropertiesNP {
    Q_OBJECT
    TEXT_SETTING(FileName)
    SETTING(int, TransType, 0)
    SETTING(bool, Vente, true)
    SETTING(bool, Achat, true)
    SETTING(bool, RemiseVte, true)
    SETTING(bool, RemiseAch, true)

public:
    using TFormPropertiesNP::TFormPropertiesNP;
};

/// Transfers a period to accounting. Its report is the journal of what would be transferred: previewing,
/// printing or exporting that marks nothing.
class TfrmDTransfCptaVy : public TfrmNPrint {
public:
    static constexpr int FormId = printFormId(print_screens::AccountingTransfer);
    static constexpr int RightsType = Right::AccountingTransfer;
    static constexpr TextId CaptionText{3340};
    static constexpr int HelpContext = 350;
    static bool CanOpen() { return mayPrint(RightsType); }

    /// The real transfer, for which it must be the only window. The user is told how it ended.
    bool Execute();
    void SaveFormProperties() override;

protected:
    TFormProperties *createFormProperties() override { return new TFormPropertiesDCompta(this); }
    void CreateControls() override;
    void InitCategory() override;
    void DefineCriteria() override { Criteria.AddCriterion({.Id = Criterion::Period}); }
    void BuildCriteria() override;
    void CriterionChanged(QObject *control) override;
    bool HasPropertyTab() const override { return false; }
    int GetRightsId() const override { return Right::DesignReports; }
    bool LoadModel() override;
    void RowsTaken() override { preview_.release(); }

private:
    void addDestination();
    void addSources();
    void applySettings();
    void proposeFileName();
    int formatId() const;
    accounting::Selection selection() const;
    TFormPropertiesDCompta &settings() const
    {
        return static_cast<TFormPropertiesDCompta &>(FormProperties());
    }

    accounting::TransferPreview preview_;
    TEImageEdit *format_ = nullptr;
    TEFileSaveEdit *file_ = nullptr;
    TECheckBox *sales_ = nullptr, *purchases_ = nullptr;
    TECheckBox *customerPayments_ = nullptr, *supplierPayments_ = nullptr;
    TECheckBox *alsoTransferred_ = nullptr;
};
