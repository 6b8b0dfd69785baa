#pragma once

// The classes of the sales and purchase kinds. What tells them apart is the table in DocumentKinds.cpp; only
// orders (Orders.h), deposit documents (DepositDocuments.h) and corrective invoices behave in ways of their
// own.

#include "documents/kinds/CorrectiveInvoices.h"
#include "documents/kinds/DepositDocuments.h"
#include "documents/kinds/OrderDeliveries.h"

template <int Type>
class TradeKind : public TVyPceAchVte {
public:
    static constexpr int NavigatorType = Type;
    using TVyPceAchVte::TVyPceAchVte;
};

// clang-format off
class TVyPceVteDevis : public TradeKind<DocType::SalesQuote>           { using TradeKind::TradeKind; };
class TVyPceVteBL    : public TradeKind<DocType::SalesDeliveryNote>    { using TradeKind::TradeKind; };
class TVyPceVteBR    : public TradeKind<DocType::SalesReturnNote>      { using TradeKind::TradeKind; };
class TVyPceVteAvo   : public TradeKind<DocType::SalesCreditNote>      { using TradeKind::TradeKind; };
class TVyPceAchDevis : public TradeKind<DocType::PurchaseQuote>        { using TradeKind::TradeKind; };
class TVyPceAchBL    : public TradeKind<DocType::PurchaseDeliveryNote> { using TradeKind::TradeKind; };
class TVyPceAchBR    : public TradeKind<DocType::PurchaseReturnNote>   { using TradeKind::TradeKind; };
class TVyPceAchFact  : public TradeKind<DocType::PurchaseInvoice>      { using TradeKind::TradeKind; };
class TVyPceAchAvo   : public TradeKind<DocType::PurchaseCreditNote>   { using TradeKind::TradeKind; };
// clang-format on

/// The model of a periodic invoice can't be deleted.
class TVyPceVteFact : public TradeKind<DocType::SalesInvoice> {
public:
    using TradeKind::TradeKind;

protected:
    void BindTable() override
    {
        TradeKind::BindTable();
        AddDeleteCheck({"fpveID", "FactPerio"});
    }
};
