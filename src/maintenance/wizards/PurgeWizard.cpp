#include "maintenance/wizards/PurgeWizard.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/grids/InspectorRows.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/wizards/ArchiveWizard.h"
#include "maintenance/wizards/BackupWizard.h"
#include "maintenance/wizards/WizardParts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QBoxLayout>
#include <QDir>
#include <QLabel>

using namespace Form;

namespace {

constexpr TextId LimitOfSummary{3820};
constexpr TextId StepsCaption{3823};
constexpr TextId PurgeDone{3824};
constexpr TextId AskToPurge{3828};
constexpr TextId CompanyMissing{3829};
constexpr TextId NothingSelected{3831};
constexpr TextId PurgeFailed{3840};
constexpr TextId PurgeCancelled{3841};
constexpr TextId InvalidLimit{3842};

constexpr int MonthsKept = 72;

class TEdxInsCheckRowPlugin : public TEdxInspectorTextCheckRow {
public:
    TEdxInsCheckRowPlugin()
    {
        ValueChecked = "True";
        ValueUnchecked = "False";
    }

    TEpurationPlugin *Plugin = nullptr;
};

} // namespace

TEpurationEditor::TEpurationEditor()
{
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(2);
    column->setAlignment(Qt::AlignTop);
}

void TEpurationEditor::addCheckBox(const QString &caption, bool checked,
                                   const std::function<void(bool)> &changed)
{
    auto *box = new TECheckBox(QString(caption).replace('&', "&&"));
    box->SetMultiLine(true);
    box->setChecked(checked);
    connect(box, &QCheckBox::toggled, this, changed);
    layout()->addWidget(box);
}

QString TfrmWdEpuration::GetCaption() const
{
    return tr("Assistant d'épuration");
}

