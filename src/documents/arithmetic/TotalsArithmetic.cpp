#include "documents/arithmetic/TotalsArithmetic.h"

#include "foundation/tools/ValueTools.h"

namespace {

constexpr int DiscountRateDecimals = 4;
constexpr int MarginRateDecimals = 8;

double percentage(Currency part, Currency whole, int decimals)
{
    return RoundFloat(part.toDouble() * 100 / whole.toDouble(), decimals);
}

void addLines(DocumentTotals &totals, const QList<LineShare> &lines)
{
    for (const LineShare &line : lines) {
        totals.cost += line.cost;
        totals.gross += line.amount;
        if (TRecapTVAItem *item = totals.recap.FindItem(line.vatCode))
            item->gross += line.amount;
    }
}

Reduction discountOn(Currency gross, const DocumentTerms &terms, TotalChange change)
{
    Reduction discount = terms.discount;
    const bool rateStands = change == TotalChange::Refresh || change == TotalChange::DiscountRate;
    // Nothing comes off nothing: no VAT base could take such an amount.
    if ((rateStands || gross.isZero()) && !terms.amountsWin)
        discount.amount = gross.percent(discount.rate, terms.moneyDecimals);
    else if (!gross.isZero())
        discount.rate = percentage(discount.amount, gross, DiscountRateDecimals);
    return discount;
}

Reduction earlyPaymentOn(Currency base, const DocumentTerms &terms, TotalChange change)
{
    Reduction reduction = terms.earlyPayment;
    if ((change == TotalChange::EarlyPaymentAmount && !base.isZero()) || terms.amountsWin)
        reduction.rate = base.isZero() ? 0 : percentage(reduction.amount, base, terms.moneyDecimals);
    else
        reduction.amount = base.percent(reduction.rate, terms.moneyDecimals);
    return reduction;
}

bool amountGivesRate(const Reduction &reduction, Currency base, int decimals)
{
    return !base.isZero() && qFuzzyIsNull(percentage(reduction.amount, base, decimals) - reduction.rate);
}

void deductReductions(DocumentTotals &totals, const DocumentTerms &terms, TotalChange change)
{
    totals.discount = terms.discount;
    totals.earlyPayment = terms.earlyPayment;
    if (change != TotalChange::Carriage) {
        // A rate is rounded, and wouldn't give back the amount that was typed: each stands while its base
        // does.
        bool sameBase = change == TotalChange::Refresh && totals.gross == terms.grossBefore;
        if (!sameBase || !amountGivesRate(terms.discount, totals.gross, DiscountRateDecimals))
            totals.discount = terms.exactTotal ? Reduction() : discountOn(totals.gross, terms, change);

        const Currency discounted = totals.gross - totals.discount.amount;
        sameBase = sameBase && totals.discount.amount == terms.discount.amount;
        if (!sameBase || !amountGivesRate(terms.earlyPayment, discounted, terms.moneyDecimals))
            totals.earlyPayment = earlyPaymentOn(discounted, terms, change);
    }
    totals.net = totals.gross;
    if (!terms.exactTotal)
        totals.net -= totals.discount.amount + totals.earlyPayment.amount;
}

/// What a reduction leaves of each line, in per cent. The amount that follows from a rate is rounded, and so
/// is the rate that follows from an amount.
double keptAfter(const Reduction &reduction, Currency base, int decimals)
{
    const bool rateGivesAmount = base.percent(reduction.rate, decimals) == reduction.amount;
    const double rate = rateGivesAmount || base.isZero()
                            ? reduction.rate
                            : reduction.amount.toDouble() * 100 / base.toDouble();
    // Beyond 100 % it is an amount such as a voucher's, and tells nothing of a line.
    return std::abs(rate) > 100 ? 100 : 100 - rate;
}

double keptRate(const DocumentTotals &totals, const DocumentTerms &terms)
{
    if (terms.exactTotal)
        return 100;
    return keptAfter(totals.discount, totals.gross, terms.moneyDecimals) *
           keptAfter(totals.earlyPayment, totals.gross - totals.discount.amount, terms.moneyDecimals) / 100;
}

/// Its taxes are rounded by themselves.
void addCarriage(DocumentTotals &totals, const DocumentTerms &terms)
{
    totals.net += terms.carriage;
    totals.carriageVat = terms.carriage.percent(terms.carriageRates.vat, terms.moneyDecimals);
    if (terms.withSurcharge)
        totals.carriageSurcharge = terms.carriage.percent(terms.carriageRates.surcharge, terms.moneyDecimals);
    if (TRecapTVAItem *item = totals.recap.FindItem(terms.carriageVatCode)) {
        item->gross += terms.carriage;
        item->base += terms.carriage;
        item->vat += totals.carriageVat;
        item->surcharge += totals.carriageSurcharge;
    }
}

void reachTotal(DocumentTotals &totals, Currency wanted)
{
    TRecapTVAItem *largest = nullptr;
    for (TRecapTVAItem &item : totals.recap) {
        if (!item.domestic && (!largest || item.vat > largest->vat))
            largest = &item;
    }
    if (largest)
        largest->vat += wanted - (totals.net + totals.recap.taxesCharged());
}

void deductDeposits(DocumentTotals &totals, const DepositFigures &deposits)
{
    for (TRecapTVAItem &item : totals.recap)
        item.depositVat = deposits.vatByCode.value(item.code);
    totals.netToPay = totals.total - deposits.own - deposits.earlier;
}

} // namespace

DocumentTotals totalsOf(const QList<LineShare> &lines, const TRecapTVA &codes, const DocumentTerms &terms,
                        TotalChange change)
{
    DocumentTotals totals;
    totals.recap = codes;
    totals.recap.ClearAmounts();

    addLines(totals, lines);
    deductReductions(totals, terms, change);
    totals.recap.DistributeNet(totals.net, keptRate(totals, terms), terms.withSurcharge, terms.moneyDecimals);
    totals.margin = totals.net - totals.cost;
    totals.marginRate =
        totals.cost.isZero() ? 100 : percentage(totals.margin, totals.cost, MarginRateDecimals);

    addCarriage(totals, terms);
    if (terms.exactTotal)
        reachTotal(totals, *terms.exactTotal);
    totals.withholding = totals.net.percent(terms.withholdingRate, terms.moneyDecimals);
    totals.total = totals.net + totals.recap.taxesCharged() - totals.withholding;
    deductDeposits(totals, terms.deposits);
    return totals;
}

Currency discountFor(Currency net, Currency gross, const DocumentTerms &terms)
{
    Currency discounted = net - terms.carriage;
    if (!terms.earlyPayment.amount.isZero() && terms.earlyPayment.rate != 100)
        discounted = discounted.dividedBy(1 - terms.earlyPayment.rate / 100, terms.moneyDecimals);
    return gross - discounted;
}
