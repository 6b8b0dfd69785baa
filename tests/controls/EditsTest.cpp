#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/edits/NumberEdits.h"
#include "controls/panels/PlainControls.h"
#include "platform/values/Clock.h"
#include "platform/values/Regional.h"
#include "platform/values/Value.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"
#include "widgets/cells/CellFace.h"
#include "widgets/editing/EditKeys.h"

#include <QDialog>
#include <QPainter>
#include <QPushButton>
#include <QSignalSpy>
#include <QTimer>

namespace {

QString toldRefusal(const QWidget &edit)
{
    const auto *note = edit.window()->findChild<QLabel *>("refusal");
    return note ? note->text() : QString();
}

} // namespace

class EditsTest : public QObject {
    Q_OBJECT

    template <class Control>
    void checkSharedKeys()
    {
        int exits = 0;
        Between<Control> form;
        form->OnExit = [&](QObject *) { ++exits; };
        const QVariant value = form->GetValue();
        const std::pair<Qt::Key, QWidget *> moves[] = {{Qt::Key_Return, &form.after},
                                                       {Qt::Key_Enter, &form.after},
                                                       {Qt::Key_Down, &form.after},
                                                       {Qt::Key_Up, &form.before}};
        for (const auto &[key, reached] : moves) {
            form.enter();
            press(key, key == Qt::Key_Enter ? Qt::KeypadModifier : Qt::NoModifier);
            QVERIFY2(reached->hasFocus(), Control::staticMetaObject.className());
        }
        QCOMPARE(exits, 4);
        QVERIFY(sameValue(form->GetValue(), value));
    }

private slots:
    void initTestCase()
    {
        applyLook();
        setClock(wallTime({2024, 5, 15}));
    }

    void enterAndArrowsLeaveEveryEdit()
    {
        checkSharedKeys<TEEdit>();
        checkSharedKeys<TEMemo>();
        checkSharedKeys<TECurrencyEdit>();
        checkSharedKeys<TEDateEdit>();
        checkSharedKeys<TESpinEdit>();
        checkSharedKeys<TEPickEdit>();
        checkSharedKeys<TEButtonEdit>();
        checkSharedKeys<TEHyperLinkEdit>();
        checkSharedKeys<TEImageEdit>();
        checkSharedKeys<TECheckBox>();
    }

    void memoKeepsTheArrowsBetweenItsLines()
    {
        Between<TEMemo> memo;
        memo.enter();
        type("uno");
        press(Qt::Key_Return, Qt::ShiftModifier);
        type("dos");
        press(Qt::Key_Return, Qt::ControlModifier);
        type("tres");
        QCOMPARE(memo->Text(), "uno\ndos\ntres");

        memo->SetCaretPos({2, 1});
        press(Qt::Key_Down);
        QCOMPARE(memo->GetCaretPos().y(), 2);
        press(Qt::Key_Up);
        press(Qt::Key_Up);
        QVERIFY(memo->hasFocus());
        press(Qt::Key_Up);
        QVERIFY(memo.before.hasFocus());

        memo.enter();
        press(Qt::Key_F2);
        QCOMPARE(memo->textCursor().selectedText().size(), 12);
        press(Qt::Key_F2);
        QCOMPARE(memo->GetCaretPos(), QPoint(4, 2));
        QVERIFY(!memo->textCursor().hasSelection());
    }

    void f2SelectsAllAndThenNothing()
    {
        Between<TEEdit> edit;
        edit.enter();
        type("Tornillo");
        press(Qt::Key_F2);
        QCOMPARE(edit->selectedText(), "Tornillo");
        press(Qt::Key_F2);
        QVERIFY(!edit->hasSelectedText());
        QCOMPARE(edit->GetCaretPos(), QPoint(8, 0));
    }

