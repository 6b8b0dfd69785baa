#include "platform/database/Driver.h"

#include "platform/values/Value.h"

bool Cursor::isNull(int column) const
{
    return ::isNull(value(column));
}

qint64 Cursor::integer(int column) const
{
    return valueAs<qint64>(value(column));
}

QString Cursor::text(int column) const
{
    return valueAs<QString>(value(column));
}

QDateTime Cursor::dateTime(int column) const
{
    return valueAs<QDateTime>(value(column));
}

QVariant wholeNumber(qint64 number)
{
    return std::in_range<int>(number) ? QVariant(int(number)) : QVariant(number);
}
