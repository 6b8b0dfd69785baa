#include "documents/arithmetic/PricesAndRates.h"

#include "business/company/ProductParameters.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Format.h"

namespace {

constexpr TextId UnknownVatCode{10576};

constexpr double HighestMarginRate = 999;
/// It gives a margin rate just under the highest.
constexpr double HighestMarkRate = 90.9008;

double rounded(Decimals decimals, double value)
{
    return decimals ? RoundFloat(value, *decimals) : value;
}

double shareOf(Currency part, Currency whole)
{
    return RoundFloat(part.toDouble() / whole.toDouble() * 100, TVyPrix::RateDecimals);
}

int checkedVatCode(int code)
{
    if (code != TTva::NoCode && !TAppParamsVy::isVatCode(code))
        throw Error(FormatText(UnknownVatCode, code));
    return code;
}

/// Gives each of `fields` the column at its position in the first row that `sql` finds.
void fillFromFirstRow(TAppObjData &object, const QStringList &fields, const QString &sql, const QVariant &key)
{
    const QList<QVariantList> rows = GetAppDatabase().rows(sql, {key});
    if (rows.isEmpty())
        return;
    object.updating([&] {
        for (qsizetype index = 0; index < fields.size(); ++index)
            object.field(fields[index]).SetAsString(valueAs<QString>(rows.first().at(index)));
    });
}

QString selectTowns(const QString &keyColumn)
{
    return "SELECT cpVille, paID, paPays, cpCode FROM CodePost LEFT JOIN Pays ON Pays.paID=CodePost.cppaID"
           " WHERE " +
           keyColumn + "=? ORDER BY " + SQLCollated("cpVille");
}

} // namespace

// Rates

Currency ApplyRate(Decimals decimals, double rate, Currency amount)
{
    return rate == 0 ? amount : amount.percent(100 + rate, decimals.value_or(4));
}

double ApplyRateFloat(Decimals decimals, double rate, double value)
{
    return rate == 0 ? value : rounded(decimals, value * (100 + rate) / 100);
}

double CombineRates(Decimals decimals, double rate1, double rate2)
{
    return 100 - ApplyRateFloat(decimals, rate1, ApplyRateFloat(Unrounded, rate2, 100));
}

double RateBetween(Decimals decimals, Currency base, Currency value)
{
    return base.isZero() ? 0 : rounded(decimals, (value - base).toDouble() * 100 / base.toDouble());
}

// The price object

TVyPrix::TVyPrix(TAppObjData *owner) : Owner(owner)
{
    Init();
}

TVyPrix::TVyPrix(int priceDecimals, double defaultMargin)
    : Owner(nullptr), PriceDecimals(priceDecimals), defaultMargin_(defaultMargin)
{
}

double TVyPrix::defaultMargin() const
{
    return defaultMargin_ ? *defaultMargin_ : GetAppParamsVy().GetDefaultMargin();
}

void TVyPrix::Init()
{
    const TAppParamsVy &parameters = GetAppParamsVy();
    PriceDecimals = parameters.GetUnitPriceDecimals();
    QuantityDecimals = parameters.GetQuantityDecimals();
    MoneyDecimals = parameters.GetMoneyDecimals();
}

void TVyPrix::Clear()
{
    CostPrice = Margin = SalePrice = PriceWithVat = {};
    MarginRate = MarkRate = VatRate = 0;
}

void TVyPrix::ValueChanged(LineChange change)
{
    switch (change) {
    case LineChange::Cost:
        if (MarginRate == 0 && Margin.isZero() && SalePrice.isZero())
            MarginRate = defaultMargin();
        break;
    case LineChange::MarginRate:
        MarginRate = std::min(MarginRate, HighestMarginRate);
        Margin = CostPrice.percent(MarginRate, PriceDecimals);
        break;
    case LineChange::MarkRate:
        MarkRate = std::min(MarkRate, HighestMarkRate);
        MarginRate = RoundFloat((100 / (100 - MarkRate) - 1) * 100, RateDecimals);
        Margin = CostPrice.percent(MarginRate, PriceDecimals);
        break;
    case LineChange::Price: followSalePrice(); break;
    default: break;
    }
    Recalc(change);
}

