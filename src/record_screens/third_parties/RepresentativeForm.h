#pragma once

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

/// A sales representative.
class TfrmNDFRepresentant : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Representative;
    static constexpr int RightsType = Right::ReferenceTables;
    static constexpr TextId CaptionText{3229};
    static constexpr int WindowImage = Picture::Representant;
    static constexpr int HelpContext = 1319;

protected:
    void CreateControls() override;
    void InitNewRecord() override { lockGivenKey(); }
};
