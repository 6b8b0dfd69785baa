#include "platform/values/Format.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"
#include "platform/values/Regional.h"

#include <QRegularExpression>

#include <charconv>
#include <cmath>

namespace {

/// A number as decimal digits: 0.`digits` × 10^`point`. Zero has no digits.
struct Decimal {
    bool negative = false;
    std::string digits;
    int point = 0;

    bool isZero() const { return digits.empty(); }
    QChar digitAt(int index) const
    {
        return QLatin1Char(index >= 0 && index < int(digits.size()) ? digits[index] : '0');
    }
    int decimals() const { return std::max(0, int(digits.size()) - point); }

    void dropTrailingZeros() { digits.erase(digits.find_last_not_of('0') + 1); }

    void roundTo(int places)
    {
        const int kept = point + places;
        if (kept >= int(digits.size()))
            return;
        const bool up = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        if (up) {
            digits.erase(digits.find_last_not_of('9') + 1);
            if (digits.empty()) {
                digits.push_back('0');
                ++point;
            }
            ++digits.back();
        }
        dropTrailingZeros();
    }
};

Decimal decimalOf(double value, int significant = 15)
{
    char text[40] = {};
    std::to_chars(text, text + sizeof text - 1, std::abs(value), std::chars_format::scientific,
                  significant - 1);
    const std::string_view written(text);
    const std::size_t mark = written.find('e');
    // NOLINTNEXTLINE(bugprone-unchecked-string-to-number-conversion): to_chars has just written it
    Decimal number{value < 0, std::string(written.substr(0, mark)), std::atoi(text + mark + 1) + 1};
    std::erase(number.digits, '.');
    number.dropTrailingZeros();
    return number;
}

Decimal decimalOf(Currency value)
{
    Decimal number{value < 0, std::to_string(value.raw())};
    std::erase(number.digits, '-');
    number.point = int(number.digits.size()) - 4;
    number.dropTrailingZeros();
    return number;
}

bool isQuote(QChar c)
{
    return c == '\'' || c == '"';
}

/// The text between the quote at `position` and its partner, on which `position` is left.
QStringView takeQuoted(QStringView pattern, qsizetype &position)
{
    const qsizetype first = position + 1;
    position = pattern.indexOf(pattern[position], first);
    if (position < 0)
        position = pattern.size();
    return pattern.mid(first, position - first);
}

/// One of the up to three patterns of a number.
struct NumberPattern {
    struct Piece {
        enum Kind { Literal, Digit, Point, Exponent } kind;
        QStringView text = {};
    };
    QVarLengthArray<Piece, 16> pieces;
    int integerPlaces = 0, leastIntegers = 0, decimalPlaces = 0, leastDecimals = 0;
    bool grouped = false, hasPoint = false, scientific = false;

