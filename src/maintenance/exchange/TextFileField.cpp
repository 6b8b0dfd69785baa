#include "maintenance/exchange/TextFile.h"

#include "foundation/tools/TextTools.h"
#include "platform/values/Clock.h"
#include "platform/values/Regional.h"
#include "platform/values/Value.h"

namespace {

QString withOnlyFirst(QChar sign, const QString &text)
{
    const qsizetype rest = text.indexOf(sign) + 1;
    return text.left(rest) + text.mid(rest).remove(sign);
}

int numberOf(const QString &text)
{
    bool valid = false;
    const int number = text.toInt(&valid);
    return valid ? number : -1;
}

/// Without the points and commas that follow the last digit: the one of "12,50 Eur." separates nothing.
QString withoutClosingMarks(const QString &text)
{
    const qsizetype end =
        std::find_if(text.rbegin(), text.rend(), [](QChar c) { return c.isDigit(); }).base() - text.begin();
    return end == text.size() ? text : text.left(end) + text.mid(end).remove('.').remove(',');
}

} // namespace

const QString &TTextFileField::RawValue() const
{
    file_.ParseLine();
    return rawValue_;
}

QString TTextFileField::GetValue() const
{
    QStringView value = RawValue();
    while (!value.isEmpty() && value.front() <= ' ')
        value = value.sliced(1);
    while (!value.isEmpty() && value.back() <= ' ')
        value.chop(1);
    return value.toString();
}

int TTextFileField::AsInteger() const
{
    return withOnlyFirst('-', KeepChars(RawValue(), "-0123456789")).toInt();
}

Currency TTextFileField::AsCurrency() const
{
    const QString raw = withoutClosingMarks(RawValue());
    const qsizetype point = raw.lastIndexOf('.'), comma = raw.lastIndexOf(',');
    const QString separators = point >= 0 && comma >= 0
                                   ? QString(raw[std::max(point, comma)])
                                   : file_.DecimalSeparator + regional().decimalSeparator;
    QString number = KeepChars(raw, "-0123456789" + separators);
    for (const QChar separator : separators)
        number.replace(separator, '.');
    return number.isEmpty() ? Currency() : valueAs<Currency>(withOnlyFirst('-', withOnlyFirst('.', number)));
}

QString TTextFileField::guessDecimalSeparator() const
{
    const QString value = withoutClosingMarks(GetValue());
    const qsizetype point = value.lastIndexOf('.'), comma = value.lastIndexOf(',');
    if (point >= 0 && comma >= 0)
        return value.at(std::max(point, comma));
    const auto other =
        std::ranges::find_if_not(value, [](QChar c) { return c.isDigit() || c == '-' || c == '+'; });
    return other != value.end() && (*other == '.' || *other == ',') ? QString(*other) : QString();
}

bool TTextFileField::AsBoolean() const
{
    return !TextInArray(GetValue(), {"", "N", "Non", "No", "false", "0"});
}

std::optional<QDate> TTextFileField::date() const
{
    const QString value = GetValue();
    const bool separated = !file_.DateSeparator.isEmpty() && !file_.DateSeparator.front().isNull();
    const QStringList parts = separated ? value.split(file_.DateSeparator)
                                        : QStringList{value.left(2), value.mid(2, 2), value.mid(4)};
    QDate date;
    if (parts.size() == 3 && !file_.DateFormat.isEmpty()) {
        const int dayPlace = file_.DateFormat.startsWith("mm") ? 1 : 0;
        const int year = numberOf(parts[2]);
        const int century = parts[2].size() <= 2 ? today().year() / 100 * 100 : 0;
        if (year >= 0)
            date = QDate(century + year, numberOf(parts[1 - dayPlace]), numberOf(parts[dayPlace]));
    }
    return date.isValid() ? std::optional(date) : std::nullopt;
}

QString TTextFileField::GuessDateFormat() const
{
    const QString value = GetValue();
    if (value.size() < 6)
        return {};
    const QChar separator = value[2].isDigit() ? QChar() : value[2];
    if (std::ranges::any_of(value, [&](QChar c) { return !c.isDigit() && c != separator; }))
        return {};
    const int width = separator.isNull() ? 2 : 3;
    const QString yearText = value.mid(2 * width);
    int day = numberOf(value.left(2)), month = numberOf(value.mid(width, 2));
    const bool monthFirst = day <= 12 && month > 12;
    if (monthFirst)
        std::swap(day, month);
    if (const int year = numberOf(yearText);
        day < 1 || day > 31 || month < 1 || month > 12 || year < 0 || year > 3000)
        return {};
    return QString(separator) + (monthFirst ? "mm/dd/" : "dd/mm/") + QString(yearText.size(), 'y');
}
