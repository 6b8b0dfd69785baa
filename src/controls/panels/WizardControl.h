#pragma once

#include "foundation/installation/NumberedTexts.h"
#include "widgets/panels/Wizard.h"

/// The wizard of the program's screens, with its texts.
///
///     WizardPage &folder = wizard->addPage("PageAccess");
///     wizard->SetPageHeader(folder, FolderTitle, FolderSubtitle);
///     wizard->SetHeaderImage(loadResIcon(PictureName::WNew256));
///     wizard->OnFinish = [this] { createCompany(); wizard->ShowFinishOnly(); };
class TEWizard : public Wizard {
    Q_OBJECT
public:
    static constexpr TextId NoText = static_cast<TextId>(-1);

    explicit TEWizard(QWidget *parent = nullptr);

    void SetPageHeader(WizardPage &page, TextId title, TextId subtitle = NoText);
    /// Without `pages`, for all that it has so far.
    void SetHeaderImage(const QIcon &picture, const QList<WizardPage *> &pages = {});
    void ShowFinishOnly() override;
};
