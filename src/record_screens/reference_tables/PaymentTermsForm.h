#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TEcheancier;
class TECurrencyEdit;
class TEDateEdit;
class TEdxTreeList;
class TModeReg;

/// Payment terms with their instalments, above a trial that shows the due dates which they give, as they
/// stand on the screen, for a date and an amount. The trial changes nothing.
class TfrmNDFMdeR : public TfrmNDForm {
public:
    static constexpr int RightsType = Right::PaymentMethods;
    static constexpr TextId CaptionText{11328};
    static constexpr int WindowImage = Picture::ModeReglement;
    static constexpr int HelpContext = 1012;

    TfrmNDFMdeR();
    ~TfrmNDFMdeR() override;

    bool IsEditingInPlace() const override;
    QSize sizeHint() const override;

protected:
    virtual std::unique_ptr<TEcheancier> createTrialSchedule() const = 0;

    void CreateControls() override;
    void InitNewRecord() override { runTrial(); }
    QStringList GetPrintParamNames() const override { return {"ModeRegDu", "ModeRegAu"}; }
    QVariantList GetPrintParamValues() const override { return {GetKey(), GetKey()}; }

private:
    TModeReg &terms() const;
    Form::Item linesPanel();
    Form::Item trialPanel();
    void addLine();
    void runTrial();

    std::unique_ptr<TEcheancier> trial_;
    TEdxTreeList *lines_ = nullptr;
    TEDateEdit *trialDate_ = nullptr;
    TECurrencyEdit *trialAmount_ = nullptr;
};

class TfrmNDFMdeRClient : public TfrmNDFMdeR {
public:
    static constexpr int FormId = RecordType::PaymentTerms;

protected:
    std::unique_ptr<TEcheancier> createTrialSchedule() const override;
};
