// The window of a print screen: tabs, commands, the choice of the model and what is remembered of it.

#include "controls/commands/SpeedButtons.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/Bevel.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/FilePickers.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/lists/FilterTemplate.h"
#include "foundation/options/Options.h"
#include "foundation/tools/TextTools.h"
#include "platform/files/Files.h"
#include "platform/values/Format.h"
#include "printing/window/CriteriaPanel.h"
#include "printing/window/PagePreview.h"
#include "printing/window/PrintScreen.h"
#include "printing/window/ShippedModels.h"
#include "reports/script/ProductAdditions.h"
#include "widgets/HelpContext.h"
#include "widgets/editing/Refusals.h"

#include <QBoxLayout>
#include <QKeyEvent>

namespace {

constexpr TextId ListModel{513};
constexpr TextId RecordModel{514};

constexpr int CriteriaHelp = 41;
constexpr int PreviewHelp = 42;

TECurrencyEdit *wholeNumberEdit(const char *name, const QString &format, const QString &hint)
{
    auto *edit = new TECurrencyEdit;
    edit->setObjectName(name);
    edit->SetDecimalPlaces(0);
    edit->SetDisplayFormat(format);
    edit->setWidthInCharacters(6);
    edit->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    edit->setToolTip(hint);
    edit->setAccessibleName(hint);
    return edit;
}

} // namespace

TfrmNPrint::TfrmNPrint() = default;
TfrmNPrint::~TfrmNPrint() = default;

void TfrmNPrint::CreateControls()
{
    TfrmNavigator::CreateControls();
    PrepareCompanyPipeline(companyPipeline_);
    PreparePeriodPipeline(periodPipeline_);
    companyPipeline_.OnGetFieldValue = [this](const QString &name, int) {
        return GetCompanyParamValue(name);
    };
    periodPipeline_.OnGetFieldValue = [this](const QString &name, int) { return GetPeriodParamValue(name); };
    report_.Pipelines = {&companyPipeline_, &periodPipeline_};
    RegisterFormats();
    mailFormat_ = settings().MailFormat().isEmpty() ? "PDF" : settings().MailFormat();

    createActions();
    pacMain = new TEPageControl;
    pacMain->setObjectName("pacMain");
    bodyLayout().addWidget(pacMain, 1);
    pacMain->addTab(tabApercu = createPreviewTab(), tr("Aperçu"));
    pnlSystem = createSystemPanel();
    fillModels();

    Tabs << TRegTab{PropertyTab, tr("Propriété")};
    addSelectionBox();
    FillSortOrders();
    DefineCriteria();
    BuildCriteria();
    rememberInitialValues();

    pacMain->setCurrentIndex(0);
    tabChanged();
    connect(pacMain, &QTabWidget::currentChanged, this, guardedSlot([this] { tabChanged(); }));
    showViewerState();
}

void TfrmNPrint::createActions()
{
    const auto add = [this](const char *name, const QString &caption, int picture,
                            std::function<void()> execute, std::function<bool()> enabled) {
        TEAction *action = InitAction(
            ActionList(), {name, caption, picture, std::move(execute), enabledWhen(std::move(enabled))});
        action->setToolTip(caption);
        return action;
    };
    const auto hasPages = [this] { return !onPreviewTab() || viewer_->PageCount() > 0; };
    const auto canPrint = [this] { return CanPrint(); };
    const auto canSend = [this] { return CanPrint() && CanSendMail(); };
    const auto zoomBy = [this](int step) {
        return [this, step] { viewer_->SetZoomPercentage(viewer_->ZoomPercentage() + step); };
    };

    add(
        "actPrint", tr("Imprimer"), Picture::FilePrint, [this] { Print(true); }, canPrint);
    add(
        "actPreview", tr("Aperçu"), Picture::FilePreview, [this] { Preview(); }, canPrint);
    add(
        "actSaveAs", tr("Enregistrer sous"), Picture::FileSave, [this] { SaveAs(); }, canSend);
    add(
        "actMailTo", tr("Envoyer par email"), Picture::MailTo, [this] { SendByMail(); }, canSend);
    add(
        "actDesign", tr("Modifier le modèle"), Picture::FileDesign, [this] { Design(); },
        [this] { return CanPrint() && CanDesign(); });
    add(
        "actClose", tr("Fermer"), Picture::Close, [this] { close(); }, [this] { return CanClose(); });
    add(
        "actCancel", tr("Annuler"), Picture::Cancel, [this] { CancelEdit(); }, [] { return true; });

    add(
        "actFirst", tr("Premier"), Picture::DbFirst, [this] { GoFirst(); }, hasPages);
    add(
        "actPrior", tr("Précédent"), Picture::DbPrior, [this] { GoPrior(); }, hasPages);
    add(
        "actNext", tr("Suivant"), Picture::DbNext, [this] { GoNext(); }, hasPages);
    add(
        "actLast", tr("Dernier"), Picture::DbLast, [this] { GoLast(); }, hasPages);
    add(
        "actEntirePage", tr("Page entière"), Picture::PrnEntirePage,
        [this] { viewer_->SetZoom(TEpViewer::WholePage); }, hasPages);
    add(
        "actPageWidth", tr("Largeur de page"), Picture::PrnPageWidth,
        [this] { viewer_->SetZoom(TEpViewer::PageWidth); }, hasPages);
    add(
        "actZoom100", tr("Zoom 100%"), Picture::Prn100Pourc, [this] { viewer_->SetZoomPercentage(100); },
        hasPages);
    add("actZoomMoins", tr("Zoom arrière"), Picture::ZoomOut, zoomBy(-TEpViewer::ZoomStep), hasPages);
    add("actZoomPlus", tr("Zoom avant"), Picture::ZoomIn, zoomBy(TEpViewer::ZoomStep), hasPages);
}

