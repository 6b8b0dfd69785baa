#include "foundation/tools/ValueTools.h"

#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"

#include <cmath>

namespace {

bool isDigit(QChar c)
{
    return c >= '0' && c <= '9';
}

template <class T>
T currentAs(const QVariant &current)
{
    return convertValue<T>(current).value_or(T());
}

} // namespace

QString IntToStorageText(qint64 value)
{
    return QString::number(value);
}

QString FloatToStorageText(double value)
{
    return generalFloatText(value);
}

QString CurrToStorageText(Currency value)
{
    return value.toString();
}

QString DateTimeToStorageText(const QDateTime &value)
{
    return formatDateTime(value, u"mm'/'dd'/'yyyy hh:nn:ss");
}

QString BoolToStorageText(bool value)
{
    return value ? "1" : "0";
}

QString StrToStorageText(const QString &value)
{
    return value;
}

QString DateToStorageText(QDate value)
{
    return formatDate(value.isValid() ? value : today(), u"dd'/'mm'/'yyyy");
}

QString LocalDateToStorageText(const QString &text, bool raiseOnError)
{
    const QDate date = TextToDateDef(text);
    if (!date.isValid() && raiseOnError)
        throwConvertError(text);
    return DateToStorageText(date);
}

QString VarToStorageText(const QVariant &value)
{
    switch (varType(value)) {
    case varDate: return DateTimeToStorageText(valueAs<QDateTime>(value));
    case varBoolean: return BoolToStorageText(valueAs<bool>(value));
    case varByte:
    case varBytes: return {};
    default: return comparableText(value);
    }
}

int StorageTextToInt(const QString &text, int fallback)
{
    bool valid = false;
    const int number = text.toInt(&valid);
    return valid && isDigit(text.back()) ? number : fallback;
}

double StorageTextToFloat(const QString &text, double fallback)
{
    return parseFloat(text, '.').value_or(fallback);
}

Currency StorageTextToCurr(const QString &text, Currency fallback)
{
    return Currency::fromString(text).value_or(fallback);
}

QDateTime StorageTextToDateTime(const QString &text, const QDateTime &fallback)
{
    return parseDateTime(text, DateOrder::MonthDayYear, '/').value_or(fallback);
}

QDateTime StorageTextToDate(const QString &text)
{
    const auto date = parseDate(text, DateOrder::DayMonthYear, '/');
    return date ? wallTime(*date) : now();
}

bool StorageTextToBool(const QString &text, bool fallback)
{
    const QChar first = text.isEmpty() ? QChar() : text.front().toUpper();
    return QStringView(u"1OTX").contains(first) || (fallback && !QStringView(u"0F").contains(first));
}

QString StorageTextToStr(const QString &text, const QString &)
{
    return text;
}

QVariant StorageTextToVar(const QString &text, const QVariant &current, VarType type)
{
    switch (type) {
    case varSmallint:
    case varInteger: return StorageTextToInt(text, currentAs<int>(current));
    case varSingle:
    case varDouble: return StorageTextToFloat(text, currentAs<double>(current));
    case varCurrency: return toValue(StorageTextToCurr(text, currentAs<Currency>(current)));
    case varDate: return toValue(StorageTextToDateTime(text, currentAs<QDateTime>(current)));
    case varOleStr:
    case varString: return text;
    case varBoolean: return StorageTextToBool(text, currentAs<bool>(current));
    default: return nullValue();
    }
}

double TextToFloatDef(const QString &text, double fallback)
{
    return parseFloat(text).value_or(fallback);
}

Currency TextToCurrDef(const QString &text, Currency fallback)
{
    return parseCurrency(text).value_or(fallback);
}

QDate TextToDateDef(const QString &text, QDate fallback)
{
    return parseDate(text).value_or(fallback);
}

QDateTime TextToDateTimeDef(const QString &text, const QDateTime &fallback)
{
    return parseDateTime(text).value_or(fallback);
}

QTime TextToTimeDef(const QString &text, QTime fallback)
{
    return parseTime(text).value_or(fallback);
}

