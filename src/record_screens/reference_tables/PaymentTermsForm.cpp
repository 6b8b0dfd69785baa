#include "record_screens/reference_tables/PaymentTermsForm.h"

#include "controls/edits/DateEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PlainControls.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Clock.h"
#include "screens/builder/GridPanel.h"
#include "settlements/due_dates/PaymentTerms.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/ProductPayments.h"
#include "widgets/Look.h"

namespace {

constexpr TextId LinesPage{11331};
constexpr TextId TrialHeading{11332};
constexpr TextId TrialDate{11333};
constexpr TextId DeleteLine{11334};
constexpr TextId AddLine{11335};
constexpr TextId TrialAmount{11336};
constexpr TextId RunTrial{11337};

} // namespace

TfrmNDFMdeR::TfrmNDFMdeR() = default;
TfrmNDFMdeR::~TfrmNDFMdeR() = default;

TModeReg &TfrmNDFMdeR::terms() const
{
    return objectAs<TModeReg>();
}

void TfrmNDFMdeR::CreateControls()
{
    TfrmNDForm::CreateControls();
    using namespace Form;
    addAbovePages(Row{field("mrID").caption(tr("Code")), field("mrLibelle").caption(tr("Libellé"))});

    auto *halves = new TESplitter(Qt::Vertical);
    halves->setChildrenCollapsible(false);
    halves->addWidget(build(linesPanel()));
    halves->addWidget(build(trialPanel()));
    halves->setStretchFactor(0, 1);
    addPage(Page{LoadText(LinesPage), control(halves).wide().grow()});
    AddNotesPage("mrNotes");

    trialDate_->DateOnError = deToday;
    trialDate_->SetDate(today());
    const int decimals = terms().GetMontantDecimals();
    trialAmount_->SetNumberFormat(
        {.displayFormat = GroupedNumberFormat({}, decimals), .decimals = decimals, .money = true});
    trialDate_->OnChange = trialAmount_->OnChange = [this](QObject *) { runTrial(); };
}

Form::Item TfrmNDFMdeR::linesPanel()
{
    TModeRegList &rows = terms().Lines();
    rows.DragOptions = dragSingleRow;
    rows.OnDropNodes = [this, &rows](TTreeListCom &dragged, TNodeCom &target, Qt::KeyboardModifiers) {
        terms().MoveLine(rows, dragged.Item(0)->SourceNode(), &target);
    };
    lines_ = new TEdxTreeList;
    lines_->setObjectName("lines");
    lines_->setRows(&rows);

    auto *menu = new TEPopupMenu(this);
    const auto add = [&](const ActionSpec &spec, Qt::Key key) {
        AddActionMenuItem(*menu, *InitAction(ActionList(), spec), {}, Qt::CTRL | key);
    };
    const auto deleteLine = [this, &rows] {
        terms().DeleteLine(rows.FocusedNode());
        runTrial();
    };
    add({"actAdd", LoadText(AddLine), Picture::Append, [this] { addLine(); },
         enabledWhen([this] { return !terms().IsReadOnly(); })},
        Qt::Key_Insert);
    menu->addSeparator();
    add({"actDelete", LoadText(DeleteLine), Picture::Delete, deleteLine,
         enabledWhen([this, &rows] { return !terms().IsReadOnly() && rows.FocusedNode(); })},
        Qt::Key_Delete);
    menu->addSeparator();
    add({"actTest", LoadText(RunTrial), Picture::ItemCur, [this] { runTrial(); }}, Qt::Key_T);
    return gridWithCommands(*lines_, *menu);
}

Form::Item TfrmNDFMdeR::trialPanel()
{
    trial_ = createTrialSchedule();
    trial_->SetDocumentID(TEcheancier::PreviewDocument);
    TTreeListEcheancier &rows = trial_->GetTreeList();
    const EcheancierColumns &columns = rows.GetColumns();
    rows.ShowColumns({columns.ehDate, columns.ehMontant, columns.ehTypePaie});
    rows.SetEditableColumns({});
    auto *grid = new TEdxTreeList;
    grid->setObjectName("trial");
    grid->setRows(&rows);

    using namespace Form;
    return Group{LoadText(TrialHeading),
                 Row{Stack{make(LoadText(TrialDate), trialDate_).named("trialDate"),
                           make(LoadText(TrialAmount), trialAmount_).named("trialAmount"), spacer()}
                         .stretch(0),
                     control(grid).grow()}};
}

void TfrmNDFMdeR::addLine()
{
    lines_->commitEditor();
    if (TNodeCom *line = terms().AddLine()) {
        terms().Lines().SetFocusedNode(line);
        focusControl(*lines_);
    }
}

void TfrmNDFMdeR::runTrial()
{
    lines_->commitEditor();
    if (terms().Lines().Count() == 0) {
        trial_->ClearEcheances();
        return;
    }
    terms().Lines().RefreshSortKeys();
    const QDate date = trialDate_->Date();
    trial_->SetBaseDate(date.isValid() ? date : today());
    const Currency amount = trial_->Montant = trialAmount_->AsCurrency();
    trial_->GenerateFromModeReg({}, terms().GenerateEcheances(amount, trial_.get()).get(), amount);
}

bool TfrmNDFMdeR::IsEditingInPlace() const
{
    return lines_ && lines_->isEditing();
}

QSize TfrmNDFMdeR::sizeHint() const
{
    constexpr int Characters = 100, Lines = 20;
    const QSize line = editSize(*this, Characters);
    return TfrmNDForm::sizeHint().expandedTo({line.width(), line.height() * Lines});
}

std::unique_ptr<TEcheancier> TfrmNDFMdeRClient::createTrialSchedule() const
{
    return std::make_unique<TVyEcheancierClient>();
}
