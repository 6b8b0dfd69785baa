#include "document_screens/payments/DueDateLists.h"

#include "controls/pickers/PeriodPicker.h"
#include "document_screens/payments/PaymentForm.h"
#include "documents/DocumentKinds.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/RelatedScreens.h"
#include "settlements/payments/ProductPayments.h"

namespace {

constexpr TextId FilterBy{3001};
constexpr TextId PeriodCaption{3002};
constexpr TextId DueDatesOf{3003};
constexpr TextId FromCaption{3004};
constexpr TextId ToCaption{3005};
constexpr TextId RefreshCaption{3006};
constexpr TextId ToWriteOff{3007};
constexpr TextId ToReopen{3008};
constexpr TextId PaidTab{3010};
constexpr TextId OpenTab{3011};
constexpr TextId WrittenOffTab{3012};
constexpr TextId AskWriteOff{3013};
constexpr TextId NothingOpen{3014};
constexpr TextId OpenDocument{3202};
constexpr TextId MarkTransmitted{12208};
constexpr TextId MarkReturned{12209};

constexpr ActionPlace InSideBar{.group = TNavigatorFormAction::SideBarOnly};

} // namespace

QString TfrmNDLEcheances::GetCaption() const
{
    return FormatText(DueDatesOf, LoadText(kind_.thirdParties).toLower());
}

// The rows

QString TfrmNDLEcheances::documentPath(const QString &column) const
{
    return side().sql("\\Echeance.ehIDDoc\\PceVenEnt." + column);
}

QString TfrmNDLEcheances::GetThirdPartyPath() const
{
    return documentPath("veTiersID");
}

DefaultColumns TfrmNDLEcheances::defaultColumns() const
{
    return {.shown = {"ehDate", GetThirdPartyPath(), thirdPartyNamePath(), documentPath("veNumero"),
                      "ehTypePaie", "ehMontant", "ehSoldeDu", "ehSoldee"},
            .order = "ehDate",
            .hidden = {GetThirdPartyPath(), documentPath("veType"), "ehIDDoc", "ehTypePaie", "ehSoldee"}};
}

void TfrmNDLEcheances::InitData()
{
    TfrmNDLSettlement::InitData();
    const auto addSettledTab = [this](Tab tab, TextId caption, TFilterOperator openToZero) {
        TFilterPredicates &conditions = addGroupTab(tab, LoadText(caption));
        conditions.AddPredicate("\\Echeance.ehSoldeDu", "0", openToZero);
        conditions.AddPredicate("\\Echeance.ehSoldee", {}, foIsTrue);
    };
    addSettledTab(Paid, PaidTab, foEqual);
    addFilterTab(Open, LoadText(OpenTab), "ehSoldee", {}, foIsFalse);
    addSettledTab(WrittenOff, WrittenOffTab, foNotEqual);
}

void TfrmNDLEcheances::CreateControls()
{
    TfrmNDLSettlement::CreateControls();
    TEPickDateList *period = nullptr;
    const auto refresh = [this] {
        commitFocusedControl();
        RefreshList();
    };
    using namespace Form;
    addToHeader(Stack{thirdPartyRow(FormatText(FilterBy, LoadText(screens().thirdPartyName).toLower())),
                      Stack{Row{make(LoadText(PeriodCaption), period).named("period"),
                                make(LoadText(FromCaption), dDeb).named("dDeb"),
                                make(LoadText(ToCaption), dFin).named("dFin"),
                                button(*InitAction(ActionList(), {"actApplyFilter", LoadText(RefreshCaption),
                                                                  Picture::Refresh, refresh}))}}});
    period->linkDates(*dDeb, *dFin);
    period->SetPeriod(Period::Custom);
    period->OnPeriodChange = [this, period](QObject *) {
        if (period->GetPeriod() != Period::Custom)
            RefreshList();
    };
    dDeb->OnExit = [this](QObject *) { ApplyFilterTab(); };
    dFin->OnExit = [this](QObject *) {
        orderDates();
        ApplyFilterTab();
    };
}

void TfrmNDLEcheances::orderDates()
{
    const QDate from = dDeb->Date(), to = dFin->Date();
    if (to.isValid() && from > to) {
        dDeb->SetDate(to);
        dFin->SetDate(from);
    }
}

void TfrmNDLEcheances::ApplyFilterTab()
{
    TfrmNDLSettlement::ApplyFilterTab();
    restrictRows("ehType", side().isPurchases ? foIsTrue : foIsFalse);
    for (const auto &[edit, comparison] :
         {std::pair(dDeb, foGreaterOrEqual), std::pair(dFin, foLessOrEqual)}) {
        if (edit->Date().isValid())
            restrictRows("ehDate", comparison, edit->Date().toString("dd/MM/yyyy"));
    }
}

void TfrmNDLEcheances::RowChanged()
{
    TfrmNDLSettlement::RowChanged();
    CurrentSettled = valueAs<bool>(currentValue("ehSoldee"));
}

QStringList TfrmNDLEcheances::GetPrintParamNames() const
{
    const QMap<int, QString> states{
        {Paid, "CheckEchReglees"}, {Open, "CheckEchNonReglees"}, {WrittenOff, "CheckEchForcees"}};
    return TfrmNDLSettlement::GetPrintParamNames() +
           QStringList{"DateDu", "DateAu", states.value(GetFilterId(), "CheckEchToutes")};
}

QVariantList TfrmNDLEcheances::GetPrintParamValues() const
{
    return TfrmNDLSettlement::GetPrintParamValues() + QVariantList{dDeb->GetValue(), dFin->GetValue(), true};
}

