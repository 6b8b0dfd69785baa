#include "platform/office_formats/Rtf.h"
#include "tests/support/Test.h"

#include <QTextDocument>

namespace {

const QString Formatted =
    R"({\rtf1\ansi\deff0{\fonttbl{\f0\fswiss Arial;}{\f1\froman{\*\panose 0202}Georgia;}})"
    R"({\colortbl ;\red200\green0\blue10;}\pard\qc\fs20\b Factura n\'ba 5 \endash  A\'f1adir)"
    R"(\b0\par\pard\li720\fi-360\tx1500 a\tab{\f1\fs25\cf1\i\ul\strike b}\line c\par\pard\par)"
    R"({\pntext\'B7\tab}{\*\pn\pnlvlblt{\pntxtb\'B7}}\li200 uno\par dos\par\pard fin\par})";

} // namespace

class RtfTest : public QObject {
    Q_OBJECT

private slots:
    void recognisesRtf()
    {
        QVERIFY(IsRtfText(" \r\n{\\RTF1 x}"));
        QVERIFY(!IsRtfText(""));
        QVERIFY(!IsRtfText("see {\\rtf1 x}"));
    }

    void plainText_data()
    {
        QTest::addColumn<QString>("rtf");
        QTest::addColumn<QString>("text");
        const auto row = [](const char *name, const QString &rtf, const QString &text) {
            QTest::newRow(name) << rtf << text;
        };
        row("nothing", "", "");
        row("not RTF", "a{b}\nc", "a{b}\r\nc");
        row("formatted", Formatted, "Factura nº 5 – Añadir\r\na\tb\r\nc\r\n\r\nuno\r\ndos\r\nfin");
        row("western by default", R"({\rtf1 \'80 \'e9})", "€ é");
        row("stated code page", R"({\rtf1\ansicpg1251 \'c4\'e0})", "Да");
        row("code page of the font", R"({\rtf1{\fonttbl{\f1\fcharset161 A;}}\'e1\f1\'e1})", "áα");
        row("two bytes a character", R"({\rtf1\ansicpg932 \'93\'fa})", "日");
        row("unicode and its stand-ins", R"({\rtf1\u8364?{\uc2\u8364\'80x}\uc0\u-10179\u-8704 !})", "€€😀!");
        row("unknown words", R"({\rtf1\zz12 a{\*\what b}{\other c}{\pict 00ff}{\v d}})", "ac");
        row("link", R"({\rtf1{\field{\*\fldinst HYPERLINK x}{\fldrslt web}}})", "web");
        row("numbered item", R"({\rtf1{\pntext 1.\tab}uno\par})", "1.\tuno");
        row("table", R"({\rtf1\trowd a\cell b\cell\row c\cell\row})", "a\tb\r\nc");
        row("nested table", R"({\rtf1 a\nestcell b\nestcell c\cell\row})", "a\tb\tc");
        row("binary data", R"({\rtf1{\pict\bin2 }}}a})", "a");
        row("after the end", "{\\rtf1 a}\r\nb", "a");
        row("braces missing", R"({\rtf1{\b a{b\)", "ab");
        row("cut in an escape", R"({\rtf1 a\'e)", "ae");
        row("huge numbers", R"({\rtf1\fs99999999999999\cf-7\f88888888888 a\bin-5 b\bin99999999999 c})", "ab");
        row("deep nesting", "{\\rtf1" + QString(500'000, '{') + 'a' + QString(500'000, '}') + "b}", "ab");
    }
    void plainText()
    {
        QFETCH(QString, rtf);
        QTEST(RtfToPlainText(rtf), "text");
    }

    void plainTextComesBackIdentical()
    {
        for (const QString text : {"", " ", "Añadir 5 € «sí» “no” {a} \\par \\\r\n\r\n\t1 😀\r\n", "\r\n"}) {
            const QString rtf = PlainTextToRtf(text, "Señal {1}", 11);
            QCOMPARE(RtfToPlainText(rtf), text);
            QVERIFY(rtf.endsWith('}'));
            const RichStyle style = readRtfBytes(rtf.toLatin1()).paragraphs[0].runs[0].style;
            QCOMPARE(style.font, "Señal {1}");
            QCOMPARE(style.size, 11);
        }
    }

    void readsStylesAndLayouts()
    {
        const QList<RichParagraph> read = readRtf(Formatted).paragraphs;
        QCOMPARE(read.size(), 6);
        QCOMPARE(read[0].layout.alignment, RichLayout::Centre);
        QVERIFY(read[0].runs[0].style == RichStyle({"Arial", 10, true, false, false, false, {}}));
        QVERIFY(read[1].layout == RichLayout({RichLayout::Left, false, 720, -360, {1500}}));
        QVERIFY(read[1].runs[1].style == RichStyle({"Georgia", 12.5, false, true, true, true, 0xC8000A}));
        QVERIFY(read[1].runs[2].style == read[1].runs[0].style);
        QVERIFY(!read[2].layout.bullet && read[3].layout.bullet && read[4].layout.bullet &&
                !read[5].layout.bullet);
    }

    void formatSurvivesADocumentAndASave()
    {
        const RichText read = readRtf(Formatted);
        QTextDocument document("what it held before");
        read.toDocument(document);
        QVERIFY(!document.isModified() && !document.isUndoAvailable());
        QCOMPARE(writeRtf(RichText::fromDocument(document)), writeRtf(read));
        QVERIFY(readRtf(writeRtf(read)) == read);
    }
};

TARVOS_TEST(RtfTest)
#include "RtfTest.moc"
