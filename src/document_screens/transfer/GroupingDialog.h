#pragma once

#include "document_screens/transfer/PartyEdit.h"
#include "documents/trade/TransferRequests.h"
#include "screens/windows/Dialog.h"

class TEDateEdit;
class TERadioManager;

/// Asks which delivery notes to invoice, those selected in a list or those within bounds, and on which date.
class TfrmNRegroupBL : public TfrmDialog {
public:
    static constexpr int MostSelectedNotes = 255;

    TfrmNRegroupBL(bool sale, QList<int> selection) : sale_(sale), selection_(std::move(selection)) {}

    QString GetCaption() const override;
    GroupingRequest request() const;

protected:
    void CreateControls() override;
    bool CanAccept() override;

private:
    bool takesSelection() const;

    bool sale_;
    QList<int> selection_;
    TERadioManager *mode_ = nullptr;
    QWidget *criteria_ = nullptr;
    TEDateEdit *daeDateBLDu = nullptr;
    TEDateEdit *daeDateBLAu = nullptr;
    TEDateEdit *daeDateFact = nullptr;
    PartyEdit firstParty_{sale_, PartyEdit::WithoutProspects};
    PartyEdit lastParty_{sale_, PartyEdit::WithoutProspects};
};
