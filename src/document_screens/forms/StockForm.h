#pragma once

#include "document_screens/forms/DocumentForm.h"

/// The form of stock entries and exits: articles and quantities, without third party or totals.
class TfrmNDFPceStk : public TfrmNDFPce {
public:
    void NotifyDataChanged() override;

protected:
    void BuildActions() override;
    void CreateControls() override;
    void focusFirst() override { focusLines(); }
    Form::Item declareHeader() override;
    void SetStandardColumns() override;
};
