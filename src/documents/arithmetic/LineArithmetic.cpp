#include "documents/arithmetic/LineArithmetic.h"

#include "documents/arithmetic/PricesAndRates.h"
#include "foundation/tools/ValueTools.h"

#include <cmath>

namespace {

constexpr int RateDecimals = TVyPrix::RateDecimals;
constexpr int StockAmountDecimals = 2;

/// `part` in per cent of `whole`, which isn't 0.
double percentage(Currency part, Currency whole)
{
    return RoundFloat(part.toDouble() * 100 / whole.toDouble(), RateDecimals);
}

/// The discount that takes `price` to `lowered`; 0 without a price.
double discountBetween(Currency price, Currency lowered)
{
    return 0 - RateBetween(RateDecimals, price, lowered);
}

Currency withTaxes(Currency amount, TaxRates rates, const LineTerms &terms)
{
    return amount + amount.percent(rates.vat, terms.moneyDecimals) +
           amount.percent(rates.surcharge, terms.moneyDecimals);
}

/// What a calculator gives: price, quantity and discount rate, rounded once. The rate of a typed net price
/// was worked out from that price, which then stands.
template <class Line>
Currency amountOf(const Line &line, const LineTerms &terms)
{
    constexpr double Noise = 1e-7;
    if (line.price.isZero() ||
        std::abs(percentage(line.price - line.netPrice, line.price) - line.discountRate) < Noise)
        return line.netPrice.times(line.quantity, terms.moneyDecimals);
    return line.price.times(static_cast<long double>(line.quantity) * (100 - line.discountRate) / 100,
                            terms.moneyDecimals);
}

/// What the discounts of the whole document leave of a line.
Currency finalAmountOf(Currency amount, const LineTerms &terms)
{
    return amount.percent(100 - combinedDiscount(0, terms), terms.moneyDecimals);
}

// Sales

/// Cost + margin = price, whichever of them was given.
void settlePrice(SalesLine &line, LineChange change, const LineTerms &terms)
{
    struct Price : TVyPrix {
        using TVyPrix::TVyPrix;
        void AfterRecalc(LineChange) override {}
    } price(terms.priceDecimals, terms.defaultMargin);

    price.CostPrice = line.cost;
    price.MarginRate = line.marginRate;
    price.Margin = line.margin;
    price.SalePrice = line.price;
    price.ValueChanged(change);
    line.cost = price.CostPrice;
    line.marginRate = price.MarginRate;
    line.margin = price.Margin;
    line.price = price.SalePrice;
}

void discountFromNetPrice(SalesLine &line)
{
    line.discount = line.price - line.netPrice;
    line.discountRate = percentage(line.discount, line.price);
}

/// A net price or an amount is reached through the discount. Gives the change that remains to be followed.
LineChange deriveDiscount(SalesLine &line, LineChange change, const LineTerms &terms)
{
    using enum LineChange;
    if (change == DiscountAmount) {
        if (line.price.isZero())
            line.discount = {};
        else
            line.discountRate = percentage(line.discount, line.price);
    }
    if (change != NetPrice && change != Amount && change != AmountWithTax)
        return change;
    if (line.quantity == 0 || line.price.isZero())
        return Quantity;

    if (change == AmountWithTax)
        line.amount = line.amountWithTax.dividedBy(1 + (line.rates.vat + line.rates.surcharge) / 100,
                                                   terms.priceDecimals);
    if (change != NetPrice) {
        line.netPrice = line.amount.dividedBy(line.quantity, terms.priceDecimals);
        // Prices may have more decimals than money, and nobody can pay a fraction of a cent.
        line.amount = line.amount.rounded(terms.moneyDecimals);
    }
    discountFromNetPrice(line);
    return change;
}

void deriveNetPrice(SalesLine &line, LineChange change, const LineTerms &terms)
{
    switch (change) {
    case LineChange::NetPrice:
    case LineChange::Quantity:
    case LineChange::Amount:
    case LineChange::VatCode:
    case LineChange::AmountWithTax: return;
    case LineChange::DiscountAmount: line.netPrice = line.price - line.discount; return;
    default:
        if (line.price.isZero())
            line.discountRate = 0;
        line.netPrice = ApplyRate(terms.priceDecimals, -line.discountRate, line.price);
        line.discount = line.price - line.netPrice;
    }
}

double marginRateOf(Currency cost, Currency price)
{
    return cost.isZero() ? 100 : RateBetween(RateDecimals, cost, price);
}

// Purchases

void settleCharge(PurchaseLine::Charge &charge, Currency base, const LineTerms &terms)
{
    if (charge.givenAsRate)
        charge.amount = base.percent(charge.rate, terms.priceDecimals);
    else
        charge.rate = base.isZero() ? 100 : percentage(charge.amount, base);
}

/// A typed amount may not be a multiple of the net price, and stays until that or the quantity changes.
bool leavesAmount(LineChange change)
{
    switch (change) {
    case LineChange::Amount:
    case LineChange::VatCode:
    case LineChange::Cost:
    case LineChange::UnitChargeRate:
    case LineChange::UnitCharge:
    case LineChange::LineChargeRate:
    case LineChange::LineCharge: return true;
    default: return false;
    }
}

Currency costOf(const PurchaseLine &line, const LineTerms &terms)
{
    if (terms.isReturn)
        return line.costForced ? line.cost : line.netPrice;
    if (line.quantity == 0)
        return {};

    const int decimals = terms.priceDecimals;
    Currency cost = ApplyRate(decimals, -line.combinedDiscountRate, line.price) + line.unitCharge.amount +
                    line.lineCharge.amount.dividedBy(line.quantity, decimals);
    if (!terms.gross.isZero())
        cost +=
            terms.carriage.times(line.amount.toDouble() / terms.gross.toDouble() / line.quantity, decimals);
    return cost;
}

/// With its charges and its share of the carriage. The unit cost is rounded, and wouldn't give it back.
Currency totalCostOf(const PurchaseLine &line, const LineTerms &terms)
{
    if (line.quantity == 0)
        return {};
    if (terms.isReturn)
        return line.costForced ? line.cost.times(line.quantity, terms.moneyDecimals) : line.amount;
    Currency total = line.finalAmount + line.unitCharge.amount.times(line.quantity) + line.lineCharge.amount;
    if (!terms.gross.isZero())
        total += terms.carriage.share(line.amount, terms.gross);
    return total.rounded(terms.moneyDecimals);
}

} // namespace

