#pragma once

#include "screens/windows/Dialog.h"

class TEEdit;
class TEMemo;

/// Asks for the name and the description of a category.
class TfrmDPropCategories : public TfrmDialog {
public:
    static constexpr TextId CaptionText{1040};
    static constexpr int HelpContext = 21;

    TEEdit *edtNom = nullptr;
    TEMemo *memDesc = nullptr;

protected:
    void CreateControls() override;
};

/// Hands back what the boxes hold, whatever the answer.
TModalResult ShowCategoryDialog(QString &name, QString &description);
