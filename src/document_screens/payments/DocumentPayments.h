#pragma once

// The ways from a saved document to a new payment.

class ScreenWindow;
class TVyPceAchVte;

/// Opens a payment of the oldest open due date of an invoice, deposit invoice or corrective invoice; other
/// kinds open nothing. Without such a due date the user is told, and the payment only gets the third party.
void SettleDocument(ScreenWindow &caller, int documentKey, bool sale);

/// Opens a payment by cheque of the document's deposit, on the document's date.
void proposeDepositPayment(TVyPceAchVte &document, bool modal);
