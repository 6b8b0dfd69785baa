#include "document_screens/payments/PaymentForm.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/CornerLabel.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "screens/builder/GridPanel.h"
#include "settlements/SharedTexts.h"
#include "settlements/due_dates/ScheduleRows.h"
#include "settlements/payments/Payment.h"
#include "widgets/Look.h"
#include "widgets/editing/Refusals.h"

#include <QKeyEvent>
#include <QTimer>

namespace {

constexpr TextId OpenTotal{3477};
constexpr TextId DueTotal{3478};
constexpr TextId Unallocated{3479};
constexpr TextId Allocate{3481};
constexpr TextId WriteOff{3482};
constexpr TextId UndoWriteOff{3483};
constexpr TextId Deallocate{3486};
constexpr TextId AlreadyInAccounts{12872};

} // namespace

TReglement &TfrmNDFRgl::payment() const
{
    return objectAs<TReglement>();
}

TEcheancier &TfrmNDFRgl::schedule() const
{
    return payment().GetEcheancier();
}

QString TfrmNDFRgl::thirdParty() const
{
    return HasDataObject() ? payment().field("rgTiersID").GetAsString() : QString();
}

void TfrmNDFRgl::BuildActions()
{
    TfrmNDForm::BuildActions();
    const auto code = [this] { return thirdParty(); };
    AddAction(screens_.thirdPartyCommand(*this, code));
    AddAction(screens_.paymentTermsCommand(*this));
    AddAction(screens_.invoicesCommand(*this, "actNavFact", code));
    if (!screens_.side.isPurchases)
        AddAction(screens_.remindersCommand(*this, code));
}

void TfrmNDFRgl::CreateControls()
{
    TfrmNDForm::CreateControls();
    dueDates_ = new TEdxTreeList;
    dueDates_->setObjectName("dueDates");
    dueDates_->setRows(&schedule().GetTreeList());
    schedule().GetTreeList().SetFocusedColumn(schedule().GetTreeList().GetColumns().egMontant);
    dueDates_->OnDblClick = [this](auto &&...) { schedule().GetTreeList().DblClickAllocate(); };

    using namespace Form;
    const LookupSpec banks{
        .listId = RecordType::Bank, .table = "Banque", .keyColumn = "bqID", .displayColumn = "bqNom"};
    addPage(Page{tr("Détail"),
                 Row{lookup("rgTiersID", screens_.thirdPartyLookup())
                         .caption(LoadText(screens_.thirdPartyName))
                         .into(thirdParty_),
                     shown("fldNomTiers").noCaption().stretch()},
                 Row{field("rgDate").dateSense(DateSense::Paid), field("rgMontant")},
                 Row{field("rgTypeReg"), dropDown("rgbqID", banks)},
                 gridWithCommands(*dueDates_, allocationMenu()),
                 Row{make({}, lblValDocs).named("lblValDocs").wide().stretch(),
                     make({}, lblSoldeDocs).named("lblSoldeDocs").stretch(),
                     make({}, lblSoldeRegs).named("lblSoldeRegs").bold().stretch()}});
    AddNotesPage("rgNotes");
    standing_ = new CornerLabel(*pacForm);
    standing_->setObjectName("standing");
    lblSoldeDocs->setAlignment(Qt::AlignCenter);
    lblSoldeRegs->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    checkThirdPartyOnExit();
    unallocated_ = new TELabel;
    unallocated_->setObjectName("unallocated");
    QFont bold;
    bold.setBold(true);
    unallocated_->setFont(bold);
    buttonsLayout().insertWidget(0, unallocated_);
    payment().OnTypeRegChange = [this](TReglement &) { showTotals(); };
    payment().OnMontantRefused = [this](TReglement &) { refuseAmount(); };
}

void TfrmNDFRgl::refuseAmount()
{
    auto &amount = dynamic_cast<QLineEdit &>(*controlOf("rgMontant"));
    tellRefusal(amount, amount.text(), LoadText(Text::AmountBelowAllocations));
    // The amount is refused as the focus leaves it, which has to arrive first.
    QTimer::singleShot(0, this, [this, &amount] {
        focusControl(amount);
        amount.selectAll();
    });
}

QSize TfrmNDFRgl::sizeHint() const
{
    constexpr int Characters = 110, Lines = 20;
    const QSize line = editSize(*this, Characters);
    return TfrmNDForm::sizeHint().expandedTo({line.width(), line.height() * Lines});
}

