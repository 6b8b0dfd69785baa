#pragma once

#include "documents/trade/Goods.h"
#include "platform/values/Value.h"

class TAppDatabase;
class TVyPceAchVte;

// Which bills hold the goods of the notes: a row of `PceVenFact` says how much of one line of a delivery or
// return note stands on a bill. What another bill holds already, and what is on none, are questions to that
// table alone.
//
// It follows from the lines of the bills, and only in `followBilledGoods`. `vlQteBL` says how much of such a
// line notes have moved; after each save of a bill its rows are brought in step with that:
//
// - What it has less than before is on no bill until another one takes it.
// - What it has more, it takes of goods that are on no bill: those that its pasted lines had on another one,
//   then those of `BilledNotes`, the notes that it is made of or that the user has named.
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
/// What no bill holds of them. Below zero for what has been taken back within a note.
QList<NoteGoods> unbilledGoods(const TradeSide &side, const QString &condition,
                               const QVariantList &values = {});

/// Without what adds up to nothing.
GoodsByArticle sumOf(const QList<NoteGoods> &goods);

/// The condition for the lines of notes whose goods the pasted lines of `bill` have brought from another one.
QString isPastedInto(const TVyPceAchVte &bill);

/// Inside the transaction of a save, after the lines have been written. Throws on failure, as all of these
/// do.
void followBilledGoods(const TVyPceAchVte &document);
/// After that: the open ones of `BilledNotes` are done with, but for those of which nothing is on a bill.
void closeBilledNotes(const TVyPceAchVte &bill);
/// An open note is done with, since `bill` has its goods.
void closeNote(const TradeSide &side, int note, int bill);
/// Before the lines of a note or bill are deleted.
void forgetBilledGoods(const TVyPceAchVte &document);

/// For companies from before there was the table.
void fillBilledGoods(TAppDatabase &database);
