#pragma once

#include "documents/trade/Goods.h"
#include "platform/values/Value.h"

class TAppDatabase;
class TVyPceAchVte;

// Which bills hold the goods of the notes. A row of `PceVenFact` says: of this line of a delivery or return
// note (`vfvlID`), so much (`vfQte`) stands on this bill (`vfveID`). What no row names is on no bill.
//
// The rows follow from `vlQteBL`, which says on the line of a bill how much of it notes have moved. After
// each save of a bill, `followBilledGoods` brings its rows in step with that:
//
// - It has lost a line of 5: these are on no bill until another one takes them.
// - It has got a line of 5: it takes 5 that are on no bill. First come those that a pasted line had on the
//   bill that it comes from, then those of `BilledNotes`: the notes that the bill is made of, or whose goods
//   the user has found in it.
//
// A part of `vlQteBL` can have no row: what is billed of a closed order though it never came, and what has
// been billed twice with the user's consent.

/// Of one line of a note: what one bill holds of it, or what none does.
struct NoteGoods : Goods {
    int line;
    int note;
    QString noteNumber;
    int bill;           ///< `PurgedDocument` once it has been purged, `NoDocument` for what is on none
    QString billNumber; ///< empty for either
};

/// What bills hold of the notes that meet `condition`, which is written for sales. It may name the columns of
/// their headers (`ve…`) and lines (`vl…`), and of the table (`vf…`).
QList<NoteGoods> billedGoods(const TradeSide &side, const QString &condition,
                             const QVariantList &values = {});
/// What no bill holds of them. A note with the lines 10 and -2 has both, until they are billed.
QList<NoteGoods> unbilledGoods(const TradeSide &side, const QString &condition,
                               const QVariantList &values = {});

/// Without what adds up to nothing.
GoodsByArticle sumOf(const QList<NoteGoods> &goods);

/// The condition for the lines of notes whose goods the pasted lines of `bill` have brought from another one.
QString isPastedInto(const TVyPceAchVte &bill);

/// Inside the transaction of a save, after the lines have been written. Throws on failure, as all of these
/// do.
void followBilledGoods(const TVyPceAchVte &document);
/// After that: marks the open notes of `BilledNotes` as invoiced by `bill`, even if some of their goods are
/// on no bill, of which the user is told. One of which nothing is on a bill stays open.
void closeBilledNotes(const TVyPceAchVte &bill);
/// Marks an open note as invoiced by `bill`.
void closeNote(const TradeSide &side, int note, int bill);
/// Deletes the rows of a note or bill, whose lines are about to go.
void forgetBilledGoods(const TVyPceAchVte &document);

/// Fills the table of a company that had none: mostly from the bill that each note names, else by guess.
void fillBilledGoods(TAppDatabase &database);
