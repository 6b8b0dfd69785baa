#include "platform/files/CodePage.h"

#include <QStringDecoder>

namespace {

// The characters of the bytes 128 to 255.
constexpr char16_t Windows1252[] = u"€\x0081‚ƒ„…†‡ˆ‰Š‹Œ\x008DŽ\x008F\x0090‘’“”•–—˜™š›œ\x009DžŸ"
                                   u"\x00A0¡¢£¤¥¦§¨©ª«¬\x00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
                                   u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
                                   u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ";
constexpr char16_t Dos850[] = u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
                              u"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
                              u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
                              u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\x00AD±‗¾¶§÷¸°¨·¹³²■\x00A0";
static_assert(std::size(Windows1252) == 129 && std::size(Dos850) == 129);

QStringView upperHalf(CodePage page)
{
    return page == CodePage::Windows1252 ? Windows1252 : Dos850;
}

char byteOf(QChar character, CodePage page)
{
    if (character.unicode() < 128)
        return character.toLatin1();
    if (const qsizetype index = upperHalf(page).indexOf(character); index >= 0)
        return char(128 + index);
    return character.decompositionTag() == QChar::Canonical ? byteOf(character.decomposition().front(), page)
                                                            : '?';
}

} // namespace

QString decode(QByteArrayView bytes, CodePage page)
{
    const QStringView upper = upperHalf(page);
    QString text = QString::fromLatin1(bytes);
    for (QChar &character : text) {
        if (character.unicode() >= 128)
            character = upper[character.unicode() - 128];
    }
    return text;
}

QByteArray encode(QStringView text, CodePage page)
{
    const QString composed = text.toString().normalized(QString::NormalizationForm_C);
    QByteArray bytes;
    bytes.reserve(composed.size());
    for (const QChar character : composed)
        bytes += byteOf(character, page);
    return bytes;
}

bool isUtf8(QByteArrayView bytes)
{
    return bytes.isValidUtf8();
}

QString decodeText(QByteArrayView bytes)
{
    if (!isUtf8(bytes))
        return decode(bytes, CodePage::Windows1252);
    return QStringDecoder(QStringDecoder::Utf8).decode(bytes);
}
