#include "foundation/tools/TextTools.h"

#include "platform/Error.h"
#include "platform/files/CodePage.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

constexpr QStringView Accented = u"çñàâäáãéèêëïîíìöóôòùüúû";
constexpr QStringView Plain = u"cnaaaaaeeeeiiiioooouuuu";

bool isAsciiAlphaNum(QChar c)
{
    return c.unicode() < 128 && c.isLetterOrNumber();
}

QChar asciiUpper(QChar c)
{
    return c.unicode() < 128 ? c.toUpper() : c;
}

/// The digits that end `text` with `step` added, at least as many as before; empty when there is no such
/// number.
QString movedDigits(const QString &digits, qint64 step)
{
    bool valid = true;
    qint64 number = digits.isEmpty() ? 0 : digits.toLongLong(&valid);
    if (!valid || __builtin_add_overflow(number, step, &number) || number < 0)
        return {};
    return QString::number(number).rightJustified(digits.size(), '0');
}

bool isAllowedInXml(char32_t c)
{
    return c < ' ' ? c == '\t' || c == '\n' || c == '\r'
                   : !QChar::isSurrogate(c) && c != 0xFFFE && c != 0xFFFF;
}

QString urlEncodeBytes(const QByteArray &bytes, bool spaceAsPlus)
{
    QString encoded = QString::fromLatin1(bytes.toPercentEncoding({}, "-._~"));
    return spaceAsPlus ? encoded.replace("%20", "+") : encoded;
}

} // namespace

QStringList ListToStrings(const QString &list)
{
    QStringList items = list.split(';');
    if (items.last().isEmpty())
        items.removeLast();
    for (QString &item : items)
        item = item.trimmed();
    return items;
}

int IndexInList(const QString &list, const QString &item)
{
    const QStringList items = ListToStrings(list);
    const auto found =
        std::find_if(items.begin(), items.end(), [&](const QString &s) { return sameText(s, item); });
    return found == items.end() ? -1 : int(found - items.begin());
}

QString IntegersToList(const QList<int> &numbers)
{
    QString list;
    for (const int number : numbers)
        list += QString::number(number) + ';';
    return list;
}

bool TextInArray(const QString &text, const QStringList &texts)
{
    return std::ranges::any_of(texts, [&](const QString &candidate) {
        return std::ranges::equal(text, candidate, {}, asciiUpper, asciiUpper);
    });
}

QString PadLeft(const QString &text, int width, QChar fill)
{
    return text.rightJustified(std::max(width, 0), fill, true);
}

QString PadRight(const QString &text, int width, QChar fill)
{
    return text.leftJustified(std::max(width, 0), fill, true);
}

QString LeftChars(const QString &text, int count)
{
    return text.left(std::max(count, 0));
}

QString KeepChars(const QString &text, const QString &allowed)
{
    return QString(text).removeIf([&](QChar c) { return !allowed.contains(c); });
}

QString ProgressBarText(int position, int total, int width)
{
    CHECK_INVARIANT(total > 0);
    return PadRight(QString(qint64(std::clamp(position, 0, total)) * width / total, '|'), width);
}

QString TrailingDigits(const QString &text)
{
    const auto last = std::find_if(text.rbegin(), text.rend(), [](QChar c) { return c < '0' || c > '9'; });
    return text.right(last - text.rbegin());
}

bool IncrementNumericSuffix(QString &text, qint64 step, bool allowCut, int maxLength)
{
    const QString old = TrailingDigits(text);
    const QString digits = movedDigits(old, step);
    QString prefix = text.chopped(old.size());
    if (digits.isEmpty())
        return false;
    if (prefix.size() + digits.size() > maxLength) {
        if (!allowCut || prefix.isEmpty())
            return false;
        prefix.chop(1);
    }
    text = prefix + digits;
    return true;
}

bool DecrementNumericSuffix(QString &text, qint64 step)
{
    return !text.isEmpty() && IncrementNumericSuffix(text, -step);
}

QString FoldAccents(const QString &text)
{
    QString folded = text;
    for (QChar &c : folded) {
        if (const qsizetype index = Accented.indexOf(c.toLower()); index >= 0)
            c = Plain[index];
    }
    return folded;
}

QString FoldAccentsAndDegree(const QString &text)
{
    return FoldAccents(text).replace(u'°', u'o');
}

QString FoldAccentsNoSpaces(const QString &text)
{
    return FoldAccentsAndDegree(text).remove(' ');
}

QString ToPlainAlphaNum(const QString &text)
{
    return FoldAccents(text).removeIf([](QChar c) { return !isAsciiAlphaNum(c); });
}

QString UpperNoAccents(const QString &text)
{
    QString upper = text;
    for (QChar &c : upper) {
        // Full-width forms, from an eastern keyboard or a copied text, look like the plain characters.
        if (c >= QChar(0xFF01) && c <= QChar(0xFF5E))
            c = QChar(c.unicode() - 0xFF01 + '!');
        const qsizetype index = Accented.indexOf(c);
        c = asciiUpper(index >= 0 ? Plain[index] : c);
    }
    return upper;
}

QString EscapeAmpersands(const QString &text)
{
    return QString(text).replace('&', "&&");
}

QString EscapeXml(const QString &text)
{
    QString escaped;
    for (qsizetype i = 0; i < text.size(); ++i) {
        char32_t c = text[i].unicode();
        if (text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate())
            c = QChar::surrogateToUcs4(char16_t(c), text[++i].unicode());
        switch (c) {
        case '"': escaped += "&quot;"; break;
        case '&': escaped += "&amp;"; break;
        case '\'': escaped += "&apos;"; break;
        case '<': escaped += "&lt;"; break;
        case '>': escaped += "&gt;"; break;
        default:
            if (isAllowedInXml(c))
                escaped += c < 128 ? QString(QChar(c)) : Format("&#x%x;", uint(c));
        }
    }
    return escaped;
}

QString UrlEncode(const QString &text, bool spaceAsPlus)
{
    return urlEncodeBytes(encode(text, CodePage::Windows1252), spaceAsPlus);
}

QString UrlEncodeUtf8(const QString &text, bool spaceAsPlus)
{
    return urlEncodeBytes(text.toUtf8(), spaceAsPlus);
}
