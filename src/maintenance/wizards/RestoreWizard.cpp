#include "maintenance/wizards/RestoreWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/panels/PlainControls.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/options/ProductOptions.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/company/CompanyPlaces.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/WindowMessages.h"

#include <QDir>

using namespace Form;

namespace {

constexpr TextId ZipFiles{1056};
constexpr TextId AllFiles{1057};
constexpr TextId ArchiveDate{1059};
constexpr TextId OtherProduct{1060};
constexpr TextId NothingChosen{1063};
constexpr TextId NoServer{1064};
constexpr TextId ShareRefused{1065};
constexpr TextId ServerFolderEmpty{1066};
constexpr TextId AskToCreateFolder{1067};
constexpr TextId RestoreDone{1072};
constexpr TextId RestoreFailed{1074};
constexpr TextId DefaultArchiveName{1098};
constexpr TextId WindowsStillOpen{1453};
constexpr TextId FormerProductName{11881};
constexpr TextId AskWhichCompany{23407};
constexpr TextId FolderOfCopy{23408};
constexpr TextId CopyRestored{23409};

constexpr char Original[] = "original";
constexpr char Other[] = "other";

struct NetworkLibrary {
    const char *name;
    TextId caption;
    TextId addressLabel;
    const char *address;
    const char *usualPort = ""; ///< for a server whose name gives none
};
constexpr NetworkLibrary NetworkLibraries[] = {
    {"Dbnmpntw", TextId{59}, TextId{1095}, R"(\\%1\pipe\sql\query)"},
    {"Dbmssocn", TextId{60}, TextId{1096}, "%1", ",1433"},
    {"Dbmsrpcn", TextId{61}, TextId{1097}, "%1"},
};

/// Asks the network for its servers when it is first dropped down.
class ServerPicker : public TEPickEdit {
public:
    using TEPickEdit::TEPickEdit;

protected:
    void buttonClicked(int index) override
    {
        if (Items.isEmpty()) {
            const BusyCursor busy;
            Items = GetOLEDBProviders();
        }
        TEPickEdit::buttonClicked(index);
    }
};

/// The latest backup of the open company, and never that of another one with its name. None is open when the
/// last one is damaged.
QString proposedArchive()
{
    const TAppOptions &options = GetAppOptions();
    const QString open = openCompanyFile(), company = open.isEmpty() ? options.GetLastFile() : open;
    const QString name = withExtension(fileNameOf(company), {});
    if (company.isEmpty())
        return JoinPath(options.PathBackup(), LoadText(DefaultArchiveName) + ".zip");

    const QString last = options.LastZipNameSaved();
    QStringList archives{last};
    for (const QFileInfo &file : QDir(options.PathBackup()).entryInfoList({"*.zip"}, QDir::Files, QDir::Time))
        archives << file.filePath();
    for (const QString &archive : std::as_const(archives)) {
        if (const QString held = companyFileIn(archive); !held.isEmpty() && isSameFile(held, company))
            return archive;
    }
    // The company was moved or renamed since.
    if (last.contains(name) && !FileExistsQuiet(companyFileIn(last)))
        return last;
    return JoinPath(options.PathBackup(), name + ".zip");
}

Item radio(TERadioManager &group, const char *value, const QString &name, const QString &caption)
{
    return control(group.addChoice(value, caption)).named(name).wide();
}

void enableWithOther(TERadioManager &group, QWidget &edit)
{
    group.OnChange = [&group, &edit](auto &&...) { edit.setEnabled(group.Value() == Other); };
    group.SetValue(Original);
    edit.setEnabled(false);
}

bool refuse(TextId warning, QWidget &control)
{
    showWarning(LoadText(warning));
    control.setFocus();
    return false;
}

} // namespace

QString TfrmWsRestoreADO::GetCaption() const
{
    return tr("Assistant de restauration");
}

QStringList TfrmWsRestoreADO::AcceptedProducts() const
{
    return {GetAppVars().ProductName};
}

QStringList TfrmWsRestoreADOVy::AcceptedProducts() const
{
    return TfrmWsRestoreADO::AcceptedProducts() << LoadText(FormerProductName) << "Qor Merxa"
                                                << "Vel Merxa"
                                                << "Qor Ostrel"
                                                << "Qor Ostrel 2006"
                                                << "Vel Ostrel 2006"
                                                << "Vel Ostrel"
                                                << "Vel Ostral";
}

