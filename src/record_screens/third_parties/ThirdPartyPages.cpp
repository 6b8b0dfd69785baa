// The pages of the form of a third party.

#include "record_screens/third_parties/ThirdPartyForm.h"

#include "controls/commands/BarLists.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/FilePickers.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"
#include "record_screens/FormParts.h"
#include "record_screens/third_parties/ContactsGrid.h"
#include "settlements/third_parties/ThirdParty.h"

using namespace Form;

namespace {

constexpr TextId WebSite{10399};
constexpr TextId IntraCommunityNumber{10404};
constexpr TextId TaxNumber{10405};
constexpr TextId DeliveryAddress{10424};
constexpr TextId BillingAddress{10425};
constexpr TextId SupplierAddress{10426};
constexpr TextId DispatchAddress{10427};
constexpr TextId LeadTime{10431};
constexpr TextId LeadTimeInDays{12432};
constexpr TextId CompanyNumbers{12433};
constexpr TextId WebPassword{12435};
constexpr TextId Blocked{12436};
constexpr TextId Blocking{12437};
constexpr TextId KindOfTaxNumber{12438};
constexpr TextId KindOfTaxNumberHint{12445};

constexpr int CustomerAccountsFilter = 3;
constexpr int SupplierAccountsFilter = 0;

// Widths, in digits
constexpr int Short = 6;
constexpr int Amount = 11;
constexpr int List = 18;

Item records(const QString &name, int screenId, const QString &table, const QString &key,
             const QString &shown)
{
    return dropDown(name, {.listId = screenId, .table = table, .keyColumn = key, .displayColumn = shown})
        .width(List);
}

Item amountLabel(const QString &name, const QString &caption, TELabel *&label)
{
    return make(caption, label).named(name).width(Amount).with<TELabel>([](TELabel &made) {
        made.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    });
}

} // namespace

Item TfrmNDFTiers::column(const QString &name) const
{
    return field(party().ColumnName(name));
}

Item TfrmNDFTiers::header()
{
    const Item family = IsSupplier()
                            ? records("foffID", RecordType::SupplierFamily, "FamFour", "ffID", "ffLib")
                            : records("clfcID", RecordType::CustomerFamily, "FamCli", "fcID", "fcLib");
    return Stack{
        Row{column("ID"), titleLookup(party().ColumnName("Civilite")), column("Nom")},
        Row{family, column("LangueID").width(Amount),
            column("RE").caption(::tr("Recargo de Equivalencia")).into(surcharge_).when(!IsSupplier())}};
}

Item TfrmNDFTiers::detailsPage()
{
    const Item copy = button(">>", [this] { party().CopyAddressToDelivery(); })
                          .named("actExecuteFact2Livr")
                          .hint(::tr("Copier cette adresse dans celle de droite"))
                          .with([](QWidget &made) { made.setFixedWidth(made.fontMetrics().height() * 2); });
    const Item blocking = Group{LoadText(Blocking), column("Bloque").caption(LoadText(Blocked)).wide()};
    const Item figures =
        IsProspect() ? Item() : Stack{balanceGroup(), ageingGroup(), blocking.when(!IsSupplier())}.stretch(0);
    return Page{::tr("Détail"), Row{Stack{billingGroup(), companyGroup()}.stretch(),
                                    Stack{spacer(), copy, spacer(), spacer()}.stretch(0),
                                    Stack{deliveryGroup(), termsGroup()}.stretch(), figures}};
}

Item TfrmNDFTiers::billingGroup() const
{
    return Group{LoadText(IsSupplier() ? SupplierAddress : BillingAddress), addressLines(party().GetPrefix()),
                 column("Web").as<TEHyperLinkEdit>().caption(LoadText(WebSite))};
}

Item TfrmNDFTiers::deliveryGroup()
{
    const auto formOfKind = [formId = party().GetContactNavigatorType()](QObject *, LookupPurpose purpose) {
        return purpose == LookupPurpose::OpenRecord ? formId : 0;
    };
    const LookupSpec contacts{.listId = RecordType::Contact,
                              .refreshAfterPick = true,
                              .filterId = party().GetTiersKind(),
                              .onGetListId = formOfKind};
    return Group{LoadText(IsSupplier() ? DispatchAddress : DeliveryAddress),
                 addressLines(party().GetPrefix() + "Livr", "fldLivr"),
                 Row{lookup(party().ColumnName("LivrcoID"), contacts)
                         .caption(::tr("Contact"))
                         .width(Short)
                         .into(deliveryContact_),
                     shown("fldmrLibelle").noCaption().width(Amount).stretch()}};
}

Item TfrmNDFTiers::companyGroup() const
{
    return Group{LoadText(CompanyNumbers), column("CIF").caption(LoadText(TaxNumber)).width(List),
                 column("TypeCIF")
                     .caption(LoadText(KindOfTaxNumber))
                     .width(List)
                     .stretch()
                     .hint(LoadText(KindOfTaxNumberHint)),
                 column("NII").caption(LoadText(IntraCommunityNumber)).width(List)};
}

