#pragma once

#include "foundation/company/UserFieldChanges.h"
#include "screens/windows/Dialog.h"

class RowNode;
class TEdxTreeList;
class TEEdit;
class TEImageEdit;
class TPropertyEditor;

/// The tables that accept user fields, and beside them the field that has the focus. The rules and the save
/// are those of `UserFieldChanges`: a field that is refused can't be left, only mended or deleted, and after
/// a save that failed the dialog stays open with all its changes.
class TfrmDUserFields : public TfrmDialog {
public:
    static constexpr int RightsType = Right::UserFields;
    static constexpr TextId CaptionText{912};
    static constexpr int HelpContext = 31;

    TfrmDUserFields();
    QSize sizeHint() const override;

protected:
    void CreateControls() override;
    bool CanAccept() override;

private:
    Form::Item declareTree();
    Form::Item declareDetail();
    void fillTree();
    RowNode &addNode(RowNode &table, const UserField &field);
    void dress(RowNode &node);

    void focusMoved(RowNode *node);
    void showNode(RowNode *node);
    /// Null while a table is shown.
    const UserField *shownField() const;
    /// Hands the detail to the changes. False, with the focus on what is wrong, when it is refused.
    bool storeDetail();
    void changeType();
    void addField();
    void deleteField();
    void updateOk(TEAction &action);

    UserFieldChanges changes_;
    TEdxTreeList *tree_ = nullptr;
    TEEdit *edtNom = nullptr;
    TEEdit *edtDesc = nullptr;
    TEImageEdit *imeType = nullptr;
    TEEdit *edtTable = nullptr;
    TPropertyEditor *pnlPropertyEx = nullptr;
    RowNode *shown_ = nullptr;
    bool showing_ = false; ///< the program is filling the controls
};

/// Runs the editor while nobody else is in the company and no other window is open. After a save the company
/// is opened again, and `afterUserFieldsChanged` of the main commands runs.
void ShowUserFieldsEditor();
