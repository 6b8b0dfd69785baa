#include "foundation/tools/Passwords.h"

#include "foundation/tools/TextTools.h"

namespace {

// A change of any of these makes every stored password unreadable. The key stays below 32, so that a
// character stays within its block of 32 codes and printable ones never turn into a zero or a line break.
constexpr int KeyStart = 3, KeyStep = 5, KeyLimit = 29;
constexpr QChar PasswordFiller = u'¤', UserFiller = u'§';
constexpr int Width = 10, PartWidth = 5;

QString trimmed(QStringView text)
{
    while (!text.isEmpty() && text.front() <= ' ')
        text = text.mid(1);
    while (!text.isEmpty() && text.back() <= ' ')
        text.chop(1);
    return text.toString();
}

QString withRollingKey(QString text)
{
    int key = KeyStart;
    for (QChar &c : text) {
        c = QChar(c.unicode() ^ key);
        key = key + KeyStep > KeyLimit ? KeyStart : key + KeyStep;
    }
    return text;
}

QString encodePassword(const QString &password, int passwordWidth, const QString &userPart)
{
    return ScrambleText(
        PadRight(password, passwordWidth, PasswordFiller) + PadRight(userPart, PartWidth, UserFiller), Width);
}

} // namespace

QString ScrambleText(const QString &text, int width)
{
    const QString clear = width > 0 ? PadRight(trimmed(text), width) : trimmed(text);
    QString mixed;
    for (qsizetype front = 0, back = clear.size() - 1; front < back; ++front, --back)
        mixed.append(clear[front]).append(clear[back]);
    return withRollingKey(mixed);
}

QString UnscrambleText(const QString &stored)
{
    const QString mixed = withRollingKey(stored);
    QString clear = mixed;
    for (qsizetype i = 0; i < mixed.size(); ++i)
        clear[i % 2 == 0 ? i / 2 : mixed.size() - 1 - i / 2] = mixed[i];
    return trimmed(clear);
}

QString EncodeShortPassword(const QString &password, const QString &userPart)
{
    return encodePassword(password, PartWidth, userPart);
}

QString EncodeLongPassword(const QString &password, const QString &userPart)
{
    return encodePassword(password, Width, userPart);
}

QString DecodePassword(const QString &stored)
{
    return UnscrambleText(stored);
}