QWidget *TfrmNPrint::createSystemPanel()
{
    pnlSystem = new QWidget(this);
    const int margin = Form::margin(*this);
    auto *column = new QVBoxLayout(pnlSystem);
    column->setContentsMargins(margin, margin, margin, margin);
    column->setSpacing(Form::spacing(*this));
    column->setAlignment(Qt::AlignTop);

    auto *lblModele = new TELabel(tr("Modèle"));
    cboModeles = new TEComboBoxReport;
    cboModeles->setObjectName("cboModeles");
    cboModeles->setMinimumWidth(fontMetrics().averageCharWidth() * 32);
    column->addWidget(lblModele);
    column->addWidget(cboModeles);
    column->addSpacing(margin);
    lblModele->SetFocusControl(cboModeles);

    const std::pair<const char *, QString> commands[] = {{"actPreview", {}},
                                                         {"actPrint", {}},
                                                         {"actSaveAs", tr("Exporter")},
                                                         {"actMailTo", tr("Envoyer par Mail")},
                                                         {"actDesign", {}},
                                                         {"actClose", {}}};
    for (const auto &[name, caption] : commands) {
        // The preview's buttons show the action's own caption as their hint.
        if (!caption.isEmpty())
            ActionList().Find(name)->setText(caption);
        addCommand(*ActionList().Find(name));
    }
    return pnlSystem;
}

void TfrmNPrint::addCommand(QAction &action, bool foremost)
{
    TESpeedButton *button = makeButton(action);
    button->SetMargin(Form::spacing(*this));
    button->SetSpacing(Form::margin(*this));
    button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    button->setMinimumHeight(2 * fontMetrics().height());
    if (foremost || action.objectName() == "actPrint") {
        for (TESpeedButton *former : pnlSystem->findChildren<TESpeedButton *>())
            former->SetMain(false);
        button->SetMain(true);
    }
    auto *column = static_cast<QBoxLayout *>(pnlSystem->layout());
    // A gap follows the model.
    column->insertWidget(foremost ? column->indexOf(cboModeles) + 2 : -1, button);
    if (foremost)
        setTabOrder(cboModeles, button);
}

