#pragma once

#include "platform/messages/ErrorList.h"
#include "screens/windows/Dialog.h"

class QLabel;
class QListWidget;

/// Shows collected messages, each whole and with the picture of its kind. With an error among them the user
/// can only cancel. Code reaches it through `showErrorList`.
class TfrmDErrorDialog : public TfrmDialog {
public:
    /// It only informs, and has OK alone.
    bool OkOnly = false;

    void SetErrors(const TAppErrors &errors);
    TModalResult ShowModal() override;
    QSize sizeHint() const override;

    // The rest of the interface, which nothing in the program calls.

    int SelectedIndex() const;

protected:
    void CreateControls() override;

private:
    QListWidget *list_ = nullptr;
    QLabel *advice_ = nullptr;
    bool hasErrors_ = false;
};
