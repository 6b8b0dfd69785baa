#pragma once

// A deposit that its own credit note has cancelled is still deducted, unless that credit note is attached
// too. The user may mean it, so he is only warned.

class TVyPceAchVte;

/// After `document` has taken that deposit. Throws `DatabaseError`.
void warnOfCancelledDeposit(const TVyPceAchVte &document, int deposit);
/// The same for all its deposits, after they have been carried over.
void warnOfCancelledDeposits(const TVyPceAchVte &document);

/// After `creditNote` has been made of `deposit`, when a document deducts that.
void warnOfCreditedDeposit(const TVyPceAchVte &deposit, const TVyPceAchVte &creditNote);
