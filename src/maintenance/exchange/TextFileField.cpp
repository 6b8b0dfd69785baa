#include "maintenance/exchange/TextFile.h"

#include "foundation/tools/TextTools.h"

namespace {

QString withOnlyFirst(QChar sign, const QString &text)
{
    const qsizetype rest = text.indexOf(sign) + 1;
    return text.left(rest) + text.mid(rest).remove(sign);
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
