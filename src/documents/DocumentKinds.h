#pragma once

// The kinds of document. What differs between them is the one table in DocumentKinds.cpp.

#include "foundation/installation/NumberedTexts.h"

#include <span>

/// The type codes: stored in the headers, and the `NavigatorType` of the classes.
namespace DocType {
enum : int {
    SalesQuote = 10,
    SalesInvoice = 11,
    SalesCreditNote = 12,
    DepositInvoice = 37,
    DepositCreditNote = 38,
    SalesOrder = 39,
    SalesOrderDelivery = 40, ///< stored as `SalesOrder`
    SalesDeliveryNote = 41,
    SalesReturnNote = 42,
    StockEntry = 43,
    StockExit = 44,
    PurchaseQuote = 52,
    PurchaseOrder = 53,
    PurchaseDeliveryNote = 54,
    PurchaseReturnNote = 55,
    PurchaseInvoice = 56,
    PurchaseCreditNote = 57,
    PurchaseOrderDelivery = 58, ///< stored as `PurchaseOrder`
    SalesCorrective = 63,
    PurchaseCorrective = 64,
};
} // namespace DocType

enum class DocFamily { Sales = 0, Stock = 1, Purchases = 2 };

/// What a kind is, whichever its side.
enum class DocRole {
    Quote,
    Order,
    OrderDelivery,
    DeliveryNote,
    ReturnNote,
    Invoice,
    Corrective,
    CreditNote,
    DepositInvoice,
    DepositCreditNote,
    StockEntry,
    StockExit,
};

enum KindFlag {
    // Of the kind
    kfMovesFollowDate = 0x004, ///< a new date takes the stock moves along
    kfPostsStock = 0x008,
    kfInvoice = 0x010,         ///< its lines tell what delivery or return notes have moved already
    kfCredit = 0x080,          ///< edited with positive figures, stored with the opposite sign
    kfTakesDeposits = 0x200,   ///< deposit documents can be attached to it
    kfScheduleActions = 0x400, ///< its due dates can be inserted, deleted and settled
    // Of one object
    kfNoCreditWarning = 0x001,
    kfRegenerateMoves = 0x020, ///< the save writes every stock move anew
    kfNoChronologyCheck = 0x100,
};
using KindFlagSet = QFlags<KindFlag>;
Q_DECLARE_OPERATORS_FOR_FLAGS(KindFlagSet)

/// Where the documents of a family are stored.
struct DocumentTables {
    const char *header;
    const char *lines;
    const char *headerPrefix;
    const char *linePrefix;
    const char *sideLetter; ///< of their stock moves
};
const DocumentTables &tablesOf(DocFamily family);

struct DocumentKind {
    int type;
    DocFamily family;
    DocRole role;
    TextId firstNumber;
    int stockMoveKind; ///< for the stock engine; -1 posts nothing
    int stockSign;     ///< of what a positive quantity does to the stock, or to the ordered quantity
    KindFlagSet flags;
    const char *depositLink = ""; ///< the column by which a deposit document is attached to this kind

    template <class... Roles>
    bool is(Roles... roles) const
    {
        return ((role == roles) || ...);
    }
    bool isOrder() const { return is(DocRole::Order, DocRole::OrderDelivery); }
    bool isDeposit() const { return is(DocRole::DepositInvoice, DocRole::DepositCreditNote); }
    /// It has due dates for its whole amount, and a paid state.
    bool isOwed() const { return flags.testFlag(kfInvoice) || isDeposit(); }
    /// Goods go back.
    bool isReturn() const { return is(DocRole::ReturnNote, DocRole::CreditNote); }
    int storedType() const;
    /// As lists and messages call it.
    QString name() const;
};

/// Within a family, in the order in which lists offer them.
std::span<const DocumentKind> documentKinds();
/// Both give null when there is none.
const DocumentKind *findDocumentKind(int type);
const DocumentKind *findDocumentKind(DocFamily family, DocRole role);

struct NamedDocType {
    QString name;
    int type;
};
using TStringListNomDoc = QList<NamedDocType>;

/// The stored kinds of a family; empty for a number that is none.
TStringListNomDoc GetListNomDoc(DocFamily family);
/// An order being delivered finds its order; -1 when the type isn't listed.
int IndexOfType(const TStringListNomDoc &list, int type);
bool IsTypeEnabled(int type);
