#include "maintenance/wizards/BackupWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/TextEdits.h"
#include "foundation/company/Database.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/backup/Restore.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QDir>

using namespace Form;

namespace {

constexpr TextId AllFiles{1264};
constexpr TextId ZipFiles{1265};
constexpr TextId NothingChosen{1269};
constexpr TextId CompanyMissing{1270};
constexpr TextId ShareRefused{1271};
constexpr TextId ServerFolderEmpty{1272};
constexpr TextId NoTarget{1273};
constexpr TextId AskToReplace{1274};
constexpr TextId StoppedByUser{1276};
constexpr TextId AskToReplaceOther{23406};
constexpr TextId BackupFailed{1280};
constexpr TextId BackupDone{1285};
constexpr TextId OnlineTitle{1309};
constexpr TextId OnlineDescriptionPattern{1312};
constexpr TextId NeedsCompanyAlone{20700};

/// Empty, after a warning, when it can't be made.
QString GetBackupFolder()
{
    const QString folder = GetAppOptions().PathBackup();
    if (ForceFolders(folder))
        return folder;
    showWarning(FormatText(Text::FolderNotCreated, QDir::toNativeSeparators(folder)));
    return {};
}

/// Both companies may bear one name.
bool holdsAnotherCompany(const QString &archiveFile, const QString &companyFile)
{
    const QString held = companyFileIn(archiveFile);
    return !held.isEmpty() && !isSameFile(held, companyFile);
}

/// The first of "Sol.zip", "Sol (2).zip", "Sol (3).zip"… that isn't taken.
QString freeName(const QString &fileName, const std::function<bool(const QString &)> &isTaken)
{
    QString name = fileName;
    for (int number = 2; isTaken(name); ++number)
        name = withExtension(fileName, {}) + Format(" (%d)", number) + extensionOf(fileName);
    return name;
}

QString successText(const BackupPlan &plan)
{
    QStringList places;
    if (!plan.archiveFile.isEmpty())
        places << QDir::toNativeSeparators(plan.archiveFile);
    if (plan.removable)
        places << plan.removable->caption();
    if (plan.online)
        places << tr("Internet");
    return LoadText(BackupDone) + '\n' + Format(tr("La copie se trouve ici : %s"), places.join(", "));
}

bool mayReplace(const BackupPlan &plan)
{
    Message question{.text = FormatText(AskToReplace, QDir::toNativeSeparators(plan.archiveFile)),
                     .kind = MessageKind::Warning,
                     .buttons = Answer::Yes | Answer::No};
    if (holdsAnotherCompany(plan.archiveFile, plan.companyFile)) {
        question.text = FormatText(AskToReplaceOther, QDir::toNativeSeparators(plan.archiveFile),
                                   QDir::toNativeSeparators(companyFileIn(plan.archiveFile)));
        question.defaultAnswer = Answer::No;
    }
    return ask(question) == Answer::Yes;
}

void enableWith(TECheckBox &box, QWidget &control)
{
    control.setEnabled(box.Checked());
    QObject::connect(&box, &QCheckBox::toggled, &control, [&control](bool checked) {
        control.setEnabled(checked);
        if (checked)
            control.setFocus();
    });
}

} // namespace

QString TfrmWsBackupODBC::GetCaption() const
{
    return tr("Assistant de sauvegarde");
}