    void editInCellLeavesItsKeysToTheGrid()
    {
        Between<TEEdit> edit;
        placeInCell(edit.control);
        edit.enter();
        QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, {});
        QApplication::sendEvent(&edit.control, &down);
        QVERIFY(!down.isAccepted());
        QVERIFY(edit->hasFocus());
    }

    void caseAndLengthRestrainOnlyTheUser()
    {
        Between<TEEdit> edit;
        edit->SetEditFormat(ecUpperCase, 5);
        edit.enter();
        type("añejo viejo");
        press(Qt::Key_Tab);
        QCOMPARE(edit->text() + toldRefusal(edit.control), "AÑEJOSolo caben 5 caracteres.");
        edit.enter();
        type("az");
        press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(edit->text(), "AÑEJO");

        edit->selectAll();
        type("az");
        press(Qt::Key_Left);
        paste("bcd");
        QCOMPARE(edit->text(), "ABCDZ");
        QVERIFY(edit->isModified());
        edit->selectAll();
        paste("cell\r\n");
        press(Qt::Key_Tab);
        QCOMPARE(edit->text() + toldRefusal(edit.control), "CELL");

        edit->SetValue("Stored too long");
        edit.enter();
        type("x");
        press(Qt::Key_Z, Qt::ControlModifier);
        press(Qt::Key_Tab);
        QCOMPARE(edit->GetValue().toString(), "Stored too long");
    }

    void memoRestrainsOnlyTheUser()
    {
        Between<TEMemo> memo;
        memo->SetEditFormat(ecLowerCase, 6);
        const QString stored = "Línea\u00a0UNO\r\nLínea DOS";
        memo->SetValue(stored);
        memo.enter();
        press(Qt::Key_Tab);
        QCOMPARE(memo->GetValue().toString(), stored);

        memo.enter();
        press(Qt::Key_F2);
        type("AB");
        paste("C\r\nDEFG");
        press(Qt::Key_Tab);
        QCOMPARE(memo->Text() + toldRefusal(memo.control), "abc\ndeSolo caben 6 caracteres.");
    }

    void typedDate_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QDate>("date");
        const QDate old(2023, 1, 10);
        const QChar inDates = asHere("1/1")[1];
        QTest::newRow("whole") << asHere("5/3/2022") << QDate(2022, 3, 5);
        QTest::newRow("this year") << asHere("29/02") << QDate(2024, 2, 29);
        QTest::newRow("digits") << asHere("05/03/22").remove(inDates) << QDate(2022, 3, 5);
        QTest::newRow("keypad") << asHere("5/3/22").replace(inDates, '-') << QDate(2022, 3, 5);
        QTest::newRow("a day alone") << "5" << QDate(today().year(), today().month(), 5);
        QTest::newRow("impossible") << asHere("31/02") << old;
        QTest::newRow("a digit missing") << asHere("5/3/202") << old;
        QTest::newRow("one number") << "45000" << old;
        QTest::newRow("cleared") << "" << QDate();
    }
    void typedDate()
    {
        QFETCH(QString, typed);
        QFETCH(QDate, date);
        Between<TEDateEdit> edit;
        edit->SetDate({2023, 1, 10});
        // As a binder does.
        edit->OnChange = [&](QObject *) { edit->GetValue(); };
        const QSignalSpy changes(&edit.control, &TEDateEdit::dateChanged);
        edit.enter();
        press(Qt::Key_Delete);
        type(typed);
        press(Qt::Key_Return);

        QCOMPARE(edit->text(), asHere(date.toString("dd/MM/yyyy")));
        QCOMPARE(edit->GetValue(), toValue(date));
        QCOMPARE(changes.size(), date == QDate(2023, 1, 10) ? 0 : 1);
        QCOMPARE(toldRefusal(edit.control).contains(typed) && !typed.isEmpty(), changes.isEmpty());
    }

    void aDateIsCompletedAsItsPurposeAsks_data()
    {
        QTest::addColumn<QString>("today");
        QTest::addColumn<DateSense>("sense");
        QTest::addColumn<QString>("reference"); // of the document; empty: today
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("date"); // empty: refused
        const auto row = [](const char *what, const char *today, DateSense sense, const char *reference,
                            const QString &typed, const char *date) {
            QTest::newRow(what) << today << sense << reference << typed << date;
        };
        using enum DateSense;
        row("December's invoice in January", "2027-01-04", Own, "", "31/12", "2026-12-31");
        row("January's invoice in December", "2026-12-30", Own, "", "01/01", "2027-01-01");
        row("last March's invoice in January", "2027-01-25", Own, "", "15/03", "2026-03-15");
        row("without a separator", "2027-01-04", Own, "", asHere("31/12").remove(asHere("1/1")[1]),
            "2026-12-31");
        row("with its year", "2027-01-04", Own, "", "31/12/2027", "2027-12-31");
        row("the spring's invoice in autumn", "2026-10-20", Own, "", "15/03", "2026-03-15");
        row("next month's in advance", "2027-01-20", Own, "", "01/02", "2027-02-01");
        row("a leap day that isn't near", "2027-11-15", Own, "", "29/02", "");
        row("the last day, a day late", "2027-01-02", Own, "", "31", "2026-12-31");
        row("the last day of January", "2027-02-02", Own, "", "31", "2027-01-31");
        row("a day of this month", "2027-01-20", Own, "", "28", "2027-01-28");
        row("a day that this month lacks", "2027-02-20", Own, "", "31", "");
        row("a day that the month before lacks", "2027-03-10", Own, "", "31", "2027-03-31");
        row("March's promissory note in January", "2027-01-04", Paid, "", "31/03", "2027-03-31");
        row("the spring's payment in autumn", "2026-11-25", Paid, "", "15/04", "2026-04-15");
        row("a payment of this month", "2026-12-28", Paid, "", "5", "2026-12-05");
        row("the rest of the quarter", "2027-01-20", Past, "", "15/10", "2026-10-15");
        row("what was late in March", "2026-12-30", Past, "", "15/03", "2026-03-15");
        row("due in January", "2026-12-30", Coming, "", "05/01", "2027-01-05");
        row("due on the 5th", "2026-12-30", Coming, "", "5", "2027-01-05");
        row("delivered in November", "2027-01-04", Coming, "", "30/11", "2027-11-30");
        row("February's invoice in December", "2026-12-20", Coming, "2026-02-15", "15/03", "2026-03-15");
        row("December's invoice, due at once", "2027-01-04", Coming, "2026-12-30", "31/12", "2026-12-31");
        row("due in a leap year", "2027-12-30", Coming, "", "29/02", "2028-02-29");
        row("collected in January", "2026-12-30", Nearest, "", "05/01", "2027-01-05");
        row("collected in December", "2027-01-04", Nearest, "", "31/12", "2026-12-31");
        row("the end of a list's period", "2027-01-04", SameYear, "", "31/12", "2027-12-31");
    }
    void aDateIsCompletedAsItsPurposeAsks()
    {
        QFETCH(QString, today);
        QFETCH(DateSense, sense);
        QFETCH(QString, reference);
        QFETCH(QString, typed);
        QFETCH(QString, date);
        const auto day = [](const QString &text) { return QDate::fromString(text, Qt::ISODate); };
        const auto restore = qScopeGuard([former = now()] { setClock(former); });
        setClock(wallTime(day(today)));
        Between<TEDateEdit> edit;
        edit->Completion = {sense, [&] { return day(reference); }};
        edit.enter();
        type(asHere(typed));
        press(Qt::Key_Return);
        QCOMPARE(edit->Date(), day(date));
        QCOMPARE(toldRefusal(edit.control).isEmpty(), !date.isEmpty());
    }

    void dateKeepsItsTimeAndSettlesWhenAsked()
    {
        Between<TEDateEdit> edit;
        const QVariant moment = toValue(wallTime({2023, 1, 10}, {14, 30}));
        edit->SetValue(moment);
        edit.enter();
        type("99/99");
        QCOMPARE(edit->GetValue(), moment);
        QCOMPARE(edit->text(), asHere("10/01/2023"));

        edit->DateOnError = deToday;
        type("99");
        QCOMPARE(edit->Date(), today());
        edit->SetValue(nullValue());
        QVERIFY(isNull(edit->GetValue()));
    }

    void calendarWorksWithKeys()
    {
        int exits = 0, changes = 0;
        Between<TEDateEdit> edit;
        edit->SetDate({2023, 1, 10});
        edit->OnExit = [&](QObject *) { ++exits; };
        edit->OnChange = [&](QObject *) { ++changes; };
        edit.enter();
        press(Qt::Key_F4);
        press(Qt::Key_Down);
        press(Qt::Key_Escape);
        QVERIFY(!QApplication::activePopupWidget());
        QCOMPARE(changes, 0);

        press(Qt::Key_F4);
        press(Qt::Key_Down);
        press(Qt::Key_Return);
        QCOMPARE(edit->Date(), QDate(2023, 1, 17));

        press(Qt::Key_Down, Qt::AltModifier);
        press(Qt::Key_Tab);
        QCOMPARE(keyTarget()->property("text").toString(), "Hoy");
        press(Qt::Key_Return);
        QCOMPARE(edit->Date(), today());

        press(Qt::Key_F4);
        press(Qt::Key_Tab);
        press(Qt::Key_Tab);
        press(Qt::Key_Space);
        QVERIFY(isNull(edit->GetValue()));
        QVERIFY(edit->hasFocus());
        QCOMPARE(changes, 3);
        QCOMPARE(exits, 0);
    }

    void enteredAmount_data()
    {
        QTest::addColumn<QString>("entry");
        QTest::addColumn<int>("decimals");
        QTest::addColumn<QString>("stored"); // empty: refused
        const auto row = [](const char *entry, int decimals, const char *stored) {
            QTest::addRow("%s with %d decimals", entry, decimals) << entry << decimals << stored;
        };
        row("1234.5", 2, "1234.5");
        row(qUtf8Printable(asHere("1.250,50")), 2, "1250.5");
        row(qUtf8Printable(asHere("-12.345.678,9")), 2, "-12345678.9");
        row(" 12.5 €", 2, "12.5");
        row(",5", 2, "0.5");
        row("-", 2, "0");
        row(qUtf8Printable(asHere("1,459")), 3, "1.459");
        row("0.125", 3, "0.125");
        row("0,125", 3, "0.125");
        row("1.2500", 4, "1.25");
        row(asHere("0,5") == "0.5" ? "1,250" : "1.250", 3, "");
        row(asHere("0,5") == "0.5" ? "-1250,500" : "-1250.500", 4, "");
        row("99999999999999,99", 2, "99999999999999.99");
        row("1.000", 2, "");
        row("1.250.000", 2, "");
        row(asHere("0,5") == "0.5" ? "1.250,50" : "1,250.50", 2, "");
        row("12.50,5", 2, "");
        row("2,5", 0, "");
        row("1e3", 2, "");
        row("1-2", 2, "");
        row("999999999999999", 2, "");
    }
    void enteredAmount()
    {
        QFETCH(QString, entry);
        QFETCH(int, decimals);
        QFETCH(QString, stored);
        for (const auto enter : {type, paste}) {
            Between<TECurrencyEdit> edit;
            edit->SetNumberFormat({.decimals = decimals, .money = true});
            edit->SetValue(7);
            edit.enter();
            enter(entry);
            press(Qt::Key_Return);
            QCOMPARE(varType(edit->GetValue()), varCurrency);
            QCOMPARE(edit->AsCurrency(), Currency::fromString(stored.isEmpty() ? "7" : stored));
            QCOMPARE(toldRefusal(edit.control).isEmpty(), !stored.isEmpty());
        }
    }

    void theRefusalSaysHowMuchIsTakenAndWithWhichSeparator()
    {
        const auto refusalOf = [](const QString &entry) {
            Between<TECurrencyEdit> edit;
            edit.enter();
            type(entry);
            press(Qt::Key_Return);
            return toldRefusal(edit.control);
        };
        const QString separator = asHere("0,5")[1];
        QVERIFY(refusalOf("0,125").startsWith("Decimales admitidos: 2."));
        QVERIFY(refusalOf("1-2").contains("separador decimal es «" + separator + "»"));
    }

    void thePointOfTheNumericPadTypesTheDecimalSeparator()
    {
        Between<TECurrencyEdit> edit;
        edit->SetDecimalPlaces(3);
        for (const QString point : {".", ","}) {
            edit.enter();
            type("1");
            QTest::sendKeyEvent(QTest::Click, keyTarget(), Qt::Key_Period, point, Qt::KeypadModifier);
            type("459");
            press(Qt::Key_Return);
            QCOMPARE(edit->AsFloat(), 1.459);
            edit->SetValue(0);
        }
    }

    void anArabicSystemTakesPointsAndShowsItsDates()
    {
        const auto restore = qScopeGuard([former = regional().locale] { setRegional(former); });
        setRegional(QLocale(QLocale::Arabic, QLocale::Egypt));
        Between<TECurrencyEdit> edit;
        edit.enter();
        type("1.5");
        press(Qt::Key_Return);
        QCOMPARE(edit->AsFloat(), 1.5);
        QCOMPARE(regional().dateSeparator, '/');
    }

    void aReloadAtTheFirstKeyLeavesWhatIsTyped()
    {
        const auto afterTyping = [](auto &&edit, const QVariant &stored, const QString &keys) {
            edit->SetValue(stored);
            edit.enter();
            bool reloaded = false;
            edit->OnChange = [&](QObject *) {
                if (std::exchange(reloaded, true))
                    return;
                const QPoint caret = edit->GetCaretPos();
                const QVariant typed = edit->GetValue();
                edit->SetValue(stored);
                edit->SetValue(typed);
                edit->SetCaretPos(caret);
            };
            type(keys);
            edit->OnChange = nullptr;
            return edit->text();
        };
        QCOMPARE(afterTyping(Between<TECurrencyEdit>(), 4.0, asHere("5,2")), asHere("5,2"));
        QCOMPARE(afterTyping(Between<TECurrencyEdit>(), 4.0, "-3"), "-3");
        QCOMPARE(afterTyping(Between<TEDateEdit>(), QDate(2020, 3, 9), asHere("15/01/2021")),
                 asHere("15/01/2021"));
        QCOMPARE(afterTyping(Between<TEDateEdit>(), QDate(2020, 3, 9), asHere("05/01/2021")),
                 asHere("05/01/2021"));
    }

    void theClickThatEntersANumberSelectsIt()
    {
        Between<TECurrencyEdit> edit;
        edit->SetValue(8.0);
        edit.enter();
        edit->clearFocus();
        QTest::mouseClick(&edit.control, Qt::LeftButton);
        type("10");
        QCOMPARE(edit->AsFloat(), 10.0);

        QTest::mouseClick(&edit.control, Qt::LeftButton, {}, QPoint(4, 8));
        type("2");
        QCOMPARE(edit->AsFloat(), 210.0);
    }

    void aDoubleClickSelectsTheWholeNumber()
    {
        Between<TECurrencyEdit> edit;
        edit->SetValue(20.5);
        edit.enter();
        QTest::mouseDClick(&edit.control, Qt::LeftButton);
        type("25");
        QCOMPARE(edit->AsFloat(), 25.0);
    }

    void aTipGoesWhenItsFieldIsCorrectedOrClosedOrABoxOpens()
    {
        Between<TEDateEdit> edit;
        const auto refuse = [&] {
            edit.enter();
            type("31/02");
            press(Qt::Key_Return);
            return !toldRefusal(edit.control).isEmpty();
        };
        QVERIFY(refuse());
        edit.enter();
        type("2");
        QCOMPARE(toldRefusal(edit.control), "");
        edit->selectAll();
        QVERIFY(refuse());
        edit->hide();
        QCOMPARE(toldRefusal(edit.control), "");
        edit->show();
        QVERIFY(refuse());
        QDialog box(&edit.window);
        box.setModal(true);
        box.show();
        QCOMPARE(toldRefusal(edit.control), "");
    }

    void aMessageOnLeavingLeavesNoButtonPressed()
    {
        Between<TEEdit> edit;
        auto *button = new QPushButton(&edit.window);
        edit.window.layout()->addWidget(button);
        button->show();
        edit->OnExit = [&](QObject *) {
            QDialog message(&edit.window);
            QTimer::singleShot(0, &message, &QDialog::accept);
            message.exec();
        };
        edit.enter();
        // The message gets the release.
        QTest::mousePress(button, Qt::LeftButton);
        edit->OnExit = nullptr;
        const bool pressed = button->isDown();
        QTest::mouseRelease(button, Qt::LeftButton);
        QVERIFY(!pressed);
    }

    void numberIsNotChangedByBeingShown()
    {
        int changes = 0;
        Between<TECurrencyEdit> edit;
        edit->SetNumberFormat({.displayFormat = "#,##0.00 %", .decimals = 2, .maxValue = 100});
        edit->SetValue(1234.56789);
        edit->OnChange = [&](QObject *) { ++changes; };
        edit.enter();
        QCOMPARE(edit->selectedText(), asHere("1234,57"));
        press(Qt::Key_Return);
        QCOMPARE(edit->text(), asHere("1.234,57 %"));
        QCOMPARE(edit->GetValue(), QVariant(1234.56789));
        QCOMPARE(changes, 0);

        edit.enter();
        type("-5");
        press(Qt::Key_Return);
        QCOMPARE(edit->GetValue(), QVariant(1234.56789));
        edit.enter();
        type("150");
        press(Qt::Key_Return);
        QCOMPARE(edit->GetValue(), QVariant(100.0));

        edit->SetNumberFormat({});
        edit->SetValue(0.1);
        QCOMPARE(edit->text(), asHere("0,1"));
    }

    void aNarrowNumberShowsAllItsDigits()
    {
        const QString numbers[] = {"1.441.496.612,71", "2.441.496.612,71", "1.441.496.612,72"};
        const auto inEdit = [](const QString &number) {
            TECurrencyEdit edit;
            edit.resize(90, edit.sizeHint().height());
            edit.setText(number);
            return edit.grab().toImage();
        };
        const auto inCell = [](const QString &number, bool wrap) {
            const QWidget view;
            QImage image(80, 24, QImage::Format_RGB32);
            image.fill(Qt::white);
            QPainter painter(&image);
            paintCell(painter, view, image.rect(),
                      {.look = {.text = number, .alignment = taRightJustify}, .wrap = wrap});
            return image;
        };
        for (const QString &other : {numbers[1], numbers[2]}) {
            QVERIFY(inEdit(numbers[0]) != inEdit(other));
            QVERIFY(inCell(numbers[0], false) != inCell(other, false));
            QVERIFY(inCell(numbers[0], true) != inCell(other, true));
        }
    }

    void aSpinEditKeepsItsValueUntilAnotherIsEntered()
    {
        Between<TESpinEdit> spin;
        spin->setRange(1, 31);
        spin->SetValue(45);
        const auto after = [&](const char *keys) {
            spin.enter();
            type(keys);
            press(Qt::Key_Return);
            return spin->text() + '=' + spin->GetValue().toString();
        };
        for (const char *refused : {"", "2,5", "1.5", "120"})
            QCOMPARE(after(refused), "45=45");
        QCOMPARE(after("31"), "31=31");
        QCOMPARE(after("0"), "1=1");
    }

    void spinAndTime()
    {
        Between<TESpinEdit> spin;
        spin->SetValue("250");
        spin.enter();
        press(Qt::Key_Up, Qt::ShiftModifier);
        QCOMPARE(spin->GetValue(), QVariant("251"));

        Between<TETimeEdit> time;
        time->SetValue(45000.75);
        time.enter();
        press(Qt::Key_Down);
        QCOMPARE(time->time(), QTime(17, 0));
        type("063015");
        press(Qt::Key_Return);
        QVERIFY(time.after.hasFocus());
        const QVariant fraction = time->GetValue();
        time->SetValue(nullValue());
        QCOMPARE(time->GetValue(), QVariant(0.0));
        time->SetValue(fraction);
        QCOMPARE(time->time(), QTime(6, 30, 15));
    }

    void pickEditOffersItsItems()
    {
        Between<TEPickEdit> edit;
        edit->Items = {"Sr.", "Sra.", "S.L."};
        edit->SetValue("Sra.");
        edit.enter();
        press(Qt::Key_F4);
        press(Qt::Key_Down);
        press(Qt::Key_Return);
        QCOMPARE(edit->text(), "S.L.");
        QVERIFY(edit->hasFocus());
        press(Qt::Key_F4);
        press(Qt::Key_Up);
        press(Qt::Key_Tab);
        QCOMPARE(edit->text(), "Sra.");
        QVERIFY(edit.after.hasFocus());

        placeInCell(edit.control);
        edit.enter();
        press(Qt::Key_F4);
        QTest::keyClick(QApplication::activePopupWidget(), '1');
        QVERIFY(edit->hasFocus());
        type("0");
        QCOMPARE(edit->text(), "10");

        press(Qt::Key_F4);
        QTest::mousePress(QApplication::activePopupWidget(), Qt::LeftButton, {}, QPoint(-20, -20));
        QVERIFY(!QApplication::activePopupWidget());
    }

    void pagesHandTheFocusToTheirFirstControl()
    {
        Between<TENotebook> notebook;
        notebook->addWidget(new TEEdit);
        auto *page = new TEScrollBox;
        notebook->setCurrentIndex(notebook->addWidget(page));
        auto *readOnly = new TEEdit(page->content()), *first = new TEEdit(page->content());
        readOnly->SetReadOnly(true);
        readOnly->show();
        first->show();

        notebook->setFocus();
        QVERIFY(first->hasFocus());
        notebook.before.setFocus();
        page->SelectFirstControl();
        QVERIFY(first->hasFocus());
    }

    void failingHandlerIsShown()
    {
        Between<TEEdit> edit;
        edit->OnExit = [](QObject *) { throw Error("No existe"); };
        edit.enter();
        press(Qt::Key_Return);
        QCOMPARE(scriptedPrompts().takeShown(), QStringList{"No existe"});
    }
};

TARVOS_TEST(EditsTest)
#include "EditsTest.moc"
