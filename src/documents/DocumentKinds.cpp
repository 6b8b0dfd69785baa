#include "documents/DocumentKinds.h"

#include "foundation/options/ProductOptions.h"
#include "foundation/tools/TextTools.h"

namespace {

using namespace DocType;
using enum DocFamily;
using enum StockEffect;
using Role = DocRole;

constexpr KindFlagSet Moves = kfPostsStock | kfMovesFollowDate;
constexpr KindFlagSet Invoices = Moves | kfInvoice | kfScheduleActions;
constexpr KindFlagSet Credits = Moves | kfInvoice | kfCredit;
constexpr KindFlagSet Deposits = Moves | kfNoCreditWarning;

// clang-format off
constexpr DocumentKind Kinds[] = {
    // type, family, role, first number, stock posting and its effect, flags, deposit link
    {SalesQuote,            Sales,     Role::Quote,             TextId{11492}, spNone,             None,   {}},
    {SalesOrder,            Sales,     Role::Order,             TextId{11593}, spSalesOrder,       Raises, kfPostsStock | kfTakesDeposits, "veLinkAcComm"},
    {SalesOrderDelivery,    Sales,     Role::OrderDelivery,     TextId{11593}, spSalesOrder,       Raises, Moves | kfTakesDeposits,        "veLinkAcComm"},
    {SalesDeliveryNote,     Sales,     Role::DeliveryNote,      TextId{11594}, spSalesDelivery,    Lowers, Moves | kfTakesDeposits,        "veLinkAcBL"},
    {SalesReturnNote,       Sales,     Role::ReturnNote,        TextId{11595}, spSalesReturn,      Raises, Moves,                          "veLinkAcBL"},
    {SalesInvoice,          Sales,     Role::Invoice,           TextId{11493}, spSalesInvoice,     Lowers, Invoices | kfTakesDeposits,     "veLinkAcFact"},
    {SalesCorrective,       Sales,     Role::Corrective,        TextId{12253}, spSalesInvoice,     Lowers, Invoices | kfTakesDeposits,     "veLinkAcFact"},
    {SalesCreditNote,       Sales,     Role::CreditNote,        TextId{11494}, spSalesReturn,      Raises, Credits},
    {DepositInvoice,        Sales,     Role::DepositInvoice,    TextId{11499}, spNone,             None,   Deposits,                       "veLinkAcFact"},
    {DepositCreditNote,     Sales,     Role::DepositCreditNote, TextId{11500}, spNone,             None,   Deposits | kfCredit,            "veLinkAcFact"},

    {StockEntry,            Stock,     Role::StockEntry,        TextId{11598}, spStockDocument,    Raises, Moves},
    {StockExit,             Stock,     Role::StockExit,         TextId{11599}, spStockDocument,    Lowers, Moves},

    {PurchaseQuote,         Purchases, Role::Quote,             TextId{11813}, spNone,             None,   Moves},
    {PurchaseOrder,         Purchases, Role::Order,             TextId{12000}, spPurchaseOrder,    Raises, Moves | kfScheduleActions},
    {PurchaseOrderDelivery, Purchases, Role::OrderDelivery,     TextId{12000}, spPurchaseOrder,    Raises, Moves},
    {PurchaseDeliveryNote,  Purchases, Role::DeliveryNote,      TextId{12001}, spPurchaseDelivery, Raises, Moves | kfScheduleActions},
    {PurchaseReturnNote,    Purchases, Role::ReturnNote,        TextId{12002}, spPurchaseReturn,   Lowers, Moves},
    {PurchaseInvoice,       Purchases, Role::Invoice,           TextId{12003}, spPurchaseInvoice,  Raises, Invoices},
    {PurchaseCorrective,    Purchases, Role::Corrective,        TextId{12254}, spPurchaseInvoice,  Raises, Invoices},
    {PurchaseCreditNote,    Purchases, Role::CreditNote,        TextId{12004}, spPurchaseReturn,   Lowers, Credits},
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
