#include "accounting/formats/RecordWriter.h"

#include "platform/Error.h"
#include "platform/files/CodePage.h"

namespace accounting {

namespace {

constexpr qsizetype PieceSize = 256 * 1024;
constexpr int CentsPerUnit = 100;

QByteArray digits(int number, int count)
{
    return QByteArray::number(number).rightJustified(count, '0').right(count);
}

} // namespace

QByteArray FormatAmount(Currency amount, char decimalSeparator)
{
    const qint64 cents = amount.rounded(2).raw() / (Currency::Scale / CentsPerUnit);
    const int fraction = int(std::abs(cents) % CentsPerUnit);
    const char decimals[] = {decimalSeparator, char('0' + fraction / 10), char('0' + fraction % 10)};
    QByteArray text = QByteArray::number(std::abs(cents) / CentsPerUnit);
    text.append(decimals, std::size(decimals));
    return cents < 0 ? text.prepend('-') : text;
}

QByteArray formatRate(double rate, char decimalSeparator)
{
    return FormatAmount(Currency::fromDouble(rate, 2), decimalSeparator);
}

QByteArray FormatDate(QDate date, DatePattern pattern)
{
    if (!date.isValid())
        return {};
    int year = 0, month = 0, day = 0;
    date.getDate(&year, &month, &day);
    if (pattern == DatePattern::Short)
        return digits(day, 2) + '/' + digits(month, 2) + '/' + digits(year, 2);
    const char *separator = pattern == DatePattern::Iso ? "-" : "";
    return digits(year, 4) + separator + digits(month, 2) + separator + digits(day, 2);
}

QByteArray fieldText(const QString &text, int width)
{
    const auto breaksLine = [](QChar character) {
        const char16_t code = character.unicode();
        return code < u' ' || code == 0x85 || code == QChar::LineSeparator ||
               code == QChar::ParagraphSeparator;
    };
    if (std::ranges::none_of(text, breaksLine))
        return encode(text, CodePage::Windows1252).left(width);
    QString plain = QString(text).replace("\r\n", " ");
    std::ranges::replace_if(plain, breaksLine, QChar(' '));
    return encode(plain, CodePage::Windows1252).left(width);
}

void RecordWriter::separated(std::initializer_list<QByteArrayView> fields, char separator, bool afterLast)
{
    for (const QByteArrayView field : fields)
        pending_.append(field).append(separator);
    if (!afterLast)
        pending_.chop(1);
}

void RecordWriter::leftAligned(QByteArrayView bytes, int width)
{
    CHECK_INVARIANT(bytes.size() <= width);
    pending_.append(bytes).append(width - bytes.size(), ' ');
}

void RecordWriter::rightAligned(QByteArrayView bytes, int width)
{
    CHECK_INVARIANT(bytes.size() <= width);
    pending_.append(width - bytes.size(), ' ').append(bytes);
}

void RecordWriter::endRecord()
{
    pending_.append("\r\n");
    if (pending_.size() >= PieceSize)
        flush();
}

void RecordWriter::flush()
{
    if (!pending_.isEmpty())
        sink_(pending_);
    pending_.resize(0);
}

} // namespace accounting
