#pragma once

#include "accounting/conversion/Selection.h"
#include "accounting/entries/Ledger.h"

namespace accounting {

/// " FROM … WHERE …": the payments of that side that the selection takes, with or without a bank.
QString paymentsFrom(const TradeSide &side, const Selection &selection, bool withBank = true);

/// Adds an entry between third party and bank for each selected payment of that side, by bank and date, and
/// gives their keys. One without a bank or without an amount has no entry.
///
/// Nothing is locked or marked. Throws when the company can't be read.
QList<int> TransferPaymentsToCpta(const TradeSide &side, const Selection &selection, TComptaInfo &ledger,
                                  const Advance &advance = {});

} // namespace accounting
