#include "maintenance/exchange/ColumnForm.h"

#include "foundation/tools/TextTools.h"
#include "platform/values/Clock.h"

#include <algorithm>

namespace {

constexpr int YearsAhead = 20;

bool isDigit(QChar sign)
{
    return sign >= '0' && sign <= '9';
}

struct WrittenNumber {
    QString digits; ///< with their points and commas
    bool negative = false;
};

/// Nothing when other signs stand among the digits, or none do.
std::optional<WrittenNumber> writtenNumber(const QString &value)
{
    const auto isMark = [](QChar sign) { return sign == '.' || sign == ','; };
    auto first = std::ranges::find_if(value, isDigit);
    const auto end = std::find_if(value.rbegin(), value.rend(), isDigit).base();
    if (first == value.end())
        return std::nullopt;
    // The point of ".5" belongs to the number, that of "Eur.5" doesn't.
    if (first != value.begin() && isMark(first[-1]) && (first - value.begin() == 1 || !first[-2].isLetter()))
        --first;

    WrittenNumber number;
    for (auto sign = first; sign != end; ++sign) {
        if (isDigit(*sign) || isMark(*sign))
            number.digits += *sign;
        else if (!sign->isSpace() && *sign != '\'' && *sign != u'’')
            return std::nullopt;
    }
    const QStringView before(value.begin(), first), after(end, value.end());
    if (after.contains(u'-'))
        return std::nullopt;
    number.negative = before.contains(u'-') || before.contains(u'−') ||
                      (before.trimmed().startsWith(u'(') && after.trimmed().endsWith(u')'));
    return number;
}

/// The decimal sign that the digits themselves prove. Null when they have no point or comma, or a single one
/// that may also part thousands.
QChar provenDecimalSign(const QString &digits)
{
    const qsizetype points = digits.count('.'), commas = digits.count(',');
    const qsizetype last = std::max(digits.lastIndexOf('.'), digits.lastIndexOf(','));
    if (last < 0)
        return {};
    if (points > 0 && commas > 0)
        return digits[last];
    if (points + commas > 1)
        return points > 0 ? ',' : '.';
    const bool maybeThousands =
        last >= 1 && last <= 3 && digits.size() - last == 4 && !digits.startsWith('0');
    return maybeThousands ? QChar() : digits[last];
}

struct WrittenDate {
    int first = 0, second = 0; ///< the day and the month, in either order
    int year = 0;

    bool provesMonthFirst() const { return second > 12; }
    bool provesDayFirst() const { return first > 12; }
};

int yearOf(QStringView digits)
{
    const int year = digits.toInt(), latest = today().year() + YearsAhead;
    return digits.size() > 2 ? year : latest - (latest - year) % 100;
}

std::optional<WrittenDate> writtenDate(const QString &value)
{
    if (value.size() < 6 || value.size() > 10 || !isDigit(value.front()))
        return std::nullopt;
    const auto separator = std::ranges::find_if_not(value, isDigit);
    const QStringList parts = separator == value.end()
                                  ? QStringList{value.left(2), value.mid(2, 2), value.mid(4)}
                                  : value.split(*separator);
    const auto isNumber = [](const QString &part) {
        return !part.isEmpty() && std::ranges::all_of(part, isDigit);
    };
    if (parts.size() != 3 || !std::ranges::all_of(parts, isNumber) || parts[0].size() > 2 ||
        parts[1].size() > 2 || (parts[2].size() != 2 && parts[2].size() != 4))
        return std::nullopt;
    return WrittenDate{parts[0].toInt(), parts[1].toInt(), yearOf(parts[2])};
}

} // namespace

void ColumnForm::learn(const QString &value)
{
    if (value.contains('.') || value.contains(',')) {
        if (const auto number = writtenNumber(value)) {
            const QChar sign = provenDecimalSign(number->digits);
            hasDecimalComma_ |= sign == ',';
            hasDecimalPoint_ |= sign == '.';
        }
    }
    if (const auto date = writtenDate(value))
        monthComesFirst_ |= date->provesMonthFirst() && !date->provesDayFirst();
}

std::optional<double> ColumnForm::number(const QString &value, QChar usualDecimalSign) const
{
    const auto written = writtenNumber(value);
    if (!written)
        return std::nullopt;
    QString digits = written->digits;
    QChar decimalSign = provenDecimalSign(digits);
    if (decimalSign.isNull())
        decimalSign = hasDecimalComma_ ? ',' : hasDecimalPoint_ ? '.' : usualDecimalSign;
    digits.remove(decimalSign == ',' ? '.' : ',').replace(',', '.');
    bool valid = false;
    const double number = digits.toDouble(&valid);
    return valid ? std::optional(written->negative ? -number : number) : std::nullopt;
}

std::optional<QDate> ColumnForm::date(const QString &value) const
{
    const auto written = writtenDate(value);
    if (!written)
        return std::nullopt;
    const bool monthFirst = written->provesMonthFirst() || (monthComesFirst_ && !written->provesDayFirst());
    const QDate date(written->year, monthFirst ? written->first : written->second,
                     monthFirst ? written->second : written->first);
    return date.isValid() ? std::optional(date) : std::nullopt;
}

bool meansYes(const QString &value)
{
    return !TextInArray(value, {"", "N", "No", "Non", "F", "False", "Falso", "-"}) &&
           ColumnForm().number(value) != 0.0;
}
