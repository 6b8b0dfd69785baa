#pragma once

// Numbers, dates and sentences from patterns. Separators and the order of a date are those of the given
// settings, by default the user's; names of days and months are Spanish, like every text of the program.

#include "platform/values/Regional.h"
#include "platform/values/Value.h"

/// A number by a pattern such as `#,##0.00`, rounded half away from zero.
///
/// `0` is a digit, `#` a digit that is left out when it means nothing, `.` the decimal separator, a `,`
/// anywhere asks for thousands separators, `E+00` for an exponent. Anything else, and what stands in quotes,
/// is copied. Up to three patterns separated by `;` serve positive numbers, negative ones and zero.
/// An empty pattern gives the general form.
QString formatNumber(double value, QAnyStringView pattern, const Regional &settings = regional());
QString formatNumber(Currency value, QAnyStringView pattern, const Regional &settings = regional());

/// The shortest form with at most `digits` significant digits and "." as separator: "0.1", "1E-6", "1.5E20".
QString generalFloatText(double value, int digits = 15);

/// A moment by a pattern such as `dd/mm/yyyy hh:nn:ss`; empty for an invalid one.
///
/// In either case: `d` `dd` day, `ddd` `dddd` its name, `ddddd` the short date; `m` `mm` month (minutes after
/// hours), `mmm` `mmmm` its name; `yy` `yyyy`; `h` `hh`, `n` `nn`, `s` `ss`, `zzz`; `/` the date
/// separator. What stands in quotes is copied. An empty pattern gives the short date, and the time unless it
/// is midnight.
QString formatDateTime(const QDateTime &moment, QAnyStringView pattern = {},
                       const Regional &settings = regional());
QString formatDate(QDate date, QAnyStringView pattern = {}, const Regional &settings = regional());

/// Fills the places `%[index:][-][width][.precision]type` of `pattern`; `%%` is a per cent sign.
///
/// Types: `s` any value as text; `d` `u` `x` an integer, the precision filling it with zeros; `f` a number
/// with two decimals or `precision`, `n` the same with thousands separators, `m` with the euro sign too; `g`
/// the general form. Throws `EConvertError` for an unknown type and for a value that is missing or doesn't
/// suit.
QString formatValues(QStringView pattern, const QVariantList &values);

template <class... Values>
QString Format(const QString &pattern, const Values &...values)
{
    return formatValues(pattern, {toValue(values)...});
}
