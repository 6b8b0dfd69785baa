#include "platform/values/Currency.h"

#include "platform/Error.h"
#include "platform/Translation.h"

#include <QDebug>

#include <algorithm>
#include <cmath>

namespace {

/// How many ten-thousandths the last of `decimals` places is worth.
qint64 stepOf(int decimals)
{
    constexpr qint64 steps[] = {10000, 1000, 100, 10, 1};
    return steps[std::clamp(decimals, 0, 4)];
}

} // namespace

void Currency::overflow()
{
    throw Error(tr("Le montant est trop grand."));
}

void Currency::divisionByZero()
{
    throw Error(tr("Division par zéro."));
}

Currency Currency::fromQuotient(Wide dividend, Wide divisor, int decimals, Rounding mode)
{
    if (divisor == 0)
        divisionByZero();
    const bool negative = (dividend < 0) != (divisor < 0);
    const Wide size = dividend < 0 ? -dividend : dividend;
    const Wide unit = (divisor < 0 ? -divisor : divisor) * stepOf(decimals);
    const Wide rest = size % unit;
    const bool up = mode == Rounding::Half ? rest * 2 >= unit : mode == Rounding::AwayFromZero && rest != 0;
    const Wide result = (size / unit + up) * stepOf(decimals);
    return fromRaw(narrow(negative ? -result : result));
}

Currency Currency::fromScaled(long double tenThousandths, int decimals)
{
    if (!(std::abs(tenThousandths) < 1e19L))
        overflow();
    const long double steps = tenThousandths / stepOf(decimals);
    // A double that stands for an exact half may lie a few units of its last place below it.
    const long double noise = std::min(std::abs(steps) * 1e-15L, 1e-3L);
    // Through 64 bits, which the processor converts itself: every amount that is read passes here.
    const Wide size = Wide(quint64(std::round(std::abs(steps) + noise))) * stepOf(decimals);
    return fromRaw(narrow(steps < 0 ? -size : size));
}

Currency Currency::fromDouble(double value, int decimals)
{
    return fromScaled(static_cast<long double>(value) * Scale, decimals);
}

std::optional<Currency> Currency::fromString(QStringView text)
{
    text = text.trimmed();
    const bool negative = text.startsWith('-');
    if (negative || text.startsWith('+'))
        text = text.mid(1);

    int exponent = 0;
    if (const qsizetype mark = text.indexOf('E', 0, Qt::CaseInsensitive); mark >= 0) {
        bool valid = false;
        exponent = text.mid(mark + 1).toShort(&valid);
        if (!valid)
            return std::nullopt;
        text = text.left(mark);
    }

    const qsizetype point = text.indexOf('.');
    if (text.size() == (point >= 0 ? 1 : 0))
        return std::nullopt;
    constexpr Wide Limit = std::numeric_limits<qint64>::max();
    qsizetype placesLeft = (point >= 0 ? point : text.size()) + exponent + 4;
    Wide count = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (i == point)
            continue;
        const int digit = text[i].unicode() - '0';
        if (digit < 0 || digit > 9 || count > Limit)
            return std::nullopt;
        if (placesLeft > 0)
            count = count * 10 + digit;
        else if (placesLeft == 0)
            count += digit >= 5;
        --placesLeft;
    }
    for (; placesLeft > 0 && count <= Limit; --placesLeft)
        count *= 10;
    if (count > Limit)
        return std::nullopt;
    return fromRaw(qint64(negative ? -count : count));
}

QString Currency::toString() const
{
    const quint64 size = raw_ < 0 ? -quint64(raw_) : quint64(raw_);
    QString text = QString::number(size / Scale);
    if (const quint64 fraction = size % Scale) {
        text += '.' + QString::number(Scale + fraction).mid(1);
        while (text.endsWith('0'))
            text.chop(1);
    }
    return raw_ < 0 ? '-' + text : text;
}

Currency Currency::rounded(int decimals, Rounding mode) const
{
    return fromQuotient(raw_, 1, decimals, mode);
}

Currency Currency::times(Currency factor, int decimals) const
{
    return share(factor, 1, decimals);
}

Currency Currency::dividedBy(Currency divisor, int decimals) const
{
    return share(1, divisor, decimals);
}

Currency Currency::percent(double rate, int decimals) const
{
    return fromScaled(static_cast<long double>(raw_) * rate / 100, decimals);
}

Currency Currency::share(Currency part, Currency whole, int decimals) const
{
    return fromQuotient(Wide(raw_) * part.raw_, whole.raw_, decimals);
}

Currency operator""_eur(const char *text, std::size_t size)
{
    const auto amount = Currency::fromString(QString::fromLatin1(text, qsizetype(size)));
    CHECK_INVARIANT(amount.has_value());
    return *amount;
}

QDebug operator<<(QDebug stream, Currency amount)
{
    return stream << qUtf8Printable(amount.toString());
}

QList<Currency> split(Currency total, const QList<double> &percentages, int decimals)
{
    QList<Currency> shares;
    Currency rest = total;
    for (const double percentage : percentages) {
        const bool last = shares.size() == percentages.size() - 1;
        shares << (last ? rest : total.percent(percentage, decimals));
        rest -= shares.last();
    }
    return shares;
}
