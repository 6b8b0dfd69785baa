#include "maintenance/wizards/NewCompanyWizard.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/SchemaConnector.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "foundation/tools/TextTools.h"
#include "maintenance/company/ReferenceData.h"
#include "platform/Translation.h"
#include "platform/database/DatabaseFile.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/ScreenRegistry.h"

#include <QDir>
#include <QScopedValueRollback>

using namespace Form;

namespace {

constexpr TextId NoDataFolder{1232};
constexpr TextId NameMissing{1234};
constexpr TextId DatabaseExists{1236};
constexpr TextId CreatingTables{1237};
constexpr TextId ReadingTables{1238};
constexpr TextId ShortcutStep{1240};
constexpr TextId WorkDone{1241};
constexpr TextId PreparingStep{1242};
constexpr TextId DatabaseStep{1243};
constexpr TextId OpeningStep{1244};
constexpr TextId CompanyFileStep{1245};
constexpr TextId StructureStep{1246};
constexpr TextId CompanyFileExists{1247};
constexpr TextId CreateFolderQuestion{1248};
constexpr TextId FolderNotCreated{1249};
constexpr TextId DatabaseNotOpened{1261};
constexpr TextId StartTitle{1262};
constexpr TextId FolderTitle{1425};
constexpr TextId FolderSubtitle{1426};
constexpr TextId CompanyTitle{1431};
constexpr TextId CompanySubtitle{1432};
constexpr TextId DefaultDataTitle{1433};
constexpr TextId DefaultDataSubtitle{1434};
constexpr TextId LastTitle{1435};
constexpr TextId LastSubtitle{1436};
constexpr int FolderHelp = 403, CompanyHelp = 406, LastHelp = 407;

constexpr char DatabaseExtension[] = ".mdb";
constexpr int RowsPerProgressText = 30;

QString shownPath(const QString &path)
{
    return QDir::toNativeSeparators(path);
}

bool isTaken(const QString &path)
{
    return QFileInfo::exists(findIgnoringCase(path));
}

} // namespace

TfrmWdFileNewADO::TfrmWdFileNewADO(TDatabaseAdds adds) : adds_(std::move(adds))
{
    // The program's database first: it is the one that answers for the user's rights.
    if (GetAppDatabase().GetConnected())
        previousFile_ = GetAppDatabase().FileName();
    database_ = GetAppDatabaseClass()();
}

TfrmWdFileNewADO::~TfrmWdFileNewADO() = default;

QString TfrmWdFileNewADO::GetCaption() const
{
    return ::tr("Assistant nouveau dossier");
}

TAppDatabaseADO &TfrmWdFileNewADO::database() const
{
    return dynamic_cast<TAppDatabaseADO &>(*database_);
}

QString TfrmWdFileNewADO::createdFile() const
{
    return database_->GetConnected() ? companyFile() : QString();
}

void TfrmWdFileNewADO::closing()
{
    if (closedPrevious_) {
        const QString created = createdFile();
        database_->Close();
        if (const QString next = created.isEmpty() ? previousFile_ : created; !next.isEmpty())
            guarded([&] { GetAppDatabase().Open(next); });
    }
    TfrmWizard::closing();
}

// The pages

void TfrmWdFileNewADO::CreateControls()
{
    TfrmWizard::CreateControls();
    PageStart = &addPage({"PageStart", StartTitle, TEWizard::NoText, HelpContext},
                         Stack{note(::tr("Cet assistant vous aide à créer le dossier d'une société.")),
                               note(::tr("Seul son nom est indispensable : tout le reste peut être complété "
                                         "plus tard dans les options.")),
                               note(::tr("Cliquez sur Suivant pour continuer.")), spacer()});
    PageAccess = &addPage(
        {"PageAccess", FolderTitle, FolderSubtitle, FolderHelp},
        Stack{make(::tr("Répertoire du dossier"), foeAccessRep).named("foeAccessRep").stretch(),
              note(::tr("Pour travailler à plusieurs, choisissez un répertoire partagé.")), spacer()});
    SetButtonGlyphs(foeAccessRep, {Picture::FolderOpen});
    addCompanyPage();
    LoadSupplements();
    addLastPage();

    wizard().SetHeaderImage(loadResIcon(PictureName::WNew256));
    wizard().FinishPage = PageSociete;
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return SelectNextPage(proposed); };
    wizard().OnSelectPriorPage = [this](WizardPage *proposed) { return SelectPriorPage(proposed); };
    wizard().OnAfterNext = wizard().OnAfterBack = [this] { PageActivated(); };
    wizard().OnFinish = [this] { FinishClick(); };

    onMessage<DatabaseAddProgress>([this](const DatabaseAddProgress &progress) {
        if (progress.row == DatabaseAddProgress::Finished || progress.row % RowsPerProgressText == 0) {
            lvwWorking->setLastText(progress.text);
            wizard().keepGoing();
        }
    });
}

