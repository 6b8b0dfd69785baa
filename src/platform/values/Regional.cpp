#include "platform/values/Regional.h"

#include "platform/values/Clock.h"

#include <cmath>

namespace {

Regional settingsOf(const QLocale &locale)
{
    const QString pattern = locale.dateFormat(QLocale::ShortFormat);
    // A right-to-left language puts an invisible mark before it.
    const auto separator = std::ranges::find_if(
        pattern, [](QChar c) { return !c.isLetter() && c.category() != QChar::Other_Format; });
    return {.locale = locale,
            .decimalSeparator = locale.decimalPoint().front(),
            .thousandsSeparator = (locale.groupSeparator() + ' ').front(),
            .dateSeparator = separator != pattern.end() ? *separator : QChar('/')};
}

Regional &settings()
{
    static Regional current =
        QLocale::system().language() == QLocale::C ? spanishRegional() : settingsOf(QLocale::system());
    return current;
}

/// The text with "." as its separator; empty when it holds anything that a number doesn't.
QString plainNumber(QStringView text, QChar decimalSeparator)
{
    QString plain = text.trimmed().toString();
    for (QChar &c : plain) {
        if (c == decimalSeparator)
            c = '.';
        else if (!QStringView(u"0123456789+-eE").contains(c))
            return {};
    }
    return plain;
}

/// One to four digits, or -1.
int smallNumber(QStringView text)
{
    text = text.trimmed();
    const bool digits = std::all_of(text.begin(), text.end(), [](QChar c) { return c >= '0' && c <= '9'; });
    return digits && !text.isEmpty() && text.size() <= 4 ? text.toInt() : -1;
}

int fullYear(QStringView text)
{
    const int year = smallNumber(text);
    if (year < 0 || text.trimmed().size() > 2)
        return year;
    const int earliest = today().year() - 50;
    return earliest + (year - earliest % 100 + 100) % 100;
}

} // namespace

const Regional &regional()
{
    return settings();
}

void setRegional(const QLocale &locale)
{
    settings() = settingsOf(locale);
    QLocale::setDefault(locale);
}

const Regional &spanishRegional()
{
    static const Regional spanish = settingsOf(QLocale(QLocale::Spanish, QLocale::Spain));
    return spanish;
}

std::optional<double> parseFloat(QStringView text, QChar decimalSeparator)
{
    bool valid = false;
    const double number = plainNumber(text, decimalSeparator).toDouble(&valid);
    return valid && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::optional<Currency> parseCurrency(QStringView text, QChar decimalSeparator)
{
    return Currency::fromString(plainNumber(text, decimalSeparator));
}

std::optional<QDate> parseDate(QStringView text, DateOrder order, QChar separator)
{
    auto parts = text.split(separator);
    if (parts.size() != 2 && parts.size() != 3)
        return std::nullopt;
    const bool yearFirst = parts.size() == 3 && parts.first().trimmed().size() == 4;
    const int year = parts.size() == 2 ? today().year() : fullYear(parts.takeAt(yearFirst ? 0 : 2));
    const int dayPlace = order == DateOrder::DayMonthYear && !yearFirst ? 0 : 1;
    const QDate date(year, smallNumber(parts[1 - dayPlace]), smallNumber(parts[dayPlace]));
    return year > 0 && date.isValid() ? std::optional(date) : std::nullopt;
}

std::optional<QTime> parseTime(QStringView text)
{
    const auto parts = text.split(':');
    const auto part = [&](int index) { return index < parts.size() ? smallNumber(parts[index]) : 0; };
    const QTime time(part(0), part(1), part(2));
    return parts.size() <= 3 && time.isValid() ? std::optional(time) : std::nullopt;
}

std::optional<QDateTime> parseDateTime(QStringView text, DateOrder order, QChar separator)
{
    text = text.trimmed();
    const qsizetype blank = text.indexOf(' ');
    const auto date = parseDate(blank < 0 ? text : text.left(blank), order, separator);
    const auto time = blank < 0 ? QTime(0, 0) : parseTime(text.mid(blank + 1));
    return date && time ? std::optional(wallTime(*date, *time)) : std::nullopt;
}
