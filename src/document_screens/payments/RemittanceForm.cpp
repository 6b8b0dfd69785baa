#include "document_screens/payments/RemittanceForm.h"

#include "business/company/ProductParameters.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/pickers/PeriodPicker.h"
#include "document_screens/payments/RemittanceList.h"
#include "document_screens/payments/SettlementScreens.h"
#include "foundation/tools/ValueTools.h"
#include "platform/messages/Prompts.h"
#include "screens/builder/GridPanel.h"
#include "settlements/remittances/Remittance.h"
#include "settlements/remittances/RemittanceEntries.h"
#include "widgets/Look.h"

#include <QBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

constexpr TextId GenerateCaption{12160};
constexpr TextId RefreshCaption{12193};
constexpr TextId SelectAllCaption{12194};
constexpr TextId UnselectAllCaption{12195};
constexpr TextId DateColumn{12196};
constexpr TextId TickColumn{12197};
constexpr TextId CustomerColumn{12198};
constexpr TextId AmountColumn{12199};
constexpr TextId AskSaveFirst{12200};
constexpr TextId NoLongerFree{12201};
constexpr TextId DocumentColumn{12202};
constexpr TextId AskGenerate{12203};

} // namespace

/// Due dates to be ticked into a remittance. A row is ticked exactly when the selection holds its due date.
class TEcheancesTreeList : public RowList {
public:
    explicit TEcheancesTreeList(TSelectedEcheances &selection) : selection_(selection) {}

    std::function<void()> OnEdited;

    /// Replaces the rows, and empties the selection.
    void show(const QList<TSelectedEcheance> &dueDates, bool editable)
    {
        selection_.ClearAll();
        tick_->DisableEditor = !editable;
        tick_->SetVisible(editable);
        updating([&] {
            Clear();
            for (const TSelectedEcheance &due : dueDates)
                fill(*Add(), due, false);
            SetFocusedNode(Item(0));
            SetFocusedColumn(editable ? tick_ : date_);
        });
    }

    void SelectAll()
    {
        QList<int> keys;
        for (const RowNode *row : nodes())
            keys << keyOf(*row);
        guarded([&] { selection_.addAll(keys); });
        followSelection(nodes());
    }

    void UnselectAll()
    {
        selection_.ClearAll();
        followSelection(nodes());
    }

    void SetNodeText(RowNode &row, const TreeColumn &, const QVariant &ticked) override
    {
        const int key = keyOf(row);
        if (!valueAs<bool>(ticked))
            selection_.RemoveEcheance(key);
        else if (!selection_.AddEcheance(key) && !selection_.eligible(key))
            showWarning(LoadText(NoLongerFree));
        followSelection({&row});
    }

protected:
    void opening() override
    {
        RowList::opening();
        SetOptions({.editing = true, .showLines = false, .showButtons = false, .showRoot = false});
        tick_ = AddColumn<TECheckColumn>("selected", LoadText(TickColumn));
        date_ = AddColumn<TreeDateColumn>("ehDate", LoadText(DateColumn));
        document_ = AddColumn("veNumero", LoadText(DocumentColumn));
        customer_ = AddColumn("veNom", LoadText(CustomerColumn));
        auto *amount = AddColumn<TECurrencyColumn>("amount", LoadText(AmountColumn));
        amount->SetDisplayFormat(GroupedNumberFormat({}, GetAppParamsVy().GetMoneyDecimals()));
        amount_ = amount;

        tick_->Alignment = taCenter;
        tick_->Sizing = false;
        tick_->SetWidth(60);
        for (TreeColumn *column : {date_, document_, customer_, amount_}) {
            column->DisableEditor = true;
            column->SetWidth(column == customer_ ? 300 : 100);
        }
    }

private:
    static int keyOf(const RowNode &row) { return valueAs<int>(row.Data); }

