#pragma once

#include "platform/values/Currency.h"

inline constexpr int NoVatCode = -1;

/// In per cent.
struct TaxRates {
    double vat = 0;
    double surcharge = 0; ///< the recargo de equivalencia (RE)
};

/// What a document charges under one VAT code.
struct TRecapTVAItem {
    int code = NoVatCode;
    TaxRates rates = {};
    bool domestic = false; ///< its taxes aren't added to the total
    Currency gross = {};   ///< before the document's discounts
    Currency base = {};
    Currency vat = {};
    Currency surcharge = {};
    Currency depositVat = {}; ///< charged already by deposit documents

    Currency vatLessDeposits() const { return vat - depositVat; }
};

/// The VAT codes of a document, ordered by VAT rate, surcharge rate and code. A header has room for `Slots`
/// of them; the recap itself takes any number, so that validation can refuse what doesn't fit.
class TRecapTVA : public QList<TRecapTVAItem> {
public:
    static constexpr int Slots = 6;

    /// Null when there is none.
    TRecapTVAItem *FindItem(int code);
    const TRecapTVAItem *FindItem(int code) const;
    /// `rates` are those of a new item. Adding moves the items.
    TRecapTVAItem &FindOrAddItem(int code, TaxRates rates);
    /// Whether `code` is there or has room.
    bool accepts(int code) const { return code == NoVatCode || FindItem(code) || size() < Slots; }
    bool HasTVADom(int code) const;
    void ClearAmounts();
    void SortRecap();

    /// `sum(&TRecapTVAItem::vat)`
    Currency sum(Currency TRecapTVAItem::*figure) const;
    /// VAT and surcharge, without those of the domestic codes.
    Currency taxesCharged() const;

    /// Spreads `net`, the `keptRate` per cent that the discounts leave, over the codes in the proportion of
    /// their lines' amounts, then computes the taxes. The last of them takes what rounding leaves.
    void DistributeNet(Currency net, double keptRate, bool withSurcharge, int decimals);
};