QWidget *TfrmNPrint::createPreviewTab()
{
    auto *tab = new QWidget;
    setHelpContext(*tab, PreviewHelp);
    auto *column = new QVBoxLayout(tab);
    column->setContentsMargins({});
    column->setSpacing(0);
    auto *bar = new QHBoxLayout;
    bar->setContentsMargins(QMargins() + Form::spacing(*this) / 2);
    bar->setSpacing(2);
    column->addLayout(bar);
    const auto buttons = [&](std::initializer_list<const char *> names, bool withCaption = false) {
        for (const char *name : names) {
            auto *button = new TESpeedButton(*ActionList().Find(name));
            button->SetStyle(bstUltraFlat);
            button->SetShowCaption(withCaption);
            bar->addWidget(button);
        }
    };

    buttons({"actPrint", "actSaveAs", "actMailTo"});
    bar->addSpacing(2 * Form::margin(*this));
    buttons({"actEntirePage", "actPageWidth", "actZoom100", "actZoomMoins"});
    bar->addWidget(cueZoom = wholeNumberEdit("cueZoom", ",0 %", tr("Zoom")));
    buttons({"actZoomPlus"});
    bar->addSpacing(2 * Form::margin(*this));
    buttons({"actFirst", "actPrior"});
    bar->addWidget(cuePage = wholeNumberEdit("cuePage", ",0", tr("Page")));
    buttons({"actNext", "actLast"});
    bar->addStretch();
    for (const char *name : {"actCancel", "actClose"})
        letPassEntries(*ActionList().Find(name));
    buttons({"actCancel", "actClose"}, true);

    column->addWidget(viewer_ = new TEpViewer, 1);
    column->addWidget(StatusBar = new QStatusBar);
    StatusBar->setSizeGripEnabled(false);
    connect(viewer_, &TEpViewer::changed, this, [this] { showViewerState(); });
    connect(cuePage, &QLineEdit::editingFinished, this,
            guardedSlot([this] { viewer_->GotoPage(int(std::min(cuePage->AsFloat(), 1E9))); }));
    connect(cueZoom, &QLineEdit::editingFinished, this, [this] {
        if (const int typed = int(std::min(cueZoom->AsFloat(), 1E9)); typed != viewer_->ZoomPercentage())
            viewer_->SetZoomPercentage(typed);
    });
    return tab;
}

CriteriaPanel &TfrmNPrint::GetTabPanel(const QString &tab)
{
    if (CriteriaPanel *known = panels_.value(tab))
        return *known;
    auto *page = new QWidget;
    page->setObjectName(tab);
    setHelpContext(*page, CriteriaHelp);
    auto *panel = panels_[tab] = new CriteriaPanel;
    auto *scroller = new QScrollArea;
    scroller->setFrameShape(QFrame::NoFrame);
    scroller->setFocusPolicy(Qt::NoFocus);
    scroller->setWidgetResizable(true);
    scroller->setWidget(panel);
    scroller->viewport()->setAutoFillBackground(false);
    panel->setAutoFillBackground(false);
    scroller->setMaximumWidth(fontMetrics().averageCharWidth() * 95);

    auto *row = new QHBoxLayout(page);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(scroller, 100);
    row->addWidget(new TEBevel(bsLeftLine));
    row->addStretch(1);
    const auto registered = std::ranges::find(Tabs, tab, &TRegTab::Name);
    pacMain->insertTab(pacMain->indexOf(tabApercu), page,
                       registered == Tabs.end() ? tab : registered->Caption);
    return *panel;
}

void TfrmNPrint::fillModels()
{
    // Where the folder can't be written, the models that it holds still serve.
    guarded([this] { installShippedModels(Category); });
    cboModeles->AllowClearKey = false;
    cboModeles->SetExtensionStd(GetAppVars().ReportExtUser);
    cboModeles->SetExtensionSys(GetAppVars().ReportExtSys);
    cboModeles->SetReportPath(GetReportPath());
    cboModeles->SetCategory(Category);
    cboModeles->BuildList();
    cboModeles->SetItemIndex(0);
    // The card comes first in the alphabet, but who names no record wants the list.
    if (modelName() == LoadText(RecordModel))
        SelectModel(LoadText(ListModel) + '.' + GetAppVars().ReportExtSys);
    SelectModel(settings().ReportName());
    connect(cboModeles, &TEImageEdit::valueChanged, this, guardedSlot([this] { criterionEdited(nullptr); }));
}

QString TfrmNPrint::ModelFile() const
{
    return cboModeles->Value();
}

QString TfrmNPrint::modelName() const
{
    return QFileInfo(ModelFile()).completeBaseName();
}

void TfrmNPrint::SelectModel(const QString &fileName)
{
    // By its name alone: the settings may come from a computer that reaches the folder by another way.
    for (const QString &model : cboModeles->Values())
        if (fileNameOf(model).compare(fileNameOf(fileName), Qt::CaseInsensitive) == 0)
            cboModeles->SetValue(model);
}

