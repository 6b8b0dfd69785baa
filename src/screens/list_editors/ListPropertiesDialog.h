#pragma once

#include "screens/windows/Dialog.h"

class TECheckBox;
class TESpinEdit;

/// The list whose properties are shown.
struct ListPropertiesRequest {
    WindowId owner; ///< the window that has `settings`, and saves them
    int listId;
    QString masterTable; ///< empty: that of the list's business object
    TListProperties &settings;
};

/// The properties of a list: what it shows beside its rows, and its column sets, filters and sort orders.
///
/// It works on a copy of the settings. Apply and OK hand that back, have it saved and make all windows of the
/// list read it; Cancel drops it, but doesn't undo what was done to the files of the definitions.
class TfrmDPropList : public TfrmDialog {
public:
    static constexpr int HelpContext = 21;

    explicit TfrmDPropList(const ListPropertiesRequest &request) : request_(request) {}

    QString GetCaption() const override;
    QSize sizeHint() const override;

protected:
    void CreateControls() override;
    bool CanAccept() override { return apply(); }

private:
    Form::Item declareGeneral();
    void showGeneral();
    void setModified(bool modified);
    /// False when the settings could not be saved, which the user has been told.
    bool apply();

    const ListPropertiesRequest request_;
    TListProperties settings_;

    TEButton *btnApply = nullptr;
    TECheckBox *chkShowGroupPanel = nullptr;
    TECheckBox *chkShowCategories = nullptr;
    TECheckBox *chkShowSubCategories = nullptr;
    TECheckBox *chkShowCategoriesDesc = nullptr;
    TECheckBox *chkShowSystemFilters = nullptr;
    TESpinEdit *speCategoriesWidth = nullptr;
};

TModalResult ShowListProperties(const ListPropertiesRequest &request);
