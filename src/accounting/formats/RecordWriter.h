#pragma once

#include "platform/values/Currency.h"

#include <QDate>

#include <functional>

namespace accounting {

/// Takes the bytes of one file, piece by piece. It may throw to end the writing.
using FileSink = std::function<void(QByteArrayView bytes)>;

/// With two decimals, rounded half away from zero, and without thousands separators, whatever the locale.
QByteArray FormatAmount(Currency amount, char decimalSeparator);
QByteArray formatRate(double rate, char decimalSeparator);

enum class DatePattern {
    Short,   ///< dd/mm/yy
    Compact, ///< yyyymmdd
    Iso,     ///< yyyy-mm-dd
};
/// Empty for an empty date.
QByteArray FormatDate(QDate date, DatePattern pattern);

/// The first `width` characters in Windows-1252, a byte each. Line breaks, tabs and other control characters
/// become blanks, so no text can end a record.
QByteArray fieldText(const QString &text, int width);

/// Collects records, each ending with CR LF, and hands them on in large pieces.
class RecordWriter {
public:
    explicit RecordWriter(FileSink sink) : sink_(std::move(sink)) {}

    RecordWriter &operator<<(QByteArrayView bytes)
    {
        pending_.append(bytes);
        return *this;
    }
    /// Each of `fields` is followed by `separator`; the last one only with `afterLast`.
    void separated(std::initializer_list<QByteArrayView> fields, char separator, bool afterLast);
    /// Both pad with blanks; `bytes` fit the width.
    void leftAligned(QByteArrayView bytes, int width);
    void rightAligned(QByteArrayView bytes, int width);
    void endRecord();
    /// After the last record.
    void flush();

private:
    FileSink sink_;
    QByteArray pending_;
};

} // namespace accounting
