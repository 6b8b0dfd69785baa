#include "printing/letters/MailingWizard.h"

#include "business/RecordTypes.h"
#include "business/company/Parameters.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/NumberEdits.h"
#include "controls/grids/ListGrid.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/installation/DesktopApplications.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/ExportNotice.h"
#include "platform/messages/Prompts.h"
#include "printing/output/MailProgram.h"
#include "screens/WindowMessages.h"
#include "screens/windows/LookupHandles.h"

#include <QFileInfo>
#include <QLabel>

using namespace Form;

namespace {

constexpr TextId AllFiles{12450};
constexpr TextId Letters{12451};
constexpr TextId Finished{12453};
constexpr TextId WelcomeTitle{12454};
constexpr TextId RangesTitle{12455};
constexpr TextId TurnoverTitle{12456};
constexpr TextId RangesSubtitle{12457};
constexpr TextId TurnoverSubtitle{12458};
constexpr TextId FinishTitle{12459};
constexpr TextId SelectedCount{12460};
constexpr TextId Welcome{12461};
constexpr TextId NoKindChosen{12462};
constexpr TextId MergeFailed{12464};
constexpr TextId TheResult{12465};
constexpr TextId PreviewTitle{12468};
constexpr TextId FinishSubtitle{12469};
constexpr TextId ChooseLetter{24210};
constexpr TextId Merging{24211};
constexpr TextId WhereToKeep{24212};
constexpr TextId WouldReplaceLetter{24213};

constexpr int CriteriaHelp = 1801;
constexpr int EditWidth = 14;
const QString ByTurnover = "rbtCA";

/// The tabs on which the pickers open.
enum PickerTab { Everybody = 0, Customers = 1, Prospects = 2, SoldArticles = 5 };

std::optional<QString> askForLetter()
{
    const QString patterns = "*.docx;*.odt;*.doc;*.rtf";
    return ExecuteFileDialog(
        {.DefaultExt = ".doc",
         .Filter = QString("%1 (%2)|%2|%3 (*.*)|*.*").arg(LoadText(Letters), patterns, LoadText(AllFiles)),
         .InitialDir = GetAppParams().GetDocsFolder(),
         .Title = LoadText(ChooseLetter)});
}

/// Opens the result, or else lets the user keep it. False when he doesn't want to.
bool handOver(const QString &result, const QString &letter)
{
    const QString extension = extensionOf(result);
    const QString type = extension == ".odt"
                             ? "application/vnd.oasis.opendocument.text"
                             : "application/vnd.openxmlformats-officedocument.wordprocessingml.document";
    if (desktopHasApplicationFor(type) && ShellOpenFile(result))
        return true;
    const auto kept = ExecuteFileDialog({.DefaultExt = extension,
                                         .Filter = QString("%1 (*%2)|*%2").arg(LoadText(Letters), extension),
                                         .InitialDir = GetSpecialFolder(SpecialFolder::Documents),
                                         .Title = LoadText(WhereToKeep),
                                         .FileName = fileNameOf(result),
                                         .Open = false});
    if (!kept)
        return false;
    if (QFileInfo(*kept) == QFileInfo(letter))
        throw Error(LoadText(WouldReplaceLetter));
    writeFile(*kept, readFile(result));
    tellFileExported(*kept);
    return true;
}

} // namespace

MailingCriteria::Range TfrmWdMailing::RangeEdits::range() const
{
    return {from->text().trimmed(), to->text().trimmed()};
}

QString TfrmWdMailing::GetCaption() const
{
    return tr("Mailing");
}