    void addDigit(bool required)
    {
        pieces.append({Piece::Digit});
        if (hasPoint) {
            ++decimalPlaces;
            leastDecimals = required ? decimalPlaces : leastDecimals;
        } else {
            ++integerPlaces;
            leastIntegers += required || leastIntegers > 0;
        }
    }
};

QVarLengthArray<NumberPattern, 3> readPatterns(QStringView text)
{
    using Piece = NumberPattern::Piece;
    QVarLengthArray<NumberPattern, 3> patterns(1);
    for (qsizetype i = 0; i < text.size(); ++i) {
        NumberPattern &pattern = patterns.back();
        const QChar c = text[i];
        if (c == ';') {
            patterns.emplace_back();
        } else if (c == '0' || c == '#') {
            pattern.addDigit(c == '0');
        } else if (c == ',') {
            pattern.grouped = true;
        } else if (c == '.') {
            if (!std::exchange(pattern.hasPoint, true))
                pattern.pieces.append({Piece::Point});
        } else if ((c == 'E' || c == 'e') && i + 1 < text.size() &&
                   (text[i + 1] == '+' || text[i + 1] == '-')) {
            const qsizetype first = i++;
            while (i + 1 < text.size() && text[i + 1] == '0')
                ++i;
            pattern.pieces.append({Piece::Exponent, text.mid(first, i + 1 - first)});
            pattern.scientific = true;
        } else {
            pattern.pieces.append({Piece::Literal, isQuote(c) ? takeQuoted(text, i) : text.mid(i, 1)});
        }
    }
    return patterns;
}

QString exponentText(QStringView pattern, int exponent)
{
    const char *sign = exponent < 0 ? "-" : pattern[1] == '+' ? "+" : "";
    return pattern.left(1).toString() + sign +
           QString::number(std::abs(exponent)).rightJustified(pattern.size() - 2, '0');
}

QString fill(const NumberPattern &pattern, Decimal number, bool withSign, const Regional &settings)
{
    int exponent = 0;
    if (pattern.scientific && !number.isZero()) {
        number.roundTo(pattern.integerPlaces + pattern.decimalPlaces - number.point);
        exponent = number.point - pattern.integerPlaces;
        number.point = pattern.integerPlaces;
    }
    number.roundTo(pattern.decimalPlaces);
    if (number.isZero())
        number = {};
    const int decimals = std::max(number.decimals(), pattern.leastDecimals);

    QString text = withSign && number.negative ? "-" : "";
    int integersLeft = std::max(number.point, pattern.leastIntegers);
    const auto writeIntegersDownTo = [&](int left) {
        while (integersLeft > left) {
            text += number.digitAt(number.point - integersLeft--);
            if (pattern.grouped && integersLeft > 0 && integersLeft % 3 == 0)
                text += settings.thousandsSeparator;
        }
    };
    int placesLeft = pattern.integerPlaces, decimalsWritten = 0;
    for (const auto &piece : pattern.pieces) {
        switch (piece.kind) {
        case NumberPattern::Piece::Literal: text += piece.text; break;
        case NumberPattern::Piece::Exponent: text += exponentText(piece.text, exponent); break;
        case NumberPattern::Piece::Point:
            writeIntegersDownTo(0);
            if (decimals > 0)
                text += settings.decimalSeparator;
            break;
        case NumberPattern::Piece::Digit:
            if (placesLeft > 0)
                writeIntegersDownTo(--placesLeft);
            else if (decimalsWritten < decimals)
                text += number.digitAt(number.point + decimalsWritten++);
        }
    }
    return text;
}

/// No result when the pattern asks for the general form.
std::optional<QString> formatDecimal(const Decimal &number, QStringView text, const Regional &settings)
{
    const auto patterns = readPatterns(text);
    const auto has = [&](int index) { return index < patterns.size() && !patterns[index].pieces.isEmpty(); };
    int chosen = number.negative && has(1) ? 1 : 0;
    Decimal shown = number;
    if (has(chosen) && !patterns[chosen].scientific)
        shown.roundTo(patterns[chosen].decimalPlaces);
    if (shown.isZero())
        chosen = has(2) ? 2 : 0;
    return has(chosen) ? std::optional(fill(patterns[chosen], shown, chosen == 0, settings)) : std::nullopt;
}

QString datePart(const QDateTime &moment, char16_t letter, int count, const Regional &settings)
{
    const QDate date = moment.date();
    const QTime time = moment.time();
    const auto padded = [](int number, int width) {
        return QString::number(number).rightJustified(width, '0');
    };
    const int width = std::min(count, 2);
    const auto names = count == 3 ? QLocale::ShortFormat : QLocale::LongFormat;
    const QLocale &words = spanishRegional().locale;
    switch (letter) {
    case 'd':
        if (count > 4)
            return formatDate(date, {}, settings);
        return count > 2 ? words.dayName(date.dayOfWeek(), names) : padded(date.day(), width);
    case 'm': return count > 2 ? words.standaloneMonthName(date.month(), names) : padded(date.month(), width);
    case 'y': return count > 2 ? padded(date.year(), 4) : padded(date.year() % 100, 2);
    case 'h': return padded(time.hour(), width);
    case 'n': return padded(time.minute(), width);
    case 's': return padded(time.second(), width);
    default: return padded(time.msec(), count > 1 ? 3 : 1);
    }
}

[[noreturn]] void badPattern(QStringView pattern)
{
    throw EConvertError(Format(tr("Le format « %s » ne convient pas à ses valeurs."), pattern.toString()));
}

std::optional<QString> formatValue(const QVariant &value, char16_t type, int precision)
{
    if (type == 's') {
        const QString text = valueAs<QString>(value);
        return precision < 0 ? text : text.left(precision);
    }
    if (!isNumber(value))
        return std::nullopt;
    const auto byPattern = [&](const QString &pattern) {
        return varType(value) == varCurrency ? formatNumber(valueAs<Currency>(value), pattern)
                                             : formatNumber(valueAs<double>(value), pattern);
    };
    const QString decimals(precision < 0 ? 2 : precision, '0');
    switch (type) {
    case 'd':
    case 'u':
    case 'x': {
        const qint64 number = valueAs<qint64>(value);
        const QString digits = QString::number(number, type == 'x' ? 16 : 10).toUpper().remove('-');
        return (number < 0 ? "-" : "") + digits.rightJustified(precision, '0');
    }
    case 'f': return byPattern("0." + decimals);
    case 'n': return byPattern("#,##0." + decimals);
    case 'm': return byPattern("#,##0." + decimals + " €");
    case 'g': return byPattern({});
    default: return std::nullopt;
    }
}

} // namespace