double combinedDiscount(double lineRate, const LineTerms &terms)
{
    // Through the formula, a rate alone might come back a hair different.
    if (terms.discountRate == 0 && terms.earlyPaymentRate == 0)
        return lineRate;
    return CombineRates(Unrounded, -terms.earlyPaymentRate,
                        -CombineRates(Unrounded, -terms.discountRate, -lineRate));
}

SalesLine recalculated(SalesLine line, LineChange change, const LineTerms &terms)
{
    using enum LineChange;
    change = deriveDiscount(line, change, terms);
    settlePrice(line, change, terms);
    deriveNetPrice(line, change, terms);
    if (change != Amount && change != AmountWithTax && change != VatCode)
        line.amount = amountOf(line, terms);
    if (change != AmountWithTax)
        line.amountWithTax = withTaxes(line.amount, line.rates, terms);
    return underTerms(line, terms);
}

SalesLine underTerms(SalesLine line, const LineTerms &terms)
{
    line.finalPrice = ApplyRate(terms.priceDecimals, -combinedDiscount(0, terms), line.netPrice);
    line.combinedDiscountRate = combinedDiscount(line.discountRate, terms);
    if (line.combinedDiscountRate == line.discountRate) {
        line.finalAmount = line.amount;
        line.finalAmountWithTax = line.amountWithTax;
    } else {
        line.finalAmount = finalAmountOf(line.amount, terms);
        line.finalAmountWithTax = withTaxes(line.finalAmount, line.rates, terms);
    }

    line.finalMargin = (line.finalPrice - line.cost).rounded(terms.priceDecimals);
    if (line.cost.isZero())
        line.finalMarginRate = line.price.isZero() ? 0 : 100;
    else
        line.finalMarginRate = percentage(line.finalMargin, line.cost);
    return line;
}

