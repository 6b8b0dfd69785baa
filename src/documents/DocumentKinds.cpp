#include "documents/DocumentKinds.h"

#include "business/schema/SchemaParts.h"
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
    FamilyLetters letters;
    const schema::Choices &types; ///< those of its stored kinds, with their names
} Families[] = {
    {{"ve", "vl", "V"}, schema::SalesKinds},
    {{"se", "sl", "S"}, schema::StockKinds},
    {{"ae", "al", "A"}, schema::PurchaseKinds},
};
// clang-format on

constexpr bool isStored(const DocumentKind &kind)
{
    return kind.role != Role::OrderDelivery;
}

/// Whether the dictionary has the kinds of a family in their order here, by which they find their names.
constexpr bool agreesWithDictionary(DocFamily family)
{
    std::string_view types = Families[int(family)].types.values;
    for (const DocumentKind &kind : Kinds) {
        if (kind.family != family || !isStored(kind))
            continue;
        int type = 0;
        for (; !types.empty() && types.front() != ';'; types.remove_prefix(1))
            type = 10 * type + (types.front() - '0');
        if (type != kind.type)
            return false;
        types.remove_prefix(1);
    }
    return types.empty();
}
static_assert(agreesWithDictionary(Sales) && agreesWithDictionary(Stock) && agreesWithDictionary(Purchases),
              "business/schema/SchemaParts.h lists the kinds of document too");

template <class Test>
const DocumentKind *findKind(const Test &test)
{
    const auto found = std::ranges::find_if(Kinds, test);
    return found == std::end(Kinds) ? nullptr : found;
}

} // namespace

const FamilyLetters &lettersOf(DocFamily family)
{
    return Families[int(family)].letters;
}

int DocumentKind::storedType() const
{
    return isStored(*this) ? type : findDocumentKind(family, Role::Order)->type;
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

QList<int> typesOf(DocFamily family, KindTest test)
{
    QList<int> types;
    for (const DocumentKind &kind : Kinds)
        if (kind.family == family && isStored(kind) && (kind.*test)())
            types << kind.type;
    return types;
}

QString typeList(DocFamily family, KindTest test)
{
    QStringList types;
    for (const int type : typesOf(family, test))
        types << QString::number(type);
    return types.join(',');
}

TStringListNomDoc GetListNomDoc(DocFamily family)
{
    if (size_t(family) >= std::size(Families))
        return {};
    const QStringList names = ListToStrings(LoadText(TextId(Families[int(family)].types.captions)));
    TStringListNomDoc list;
    int position = 0;
    for (const DocumentKind &kind : Kinds) {
        if (kind.family != family || !isStored(kind))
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
