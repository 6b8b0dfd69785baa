#include "documents/DocumentKinds.h"

#include "foundation/options/ProductOptions.h"
#include "foundation/tools/TextTools.h"

namespace {

using namespace DocType;
using enum DocFamily;
using Role = DocRole;

constexpr KindFlagSet Moves = kfPostsStock | kfMovesFollowDate;
constexpr KindFlagSet Invoices = Moves | kfInvoice | kfScheduleActions;
constexpr KindFlagSet Credits = Moves | kfInvoice | kfCredit;
constexpr KindFlagSet Deposits = Moves | kfNoCreditWarning;

// clang-format off
constexpr DocumentKind Kinds[] = {
    // type, family, role, first number, kind and sign of the stock posting, flags, deposit link
    {SalesQuote,            Sales,     Role::Quote,             TextId{11492}, -1,  0, {}},
    {SalesOrder,            Sales,     Role::Order,             TextId{11593},  2, +1, kfPostsStock | kfTakesDeposits, "veLinkAcComm"},
    {SalesOrderDelivery,    Sales,     Role::OrderDelivery,     TextId{11593},  2, +1, Moves | kfTakesDeposits,        "veLinkAcComm"},
    {SalesDeliveryNote,     Sales,     Role::DeliveryNote,      TextId{11594},  3, -1, Moves | kfTakesDeposits,        "veLinkAcBL"},
    {SalesReturnNote,       Sales,     Role::ReturnNote,        TextId{11595},  5, +1, Moves,                          "veLinkAcBL"},
    {SalesInvoice,          Sales,     Role::Invoice,           TextId{11493},  4, -1, Invoices | kfTakesDeposits,     "veLinkAcFact"},
    {SalesCorrective,       Sales,     Role::Corrective,        TextId{12253},  4, -1, Invoices | kfTakesDeposits,     "veLinkAcFact"},
    {SalesCreditNote,       Sales,     Role::CreditNote,        TextId{11494},  5, +1, Credits},
    {DepositInvoice,        Sales,     Role::DepositInvoice,    TextId{11499}, -1,  0, Deposits,                       "veLinkAcFact"},
    {DepositCreditNote,     Sales,     Role::DepositCreditNote, TextId{11500}, -1,  0, Deposits | kfCredit,            "veLinkAcFact"},

    {StockEntry,            Stock,     Role::StockEntry,        TextId{11598}, 20, +1, Moves},
    {StockExit,             Stock,     Role::StockExit,         TextId{11599}, 20, -1, Moves},

    {PurchaseQuote,         Purchases, Role::Quote,             TextId{11813}, -1,  0, Moves},
    {PurchaseOrder,         Purchases, Role::Order,             TextId{12000},  6, +1, Moves | kfScheduleActions},
    {PurchaseOrderDelivery, Purchases, Role::OrderDelivery,     TextId{12000},  6, +1, Moves},
    {PurchaseDeliveryNote,  Purchases, Role::DeliveryNote,      TextId{12001},  7, +1, Moves | kfScheduleActions},
    {PurchaseReturnNote,    Purchases, Role::ReturnNote,        TextId{12002},  9, -1, Moves},
    {PurchaseInvoice,       Purchases, Role::Invoice,           TextId{12003},  8, +1, Invoices},
    {PurchaseCorrective,    Purchases, Role::Corrective,        TextId{12254},  8, +1, Invoices},
    {PurchaseCreditNote,    Purchases, Role::CreditNote,        TextId{12004},  9, -1, Credits},
};

constexpr struct {
    DocumentTables tables;
    TextId names; ///< of its stored kinds, in their order
} Families[] = {
    {{"PceVenEnt", "PceVenLig", "ve", "vl", "V"}, TextId{12255}},
    {{"PceStkEnt", "PceStkLig", "se", "sl", "S"}, TextId{11798}},
    {{"PceAchEnt", "PceAchLig", "ae", "al", "A"}, TextId{12480}},
};
// clang-format on

template <class Test>
const DocumentKind *findKind(const Test &test)
{
    const auto found = std::ranges::find_if(Kinds, test);
    return found == std::end(Kinds) ? nullptr : found;
}

} // namespace

const DocumentTables &tablesOf(DocFamily family)
{
    return Families[int(family)].tables;
}

int DocumentKind::storedType() const
{
    return is(Role::OrderDelivery) ? findDocumentKind(family, Role::Order)->type : type;
}

QString DocumentKind::name() const
{
    const TStringListNomDoc list = GetListNomDoc(family);
    return list.value(IndexOfType(list, type)).name;
}

std::span<const DocumentKind> documentKinds()
{
    return Kinds;
}

const DocumentKind *findDocumentKind(int type)
{
    return findKind([=](const DocumentKind &kind) { return kind.type == type; });
}

const DocumentKind *findDocumentKind(DocFamily family, DocRole role)
{
    return findKind([=](const DocumentKind &kind) { return kind.family == family && kind.role == role; });
}

TStringListNomDoc GetListNomDoc(DocFamily family)
{
    if (size_t(family) >= std::size(Families))
        return {};
    const QStringList names = ListToStrings(LoadText(Families[int(family)].names));
    TStringListNomDoc list;
    int position = 0;
    for (const DocumentKind &kind : Kinds) {
        if (kind.family != family || kind.storedType() != kind.type)
            continue;
        const QString name = names.value(position++);
        if (IsTypeEnabled(kind.type))
            list << NamedDocType{name, kind.type};
    }
    return list;
}

int IndexOfType(const TStringListNomDoc &list, int type)
{
    const DocumentKind *kind = findDocumentKind(type);
    const auto found = std::ranges::find(list, kind ? kind->storedType() : type, &NamedDocType::type);
    return found == list.end() ? -1 : int(found - list.begin());
}

bool IsTypeEnabled(int type)
{
    const DocumentKind *kind = findDocumentKind(type);
    return !kind || !kind->isDeposit() || GetAppOptionsVy().DepositsEnabled();
}
