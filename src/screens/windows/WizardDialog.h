#pragma once

#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/WizardControl.h"
#include "screens/windows/Dialog.h"

/// The steps of a wizard's work, one a line, each running, done or failed. A change is painted at once.
class WorkList : public TEListView {
public:
    explicit WorkList(QWidget *parent = nullptr);

    /// `imageIndex` is one of the shared pictures, or -1.
    void AddWorking(int imageIndex, const QString &text);
    /// Adds a running line; the one that ran before is done.
    void begin(const QString &text);
    /// Marks the last line, if it is still running.
    void end(bool succeeded);
    void setLastText(const QString &text);
};

struct WizardPageSpec {
    QString name;
    TextId title = TEWizard::NoText;
    TextId subtitle = TEWizard::NoText;
    int helpContext = 0;
    const WizardPage *after = nullptr; ///< none: at the end
};

/// A dialog that is filled by a wizard, whose pages are declared.
class TfrmWizard : public TfrmDialog {
public:
    TfrmWizard();

    TEWizard &wizard() const { return *wizard_; }

protected:
    WizardPage &addPage(const WizardPageSpec &spec, const Form::Item &content);
    bool scrollsBody() const override { return false; }
    /// The page's own first control has the focus.
    void showEvent(QShowEvent *event) override { QDialog::showEvent(event); }

private:
    TEWizard *const wizard_;
};
