#include "maintenance/wizards/ArchiveWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "foundation/company/Database.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/purge/Archiver.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QScopeGuard>

using namespace Form;

namespace {

constexpr TextId ArchivingFailed{2006};
constexpr TextId StepsCaption{2007};
constexpr TextId ArchivingDone{2008};
constexpr TextId ErrorsCaption{2009};
constexpr TextId OpeningCompany{2010};
constexpr TextId CompanyMissing{2011};
constexpr TextId OpeningFailed{2012};
constexpr TextId Packing{24700};
constexpr TextId FolderMissing{24701};

} // namespace

QString TfrmWdArchivage::GetCaption() const
{
    return tr("Assistant d'archivage");
}

void TfrmWdArchivage::CreateControls()
{
    CurrentFile = openCompanyFile();
    addPage({"PageDefault", TextId{2013}, TEWizard::NoText, 491},
            Stack{note(tr("Cet assistant écrit toutes les données d'un dossier dans des fichiers texte, qui "
                          "resteront lisibles sans ce logiciel.")),
                  note(tr("Une archive ne se restaure pas : elle ne remplace pas une sauvegarde. Les autres "
                          "utilisateurs doivent d'abord quitter le dossier.")),
                  spacer()});

    PageDossierAArchiver = &addPage(
        {"PageDossierAArchiver", TextId{2014}, TextId{2015}, 492},
        Stack{make(tr("D&ossier"), ecbDBFileName).named("ecbDBFileName").width(55).stretch(), spacer()});
    ecbDBFileName->setText(proposedCompanyFile(proposedFile_));
    ecbDBFileName->Dialog = {.DefaultExt = GetAppVars().DataFileExt, .Filter = companyFileFilter()};
    SetButtonGlyphs(ecbDBFileName, {Picture::FolderOpen});

    PageChoixDossierDestination = &addPage(
        {"PageChoixDossierDestination", TextId{2016}, TextId{2017}, 493},
        Stack{make(tr("&Répertoire de l'archive"), EcbDossier).named("EcbDossier").stretch(), spacer()});
    EcbDossier->setText(QDir::toNativeSeparators(GetAppOptions().PathBackup()));

    addPage(
        {"PageTerminer", TextId{2018}, TextId{2019}, 493},
        Stack{note(tr("Cliquez sur Terminer pour lancer l'archivage. Les fenêtres ouvertes seront fermées."))
                  .into(LblTerminer),
              make({}, LvwWorking).grow()});
    LvwWorking->setHeaderLabel(LoadText(StepsCaption));

    wizard().SetHeaderImage(loadResIcon(PictureName::WBackup256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnFinish = [this] { Run(); };
}

QString TfrmWdArchivage::ChosenFile() const
{
    return withForwardSlashes(ecbDBFileName->text().trimmed());
}

QString TfrmWdArchivage::destination() const
{
    return withForwardSlashes(EcbDossier->text().trimmed());
}

WizardPage *TfrmWdArchivage::nextPage(WizardPage *proposed) const
{
    const WizardPage *page = wizard().ActivePage();
    if (page == PageDossierAArchiver && !FileExistsQuiet(ChosenFile()))
        throw Error(LoadText(CompanyMissing));
    if (page == PageChoixDossierDestination && destination().isEmpty())
        throw Error(LoadText(FolderMissing));
    return proposed;
}

void TfrmWdArchivage::Run()
{
    if (!closeChildWindows())
        return;
    LblTerminer->hide();
    wizard().disableButtons(WizardButton::Cancel);

    const bool isOpen = !CurrentFile.isEmpty() && isSameFile(ChosenFile(), CurrentFile);
    const bool done = (isOpen || OpenChosenFile()) && archive();
    LvwWorking->end(done);
    LvwWorking->AddWorking(-1, {});
    LvwWorking->AddWorking(-1, LoadText(done ? ArchivingDone : ArchivingFailed));
    ShowErrors();
    if (!isOpen)
        reopenCompany(CurrentFile, Text::ReopeningFailed);
    wizard().ShowFinishOnly();
}

bool TfrmWdArchivage::OpenChosenFile()
{
    LvwWorking->begin(FormatText(OpeningCompany, fileNameOf(ChosenFile())));
    // The reason for a failure may quote a line of the file, so that one is read first.
    if (GetCompanyFileDatabase(ChosenFile())) {
        bool opened = false;
        guarded([&] { opened = GetAppDatabase().Open(ChosenFile()); });
        if (opened)
            return true;
    }
    showWarning(FormatText(OpeningFailed, QDir::toNativeSeparators(ChosenFile())));
    return false;
}

bool TfrmWdArchivage::archive()
{
    const BusyCursor busy;
    TArchiver &archiver = GetArchiver();
    const auto stopListening = qScopeGuard([&archiver] {
        archiver.OnProgress = {};
        archiver.OnPacking = {};
    });
    archiver.Destination = QDir(GetAppOptions().PathBackup()).absoluteFilePath(destination());
    archiver.OnProgress = [this](const ArchiveProgress &progress) { ShowProgress(progress); };
    archiver.OnPacking = [&, begun = false]() mutable {
        if (!std::exchange(begun, true))
            LvwWorking->begin(FormatText(Packing, archiver.GetZipName()));
        if (isTimeToPaint())
            wizard().keepGoing();
    };
    return archiver.Execute();
}

void TfrmWdArchivage::ShowProgress(const ArchiveProgress &progress)
{
    const bool isNewTable = std::exchange(LastTableIndex, progress.tablesFinished) != progress.tablesFinished;
    if (!isNewTable && progress.row + 1 < progress.rowCount && !isTimeToPaint())
        return;
    const QString text = Format("%s %d/%d", progress.caption, progress.row + 1, progress.rowCount);
    isNewTable ? LvwWorking->begin(text) : LvwWorking->setLastText(text);
    wizard().keepGoing();
}

bool TfrmWdArchivage::isTimeToPaint()
{
    if (!nextPaint_.hasExpired())
        return false;
    nextPaint_.setRemainingTime(std::chrono::milliseconds(50));
    return true;
}

void TfrmWdArchivage::ShowErrors()
{
    if (const TAppErrors errors = std::exchange(GetArchiver().Errors, {}); !errors.isEmpty())
        showErrorList(errors, {.title = LoadText(ErrorsCaption), .okOnly = true});
}

bool ShowArchivingWizard(const QString &fileName)
{
    create<TfrmWdArchivage>(fileName)->ShowModal();
    return true;
}
