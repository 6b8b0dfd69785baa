#pragma once

#include <functional>

struct TradeSide;

/// The little that due dates and payments need of documents and remittances, which register it at start.
///
/// Each runs inside the transaction of a save, asks nobody anything, and fails that save by answering false
/// or by throwing. One that nobody has registered has nothing to do.
struct SettlementLinks {
    /// The stored due dates of a document have changed, and its paid state follows. It must take no locks,
    /// since the caller holds the document's and the third party's.
    std::function<bool(const TradeSide &side, int documentID)> refreshDocument;
    /// A stored due date is about to be deleted; whoever edits its document holds the remittances' locks.
    std::function<bool(int ehID)> removeFromRemittances;
};

SettlementLinks &settlementLinks();