void TfrmWdMailing::CreateControls()
{
    addPage({"PageDefault", WelcomeTitle, TEWizard::NoText, HelpContext},
            Stack{note(LoadText(Welcome)).named("lblWelcome"), spacer()});
    addRangesPage();
    addTurnoverPage();
    PagePreview = &addPage({"PagePreview", PreviewTitle}, Stack{make({}, grid_).named("grdPreview").grow()});
    PagePreview->subtitle = FormatText(SelectedCount, 0);
    addPage(
        {"PageTerminer", FinishTitle, FinishSubtitle},
        Stack{note(tr("Cliquez sur Terminer pour lancer la fusion")).named("lblTerminer").into(lblTerminer),
              spacer()});

    const auto follow = guardedSlot([this] { followChoices(); });
    for (TECheckBox *box : {chkClient, chkProspect}) {
        box->setChecked(true);
        connect(box, &QCheckBox::toggled, this, follow);
    }
    connect(financial_, &TERadioManager::valueChanged, this, follow);

    wizard().SetHeaderImage(loadResIcon(PictureName::WMailing256));
    wizard().OnSelectNextPage = [this](WizardPage *proposed) { return nextPage(proposed); };
    wizard().OnFinish = [this] { finish(); };
}

void TfrmWdMailing::closing()
{
    if (grid_)
        grid_->SetDataSet(nullptr);
    TfrmWizard::closing();
}

void TfrmWdMailing::addRangesPage()
{
    const auto range = [](const QString &caption, const QString &name, RangeEdits &edits) {
        return Row{make(caption, edits.from).named(name + "Du").width(EditWidth),
                   make(tr("à"), edits.to).named(name + "Au").width(EditWidth)};
    };
    const auto box = [](const QString &caption, TECheckBox *&member) {
        return control(member = new TECheckBox(caption));
    };
    PageSelectData1 = &addPage(
        {"PageSelectData1", RangesTitle, RangesSubtitle, CriteriaHelp},
        Stack{range(tr("Du code"), "bteCode", codes_), range(tr("De la famille"), "bteFam", families_),
              range(tr("Du code postal"), "bteCodp", postCodes_),
              range(tr("De l'article"), "bteProd", articles_),
              Group{tr("Type"), Row{box(tr("Clients"), chkClient).named("chkClient"),
                                    box(tr("Prospects"), chkProspect).named("chkProspect"), spacer()}},
              spacer()});
}

void TfrmWdMailing::addTurnoverPage()
{
    addPage({"PageSelectData2", TurnoverTitle, TurnoverSubtitle, CriteriaHelp},
            Stack{choices({}, {{"rbtNone", tr("Aucun")}, {ByTurnover, tr("Sur C.A.")}})
                      .caption(tr("Critère financier"))
                      .inRow()
                      .into(financial_),
                  Row{make(tr("Compris entre"), curMontantDe).named("curMontantDe").width(EditWidth),
                      make(tr("et"), curMontantA).named("curMontantA").width(EditWidth)},
                  make(tr("Pour la période"), period_).named("period").width(24).stretch(0),
                  Row{make(tr("Du"), dteDeb).named("dteDeb"), make(tr("au"), dteFin).named("dteFin")},
                  spacer()});
    for (TERadioButton *button : financial_->Buttons())
        button->setObjectName(button->Value());
    financial_->SetValue("rbtNone");
    for (TECurrencyEdit *amount : {curMontantDe, curMontantA}) {
        amount->SetValue(toValue(Currency()));
        amount->SetDisplayFormat({});
    }
    period_->linkDates(*dteDeb, *dteFin);
    period_->SelectPeriod(Period::LastTwelveMonths);
    // Queued, since a period writes its two dates one after the other.
    for (const TEDateEdit *date : {dteDeb, dteFin})
        connect(date, &TEDateEdit::dateChanged, this, guardedSlot([this] { orderDates(); }),
                Qt::QueuedConnection);
}

void TfrmWdMailing::orderDates()
{
    const QDate first = dteDeb->Date();
    const QDate last = dteFin->Date();
    if (last.isValid() && first > last) {
        dteDeb->SetDate(last);
        dteFin->SetDate(first);
    }
}

void TfrmWdMailing::followChoices()
{
    const MailingCriteria chosen = criteria();
    for (TERadioButton *button : financial_->Buttons())
        button->setEnabled(chosen.onlyCustomers());
    for (QWidget *edit : QList<QWidget *>{curMontantDe, curMontantA, period_, dteDeb, dteFin})
        edit->setEnabled(chosen.onlyCustomers() && chosen.turnover);
}