QString CleanNumberText(const QString &text, const QString &fallback)
{
    const QChar separator = regional().decimalSeparator;
    const QString typed = text.trimmed().toUpper();
    QString number;
    for (qsizetype i = 0; i < typed.size(); ++i) {
        const QChar c = typed[i];
        if (isDigit(c) || c == 'E' || (c == '-' && (i == 0 || typed[i - 1] == 'E')))
            number += c;
        else if ((c == '.' || c == ',') && !number.contains(separator))
            number += separator;
    }
    return number.isEmpty() || number == "-" || number == separator ? fallback : number;
}

QChar FilterNumericKey(QChar key, const QString &currentText, bool positiveOnly)
{
    const QChar separator = regional().decimalSeparator;
    if (key == '.' || key == ',')
        return currentText.contains(separator) ? QChar() : separator;
    const bool passes =
        isDigit(key) || key == '\b' || (key == '-' && !positiveOnly && !currentText.contains('-'));
    return passes ? key : QChar();
}

QString ConvertNumberBase(const QString &text, int fromBase, int toBase)
{
    if (text.isEmpty() || std::min(fromBase, toBase) < 2 || std::max(fromBase, toBase) > 36)
        return {};
    quint32 number = 0;
    for (const QChar c : text.toUpper())
        number = number * fromBase + c.unicode() - (isDigit(c) ? '0' : 'A' - 10);
    return QString::number(number, toBase).toUpper();
}

QString VarToStrDef(const QVariant &value, const QString &fallback)
{
    return valueAs(value, fallback);
}

int VarToIntDef(const QVariant &value, int fallback)
{
    return valueAs(value, fallback);
}

double VarToFloatDef(const QVariant &value, double fallback)
{
    return valueAs(value, fallback);
}

Currency VarToCurrDef(const QVariant &value, Currency fallback)
{
    return valueAs(value, fallback);
}

QDateTime VarToDateTimeDef(const QVariant &value, const QDateTime &fallback)
{
    return valueAs(value, fallback);
}

bool VarToBoolDef(const QVariant &value, bool fallback)
{
    return valueAs(value, fallback);
}

QString FormatVariant(const QVariant &value, const QString &format)
{
    switch (varType(value)) {
    case varSingle:
    case varDouble: return formatNumber(valueAs<double>(value), format);
    case varCurrency: return formatNumber(valueAs<Currency>(value), format);
    case varDate: return formatDateTime(valueAs<QDateTime>(value), format);
    default: return valueAs<QString>(value);
    }
}

QString GroupedNumberFormat(const QString &base, int decimals)
{
    QString format = base.isEmpty() ? "#,##0" : base;
    if (format.endsWith('.'))
        format.chop(1);
    return decimals > 0 ? format + '.' + QString(decimals, '0') : format;
}

QString PlainNumberFormat(int decimals)
{
    return GroupedNumberFormat("0", decimals);
}

int DecimalsOfFormat(const QString &format, int fallback)
{
    const qsizetype point = format.indexOf('.');
    if (point < 0)
        return fallback;
    const auto first = format.begin() + point + 1;
    return int(std::find_if(first, format.end(), [](QChar c) { return c != '0'; }) - first);
}

Currency RoundCurrency(Currency value, int decimals, bool awayFromZero)
{
    return value.rounded(decimals, awayFromZero ? Rounding::AwayFromZero : Rounding::Half);
}

double RoundFloat(double value, int decimals, bool awayFromZero)
{
    const double scale = std::pow(10.0, decimals);
    const double scaled = value * scale;
    // Beyond 2^52 a double has no fraction left to round.
    if (!(std::abs(scaled) < 0x1p52))
        return value;
    double whole = std::round(scaled);
    if (awayFromZero && generalFloatText(scaled) != generalFloatText(whole))
        whole = std::trunc(scaled) + std::copysign(1.0, scaled);
    return whole == 0 ? 0 : whole / scale;
}

int YearOfDate(QDate date)
{
    return date.year();
}

int MonthOfDate(QDate date)
{
    return date.month();
}

QDate FirstDayOfMonth(QDate date)
{
    return {date.year(), date.month(), 1};
}

QDate LastDayOfMonth(QDate date)
{
    return {date.year(), date.month(), date.daysInMonth()};
}

int DaysInMonthOf(QDate date)
{
    return date.daysInMonth();
}
