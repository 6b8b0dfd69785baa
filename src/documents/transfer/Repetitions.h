#pragma once

// Nothing is billed or credited twice in silence. An order and its notes can each be invoiced, and a note can
// be returned in parts, so the user may do it: but he is asked first. Every function throws when the database
// fails.

#include "documents/trade/DeliveredGoods.h"

#include <QStringList>

#include <optional>

class TVyPceAchVte;
struct TradeSide;
struct TransferRequest;

struct HoldingBill {
    int key;
    QString number;
};

/// The invoice of a delivery note's order, when it holds the goods of that note too.
std::optional<HoldingBill> invoiceHoldingNote(const TradeSide &side, int note);
/// Such a note is done with, as if that invoice had been made of it.
void closeNote(const TradeSide &side, int note, const HoldingBill &bill);

/// A line may have moved from the former bill of these notes to another one, which holds its goods still. The
/// user is asked whether `bill`, which is about to bill the notes again, shall bill them too; otherwise they
/// are taken out, and given back. Nothing when none is left to bill: the notes are closed.
std::optional<GoodsByArticle> leaveOutWhatIsBilled(TVyPceAchVte &bill, const QList<int> &notes);

/// Whether the transformation repeats nothing, or the user wants it all the same. A silent one takes No.
bool acceptsRepetition(const TVyPceAchVte &source, const TransferRequest &request);

/// Asks, with No as the default. Where nobody can be asked, that is the answer.
bool agreesToRepeat(const QString &question);