void TfrmNDFRgl::focusFirst()
{
    if (state() == osInsert && !thirdParty().isEmpty())
        focusControl(*controlOf("rgMontant"));
    else
        TfrmNDForm::focusFirst();
}

// Allocating

bool TfrmNDFRgl::canAllocate(const TEcheance &due) const
{
    // A payment without an amount takes that of what it is allocated to.
    const bool hasMoney = schedule().GetResteReglement() > 0 || schedule().GetMontantReglement().isZero();
    return !due.ehSoldee && (due.ehSoldeDu < 0 || (due.ehSoldeDu > 0 && hasMoney));
}

QMenu &TfrmNDFRgl::allocationMenu()
{
    auto *menu = new TEPopupMenu(this);
    const auto add = [&](const QString &name, TextId caption, int picture, Qt::Key key,
                         std::function<bool(const TEcheance &)> suits, std::function<void(int ehID)> run) {
        const auto focused = [this] { return schedule().GetTreeList().CurrentEcheance(); };
        const auto execute = [=, this] {
            const int ehID = focused()->ehID;
            dueDates_->commitEditor();
            run(ehID);
        };
        const auto allowed = [=, this] { return !payment().IsReadOnly() && focused() && suits(*focused()); };
        TEAction *action =
            InitAction(ActionList(), {name, LoadText(caption), picture, execute, enabledWhen(allowed)});
        AddActionMenuItem(*menu, *action, {}, Qt::CTRL | key);
        return action;
    };

    add(
        "actForceSolde", WriteOff, Picture::Edit, Qt::Key_L,
        [](const TEcheance &due) { return !due.ehSoldee && !due.ehSoldeDu.isZero(); },
        [this](int ehID) { schedule().SetSoldee(ehID); });
    add(
        "actUnForceSolde", UndoWriteOff, Picture::EditUndo, Qt::Key_U,
        [](const TEcheance &due) { return due.ehSoldee && !due.ehSoldeDu.isZero(); },
        [this](int ehID) { schedule().ResetSoldee(ehID); });
    menu->addSeparator();
    actAffectMax = add(
        "actAffectMax", Allocate, Picture::EditPaste, Qt::Key_A,
        [this](const TEcheance &due) { return canAllocate(due); },
        [this](int) {
            commitFocusedControl();
            schedule().GetTreeList().DblClickAllocate();
        });
    add(
        "actDesaffectMax", Deallocate, Picture::Refresh, Qt::Key_D,
        [this](const TEcheance &due) { return !schedule().GetMontantRegle(due).isZero(); },
        [this](int ehID) { schedule().ClearAllocationByID(ehID); });

    const auto hasAllocations = [this] {
        return !payment().IsReadOnly() && schedule().CountAllocations() > 0;
    };
    AddActionMenuItem(*menu,
                      *InitAction(ActionList(), {"actUnaffectAll", tr("Tout désaffecter"), Picture::Delete,
                                                 [this] { schedule().ClearAllAllocations(); },
                                                 enabledWhen(hasAllocations)}));
    return *menu;
}

bool TfrmNDFRgl::KeyDown(QKeyEvent &key)
{
    // Right after an amount has been typed the key allocates it; otherwise the edit selects its text.
    const auto *amount = qobject_cast<QLineEdit *>(controlOf("rgMontant"));
    if (key.keyCombination() == (Qt::CTRL | Qt::Key_A) && amount->hasFocus() && amount->isModified())
        return actAffectMax->Execute();
    return TfrmNDForm::KeyDown(key);
}

bool TfrmNDFRgl::IsEditingInPlace() const
{
    return dueDates_ && dueDates_->isEditing();
}

// The third party

bool TfrmNDFRgl::CheckTiers(const QString &code, bool set)
{
    if (!sameText(code, thirdParty()) && !payment().IsTiersValid(code)) {
        showError(FormatText(Text::UnknownThirdParty, code));
        return false;
    }
    if (set) {
        payment().field("rgTypeReg").SetValue(nullValue());
        payment().field("rgTiersID").SetAsString(code.toUpper());
    }
    return true;
}

void TfrmNDFRgl::checkThirdPartyOnExit()
{
    thirdParty_->SetEditFormat(ecUpperCase, thirdParty_->MaxLength());
    thirdParty_->OnExit = [this, store = thirdParty_->OnExit](QObject *edit) {
        tellErrorsAsRefusals(*thirdParty_, [&] {
            const QString typed = thirdParty_->text().trimmed();
            if (!isOpen() || typed.isEmpty() || CheckTiers(typed, false))
                store(edit);
            else
                thirdParty_->SetText(thirdParty());
        });
    };
}

