#pragma once

// A document keeps the VAT rates that it was saved with, and a copy takes them over. What is told here is
// where the company has changed them since.

#include <QList>

class TVyPceAchVte;

struct FormerRates {
    QList<int> codes;        ///< those that have another rate by now
    QList<int> emptiedCodes; ///< those that have none any more: with 0 %, the goods would go out untaxed

    bool isEmpty() const { return codes.isEmpty() && emptiedCodes.isEmpty(); }
};
FormerRates formerRatesOf(const TVyPceAchVte &document);

/// Whether `document` is to have the company's present rates. Credit notes, corrections and what has been
/// delivered keep those of their day, and so does a month that is over: new rates begin with a month.
bool needsPresentRates(const TVyPceAchVte &document);
