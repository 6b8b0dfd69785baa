#pragma once

// The kinds of document. What differs between them is the one table in DocumentKinds.cpp.

#include "business/RecordTypes.h"
#include "business/schema/DocumentFamilies.h"
#include "documents/StockPosting.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/values/DateSense.h"

#include <span>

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

/// With what the columns of a family's headers and lines begin, and how its stock moves are marked.
struct FamilyLetters {
    const char *header;
    const char *line;
    const char *stockMove; ///< `smpeType`
};
const FamilyLetters &lettersOf(DocFamily family);

struct DocumentKind {
    int type;
    DocFamily family;
    DocRole role;
    TextId firstNumber;
    StockPosting stockMoveKind;
    StockEffect stockEffect;
    KindFlagSet flags;
    const char *depositLink = ""; ///< the column by which a deposit document is attached to this kind

    template <class... Roles>
    bool is(Roles... roles) const
    {
        return ((role == roles) || ...);
    }
    bool isQuote() const { return is(DocRole::Quote); }
    bool isOrder() const { return is(DocRole::Order, DocRole::OrderDelivery); }
    /// An invoice, or one that corrects it.
    bool isInvoice() const { return is(DocRole::Invoice, DocRole::Corrective); }
    bool isCreditNote() const { return is(DocRole::CreditNote); }
    bool isDeposit() const { return is(DocRole::DepositInvoice, DocRole::DepositCreditNote); }
    /// Its lines count as sold or bought: an invoice or a credit note, but no deposit document.
    bool isTurnover() const { return flags.testFlag(kfInvoice); }
    /// It has due dates for its whole amount, and a paid state: turnover and deposit documents.
    bool isOwed() const { return isTurnover() || isDeposit(); }
    /// Somebody pays it; a credit gives money back.
    bool isPayable() const { return isOwed() && !flags.testFlag(kfCredit); }
    /// Goods go back.
    bool isReturn() const { return is(DocRole::ReturnNote, DocRole::CreditNote); }
    /// Only the goods of a quote or an order are always still to come.
    DateSense deliverySense() const
    {
        return isQuote() || isOrder() ? DateSense::Coming : DateSense::Nearest;
    }
    int stockSign() const { return int(stockEffect); }
    int storedType() const;
    /// As lists and messages call it.
    QString name() const;
};

/// Within a family, in the order in which lists offer them.
std::span<const DocumentKind> documentKinds();
/// Both give null when there is none.
const DocumentKind *findDocumentKind(int type);
const DocumentKind *findDocumentKind(DocFamily family, DocRole role);

/// Names kinds that go together: `&DocumentKind::isOwed`.
using KindTest = bool (DocumentKind::*)() const;
/// The types that the headers of these kinds hold, in the order of the kinds.
QList<int> typesOf(DocFamily family, KindTest test);
/// The same for a statement or a criterion, as "11,63,12".
QString typeList(DocFamily family, KindTest test);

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
