#include "controls/rich_text/RichEdit.h"
#include "controls/Registration.h"
#include "controls/commands/Actions.h"
#include "controls/commands/BarLists.h"
#include "controls/rich_text/Speller.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "platform/office_formats/Rtf.h"
#include "tests/business/ProductCompany.h"
#include "tests/controls/Looking.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QAbstractButton>
#include <QColorDialog>
#include <QMimeData>

namespace {

QString mistakes(Speller &speller, const QString &text)
{
    QStringList words;
    for (const WordSpan &word : speller.mistakesIn(text))
        words << text.mid(word.start, word.length);
    return words.join(' ');
}

RichRun firstRun(const TERichEdit &edit)
{
    return readRtf(edit.Rtf()).paragraphs.value(0).runs.value(0);
}

} // namespace

class RichEditTest : public QObject {
    Q_OBJECT

    ProductCompany company_;

private slots:
    void initTestCase()
    {
        applyLook();
        registerControls();
    }

    void lookingChangesNothing_data()
    {
        QTest::addColumn<QString>("stored");
        QTest::newRow("plain") << "Línea {una}\r\nkasa\\dos €";
        QTest::newRow("beyond our writer") << R"({\rtf1\ansi H{\sub 2}O kasa{\pict\wmetafile8 0102}\par})";
        QTest::newRow("picture alone") << R"({\rtf1{\pict\wmetafile8 0102}})";
        QTest::newRow("damaged") << R"({\rtf1{{{\b\fs999999999 abierto)";
    }

    void lookingChangesNothing()
    {
        QFETCH(QString, stored);
        Between<TERichEdit> edit;
        int changes = 0;
        edit->OnChange = [&](QObject *) { ++changes; };
        edit->SetValue(stored);
        edit.enter();
        press(Qt::Key_A, Qt::ControlModifier);
        press(Qt::Key_End, Qt::ControlModifier);
        GetMainSpeller().ignore("otrapalabra");
        edit.window.setFont(QFont("DejaVu Serif", 14));
        press(Qt::Key_Return);
        QVERIFY(edit.after.hasFocus());
        QCOMPARE(edit->GetValue(), stored);
        QCOMPARE(changes, 1);

        edit.enter();
        type("x");
        QVERIFY(RtfToPlainText(edit->Rtf()).endsWith('x'));
        press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(edit->GetValue(), stored);
        QCOMPARE(changes, 3);
    }

    void formatsByKeyboard()
    {
        Between<TERichEdit> edit;
        bool newFile = false;
        edit.window.addAction("Nuevo", QKeySequence("Ctrl+N"), [&] { newFile = true; });
        edit->DockControlAbove(*CreateBarDockFromMenu(edit.control, edit->PopupMenu()));
        edit.enter();
        press(Qt::Key_N, Qt::ControlModifier);
        type("Factura nº 5 – Añadir");
        press(Qt::Key_N, Qt::ControlModifier);
        press(Qt::Key_Return, Qt::ShiftModifier);
        press(Qt::Key_U, Qt::ControlModifier);
        type("Entrega");
        press(Qt::Key_U, Qt::ControlModifier);
        type(" en el almazén");
        updateActions();
        edit.window.resize(420, 220);
        keepPicture(edit.window, "rich-edit");
        QVERIFY(!newFile);

        TERichEdit other;
        other.SetValue(edit->GetValue());
        QCOMPARE(firstRun(other),
                 (RichRun{"Factura nº 5 – Añadir", {.font = "Arial", .size = 10, .bold = true}}));
        const QList<RichRun> second = readRtf(other.Rtf()).paragraphs.value(1).runs;
        QVERIFY(second.size() == 2 && second[0].style.underline && !second[1].style.underline);

        press(Qt::Key_A, Qt::ControlModifier);
        press(Qt::Key_Delete);
        QCOMPARE(edit->GetValue(), "");
        type("a");
        QCOMPARE(firstRun(edit.control), (RichRun{"a", {.font = "Arial", .size = 10}}));

        // The page's style sheet, a file of this computer, isn't read.
        writeFile("page.css", "i { text-decoration: underline }");
        const QString sheet = QUrl::fromLocalFile(QDir::current().filePath("page.css")).toString();
        auto *page = new QMimeData;
        page->setHtml("<html><head><link rel='stylesheet' type='text/css' href='" + sheet +
                      "'></head><body><i>b</i><img src='foto.png'></body></html>");
        QApplication::clipboard()->setMimeData(page);
        press(Qt::Key_V, Qt::ControlModifier);
        QCOMPARE(edit->toPlainText(), "ab");
        QVERIFY(!readRtf(edit->Rtf()).paragraphs[0].runs.last().style.underline);

        const QString before = edit->Rtf();
        edit->SetReadOnly(true);
        press(Qt::Key_A, Qt::ControlModifier);
        press(Qt::Key_N, Qt::ControlModifier);
        press(Qt::Key_X, Qt::ControlModifier);
        QCOMPARE(edit->Rtf(), before);
    }