void TfrmWdEpuration::CreateControls()
{
    engine_ = createEngine(steps_);
    addPage({"PageDefault", TextId{3835}, TEWizard::NoText, 487},
            Stack{note(tr("Cet assistant supprime pour toujours les anciennes pièces de vente et les anciens "
                          "règlements d'un dossier. Les soldes des clients et le stock ne changent pas.")),
                  note(tr("Les autres utilisateurs doivent d'abord quitter le dossier.")), spacer()});
    addFilePage();
    addDataPage();
    addPage(
        {"PageTerminer", TextId{3838}, TextId{3834}},
        Stack{note(tr("Cliquez sur Terminer pour lancer l'épuration. Les fenêtres ouvertes seront fermées."))
                  .into(lblTerminer),
              steps_.control()});
    steps_.list().setHeaderLabel(LoadText(StepsCaption));

    wizard().SetHeaderImage(loadResIcon(PictureName::WDelete256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) {
        const WizardPage *page = wizard().ActivePage();
        const bool stays =
            (page == PageSave && !openChosenFile()) || (page == PageSelectData && !summarise());
        return stays ? nullptr : proposed;
    };
    wizard().OnFinish = [this] { run(); };
}

void TfrmWdEpuration::addFilePage()
{
    const bool archives = GetAppVars().HasArchiving();
    const auto chosen = [this] { return fileIn(*foeDossier); };
    PageSave = &addPage(
        {archives ? "PageSaveBOI" : "PageSave", TextId{3836}, TextId{3832}, 440},
        Stack{companyFileEdit("foeDossier", foeDossier, proposedCompanyFile({}), Picture::FolderOpen),
              note(tr("Seule une sauvegarde permettra de retrouver ces données.")),
              Row{wizardButton(tr("Sauve&garder..."), ShowBackupWizard, chosen).named("btnSave"),
                  wizardButton(tr("A&rchiver le dossier..."), ShowArchivingWizard, chosen)
                      .named("btnArchive")
                      .when(archives),
                  spacer()},
              spacer()});
}

void TfrmWdEpuration::addDataPage()
{
    pnlEtat = new QWidget;
    (new QVBoxLayout(pnlEtat))->setContentsMargins({});
    // The list keeps its width whatever the options beside it.
    pnlEtat->setFixedWidth(fontMetrics().averageCharWidth() * 30);
    insDatas = new TEdxInspector;
    insDatas->setDivider(0.85);
    insDatas->setMinimumHeight(fontMetrics().height() * 16);
    insDatas->OnChangeNode = [this](InspectorRow *row) { showEditorOf(row); };

    auto *sideBySide = new QWidget;
    auto *row = new QHBoxLayout(sideBySide);
    row->setContentsMargins({});
    row->addWidget(insDatas, 1);
    row->addWidget(pnlEtat);
    insDatas->setObjectName("insDatas");
    pnlEtat->setObjectName("pnlEtat");

    PageSelectData = &addPage({"PageSelectData", TextId{3837}, TextId{3833}, 488},
                              Stack{make(tr("Épurer &jusqu'au"), dteDateLimite)
                                        .named("dteDateLimite")
                                        .dateSense(DateSense::Past)
                                        .width(12),
                                    control(sideBySide).wide().grow()});
    dteDateLimite->SetDate(today().addMonths(-MonthsKept));
}

bool TfrmWdEpuration::openChosenFile()
{
    engine_->FileName = fileIn(*foeDossier);
    if (!FileExistsQuiet(engine_->FileName))
        throw Error(LoadText(CompanyMissing));
    // Windows must not outlive the company whose records they show.
    if (!isSameFile(engine_->FileName, openCompanyFile()) && !closeChildWindows())
        return false;
    if (!engine_->openCompany())
        return false;
    listPlugins();
    return true;
}

void TfrmWdEpuration::listPlugins()
{
    showEditorOf(nullptr);
    insDatas->clear();
    QHash<QString, InspectorRow *> groups;
    for (const auto &plugin : engine_->Plugins()) {
        InspectorRow *&group = groups[plugin->GroupCaption];
        if (!group)
            group = &insDatas->addCategory(plugin->GroupCaption, pictureIcon(plugin->ImageIndex));
        auto &row =
            insDatas->addRow<TEdxInsCheckRowPlugin>(QString::number(plugin->Number), plugin->Caption, group);
        row.Plugin = plugin.get();
        row.SetChecked(plugin->Selected);
        row.OnChange = [this, &row] {
            row.Plugin->Selected = row.Checked();
            if (editor_ && insDatas->FocusedRow() == &row)
                editor_->setEnabled(row.Checked());
        };
    }
}

void TfrmWdEpuration::showEditorOf(InspectorRow *row)
{
    delete std::exchange(editor_, nullptr);
    const auto *ofPlugin = dynamic_cast<TEdxInsCheckRowPlugin *>(row);
    editor_ = ofPlugin ? createEditor(*ofPlugin->Plugin) : nullptr;
    if (!editor_)
        return;
    editor_->setEnabled(ofPlugin->Checked());
    pnlEtat->layout()->addWidget(editor_);
    QWidget *previous = insDatas;
    for (QWidget *box : editor_->findChildren<QCheckBox *>())
        setTabOrder(std::exchange(previous, box), box);
}

bool TfrmWdEpuration::summarise()
{
    if (!dteDateLimite->Date().isValid() || dteDateLimite->Date().year() < 1900) {
        dteDateLimite->SetDate(today().addDays(-365));
        throw Error(LoadText(InvalidLimit));
    }
    if (engine_->selectedPlugins().isEmpty())
        throw Error(LoadText(NothingSelected));
    if (!CanFinish())
        return false;

    steps_.list().clear();
    steps_.add(Picture::MsgInformation, FormatText(LimitOfSummary, formatDate(dteDateLimite->Date())));
    for (const TEpurationPlugin *plugin : engine_->selectedPlugins())
        steps_.add(plugin->ImageIndex, plugin->GetSummaryText());
    return true;
}

void TfrmWdEpuration::run()
{
    const QDate limit = dteDateLimite->Date();
    const QString question =
        FormatText(AskToPurge, QDir::toNativeSeparators(engine_->FileName), formatDate(limit));
    if (steps_.confirmDestruction(namingDatabase(question, databaseOf(GetAppDatabaseADO())))) {
        if (!closeChildWindows())
            return;
        lblTerminer->hide();
        steps_.list().clear();
        wizard().ActivePage()->subtitle.clear();
        wizard().UpdateButtons();
        if (!engine_->Execute(limit)) {
            steps_.end(false);
            steps_.add(Picture::ItemBad, LoadText(PurgeFailed));
        } else if (engine_->Cancelled()) {
            steps_.add(Picture::MsgWarning, "-- " + LoadText(PurgeCancelled) + " --");
        } else {
            steps_.add(-1, "-- " + LoadText(PurgeDone) + " --");
        }
    }
    lblTerminer->hide();
    wizard().ShowFinishOnly();
}

TModalResult TfrmWdEpuration::ShowModal()
{
    const QString former = openCompanyFile();
    const TModalResult result = TfrmWizard::ShowModal();
    insDatas->OnChangeNode = {};
    if (!former.isEmpty() && !isSameFile(former, openCompanyFile())) {
        ReleaseAppDatabase();
        reopenCompany(former, Text::ReopeningFailed);
    }
    return result;
}
