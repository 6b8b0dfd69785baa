#pragma once

// Nothing is billed or credited twice in silence. An order and its notes can each be invoiced, and a note can
// be returned in parts, so the user may do it: but he is asked first. Every function throws when the database
// fails.

#include <QStringList>

class TVyPceAchVte;
struct TradeSide;
struct TransferRequest;

/// The invoice of a delivery note's order, when it holds the goods of that note too: its number, else empty.
QString invoiceHoldingNote(const TradeSide &side, int note);

/// Whether the transformation repeats nothing, or the user wants it all the same. A silent one takes No.
bool acceptsRepetition(const TVyPceAchVte &source, const TransferRequest &request);

/// Asks, with No as the default. Where nobody can be asked, that is the answer.
bool agreesToRepeat(const QString &question);
