#pragma once

// What the law and arithmetic say of sales documents. It knows nothing of the program: its figures come from
// what somebody has typed.

#include <QDate>
#include <QList>
#include <QMap>
#include <QString>

#include <cstdlib>
#include <optional>

namespace sales_ledger {

using Cents = qint64;
/// Rates are in hundredths of a per cent.
constexpr int WholeRate = 10000;

/// Halves go away from zero. The divisor is even.
constexpr Cents rounded(qint64 dividend, qint64 divisor)
{
    return (dividend + (dividend < 0 ? -divisor : divisor) / 2) / divisor;
}

struct VatRate {
    int vat;
    int surcharge;
};
inline const QMap<int, VatRate> VatRates{{1, {400, 50}}, {2, {1000, 140}}, {3, {2100, 520}}};
constexpr int DepositVatCode = 3;

struct Line {
    int vatCode;
    int quantity; ///< in hundredths
    Cents price;
    int discount = 0;
    // Typed over what the discount gives
    std::optional<Cents> netPrice = {};
    std::optional<Cents> typedAmount = {};

    Cents amount() const
    {
        if (typedAmount)
            return *typedAmount;
        return netPrice ? rounded(*netPrice * quantity, 100)
                        : rounded(price * quantity * (WholeRate - discount), 100 * WholeRate);
    }
    bool operator==(const Line &) const = default;
};

struct Document {
    QString customer;
    QDate date;
    bool isCredit = false;
    bool withSurcharge = false;
    QList<Line> lines = {};
    int discount = 0; ///< on the whole
    std::optional<Cents> depositWithVat = {};
    QMap<int, Cents> bases = {}; ///< as printed, once `accepts` has found them right

    /// Whether those may be its bases by VAT code. Where a discount on the whole is spread over several, a
    /// base may be a cent off, but not their sum.
    bool accepts(const QMap<int, Cents> &printed) const
    {
        const int sign = isCredit ? -1 : 1;
        if (depositWithVat) {
            const Cents base = rounded(*depositWithVat * WholeRate, WholeRate + VatRates[DepositVatCode].vat);
            return printed == QMap<int, Cents>{{DepositVatCode, base * sign}};
        }
        QMap<int, Cents> gross;
        for (const Line &line : lines)
            gross[line.vatCode] += line.amount() * sign;
        const Cents all = sumOf(gross), net = all - rounded(all * discount, WholeRate);
        const Cents tolerance = discount > 0 && gross.size() > 1 ? 1 : 0;
        if (printed.keys() != gross.keys() || sumOf(printed) != net)
            return false;
        if (gross.size() == 1)
            return true;
        for (const auto &[code, amount] : gross.asKeyValueRange()) {
            if (std::abs(printed[code] - rounded(amount * (WholeRate - discount), WholeRate)) > tolerance)
                return false;
        }
        return true;
    }

    bool saysTheSameAs(const Document &other) const
    {
        return customer == other.customer && date == other.date && withSurcharge == other.withSurcharge &&
               lines == other.lines && discount == other.discount;
    }

    Cents net() const { return sumOf(bases); }
    Cents vatOf(int code) const
    {
        return depositWithVat ? *depositWithVat - bases[code]
                              : rounded(bases[code] * VatRates[code].vat, WholeRate);
    }
    Cents surchargeOf(int code) const
    {
        return withSurcharge ? rounded(bases[code] * VatRates[code].surcharge, WholeRate) : 0;
    }
    Cents taxes() const
    {
        Cents sum = 0;
        for (const int code : bases.keys())
            sum += vatOf(code) + surchargeOf(code);
        return sum;
    }
    Cents total() const { return net() + taxes(); }

private:
    static Cents sumOf(const QMap<int, Cents> &amounts)
    {
        Cents sum = 0;
        for (const Cents amount : amounts)
            sum += amount;
        return sum;
    }
};

/// Money of a customer. What was paid in cash has no entry in the accounts.
struct Payment {
    QString customer;
    QDate date;
    Cents amount;
    bool throughBank;
};

} // namespace sales_ledger
