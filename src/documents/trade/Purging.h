#pragma once

// What a purged sales document leaves behind. All of this runs inside the transaction of its delete, and
// throws `DatabaseError`.

class TVyPceAchVte;

/// Stands in a link between documents for one that has been purged. Unlike -1 it says that there was one, so
/// that nothing is billed, credited or deducted again; unlike its key, no later document can have it.
inline constexpr int PurgedDocument = -2;

/// Its stock moves stay at their date and order, and name no document.
void leaveStockMoves(const TVyPceAchVte &document);

/// Every link to it becomes `PurgedDocument`; the documents that hold them keep their state.
void leaveLinks(const TVyPceAchVte &document);

/// Whether that is a deposit which a purged invoice has deducted.
bool isSpentDeposit(int key);
/// Takes a deposit off the order and the note through which it reached its invoice. Their bare amount would
/// otherwise count as a deposit that is still to be deducted.
void leaveOrderAndNote(int depositKey);
