#pragma once

// The arithmetic of one line: figures in, figures out. Rates are in per cent, halves round away from zero.

#include "documents/arithmetic/FigureChanges.h"
#include "documents/arithmetic/VatRecap.h"

/// What a line needs to know of its company and its document.
struct LineTerms {
    int priceDecimals = 2;
    int moneyDecimals = 2;
    double defaultMargin = 0;
    double discountRate = 0; ///< of the whole document
    double earlyPaymentRate = 0;
    // Of purchases alone
    Currency gross = {}; ///< the sum of the lines' amounts
    Currency carriage = {};
    bool isReturn = false; ///< a credit or return note, whose cost is its net price
};

/// A line's discount and those of its document as one.
double combinedDiscount(double lineRate, const LineTerms &terms);

struct SalesLine {
    double quantity = 0;
    Currency cost = {};
    double marginRate = 0;
    Currency margin = {};
    Currency price = {};
    double discountRate = 0;
    Currency discount = {}; ///< of one unit
    Currency netPrice = {};
    Currency amount = {};
    TaxRates rates = {};
    Currency amountWithTax = {};
    // After the document's discounts too
    double combinedDiscountRate = 0;
    Currency finalPrice = {};
    Currency finalMargin = {};
    double finalMarginRate = 0;
    Currency finalAmount = {};
    Currency finalAmountWithTax = {};
};

struct PurchaseLine {
    /// Freight, duty and the like; either figure gives the other.
    struct Charge {
        bool givenAsRate = false;
        double rate = 0;
        Currency amount = {};
    };

    double quantity = 0;
    Currency price = {};
    double discountRate = 0;
    Currency netPrice = {};
    Currency amount = {};
    Charge unitCharge = {}; ///< on the net price
    Charge lineCharge = {}; ///< on the amount
    bool costForced = false;
    // After the document's discounts too
    double combinedDiscountRate = 0;
    Currency finalAmount = {};
    Currency cost = {}; ///< of one unit, with its charges and its share of the carriage
    Currency totalCost = {};
};

/// The line once all its other figures have followed `change`.
SalesLine recalculated(SalesLine line, LineChange change, const LineTerms &terms);
PurchaseLine recalculated(PurchaseLine line, LineChange change, const LineTerms &terms);

/// The line with only those figures computed again that depend on its document.
SalesLine underTerms(SalesLine line, const LineTerms &terms);
PurchaseLine underTerms(PurchaseLine line, const LineTerms &terms);

/// The sums of the amounts; in place of each unit price, the sum of price × quantity.
SalesLine subtotalOf(const QList<SalesLine> &lines, const LineTerms &terms);
PurchaseLine subtotalOf(const QList<PurchaseLine> &lines, const LineTerms &terms);

/// Of a stock entry or exit: two decimals, whatever the company's.
Currency stockLineAmount(Currency price, double quantity);

/// What a supplier asks of a quantity; 0 or less asks nothing.
struct OrderingRule {
    double multiple = 0;
    double minimum = 0;

    /// The next multiple, and at least the minimum.
    double appliedTo(double quantity) const;
};
