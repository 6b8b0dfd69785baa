#pragma once

struct TradeSide;

/// For the purge, before the due dates of `document` go. Where a payment has used a credit of that document
/// to settle other due dates, it can't go on paying for them, and they must not be owed again: that much of
/// them is written off instead. What is open of them stays open. The balance follows. Throws `DatabaseError`.
void writeOffWhatItsCreditPaid(const TradeSide &side, int document);
