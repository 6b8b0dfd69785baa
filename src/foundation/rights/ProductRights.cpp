#include "foundation/rights/ProductRights.h"

#include "foundation/SharedTexts.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/values/Collation.h"

namespace {

struct DeclaredRight {
    int id;
    TextId caption;
    int defaultValue;
};

struct DeclaredGroup {
    std::vector<TextId> path; ///< The captions of the group and of those above it, outermost first.
    std::vector<DeclaredRight> rights;
};

std::vector<DeclaredGroup> catalogue()
{
    using namespace Right;
    using RightBit::Access, RightBit::Screen;
    constexpr TextId Companies{12384};
    constexpr TextId Data{11480};
    constexpr TextId Documents{12391};
    constexpr TextId Sales{12392};
    constexpr TextId Purchases{12393};
    constexpr TextId Stock{12394};
    constexpr TextId Operations{12395};
    constexpr TextId Payments{12417};
    // clang-format off
    return {
        {{Companies}, {
            {NewCompany,                 TextId{12385}, Access},
            {CopyCompany,                TextId{12386}, Access},
            {DeleteCompany,              TextId{12387}, Access}}},
        {{Data}, {
            {Articles,                   TextId{11481}, Screen},
            {Banks,                      TextId{11482}, Screen},
            {Customers,                  TextId{11483}, Screen},
            {Suppliers,                  TextId{11484}, Screen},
            {Contacts,                   TextId{12420}, Screen},
            {ThirdPartyHistory,          TextId{11485}, Access},
            {PaymentMethods,             TextId{11486}, Screen},
            {Users,                      TextId{11487}, Screen},
            {ReferenceTables,            TextId{12390}, Screen}}},
        {{Documents, Sales}, {
            {SalesQuotes,                TextId{12862}, Screen},
            {SalesOrders,                TextId{12863}, Screen},
            {DeliveryNotes,              TextId{12864}, Screen},
            {SalesReturns,               TextId{12865}, Screen},
            {SalesInvoices,              TextId{12866}, Screen},
            {SalesCreditNotes,           TextId{12867}, Screen},
            {DepositCreditNotes,         TextId{12868}, Screen},
            {DepositInvoices,            TextId{12869}, Screen},
            {SalesCorrectiveInvoices,    TextId{12893}, Screen}}},
        {{Documents, Purchases}, {
            {PurchaseQuotes,             TextId{12870}, Screen},
            {PurchaseOrders,             TextId{12871}, Screen},
            {ReceiptNotes,               TextId{12887}, Screen},
            {PurchaseReturns,            TextId{12888}, Screen},
            {PurchaseInvoices,           TextId{12889}, Screen},
            {PurchaseCreditNotes,        TextId{12890}, Screen},
            {PurchaseCorrectiveInvoices, TextId{12894}, Screen}}},
        {{Documents, Stock}, {
            {StockEntries,               TextId{12891}, Screen},
            {StockExits,                 TextId{12892}, Screen}}},
        {{Operations}, {
            {PeriodicInvoicing,          TextId{12396}, Access},
            {Restocking,                 TextId{12397}, Access},
            {Remittances,                TextId{12398}, Access},
            {AccountingTransfer,         TextId{12399}, Access},
            {Statistics,                 TextId{12416}, Access}}},
        {{Payments}, {
            {CustomerPayments,           TextId{12418}, Screen},
            {SupplierPayments,           TextId{12419}, Screen}}},
        {{Text::Tools}, {
            {Backup,                     TextId{12388}, Access},
            {Restore,                    TextId{12389}, Access},
            {Import,                     TextId{12421}, Access},
            {Export,                     TextId{12422}, Access},
            {MailMerge,                  TextId{12423}, Access},
            {Options,                    TextId{12424}, Access}}},
    };
    // clang-format on
}

} // namespace

int rightBehindLinks(const QString &table)
{
    constexpr std::pair<QStringView, int> Tables[] = {{u"Client", Right::Customers},
                                                      {u"Fournisseur", Right::Suppliers},
                                                      {u"Contact", Right::Contacts},
                                                      {u"Representant", Right::ReferenceTables},
                                                      {u"Banque", Right::Banks}};
    for (const auto &[name, right] : Tables) {
        if (sameText(table, name))
            return right;
    }
    return Right::None;
}

void TAppUserVy::DefineRights()
{
    TAppUser::DefineRights();
    for (const DeclaredGroup &declared : catalogue()) {
        TAppUserRights *group = &Rights();
        for (const TextId caption : declared.path)
            group = &group->AddRight(Right::None, LoadText(caption), 0).SubRights;
        for (const auto &[id, caption, defaultValue] : declared.rights) {
            // A right of the framework is reworded where it stands: a twin would be shown but never checked.
            TAppUserRights &level = Rights().FindByID(id) ? Rights() : *group;
            level.AddRight(id, LoadText(caption), defaultValue);
        }
    }
}
