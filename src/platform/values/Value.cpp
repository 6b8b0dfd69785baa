#include "platform/values/Value.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"

#include <cmath>

namespace {

/// Only for a value of the type `varDate`.
QDateTime momentOf(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::QDate: return wallTime(value.toDate());
    case QMetaType::QTime: return wallTime(dayZero(), value.toTime());
    default:
        const QDateTime moment = value.toDateTime();
        return moment.timeSpec() == Qt::UTC ? moment : wallTime(moment.date(), moment.time());
    }
}

/// A comma too is a decimal separator everywhere, as `TypedNumber` has it: what was written in Spain is read
/// elsewhere.
QString withDecimalPoint(const QVariant &text)
{
    return text.toString().replace(regional().decimalSeparator, '.').replace(',', '.');
}

std::optional<QDateTime> momentOfText(const QString &text)
{
    if (const auto moment = parseDateTime(text))
        return moment;
    const QDate date = QDate::fromString(text.left(10), Qt::ISODate);
    const QTime time = text.size() > 10 ? QTime::fromString(text.mid(11), Qt::ISODate) : QTime(0, 0);
    return date.isValid() && time.isValid() ? std::optional(wallTime(date, time)) : std::nullopt;
}

template <class T>
std::optional<QVariant> convertedTo(const QVariant &value)
{
    const auto converted = convertValue<T>(value);
    return converted ? std::optional(QVariant::fromValue(*converted)) : std::nullopt;
}

/// Tells it of two unequal values without their texts, which take long to make.
bool surelyDiffer(VarType a, VarType b)
{
    if (a >= varString || b >= varString)
        return false;
    return (a == varCurrency && b == varCurrency) || (a == varDate) != (b == varDate) ||
           (a <= varNull) != (b <= varNull);
}

template <class T>
int compareAs(const QVariant &a, const QVariant &b)
{
    const T first = valueAs<T>(a), second = valueAs<T>(b);
    return (second < first) - (first < second);
}

} // namespace

VarType varType(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::UnknownType: return varEmpty;
    case QMetaType::Nullptr: return varNull;
    case QMetaType::Bool: return varBoolean;
    case QMetaType::UChar: return varByte;
    case QMetaType::Short: return varSmallint;
    case QMetaType::UShort:
    case QMetaType::Int: return varInteger;
    case QMetaType::UInt:
    case QMetaType::Long:
    case QMetaType::ULong:
    case QMetaType::LongLong:
    case QMetaType::ULongLong: return varInt64;
    case QMetaType::Float: return varSingle;
    case QMetaType::Double: return varDouble;
    case QMetaType::QChar:
    case QMetaType::QString: return varString;
    case QMetaType::QByteArray: return varBytes;
    case QMetaType::QDate: return value.toDate().isValid() ? varDate : varNull;
    case QMetaType::QTime: return value.toTime().isValid() ? varDate : varNull;
    case QMetaType::QDateTime: return value.toDateTime().isValid() ? varDate : varNull;
    default: return value.metaType() == QMetaType::fromType<Currency>() ? varCurrency : varUnknown;
    }
}

bool isNull(const QVariant &value)
{
    return varType(value) == varNull;
}

bool isNothing(const QVariant &value)
{
    return varType(value) <= varNull;
}

bool isNumber(const QVariant &value)
{
    const VarType type = varType(value);
    return (type >= varSmallint && type <= varCurrency) || type == varByte || type == varInt64;
}

QVariant toValue(QDate date)
{
    return toValue(wallTime(date));
}

QVariant toValue(const QDateTime &moment)
{
    return moment.isValid() ? QVariant(momentOf(moment)) : nullValue();
}

template <>
std::optional<double> convertValue(const QVariant &value)
{
    switch (varType(value)) {
    case varBoolean: return value.toBool() ? -1 : 0;
    case varCurrency: return value.value<Currency>().toDouble();
    case varDate: return toDayNumber(momentOf(value));
    case varString: return parseFloat(withDecimalPoint(value), '.');
    default: return isNumber(value) ? std::optional(value.toDouble()) : std::nullopt;
    }
}

template <>
std::optional<qint64> convertValue(const QVariant &value)
{
    switch (varType(value)) {
    case varByte:
    case varSmallint:
    case varInteger:
    case varInt64: return value.toLongLong();
    case varString: {
        bool whole = false;
        if (const qint64 number = value.toString().toLongLong(&whole); whole)
            return number;
        break;
    }
    default: break;
    }
    const auto number = convertValue<double>(value);
    return number && std::abs(*number) < 9e18 ? std::optional<qint64>(std::llround(*number)) : std::nullopt;
}

