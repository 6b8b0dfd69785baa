#pragma once

// What is asked of the operations that make one sales or purchase document out of others: `CopyPce`,
// `Transfer` and `RegrouperBL` of `TVyPceAchVte`.

#include <QDate>
#include <QVariant>

#include <functional>

class TVyPceAchVte;

struct TradeCopyRequest {
    QVariant sourceKey = {};
    int sourceType = -1;
    int targetType = -1;            ///< -1: that of the source
    TVyPceAchVte *source = nullptr; ///< copied as it is, instead of being loaded
    QDate date = {};                ///< empty: that of the source
    QString number = {};            ///< empty: the next of the counter
    QString party = {};             ///< empty: that of the source
    bool rereadParty = false;       ///< the data of `party` are copied even when it is the source's
    bool withLines = true;
    bool keepPrices = false;
    bool clearDeposits = false;
    bool post = false;
    bool silent = false; ///< the copy gets `ooSilent`
};

/// How an order that has had deliveries is invoiced.
enum TransferOption {
    toCloseOrder = 1,
    toOnlyRemaining = 2,   ///< what has been delivered isn't invoiced
    toBillExcess = 4,      ///< what was delivered beyond the order gets lines of its own
    toBillUndelivered = 8, ///< a closed order is invoiced in full, though the rest will never leave
};
using TransferOptions = QFlags<TransferOption>;
Q_DECLARE_OPERATORS_FOR_FLAGS(TransferOptions)

struct TransferRequest {
    QVariant sourceKey = {};
    int sourceType = -1;
    int targetType = -1;
    QDate date = {};     ///< empty: that of the source
    QString number = {}; ///< empty: the next of the counter
    bool mergeLines = false;
    TransferOptions options = {};
    bool silent = false; ///< the target gets `ooSilent`
    /// Gets the target once it is committed; of a correction, the credit note.
    std::function<void(TVyPceAchVte &)> onCreated = {};
};

/// Which delivery notes to invoice. An empty bound is none.
struct GroupingRequest {
    bool sale = true;
    QDate invoiceDate = {};
    std::optional<QList<int>> selection = {}; ///< the keys of the notes, in place of the bounds
    QString partyFrom = {};
    QString partyTo = {};
    QDate dateFrom = {};
    QDate dateTo = {};
};

/// A document that has been made.
struct TListPce {
    int key;
    QString number;
    int type;
};
using TListPces = QList<TListPce>;
