#pragma once

// How an invoice and the credit note that cancels it settle each other, and how payments follow a correction.
// What writes runs inside the caller's transaction, takes no lock on the documents or their due dates, keeps
// their stored paid states right, and throws on failure.

#include "platform/values/Currency.h"

#include <QString>

#include <optional>

class TVyPceAchVte;
struct TradeSide;

/// The document that a credit note was made to cancel. That of a correction names none, since its due dates
/// can't change: the corrective invoice takes what is left of it. `NoDocument` for all others.
int cancelledBy(const TVyPceAchVte &document);

/// A document that settles another one, and is settled by it, for as long as both are of one third party.
struct CreditPartner {
    int key;
    QString number;
    QString thirdParty;
};

/// Of a stored document: the credit note of a cancelled, corrected or corrective invoice, and the invoice
/// that a credit note cancels.
std::optional<CreditPartner> creditPartnerOf(const TVyPceAchVte &document);

/// Settles as much as is open of both an invoice and a credit note, in either order, by a payment of 0, dated
/// today. False when there was nothing.
bool netDocuments(const TradeSide &side, const QString &party, int invoice, int creditNote);

/// Whether nothing but credit has settled any of its due dates. A document with a partner gets that back when
/// it is saved.
bool isSettledByCreditAlone(const TradeSide &side, int document);

/// Deletes the payments of 0 that are allocated to both.
void undoNetting(const TradeSide &side, int invoice, int creditNote);

/// What has been paid of one document's deposit goes to the deposit of the other. False when nothing has.
bool moveDepositPayments(const TradeSide &side, int from, int to);
