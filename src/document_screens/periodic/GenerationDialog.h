#pragma once

#include "document_screens/transfer/PartyEdit.h"
#include "documents/periodic/PeriodicInvoice.h"
#include "screens/windows/Dialog.h"

class TECheckBox;
class TEDateEdit;

/// Asks which periodic invoices are to be billed. It stays open while a code is no customer's.
class TfrmNGenerer : public TfrmDialog {
public:
    static constexpr TextId CaptionText{12017};
    static constexpr int HelpContext = 1600;

    GenerationRequest request() const;

protected:
    void CreateControls() override;
    bool CanAccept() override;
    void ReceiveSelection(WindowId picker, const TFormSelect &selection) override;

private:
    PartyEdit from_{true, PartyEdit::WithProspects};
    PartyEdit to_{true, PartyEdit::WithProspects};
    TEDateEdit *date_ = nullptr;
    TECheckBox *datedToday_ = nullptr;
    TECheckBox *reread_ = nullptr;
};
