#pragma once

#include "foundation/AppImages.h"
#include "foundation/AppRightsVy.h"
#include "screens/NDF.h"

/// A sales representative.
class TfrmNDFRepresentant : public TfrmNDForm {
public:
    static constexpr int FormId = Screen::Representative;
    static constexpr int RightsType = Right::ReferenceTables;
    static constexpr TextId CaptionText{3229};
    static constexpr int WindowImage = Picture::Representant;
    static constexpr int HelpContext = 1319;

protected:
    void CreateControls() override;
    void InitNewRecord() override { lockGivenKey(); }
};