// What follows the payment

void TfrmNDFRgl::UpdateFooter()
{
    schedule().SetTiersID(thirdParty());
    showTotals();
}

void TfrmNDFRgl::showTotals()
{
    lblValDocs->setText(FormatText(DueTotal, amountText(schedule().GetTotalMontant(true))));
    lblSoldeDocs->setText(FormatText(OpenTotal, amountText(schedule().GetTotalSoldeDu())));
    const Currency rest = schedule().GetResteReglement();
    lblSoldeRegs->setText(FormatText(Unallocated, amountText(rest)));
    // He would get a reminder for what he has paid.
    unallocated_->setText(Format(tr("Attention : %s sans affectation"), amountText(rest)));
    unallocated_->setVisible(!screens_.side.isPurchases && rest > 0 && schedule().GetTotalSoldeDu() > 0);
}

void TfrmNDFRgl::ApplyLock()
{
    const bool inAccounts = payment().field("rgTrans").GetAsBoolean() && !payment().CanUnlockTransferred();
    const bool locked = state() != osInsert && (inAccounts || payment().IsInRemise());
    for (const char *name : {"rgDate", "rgbqID", "rgMontant", "rgTypeReg"})
        controlOf(name)->setEnabled(!locked);
    showTotals();
}

void TfrmNDFRgl::DataChanged()
{
    if (payment().OperationEnded(bfLoading) || payment().OperationEnded(bfPosting))
        ApplyLock();
    else if (payment().OperationEnded(bfChanging) || payment().OperationEnded(bfCancelling))
        showTotals();
}

void TfrmNDFRgl::WMDataChanged(const WM_DATACHANGED &message)
{
    TfrmNDForm::WMDataChanged(message);
    // Once locked, it holds what the user has allocated.
    if (screens_.isOfBalances(message) && !schedule().Locked() && schedule().Reload())
        showTotals();
}

void TfrmNDFRgl::StateChanged()
{
    TfrmNDForm::StateChanged();
    const bool inAccounts = state() == osEdit && payment().field("rgTrans").GetAsBoolean();
    standing_->warn(inAccounts && payment().CanUnlockTransferred() ? LoadText(AlreadyInAccounts) : QString());
}

bool TfrmNDFRgl::AfterCopyRecord(const QVariant &)
{
    payment().field("rgbqID").SetValue(nullValue());
    UpdateFooter();
    return true;
}

bool TfrmNDFRgl::PostData()
{
    const bool asks = payment().changesWhatTheAccountsHold() && payment().CanUnlockTransferred();
    return (!asks || confirm(LoadText(AlreadyInAccounts) + "\n\n" + tr("Enregistrer ainsi ?"), Answer::No)) &&
           TfrmNDForm::PostData();
}

void TfrmNDFRgl::NotifyDataChanged()
{
    TfrmNDForm::NotifyDataChanged();
    screens_.announceBalances(Handle());
}

bool TfrmNDFRgl::DoDelete()
{
    if (!TfrmNDForm::DoDelete())
        return false;
    screens_.announceBalances(Handle());
    return true;
}

OpenRequest newPaymentRequest(const NewPayment &proposal)
{
    const auto fill = [proposal](TfrmNavigator &window) {
        auto &form = dynamic_cast<TfrmNDFRgl &>(window);
        TReglement &payment = form.payment();
        if (!proposal.thirdParty.isEmpty())
            form.CheckTiers(proposal.thirdParty, true);
        if (proposal.date.isValid())
            payment.field("rgDate").SetAsDate(proposal.date);
        if (!proposal.means.isEmpty() || proposal.dueDate)
            payment.SetTypeReg(proposal.means.isEmpty() ? Means::Cheque : proposal.means);
        // The amount isn't set first: it would find the oldest due date of that amount, which may be another.
        if (proposal.dueDate) {
            payment.ProposeEcheance(*proposal.dueDate, proposal.onlyThatDueDate);
            payment.GetEcheancier().GetTreeList().focusEcheance(*proposal.dueDate);
        }
        form.UpdateFooter();
    };
    return {.append = true, .prepare = fill};
}

bool openNewPayment(ScreenWindow &caller, const TradeSide &side, const NewPayment &proposal)
{
    return caller.openScreen(screensOf(side).paymentForm, newPaymentRequest(proposal));
}
