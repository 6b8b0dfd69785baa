#pragma once

#include "accounting/conversion/Selection.h"
#include "accounting/entries/Ledger.h"

namespace accounting {

/// Adds an entry for each selected invoice, credit note and deposit of that side, and gives their keys.
///
/// It books what is stored, with the rates that are stored: nothing is recomputed, locked or marked. A
/// document whose figures disagree is named in the ledger's errors. Throws when the company can't be read.
QList<int> TransferDocumentsToCpta(const TradeSide &side, const Selection &selection, TComptaInfo &ledger,
                                   const Advance &advance = {});

} // namespace accounting
