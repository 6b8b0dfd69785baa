#pragma once

#include "document_screens/forms/TradeForm.h"

/// The form of deposit invoices and deposit credit notes: a text and one amount with its VAT code stand in
/// the place of lines and totals.
class TfrmNDFPceVteFactAvoAc : public TfrmNDFPceAchVte {
protected:
    void InitData() override;
    Form::Items declareStates() override;
    Form::Item declareBody() override;
    Form::Item declareFooter() override;
};
