#pragma once

// The three modal dialogs on the VAT codes of a sales or purchase document. What they change is saved with
// it.

#include "foundation/installation/NumberedTexts.h"

class TVyPceAchVte;

inline constexpr TextId UpdateRatesCommand{12779};

/// Whether it has VAT codes, and neither the accounts nor another document rely on them.
bool VATChangeAllowed(const TVyPceAchVte &document);

/// Shows base and taxes by code, and offers `updateVatRates`.
void showVatRecap(TVyPceAchVte &document);
/// Lets the user choose the codes that take the company's present rates.
void updateVatRates(TVyPceAchVte &document);
/// Lets the user replace codes by others in all lines.
void exchangeVatCodes(TVyPceAchVte &document);