void TfrmNDLEcheances::NotifyDataChanged()
{
    TfrmNDLSettlement::NotifyDataChanged();
    screens().announcePayments(Handle());
}

// Commands

bool TfrmNDLEcheances::mayChangeRow() const
{
    return !isNothing(GetKey()) && userMay(RightBit::Modify);
}

void TfrmNDLEcheances::BuildActions()
{
    TfrmNDLSettlement::BuildActions();
    for (const char *never : {"actAppend", "actEdit", "actDupplicate", "actDelete"})
        ActionList().Find(never)->setVisible(false);
    const auto hasRow = [this] { return !isNothing(GetKey()); };
    ActionSpec thirdParty = screens().thirdPartyCommand(*this, currentThirdParty());
    thirdParty.caption = LoadText(kind_.openThirdParty);

    AddAction({"actSolde", tr("Solder/Désolder"), Picture::Desolder, [this] { closeOrReopen(); },
               enabledWhen([this] { return mayChangeRow(); })});
    AddAction(thirdParty, {.gapBefore = true});
    AddAction({"actNavReglement", LoadText(kind_.newPayment), screens().newPaymentPicture,
               [this] { NewPaymentForDueDate(); },
               enabledWhen([this, hasRow] { return hasRow() && !CurrentSettled; })},
              InSideBar);
    AddAction({"actNavDocument", LoadText(OpenDocument), screens().documentPicture,
               [this] { OpenDueDateDocument(); }, enabledWhen(hasRow)},
              InSideBar);
}

void TfrmNDLEcheances::closeOrReopen()
{
    const int key = currentDueDate();
    const auto schedule = createSchedule(currentThirdParty()());
    schedule->ShowAll = true;
    schedule->SingleEchID = key;
    schedule->SetLockLinked(true);
    // Locked before the question, so that the answer is about what is stored.
    if (!schedule->Lock())
        return;
    const TEcheance *due = schedule->FindEcheance(key);
    if (!due)
        return Refresh();
    if (due->ehSoldeDu.isZero())
        return showInformation(LoadText(NothingOpen));
    if (!confirm(FormatText(AskWriteOff, LoadText(due->ehSoldee ? ToReopen : ToWriteOff))))
        return;
    if ((due->ehSoldee ? schedule->ResetSoldee(key) : schedule->SetSoldee(key)) && schedule->Save()) {
        Refresh();
        NotifyDataChanged();
    }
}

void TfrmNDLEcheances::NewPaymentForDueDate()
{
    const QString means = valueAs<QString>(currentValue("ehTypePaie"));
    openNewPayment(*this, side(),
                   {.thirdParty = currentThirdParty()(), .means = means, .dueDate = currentDueDate()});
}

void TfrmNDLEcheances::OpenDueDateDocument()
{
    const int kind = valueAs<int>(currentValue(documentPath("veType")));
    if (kind_.documentKinds.contains(kind))
        openScreen(kind, {.key = currentValue("ehIDDoc")});
}

// Customers

TfrmNDLEcheancesVyClient::TfrmNDLEcheancesVyClient()
    : TfrmNDLEcheances(salesSide(), {.printId = print_screens::CustomerDueDates,
                                     .thirdParties = TextId{3218},
                                     .openThirdParty = TextId{3206},
                                     .newPayment = TextId{3186},
                                     .documentKinds = typesOf(DocFamily::Sales, &DocumentKind::isOwed)})
{
}

std::unique_ptr<TEcheancier> TfrmNDLEcheancesVyClient::createSchedule(const QString &thirdParty) const
{
    return std::make_unique<TVyEcheancierClient>(thirdParty);
}

DefaultColumns TfrmNDLEcheancesVyClient::defaultColumns() const
{
    DefaultColumns columns = TfrmNDLEcheances::defaultColumns();
    columns.shown.insert(columns.shown.indexOf("ehMontant"), "ehEtat");
    columns.hidden << "ehEtat";
    return columns;
}

void TfrmNDLEcheancesVyClient::RowChanged()
{
    TfrmNDLEcheances::RowChanged();
    CurrentDueState = valueAs<QString>(currentValue("ehEtat"));
}

void TfrmNDLEcheancesVyClient::BuildActions()
{
    TfrmNDLEcheances::BuildActions();
    const auto add = [this](const QString &name, TextId caption, bool (*switchState)(int)) {
        const auto execute = [this, switchState] {
            switchState(currentDueDate());
            Refresh();
            NotifyDataChanged();
        };
        const auto allowed = [this] { return mayChangeRow() && CurrentDueState != DueState::InRemittance; };
        AddAction({name, LoadText(caption), -1, execute, enabledWhen(allowed)}, InSideBar);
    };
    add("actNavTransferer", MarkTransmitted, &TObjEcheanceVyClient::SwitchToT);
    add("actNavRefuser", MarkReturned, &TObjEcheanceVyClient::SwitchToR);
}

// Suppliers

TfrmNDLEcheancesVyFournisseur::TfrmNDLEcheancesVyFournisseur()
    : TfrmNDLEcheances(purchaseSide(),
                       {.printId = print_screens::SupplierDueDates,
                        .thirdParties = TextId{3223},
                        .openThirdParty = TextId{3209},
                        .newPayment = TextId{3213},
                        .documentKinds = typesOf(DocFamily::Purchases, &DocumentKind::isOwed)
                                         << DocType::PurchaseOrder << DocType::PurchaseDeliveryNote})
{
}

std::unique_ptr<TEcheancier> TfrmNDLEcheancesVyFournisseur::createSchedule(const QString &thirdParty) const
{
    return std::make_unique<TVyEcheancierFournisseur>(thirdParty);
}
