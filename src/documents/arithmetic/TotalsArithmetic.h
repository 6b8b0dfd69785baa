#pragma once

// The arithmetic of a whole document: figures in, figures out.

#include "documents/arithmetic/FigureChanges.h"
#include "documents/arithmetic/VatRecap.h"

#include <QMap>

/// A discount on the whole document; either figure gives the other.
struct Reduction {
    double rate = 0;
    Currency amount = {};
};

/// What the deposit documents attached to a document come to.
struct DepositFigures {
    Currency own = {};     ///< with tax, of those attached to this document first
    Currency earlier = {}; ///< the same of those that a document before it has taken
    QMap<int, Currency> vatByCode = {};
};

/// What an article line brings to the totals.
struct LineShare {
    int vatCode = NoVatCode;
    Currency cost = {}; ///< of its whole quantity
    Currency amount = {};
};

/// What the header says.
struct DocumentTerms {
    int moneyDecimals = 2;
    Reduction discount = {};
    Reduction earlyPayment = {};
    bool amountsWin = false;   ///< the amounts of both reductions stand, and their rates follow
    Currency grossBefore = {}; ///< what the lines came to when the reductions were worked out
    Currency carriage = {};
    int carriageVatCode = NoVatCode;
    TaxRates carriageRates = {};
    bool withSurcharge = false;
    double withholdingRate = 0; ///< IRPF
    DepositFigures deposits = {};
    /// To be reached to the cent, by the VAT of the largest code; the discount then falls away.
    std::optional<Currency> exactTotal = {};
};

struct DocumentTotals {
    Currency cost;
    Currency gross; ///< the sum of the lines' amounts
    Reduction discount;
    Reduction earlyPayment;
    Currency carriageVat;
    Currency carriageSurcharge;
    Currency net; ///< without tax, with the carriage
    TRecapTVA recap;
    Currency withholding;
    Currency total; ///< with tax, less the withholding
    Currency netToPay;
    Currency margin;
    double marginRate = 0;
};

/// `codes` holds the VAT codes in use, with their rates. `change` tells which figure of each reduction
/// stands.
DocumentTotals totalsOf(const QList<LineShare> &lines, const TRecapTVA &codes, const DocumentTerms &terms,
                        TotalChange change);

/// The discount that brings lines of `gross` down to the net total `net`.
Currency discountFor(Currency net, Currency gross, const DocumentTerms &terms);
