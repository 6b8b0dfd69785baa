#pragma once

// Nothing is billed or credited twice in silence. An order and its notes can each be invoiced, and a note can
// be returned in parts, so the user may do it: but he is asked first. Every function throws when the database
// fails.

#include "documents/trade/BilledGoods.h"

struct TransferRequest;

/// What other bills hold of the goods that `bill` is about to bill.
QList<NoteGoods> goodsOnOtherBills(const TVyPceAchVte &bill);
/// Whether the user wants to bill these once more.
bool agreesToBillAgain(const QList<NoteGoods> &billed);
/// Takes them out of `bill`, which hasn't been saved yet. False when nothing is left to bill: once the user
/// knows that, the notes are closed.
bool leaveOutWhatIsBilled(TVyPceAchVte &bill, bool userKnows = true);
/// The invoice of an order has closed its notes, and was made of the order. What only they say is told after
/// the commit: goods beyond the order, which can be added to an invoice, other prices and carriage.
void tellWhatOnlyNotesSay(const TVyPceAchVte &invoice);

/// Whether the transformation repeats nothing, or the user wants it all the same. A silent one takes No.
bool acceptsRepetition(const TVyPceAchVte &source, const TransferRequest &request);
