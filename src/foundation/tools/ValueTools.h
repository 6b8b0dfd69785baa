#pragma once

// Values to texts and back, rounding, number formats and parts of dates.

#include "platform/values/Value.h"

// Storage texts are the same under all regional settings and on every thread. A reader gives its default
// for a text that doesn't convert. Mind that a date alone is dd/mm/yyyy, and a date-time mm/dd/yyyy hh:mm:ss.

QString IntToStorageText(qint64 value);
QString FloatToStorageText(double value);
QString CurrToStorageText(Currency value);
/// Empty for an invalid moment.
QString DateTimeToStorageText(const QDateTime &value);
QString BoolToStorageText(bool value);
QString StrToStorageText(const QString &value);
/// Today for an invalid date.
QString DateToStorageText(QDate value);
/// Empty for Empty, Null and what has no storage form.
QString VarToStorageText(const QVariant &value);

int StorageTextToInt(const QString &text, int fallback = 0);
double StorageTextToFloat(const QString &text, double fallback = 0);
Currency StorageTextToCurr(const QString &text, Currency fallback = {});
QDateTime StorageTextToDateTime(const QString &text, const QDateTime &fallback = {});
/// Now, not midnight, when the text doesn't convert.
QDateTime StorageTextToDate(const QString &text);
/// By the first character: 0 and F are false; 1, O, T and X are true.
bool StorageTextToBool(const QString &text, bool fallback = false);
QString StorageTextToStr(const QString &text, const QString &fallback = {});
/// Reads a value of `type`, with `current` as the default; a date without one is Null. Null for a type
/// without a storage form.
QVariant StorageTextToVar(const QString &text, const QVariant &current, VarType type);

/// What the user types, in the regional settings.
QDate TextToDateDef(const QString &text, QDate fallback = {});

/// Keeps what can be part of a number. Both "." and "," count as the decimal separator, and only the first
/// survives: "1.234,5" gives "1,2345".
QString CleanNumberText(const QString &text, const QString &fallback = {});

/// `format` applies to floating-point numbers, money and dates; other values are shown as they are.
QString FormatVariant(const QVariant &value, const QString &format);
/// `base`, or "#,##0", with that many decimals.
QString GroupedNumberFormat(const QString &base, int decimals);
QString PlainNumberFormat(int decimals);
/// The zeros that follow the "."; `fallback` when there is none.
int DecimalsOfFormat(const QString &format, int fallback = 0);

/// Halves go away from zero; with `awayFromZero`, any remainder does. Overflow is an error.
Currency RoundCurrency(Currency value, int decimals, bool awayFromZero = false);
/// The same for 0 to 9 decimals. The half is tested without tolerance: 1.005 gives 1.00.
double RoundFloat(double value, int decimals, bool awayFromZero = false);

QDate FirstDayOfMonth(QDate date);
QDate LastDayOfMonth(QDate date);

// The rest of the interface, which nothing in the program calls.

/// A date typed in the user's form. When it is none: today, or `EConvertError` on request.
QString LocalDateToStorageText(const QString &text, bool raiseOnError = false);

// What the user types, in the regional settings.

double TextToFloatDef(const QString &text, double fallback = 0);
Currency TextToCurrDef(const QString &text, Currency fallback = {});
QDateTime TextToDateTimeDef(const QString &text, const QDateTime &fallback = {});
QTime TextToTimeDef(const QString &text, QTime fallback = {});

/// The character that a numeric edit takes for `key`; a null character when it takes none.
QChar FilterNumericKey(QChar key, const QString &currentText, bool positiveOnly);
/// Empty for an empty text or a base outside 2 to 36.
QString ConvertNumberBase(const QString &text, int fromBase, int toBase);

// The default for Empty and Null; `EConvertError` for a value that can't be read as the type.

QString VarToStrDef(const QVariant &value, const QString &fallback = {});
int VarToIntDef(const QVariant &value, int fallback = 0);
double VarToFloatDef(const QVariant &value, double fallback = 0);
Currency VarToCurrDef(const QVariant &value, Currency fallback = {});
QDateTime VarToDateTimeDef(const QVariant &value, const QDateTime &fallback = {});
bool VarToBoolDef(const QVariant &value, bool fallback = false);

int YearOfDate(QDate date);
int MonthOfDate(QDate date);
int DaysInMonthOf(QDate date);