QString TfrmWsRestoreADOVy::defaultServerPassword() const
{
    return GetAppOptionsVy().RestoreServerPassword();
}

// The pages

void TfrmWsRestoreADO::CreateControls()
{
    addPage(
        {"PageStart", TextId{1100}, TEWizard::NoText, 450},
        Stack{note(tr("Cet assistant remet en place le contenu d'une sauvegarde.")),
              note(tr(
                  "Si vous remplacez un dossier, tout ce qui y a été saisi depuis la sauvegarde sera perdu. "
                  "Pour garder les deux, restaurez dans un autre répertoire.")),
              spacer()})
        .subtitle = tr("Retrouvez vos données");
    addArchivePages();
    addFolderPage();
    addServerPages();
    runPanel_ = new RunPanel(
        tr("Cliquez sur Terminer pour lancer la restauration. Les fenêtres ouvertes seront fermées."),
        tr("Restauration en cours..."));
    PageProgress = &addPage({"PageProgress", TextId{1451}, TextId{1452}}, control(runPanel_).grow());

    setWindowIcon(pictureIcon(Picture::Restore));
    wizard().SetHeaderImage(loadResIcon(PictureName::WRestore256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnSelectPriorPage = [this](WizardPage *proposed) {
        return wizard().ActivePage() == PageProgress ? lastQuestionPage() : proposed;
    };
    wizard().OnAfterNext = [this] { prepare(wizard().ActivePage()); };
    wizard().OnFinish = [this] { finish(); };
}

void TfrmWsRestoreADO::addArchivePages()
{
    PageZip = &addPage(
        {"PageZip", TextId{1101}, TextId{1102}, 451},
        Stack{make(tr("&Fichier de sauvegarde"), ecbZipFileName).named("ecbZipFileName").width(50).stretch(),
              note(tr("Si la sauvegarde occupe plusieurs disques, commencez par le dernier.")), spacer()});
    ecbZipFileName->setText(QDir::toNativeSeparators(proposedArchive()));
    ecbZipFileName->Dialog = zipFileDialog(ZipFiles, AllFiles, true);
    ecbZipFileName->Dialog.InitialDir = GetAppOptions().PathBackup();

    PageSelect =
        &addPage({"PageSelect", TextId{1103}, TextId{1440}, 452},
                 Stack{note(" ").named("lblDate").bold().into(lblDate),
                       parts_.controls(
                           make(tr("Dossier"), edtDBFileName).named("edtDBFileName").readOnly().stretch())});
}

void TfrmWsRestoreADO::addFolderPage()
{
    folderChoice_ = new TERadioManager(this);
    PageRepData =
        &addPage({"PageRepData", TextId{1441}, TextId{1442}, 453},
                 Stack{radio(*folderChoice_, Original, "radRepOrigine", tr("Dans le répertoire d'&origine")),
                       make({}, edtRepOrigine).named("edtRepOrigine").readOnly().stretch(),
                       radio(*folderChoice_, Other, "radRepAutre", tr("Dans &un autre répertoire")),
                       make({}, ecbRestorePath).named("ecbRestorePath").stretch(), spacer()});
    enableWithOther(*folderChoice_, *ecbRestorePath);
}

void TfrmWsRestoreADO::addServerPages()
{
    cboServersSQL = new ServerPicker;
    PageSQLServer =
        &addPage({"PageSQLServer", TextId{1443}, TextId{1444}, 454},
                 Stack{control(tr("Serveur"), cboServersSQL).named("cboServersSQL").stretch(), spacer()});

    PageSQLNet = &addPage(
        {"PageSQLNet", TextId{1445}, TextId{1446}, 457},
        Stack{make(tr("&Protocole réseau"), cboSQLNet).named("cboSQLNet").stretch(),
              make(LoadText(NetworkLibraries[0].addressLabel), edtAddress).named("edtAddress").stretch(),
              make(tr("&Identifiant"), edtSQLLogin).named("edtSQLLogin").width(30),
              make(tr("&Mot de passe"), edtSQLPwd).named("edtSQLPwd").width(30), spacer()});
    const QList<QLabel *> labels = PageSQLNet->findChildren<QLabel *>();
    lblAddress = *std::ranges::find(labels, edtAddress, &QLabel::buddy);
    for (const NetworkLibrary &library : NetworkLibraries)
        cboSQLNet->AddItem(library.name, LoadText(library.caption));
    cboSQLNet->SetItemIndex(0);
    connect(cboSQLNet, &TEImageEdit::valueChanged, this, [this] { proposeAddress(); });
    edtSQLPwd->setEchoMode(QLineEdit::Password);
    edtSQLPwd->setText(defaultServerPassword());

    serverFolderChoice_ = new TERadioManager(this);
    PageSQLDestination = &addPage(
        {"PageSQLDestination", TextId{1447}, TextId{1448}, 455},
        Stack{radio(*serverFolderChoice_, Original, "radSQLRepOrigine", tr("Dans le répertoire d'&origine")),
              radio(*serverFolderChoice_, Other, "radSQLRepAutre", tr("Dans &un autre répertoire")),
              make({}, edtSQLRep).named("edtSQLRep").stretch(),
              note(tr("Ce répertoire doit exister sur le serveur.")), spacer()});
    enableWithOther(*serverFolderChoice_, *edtSQLRep);

    PageSQLRep =
        &addPage({"PageSQLRep", TextId{1449}, TextId{1450}, 456}, Stack{serverFolder_.controls(), spacer()});
}

// What the user has chosen

QString TfrmWsRestoreADO::archiveFile() const
{
    return withForwardSlashes(ecbZipFileName->text().trimmed());
}

QString TfrmWsRestoreADO::restoreFolder() const
{
    const QLineEdit *edit =
        folderChoice_->Value() == Other ? static_cast<QLineEdit *>(ecbRestorePath) : edtRepOrigine;
    return QDir(GetAppOptions().PathData()).absoluteFilePath(withForwardSlashes(edit->text().trimmed()));
}

QString TfrmWsRestoreADO::restoredCompany() const
{
    return JoinPath(restoreFolder(), descriptor_.DBFileName);
}

ServerSource TfrmWsRestoreADO::server() const
{
    return {.server = cboServersSQL->text().trimmed(),
            .address = edtAddress->text().trimmed(),
            .network = cboSQLNet->Value(),
            .userName = edtSQLLogin->text(),
            .password = edtSQLPwd->text()};
}

bool TfrmWsRestoreADO::isOnServer() const
{
    return parts_.chkDossier->Checked() && descriptor_.onServer;
}

// From page to page

WizardPage *TfrmWsRestoreADO::lastQuestionPage() const
{
    return isOnServer() ? PageSQLRep : parts_.chkDossier->Checked() ? PageRepData : PageSelect;
}

WizardPage *TfrmWsRestoreADO::nextPage(WizardPage *proposed)
{
    const WizardPage *page = wizard().ActivePage();
    if (!mayLeave(page))
        return nullptr;
    return page == lastQuestionPage() ? PageProgress : proposed;
}

bool TfrmWsRestoreADO::mayLeave(const WizardPage *page)
{
    if (page == PageZip)
        return readArchive();
    if (page == PageSelect)
        return parts_.ticked() || refuse(NothingChosen, *parts_.chkDossier);
    if (page == PageSQLServer)
        return !server().server.isEmpty() || refuse(NoServer, *cboServersSQL);
    return page != PageSQLRep || serverFolder_.check(ShareRefused, ServerFolderEmpty);
}

bool TfrmWsRestoreADO::readArchive()
{
    try {
        descriptor_ = readBackupDescriptor(archiveFile());
        if (!AcceptedProducts().contains(descriptor_.Product, Qt::CaseInsensitive))
            throw Error(LoadText(OtherProduct) + '\n' + GetAppVars().ProductName);
    } catch (const Error &refusal) {
        showWarning(refusal.message());
        ecbZipFileName->setFocus();
        return false;
    }
    showDescriptor();
    return true;
}

void TfrmWsRestoreADO::showDescriptor()
{
    const auto offer = [this](TECheckBox &box, BackupParts needed, bool ticked) {
        box.setEnabled(descriptor_.parts.testFlags(needed));
        box.setChecked(ticked && descriptor_.parts.testFlags(needed));
    };
    lblDate->setText(FormatText(ArchiveDate, descriptor_.Date, descriptor_.Time));
    edtDBFileName->setText(withExtension(descriptor_.DBFileName, {}));
    offer(*parts_.chkDossier, BackupPart::Data, true);
    offer(*parts_.chkLinkedFile, BackupPart::Data | BackupPart::LinkedFiles, true);
    offer(*parts_.chkReports, BackupPart::Reports, false);
    offer(*parts_.chkInfosConfig, BackupPart::Configuration, false);

    if (descriptor_.parts.testFlag(BackupPart::Data))
        proposeFolder();

    const ServerSource &source = descriptor_.server;
    cboServersSQL->setText(source.server);
    cboSQLNet->SetItemIndex(std::max<int>(cboSQLNet->Values().indexOf(source.network), 0));
    edtAddress->setText(source.address);
    edtSQLLogin->setText(source.userName);
}

void TfrmWsRestoreADO::proposeFolder()
{
    // On another computer, or for another user, it may be missing, or belong to somebody else.
    const QFileInfo origin(descriptor_.SourcePath);
    edtRepOrigine->setText(descriptor_.SourcePath);
    // That of another kind of system means nothing here.
    folderChoice_->Buttons().first()->setEnabled(origin.isAbsolute());
    folderChoice_->SetValue(origin.isAbsolute() && origin.isDir() && origin.isWritable() ? Original : Other);

    QString folder = GetAppOptions().PathData();
    const QString file = JoinPath(folder, descriptor_.DBFileName);
    if (!FirstExistingFile({file, withExtension(file, ".mdb")}).isEmpty())
        folder = UniqueFileName(
            JoinPath(folder, FormatText(FolderOfCopy, withExtension(descriptor_.DBFileName, {}))));
    proposedFolder_ = JoinPath(folder, {});
    ecbRestorePath->setText(QDir::toNativeSeparators(proposedFolder_));
}

void TfrmWsRestoreADO::prepare(const WizardPage *page)
{
    const QString name = server().server;
    if (page == PageSQLNet) {
        proposeAddress();
    } else if (page == PageSQLDestination) {
        askServerForItsFolder();
    } else if (page == PageSQLRep) {
        if (!serverFolder_.pkeSQLRep->Items.value(0).contains(name))
            serverFolder_.listShares(name);
        const SQLBackupPaths remembered = ReadSQLBackupPaths(descriptor_.server.database);
        if (remembered.UNCPath.contains(name, Qt::CaseInsensitive))
            serverFolder_.propose(remembered);
    }
}

void TfrmWsRestoreADO::proposeAddress()
{
    const NetworkLibrary &library = NetworkLibraries[std::max(cboSQLNet->GetItemIndex(), 0)];
    lblAddress->setText(LoadText(library.addressLabel));
    const QString name = server().server;
    edtAddress->setText(QString(library.address).arg(name) + (name.contains(',') ? "" : library.usualPort));
}

void TfrmWsRestoreADO::askServerForItsFolder()
{
    edtSQLRep->setText(R"(C:\Program Files\Microsoft SQL Server\MSSQL\Data)");
    try {
        const BusyCursor busy;
        if (const QString folder = serverDataFolder(*connectToMaster(server())); !folder.isEmpty()) {
            edtSQLRep->setText(folder);
            serverFolderChoice_->SetValue(Other);
        }
    } catch (const DatabaseError &error) {
        showError(LoadText(Text::ConnectionFailed) + '\n' + error.message());
    }
}

// The run

bool TfrmWsRestoreADO::mayStart()
{
    while (!closeChildWindows()) {
        if (!confirm(LoadText(WindowsStillOpen)))
            return false;
    }
    return !parts_.chkDossier->Checked() || FolderExists(restoreFolder()) ||
           restoreFolder() == proposedFolder_ || confirm(LoadText(AskToCreateFolder));
}

RestorePlan TfrmWsRestoreADO::plan() const
{
    // Whoever practises in a copy wants that one back, and the archive may lead to his company.
    const QString open = openCompanyFile();
    const bool mayReplace = open.isEmpty() || isSameFile(open, restoredCompany());
    RestorePlan plan{.archiveFile = archiveFile(),
                     .parts = parts_.ticked(),
                     .dataFolder = restoreFolder(),
                     .replacesCompany = folderChoice_->Value() == Original && mayReplace,
                     .server = server(),
                     .serverPaths = serverFolder_.paths()};
    if (serverFolderChoice_->Value() == Other)
        plan.serverDataFolder = edtSQLRep->text().trimmed();
    return plan;
}

bool TfrmWsRestoreADO::takesFormerPlace() const
{
    const QString company = restoredCompany();
    return FileExistsQuiet(company) && (folderChoice_->Value() == Original ||
                                        isSameFile(openCompanyFile(), company) || isPutAside(company));
}

void TfrmWsRestoreADO::finish()
{
    if (!mayStart())
        return;
    const bool isSecond = !takesFormerPlace(), withData = parts_.chkDossier->Checked();
    const RestorePlan chosen = plan();
    if (withData)
        companyToReopen_ = openCompanyFile();

    wizard().disableButtons(WizardButton::Cancel);
    RunLog &log = runPanel_->start(wizard());
    const bool done = runRestore(chosen, log);
    wizard().ShowFinishOnly();
    if (done && parts_.chkInfosConfig->Checked())
        reloadRestoredOptions();
    // Whoever has kept his data goes on with them.
    if (!done || !withData || !log.caveat.isEmpty())
        return runPanel_->finish(done, LoadText(done ? RestoreDone : RestoreFailed));

    const QString present = isSecond ? companyLookingLike(restoredCompany()) : QString();
    const QString origin = JoinPath(descriptor_.SourcePath, descriptor_.DBFileName);
    // A copy that was put aside takes the place of no company that has gone, unless he is in it. The company
    // that the archive comes from is no copy.
    if (!present.isEmpty() &&
        (!isPutAside(present) || isSameFile(present, companyToReopen_) || isSameFile(present, origin)))
        goOnWithOneOf(present, restoredCompany());
    else if (isSecond || !isPutAside(restoredCompany()))
        goOnWithRestored();
    else
        goOnBesideCopy();
}

void TfrmWsRestoreADO::goOnWithRestored()
{
    runPanel_->finish(true, LoadText(RestoreDone));
    SendMessageToMainForm(CompanyRestored{.chosen = restoredCompany()});
    openRestored();
}

void TfrmWsRestoreADO::goOnWithOneOf(const QString &present, const QString &restored)
{
    runPanel_->showEnd(true, LoadText(RestoreDone)); // the question tells it
    const QString question =
        FormatText(AskWhichCompany, withExtension(descriptor_.DBFileName, {}),
                   QDir::toNativeSeparators(present), QDir::toNativeSeparators(restored));
    if (confirm(question, Answer::No)) {
        SendMessageToMainForm(CompanyRestored{.chosen = restored, .other = present});
        guarded([&] { redirectDesktopShortcuts(present, restored); });
        openRestored();
    } else {
        SendMessageToMainForm(CompanyRestored{.chosen = present, .other = restored});
        // Whoever practises in a copy goes on there.
        if (!isPutAside(companyToReopen_))
            companyToReopen_ = present;
    }
}

void TfrmWsRestoreADO::goOnBesideCopy()
{
    const QString copy = restoredCompany(), atStart = GetAppOptions().GetLastFile();
    runPanel_->finish(true, isSameFile(atStart, copy)
                                ? LoadText(RestoreDone)
                                : FormatText(CopyRestored, QDir::toNativeSeparators(atStart)));
    if (companyToReopen_.isEmpty() || isSameFile(companyToReopen_, copy))
        openRestored();
}

void TfrmWsRestoreADO::openRestored()
{
    companyToReopen_.clear();
    openRestoredCompany(restoredCompany());
}

void TfrmWsRestoreADO::closing()
{
    reopenCompany(companyToReopen_, Text::ReopeningFailed);
    TfrmWizard::closing();
}

bool ShowRestoreWizard()
{
    ProcessWide<TfrmWsRestoreADO>::makeAnother()->ShowModal();
    return true;
}