    void fill(RowNode &row, const TSelectedEcheance &due, bool ticked)
    {
        const auto put = [&](const TreeColumn *column, const auto &value) {
            storeCell(row, *column, column->toCell(toValue(value)).value_or(QVariant()));
        };
        row.Data = due.ehID;
        put(tick_, ticked);
        put(date_, due.date);
        put(document_, due.documentNumber);
        put(customer_, due.customerName);
        put(amount_, due.amount);
    }

    /// A ticked row shows its due date as it was read under the lock.
    void followSelection(const QList<RowNode *> &rows)
    {
        updating([&] {
            for (RowNode *row : rows) {
                if (const TSelectedEcheance *due = selection_.FindEcheance(keyOf(*row)))
                    fill(*row, *due, true);
                else
                    storeCell(*row, *tick_, false);
            }
        });
        OnEdited();
    }

    TSelectedEcheances &selection_;
    TreeColumn *tick_ = nullptr;
    TreeColumn *date_ = nullptr;
    TreeColumn *document_ = nullptr;
    TreeColumn *customer_ = nullptr;
    TreeColumn *amount_ = nullptr;
};

TfrmNDFRemiseCSB19::TfrmNDFRemiseCSB19() = default;
TfrmNDFRemiseCSB19::~TfrmNDFRemiseCSB19() = default;

TVyRemiseCSB19 &TfrmNDFRemiseCSB19::remittance() const
{
    return objectAs<TVyRemiseCSB19>();
}

void TfrmNDFRemiseCSB19::BuildActions()
{
    TfrmNDForm::BuildActions();
    AddAction({"actGenerer", LoadText(GenerateCaption), Picture::TransfertDoc,
               [this] { isComposing() ? saveAndGenerate() : generate(); },
               enabledWhen([this] { return written_ || userMay(RightBit::Modify); })});
}

void TfrmNDFRemiseCSB19::CreateControls()
{
    TfrmNDForm::CreateControls();
    dueDates_ = ::create<TEcheancesTreeList>(remittance().Selection());
    dueDates_->OnEdited = [this] { showTotal(); };
    auto *grid = new TEdxTreeList;
    grid->setObjectName("dueDates");
    grid->setRows(dueDates_.get());
    QMenu &menu = selectionMenu();

    using namespace Form;
    const LookupSpec banks{
        .listId = RecordType::Bank, .table = "Banque", .keyColumn = "bqID", .displayColumn = "bqNom"};
    const Item about =
        Group{tr("Infos remise"),
              shown("csID").with<QLabel>([](QLabel &number) { number.setAlignment(Qt::AlignVCenter); }),
              field("csDate").caption(tr("Date")).dateSense(DateSense::Nearest),
              dropDown("csbqID", banks).caption(tr("Banque"))};
    const Item filters = Group{tr("Filtres"), make(tr("Période"), period_).named("period"),
                               make(tr("Du"), daeDateDu).named("daeDateDu").dateSense(DateSense::Nearest),
                               Row{make(tr("Au"), daeDateAu).named("daeDateAu").dateSense(DateSense::Nearest),
                                   button(*ActionList().Find("actRefresh"))}};
    addPage(Page{tr("Détail"),
                 Row{about, filters,
                     Group{tr("Total remise"), shown("csMontant").caption(tr("Montant total")).bold()}},
                 gridWithCommands(*grid, menu)});
    buttonsLayout().insertWidget(0, makeButton(*ActionList().Find("actGenerer")));

    period_->linkDates(*daeDateDu, *daeDateAu);
    period_->SelectPeriod(Period::CurrentMonth);
    // What fell due before this month and is still open is to be collected too.
    daeDateDu->SetDate({});
    period_->OnPeriodChange = [this](QObject *) {
        if (isComposing() && period_->GetPeriod() != Period::Custom)
            showCandidates();
    };
}

