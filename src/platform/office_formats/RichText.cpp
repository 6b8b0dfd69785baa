#include "platform/office_formats/RichText.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextList>

namespace {

constexpr double TwipsPerInch = 1440;
constexpr double ScreenDotsPerInch = 96;
constexpr int BulletIndent = 284;

constexpr Qt::AlignmentFlag Alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight,
                                            Qt::AlignJustify};

QTextCharFormat charFormatOf(const RichStyle &style)
{
    QTextCharFormat format;
    if (!style.font.isEmpty())
        format.setFontFamilies({style.font});
    if (style.size > 0)
        format.setFontPointSize(style.size);
    format.setFontWeight(style.bold ? QFont::Bold : QFont::Normal);
    format.setFontItalic(style.italic);
    format.setFontUnderline(style.underline);
    format.setFontStrikeOut(style.strikeOut);
    if (style.colour)
        format.setForeground(QColor(QRgb(*style.colour)));
    return format;
}

RichStyle styleOf(const QTextCharFormat &format, const QFont &defaultFont)
{
    const QFont font = format.font().resolve(defaultFont);
    RichStyle style{font.family(),
                    qMax(font.pointSizeF(), 0.0),
                    font.bold(),
                    font.italic(),
                    font.underline(),
                    font.strikeOut(),
                    {}};
    if (format.foreground().style() != Qt::NoBrush)
        style.colour = format.foreground().color().rgb() & RGB_MASK;
    return style;
}

QTextBlockFormat blockFormatOf(const RichLayout &layout, double dotsPerTwip)
{
    QTextBlockFormat format;
    format.setAlignment(Alignments[layout.alignment]);
    format.setLeftMargin(layout.leftIndent * dotsPerTwip);
    format.setTextIndent(layout.firstLineIndent * dotsPerTwip);
    QList<QTextOption::Tab> tabs;
    for (int position : layout.tabs)
        tabs.append({position * dotsPerTwip, QTextOption::LeftTab});
    format.setTabPositions(tabs);
    return format;
}

RichLayout layoutOf(const QTextBlock &block)
{
    const auto twips = [](double dots) { return qRound(dots * TwipsPerInch / ScreenDotsPerInch); };
    const QTextBlockFormat format = block.blockFormat();
    RichLayout layout;
    for (auto alignment : {RichLayout::Centre, RichLayout::Right, RichLayout::Justified})
        if (format.alignment().testFlag(Alignments[alignment]))
            layout.alignment = alignment;
    layout.bullet = block.textList() != nullptr;
    if (!layout.bullet) {
        layout.leftIndent = twips(format.leftMargin());
        layout.firstLineIndent = twips(format.textIndent());
    }
    for (const QTextOption::Tab &tab : format.tabPositions())
        layout.tabs.append(twips(tab.position));
    return layout;
}

} // namespace

RichText RichText::fromPlainText(const QString &text, const RichStyle &style)
{
    RichText result;
    for (const QString &line : QString(text).replace("\r\n", "\n").replace('\r', '\n').split('\n'))
        result.paragraphs.append({{}, {{line, style}}});
    return result;
}

QString RichText::toPlainText() const
{
    const QLatin1String lineBreak("\r\n");
    QString text;
    for (const RichParagraph &paragraph : paragraphs) {
        if (&paragraph != &paragraphs.first())
            text += lineBreak;
        for (const RichRun &run : paragraph.runs)
            text += run.text;
    }
    return text.replace(QChar::LineSeparator, lineBreak);
}

RichText RichText::fromDocument(const QTextDocument &document)
{
    RichText result;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        QList<RichRun> runs;
        for (auto it = block.begin(); !it.atEnd(); ++it) {
            const QString text = it.fragment().text().remove(QChar::ObjectReplacementCharacter);
            const RichStyle style = styleOf(it.fragment().charFormat(), document.defaultFont());
            if (!runs.isEmpty() && runs.last().style == style)
                runs.last().text += text;
            else if (!text.isEmpty())
                runs.append({text, style});
        }
        if (runs.isEmpty())
            runs.append({{}, styleOf(block.charFormat(), document.defaultFont())});
        result.paragraphs.append({layoutOf(block), runs});
    }
    return result;
}

void RichText::toDocument(QTextDocument &document, double dotsPerInch) const
{
    const double dotsPerTwip = dotsPerInch / TwipsPerInch;
    const bool hadUndo = document.isUndoRedoEnabled();
    document.setUndoRedoEnabled(false);
    document.clear();
    document.setIndentWidth(BulletIndent * dotsPerTwip);

    QTextCursor cursor(&document);
    cursor.beginEditBlock();
    QTextList *list = nullptr;
    for (const RichParagraph &paragraph : paragraphs) {
        const QTextBlockFormat block = blockFormatOf(paragraph.layout, dotsPerTwip);
        const QTextCharFormat first = charFormatOf(paragraph.runs.value(0).style);
        if (&paragraph == &paragraphs.first()) {
            cursor.setBlockFormat(block);
            cursor.setBlockCharFormat(first);
        } else {
            cursor.insertBlock(block, first);
        }
        if (!paragraph.layout.bullet)
            list = nullptr;
        else if (list)
            list->add(cursor.block());
        else
            list = cursor.createList(QTextListFormat::ListDisc);
        for (const RichRun &run : paragraph.runs)
            cursor.insertText(run.text, charFormatOf(run.style));
    }
    cursor.endEditBlock();
    document.setUndoRedoEnabled(hadUndo);
    document.setModified(false);
}
