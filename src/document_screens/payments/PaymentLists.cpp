#include "document_screens/payments/PaymentLists.h"

#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "document_screens/payments/PaymentForm.h"
#include "document_screens/payments/SettlementScreens.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/RelatedScreens.h"
#include "widgets/AfterPicture.h"
#include "widgets/Look.h"

#include <QElapsedTimer>
#include <QGridLayout>

namespace {

constexpr TextId TransferToAccounts{3199};
constexpr TextId DueDatesCommand{3361};
constexpr TextId FilterBy{3530};
constexpr TextId TotalsHeading{3531};
constexpr TextId TotalsRows[] = {TextId{3532}, TextId{3533}, TextId{3534}};
constexpr TextId DueDatesColumn{3535};
constexpr TextId AllTab{3536};
constexpr TextId AllocatedTab{3537};
constexpr TextId UnallocatedTab{3538};
constexpr TextId DeleteAllocated{3539};
constexpr TextId DifferenceColumn{3541};
constexpr TextId ListOf{11185};

} // namespace

/// An amount, which stands out when it is negative.
class TLabelMontant : public TELabel {
public:
    TLabelMontant()
    {
        constexpr int Digits = 11;
        setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        setMinimumWidth(editSize(*this, Digits).width());
    }

    void SetMontant(Currency amount)
    {
        setText(amountText(amount));
        setForegroundRole(amount < 0 ? QPalette::Highlight : QPalette::WindowText);
    }
};

QString TfrmNDLReglement::GetCaption() const
{
    return FormatText(ListOf, LoadText(words_.payments));
}

DefaultColumns TfrmNDLReglement::defaultColumns() const
{
    return {.shown = {thirdPartyNamePath(), "rgMontant", "rgTrans", "rgDate", "rgTypeReg"},
            .order = "rgTiersID",
            .hidden = {"rgTiersID", "rgAffected"}};
}

void TfrmNDLReglement::InitData()
{
    TfrmNDLSettlement::InitData();
    addFilterTab(Affected, LoadText(AllocatedTab), "rgAllAffected", {}, foIsTrue);
    addFilterTab(NotAffected, LoadText(UnallocatedTab), "rgAllAffected", {}, foIsFalse);
    TFilterPredicates &banked = addGroupTab(InBank, LoadText(words_.bankedTab));
    banked.AddPredicate("\\Reglement.rgbqID", {}, foNotEqual);
    banked.AddPredicate("\\Reglement.rgbqID", {}, foIsNotNull);
}

void TfrmNDLReglement::ApplyFilterTab()
{
    TfrmNDLSettlement::ApplyFilterTab();
    restrictRows("rgType", foEqual, side().paymentType);
}

void TfrmNDLReglement::ApplyTiersFilter()
{
    UpdateTotals();
    SetFilterId(All);
}

// The totals

void TfrmNDLReglement::CreateControls()
{
    TfrmNDLSettlement::CreateControls();
    using namespace Form;
    addToHeader(
        Row{Stack{thirdPartyRow(FormatText(FilterBy, LoadText(words_.thirdParty))), spacer()}.stretch(),
            control(totalsBox()).stretch(0)});
    UpdateTotals();
}

QWidget *TfrmNDLReglement::totalsBox()
{
    auto *box = new QWidget;
    auto *grid = new QGridLayout(box);
    grid->setContentsMargins({});
    grid->setVerticalSpacing(Form::spacing(*this) / 2);
    const auto heading = [&](TextId text, int row, int column) {
        auto *label = new TELabel(LoadText(text));
        QFont bold;
        bold.setBold(true);
        label->setFont(bold);
        grid->addWidget(label, row, column, column == 0 ? Qt::AlignLeft : Qt::AlignRight);
    };
    heading(TotalsHeading, 0, 0);
    const TextId columns[] = {DueDatesColumn, words_.paymentsColumn, DifferenceColumn};
    for (int row = 0; row < 3; ++row) {
        heading(TotalsRows[row], row + 1, 0);
        heading(columns[row], 0, row + 1);
        for (int column = 0; column < 3; ++column) {
            auto *amount = totals_[row][column] = new TLabelMontant;
            amount->setObjectName(QString("total%1%2").arg(row).arg(column));
            grid->addWidget(amount, row + 1, column + 1);
        }
    }
    totalsWhenSeen_ = new AfterPicture(*box, [this] { addUpTotals(); });
    nextStep_.setSingleShot(true);
    connect(&nextStep_, &QTimer::timeout, this, [this] { whenFree(this, [this] { addUpTotals(); }); });
    return box;
}

