#pragma once

// The payments that go with a corrective invoice. All of this runs inside the caller's transaction, takes no
// lock on the documents or their due dates, keeps their stored paid states right, and throws on failure.

#include "platform/values/Currency.h"

struct TradeSide;

/// Settles as much as is open of both an invoice and a credit note by a payment of 0, dated today. False
/// when there was nothing.
bool netDocuments(const TradeSide &side, const QString &party, int invoice, int creditNote);

/// Whether nothing but credit has settled any of its due dates, which a save of a corrective invoice renews.
bool isSettledByCreditAlone(const TradeSide &side, int document);

/// Deletes the payments of 0 that are allocated to both.
void undoNetting(const TradeSide &side, int invoice, int creditNote);

/// What has been paid of one document's deposit goes to the deposit of the other. False when nothing has.
bool moveDepositPayments(const TradeSide &side, int from, int to);
