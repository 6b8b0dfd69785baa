#include "widgets/markup/Markup.h"

#include "foundation/installation/PictureLibrary.h"
#include "tests/support/Test.h"
#include "widgets/cells/CellFace.h"

#include <QPainter>
#include <QRandomGenerator>
#include <QWidget>

namespace {

const QString EveryTag =
    "<B>negrita</B> <I>cursiva</I> <U>subrayada</U> <S>tachada</S> H<SUB>2</SUB>O m<SUP>3</SUP> "
    "<SHAD>sombra</SHAD> <BLINK>aviso</BLINK> <A href=\"uno\">un enlace</A> a &lt; b &amp; c<BR>"
    "<FONT face=\"Serif\" size=\"16\" color=\"#CC6600\">grande <FONT color=\"clHighlightText\" "
    "bgcolor=\"clHighlight\">elegida</FONT> otra</FONT> <FONT color=\"clGrayText\">gris</FONT><HR>"
    "<P align=\"right\" bgcolor=\"clBtnFace\">derecha</P><P align=\"center\">centro</P>"
    "<UL><LI>uno<UL><LI>dos</UL><LI>tres</UL><BR>a<IND x=\"100\">en 100\ttab<BR>"
    "<IMG src=\"idx:1\" align=\"middle\"> medio <IMG src=\"res://nada\"><BR><IMG src=\"idx:2\" "
    "align=\"top\"> "
    "arriba<BR><IMG src=\"idx:3\"> abajo <R a=\"30\">texto girado</R> recto";

/// A white sheet, written on in green and without soft edges.
struct Sheet {
    explicit Sheet(QSize size = {300, 200}) : image(size, QImage::Format_RGB32)
    {
        image.fill(Qt::white);
        painter.begin(&image);
        QFont font;
        font.setPixelSize(16);
        font.setStyleStrategy(QFont::NoAntialias);
        painter.setFont(font);
        painter.setPen(Qt::green);
    }

    MarkupResult draw(const QString &markup, const MarkupOptions &options = {})
    {
        return DrawMarkupText(painter, markup, image.rect(), options);
    }
    QSize sizeOf(const QString &markup) { return draw(markup, {.checkOnly = true}).size; }

    /// The colours of the ink, from left to right.
    QString inks() const
    {
        QStringList names;
        for (int x = 0; x < image.width(); ++x) {
            for (int y = 0; y < image.height(); ++y) {
                const QString name = image.pixelColor(x, y).name();
                if (name != "#ffffff" && !names.endsWith(name))
                    names << name;
            }
        }
        return names.join(' ');
    }

    QRect inked() const
    {
        QRect area;
        for (int x = 0; x < image.width(); ++x) {
            for (int y = 0; y < image.height(); ++y)
                area |= image.pixelColor(x, y) == Qt::white ? QRect() : QRect(x, y, 1, 1);
        }
        return area;
    }

    QImage image;
    QPainter painter;
};

} // namespace

class MarkupTest : public QObject {
    Q_OBJECT

private slots:
    void coloursAndPlainText_data()
    {
        QTest::addColumn<QString>("markup");
        QTest::addColumn<QString>("inks");
        QTest::addColumn<QString>("plain");
        const auto row = [](const char *markup, const char *inks, const char *plain) {
            QTest::newRow(markup) << markup << inks << plain;
        };
        row("<FONT color=\"clBlue\">Y</FONT> a &lt; b", "#0000ff #00ff00", "Y a < b");
        row("<f color=\"#FF0000\">a <f color=\"clNavy\">b</f> c</f> d", "#ff0000 #000080 #ff0000 #00ff00",
            "a b c d");
        row("<FONT color=\"clNada\">a", "#000000", "a");
        row("<FONT color=\"#F00\">a <FONT color=\"#GG0000\">b <FONT color=\"red\">c", "#00ff00", "a b c");
        row("<FONT face=\"a color\" size=\"12\">a", "#00ff00", "a");
        row("<A href=\"x\">a</A> b <BLINK>c</BLINK> d", "#0000ff #00ff00 #ff0000 #00ff00", "a b c d");
        row("a <b &amp;lt; &x", "#00ff00", "a <b &lt; &x");
        row("a<X><></>b<br>c", "#00ff00", "ab\rc");
    }

    void coloursAndPlainText()
    {
        QFETCH(QString, markup);
        Sheet sheet({150, 50});
        QTEST(sheet.draw(markup).plainText, "plain");
        QTEST(sheet.inks(), "inks");
        QCOMPARE(sheet.draw(markup.toHtmlEscaped()).plainText, markup);
    }

