#pragma once

#include "foundation/rights/ProductRights.h"
#include "maintenance/wizards/CompanyToolParts.h"

class QLabel;

/// The wizard that chooses a company and deletes it. Afterwards the company that was open is open again,
/// unless it has gone.
class TfrmWdFileDeleteADO : public TfrmWizard {
public:
    static constexpr int RightsType = Right::DeleteCompany;
    static constexpr int HelpContext = 430;

    QString GetCaption() const override;
    TModalResult ShowModal() override;

protected:
    void CreateControls() override;

private:
    void WizardFinishButtonClick();

    ListedSteps steps_{wizard()};
    TEFileOpenEdit *foeDossier = nullptr;
    QLabel *lblTerminer = nullptr;
};

/// Always true.
bool ShowDeleteFileWizard();
