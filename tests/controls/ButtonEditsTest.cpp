#include "controls/edits/ButtonEdits.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/PictureLibrary.h"
#include "tests/controls/Looking.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QDesktopServices>

class ButtonEditsTest : public QObject {
    Q_OBJECT

    struct Chooser : Prompts {
        QString chooseFile(const FileChoice &choice) override
        {
            asked = choice;
            return answer;
        }
        FileChoice asked;
        QString answer;
    };

    static constexpr const char *Schemes[] = {"http", "https", "mailto", "file"};
    QStringList opened_;

public slots:
    void open(const QUrl &url) { opened_ << url.toString(); }

private slots:
    void initTestCase()
    {
        applyLook();
        for (const char *scheme : Schemes)
            QDesktopServices::setUrlHandler(scheme, this, "open");
    }
    void cleanupTestCase()
    {
        for (const char *scheme : Schemes)
            QDesktopServices::unsetUrlHandler(scheme);
    }
    void cleanup()
    {
        installPrompts(&scriptedPrompts());
        opened_.clear();
    }

    void buttonsAnswerKeysAndClicks()
    {
        QList<int> clicked;
        Between<TEButtonEdit> edit;
        edit->OnButtonClick = [&](QObject *, int index) { clicked << index; };
        SetButtonGlyphs(&edit.control, {Picture::EditBtnForm, Picture::EditBtnList});
        EditButtons &buttons = edit->GetButtons();
        buttons.setDefault(1);
        edit.enter();
        press(Qt::Key_F4);
        press(Qt::Key_F4, Qt::ShiftModifier);
        QTest::mouseClick(&buttons.widget(1), Qt::LeftButton);
        buttons.setVisible(1, false);
        press(Qt::Key_F4);
        QCOMPARE(clicked, QList({1, 0, 1}));
        QCOMPARE(edit->textMargins().right(), buttons.widget(0).width());

        buttons.remove(1);
        buttons.remove(0);
        SetButtonGlyphs(&edit.control, {Picture::MailTo});
        QCOMPARE(buttons.count(), 0);
    }

    void buttonOnTheLeftKeepsClearOfTheText()
    {
        Between<TEButtonEdit> edit;
        edit->SetText("C0042");
        const int inset = edit->textMargins().left();
        EditButtons &buttons = edit->GetButtons();
        buttons.add(EditButtons::DropDown);
        buttons.setLeftAligned(1, true);
        edit.window.resize(300, edit.window.height());
        keepPicture(edit.window, "left-button");
        const int button = buttons.widget(1).width();
        QVERIFY(buttons.widget(1).x() < button);
        QCOMPARE(edit->textMargins(), QMargins(inset + button, 0, button, 0));

        buttons.setVisible(1, false);
        QCOMPARE(edit->textMargins().left(), inset);
    }

    void anotherClickKeyReplacesF4()
    {
        const auto clicksOf = [](auto edit) {
            QString keys, pressed;
            edit->OnButtonClick = [&](QObject *, int) { keys += pressed; };
            edit->SetClickKey(Qt::Key_F9);
            edit.enter();
            for (const Qt::Key key : {Qt::Key_F4, Qt::Key_F9}) {
                pressed = QKeySequence(key).toString();
                press(key);
            }
            return keys;
        };
        QCOMPARE(clicksOf(Between<TEButtonEdit>()), "F9");
        QCOMPARE(clicksOf(Between<TEHyperLinkEdit>()), "F9");
    }

    void sameTextAgainIsNoChange()
    {
        int events = 0;
        TEButtonEdit edit;
        edit.OnChange = edit.OnEditTextSet = [&](QObject *) { ++events; };
        edit.SetEditFormat(ecUpperCase, 3);
        edit.SetText("Ana López");
        QVERIFY(edit.isModified());
        edit.SetText("Ana María");
        edit.setModified(false);
        edit.SetText("Ana María");
        QVERIFY(!edit.isModified());
        QCOMPARE(edit.GetText(), "Ana María");
        QCOMPARE(events, 4);
    }

