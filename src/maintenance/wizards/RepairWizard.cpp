#include "maintenance/wizards/RepairWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckList.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/wizards/BackupWizard.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDeadlineTimer>
#include <QDir>

using namespace Form;

namespace {

constexpr TextId ReopeningFailed{983};
constexpr TextId StepsCaption{1004};
constexpr TextId Finished{1005};
constexpr TextId NoUserGiven{1006};
constexpr TextId CompanyMissing{1007};
constexpr TextId NothingChosen{1008};
constexpr TextId UnlockTitle{1009};
constexpr TextId LogOutTitle{1010};
constexpr TextId UnlockWarning{1011};
constexpr TextId LogOutWarning{1012};
constexpr TextId UserCodeLabel{1013};

class WorkListProgress : public RepairProgress {
public:
    WorkListProgress(WorkList &list, Wizard &wizard) : list_(list), wizard_(wizard) {}

    void showStatus(const QString &text) override
    {
        list_.begin(status_ = text);
        wizard_.keepGoing();
    }

    void showPosition(int position, int count) override
    {
        const bool ends = position < 0 || position == count;
        if (!ends && !nextPaint_.hasExpired())
            return;
        if (count > 0)
            list_.setLastText(Format("%s %d/%d", status_, position, count));
        else if (std::exchange(counting_, false) && position == 0)
            list_.setLastText(status_);
        counting_ = count > 0;
        if (ends)
            list_.end(position >= 0);
        wizard_.keepGoing();
        nextPaint_.setRemainingTime(std::chrono::milliseconds(50));
    }

    void rename(const QString &text) override { list_.setLastText(text); }

private:
    WorkList &list_;
    Wizard &wizard_;
    QString status_;
    bool counting_ = false;
    QDeadlineTimer nextPaint_;
};

} // namespace

QString TfrmWdFileRepairADO::GetCaption() const
{
    return tr("Assistant de maintenance");
}

