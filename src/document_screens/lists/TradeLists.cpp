#include "document_screens/lists/TradeLists.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PeriodPicker.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/payments/DocumentPayments.h"
#include "document_screens/payments/SettlementScreens.h"
#include "documents/kinds/Orders.h"
#include "documents/trade/Chronology.h"
#include "documents/trade/PaidState.h"
#include "documents/trade/StoredDocuments.h"
#include "platform/values/Format.h"
#include "printing/SharedTexts.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "screens/search/MarkedConditions.h"
#include "screens/windows/RelatedScreens.h"
#include "screens/windows/ScreenRegistry.h"
#include "screens/windows/SelectedRecords.h"
#include "settlements/third_parties/StoredParties.h"

namespace {

constexpr TextId FilterHeading{10563};
constexpr TextId PeriodLabel{10564};
constexpr TextId ApplyFilter{10565};

struct Command {
    TextId caption;
    int picture;
};

struct SideCommands {
    Command deliver, group, settle, thirdParty, history;
    int historyScreen;
};

constexpr SideCommands SalesCommands{.deliver = {TextId{3362}, Picture::Livraison},
                                     .group = {TextId{3363}, Picture::RegroupementBl},
                                     .settle = {TextId{3186}, Picture::ReglementN},
                                     .thirdParty = {TextId{3206}, Picture::Client},
                                     .history = {TextId{3208}, Picture::HistoriqueClients},
                                     .historyScreen = Screen::CustomerHistory};
constexpr SideCommands PurchaseCommands{.deliver = {TextId{11648}, Picture::Reception},
                                        .group = {TextId{11649}, Picture::RegroupementBl},
                                        .settle = {TextId{3213}, Picture::PaiementN},
                                        .thirdParty = {TextId{3209}, Picture::Fournisseur},
                                        .history = {TextId{3210}, Picture::HistoriqueFournisseur},
                                        .historyScreen = Screen::SupplierHistory};

ActionSpec actionFor(const QString &name, const Command &command, std::function<void()> execute,
                     TEAction::UpdateHandler update)
{
    return {name, LoadText(command.caption), command.picture, std::move(execute), std::move(update)};
}

} // namespace

QString TfrmNDLPceAchVte::GetDeleteConfirmText() const
{
    QList<int> documents;
    for (const QVariant &key : selectedKeys())
        documents << valueAs<int>(key);
    QString question = TfrmNDLPce::GetDeleteConfirmText();
    if (const QStringList declared = possiblyDeclared(side(), documents); !declared.isEmpty())
        question +=
            "\n\n" +
            Format(tr("Peut-être déjà déclaré : %s. Le registre de TVA de ce mois change, et il manquera un "
                      "numéro à la série. Un avoir annule une facture sans cela."),
                   declared.join(", "));
    if (const QStringList paid = paidAmounts(side(), documents); !paid.isEmpty())
        question += "\n\n" + Format(tr("Ce qui en est réglé restera à affecter : %s."), paid.join("; "));
    return question;
}

const TradeSide &TfrmNDLPceAchVte::side() const
{
    return IsSale() ? salesSide() : purchaseSide();
}

DefaultColumns TfrmNDLPceAchVte::defaultColumns() const
{
    DefaultColumns columns{.order = column("veNumero"), .direction = soDescending};
    for (const QString name :
         {"veNumero", "veDate", "veNom", "veEtat", "veNetPayer", "veReference", "veDocPaye"}) {
        if (IsSale() || name != "veEtat")
            columns.shown << column(name);
    }
    for (const char *name : {"veType", "veTrans", "veTransCpta", "veLivree"})
        columns.hidden << column(name);
    return columns;
}

void TfrmNDLPceAchVte::RowChanged()
{
    TfrmNDLPce::RowChanged();
    const bool none = CurrentKind() == -1;
    transferred_ = none || valueAs<bool>(headerValue("veTrans"));
    inAccounting_ = none || valueAs<bool>(headerValue("veTransCpta"));
    deliveryState_ = none ? QString(DeliveryState::Totally) : valueAs<QString>(headerValue("veLivree"));
}

bool TfrmNDLPceAchVte::IsOrderDelivered() const
{
    return TVyPceAchVteComm::IsEtatLivre(deliveryState_);
}

void TfrmNDLPceAchVte::NotifyDataChanged()
{
    screensOf(side()).announceBalances(Handle());
}

// The header

void TfrmNDLPceAchVte::CreateControls()
{
    TfrmNDLPce::CreateControls();
    const SettlementScreens &screens = screensOf(side());
    const auto followCode = [this](TEButtonEdit &edit) {
        constexpr int CodeLength = 10;
        edit.SetEditFormat(ecUpperCase, CodeLength);
        connect(&edit, &QLineEdit::textChanged, this, guardedSlot([this] { ThirdPartyChanged(); }));
    };
    TEAction *apply = InitAction(
        ActionList(), {"actApplyFilter", LoadText(ApplyFilter), Picture::Refresh, [this] { Refresh(); }});

    using namespace Form;
    addToHeader(Group{LoadText(FilterHeading),
                      Row{make(LoadText(PeriodLabel), period_).named("period"),
                          make(LoadText(Text::From), from_).named("from"),
                          make(LoadText(Text::To), to_).named("to"), spacer()},
                      Row{lookup({}, screens.thirdPartyForm)
                              .caption(LoadText(screens.thirdPartyName))
                              .named("thirdParty")
                              .into(thirdParty_)
                              .with<TEButtonEdit>(followCode),
                          make({}, thirdPartyName_).named("thirdPartyName").stretch(), button(*apply)}});
    period_->linkDates(*from_, *to_);
}