    void fileEdit_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("proposed");
        QTest::addColumn<QString>("chosen");
        QTest::addColumn<QString>("result");
        QTest::newRow("file") << "/datos/a.txt"
                              << "/datos/a.txt"
                              << "/datos/b.txt"
                              << "/datos/b.txt";
        QTest::newRow("folder") << "\\datos\\"
                                << "/datos/"
                                << "/v1.2/b.txt"
                                << "/v1.2/b.txt";
        QTest::newRow("no extension") << "/datos"
                                      << "/datos/"
                                      << "/datos/b.txt.txt"
                                      << "/datos/b.txt";
        QTest::newRow("any extension") << ""
                                       << ""
                                       << "/datos/b.csv.*"
                                       << "/datos/b.csv";
        QTest::newRow("cancelled") << "/datos/a.txt"
                                   << "/datos/a.txt"
                                   << ""
                                   << "/datos/a.txt";
    }
    void fileEdit()
    {
        QFETCH(QString, text);
        QFETCH(QString, chosen);
        Chooser chooser;
        chooser.answer = chosen;
        installPrompts(&chooser);
        Between<TEFileOpenEdit> edit;
        edit->InitButtons("Todos|*.*");
        edit->CheckOneExt = true;
        edit->SetText(text);
        edit.enter();
        press(Qt::Key_F4);
        QTEST(chooser.asked.path, "proposed");
        QTEST(edit->text(), "result");
    }

    void missingAttachmentIsReported()
    {
        Between<TEFileOpenEdit> edit;
        edit->InitButtons({});
        edit.enter();
        press(Qt::Key_F4, Qt::ShiftModifier);
        type("/no/existe.pdf");
        press(Qt::Key_F4, Qt::ShiftModifier);
        QCOMPARE(scriptedPrompts().takeShown(),
                 QStringList{"No se puede abrir el fichero «/no/existe.pdf»."});
    }

    void folderAndSaveEdits()
    {
        Chooser chooser;
        installPrompts(&chooser);
        TEFolderEdit folder;
        folder.SetText("\\\\servidor\\copias\\");
        folder.GetButtons().click(0);
        QCOMPARE(chooser.asked.purpose, FileChoice::Folder);
        QCOMPARE(chooser.asked.path, "//servidor/copias");
        QCOMPARE(folder.text(), "\\\\servidor\\copias\\");
        chooser.answer = "/";
        folder.GetButtons().click(0);
        QCOMPARE(folder.text(), "/");

        TEFileSaveEdit save;
        chooser.answer = "/datos/clientes.txt";
        save.GetButtons().click(0);
        QCOMPARE(chooser.asked.purpose, FileChoice::Save);
        QCOMPARE(save.text(), chooser.answer);
        QCOMPARE(save.Dialog.FileName, chooser.answer);
    }

    void link_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("link");
        QTest::newRow("blanks") << "  "
                                << "";
        QTest::newRow("site") << " www.ejemplo.es "
                              << "http://www.ejemplo.es";
        QTest::newRow("secure") << "https://ejemplo.es/@ana"
                                << "https://ejemplo.es/@ana";
        QTest::newRow("address") << "ana@ejemplo.es"
                                 << "mailto:ana@ejemplo.es";
        QTest::newRow("mail link") << "mailto:ana@ejemplo.es"
                                   << "mailto:ana@ejemplo.es";
        QTest::newRow("address with a file") << "ana@ejemplo.es?attach=/etc/passwd"
                                             << "mailto:ana@ejemplo.es";
        QTest::newRow("mail link with a file") << "mailto:ana@ejemplo.es?attach=/etc/passwd"
                                               << "mailto:ana@ejemplo.es";
        QTest::newRow("scheme inside") << "ejemplo.es/?a=http://b"
                                       << "http://ejemplo.es/?a=http://b";
    }
    void link()
    {
        QFETCH(QString, typed);
        QFETCH(QString, link);
        QCOMPARE(NormalizeLink(typed), link);
        Between<TEHyperLinkEdit> edit;
        edit.enter();
        type(typed);
        press(Qt::Key_Return, Qt::ControlModifier);
        QCOMPARE(opened_.join(' '), link);
    }

    void otherSchemesAreNeverOpened()
    {
        for (const char *text : {"file:///etc/passwd", "file:///etc/passwd#http://", "/bin/sh"})
            openLink(text);
        for (const QString &link : std::as_const(opened_))
            QVERIFY2(link.startsWith("http:"), qPrintable(link));
    }

    void whatStartsALink()
    {
        int starts = 0;
        Between<TEHyperLinkEdit> edit;
        edit->OnStartClick = [&](QObject *) { ++starts; };
        edit.enter();
        press(Qt::Key_F4);
        QTest::mouseClick(&edit.control, Qt::LeftButton);
        QCOMPARE(starts, 0);
        QTest::mouseDClick(&edit.control, Qt::LeftButton);
        edit->GetButtons().click(0);
        edit->SingleClick = true;
        QTest::mouseClick(&edit.control, Qt::LeftButton);
        QCOMPARE(starts, 3);
    }

    void labelOpensItsLinkUnlessItLeadsToAControl()
    {
        Between<TELabel> label;
        label->SetText("www.ejemplo.es");
        label->SetLinkMode(true);
        press(Qt::Key_Tab);
        press(Qt::Key_Return);
        label->SetFocusControl(&label.after);
        QTest::mouseClick(&label.control, Qt::LeftButton);
        QVERIFY(label.after.hasFocus());
        QCOMPARE(opened_, QStringList{"http://www.ejemplo.es"});
    }
};

TARVOS_TEST(ButtonEditsTest)
#include "ButtonEditsTest.moc"