    void linesWrapAndEndWhole()
    {
        Sheet sheet({100, 1000});
        const int line = sheet.sizeOf("").height();
        const auto lines = [&](const QString &markup) {
            return double(sheet.sizeOf(markup).height()) / line;
        };
        QCOMPARE(lines("palabra palabra palabra"), 3);
        QCOMPARE(lines("a " + QString(40, 'm') + " b"), 3);
        QCOMPARE(lines("a<BR><BR>b<HR><P>c</P><UL><LI>d<LI>e"), 6);
        QVERIFY(lines("m<SUP>2</SUP>") > 1);
        QCOMPARE(sheet.sizeOf("a "), sheet.sizeOf("a"));
        QCOMPARE(sheet.sizeOf("<IND x=\"50\">a<IND x=\"5\">").width(), sheet.sizeOf("a").width() + 50);
        QVERIFY(sheet.inked().isNull());

        const QRect room(0, 0, 60, line * 5 / 2);
        const QString text = QString(40, 'm') + "<BR>b<BR>c";
        QCOMPARE(DrawMarkupText(sheet.painter, text, room).size.height(), 2 * line);
        QVERIFY(QRect(0, 0, 60, 2 * line).contains(sheet.inked()));

        Sheet right;
        right.draw("<P align=\"RIGHT\">a </P>");
        QVERIFY(right.inked().left() > 280);
    }

    void picturesTakeTheirRoom()
    {
        QImage wide(400, 40, QImage::Format_RGB32);
        wide.fill(Qt::red);
        QVERIFY(wide.save("wide.png"));
        Sheet sheet;
        const QString picture = "<IMG src=\"FILE://wide.png\">";
        QCOMPARE(sheet.sizeOf("a<IMG src=\"file://none.png\"><IMG src=\"idx:1\">"), sheet.sizeOf("a"));
        QCOMPARE(
            sheet.draw(picture, {.checkOnly = true, .scaleImages = true, .imageScale = 0.5}).size.width(),
            201);
        QCOMPARE(sheet.sizeOf("<IMG src=\"res://" + QString(PictureName::Login256) + "\">").height(),
                 LoadResBitmap(PictureName::Login256).height());
        QCOMPARE(sheet.draw(picture + picture).size.height(), 80);
        QCOMPARE(sheet.inked(), QRect(1, 0, 299, 80));
        sheet.draw("<BODY background=\"file://wide.png\">");
        QCOMPARE(sheet.inked(), sheet.image.rect());
    }

    void theLinkUnderThePointIsTold()
    {
        Sheet sheet;
        const QString markup =
            "<A href=\"uno\">uno</A><IND x=\"100\">no<IND x=\"200\"><A href=\"dos\">dos</A>";
        QCOMPARE(sheet.draw(markup, {.checkOnly = true, .hitPoint = QPoint(5, 8)}).href, "uno");
        QVERIFY(!sheet.draw(markup, {.checkOnly = true, .hitPoint = QPoint(105, 8)}).onLink);
        QCOMPARE(sheet.draw(markup, {.hitPoint = QPoint(205, 8), .hoverColor = Qt::red}).href, "dos");
        QCOMPARE(sheet.inks(), "#0000ff #00ff00 #ff0000");
    }

    void aCellDrawsItOnRequest()
    {
        const QWidget view;
        for (const bool markup : {false, true}) {
            Sheet sheet({300, 30});
            const CellFace face{.look = {.text = "<FONT bgcolor=\"clRed\">a<BR>b", .markup = markup},
                                .wrap = true};
            paintCell(sheet.painter, view, sheet.image.rect(), face);
            QCOMPARE(sheet.inks().contains("#ff0000"), markup);
            QCOMPARE(heightOfCell(view, face, 1000) > rowHeightFor(view), markup);
        }
    }

    void everyTagFollowsThePalette()
    {
        for (const QPalette &palette : {QPalette(QColor("#e4e4e4")), QPalette(QColor("#404040"))}) {
            Sheet sheet({600, 320});
            sheet.painter.setFont({});
            sheet.painter.setPen(palette.color(QPalette::Text));
            sheet.draw("<BODY bgcolor=\"clWindow\">" + EveryTag,
                       {.images = &GetImageList32(), .palette = palette});
            // Beside the list, which follows the paragraphs, and under the last line.
            for (const int y : {110, 319})
                QCOMPARE(sheet.image.pixelColor(599, y), palette.color(QPalette::Base));
            if (const QString folder = qEnvironmentVariable("TARVOS_PICTURES"); !folder.isEmpty())
                sheet.image.save(folder + "/markup-" + palette.color(QPalette::Base).name().mid(1) + ".png");
        }
    }

    void damagedMarkupEndsAndLeavesThePainterAlone()
    {
        const QStringList splinters = {"<",  ">", "\"",         "</",  "&",    "#",       " ",
                                       "\t", "-", "2147483647", "999", "<UL>", "</FONT>", "<LI>"};
        QRandomGenerator random(38);
        Sheet sheet;
        const auto state = [&p = sheet.painter] {
            return std::tuple(p.font(), p.pen(), p.brush(), p.worldTransform(), p.hasClipping(),
                              p.renderHints());
        };
        const auto before = state();
        for (int round = 0; round < 1000; ++round) {
            QString markup = EveryTag;
            for (int n = random.bounded(1, 30); n > 0; --n)
                markup.replace(random.bounded(markup.size()), random.bounded(6),
                               splinters[random.bounded(splinters.size())]);
            const QRect room(0, 0, random.bounded(-5, 300), random.bounded(-5, 400));
            DrawMarkupText(sheet.painter, markup, room,
                           {.hitPoint = QPoint(20, 8), .images = &GetImageList16()});
            QVERIFY2(state() == before, qPrintable(markup));
        }
    }
};

TARVOS_TEST(MarkupTest)
#include "MarkupTest.moc"
