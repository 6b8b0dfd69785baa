#pragma once

// What articles and document lines share: rates, the price object, VAT codes, the kinds of line and the
// completion of addresses.

#include "documents/arithmetic/FigureChanges.h"
#include "platform/values/Currency.h"

#include <QStringList>

class TAppObjData;

// Rates are percentages. A result is rounded to `decimals`, halves away from zero.

using Decimals = std::optional<int>;
/// In place of a number of decimals; an amount still ends at the fourth.
inline constexpr Decimals Unrounded;

/// `amount` raised by `rate`, or lowered by a negative one. A rate of 0 gives it back as it is, unrounded.
Currency ApplyRate(Decimals decimals, double rate, Currency amount);
double ApplyRateFloat(Decimals decimals, double rate, double value);
/// The one reduction that equals two in a row, which are given as negative rates: -10 and -5 make 14.5.
double CombineRates(Decimals decimals, double rate1, double rate2);
/// The rate that takes `base` to `value`; 0 when the base is 0.
double RateBetween(Decimals decimals, Currency base, Currency value);

/// Keeps a cost price, a margin and a sale price consistent, whichever of them was edited: after
/// `ValueChanged`, cost price + margin = sale price. VAT, and where the figures come from and go to, are left
/// to the subclasses.
class TVyPrix {
public:
    static constexpr int RateDecimals = 8;

    /// Reads the decimals.
    explicit TVyPrix(TAppObjData *owner);
    /// Reads nothing of the company: plain arithmetic.
    TVyPrix(int priceDecimals, double defaultMargin);
    virtual ~TVyPrix() = default;

    /// Reads the company's decimals again.
    void Init();
    /// Sets every figure to 0; a subclass adds its own.
    virtual void Clear();
    virtual void LoadValues() {}
    virtual void StoreValues() {}
    /// Settles the edited figure and what follows from it alone, then runs `Recalc`.
    virtual void ValueChanged(LineChange change);
    /// Brings the other figures in line, then runs `AfterRecalc`.
    virtual void Recalc(LineChange change);

    TAppObjData *Owner; ///< the article or the document
    int PriceDecimals = 0;
    int QuantityDecimals = 0;
    int MoneyDecimals = 0;

    Currency CostPrice;
    double MarginRate = 0; ///< on the cost price
    Currency Margin;
    Currency SalePrice;
    double MarkRate = 0; ///< the margin's share of the sale price
    double VatRate = 0;
    Currency PriceWithVat; ///< of a line: its amount with VAT

protected:
    virtual void AfterRecalc(LineChange change) = 0;

private:
    void followSalePrice();
    void followCostPrice();
    void followMargin();
    double defaultMargin() const;

    std::optional<double> defaultMargin_;
};

/// The rates of the VAT codes 0 to 10, as the company's parameters have them now. `NoCode` has the rate 0;
/// any other number throws.
class TTva {
public:
    static constexpr int NoCode = -1;

    virtual ~TTva() = default;

    /// The equivalence surcharge.
    virtual double GetRateRE(int code) const;
    virtual double GetRate(int code) const;
    /// "3 - 21,00"; empty for `NoCode`, and for code 0 with `hideZero`.
    virtual QString GetLabel(int code, bool hideZero) const;
    /// What a combo box offers: the label of each code, at the position of that code.
    QStringList labels() const;
    /// Whoever types a number alone, "10" or "5,2 %", means the first code with this rate, or with this
    /// number and a rate. `NoCode` when there is none; nothing for any other text.
    std::optional<int> codeOfNumber(const QString &typed) const;
};

/// The letters stored in `plType`; a blank line has none.
namespace LineKind {
inline constexpr QLatin1String Article{"A"};
inline constexpr QLatin1String Subtotal{"S"};
inline constexpr QLatin1String PageBreak{"P"};
inline constexpr QLatin1String Text{"T"};
} // namespace LineKind

bool IsLigneArticle(const QString &kind);

/// The names of the fields of one address block of a business object.
struct AddressFields {
    QString postCode;
    QString town;
    QString countryId;
    QString countryName;
};

// Each fills its fields inside one update, so that they start no cascade, and writes nothing when the tables
// don't know the code. The province is `GetProvinceFromCP` (business/company/Province.h).

/// Town and country; of several towns, the first in alphabetical order.
void FillCityFromPostCode(TAppObjData &object, const QString &postCode, const AddressFields &block);
void FillCountry(TAppObjData &object, const QString &countryId, const AddressFields &block);
/// Post code, town and country.
void FillAddressFromPostCodeId(TAppObjData &object, int postCodeId, const AddressFields &block);

// The rest of the interface, which nothing in the program calls.

bool IsLigneSousTotal(const QString &kind);
bool IsLigneSautPage(const QString &kind);
bool IsLigneTypeT(const QString &kind);
/// Whether a line of that kind can move stock.
bool IsLigneStock(const QString &kind);
