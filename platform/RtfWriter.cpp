#include "platform/Rtf.h"

#include <QStringList>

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

class Writer {
public:
    QString write(const RichText &text)
    {
        for (const RichParagraph &paragraph : text.paragraphs) {
            writeLayout(paragraph.layout);
            for (const RichRun &run : paragraph.runs) {
                writeStyle(run.style);
                body_ += escaped(run.text);
            }
            body_ += "\\par\r\n";
        }
        return "{\\rtf1\\ansi\\ansicpg1252\\deff0" + fontTable() + colourTable() + "\\uc1\r\n" + body_ + '}';
    }

private:
    void writeLayout(const RichLayout &layout)
    {
        constexpr const char *alignments[] = {"", "\\qc", "\\qr", "\\qj"};
        body_ += "\\pard";
        if (layout.bullet)
            body_ += R"({\pntext\bullet\tab}{\*\pn\pnlvlblt\pnindent0{\pntxtb\bullet}}\fi-284\li284)";
        else if (layout.leftIndent != 0 || layout.firstLineIndent != 0)
            body_ += QString("\\fi%1\\li%2").arg(layout.firstLineIndent).arg(layout.leftIndent);
        body_ += alignments[layout.alignment];
        for (int tab : layout.tabs)
            body_ += "\\tx" + QString::number(tab);
    }

    void writeStyle(const RichStyle &style)
    {
        body_ += "\\plain\\f" + QString::number(numberIn(fonts_, style.font));
        if (style.size > 0)
            body_ += "\\fs" + QString::number(qRound(style.size * 2));
        if (style.colour)
            body_ += "\\cf" + QString::number(numberIn(colours_, *style.colour) + 1);
        for (auto [set, word] : {std::pair{style.bold, "\\b"},
                                 {style.italic, "\\i"},
                                 {style.underline, "\\ul"},
                                 {style.strikeOut, "\\strike"}})
            if (set)
                body_ += word;
        body_ += ' ';
    }

    QString fontTable() const
    {
        QString table = "{\\fonttbl";
        for (qsizetype i = 0; i < fonts_.size(); ++i)
            table += QString("{\\f%1\\fnil\\fcharset0 ").arg(i) + escaped(fonts_[i]).remove(';') + ";}";
        return table + '}';
    }

    QString colourTable() const
    {
        if (colours_.isEmpty())
            return {};
        QString table = "{\\colortbl ;";
        for (quint32 rgb : colours_)
            table += QString("\\red%1\\green%2\\blue%3;")
                         .arg(rgb >> 16 & 0xFF)
                         .arg(rgb >> 8 & 0xFF)
                         .arg(rgb & 0xFF);
        return table + '}';
    }

    QStringList fonts_;
    QList<quint32> colours_;
    QString body_;
};

} // namespace

QString writeRtf(const RichText &text)
{
    return Writer().write(text);
}

QString PlainTextToRtf(const QString &text, const QString &fontName, int fontSize)
{
    RichStyle style;
    style.font = fontName;
    style.size = fontSize;
    return writeRtf(RichText::fromPlainText(text, style));
}