SalesLine subtotalOf(const QList<SalesLine> &lines, const LineTerms &terms)
{
    SalesLine sum;
    for (const SalesLine &line : lines) {
        sum.cost += line.cost.times(line.quantity);
        sum.price += line.price.times(line.quantity);
        sum.netPrice += line.netPrice.times(line.quantity);
        sum.finalPrice += line.finalPrice.times(line.quantity);
        sum.amount += line.amount;
        sum.amountWithTax += line.amountWithTax;
        sum.finalAmount += line.finalAmount;
        sum.finalAmountWithTax += line.finalAmountWithTax;
    }
    sum.margin = (sum.price - sum.cost).rounded(terms.priceDecimals);
    sum.marginRate = marginRateOf(sum.cost, sum.price);
    sum.finalMargin = (sum.finalPrice - sum.cost).rounded(terms.priceDecimals);
    sum.finalMarginRate = marginRateOf(sum.cost, sum.finalPrice);
    sum.discountRate = discountBetween(sum.price, sum.netPrice);
    sum.combinedDiscountRate = discountBetween(sum.price, sum.finalPrice);
    return sum;
}

PurchaseLine recalculated(PurchaseLine line, LineChange change, const LineTerms &terms)
{
    switch (change) {
    case LineChange::Cost: line.costForced = !line.cost.isZero(); break;
    case LineChange::Amount:
        if (line.quantity == 0)
            break;
        line.netPrice = line.amount.dividedBy(line.quantity, terms.priceDecimals);
        line.amount = line.amount.rounded(terms.moneyDecimals);
        [[fallthrough]];
    case LineChange::PurchaseNetPrice:
        if (line.price.isZero())
            line.price = line.netPrice;
        line.discountRate = discountBetween(line.price, line.netPrice);
        break;
    case LineChange::UnitChargeRate: line.unitCharge.givenAsRate = true; break;
    case LineChange::UnitCharge: line.unitCharge.givenAsRate = false; break;
    case LineChange::LineChargeRate: line.lineCharge.givenAsRate = true; break;
    case LineChange::LineCharge: line.lineCharge.givenAsRate = false; break;
    default: break;
    }
    line.netPrice = ApplyRate(terms.priceDecimals, -line.discountRate, line.price);
    if (line.quantity == 0 || !leavesAmount(change))
        line.amount = amountOf(line, terms);
    settleCharge(line.unitCharge, line.netPrice, terms);
    settleCharge(line.lineCharge, line.amount, terms);
    return underTerms(line, terms);
}

PurchaseLine underTerms(PurchaseLine line, const LineTerms &terms)
{
    line.combinedDiscountRate = combinedDiscount(line.discountRate, terms);
    line.finalAmount = finalAmountOf(line.amount, terms);
    line.cost = costOf(line, terms);
    line.totalCost = totalCostOf(line, terms);
    return line;
}

PurchaseLine subtotalOf(const QList<PurchaseLine> &lines, const LineTerms &)
{
    PurchaseLine sum;
    for (const PurchaseLine &line : lines) {
        sum.price += line.price.times(line.quantity);
        sum.netPrice += line.netPrice.times(line.quantity);
        sum.cost += line.cost.times(line.quantity);
        sum.amount += line.amount;
        sum.finalAmount += line.finalAmount;
        sum.totalCost += line.totalCost;
    }
    sum.discountRate = discountBetween(sum.price, sum.netPrice);
    return sum;
}

Currency stockLineAmount(Currency price, double quantity)
{
    return price.times(quantity, StockAmountDecimals);
}

double OrderingRule::appliedTo(double quantity) const
{
    if (multiple > 0) {
        // 0.3 is three times 0.1, whatever binary fractions make of it.
        const double times = RoundFloat(quantity / multiple, 5);
        if (times != std::trunc(times))
            quantity = RoundFloat(multiple * RoundFloat(times, 0, true), RateDecimals);
    }
    return minimum > 0 ? std::max(quantity, minimum) : quantity;
}
