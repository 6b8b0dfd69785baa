#pragma once

// The product's repair tools. Each runs on the program's database with nobody else in it, and is one
// transaction: after a failure, which it throws or answers with false, nothing has changed.

#include "settlements/third_parties/Balances.h"

/// Writes again the allocations whose payment belongs to another third party than their document.
bool recalcAllocations(TAppDatabase &database, const TradeSide &side, TaskProgress &progress);

/// Sets every counter to what follows the highest key, document number or code in use. A counter of numbers
/// or codes stays in its own series, whatever has been typed by hand: from AR00012 on, neither NEGRO70 nor
/// ZINC counts. One without any code in use stays as it is.
///
/// Without such a counter, codes are compared by what precedes their trailing digits, then by those as a
/// number: FA9 and FA10 give FA11, FA23-950 and FA24-003 give FA24-004.
bool recalcCounters(TAppDatabase &database, TaskProgress &progress);

/// Before a purge: notes each kind's highest number up to that day, which `recalcCounters` then counts as in
/// use. Throws on failure.
void noteNumbersUpTo(TAppDatabase &database, QDate limit);

/// Throws all stock moves and figures away and makes them anew from the documents, oldest first. The moves
/// of purged documents stay at their date and order, and are valued anew.
bool regenerateStock(TAppDatabase &database, TaskProgress &progress);

void registerProductRepairTools();
