#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

class TEPeriodiciteGroupBox;

/// One periodic invoice: its model, when it comes round, and from when to when.
class TfrmNDFFactPerio : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::PeriodicInvoice;
    static constexpr int RightsType = Right::PeriodicInvoicing;
    static constexpr int WindowImage = Picture::OpFactuPeriodique;
    static constexpr int HelpContext = 1600;
    static constexpr TextId CaptionText{12080};

protected:
    void CreateControls() override;
    bool DoAppend() override;
    void DataChanged() override;
    QStringList GetPrintParamNames() const override { return {SelectedRecords::PrintParameter}; }
    QVariantList GetPrintParamValues() const override { return {QVariant::fromValue(shownRecord())}; }

private:
    Form::Item modelItem();
    void createPeriodicityBox();

    TEPeriodiciteGroupBox *periodicity_ = nullptr;
};
