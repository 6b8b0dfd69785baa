#pragma once

#include "foundation/rights/UserRights.h"
#include "maintenance/wizards/CompanyToolParts.h"

class QLabel;

/// The wizard that chooses another company and copies it over the open one.
class TfrmWdFileCopyADO : public TfrmWizard {
public:
    static constexpr int RightsType = Right::CopyCompany;
    static constexpr int HelpContext = 410;

    QString GetCaption() const override;

protected:
    void CreateControls() override;

private:
    void checkSource();
    void run();

    ListedSteps steps_{wizard()};
    TEFileOpenEdit *ecbDossier = nullptr;
    QLabel *lblTerminer = nullptr;
};

/// False, with a warning, while others are connected to the open company.
bool ShowFileCopyWizard();
