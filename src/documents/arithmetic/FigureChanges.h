#pragma once

/// Which figure of a line, or of the price of an article, has just been given; the others follow it.
enum class LineChange {
    Refresh = 0,
    PurchasePrice = 1,
    Cost = 2,
    Price = 3,
    DiscountRate = 4,
    DiscountAmount = 5,
    NetPrice = 6,
    Quantity = 7,
    Amount = 8,
    VatCode = 9,        ///< the price without VAT is kept
    AmountWithTax = 10, ///< an article's price with VAT too; also a VAT code that keeps it
    MarginRate = 11,
    Margin = 12,
    MarkRate = 13,
    // Of purchases alone
    Tariff = 21,
    PurchaseNetPrice = 22,
    UnitChargeRate = 23,
    UnitCharge = 24,
    LineChargeRate = 25,
    LineCharge = 26,
};

/// The same for the figures of a header.
enum class TotalChange {
    Refresh = 0,
    DiscountRate = 4,
    DiscountAmount = 5,
    TotalWithTax = 10,
    NetTotal = 16,
    Carriage = 18,
    EarlyPaymentAmount = 19,
    EarlyPaymentRate = 20,
};