void TfrmWsBackupODBC::CreateControls()
{
    ReopenFile = openCompanyFile();
    addPage(
        {"PageDefault", TextId{1314}, TEWizard::NoText, 440},
        Stack{note(tr("Cet assistant rassemble dans une archive votre dossier, vos modèles d'impression et "
                      "votre configuration.")),
              note(tr("Il s'ouvre à la fermeture du dossier, les jours cochés dans Outils > Options > "
                      "Sauvegardes."))
                  .named("lblWhy")
                  .when(ReopenFile.isEmpty()),
              note(tr("Les autres utilisateurs doivent quitter le dossier pendant la sauvegarde. Gardez-en "
                      "une copie ailleurs que sur cet ordinateur.")),
              spacer()})
        .subtitle = tr("Mettez vos données à l'abri");
    addDatabasePage();
    addServerPages();
    addDestinationPage();
    runPanel_ = new RunPanel(
        tr("Cliquez sur Terminer pour lancer la sauvegarde. Les fenêtres ouvertes seront fermées."),
        tr("Sauvegarde en cours..."));
    addPage({"PageProgress", TextId{1323}, TextId{1324}}, control(runPanel_).grow());

    setWindowIcon(pictureIcon(Picture::Backup));
    wizard().SetHeaderImage(loadResIcon(PictureName::WBackup256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnSelectPriorPage = [this](WizardPage *proposed) {
        return proposed == PageSQLUser && !isOnServer() ? PageDatabase : proposed;
    };
    wizard().OnFinish = [this] { finish(); };
    wizard().OnCancel = [this] {
        return !wizard().isRunning() || sending_ || confirm(LoadText(Text::AskToStopBackup));
    };
}

void TfrmWsBackupODBC::closing()
{
    if (ran_)
        reopenCompany(ReopenFile, Text::ReopeningFailed);
    TfrmWizard::closing();
}

void TfrmWsBackupODBC::addDatabasePage()
{
    PageDatabase = &addPage(
        {"PageDatabase", TextId{1315}, TextId{1316}, 441},
        parts_.controls(make(tr("D&ossier"), ecbDBFileName).named("ecbDBFileName").width(55).stretch()));
    for (TECheckBox *box :
         {parts_.chkDossier, parts_.chkLinkedFile, parts_.chkReports, parts_.chkInfosConfig})
        box->setChecked(true);
    connect(parts_.chkDossier, &QCheckBox::toggled, this, [this](bool checked) {
        ecbDBFileName->setEnabled(checked);
        parts_.chkLinkedFile->setEnabled(checked);
        parts_.chkLinkedFile->setChecked(checked);
    });

    ecbDBFileName->setText(proposedCompanyFile(proposedFile_));
    ecbDBFileName->Dialog = {.DefaultExt = GetAppVars().DataFileExt,
                             .Filter = companyFileFilter() + '|' + LoadText(AllFiles) + " (*.*)|*.*"};
}

void TfrmWsBackupODBC::addServerPages()
{
    PageSQL = &addPage({"PageSQL", TextId{1317}, TextId{1318}, 442},
                       Stack{make(tr("Serveur"), edtSQLServeur).named("edtSQLServeur").readOnly().stretch(),
                             serverFolder_.controls(), spacer()});
    PageSQLUser =
        &addPage({"PageSQLUser", TextId{1319}, TextId{1320}, 443},
                 Stack{make(tr("&Identifiant"), edtSQLLogin).named("edtSQLLogin").width(30),
                       make(tr("&Mot de passe"), edtSQLPwd).named("edtSQLPwd").width(30), spacer()});
    edtSQLLogin->setText("SA");
    edtSQLPwd->setEchoMode(QLineEdit::Password);
}

void TfrmWsBackupODBC::addDestinationPage()
{
    PageDestination =
        &addPage({"PageDestination", TextId{1321}, TextId{1322}, 444},
                 Stack{tick("chkDestHardDrive", tr("Dans un &fichier"), chkDestHardDrive),
                       make(tr("Fichier"), ecbZipFileName).named("ecbZipFileName").stretch(),
                       tick("chkDestRemovable", tr("Sur des &disques amovibles"), chkDestRemovable),
                       make(tr("Lecteur"), cboRemovable).named("cboRemovable").stretch(),
                       offersOnlineBackup() ? onlineControls() : Item(), spacer()});
    chkDestHardDrive->setChecked(true);
    enableWith(*chkDestHardDrive, *ecbZipFileName);
    enableWith(*chkDestRemovable, *cboRemovable);
    ecbZipFileName->Dialog = zipFileDialog(ZipFiles, AllFiles, false);
    if (!offersOnlineBackup())
        return;
    // The title comes last, and so keeps the focus.
    for (QWidget *control :
         std::initializer_list<QWidget *>{edtSavePasswordPartenaire, memSaveDesc, edtSaveTitle})
        enableWith(*chkDestInternet, *control);
    connect(chkDestInternet, &QCheckBox::toggled, this, [this] { proposeOnlineTexts(); });
}

Item TfrmWsBackupODBC::onlineControls()
{
    return Stack{tick("chkDestInternet", tr("Sur &Internet"), chkDestInternet),
                 make(tr("Titre"), edtSaveTitle).named("edtSaveTitle").stretch(),
                 make(tr("Description"), memSaveDesc).named("memSaveDesc").lines(2).stretch(),
                 make(tr("Mot de passe partenaire"), edtSavePasswordPartenaire)
                     .named("edtSavePasswordPartenaire")
                     .width(24)
                     .with<TEEdit>([](auto &edit) { edit.setEchoMode(QLineEdit::Password); })};
}

QString TfrmWsBackupODBC::companyFile() const
{
    return withForwardSlashes(ecbDBFileName->text().trimmed());
}

bool TfrmWsBackupODBC::isOnServer() const
{
    return parts_.chkDossier->Checked() && !company_.IsAccess;
}

bool TfrmWsBackupODBC::goesOnline() const
{
    return chkDestInternet && chkDestInternet->Checked();
}

WizardPage *TfrmWsBackupODBC::nextPage(WizardPage *proposed)
{
    const WizardPage *page = wizard().ActivePage();
    if ((page == PageDatabase && !checkDatabasePage()) ||
        (page == PageSQL && !serverFolder_.check(ShareRefused, ServerFolderEmpty)) ||
        (page == PageDestination && !checkDestinationPage()))
        return nullptr;
    WizardPage *next = page == PageDatabase && !isOnServer() ? PageDestination : proposed;
    if (next == PageDestination)
        proposeDestinations();
    return next;
}

bool TfrmWsBackupODBC::checkDatabasePage()
{
    if (!parts_.ticked()) {
        showWarning(LoadText(NothingChosen));
        return false;
    }
    if (!parts_.chkDossier->Checked())
        return true;
    if (!FileExistsQuiet(companyFile())) {
        showWarning(LoadText(CompanyMissing));
        ecbDBFileName->setFocus();
        return false;
    }
    if (companyFile() == LastReadFile)
        return true;

    const std::optional<CompanyDatabase> company = GetCompanyFileDatabase(companyFile());
    if (!company)
        return false;
    company_ = *company;
    LastReadFile = companyFile();
    if (isOnServer()) {
        edtSQLServeur->setText(company_.server.server);
        edtSQLLogin->setText(company_.server.userName);
        edtSQLPwd->setText(company_.server.password);
        serverFolder_.listShares(company_.server.server);
        serverFolder_.propose(ReadSQLBackupPaths(company_.DatabaseName));
    }
    return true;
}

void TfrmWsBackupODBC::proposeDestinations()
{
    drives_ = removableDrives();
    cboRemovable->Clear();
    for (const RemovableDrive &drive : std::as_const(drives_))
        cboRemovable->AddItem(drive.folder, drive.caption());
    cboRemovable->SetItemIndex(0);

    const QString day = " - " + formatDate(today(), "ddmmyy");
    const QString name = parts_.chkDossier->Checked()
                             ? withExtension(withExtension(fileNameOf(companyFile()), {}) + day, ".zip")
                             : "VelSAVE" + day + ".ZIP";
    const auto isAnothers = [this](const QString &archive) {
        return holdsAnotherCompany(archive, companyFile());
    };
    ecbZipFileName->setText(
        QDir::toNativeSeparators(freeName(JoinPath(GetBackupFolder(), name), isAnothers)));
}

void TfrmWsBackupODBC::proposeOnlineTexts()
{
    if (!goesOnline())
        return;
    if (edtSaveTitle->text().isEmpty())
        edtSaveTitle->setText(FormatText(OnlineTitle, fileNameOf(companyFile())));
    if (memSaveDesc->Text().trimmed().isEmpty())
        memSaveDesc->SetValue(formatDateTime(now(), LoadText(OnlineDescriptionPattern), spanishRegional()));
}

bool TfrmWsBackupODBC::checkDestinationPage()
{
    const bool toFile = chkDestHardDrive->Checked(), toDisks = chkDestRemovable->Checked();
    const bool lacksFile = toFile && fileNameOf(ecbZipFileName->text().trimmed()).isEmpty();
    if (toDisks && drives_.isEmpty())
        showError(tr("Aucun disque amovible n'est connecté. Connectez-en un, puis revenez à cette page."));
    else if (lacksFile || (!toFile && !toDisks && !goesOnline()))
        showError(LoadText(NoTarget));
    else if (goesOnline() && GetAppOptions().SaveAccountNumber() < 0)
        showError(tr("Indiquez d'abord votre compte du service de sauvegarde dans les options."));
    else
        return true;
    return false;
}

/// Before any window is closed for nothing. The run looks again.
bool TfrmWsBackupODBC::isFree() const
{
    if (!parts_.chkDossier->Checked() || isOnServer())
        return true;
    const QString open = openCompanyFile();
    if (!open.isEmpty() && isSameFile(open, companyFile())) {
        const SoleUse alone(GetAppDatabase());
        if (!alone)
            showError(alone.refusal(NeedsCompanyAlone));
        return bool(alone);
    }
    return guarded([this] { requireNobodyIn(findIgnoringCase(company_.DatabaseName)); });
}

void TfrmWsBackupODBC::finish()
{
    BackupPlan plan{.parts = parts_.ticked(),
                    .companyFile = companyFile(),
                    .serverLogin = edtSQLLogin->text(),
                    .serverPassword = edtSQLPwd->text(),
                    .serverPaths = serverFolder_.paths()};
    if (chkDestRemovable->Checked())
        plan.removable = drives_.value(cboRemovable->GetItemIndex());
    if (chkDestHardDrive->Checked())
        plan.archiveFile = QDir(GetAppOptions().PathBackup())
                               .absoluteFilePath(withForwardSlashes(ecbZipFileName->text().trimmed()));
    if (goesOnline())
        plan.online = {edtSaveTitle->text(), memSaveDesc->Text(), edtSavePasswordPartenaire->text()};

    if (FileExistsQuiet(plan.archiveFile) && !mayReplace(plan)) {
        wizard().SetActivePage(PageDestination);
        ecbZipFileName->setText(QDir::toNativeSeparators(freeName(plan.archiveFile, FileExistsQuiet)));
        return;
    }
    if (!isFree() || !closeChildWindows())
        return;

    ran_ = true;
    RunLog &log = runPanel_->start(wizard());
    log.OnProgress = [this, &log, show = log.OnProgress](const RunProgress &progress) {
        sending_ = progress.online;
        const bool goesOn = show(progress);
        if (!goesOn && !sending_)
            log.add(LoadText(StoppedByUser));
        return goesOn;
    };
    const bool done = runBackup(plan, log);
    wizard().ShowFinishOnly();
    runPanel_->finish(done, done ? successText(plan) : LoadText(BackupFailed));
}

bool ShowBackupWizard(const QString &fileName)
{
    create<TfrmWsBackupODBC>(fileName)->ShowModal();
    return true;
}
