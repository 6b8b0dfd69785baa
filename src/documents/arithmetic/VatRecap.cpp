#include "documents/arithmetic/VatRecap.h"

#include <algorithm>
#include <tuple>

TRecapTVAItem *TRecapTVA::FindItem(int code)
{
    const auto found = std::ranges::find(*this, code, &TRecapTVAItem::code);
    return found == end() ? nullptr : &*found;
}

const TRecapTVAItem *TRecapTVA::FindItem(int code) const
{
    const auto found = std::ranges::find(*this, code, &TRecapTVAItem::code);
    return found == end() ? nullptr : &*found;
}

TRecapTVAItem &TRecapTVA::FindOrAddItem(int code, TaxRates rates)
{
    if (!FindItem(code)) {
        append({.code = code, .rates = rates});
        SortRecap();
    }
    return *FindItem(code);
}

bool TRecapTVA::HasTVADom(int code) const
{
    const TRecapTVAItem *item = FindItem(code);
    return item && item->domestic;
}

void TRecapTVA::ClearAmounts()
{
    for (TRecapTVAItem &item : *this)
        item.gross = item.base = item.vat = item.surcharge = {};
}

void TRecapTVA::SortRecap()
{
    std::sort(begin(), end(), [](const TRecapTVAItem &a, const TRecapTVAItem &b) {
        return std::tie(a.rates.vat, a.rates.surcharge, a.code) <
               std::tie(b.rates.vat, b.rates.surcharge, b.code);
    });
}

Currency TRecapTVA::sum(Currency TRecapTVAItem::*figure) const
{
    Currency total;
    for (const TRecapTVAItem &item : *this)
        total += item.*figure;
    return total;
}

Currency TRecapTVA::taxesCharged() const
{
    Currency total;
    for (const TRecapTVAItem &item : *this) {
        if (!item.domestic)
            total += item.vat + item.surcharge;
    }
    return total;
}

void TRecapTVA::DistributeNet(Currency net, double keptRate, bool withSurcharge, int decimals)
{
    const Currency ofLines = sum(&TRecapTVAItem::gross);
    // Where goods are exchanged, little is left of large amounts, and its rounding would grow with them.
    const bool isExchange = std::ranges::any_of(
        *this, [ofLines](const TRecapTVAItem &item) { return item.gross.abs() > ofLines.abs(); });
    TRecapTVAItem *takesRest = nullptr;
    for (TRecapTVAItem &item : *this) {
        if (item.gross.isZero())
            continue;
        item.base =
            isExchange ? item.gross.percent(keptRate, decimals) : item.gross.share(net, ofLines, decimals);
        takesRest = &item;
    }
    if (takesRest)
        takesRest->base += net - sum(&TRecapTVAItem::base);
    for (TRecapTVAItem &item : *this) {
        item.vat = item.base.percent(item.rates.vat, decimals);
        item.surcharge = withSurcharge ? item.base.percent(item.rates.surcharge, decimals) : Currency();
    }
}
