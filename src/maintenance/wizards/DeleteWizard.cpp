#include "maintenance/wizards/DeleteWizard.h"

#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyPlaces.h"
#include "maintenance/company/Deletion.h"
#include "maintenance/wizards/BackupWizard.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/Translation.h"

#include <QDir>
#include <QLabel>

using namespace Form;

namespace {

constexpr TextId ReopeningFailed{1400};
constexpr TextId AskToDelete{1401};
constexpr TextId StepsCaption{1403};
constexpr TextId CompanyMissing{1404};
constexpr TextId AskToDeleteFileAlone{24809};

} // namespace

QString TfrmWdFileDeleteADO::GetCaption() const
{
    return tr("Assistant de suppression");
}

void TfrmWdFileDeleteADO::CreateControls()
{
    addPage({"PageStart", TextId{1405}, TEWizard::NoText, 430},
            Stack{note(tr("Cet assistant supprime un dossier pour toujours : ses données, ses images et ses "
                          "documents liés.")),
                  note(tr("Les autres utilisateurs doivent d'abord quitter le dossier.")), spacer()});

    const QString open = openCompanyFile();
    const auto chosen = [this] { return fileIn(*foeDossier); };
    const WizardPage *PageBase =
        &addPage({"PageBase", TextId{1406}, TextId{1407}, 431},
                 Stack{companyFileEdit("foeDossier", foeDossier,
                                       open.isEmpty() ? JoinPath(GetAppOptions().PathData(), {}) : open,
                                       Picture::FolderOpen),
                       note(tr("Seule une sauvegarde permettra de retrouver ces données.")),
                       Row{wizardButton(tr("&Sauvegarder mon dossier maintenant !"), ShowBackupWizard, chosen)
                               .named("btnSave"),
                           spacer()},
                       spacer()});

    addPage(
        {"PageTerminer", TextId{1408}, TextId{1409}, 432},
        Stack{
            note(tr("Cliquez sur Terminer pour supprimer le dossier. Les fenêtres ouvertes seront fermées."))
                .into(lblTerminer),
            steps_.control()});
    steps_.list().setHeaderLabel(LoadText(StepsCaption));

    wizard().SetHeaderImage(loadResIcon(PictureName::WDelete256));
    wizard().OnSelectNextPage = [this, PageBase, chosen](WizardPage *proposed) {
        if (wizard().ActivePage() != PageBase)
            return proposed;
        if (!FileExistsQuiet(chosen()))
            throw Error(LoadText(CompanyMissing));
        return GetCompanyFileDatabase(chosen()) ? proposed : nullptr;
    };
    wizard().OnFinish = [this] { WizardFinishButtonClick(); };
}

void TfrmWdFileDeleteADO::WizardFinishButtonClick()
{
    const QString file = fileIn(*foeDossier);
    const std::optional<CompanyDatabase> database = GetCompanyFileDatabase(file);
    if (!database)
        return;
    const QString shown = QDir::toNativeSeparators(file), other = companySharingDatabase(file, *database);
    if (steps_.confirmDestruction(
            other.isEmpty() ? namingDatabase(FormatText(AskToDelete, shown), *database)
                            : FormatText(AskToDeleteFileAlone, shown, QDir::toNativeSeparators(other)))) {
        if (!closeChildWindows())
            return;
        wizard().disableButtons(WizardButton::Cancel);
        guarded([&] { deleteCompany(file, steps_); });
    }
    lblTerminer->hide();
    wizard().ShowFinishOnly();
}

TModalResult TfrmWdFileDeleteADO::ShowModal()
{
    const QString former = openCompanyFile();
    const TModalResult result = TfrmWizard::ShowModal();
    if (openCompanyFile().isEmpty() && FileExistsQuiet(former))
        reopenCompany(former, ReopeningFailed);
    return result;
}

bool ShowDeleteFileWizard()
{
    create<TfrmWdFileDeleteADO>()->ShowModal();
    return true;
}
