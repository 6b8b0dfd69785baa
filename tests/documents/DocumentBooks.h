#pragma once

#include <QStringList>

class TAppDatabase;

// Checks for the books of a shop. Each gives a line for every figure that disagrees.

/// The totals of each sale and purchase against its lines and its VAT slots. A header without any line is a
/// stand-in that a test has written by hand, and is left alone.
QStringList totalsAgainstLines(TAppDatabase &books);
/// Each line has its header, and exactly the stock move that it calls for; no number is there twice.
QStringList linesAgainstMoves(TAppDatabase &books);
/// `PceVenFact` against the lines of the notes and of the bills.
QStringList billedNotesAgainstLines(TAppDatabase &books);