void TfrmWdFileNewADO::addCompanyPage()
{
    radNew = new TERadioButton(::tr("Créer une nouvelle société"));
    radExisting = new TERadioButton(::tr("Utiliser une base de données existante"));
    PageSociete =
        &addPage({"PageSociete", CompanyTitle, CompanySubtitle, CompanyHelp},
                 Stack{control(radNew).named("radNew").wide(),
                       make(::tr("Nom de la société"), edtSociete).named("edtSociete").stretch(),
                       control(radExisting).named("radExisting").wide(),
                       make(::tr("Base de données"), cboExisting).named("cboExisting").stretch(), spacer()});
    PageSociete->OnEnter = [this] { GetExistingBase(); };
    PageSociete->OnFinish = [this] { return !isNewCompany() || nameIsAccepted(); };

    auto *kind = new TERadioManager(this);
    radNew->SetValue("new");
    radExisting->SetValue("existing");
    radNew->SetRadioManager(kind);
    radExisting->SetRadioManager(kind);
    connect(kind, &TERadioManager::valueChanged, this, [this] {
        edtSociete->setEnabled(isNewCompany());
        cboExisting->setEnabled(!isNewCompany());
    });
    kind->SetValue(radNew->Value());

    if (const TroDicoColumnCategory *name = database_->GetDictionary().ColumnCategories().Find("Nom"))
        edtSociete->SetEditFormat(ecNormal, name->Size());
    edtSociete->SetOnExit([this](QObject *) { edtSociete->setText(edtSociete->text().trimmed()); });
}

void TfrmWdFileNewADO::LoadSupplements()
{
    Items boxes;
    for (const TDatabaseAdd &add : adds_.Items) {
        supplements_ << new TECheckBox(add.Caption);
        supplements_.last()->setChecked(add.Selected);
        boxes.push_back(control(supplements_.last()).wide());
    }
    PageSupplement = &addPage({"PageSupplement", DefaultDataTitle, DefaultDataSubtitle},
                              Stack{note(adds_.Title).bold().when(!adds_.Title.isEmpty()), boxes, spacer()});
}

void TfrmWdFileNewADO::addLastPage()
{
    chkShortCut = new TECheckBox(::tr("Créer un raccourci sur le bureau"));
    const Item ready = Stack{note(::tr("Tout est prêt. Cliquez sur Terminer pour créer le dossier.")),
                             control(chkShortCut).named("chkShortCut").wide(), spacer()};
    PageTerminer = &addPage({"PageTerminer", LastTitle, LastSubtitle, LastHelp}, ready.into(pnlReady));
    lvwWorking = new WorkList;
    PageTerminer->layout()->addWidget(lvwWorking);
    lvwWorking->hide();
}

// From page to page

WizardPage *TfrmWdFileNewADO::SelectNextPage(WizardPage *proposed)
{
    const WizardPage *page = wizard().ActivePage();
    if (proposed == PageAccess && folder().isEmpty())
        proposeFolder();
    if (page == PageAccess && !ensureFolder()) {
        FocusPageControl();
        return nullptr;
    }
    if (page != PageSociete)
        return proposed;
    if (!isNewCompany())
        return PageTerminer;
    if (!nameIsAccepted())
        return nullptr;
    const QList<WizardPage *> pages = wizard().pages();
    return offersDefaultData() ? PageSupplement : pages.at(pages.indexOf(PageSupplement) + 1);
}

