#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/lists/ListWindow.h"

class TVyRemiseCSB19;

class TfrmNDLRemiseCSB19 : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Remittance);
    static constexpr int RightsType = Right::Remittances;
    static constexpr int WindowImage = Picture::RemiseBanque;
    static constexpr TextId CaptionText{12176};

    bool CanDuplicate() const override { return false; }

protected:
    DefaultColumns defaultColumns() const override;
    void BuildColumns() override;
    void BuildActions() override;
    bool DoDelete() override;
    bool listsPapers() const override { return true; }
    void WMDataChanged(const WM_DATACHANGED &message) override;
};

/// What is remembered from one remittance file to the next.
class TFormPropertiesCSB19 : public TFormProperties {
    Q_OBJECT
    TEXT_SETTING(PathCSB19) ///< the folder of the last file

public:
    TFormPropertiesCSB19();
};

/// Asks for the charge date and the file, writes that of `remittance`, or else of `remittanceID`, and tells
/// the windows other than `caller`.
bool GenerateRemittanceFile(TVyRemiseCSB19 *remittance, int remittanceID, WindowId caller);