void TVyPrix::followSalePrice()
{
    if (!CostPrice.isZero()) {
        MarginRate = RateBetween(RateDecimals, CostPrice, SalePrice);
    } else if (!Margin.isZero()) {
        MarginRate = 100;
    } else {
        if (MarginRate == 0)
            MarginRate = defaultMargin();
        // At -100 every cost gives a price of 0, so the price tells nothing about the cost.
        if (MarginRate != -100)
            CostPrice = SalePrice.dividedBy(1 + MarginRate / 100, PriceDecimals);
    }
    Margin = SalePrice - CostPrice;
}

void TVyPrix::Recalc(LineChange change)
{
    if (change == LineChange::Cost)
        followCostPrice();
    else if (change == LineChange::Margin)
        followMargin();

    if (change != LineChange::VatCode && change != LineChange::Price)
        SalePrice = CostPrice + Margin;
    if (change != LineChange::VatCode && change != LineChange::MarkRate)
        MarkRate = SalePrice.isZero() ? 0 : shareOf(Margin, SalePrice);
    AfterRecalc(change);
}

void TVyPrix::followCostPrice()
{
    if (CostPrice.isZero()) {
        MarginRate = 100;
        Margin = SalePrice;
    } else {
        Margin = ApplyRate(PriceDecimals, MarginRate, CostPrice) - CostPrice;
    }
}

void TVyPrix::followMargin()
{
    MarginRate = CostPrice.isZero() ? 100 : shareOf(Margin, CostPrice);
    if (MarginRate > HighestMarginRate) {
        MarginRate = HighestMarginRate;
        followCostPrice();
    }
}

// VAT codes

double TTva::GetRateRE(int code) const
{
    return GetAppParamsVy().surchargeRate(checkedVatCode(code));
}

double TTva::GetRate(int code) const
{
    return GetAppParamsVy().vatRate(checkedVatCode(code));
}

QString TTva::GetLabel(int code, bool hideZero) const
{
    if (code == NoCode || (hideZero && code == 0))
        return {};
    return QString::number(code) + " - " + formatNumber(GetRate(code), "#,##0.00");
}

QStringList TTva::labels() const
{
    QStringList result;
    for (int code = 0; code < VatCodeCount; ++code)
        result << GetLabel(code, false);
    return result;
}

std::optional<int> TTva::codeOfNumber(const QString &typed) const
{
    const auto number = convertValue<double>(QString(typed).remove('%').trimmed());
    if (!number)
        return std::nullopt;
    // The usual rates stand first: "2" is code 2, though a new company has 2 % under code 4.
    for (int code = 0; code < VatCodeCount; ++code) {
        const double rate = GetRate(code);
        // Where 0.5, 1 and 2 % are codes 1 to 3, as in Melilla, "1" is 1 %.
        const bool isCode = *number == code && rate != 0 && !typed.contains('%') &&
                            (code + 1 == VatCodeCount || GetRate(code + 1) != *number);
        if (isCode || qFuzzyCompare(1 + rate, 1 + *number))
            return code;
    }
    return NoCode;
}

// Kinds of line

bool IsLigneArticle(const QString &kind)
{
    return kind == LineKind::Article;
}

bool IsLigneSousTotal(const QString &kind)
{
    return kind == LineKind::Subtotal;
}

bool IsLigneSautPage(const QString &kind)
{
    return kind == LineKind::PageBreak;
}

bool IsLigneTypeT(const QString &kind)
{
    return kind == LineKind::Text;
}

bool IsLigneStock(const QString &kind)
{
    return IsLigneArticle(kind);
}

// Addresses

void FillCityFromPostCode(TAppObjData &object, const QString &postCode, const AddressFields &block)
{
    fillFromFirstRow(object, {block.town, block.countryId, block.countryName}, selectTowns("cpCode"),
                     postCode);
}

void FillCountry(TAppObjData &object, const QString &countryId, const AddressFields &block)
{
    fillFromFirstRow(object, {block.countryName, block.countryId},
                     "SELECT paPays, paID FROM Pays WHERE paID=?", countryId);
}

void FillAddressFromPostCodeId(TAppObjData &object, int postCodeId, const AddressFields &block)
{
    fillFromFirstRow(object, {block.town, block.countryId, block.countryName, block.postCode},
                     selectTowns("cpID"), postCodeId);
}
