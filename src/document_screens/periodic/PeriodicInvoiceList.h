#pragma once

#include "document_screens/transfer/PartyEdit.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/lists/ListWindow.h"

class TEDateEdit;
struct GenerationRequest;

/// The periodic invoices, narrowed by their next date and their customer, and the command that bills them.
class TfrmNDLFactPerio : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::PeriodicInvoice);
    static constexpr int RightsType = Right::PeriodicInvoicing;
    static constexpr int WindowImage = Picture::OpFactuPeriodique;
    static constexpr int HelpContext = 1600;
    static constexpr TextId CaptionText{12016};

protected:
    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
    void CreateControls() override;
    void OpenList() override;
    QStringList GetPrintParamNames() const override;
    QVariantList GetPrintParamValues() const override;

private:
    void actGenererExecute();
    void generate(const GenerationRequest &request);

    TEDateEdit *from_ = nullptr;
    TEDateEdit *to_ = nullptr;
    PartyEdit customer_{true, PartyEdit::WithProspects};
};