WizardPage *TfrmWdFileNewADO::SelectPriorPage(WizardPage *proposed)
{
    const bool skipsAll = wizard().ActivePage() == PageTerminer && !isNewCompany();
    return skipsAll || (proposed == PageSupplement && !offersDefaultData()) ? PageSociete : proposed;
}

void TfrmWdFileNewADO::FocusPageControl()
{
    if (wizard().ActivePage() == PageAccess)
        foeAccessRep->setFocus();
    else if (wizard().ActivePage() == PageSociete)
        (isNewCompany() ? static_cast<QWidget *>(edtSociete) : cboExisting)->setFocus();
}

QString TfrmWdFileNewADO::folder() const
{
    const QString typed = withForwardSlashes(foeAccessRep->text().trimmed());
    // The current folder may change before the company is made.
    return typed.isEmpty() ? QString() : QDir(typed).absolutePath();
}

QString TfrmWdFileNewADO::databaseFile() const
{
    return JoinPath(folder(), isNewCompany() ? ToPlainAlphaNum(edtSociete->text()) + DatabaseExtension
                                             : cboExisting->Value());
}

QString TfrmWdFileNewADO::companyFile() const
{
    return withExtension(databaseFile(), '.' + GetAppVars().DataFileExt);
}

bool TfrmWdFileNewADO::isNewCompany() const
{
    return radNew->isChecked();
}

bool TfrmWdFileNewADO::offersDefaultData() const
{
    return isNewCompany() && !adds_.Items.isEmpty();
}

void TfrmWdFileNewADO::proposeFolder()
{
    QString proposal = GetAppOptions().PathData();
    if (!ForceFolders(proposal)) {
        showWarning(LoadText(NoDataFolder));
        proposal = programFolder();
    }
    foeAccessRep->setText(QDir::toNativeSeparators(proposal));
}

bool TfrmWdFileNewADO::ensureFolder()
{
    if (folder().isEmpty()) {
        showWarning(::tr("Indiquez le répertoire du dossier."));
        return false;
    }
    if (FolderExists(folder()))
        return true;
    if (!confirm(FormatText(CreateFolderQuestion, shownPath(folder()))))
        return false;
    if (ForceFolders(folder()))
        return true;
    showError(FormatText(FolderNotCreated, shownPath(folder())));
    return false;
}

void TfrmWdFileNewADO::GetExistingBase()
{
    const BusyCursor busy;
    const QString chosen = cboExisting->Value();
    const QStringList names = QDir(folder()).entryList({QString("*") + DatabaseExtension}, QDir::Files,
                                                       QDir::Name | QDir::IgnoreCase);
    cboExisting->Clear();
    for (const QString &name : names)
        cboExisting->AddItem(name, name);
    cboExisting->SetValue(names.contains(chosen) ? chosen : names.value(0));
}

bool TfrmWdFileNewADO::nameIsAccepted()
{
    if (ToPlainAlphaNum(edtSociete->text()).isEmpty())
        showWarning(LoadText(NameMissing));
    else if (isTaken(databaseFile()))
        showWarning(FormatText(DatabaseExists, shownPath(databaseFile())));
    else
        return true;
    FocusPageControl();
    return false;
}

bool TfrmWdFileNewADO::CheckFileData()
{
    if (!isNewCompany() || !isTaken(companyFile()))
        return true;
    showWarning(FormatText(CompanyFileExists, shownPath(companyFile())));
    wizard().SetActivePage(PageSociete);
    FocusPageControl();
    return false;
}

// The work

void TfrmWdFileNewADO::FinishClick()
{
    wizard().disableButtons(WizardButton::Cancel);
    bool started = true;
    guarded([&] { started = RunCreation(); });
    if (started)
        wizard().ShowFinishOnly();
}

bool TfrmWdFileNewADO::RunCreation()
{
    if (!CheckFileData() || !closeNavigators())
        return false;
    closedPrevious_ = true;
    GetAppDatabase().Close();

    pnlReady->hide();
    lvwWorking->show();
    wizard().SetActivePage(PageTerminer);
    if (!DoCreateDataBase())
        return true;

    if (chkShortCut->Checked()) {
        lvwWorking->begin(LoadText(ShortcutStep));
        lvwWorking->end(CreateShortcut(companyFile(), {}, true, false));
    }
    lvwWorking->AddWorking(-1, {});
    lvwWorking->AddWorking(-1, "-- " + LoadText(WorkDone) + " --");
    return true;
}

