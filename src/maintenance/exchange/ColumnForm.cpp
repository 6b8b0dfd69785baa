#include "maintenance/exchange/ColumnForm.h"

#include "foundation/tools/TextTools.h"
#include "platform/values/Clock.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int YearsAhead = 20;

bool isDigit(QChar sign)
{
    return sign >= '0' && sign <= '9';
}

bool isMark(QChar sign)
{
    return sign == '.' || sign == ',' || sign == '\'';
}

struct WrittenNumber {
    QString digits; ///< with their points, commas and apostrophes
    bool negative = false;
};

/// Nothing when other signs stand among the digits, or none do.
std::optional<WrittenNumber> writtenNumber(QString value)
{
    value.replace(u'’', '\'').replace(u'´', '\'');
    auto first = std::ranges::find_if(std::as_const(value), isDigit);
    const auto end = std::find_if(value.crbegin(), value.crend(), isDigit).base();
    if (first == value.cend())
        return std::nullopt;
    // The point of ".5" belongs to the number, that of "Eur.5" doesn't. Spreadsheets mark texts as "'5".
    if (first != value.cbegin() && isMark(first[-1]) && first[-1] != '\'' &&
        (first - value.cbegin() == 1 || !first[-2].isLetter()))
        --first;

    WrittenNumber number{QString(first, end - first)};
    number.digits.removeIf([](QChar sign) { return sign.isSpace(); });
    if (!std::ranges::all_of(number.digits, [](QChar sign) { return isDigit(sign) || isMark(sign); }))
        return std::nullopt;
    const QStringView before(value.cbegin(), first), after(end, value.cend());
    if (after.contains(u'-'))
        return std::nullopt;
    number.negative = before.contains(u'-') || before.contains(u'−') ||
                      (before.trimmed().startsWith(u'(') && after.trimmed().endsWith(u')'));
    return number;
}

/// The decimal sign that the digits themselves prove. Null when they have no mark, or a single one that may
/// also part thousands.
QChar provenDecimalSign(const QString &digits)
{
    const auto marks = std::ranges::count_if(digits, isMark);
    if (marks == 0)
        return {};
    const qsizetype last = std::find_if(digits.rbegin(), digits.rend(), isMark).base() - digits.begin() - 1;
    if (marks > digits.count(digits[last]))
        return digits[last];
    if (marks > 1)
        return digits[last] == '.' ? ',' : '.';
    const bool maybeThousands =
        last >= 1 && last <= 3 && digits.size() - last == 4 && !digits.startsWith('0');
    return maybeThousands ? QChar() : digits[last];
}

struct WrittenDate {
    int first = 0, second = 0; ///< the day and the month, in either order
    int year = 0;
    bool yearFirst = false; ///< and then the month, whatever the others do

    bool provesMonthFirst() const { return !yearFirst && second > 12; }
    bool provesDayFirst() const { return !yearFirst && first > 12; }
};

int yearOf(QStringView digits)
{
    const int year = digits.toInt(), latest = today().year() + YearsAhead;
    return digits.size() > 2 ? year : latest - (latest - year) % 100;
}

QString withoutTime(const QString &value)
{
    static const QRegularExpression time(R"([T\s]\s*\d{1,2}:\d{2}.*$)");
    return value.contains(':') ? QString(value).remove(time) : value;
}

QList<QStringView> partsOfDate(QStringView value)
{
    const auto separator = std::ranges::find_if_not(value, isDigit);
    if (separator != value.end())
        return value.split(*separator);
    // No year begins with the number of a month.
    if (value.size() == 8 && value.mid(4, 2).toInt() <= 12)
        return {value.left(4), value.mid(4, 2), value.mid(6)};
    return {value.left(2), value.mid(2, 2), value.mid(4)};
}

std::optional<WrittenDate> writtenDate(const QString &text)
{
    constexpr int LongestWithTime = 40;
    if (text.size() < 6 || text.size() > LongestWithTime || !isDigit(text.front()))
        return std::nullopt;
    const QString value = withoutTime(text);
    if (value.size() > 10)
        return std::nullopt;
    QList<QStringView> parts = partsOfDate(value);
    const auto isNumber = [](QStringView part) {
        return !part.isEmpty() && std::ranges::all_of(part, isDigit);
    };
    const bool yearFirst = parts.size() == 3 && parts[0].size() == 4;
    if (yearFirst)
        parts = {parts[1], parts[2], parts[0]};
    if (parts.size() != 3 || !std::ranges::all_of(parts, isNumber) || parts[0].size() > 2 ||
        parts[1].size() > 2 || (parts[2].size() != 2 && parts[2].size() != 4))
        return std::nullopt;
    return WrittenDate{parts[0].toInt(), parts[1].toInt(), yearOf(parts[2]), yearFirst};
}

} // namespace

void ColumnForm::learn(const QString &value)
{
    if (std::ranges::any_of(value, [](QChar sign) { return isMark(sign) || sign == u'’' || sign == u'´'; })) {
        if (const auto number = writtenNumber(value)) {
            const QChar sign = provenDecimalSign(number->digits);
            // Whoever writes 12'50 means a comma.
            hasDecimalApostrophe_ |= sign == '\'';
            hasDecimalComma_ |= sign == ',' || sign == '\'';
            hasDecimalPoint_ |= sign == '.';
            if (sign.isNull() && ambiguous_.isEmpty() && !number->digits.contains('\''))
                ambiguous_ = std::ranges::any_of(number->digits, isMark) ? number->digits : QString();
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
    if (decimalSign.isNull() && hasDecimalApostrophe_ && digits.contains('\''))
        decimalSign = '\'';
    if (decimalSign.isNull())
        decimalSign = hasDecimalComma_ ? ',' : hasDecimalPoint_ ? '.' : usualDecimalSign;
    digits.removeIf([&](QChar sign) { return isMark(sign) && sign != decimalSign; })
        .replace(decimalSign, '.');
    bool valid = false;
    const double number = digits.toDouble(&valid);
    return valid ? std::optional(written->negative ? -number : number) : std::nullopt;
}

std::optional<QDate> ColumnForm::date(const QString &value) const
{
    const auto written = writtenDate(value);
    if (!written)
        return std::nullopt;
    const bool monthFirst =
        written->yearFirst || written->provesMonthFirst() || (monthComesFirst_ && !written->provesDayFirst());
    const QDate date(written->year, monthFirst ? written->first : written->second,
                     monthFirst ? written->second : written->first);
    return date.isValid() ? std::optional(date) : std::nullopt;
}

bool isRoundedCode(const QString &value)
{
    static const QRegularExpression rounded(R"(^\d([.,]\d+)?[Ee]\+\d+$)");
    return value.contains('+') && rounded.match(value).hasMatch();
}

bool isFormulaError(const QString &value)
{
    static const QRegularExpression failed(R"(^(#[^\sa-z]+[!?]|#N/[AD]|###+|Err:\d+)$)");
    return (value.startsWith('#') || value.startsWith('E')) && failed.match(value).hasMatch();
}

bool meansYes(const QString &value)
{
    return !TextInArray(value, {"", "N", "No", "Non", "F", "False", "Falso", "-"}) &&
           ColumnForm().number(value) != 0.0;
}