void TfrmNPrint::SetPrintMode(TPrintMode mode)
{
    const bool changes = mode != PrintMode();
    TfrmNavigator::SetPrintMode(mode);
    if (!changes || !cboModeles || !settings().ReportName().isEmpty())
        return;
    const QString extension = '.' + GetAppVars().ReportExtSys;
    if (mode == pmList)
        SelectModel(LoadText(ListModel) + extension);
    if (mode == pmRecord) {
        SelectModel(ToPlainAlphaNum(LoadText(RecordModel)) + extension);
        SelectModel(LoadText(RecordModel) + extension);
    }
}

// The settings

void TfrmNPrint::InitCategory()
{
    Category = KeyFromProperty = KeyToProperty = QString();
}

QString TfrmNPrint::GetReportPath() const
{
    return GetAppOptions().PathReport();
}

QString TfrmNPrint::GetSettingsFileName() const
{
    return findIgnoringCase(JoinPath(findIgnoringCase(JoinPath(GetReportPath(), Category)), "Form.ini"));
}

void TfrmNPrint::LoadFormProperties()
{
    InitCategory();
    if (!QFile::exists(GetSettingsFileName()))
        return;
    try {
        settings().LoadFromFile(GetSettingsFileName());
    } catch (const Error &error) {
        // All that is lost is the last choice of a model, which is no reason not to print.
        qWarning("%s", error.what());
    }
    settings().Modified = false;
}

void TfrmNPrint::SaveFormProperties()
{
    if (!cboModeles)
        return;
    settings().SetReportName(ModelFile());
    settings().SetMailFormat(mailFormat_);
    const QString folder = folderOf(GetSettingsFileName());
    if (settings().Modified && ForceFolders(folder) && QFileInfo(folder).isWritable())
        settings().SaveToFile(GetSettingsFileName());
}

// Tabs and pages

bool TfrmNPrint::onPreviewTab() const
{
    return pacMain && pacMain->currentWidget() == tabApercu;
}

void TfrmNPrint::tabChanged()
{
    if (!onPreviewTab()) {
        auto *row = static_cast<QBoxLayout *>(pacMain->currentWidget()->layout());
        if (row->indexOf(pnlSystem) < 0)
            row->insertWidget(row->count() - 1, pnlSystem);
    } else if (!previewCurrent_) {
        Preview();
    }
}

void TfrmNPrint::showViewerState()
{
    const int pages = viewer_->PageCount();
    for (auto [edit, value] :
         {std::pair{cuePage, viewer_->PageNumber()}, {cueZoom, viewer_->ZoomPercentage()}}) {
        edit->setEnabled(pages > 0);
        edit->SetValue(value);
    }
    const QString position = Format(tr("Page %s sur %s"), viewer_->PageNumber(), pages);
    StatusBar->showMessage(pages == 0                 ? QString()
                           : previewCurrent_ || busy_ ? position
                                                      : Format(tr("%s (aperçu incomplet)"), position));
}

bool TfrmNPrint::CanPrint() const
{
    return !busy_ && (!onPreviewTab() || viewer_->PageCount() > 0);
}

bool TfrmNPrint::CanDesign() const
{
    return GetRightsId() == Right::None || CheckUserRight(GetRightsId(), Right::DesignReports, true);
}

bool TfrmNPrint::CanGoNextPage() const
{
    return onPreviewTab() && viewer_->PageNumber() < viewer_->PageCount();
}

bool TfrmNPrint::CanGoPriorPage() const
{
    return onPreviewTab() && viewer_->PageNumber() > 1;
}

void TfrmNPrint::GoFirst()
{
    viewer_->GotoPage(1);
}

void TfrmNPrint::GoLast()
{
    viewer_->GotoPage(viewer_->PageCount());
}

void TfrmNPrint::GoNextPage()
{
    viewer_->GotoPage(viewer_->PageNumber() + 1);
}

void TfrmNPrint::GoPriorPage()
{
    viewer_->GotoPage(viewer_->PageNumber() - 1);
}

bool TfrmNPrint::KeyDown(QKeyEvent &key)
{
    if (!onPreviewTab())
        return TfrmNavigator::KeyDown(key);
    const bool typesNumber = cuePage->hasFocus() || cueZoom->hasFocus();
    if (typesNumber && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter)) {
        viewer_->setFocus();
        return true;
    }
    return viewer_->handleKey(key) || TfrmNavigator::KeyDown(key);
}

void TfrmNPrint::closeEvent(QCloseEvent *event)
{
    CancelEdit();
    TfrmNavigator::closeEvent(event);
}

void TfrmNPrint::focusFirst()
{
    cboModeles->setFocus();
}