/// The company file comes last, so whatever can be opened is whole.
bool TfrmWdFileNewADO::DoCreateDataBase()
{
    const bool succeeded = guarded([&] {
        const BusyCursor busy;
        lvwWorking->begin(LoadText(PreparingStep));
        const QScopedValueRollback creating(database_->State, dbCreating);
        database().SetDatabaseType(adtAccess);
        if (isNewCompany())
            buildDatabase();
        else
            lvwWorking->begin(LoadText(OpeningStep));
        openDatabase(databaseFile());
        lvwWorking->begin(LoadText(CompanyFileStep));
        database_->SaveToFile(companyFile());
    });
    lvwWorking->end(succeeded);
    if (!succeeded)
        abandon();
    return succeeded;
}

/// Under another name until it is complete: after a crash the company's own name is still free.
void TfrmWdFileNewADO::buildDatabase()
{
    const QString draft = databaseFile() + ".tmp";
    lvwWorking->begin(LoadText(DatabaseStep));
    DatabaseFile::remove(draft);
    database().SetDatabaseName(draft);
    if (!database_->CreateDatabase())
        throw Error(::tr("Impossible de créer le dossier"));
    madeFile_ = draft;

    lvwWorking->begin(LoadText(OpeningStep));
    openDatabase(draft);
    createTables();
    WriteNewFileData();

    database_->Close();
    if (QFile file(draft); !file.rename(databaseFile()))
        throw Error(::tr("Impossible de créer le dossier") + '\n' + file.errorString());
    madeFile_ = databaseFile();
}

/// The object has no file name, so a company file that exists is neither read nor in danger.
void TfrmWdFileNewADO::openDatabase(const QString &file)
{
    database().SetDatabaseName(file);
    const QString step = LoadText(isNewCompany() ? CreatingTables : ReadingTables);
    database_->GetConnector().OnStep = [this, step](TroDicoConnector &connector) {
        lvwWorking->setLastText(step +
                                QString(" %1/%2").arg(connector.StepPosition()).arg(connector.StepCount()));
    };

    const QScopedValueRollback noUpgrade(database_->CheckVersion, false);
    const QScopedValueRollback noLockCheck(database_->IgnoreApplicationLock, true);
    if (!FileExistsQuiet(file) || !database_->Open())
        throw Error(LoadText(DatabaseNotOpened));
}

void TfrmWdFileNewADO::createTables()
{
    lvwWorking->begin(LoadText(StructureStep));
    if (!database_->UpgradeDatabase(ukNewFile))
        throw EAbort();
}

void TfrmWdFileNewADO::abandon()
{
    database_->Close();
    if (!madeFile_.isEmpty())
        guarded([this] { DatabaseFile::remove(madeFile_); });
    lvwWorking->AddWorking(-1, {});
    lvwWorking->AddWorking(Picture::ItemBad, ::tr("Le dossier n'a pas été créé"));
}

void TfrmWdFileNewADO::WriteNewFileData()
{
    writeCompanySetting(*database_, "soNom", edtSociete->text().trimmed());
    for (qsizetype index = 0; index < adds_.Items.size(); ++index) {
        const TDatabaseAdd &add = adds_.Items[index];
        if (add.Handler && supplements_[index]->Checked()) {
            lvwWorking->begin(add.WorkingText);
            lvwWorking->end(add.Handler(*database_, Handle(), add.WorkingText));
        }
    }
}

NewFileWizardClass &newFileWizardClass()
{
    static NewFileWizardClass registered = [](const TDatabaseAdds &adds) {
        return create<TfrmWdFileNewADO>(adds);
    };
    return registered;
}

bool ShowNewFileWizard(const TDatabaseAdds &adds)
{
    if (!CheckUserRight(Right::NewCompany, RightBit::Access, true))
        return false;
    auto wizard = newFileWizardClass()(adds);
    wizard->ShowModal();
    const bool created = !wizard->createdFile().isEmpty();
    wizard.reset();
    return created && GetAppDatabase().GetConnected();
}
