#pragma once

#include <QList>
#include <QMetaType>
#include <QString>

#include <compare>
#include <concepts>
#include <optional>

enum class Rounding {
    Half,         ///< to the nearest; a half goes away from zero
    AwayFromZero, ///< any remainder goes away from zero
    TowardZero,
};

/// An exact amount: a 64-bit count of ten-thousandths.
///
/// Operators are exact. What has to round is a named function, which rounds once, half away from zero, to
/// `decimals` places (0 to 4; more count as 4). Overflow and division by zero throw `Error`.
class Currency {
public:
    static constexpr qint64 Scale = 10000;

    constexpr Currency() = default;
    template <std::integral Integer>
    requires(!std::same_as<Integer, bool>) constexpr Currency(Integer units)
        : raw_(narrow(Wide(units) * Scale))
    {
    }

    static constexpr Currency fromRaw(qint64 tenThousandths)
    {
        Currency amount;
        amount.raw_ = tenThousandths;
        return amount;
    }
    /// The noise of binary fractions is forgiven: 1.005 at two decimals is 1.01.
    static Currency fromDouble(double value, int decimals = 4);
    /// Reads "-12.5" or "1E3", with blanks around; further decimals are rounded. No value when it isn't a
    /// number or doesn't fit.
    static std::optional<Currency> fromString(QStringView text);

    constexpr qint64 raw() const { return raw_; }
    double toDouble() const { return double(raw_) / Scale; }
    /// With "." and without trailing zeros: "-0.25", "10".
    QString toString() const;

    constexpr bool isZero() const { return raw_ == 0; }
    constexpr int sign() const { return (raw_ > 0) - (raw_ < 0); }
    constexpr Currency abs() const { return raw_ < 0 ? -*this : *this; }

    Currency rounded(int decimals, Rounding mode = Rounding::Half) const;
    Currency times(Currency factor, int decimals = 4) const;
    template <std::floating_point Float>
    Currency times(Float factor, int decimals = 4) const
    {
        return fromScaled(static_cast<long double>(raw_) * factor, decimals);
    }
    Currency dividedBy(Currency divisor, int decimals = 4) const;
    template <std::floating_point Float>
    Currency dividedBy(Float divisor, int decimals = 4) const
    {
        if (divisor == 0)
            divisionByZero();
        return fromScaled(static_cast<long double>(raw_) / divisor, decimals);
    }
    /// `rate` per cent of this amount.
    Currency percent(double rate, int decimals = 4) const;
    /// This amount × `part` ÷ `whole`.
    Currency share(Currency part, Currency whole, int decimals = 4) const;

    friend constexpr auto operator<=>(Currency, Currency) = default;
    friend constexpr Currency operator+(Currency a, Currency b)
    {
        return fromRaw(narrow(Wide(a.raw_) + b.raw_));
    }
    friend constexpr Currency operator-(Currency a, Currency b)
    {
        return fromRaw(narrow(Wide(a.raw_) - b.raw_));
    }
    constexpr Currency operator-() const { return Currency() - *this; }
    constexpr Currency &operator+=(Currency other) { return *this = *this + other; }
    constexpr Currency &operator-=(Currency other) { return *this = *this - other; }
    friend constexpr Currency operator*(Currency a, std::integral auto count)
    {
        return fromRaw(narrow(Wide(a.raw_) * count));
    }
    friend constexpr Currency operator*(std::integral auto count, Currency a) { return a * count; }

private:
    __extension__ using Wide = __int128;

    static constexpr qint64 narrow(Wide value)
    {
        if (value != qint64(value))
            overflow();
        return qint64(value);
    }
    [[noreturn]] static void overflow();
    [[noreturn]] static void divisionByZero();
    static Currency fromScaled(long double tenThousandths, int decimals);
    static Currency fromQuotient(Wide dividend, Wide divisor, int decimals, Rounding mode = Rounding::Half);

    qint64 raw_ = 0;
};

Q_DECLARE_METATYPE(Currency)

/// `"20.00"_eur`
Currency operator""_eur(const char *text, std::size_t size);

QDebug operator<<(QDebug stream, Currency amount);

// The rest of the interface, which nothing in the program calls.

/// Splits `total` by `percentages` into shares of `decimals` places.
///
/// The last share takes what rounding left over, so the shares always add up
/// to `total`: 10.00 in thirds is 3.33, 3.33, 3.34.
QList<Currency> split(Currency total, const QList<double> &percentages, int decimals);