QString formatNumber(double value, QAnyStringView pattern, const Regional &settings)
{
    if (const auto text = std::isfinite(value) ? formatDecimal(decimalOf(value), pattern.toString(), settings)
                                               : std::nullopt)
        return *text;
    return valueText(value, settings);
}

QString formatNumber(Currency value, QAnyStringView pattern, const Regional &settings)
{
    if (const auto text = formatDecimal(decimalOf(value), pattern.toString(), settings))
        return *text;
    return valueText(toValue(value), settings);
}

QString generalFloatText(double value, int digits)
{
    if (!std::isfinite(value))
        return QString::number(value).toUpper();
    Decimal number = decimalOf(value, digits);
    if (number.isZero())
        return "0";
    const bool scientific = number.point > digits || number.point < -4;
    const int exponent = scientific ? std::exchange(number.point, 1) - 1 : 0;
    QString text = number.negative ? "-" : "";
    for (int index = std::min(0, number.point - 1); index < number.point + number.decimals(); ++index) {
        if (index == number.point)
            text += '.';
        text += number.digitAt(index);
    }
    return scientific ? text + 'E' + QString::number(exponent) : text;
}

QString formatDateTime(const QDateTime &moment, QAnyStringView anyPattern, const Regional &settings)
{
    const QString pattern = anyPattern.toString();
    if (!moment.isValid())
        return {};
    if (pattern.isEmpty())
        return formatDateTime(
            moment, ShortDateFormat + QString(moment.time() == QTime(0, 0) ? "" : " hh:nn:ss"), settings);

    QString text;
    bool afterHours = false;
    for (qsizetype i = 0; i < pattern.size(); ++i) {
        const QChar letter = pattern[i].toLower();
        if (QStringView(u"dmyhnsz").contains(letter)) {
            int count = 1;
            for (; i + 1 < pattern.size() && pattern[i + 1].toLower() == letter; ++i)
                ++count;
            text += datePart(moment, letter == 'm' && afterHours ? u'n' : letter.unicode(), count, settings);
            afterHours = letter == 'h';
        } else if (isQuote(letter)) {
            text += takeQuoted(pattern, i);
        } else {
            text += letter == '/' ? settings.dateSeparator : pattern[i];
        }
    }
    return text;
}

QString formatDate(QDate date, QAnyStringView pattern, const Regional &settings)
{
    return formatDateTime(wallTime(date), pattern, settings);
}

QString formatValues(QStringView pattern, const QVariantList &values)
{
    static const QRegularExpression place(R"(%(?:(\d{1,2}):)?(-?)(\d{0,4})(?:\.(\d{1,3}))?(.?))");
    QString text;
    qsizetype copied = 0, next = 0;
    for (const auto &match : place.globalMatch(pattern.toString())) {
        text += pattern.mid(copied, match.capturedStart() - copied);
        copied = match.capturedEnd();
        if (match.captured() == "%%") {
            text += '%';
            continue;
        }
        if (match.hasCaptured(1))
            next = match.captured(1).toInt();
        if (next >= values.size() || match.capturedLength(5) == 0)
            badPattern(pattern);
        const int precision = match.hasCaptured(4) ? match.captured(4).toInt() : -1;
        const auto value = formatValue(values[next++], match.captured(5)[0].toLower().unicode(), precision);
        if (!value)
            badPattern(pattern);
        const int width = match.captured(3).toInt();
        text += match.capturedLength(2) ? value->leftJustified(width) : value->rightJustified(width);
    }
    return text += pattern.mid(copied);
}