template <>
std::optional<int> convertValue(const QVariant &value)
{
    const auto number = convertValue<qint64>(value);
    return number && *number == int(*number) ? std::optional(int(*number)) : std::nullopt;
}

template <>
std::optional<Currency> convertValue(const QVariant &value)
{
    switch (varType(value)) {
    case varCurrency: return value.value<Currency>();
    case varString: return Currency::fromString(withDecimalPoint(value));
    default:
        const auto number = convertValue<double>(value);
        if (!number || !(std::abs(*number) <= 922'337'203'685'477))
            return std::nullopt;
        return Currency::fromDouble(*number);
    }
}

template <>
std::optional<bool> convertValue(const QVariant &value)
{
    if (varType(value) == varString) {
        const QString word = value.toString().trimmed().toLower();
        if (word == "true" || word == "false")
            return word == "true";
    }
    const auto number = convertValue<double>(value);
    return number ? std::optional(*number != 0) : std::nullopt;
}

template <>
std::optional<QString> convertValue(const QVariant &value)
{
    return isNothing(value) || varType(value) == varUnknown ? std::nullopt
                                                            : std::optional(valueText(value, regional()));
}

template <>
std::optional<QDateTime> convertValue(const QVariant &value)
{
    switch (varType(value)) {
    case varDate: return momentOf(value);
    case varString: return momentOfText(value.toString().trimmed());
    default:
        const QDateTime moment = isNumber(value) ? fromDayNumber(valueAs<double>(value)) : QDateTime();
        return moment.isValid() ? std::optional(moment) : std::nullopt;
    }
}

template <>
std::optional<QDate> convertValue(const QVariant &value)
{
    const auto moment = convertValue<QDateTime>(value);
    return moment ? std::optional(moment->date()) : std::nullopt;
}

template <>
std::optional<QByteArray> convertValue(const QVariant &value)
{
    const VarType type = varType(value);
    return type == varBytes || type == varString ? std::optional(value.toByteArray()) : std::nullopt;
}

std::optional<QVariant> convertValue(const QVariant &value, VarType type)
{
    if (isNothing(value))
        return isEmpty(value) ? QVariant() : nullValue();
    switch (type) {
    case varByte:
    case varSmallint:
    case varInteger: return convertedTo<int>(value);
    case varInt64: return convertedTo<qint64>(value);
    case varSingle:
    case varDouble: return convertedTo<double>(value);
    case varCurrency: return convertedTo<Currency>(value);
    case varDate: return convertedTo<QDateTime>(value);
    case varBoolean: return convertedTo<bool>(value);
    case varOleStr:
    case varString: return convertedTo<QString>(value);
    case varBytes: return convertedTo<QByteArray>(value);
    default: return std::nullopt;
    }
}

QString valueText(const QVariant &value, const Regional &settings)
{
    switch (varType(value)) {
    case varEmpty:
    case varNull:
    case varUnknown: return {};
    case varBoolean: return value.toBool() ? "True" : "False";
    case varSingle:
    case varDouble:
    case varCurrency: return comparableText(value).replace('.', settings.decimalSeparator);
    case varDate: return formatDateTime(momentOf(value), {}, settings);
    case varByte: return QString::number(value.toInt());
    default: return value.toString();
    }
}

void throwConvertError(const QVariant &value)
{
    throw EConvertError(
        Format(tr("La valeur « %s » n'est pas valide ici."), convertValue<QString>(value).value_or("?")));
}

QString comparableText(const QVariant &value)
{
    switch (varType(value)) {
    case varSingle: return generalFloatText(value.toDouble(), 7);
    case varDouble: return generalFloatText(value.toDouble());
    case varCurrency: return value.value<Currency>().toString();
    case varDate: return formatDateTime(momentOf(value), "yyyy-mm-dd hh':'nn':'ss");
    case varBytes: return QString::fromLatin1(value.toByteArray());
    default: return convertValue<QString>(value).value_or(QString());
    }
}

bool sameValue(const QVariant &a, const QVariant &b)
{
    if (a.metaType() == b.metaType() && a == b)
        return true;
    const VarType first = varType(a), second = varType(b);
    return first != varUnknown && second != varUnknown && !surelyDiffer(first, second) &&
           comparableText(a) == comparableText(b);
}

int compareValues(const QVariant &a, const QVariant &b)
{
    const VarType first = varType(a), second = varType(b);
    if (first <= varNull || second <= varNull)
        return (first > varNull) - (second > varNull);
    if (first == second && first == varBoolean)
        return compareAs<bool>(a, b);
    if (first == second && first == varCurrency)
        return compareAs<Currency>(a, b);
    if ((isNumber(a) || first == varDate) && (isNumber(b) || second == varDate))
        return compareAs<double>(a, b);
    return compareForPeople(comparableText(a), comparableText(b));
}