MailingCriteria TfrmWdMailing::criteria() const
{
    MailingCriteria chosen{.customers = chkClient->Checked(),
                           .prospects = chkProspect->Checked(),
                           .codes = codes_.range(),
                           .families = families_.range(),
                           .postCodes = postCodes_.range(),
                           .articles = articles_.range()};
    if (financial_->Value() == ByTurnover)
        chosen.turnover = {
            curMontantDe->AsCurrency(), curMontantA->AsCurrency(), {dteDeb->Date(), dteFin->Date()}};
    return chosen;
}

WizardPage *TfrmWdMailing::nextPage(WizardPage *proposed)
{
    if (wizard().ActivePage() == PageSelectData1 && !chkClient->Checked() && !chkProspect->Checked())
        throw Error(LoadText(NoKindChosen));
    if (proposed == PagePreview)
        preview();
    return proposed;
}

void TfrmWdMailing::preview()
{
    const BusyCursor busy;
    orderDates();
    manager_->Run(criteria());
    TEADODataSet &rows = manager_->DataSet();
    QList<GridColumn> columns;
    for (DataField field : rows.fields()) {
        field.displayWidth = field.name == "Nom" || field.name == "Adresse1" ? 28 : 12;
        columns << GridColumn::forField(field, grid_->fontMetrics());
    }
    grid_->SetDataSet(&rows);
    grid_->SetColumns(columns);
    PagePreview->subtitle = FormatText(SelectedCount, rows.rowCount());
}

void TfrmWdMailing::finish()
{
    SendMessageToMainForm(WM_CLOSEWINDOWS{});
    // The progress has its own Cancel, which leaves the wizard open.
    wizard().disableButtons(WizardButton::Cancel);
    // A window that has just closed may have saved a customer.
    preview();
    const std::optional<QString> letter = askForLetter();
    if (!letter)
        return;
    merge(*letter);
    if (!handOver(manager_->MailMerge().ResultFile(), *letter))
        return;
    lblTerminer->setText(LoadText(Finished));
    wizard().ActivePage()->subtitle.clear();
    wizard().ShowFinishOnly();
}

void TfrmWdMailing::merge(const QString &letter)
{
    constexpr qint64 Steps = 1000;
    const ProgressScope progress;
    TMailMerge &mailMerge = manager_->MailMerge();
    mailMerge.OnProgress = [](qint64 done, qint64 total) {
        return prompts().showProgress({LoadText(Merging), total ? done * Steps / total : 0, Steps, true});
    };
    try {
        manager_->prepareMerge(letter);
        mailMerge.Execute(GetMapiSender().newAttachmentFolder());
    } catch (const EAbort &) {
        throw;
    } catch (const Error &error) {
        throw Error(FormatText(MergeFailed, LoadText(TheResult), error.message()));
    }
}

void TfrmWdMailingClt::CreateControls()
{
    TfrmWdMailing::CreateControls();
    const auto bind = [this](const RangeEdits &edits, const LookupSpec &spec) {
        BindLookup(edits.from, {}, spec);
        BindLookup(edits.to, {}, spec);
    };
    bind(codes_, {RecordType::Customer, "Client", "clID", "clID"});
    bind(families_, {RecordType::CustomerFamily, "FamCli", "fcID", "fcID"});
    bind(postCodes_, {RecordType::PostCode, "CodePost", "cpID", "cpCode"});
    bind(articles_, {.listId = RecordType::Article,
                     .table = "Article",
                     .keyColumn = "arID",
                     .displayColumn = "arID",
                     .filterId = SoldArticles});
    followChoices();
}

void TfrmWdMailingClt::followChoices()
{
    TfrmWdMailing::followChoices();
    const MailingCriteria chosen = criteria();
    for (const TEButtonEdit *edit : {codes_.from, codes_.to}) {
        if (TFormHandle *lookup = FormHandles().FindByControl(edit))
            lookup->filterId = chosen.customers == chosen.prospects ? Everybody
                               : chosen.customers                   ? Customers
                                                                    : Prospects;
    }
}

void ShowMailingWizard()
{
    create<TfrmWdMailingClt>()->ShowModal();
}
