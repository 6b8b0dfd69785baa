#pragma once

// Generic values (fields, cells, SQL, files) are `QVariant`s. This header tells their kinds apart and holds
// the only conversions: don't use `QVariant::isNull`, `toString`, `toDouble` and the like on them.
//
// Empty (`QVariant()`) is "nothing was given"; Null (`nullValue()`) is the database's "no value".
// Money is `Currency`. A date is a `QDateTime` in `Qt::UTC`; a `QDate` or `QTime` is understood too, and an
// invalid one counts as Null.

#include "platform/values/Currency.h"

#include <QDateTime>
#include <QVariant>

#include <optional>

struct Regional;

/// The numbers appear in stored files.
enum VarType {
    varEmpty = 0,
    varNull = 1,
    varSmallint = 2,
    varInteger = 3,
    varSingle = 4,
    varDouble = 5,
    varCurrency = 6,
    varDate = 7,
    varOleStr = 8, ///< accepted wherever `varString` is; no value has this type
    varBoolean = 11,
    varUnknown = 13,
    varByte = 17,
    varInt64 = 20,
    varString = 256,
    varBytes = 0x2011,
};

VarType varType(const QVariant &value);

inline QVariant nullValue()
{
    return QVariant::fromValue(nullptr);
}
inline bool isEmpty(const QVariant &value)
{
    return !value.isValid();
}
bool isNull(const QVariant &value);
/// Empty or Null.
bool isNothing(const QVariant &value);
/// An integer, a floating-point number or money.
bool isNumber(const QVariant &value);

/// The value that stands for a typed one. Invalid dates and `std::nullopt` give Null.
inline QVariant toValue(const QVariant &value)
{
    return value;
}
inline QVariant toValue(Currency amount)
{
    return QVariant::fromValue(amount);
}
template <class T>
requires std::is_arithmetic_v<T> QVariant toValue(T number)
{
    return QVariant::fromValue(number);
}
QVariant toValue(QDate date);
QVariant toValue(const QDateTime &moment);
template <class T>
QVariant toValue(const std::optional<T> &value)
{
    return value ? toValue(*value) : nullValue();
}

/// `value` as a `T`; no result when it is Empty or Null, can't be read as one, or doesn't fit.
///
/// `T` is `bool`, `int`, `qint64`, `double`, `Currency`, `QString`, `QDate`, `QDateTime` or `QByteArray`.
/// Texts are written in the user's regional form; that form, "." as decimal separator and ISO dates are read.
/// True is -1 as a number, a date its day number; a fraction becomes the nearest integer.
template <class T>
std::optional<T> convertValue(const QVariant &value);

template <>
std::optional<bool> convertValue(const QVariant &value);
template <>
std::optional<int> convertValue(const QVariant &value);
template <>
std::optional<qint64> convertValue(const QVariant &value);
template <>
std::optional<double> convertValue(const QVariant &value);
template <>
std::optional<Currency> convertValue(const QVariant &value);
template <>
std::optional<QString> convertValue(const QVariant &value);
template <>
std::optional<QDate> convertValue(const QVariant &value);
template <>
std::optional<QDateTime> convertValue(const QVariant &value);
template <>
std::optional<QByteArray> convertValue(const QVariant &value);

/// The same for a type known at run time. Empty and Null stay what they are; small integers and singles
/// are widened.
std::optional<QVariant> convertValue(const QVariant &value, VarType type);

/// `value` as a text in the form of `settings`, not the user's; empty for Empty and Null.
QString valueText(const QVariant &value, const Regional &settings);

[[noreturn]] void throwConvertError(const QVariant &value);

/// `value` as a `T`, `fallback` for Empty and Null. Throws `EConvertError` when it can't be read as one.
template <class T>
T valueAs(const QVariant &value, const T &fallback = T())
{
    if (auto converted = convertValue<T>(value))
        return *std::move(converted);
    if (!isNothing(value))
        throwConvertError(value);
    return fallback;
}

/// The text by which two values are the same: 12, 12.0 and "12" share one, and so do Empty, Null and "".
/// It doesn't depend on the regional settings.
QString comparableText(const QVariant &value);
bool sameValue(const QVariant &a, const QVariant &b);

/// The order of values for people: Empty and Null first, numbers and dates by size, texts as
/// `compareForPeople` has them. Negative, 0 or positive.
int compareValues(const QVariant &a, const QVariant &b);