void TfrmWdFileRepairADO::CreateControls()
{
    previousFile_ = openCompanyFile();
    addPage({"PageStart", TextId{1014}, TEWizard::NoText, 460},
            Stack{note(tr("Cet assistant répare et compacte un dossier, le débloque après un arrêt brutal et "
                          "recalcule ses soldes, ses compteurs et son stock.")),
                  note(tr("Les autres utilisateurs doivent d'abord quitter le dossier.")), spacer()});

    const auto backUp = [this] {
        ShowBackupWizard(FileExistsQuiet(companyFile()) ? companyFile() : QString());
    };
    PageBase = &addPage({"PageBase", TextId{1015}, TextId{1016}, 461},
                        Stack{make(tr("D&ossier"), foeDossier).named("foeDossier").width(55).stretch(),
                              note(tr("Il est prudent de sauvegarder le dossier avant toute réparation.")),
                              Row{button(tr("Sauve&garder..."), backUp).named("btnSave").wide(), spacer()},
                              spacer()});
    foeDossier->setText(QDir::toNativeSeparators(
        previousFile_.isEmpty() ? JoinPath(GetAppOptions().PathData(), {}) : previousFile_));
    foeDossier->Dialog = {.DefaultExt = GetAppVars().DataFileExt, .Filter = companyFileFilter()};
    SetButtonGlyphs(foeDossier, {Picture::FolderOpen});

    PageType = &addPage(
        {"PageType", TextId{1017}, TextId{1018}, 462},
        Stack{make({}, clbTask).named("clbTask").grow(),
              note(tr("Les tâches sur tous les verrous ou tous les utilisateurs touchent aussi ceux qui "
                      "travaillent en ce moment : demandez-leur d'abord d'enregistrer et de quitter.")),
              note(tr("Recalculés, les compteurs suivent le plus grand code de chaque table "
                      ": vérifiez-les ensuite dans les options."))});
    fillTasks();

    addPage(
        {"PageTerminer", TextId{1019}, TextId{1020}, 463},
        Stack{
            note(tr("Cliquez sur Terminer pour lancer la maintenance. Les fenêtres ouvertes seront fermées."))
                .into(lblTerminer),
            make({}, lvwWorking).grow()})
        .OnEnter = [this] { askForUsers(); };
    lvwWorking->setHeaderLabel(LoadText(StepsCaption));

    wizard().SetHeaderImage(loadResIcon(PictureName::WRepair256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnFinish = [this] { finish(); };
}

void TfrmWdFileRepairADO::closing()
{
    if (ran_)
        reopenCompany(previousFile_, ReopeningFailed);
    TfrmWizard::closing();
}

void TfrmWdFileRepairADO::fillTasks()
{
    tasks_ = repairList();
    QFont bold = clbTask->font();
    bold.setBold(true);
    for (const RepairListItem &task : std::as_const(tasks_)) {
        const int index = clbTask->AddItem(task.caption);
        if (task.isHeader())
            clbTask->item(index)->setFont(bold);
    }
    clbTask->setCurrentRow(0);
    clbTask->setMinimumHeight(clbTask->sizeHintForRow(0) * clbTask->count() + 4 * clbTask->frameWidth());
    clbTask->OnClickCheck = [this](int index) { clbTaskClickCheck(index); };
}

void TfrmWdFileRepairADO::clbTaskClickCheck(int index)
{
    int header = index, end = index + 1;
    while (!tasks_[header].isHeader())
        --header;
    while (end < tasks_.size() && !tasks_[end].isHeader())
        ++end;

    int checked = 0;
    for (int task = header + 1; task < end; ++task) {
        if (index == header)
            clbTask->SetChecked(task, clbTask->GetState(header) != Qt::Unchecked);
        checked += clbTask->IsChecked(task);
    }
    const bool all = checked == end - header - 1;
    clbTask->SetState(header, checked == 0 ? Qt::Unchecked : all ? Qt::Checked : Qt::PartiallyChecked);
}

QString TfrmWdFileRepairADO::companyFile() const
{
    return withForwardSlashes(foeDossier->text().trimmed());
}

QStringList TfrmWdFileRepairADO::chosenTasks() const
{
    QStringList names;
    for (int index = 0; index < tasks_.size(); ++index) {
        if (clbTask->IsChecked(index))
            names << tasks_[index].name;
    }
    return names;
}

WizardPage *TfrmWdFileRepairADO::nextPage(WizardPage *proposed)
{
    const WizardPage *page = wizard().ActivePage();
    if (page == PageBase && !FileExistsQuiet(companyFile()))
        throw Error(LoadText(CompanyMissing));
    if (page == PageBase && !GetCompanyFileDatabase(companyFile()))
        return nullptr;
    if (page == PageType && chosenTasks().isEmpty())
        throw Error(LoadText(NothingChosen));
    return proposed;
}

void TfrmWdFileRepairADO::askForUsers()
{
    using Dialog = TfrmSelectUserToUnLock;
    const auto askFor = [tasks = chosenTasks()](QString &code, Dialog::Purpose purpose, const char *one,
                                                const char *all) {
        if (!tasks.contains(one) || tasks.contains(all))
            return;
        code = Dialog::askUserCode(purpose, code);
        if (code.isEmpty())
            showWarning(LoadText(NoUserGiven));
    };
    askFor(userToUnlock_, Dialog::Unlock, RepairTask::UnlockOne, RepairTask::UnlockAll);
    askFor(userToLogOut_, Dialog::LogOut, RepairTask::LogOutOne, RepairTask::LogOutAll);
}

void TfrmWdFileRepairADO::finish()
{
    if (!closeChildWindows())
        return;
    ran_ = true;
    lblTerminer->hide();
    wizard().disableButtons(WizardButton::Cancel);
    WorkListProgress progress(*lvwWorking, wizard());
    if (runRepair({companyFile(), chosenTasks(), userToUnlock_, userToLogOut_}, progress))
        lvwWorking->AddWorking(-1, "-- " + LoadText(Finished) + " --");
    wizard().ShowFinishOnly();
}

bool ShowFileRepairWizard()
{
    create<TfrmWdFileRepairADO>()->ShowModal();
    return true;
}

QString TfrmSelectUserToUnLock::askUserCode(Purpose purpose, const QString &proposed)
{
    const auto dialog = ::create<TfrmSelectUserToUnLock>(purpose, proposed);
    return dialog->ShowModal() == mrOk ? dialog->edtUser->text().trimmed().toUpper() : QString();
}

QString TfrmSelectUserToUnLock::GetCaption() const
{
    return LoadText(purpose_ == Unlock ? UnlockTitle : LogOutTitle);
}

void TfrmSelectUserToUnLock::CreateControls()
{
    const auto inRed = [](QWidget &label) {
        QPalette palette = label.palette();
        palette.setColor(QPalette::WindowText, Qt::darkRed);
        label.setPalette(palette);
    };
    addContent(Stack{note(LoadText(purpose_ == Unlock ? UnlockWarning : LogOutWarning)).with(inRed),
                     make(LoadText(UserCodeLabel), edtUser).named("edtUser").width(20)});
    edtUser->SetEditFormat(ecUpperCase, 0);
    edtUser->setText(proposed_);
    addOkCancel();
}