QMenu &TfrmNDFRemiseCSB19::selectionMenu()
{
    auto *menu = new TEPopupMenu(this);
    const auto add = [&](const ActionSpec &spec, Qt::Key key) {
        AddActionMenuItem(*menu, *InitAction(ActionList(), spec), {}, Qt::CTRL | key);
    };
    const auto withRows = enabledWhen([this] { return isComposing() && dueDates_->Count() > 0; });
    add({"actSelectAll", LoadText(SelectAllCaption), Picture::ItemOk, [this] { dueDates_->SelectAll(); },
         withRows},
        Qt::Key_S);
    add({"actUnselectAll", LoadText(UnselectAllCaption), Picture::EditUndo,
         [this] { dueDates_->UnselectAll(); }, withRows},
        Qt::Key_D);
    add({"actRefresh", LoadText(RefreshCaption), Picture::Refresh, [this] { Refresh(); },
         enabledWhen([this] { return isComposing(); })},
        Qt::Key_R);
    return *menu;
}

QSize TfrmNDFRemiseCSB19::sizeHint() const
{
    constexpr int Lines = 20;
    return TfrmNDForm::sizeHint().expandedTo({0, editSize(*this, 1).height() * Lines});
}

// The due dates

void TfrmNDFRemiseCSB19::showCandidates()
{
    dueDates_->show(collectableDueDates(daeDateDu->Date(), daeDateAu->Date()), true);
    showTotal();
}

void TfrmNDFRemiseCSB19::showTotal()
{
    TAppObjField &total = remittance().field("csMontant");
    if (total.GetAsCurrency() != remittance().Selection().total())
        total.SetAsCurrency(remittance().Selection().total());
}

void TfrmNDFRemiseCSB19::showSaved()
{
    remittance().SetReadOnly(true);
    daeDateDu->SetDate({});
    daeDateAu->SetDate({});
    for (const char *name : {"csDate", "csbqID", "period", "daeDateDu", "daeDateAu"})
        controlOf(name)->setEnabled(false);

    const RemittanceEntries entries = readRemittanceEntries(remittance().id());
    written_ = entries.written;
    QList<TSelectedEcheance> stored;
    for (const RemittanceEntry &entry : entries.all)
        stored << TSelectedEcheance{entry.dueDateID, entry.dueDate, entry.documentNumber, entry.documentName,
                                    entry.amount};
    dueDates_->show(stored, false);
}

bool TfrmNDFRemiseCSB19::DoAppend()
{
    if (!TfrmNDForm::DoAppend())
        return false;
    showCandidates();
    return true;
}

bool TfrmNDFRemiseCSB19::LoadData()
{
    if (!TfrmNDForm::LoadData())
        return false;
    showSaved();
    return true;
}

void TfrmNDFRemiseCSB19::Refresh()
{
    TfrmNDForm::Refresh();
    if (isComposing())
        showCandidates();
    else
        showSaved();
}

void TfrmNDFRemiseCSB19::WMDataChanged(const WM_DATACHANGED &message)
{
    // Until its file is written, it debits what is still open.
    if (state() == osBrowse && screensOf(salesSide()).isOfBalances(message))
        Refresh();
}

// Saving and generating

void TfrmNDFRemiseCSB19::NotifyDataChanged()
{
    TfrmNDForm::NotifyDataChanged();
    screensOf(salesSide()).announceBalances(Handle());
}

bool TfrmNDFRemiseCSB19::DoPost()
{
    if (!TfrmNDForm::DoPost())
        return false;
    showSaved();
    if (generateAfterSave_ || (userMay(RightBit::Modify) && confirm(LoadText(AskGenerate))))
        generate();
    return true;
}

void TfrmNDFRemiseCSB19::saveAndGenerate()
{
    if (!confirm(LoadText(AskSaveFirst)))
        return;
    const QScopedValueRollback afterSave(generateAfterSave_, true);
    // So that an untouched remittance is told what it lacks.
    remittance().SetModified(true);
    Post();
}

void TfrmNDFRemiseCSB19::generate()
{
    GenerateRemittanceFile(&remittance(), remittance().id(), Handle());
    Refresh();
}
