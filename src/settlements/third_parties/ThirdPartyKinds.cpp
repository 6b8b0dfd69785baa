// Customers, prospects, suppliers and representatives.

#include "business/records/WebShopLog.h"
#include "platform/messages/Prompts.h"
#include "settlements/SharedTexts.h"
#include "settlements/third_parties/Contact.h"
#include "settlements/third_parties/KindFilter.h"
#include "settlements/third_parties/ThirdParty.h"

namespace {

constexpr TextId Prospects{3221};
constexpr TextId Family{10936};
constexpr TextId SalesDocuments{10946};
constexpr TextId Articles{10953};
constexpr TextId PurchaseDocuments{10955};
constexpr TextId NoWayBackToProspect{10959};
constexpr TextId FirstCustomerCode{11495};
constexpr TextId FirstSupplierCode{11497};
constexpr TextId FirstRepresentativeCode{11805};

const AutoNumKeys CustomerNumbers{"acnClient", FirstCustomerCode, "acUseClient"};

} // namespace

const TiersKind &TVyClient::kind() const
{
    static const TiersKind customer{.typeCode = "C",
                                    .number = 1,
                                    .caption = Text::Customers,
                                    .table = "Client",
                                    .autoNum = CustomerNumbers,
                                    .side = &salesSide(),
                                    .contactClass = &classOf<TVyContactClient>(),
                                    .webLogKind = wlCustomer};
    return customer;
}

const TiersKind &TVyProspect::kind() const
{
    static const TiersKind prospect{.typeCode = "P",
                                    .number = 2,
                                    .caption = Prospects,
                                    .table = "Client",
                                    .autoNum = CustomerNumbers,
                                    .side = &salesSide(),
                                    .contactClass = &classOf<TVyContactProspect>()};
    return prospect;
}

const TiersKind &TVyFournisseur::kind() const
{
    static const TiersKind supplier{.typeCode = "F",
                                    .number = 3,
                                    .caption = Text::Suppliers,
                                    .table = "Fournisseur",
                                    .autoNum = {"acnFournisseur", FirstSupplierCode, "acUseFourn"},
                                    .side = &purchaseSide(),
                                    .contactClass = &classOf<TVyContactFournisseur>()};
    return supplier;
}

const TiersKind &TVyRepresentant::kind() const
{
    static const TiersKind representative{
        .typeCode = "R",
        .number = 4,
        .table = "Representant",
        .autoNum = {"acnRepresentant", FirstRepresentativeCode, "acUseRepr"},
        .webLogKind = wlRepresentative};
    return representative;
}

std::unique_ptr<TVyTiersCom> createTradingParty(const QString &typeCode)
{
    if (typeCode == "C")
        return create<TVyClient>();
    if (typeCode == "P")
        return create<TVyProspect>();
    return create<TVyFournisseur>();
}

void TVyClientProspect::BindTable()
{
    TVyTiersCom::BindTable();
    EditCounterField = "clEditCntr";
    AccountCheckEnabled = true;
    refuseDeleteWhileIn("PceVenEnt", "veTiersID", SalesDocuments);
}

bool TVyClientProspect::InitNewRecord()
{
    if (!TVyTiersCom::InitNewRecord())
        return false;
    field("clType").SetAsString(GetTypeCode());
    field("clRE").SetAsBoolean(false);
    return true;
}

bool TVyClientProspect::IsKindChanged() const
{
    return State() != osInsert && field("clType").differsFromLoaded();
}

void TVyClientProspect::DoFieldChange(TAppObjField *changed)
{
    TVyTiersCom::DoFieldChange(changed);
    if (changed == &field("clfcID"))
        CheckReference(*changed, "FamCli", "fcID", Text::UnknownReference, Family);
    if (changed == &field("clType") && changed->GetAsString() == "P" && storedText(*changed) == "C") {
        changed->SetAsString("C");
        showError(FormatText(NoWayBackToProspect, code()));
    }
}

void TVyClientProspect::PrepareListTemplate(TListTemplate &list)
{
    restrictListTo(list, "clType", GetTypeCode());
}

Currency TVyClient::overrun() const
{
    const Currency limit = field("clEncoursM").GetAsCurrency(), balance = field("clSolde").GetAsCurrency();
    return !limit.isZero() && !balance.isZero() && limit < balance ? balance - limit : Currency();
}

void TVyFournisseur::BindTable()
{
    TVyTiersCom::BindTable();
    refuseDeleteWhileIn("ArticleTarifFr", "atfoID", Articles);
    refuseDeleteWhileIn("PceAchEnt", "aeTiersID", PurchaseDocuments);
    refuseDeleteWhileIn("Article", "arfoID", Articles);
}

void TVyFournisseur::DoFieldChange(TAppObjField *changed)
{
    TVyTiersCom::DoFieldChange(changed);
    if (changed == &field("foffID"))
        CheckReference(*changed, "FamFour", "ffID", Text::UnknownReference, Family);
}

void TVyRepresentant::BindTable()
{
    TVyTiersCom::BindTable();
    AddDeleteCheck({"clrpID", "Client"});
}