Item TfrmNDFTiers::termsGroup() const
{
    const Item terms =
        records(party().ColumnName("mrID"), RecordType::PaymentTerms, "ModeReg", "mrID", "mrLibelle")
            .stretch();
    if (IsSupplier())
        return Stack{
            Group{::tr("Règlement"), terms},
            Group{LoadText(LeadTime), column("Delais").as<TESpinEdit>().caption(LoadText(LeadTimeInDays))}};
    return Group{::tr("Règlement"), terms,
                 column("Jour")
                     .caption(::tr("Jour de paiement"))
                     .width(Short)
                     .hint(::tr("Le jour du mois, s'il diffère de celui du mode de règlement"))
                     .when(!IsProspect()),
                 records("clrpID", RecordType::Representative, "Representant", "rpID", "rpNom").stretch()};
}

Item TfrmNDFTiers::accountingGroup()
{
    const int accounts = IsSupplier() ? SupplierAccountsFilter : CustomerAccountsFilter;
    return Group{
        ::tr("Comptabilité"),
        accountingLookup(party().ColumnName("Compte"), Screen::Account, accounts).width(List).into(account_),
        column("TypeCompta").width(List), column("Remise").width(Short), column("DPP").width(Short)};
}

Item TfrmNDFTiers::balanceGroup()
{
    const bool hasCredit = !IsSupplier();
    return Group{::tr("Encours"), column("EncoursM").width(Amount).when(hasCredit),
                 column("SoldeInit").width(Amount).when(hasCredit),
                 amountLabel("lblTiersEncoursInfo", ::tr("Solde actuel"), balance_).bold(),
                 amountLabel("lblDepass", ::tr("Dépassement"), overrun_).when(hasCredit)};
}

Item TfrmNDFTiers::ageingGroup()
{
    struct Line {
        DueAge age;
        const char *name;
        const char *caption;
    };
    static constexpr Line lines[] = {
        {DueAge::NotYetDue, "lblTotEchFact", QT_TR_NOOP("Facturé:")},
        {DueAge::CreditNotes, "lblTotEchAvoirs", QT_TR_NOOP("Avoirs:")},
        {DueAge::Overdue, "lblTotEchu", QT_TR_NOOP("Total échu:")},
        {DueAge::LastMonth, "lblTot1Mois", QT_TR_NOOP("Dont à 1 mois:")},
        {DueAge::MonthBefore, "lblTot2Mois", QT_TR_NOOP("Dont à 2 mois:")},
        {DueAge::Older, "lblTotPlus2Mois", QT_TR_NOOP("Dont à plus de 2 mois:")},
    };
    // The builder fills in the labels later, so the list may not move.
    ageing_.reserve(std::size(lines));
    Items items;
    for (const Line &line : lines) {
        items.push_back(
            amountLabel(line.name, ::tr(line.caption), ageing_.emplaceBack(line.age, nullptr).second));
        if (line.age == DueAge::Overdue)
            items.back() = items.back().with([](QWidget &label) {
                QPalette navy;
                navy.setColor(QPalette::WindowText, Qt::darkBlue);
                label.setPalette(navy);
            });
    }
    return Group{::tr("Echéances"), items, shown("fldBonPayeur").noCaption().wide().bold()};
}

Item TfrmNDFTiers::managementPage()
{
    constexpr int AccountNumber = 14, Iban = 32;
    return Page{::tr("Gestion"), accountingGroup(),
                Group{::tr("Banque"), column("NomBnq").width(Iban), column("Agence").width(Short),
                      column("Guichet").width(Short), column("CleRIB").width(Short),
                      column("CpteRIB").width(AccountNumber)},
                Group{::tr("IBAN et BIC"), column("IBAN").width(Iban), column("BIC").width(AccountNumber)}};
}

Item TfrmNDFTiers::contactsPage()
{
    contacts_ = new TDBGContacts(*this, party());
    QWidget *bar = CreateBarDockFromMenu(*contacts_, contacts_->menu(),
                                         {.showCaptions = true, .manager = &GetBarManager()});
    return Page{::tr("Contacts"), control(bar).wide().stretch(),
                control(contacts_).named("dbgContacts").grow()};
}

Item TfrmNDFTiers::otherPage() const
{
    const bool buysOnTheWeb = GetFormId() == RecordType::Customer && GetAppOptions().IsWebLogActive();
    const auto offerFiles = [](TEFileOpenEdit &edit) { edit.InitButtons(GetAppVars().DocumentFileFilter); };
    return Page{::tr("Divers"),
                Group{::tr("Document associé"),
                      column("Fichier").as<TEFileOpenEdit>().with<TEFileOpenEdit>(offerFiles)},
                Group{::tr("Boutique en ligne"), column("WebPassWord").caption(LoadText(WebPassword))}.when(
                    buysOnTheWeb)};
}