void TfrmNDLPceAchVte::ThirdPartyChanged()
{
    thirdPartyName_->SetValue(storedPartyName(side(), thirdParty_->text().trimmed()));
}

void TfrmNDLPceAchVte::SetThirdPartyFilter(const QString &code)
{
    thirdParty_->SetText(code);
    RefreshList();
}

void TfrmNDLPceAchVte::OpenList()
{
    MarkedConditions conditions(ListTemplate()->Filter(), "FiltreAvance");
    conditions.clear();
    conditions.addRange(column("veDate"), from_->Date(), to_->Date());
    if (const QString code = thirdParty_->text().trimmed(); !code.isEmpty())
        conditions.add(column("veTiersID"), foEqual, code);
    TfrmNDLPce::OpenList();
}

// Commands

void TfrmNDLPceAchVte::BuildActions()
{
    TfrmNDLPce::BuildActions();
    addWorkflowActions();
    addThirdPartyActions();
}

void TfrmNDLPceAchVte::addWorkflowActions()
{
    const SideCommands &words = IsSale() ? SalesCommands : PurchaseCommands;
    const DocumentListCommands &dialogs = documentListCommands();
    const int deliveryForm = kindOf(DocRole::OrderDelivery);

    const auto transform = [this, &dialogs] {
        if (currentDocumentExists()) {
            dialogs.transform(*this);
            Refresh();
        }
    };
    const auto deliver = [this, deliveryForm] {
        if (currentDocumentExists())
            openScreen(deliveryForm, {.key = GetKey()});
    };
    const auto group = [this, &dialogs] {
        dialogs.groupDeliveryNotes(*this);
        Refresh();
    };
    const auto mayCreate = [this] { return userMayOnKind(CurrentKind(), RightBit::Create); };

    for (const ActionSpec &action :
         {actionFor(
              "actMail", {Text::SendByMail, Picture::MailTo}, [this] { mail(); },
              enabledWhen([this] { return CurrentKind() != -1; })),
          actionFor("actTransfert", {Text::Transform, Picture::TransfertDoc}, transform,
                    enabledWhen([this] { return canTransform(); })),
          actionFor("actLivrer", words.deliver, deliver, enabledWhen([this] { return canDeliver(); })),
          actionFor("actRegroup", words.group, group, enabledWhen(mayCreate))})
        AddAction(action);
}

void TfrmNDLPceAchVte::addThirdPartyActions()
{
    using enum DocRole;
    const SideCommands &words = IsSale() ? SalesCommands : PurchaseCommands;

    const auto settle = [this] {
        if (currentDocumentExists())
            SettleDocument(*this, valueAs<int>(GetKey()), IsSale());
    };
    const auto open = [this] {
        if (currentDocumentExists())
            openScreen(ThirdPartyScreenId(side(), currentThirdParty()), {.key = currentThirdParty()});
    };
    const auto history = [this, &words] {
        if (currentDocumentExists())
            showHistory(*this, words.historyScreen, {.thirdParty = currentThirdParty()});
    };
    const auto isPayable = [this] {
        const DocumentKind *kind = findDocumentKind(CurrentKind());
        return kind && kind->isPayable();
    };
    const auto hasRow = [this] { return CurrentKind() != -1; };

    for (const ActionSpec &action :
         {actionFor("actRegler", words.settle, settle, enabledWhen(isPayable)),
          actionFor("actClient", words.thirdParty, open, enabledWhen(hasRow)),
          actionFor("actHistoClient", words.history, history, enabledWhen(hasRow))})
        AddAction(action, {.group = TNavigatorFormAction::SideBarOnly});
}

bool TfrmNDLPceAchVte::canTransform() const
{
    // `CanDuplicate` refuses corrective invoices, and stands for the rights.
    return TVyPceAchVte::CanTransfer(CurrentKind(), transferred_) &&
           (currentIs(DocRole::DepositInvoice) || CanDuplicate());
}

bool TfrmNDLPceAchVte::canDeliver() const
{
    return currentIs(DocRole::Order) && userMayOnKind(CurrentKind(), RightBit::Create) && CanDuplicate() &&
           !transferred_ && !IsOrderDelivered();
}

QString TfrmNDLPceAchVte::currentThirdParty() const
{
    return valueAs<QString>(StoredDocuments(side()).value("veTiersID", valueAs<int>(GetKey())));
}

void TfrmNDLPceAchVte::mail()
{
    const QVariant key = keyOfRow(rowInHand());
    if (!DocumentExists(DocumentFamily(), key))
        return Refresh();
    const QVariantList stored = StoredDocuments(side()).row("veNumero, veMail", valueAs<int>(key));
    const auto number = valueAs<QString>(stored.value(0));
    SelectedRecords document{.table = side().documentTable, .keyColumn = column("veID"), .keys = {key}};
    if (const int count = Grid().SelectedCount(); count > 1)
        document.inWords = Format(tr("Des %d pièces sélectionnées, une seule est envoyée : %s %s"), count,
                                  findDocumentKind(GetPrintFormId())->name(), number);
    MailPrintScreen(GetPrintFormId(), {SelectedRecords::PrintParameter, "DocDu", "DocAu"},
                    {QVariant::fromValue(document), number, number}, valueAs<QString>(stored.value(1)));
}
