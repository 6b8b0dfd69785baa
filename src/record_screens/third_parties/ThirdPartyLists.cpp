#include "record_screens/third_parties/ThirdPartyLists.h"

#include "record_screens/third_parties/PartyCommands.h"
#include "settlements/third_parties/ThirdParty.h"

namespace {

constexpr TextId ListOf{10544};
constexpr TextId WhichKind{10545};
constexpr TextId CustomersTab{10546};
constexpr TextId ProspectsTab{10547};
constexpr TextId Customers{10549};
constexpr TextId Prospects{10550};
constexpr TextId Suppliers{10551};
constexpr TextId Representatives{10553};
constexpr TextId CustomersAndProspects{10554};
constexpr TextId Contacts{10868};

constexpr int AllThirdPartiesReport = 69;

QString listCaption(TextId what)
{
    return FormatText(ListOf, LoadText(what));
}

PartyCommands commandsOf(TfrmNDList &list, const TradeSide &side)
{
    return {list, side, [&list] { return valueAs<QString>(list.GetKey()); }};
}

} // namespace

// Customers and prospects

const KindList::Kinds &TfrmNDLClient::kinds() const
{
    static const Kinds kinds{
        "clType",
        {{"C", RecordType::Customer, CustomersTab}, {"P", RecordType::Prospect, ProspectsTab}},
        WhichKind,
        AllThirdPartiesReport};
    return kinds;
}

DefaultColumns TfrmNDLClient::defaultColumns() const
{
    return {.shown = {"clID", "clCIF", "clNom", "clTel", "clFax", "clSolde", "clType"},
            .name = "clNom",
            .hidden = {"clType", "clMail"}};
}

QString TfrmNDLClient::GetCaption() const
{
    if (!kindOfTab())
        return listCaption(CustomersAndProspects);
    return listCaption(kindOfTab()->formId == RecordType::Prospect ? Prospects : Customers);
}

void TfrmNDLClient::ApplyFilterTab()
{
    KindList::ApplyFilterTab();
    UpdateCaption();
}

void TfrmNDLClient::addActionFor(bool prospects, ActionSpec spec)
{
    spec.update = [this, prospects, update = spec.update](TEAction &action) {
        const bool suits = onProspect_ == prospects;
        if (suits && update)
            return update(action);
        action.setVisible(suits);
        action.setEnabled(suits);
    };
    AddAction(std::move(spec))->Update();
}

void TfrmNDLClient::BuildActions()
{
    KindList::BuildActions();
    const PartyCommands commands = commandsOf(*this, salesSide());
    AddAction(commands.newQuote())->Update();
    for (const ActionSpec &spec : {commands.newInvoice(), commands.newPayment(), commands.reminder(),
                                   mailCommand([this] { return valueAs<QString>(currentValue("clMail")); }),
                                   commands.history(), commands.statistics()})
        addActionFor(false, spec);
    addActionFor(true, conversionCommand(Picture::TransfertClient, [this] { convertProspect(); }));
}

void TfrmNDLClient::RowChanged()
{
    KindList::RowChanged();
    const bool onProspect = kindOfRow() && kindOfRow()->formId == RecordType::Prospect;
    if (std::exchange(onProspect_, onProspect) == onProspect)
        return;
    ActionList().Update();
    if (IsActive())
        PublishActions();
}

void TfrmNDLClient::convertProspect()
{
    const auto prospect = ::create<TVyProspect>();
    prospect->setOption(ooSilent, false);
    prospect->loadsFigures = false;
    prospect->SetKeyValue(GetKey());
    if (!prospect->Refresh() || !prospect->Edit())
        return;
    prospect->field("clType").SetAsString("C");
    if (!prospect->Post())
        return;
    Refresh();
    SendMessageToAllForms(WM_DATACHANGED{Handle(), RecordType::Prospect});
}

// Suppliers

QString TfrmNDLFournisseur::GetCaption() const
{
    return listCaption(Suppliers);
}

DefaultColumns TfrmNDLFournisseur::defaultColumns() const
{
    return {.shown = {"foID", "foCIF", "foNom", "foTel", "foFax"}, .name = "foNom", .hidden = {"foMail"}};
}

void TfrmNDLFournisseur::BuildActions()
{
    TfrmNDList::BuildActions();
    const PartyCommands commands = commandsOf(*this, purchaseSide());
    for (const ActionSpec &spec :
         {commands.newQuote(), commands.newInvoice(), commands.newPayment(),
          mailCommand([this] { return valueAs<QString>(currentValue("foMail")); }), commands.history(),
          commands.statistics(),
          ActionSpec{"actContacts", LoadText(Contacts), Picture::Contact, [this] { OpenContacts(); }}})
        AddAction(spec)->Update();
}

void TfrmNDLFournisseur::OpenContacts()
{
    const int tab = objectAs<TVyTiersCom>().GetTiersKind();
    const auto turnOpenList = [tab](TfrmNavigator &list) {
        if (list.GetFilterId() != tab)
            list.SetFilterId(tab);
    };
    openScreen(Screen::listOf(RecordType::Contact), {.filterId = tab, .prepare = turnOpenList});
}

QString TfrmNDLRepresentant::GetCaption() const
{
    return listCaption(Representatives);
}
