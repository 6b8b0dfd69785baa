#include "maintenance/wizards/DuplicateWizard.h"

#include "business/company/Parameters.h"
#include "controls/edits/ButtonEdits.h"
#include "foundation/SharedTexts.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/company/Duplication.h"
#include "maintenance/wizards/BackupWizard.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/Translation.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QLabel>

using namespace Form;

namespace {

constexpr TextId WhatIsDestroyed{1895};
constexpr TextId OthersAreIn{1897};
constexpr TextId RefusedCaption{1908};
constexpr TextId RunningCaption{1909};
constexpr TextId Duplicated{1913};
constexpr TextId DuplicationFailed{1914};
constexpr TextId CopiedCaption{1918};
constexpr TextId Subtitle{1940};
constexpr TextId DuplicationCancelled{1942};
constexpr TextId Welcome{1944};
constexpr TextId Title{1946};
constexpr TextId SomeFilesMissing{24805};

void tellOfCopy(const QStringList &notCopied)
{
    if (notCopied.isEmpty())
        return showInformation(LoadText(Duplicated));
    TAppErrors lines;
    lines.AddError(LoadText(SomeFilesMissing), ekWarning);
    for (const QString &path : notCopied)
        lines.AddError(QDir::toNativeSeparators(path), ekWarning);
    showErrorList(lines, {.title = LoadText(Title), .okOnly = true});
}

} // namespace

QString TfrmWdFileCopyADO::GetCaption() const
{
    return LoadText(Title);
}

void TfrmWdFileCopyADO::CreateControls()
{
    addPage({"PageStart", Title, Subtitle, 410},
            Stack{note(LoadText(Welcome)).named("lblWelcome"),
                  note(tr("Les autres utilisateurs doivent d'abord quitter le dossier.")), spacer()});
    addPage({"PageSaveData", TextId{1933}, Subtitle, 411},
            Stack{note(tr("ATTENTION, AVANT TOUTE OPERATION IL EST FORTEMENT RECOMMANDE D'EFFECTUER UNE "
                          "SAUVEGARDE DE VOTRE DOSSIER.")),
                  Row{wizardButton(tr("&Lancer l'assistant de sauvegarde"), ShowBackupWizard, openCompanyFile)
                          .named("btnSave"),
                      spacer()},
                  spacer()});
    const WizardPage *PageDossierSource =
        &addPage({"PageDossierSource", TextId{1947}, TextId{1948}, 412},
                 Stack{companyFileEdit("ecbDossier", ecbDossier, JoinPath(GetAppOptions().PathData(), {}),
                                       Picture::FileOpen),
                       spacer()});
    addPage({"PageTerminer", TextId{1939}, Subtitle},
            Stack{note({}).bold().into(lblTerminer), steps_.control()});
    lblTerminer->setTextFormat(Qt::PlainText);

    wizard().SetHeaderImage(loadResIcon(PictureName::WCopy256));
    wizard().OnSelectNextPage = [this, PageDossierSource](WizardPage *proposed) {
        if (wizard().ActivePage() == PageDossierSource)
            checkSource();
        return proposed;
    };
    wizard().OnFinish = [this] { run(); };
}

void TfrmWdFileCopyADO::checkSource()
{
    ecbDossier->setFocus();
    TDBHandler::checkSource(fileIn(*ecbDossier));
    lblTerminer->setText(
        namingDatabase(FormatText(WhatIsDestroyed, GetAppParams().GetCompanyName(),
                                  fileNameOf(GetAppDatabase().FileName()), fileNameOf(fileIn(*ecbDossier))),
                       databaseOf(GetAppDatabaseADO())));
}

void TfrmWdFileCopyADO::run()
{
    if (!closeChildWindows())
        return;
    lblTerminer->hide();
    steps_.list().setHeaderLabel(LoadText(RunningCaption));

    using enum TDBHandler::Outcome;
    TDBHandler handler(steps_);
    const TDBHandler::Outcome outcome = handler.duplicate(fileIn(*ecbDossier));
    steps_.list().setHeaderLabel(LoadText(outcome == Copied ? CopiedCaption : RefusedCaption));
    switch (outcome) {
    case OthersConnected: showWarning(LoadText(OthersAreIn)); break;
    case SourceRefused: break; // the list says why
    case Failed: showError(LoadText(DuplicationFailed)); break;
    case Cancelled: showWarning(LoadText(DuplicationCancelled), LoadText(Text::ErrorTitle)); break;
    case Copied: tellOfCopy(handler.notCopied()); break;
    }
    wizard().ShowFinishOnly();

    FreeAppParams();
    if (openCompanyFile().isEmpty())
        return;
    SendMessageToMainForm(WM_OPTIONSCHANGED{.rebuildFrame = true});
    SendMessageToAllForms(WM_OPTIONSCHANGED{});
}

bool ShowFileCopyWizard()
{
    if (GetAppDatabase().CountConnectedUsers().value_or(2) > 1)
        return showWarning(LoadText(OthersAreIn)), false;
    create<TfrmWdFileCopyADO>()->ShowModal();
    return true;
}
