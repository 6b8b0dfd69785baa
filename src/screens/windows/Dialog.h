#pragma once

#include "screens/windows/ScreenWindow.h"

class TEButton;

/// The base of modal dialogs and wizards. It asks for its right before it shows, takes its size from its
/// content and stands over the window that is active. On a screen that is too small, its body scrolls.
///
///     class TfrmRename : public TfrmDialog {
///     public:
///         static constexpr TextId CaptionText{…};
///     protected:
///         void CreateControls() override { addContent(Form::make(tr("Nom"), name_)); addOkCancel(); }
///     };
///     if (create<TfrmRename>()->ShowModal() == mrOk) …
///
/// To declare fields, give it an object first: `FormHandles().SetDataObject(&object)`.
class TfrmDialog : public ScreenWindow {
public:
    /// `mrNone` when the user lacks the right, which he is told.
    virtual TModalResult ShowModal();

    void accept() override;
    void reject() override;
    QSize sizeHint() const override;

protected:
    void opening() override;
    virtual void CreateControls() {}
    /// False when a part of the body does it by itself.
    virtual bool scrollsBody() const { return true; }

    /// Whether OK, and Cancel or Esc, may close it. This is where it checks and applies; what they throw is
    /// shown and keeps it open.
    virtual bool CanAccept() { return true; }
    virtual bool CanReject() { return true; }

    /// Both append to the row at the foot.
    void addOkCancel();
    TEButton *addButton(const QString &caption, std::function<void()> click);

    void reusePicker(TfrmNavigator &picker, const OpenRequest &request) override;
    void showEvent(QShowEvent *event) override;

    TEButton *btnOk = nullptr;
    TEButton *btnCancel = nullptr;
    /// Has the focus at first; the first control unless set.
    QWidget *ActiveControl = nullptr;

private:
    void takeRoom();
};
