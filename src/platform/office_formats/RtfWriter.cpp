#include "platform/office_formats/RtfWriter.h"

#include "platform/office_formats/Rtf.h"

namespace {

QString escaped(const QString &text)
{
    QString result;
    for (QChar c : text) {
        const char16_t code = c.unicode();
        if (c == '\\' || c == '{' || c == '}')
            result.append('\\').append(c);
        else if (c == '\t')
            result += "\\tab ";
        else if (c == QChar::LineSeparator)
            result += "\\line ";
        else if (code >= ' ' && code < 0x7F)
            result += c;
        else if (code >= 0xA0 && code <= 0xFF)
            result += "\\'" + QString::number(code, 16);
        else
            result += "\\u" + QString::number(qint16(code)) + '?';
    }
    return result;
}

template <class T>
qsizetype numberIn(QList<T> &table, const T &entry)
{
    if (!table.contains(entry))
        table.append(entry);
    return table.indexOf(entry);
}

QString layoutOf(const RichLayout &layout)
{
    constexpr const char *alignments[] = {"", "\\qc", "\\qr", "\\qj"};
    QString words;
    if (layout.bullet)
        words += R"({\pntext\bullet\tab}{\*\pn\pnlvlblt\pnindent0{\pntxtb\bullet}}\fi-284\li284)";
    else if (layout.leftIndent != 0 || layout.firstLineIndent != 0)
        words += QString("\\fi%1\\li%2").arg(layout.firstLineIndent).arg(layout.leftIndent);
    words += alignments[layout.alignment];
    for (int tab : layout.tabs)
        words += "\\tx" + QString::number(tab);
    return words;
}

} // namespace

QString RtfWriter::paragraph(const RichParagraph &paragraph, bool inTable)
{
    QString text = (inTable ? "\\pard\\intbl" : "\\pard") + layoutOf(paragraph.layout);
    for (const RichRun &run : paragraph.runs)
        text += styleOf(run.style) + escaped(run.text);
    return text;
}

qsizetype RtfWriter::colourNumber(quint32 rgb)
{
    return numberIn(colours_, rgb) + 1;
}

QString RtfWriter::head() const
{
    return "{\\rtf1\\ansi\\ansicpg1252\\deff0" + fontTable() + colourTable() + "\\uc1\r\n";
}

QString RtfWriter::styleOf(const RichStyle &style)
{
    QString words = "\\plain\\f" + QString::number(numberIn(fonts_, style.font));
    if (style.size > 0)
        words += "\\fs" + QString::number(qRound(style.size * 2));
    if (style.colour)
        words += "\\cf" + QString::number(colourNumber(*style.colour));
    for (auto [set, word] : {std::pair{style.bold, "\\b"},
                             {style.italic, "\\i"},
                             {style.underline, "\\ul"},
                             {style.strikeOut, "\\strike"}})
        if (set)
            words += word;
    return words + ' ';
}

QString RtfWriter::fontTable() const
{
    QString table = "{\\fonttbl";
    for (qsizetype i = 0; i < fonts_.size(); ++i)
        table += QString("{\\f%1\\fnil\\fcharset0 ").arg(i) + escaped(fonts_[i]).remove(';') + ";}";
    return table + '}';
}

QString RtfWriter::colourTable() const
{
    if (colours_.isEmpty())
        return {};
    QString table = "{\\colortbl ;";
    for (quint32 rgb : colours_)
        table +=
            QString("\\red%1\\green%2\\blue%3;").arg(rgb >> 16 & 0xFF).arg(rgb >> 8 & 0xFF).arg(rgb & 0xFF);
    return table + '}';
}

QString writeRtf(const RichText &text)
{
    RtfWriter writer;
    QString body;
    for (const RichParagraph &paragraph : text.paragraphs)
        body += writer.paragraph(paragraph) + "\\par\r\n";
    return writer.head() + body + '}';
}

QString PlainTextToRtf(const QString &text, const QString &fontName, int fontSize)
{
    RichStyle style;
    style.font = fontName;
    style.size = fontSize;
    return writeRtf(RichText::fromPlainText(text, style));
}
