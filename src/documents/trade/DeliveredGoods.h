#pragma once

#include "documents/trade/Goods.h"

class TVyPceAchVte;

// Goods that have been delivered move once and are billed once, whatever becomes of the lines that order or
// bill them:
//
// - What had been delivered of the lines that a save removes, that now have another article or have shrunk,
//   passes to the lines of the same article that are new or have grown, as if these had been typed over the
//   former ones.
// - A line that was copied, cut or dragged into another document of its kind brings it along
//   (documents/base/LineOrigin.h), but only once that other document has been saved without the line.
// - What no line takes stays delivered. An order refuses such a save. A bill tells what is on no bill any
//   more; lines that are typed later, in whichever bill of that third party, are asked about.

/// What had been delivered of the lines that `order` has lost, and that no other line takes.
GoodsByArticle deliveredWithoutLine(const TVyPceAchVte &order);
/// Gives the lines of an order what has been delivered of them. It can run any number of times before the
/// save.
void passOnDelivered(TVyPceAchVte &order);

/// What a note would deliver a second time: lines that have come from a bill of notes. Empty where nobody can
/// be asked.
QString goodsDeliveredAgain(const TVyPceAchVte &note);
/// Like `passOnDelivered`, for a note or a bill that is about to be saved, with all that has to be asked.
/// False when the save must wait; the user knows why.
bool settleDeliveredGoods(TVyPceAchVte &document);
/// After its save: further copies of a pasted line are copies of a line that is here.
void keepDeliveredGoods(const TVyPceAchVte &document);
/// Before an edit is given up: tells which lines have been moved here from documents that have been saved
/// without them, and would be nowhere.
void tellGivenUpLines(const TVyPceAchVte &document);
/// Of an open note, what a bill holds and its lines don't have any more. It would come back into stock.
GoodsByArticle billedGoodsWithoutLine(const TVyPceAchVte &note);
/// What the user is told then.
QString refusalToTakeOff(const GoodsByArticle &billed);
/// Tells which delivered goods a save or delete leaves on no bill, and the way back.
void tellUnbilled(TVyPceAchVte &bill, const GoodsByArticle &goods);
