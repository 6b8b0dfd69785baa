#pragma once

#include "screens/windows/Dialog.h"

class TEdxInspector;
class TEPageControl;

/// Tells what the open file is, and changes nothing in it. This base has one empty page and the button that
/// closes it.
class TfrmDPropFile : public TfrmDialog {
public:
    static constexpr TextId CaptionText{224};
    static constexpr int HelpContext = 50;

    QSize sizeHint() const override;

protected:
    void CreateControls() override;
    virtual void CreatePages();
    virtual void FillPages() {}
    virtual void PageChanged() {}

    /// A page that its content is to fill.
    QWidget *addPage(TextId caption);

    TEPageControl *pages = nullptr;
};

/// Where the company's database lies, and how many rows its tables hold. These are counted whenever their
/// page is turned to, and only then. The password is never shown, nor its length. Whoever works with several
/// companies says here which of them don't open at the start.
class TfrmDPropFileDB : public TfrmDPropFile {
protected:
    void CreatePages() override;
    void FillPages() override;
    void PageChanged() override;

private:
    TEdxInspector *general_ = nullptr;
    TEdxInspector *counts_ = nullptr;
};

std::function<std::unique_ptr<TfrmDPropFile>()> &filePropertiesClass();
/// A later registration replaces an earlier one.
template <class Window>
void RegisterFilePropertiesClass()
{
    filePropertiesClass() = [] { return create<Window>(); };
}

/// False when no class is registered.
bool ShowFilePropertiesDialog();
