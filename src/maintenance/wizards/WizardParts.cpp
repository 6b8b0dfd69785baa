#include "maintenance/wizards/WizardParts.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/TextEdits.h"
#include "controls/panels/PlainControls.h"
#include "foundation/company/Database.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyFile.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/WindowMessages.h"
#include "widgets/panels/Wizard.h"

#include <QBoxLayout>
#include <QPlainTextEdit>
#include <QProgressBar>

bool closeChildWindows()
{
    return SendMessageToMainForm(WM_CLOSEWINDOWS{.noneLeft = true}).noneLeft;
}

void reopenCompany(const QString &fileName, TextId failure)
{
    if (fileName.isEmpty())
        return;
    guarded([&] { GetAppDatabase().Open(fileName); });
    if (!GetAppDatabase().GetConnected())
        showError(LoadText(failure));
}

QString proposedCompanyFile(const QString &given)
{
    const TAppOptions &options = GetAppOptions();
    QStringList candidates{given, openCompanyFile(), options.GetLastFile(), JoinPath(options.PathData(), {})};
    candidates.removeAll(QString());
    return QDir::toNativeSeparators(candidates.value(0));
}

QString companyFileFilter()
{
    return QString("%1 (*.%2)|*.%2").arg(GetAppVars().ProductName, GetAppVars().DataFileExt);
}

FileDialog zipFileDialog(TextId zipFiles, TextId allFiles, bool open)
{
    return {.DefaultExt = "zip",
            .Filter = LoadText(zipFiles) + " (*.zip)|*.zip|" + LoadText(allFiles) + " (*.*)|*.*",
            .Open = open};
}

Form::Item tick(const QString &name, const QString &caption, TECheckBox *&member)
{
    member = new TECheckBox(caption);
    return Form::control(member).named(name).wide();
}

Form::Item BackupPartBoxes::controls(const Form::Item &company)
{
    return Form::Stack{
        tick("chkDossier", tr("Les &données du dossier"), chkDossier),
        company,
        tick("chkLinkedFile", tr("Les &fichiers liés (images et documents)"), chkLinkedFile),
        tick("chkReports", tr("Les &modèles d'impression"), chkReports),
        tick("chkInfosConfig",
             tr("La &configuration, les formats d'import/export et l'environnement de travail"),
             chkInfosConfig),
        Form::spacer()};
}

BackupParts BackupPartBoxes::ticked() const
{
    return BackupParts()
        .setFlag(BackupPart::Data, chkDossier->Checked())
        .setFlag(BackupPart::Reports, chkReports->Checked())
        .setFlag(BackupPart::Configuration, chkInfosConfig->Checked())
        .setFlag(BackupPart::LinkedFiles, chkLinkedFile->Checked());
}

RunPanel::RunPanel(const QString &invitation, const QString &running)
    : lblTerminer(new TELabel(invitation)), running_(new QWidget), lblEnCours(new TELabel(running)),
      lblFilePercent(new TELabel), pbwTotalPercent(new QProgressBar), pbwFilePercent(new QProgressBar),
      memLog(new QPlainTextEdit)
{
    lblTerminer->setWordWrap(true);
    lblTerminer->setAlignment(Qt::AlignTop);
    lblEnCours->setWordWrap(true);
    // A long path must not widen the window.
    for (QLabel *label : {lblEnCours, lblFilePercent})
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    memLog->setObjectName("memLog");
    memLog->setReadOnly(true);
    memLog->setTabChangesFocus(true);
    // It takes the room that the texts above leave, and never makes the page scroll.
    memLog->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);

    auto *bars = new QGridLayout;
    const auto addBar = [bars](const QString &caption, QProgressBar *bar) {
        const int row = bars->rowCount();
        bars->addWidget(new TELabel(caption), row, 0);
        bars->addWidget(bar, row, 1);
        bar->setAccessibleName(caption);
    };
    addBar(tr("Total"), pbwTotalPercent);
    addBar(tr("Fichier"), pbwFilePercent);
    bars->addWidget(lblFilePercent, bars->rowCount(), 1);

    auto *rows = new QVBoxLayout(running_);
    rows->setContentsMargins({});
    rows->addWidget(lblEnCours);
    rows->addLayout(bars);
    rows->addWidget(memLog, 1);
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addWidget(lblTerminer);
    column->addWidget(running_);
    running_->hide();
}

RunLog &RunPanel::start(Wizard &wizard)
{
    lblTerminer->hide();
    lblFilePercent->show();
    running_->show();
    pbwTotalPercent->setValue(0);
    pbwFilePercent->setValue(0);
    log_.OnLine = [this](const QString &line) { memLog->appendPlainText(line); };
    log_.OnProgress = [this, &wizard](const RunProgress &progress) {
        lblFilePercent->setText(
            fontMetrics().elidedText(progress.file, Qt::ElideMiddle, lblFilePercent->width()));
        pbwFilePercent->setValue(progress.filePercent);
        pbwTotalPercent->setValue(progress.totalPercent);
        return wizard.keepGoing();
    };
    wizard.keepGoing();
    return log_;
}

void RunPanel::showEnd(bool succeeded, const QString &text)
{
    lblEnCours->setText(text);
    lblFilePercent->hide();
    for (QProgressBar *bar : {pbwTotalPercent, pbwFilePercent})
        bar->setValue(succeeded ? bar->maximum() : 0);
}

void RunPanel::finish(bool succeeded, const QString &text)
{
    const bool hasCaveat = succeeded && !log_.caveat.isEmpty();
    showEnd(succeeded, hasCaveat ? log_.caveat : text);
    if (hasCaveat)
        showWarning(log_.caveat);
    else
        succeeded ? showInformation(text) : showError(text);
}

Form::Item ServerFolderPage::controls()
{
    using namespace Form;
    return Stack{
        note(tr("La sauvegarde passe par un répertoire partagé du serveur, dans lequel ce poste et SQL "
                "Server peuvent écrire.")),
        make(tr("&Répertoire partagé"), pkeSQLRep).named("pkeSQLRep").stretch(),
        make(tr("&Le même, vu du serveur"), edtSQLRepReel).named("edtSQLRepReel").stretch()};
}

SQLBackupPaths ServerFolderPage::paths() const
{
    return {pkeSQLRep->text().trimmed(), edtSQLRepReel->text().trimmed()};
}

void ServerFolderPage::listShares(const QString &server)
{
    const BusyCursor busy;
    const QString host = server.section('\\', 0, 0).section(',', 0, 0);
    pkeSQLRep->Items = ListNetworkShares("\\\\" + host);
    if (!pkeSQLRep->Items.isEmpty())
        pkeSQLRep->setText(pkeSQLRep->Items.first());
}

void ServerFolderPage::propose(const SQLBackupPaths &remembered)
{
    if (!remembered.UNCPath.isEmpty())
        pkeSQLRep->setText(remembered.UNCPath);
    if (!remembered.PhysicalPath.isEmpty())
        edtSQLRepReel->setText(remembered.PhysicalPath);
}

bool ServerFolderPage::check(TextId shareRefused, TextId folderEmpty) const
{
    const SQLBackupPaths typed = paths();
    if (typed.UNCPath.isEmpty() || !CheckFolderAccess(typed.localFile({}), true)) {
        showError(FormatText(shareRefused, typed.UNCPath.toUpper()));
        pkeSQLRep->setFocus();
        return false;
    }
    if (typed.PhysicalPath.isEmpty()) {
        showError(LoadText(folderEmpty));
        edtSQLRepReel->setFocus();
        return false;
    }
    return true;
}