    void markUpThatCannotBeReadIsPastedAsPlainText_data()
    {
        QTest::addColumn<QString>("format");
        QTest::addColumn<QString>("markUp");
        QTest::addColumn<QString>("plain");
        QTest::addColumn<QString>("pasted");
        const auto deep = [](const QString &once) { return once.repeated(100'000) + "texto"; };
        const auto html = [](const char *name, const QString &markUp, const QString &pasted,
                             const QString &plain = {}) {
            QTest::newRow(name) << "text/html" << markUp << plain << pasted;
        };
        html("nested", deep("<b>"), "el texto", "el texto");
        html("nested, without plain text", deep("<DIV class='a'>"), "texto");
        html("ends hidden in quotes", deep("<i a='</i>' b=c' d='></i>'>"), "el texto", "el texto");
        html("ends hidden in comments", deep("<u><!-- </u> -->"), "el texto", "el texto");
        html("blanks before the names", deep("< ul>< li>"), "el texto", "el texto");
        html("behind a bare link", "<link>1 < 2 &amp; 3", "1 < 2 & 3");
        html("empty", "<title>Precios</title><img src='a.png'>", "uno\ndos", "uno\ndos");
        html("long, but flat", QString("<i>a</i><br>").repeated(1000) + 'b',
             QString("a\n").repeated(1000) + 'b', "plano");
        QTest::newRow("RTF nested") << "text/rtf"
                                    << "{\\rtf1" + deep("{\\b ") << "plano"
                                    << "texto";
        QTest::newRow("RTF empty") << "text/rtf"
                                   << "{\\rtf1{\\pict 0102}}"
                                   << "plano"
                                   << "plano";
    }

    void markUpThatCannotBeReadIsPastedAsPlainText()
    {
        QFETCH(const QString, format);
        QFETCH(const QString, markUp);
        QFETCH(const QString, plain);
        QFETCH(const QString, pasted);
        auto *copied = new QMimeData;
        copied->setData(format, markUp.toUtf8());
        if (!plain.isEmpty())
            copied->setText(plain);
        Between<TERichEdit> edit;
        edit.enter();
        QApplication::clipboard()->setMimeData(copied);
        press(Qt::Key_V, Qt::ControlModifier);
        QCOMPARE(edit->toPlainText(), pasted);
    }

    void spellingIsCorrectedAndLearnt()
    {
        Between<TERichEdit> edit;
        edit->SetValue("El camion de Zumalakar trae otro camion, ref. XJ25, a ana@ejemplu.es");
        edit.enter();
        onNextDialog([](QWidget &dialog) {
            keepPicture(dialog, "spelling");
            type("camión");
            press(Qt::Key_T, Qt::AltModifier);
            QTRY_COMPARE(dialog.findChild<QLineEdit *>()->isModified(), false);
            press(Qt::Key_A, Qt::AltModifier);
            QTRY_VERIFY(GetMainSpeller().isCorrect("Zumalakar"));
            dialog.close();
        });
        QVERIFY(edit->ActionList().Find("SpellCheck")->Execute());
        QVERIFY(RtfToPlainText(edit->Rtf()).startsWith("El camión de Zumalakar trae otro camión,"));

        Speller nextDay;
        ConfigureSpeller(nextDay, "Dico");
        QCOMPARE(mistakes(nextDay, "Zumalakar: vergüenza kasa XJ25 3kgs nº www.ejemplu.es ana@ejemplu.es"),
                 "kasa");
        nextDay.learn("kasa", "nave");
        QCOMPARE(nextDay.suggestions("kasa").first(), "nave");
    }

    void theContextMenuStaysEnabledWhileItIsWalked()
    {
        Between<TERichEdit> edit;
        edit.enter();
        QMenu &menu = edit->PopupMenu();
        menu.popup({});
        QTest::keyClick(&menu, Qt::Key_Down);
        QVERIFY(!edit->hasFocus());
        edit->ActionList().Update();
        QVERIFY(edit->ActionList().Find("Paste")->isEnabled() &&
                edit->ActionList().Find("Bold")->isEnabled());
        menu.close();
    }

    void fontDialogAlsoSetsTheColour()
    {
        Between<TERichEdit> edit;
        edit.enter();
        type("Oferta");
        edit->selectAll();
        const auto chooseRedAndLeaveWith = [&](Qt::Key key) {
            onNextDialog([key](QWidget &fonts) {
                onNextDialog([](QWidget &dialog) {
                    auto &colors = dynamic_cast<QColorDialog &>(dialog);
                    colors.setCurrentColor(Qt::red);
                    static_cast<QDialog &>(colors).accept();
                });
                for (QAbstractButton *button : fonts.findChildren<QAbstractButton *>()) {
                    if (button->text() == "C&olor...")
                        button->click();
                }
                keepPicture(fonts, "font-dialog");
                QTest::keyClick(&fonts, key);
            });
            ChooseSelFont(edit.control);
        };
        chooseRedAndLeaveWith(Qt::Key_Escape);
        QVERIFY(edit->textColor() != Qt::red);
        chooseRedAndLeaveWith(Qt::Key_Return);
        QCOMPARE(int(firstRun(edit.control).style.colour.value_or(0)), 0xFF0000);
    }

    void eachLanguageHasItsChecker()
    {
        company_.setParameter("soDicoLangue1", "C:\\Datos\\es_ES.adm");
        company_.setParameter("soDicoLangue2", "Klingon.adm");
        const auto spellers = GetSpellers();
        QCOMPARE(mistakes(*spellers[1], "casa kasa"), "kasa");
        QCOMPARE(mistakes(*spellers[2], "casa kasa"), "");
        QCOMPARE(mistakes(*spellers[3], "casa kasa"), "");
    }
};

TARVOS_TEST(RichEditTest)
#include "RichEditTest.moc"