void TfrmNDLReglement::UpdateTotals()
{
    for (const auto &row : totals_)
        std::ranges::for_each(row, &QLabel::clear);
    totalsReading_.emplace(side(), thirdPartyFilter());
    nextStep_.stop();
    totalsWhenSeen_->request();
}

void TfrmNDLReglement::addUpTotals()
{
    constexpr int MillisecondsAtATime = 10;
    QElapsedTimer timer;
    timer.start();
    while (totalsReading_ && isOpen()) {
        if (const std::optional<TEchRegInfos> sums = totalsReading_->step()) {
            showTotals(*sums);
            totalsReading_.reset();
        } else if (timer.hasExpired(MillisecondsAtATime)) {
            // Not at once: a timer of no length would leave the program never idle, and its commands as they
            // are.
            return nextStep_.start(1);
        }
    }
}

void TfrmNDLReglement::showTotals(const TEchRegInfos &sums)
{
    const auto show = [this](int row, Currency due, Currency paid) {
        totals_[row][0]->SetMontant(due);
        totals_[row][1]->SetMontant(paid);
        totals_[row][2]->SetMontant(due - paid);
    };
    show(0, sums.dueDates.total, sums.payments.total);
    show(1, sums.dueDates.allocated, sums.payments.allocated);
    show(2, sums.dueDates.remaining(), sums.payments.remaining());
}

void TfrmNDLReglement::ApplyOptions()
{
    TfrmNDLSettlement::ApplyOptions();
    if (isCreated())
        UpdateTotals();
}

void TfrmNDLReglement::Refresh()
{
    UpdateTotals();
    TfrmNDLSettlement::Refresh();
}

// Commands

void TfrmNDLReglement::BuildActions()
{
    TfrmNDLSettlement::BuildActions();
    const auto code = currentThirdParty();
    const auto hasRow = [code] { return !code().isEmpty(); };
    const auto addForRow = [&](ActionSpec spec) {
        spec.update = enabledWhen(hasRow);
        AddAction(spec);
    };
    const int dueDates = screens().dueDateList;

    AddAction(screens().thirdPartyCommand(*this, code), {.gapBefore = true});
    addForRow(screens().invoicesCommand(*this, "actNavDocs", code));
    addForRow(screens().paymentTermsCommand(*this));
    addForRow({"actNavTransCompta", LoadText(TransferToAccounts), Picture::TransfertDoc,
               [this] { transferToAccounts(); }});
    addForRow({"actNavEcheancier", LoadText(DueDatesCommand), Picture::Echeancier,
               [this, dueDates, code] { showForThirdParty(*this, dueDates, code()); }});
    if (!side().isPurchases)
        addForRow(screens().remindersCommand(*this, code));
}

void TfrmNDLReglement::BuildPopupMenu()
{
    TfrmNDLSettlement::BuildPopupMenu();
    const auto add = [this](const QString &name, TextId caption, Qt::Key key, Tab tab) {
        TEAction *action = InitAction(
            ActionList(),
            {name, LoadText(caption), -1, [this, tab] { SetFilterId(tab); }, enabledWhen([this, tab] {
                 return tab == All ? tacList->currentIndex() > 0 : GetFilterId() != tab;
             })});
        AddActionMenuItem(*popList, *action, {}, Qt::CTRL | key);
    };
    popList->addSeparator();
    add("All", AllTab, Qt::Key_T, All);
    add("Affected", AllocatedTab, Qt::Key_A, Affected);
    add("NotAffected", UnallocatedTab, Qt::Key_P, NotAffected);
    popList->addSeparator();
    add("InBank", words_.bankedTab, Qt::Key_D, InBank);
}

void TfrmNDLReglement::transferToAccounts()
{
    if (SendMessageToMainForm(WM_CLOSEWINDOWS{Handle()}).noneLeft && close())
        ShowPrintScreen(print_screens::AccountingTransfer);
}

bool TfrmNDLReglement::DoAppend()
{
    return appendRecord(screens().paymentForm, newPaymentRequest({.thirdParty = thirdPartyFilter()}));
}

QString TfrmNDLReglement::GetDeleteConfirmText() const
{
    const bool allocated =
        dbgrdList->SelectedCount() < 2 && !valueAs<Currency>(currentValue("rgAffected")).isZero();
    return allocated ? LoadText(DeleteAllocated) : TfrmNDLSettlement::GetDeleteConfirmText();
}

bool TfrmNDLReglement::DoDelete()
{
    const bool deleted = TfrmNDLSettlement::DoDelete();
    // Of several, some may have gone before one was refused.
    screens().announceBalances(Handle());
    return deleted;
}
