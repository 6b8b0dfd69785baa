#include "controls/edits/CheckAndRadio.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/values/Clock.h"
#include "platform/values/Value.h"
#include "tests/controls/Looking.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QAbstractItemView>
#include <QLabel>
#include <QToolButton>
#include <QWindow>

class ListEditsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { applyLook(); }

    void valueDoesNotDependOnTheItems()
    {
        int changes = 0;
        TEComboBox list;
        list.OnChange = [&](QObject *) { ++changes; };
        list.SetValue(3);
        list.AddItem("1", "Uno");
        QCOMPARE(list.Description(), "");
        list.AddItem("3", "");
        QCOMPARE(list.Description(), "3");
        list.SetItems("2;3;", "Dos;Tres;", {}, {});
        QCOMPARE(list.Description(), "Tres");
        QCOMPARE(list.ValueInt(), 3);
        QCOMPARE(changes, 1);

        list.SetItemIndex(7);
        QCOMPARE(list.Value(), "");
        QCOMPARE(list.ValueInt(), -1);
        QCOMPARE(list.GetItemIndex(), -1);
        QCOMPARE(list.Values(), QStringList({"2", "3"}));
    }

    void aTypedCodeIsNotTakenForALongerOne_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("chosen");
        QTest::newRow("one") << "1"
                             << "1";
        QTest::newRow("ten") << "10"
                             << "10";
        QTest::newRow("none") << "7"
                              << "3";
        QTest::newRow("longer than any") << "100"
                                         << "3";
    }

    void aTypedCodeIsNotTakenForALongerOne()
    {
        QFETCH(QString, typed);
        Between<TEImageEdit> vat;
        vat->SetItems("0;1;3;10;", "0 - 0;1 - 4;3 - 21;10 - 0;", {}, {});
        vat->SetValue("3");
        vat.enter();
        type(typed);
        QTEST(vat->Value(), "chosen");
    }

    void lettersThatFindNothingAreRefused_data()
    {
        QTest::addColumn<QString>("keys");
        QTest::addColumn<QString>("chosen");
        const auto row = [](const char *keys, const char *chosen) { QTest::newRow(keys) << keys << chosen; };
        row("m", "M");
        row("metro cu", "M2");
        row("kg", "KG");
        row("mm", "");
        row("kilos", "");
        row("palet", "");
    }
    void lettersThatFindNothingAreRefused()
    {
        QFETCH(QString, keys);
        QFETCH(QString, chosen);
        for (const bool inOpenList : {false, true}) {
            for (const Qt::Key end : {Qt::Key_Tab, Qt::Key_Return}) {
                Between<TEImageEdit> unit;
                unit->SetItems("L;M;M2;KG;", "Litro;Metro;Metro cuadrado;Quilogramo;", {}, {});
                unit->SetValue("L");
                unit.enter();
                if (inOpenList)
                    press(Qt::Key_F4);
                type(keys);
                press(end);
                const auto *told = unit.window.findChild<QLabel *>("refusal");
                QCOMPARE(unit->Value(), chosen.isEmpty() ? "L" : chosen);
                QCOMPARE(told != nullptr, chosen.isEmpty());
            }
        }
    }

    void aKeyWithoutALetterStartsNoSearch()
    {
        for (const auto &[key, sign] :
             {std::pair(Qt::Key_Delete, u'\x7f'), {Qt::Key_Backspace, u'\b'}, {Qt::Key_A, u'\x01'}}) {
            Between<TEImageEdit> unit;
            unit->SetItems("L;M;KG;", "Litro;Metro;Quilogramo;", {}, {});
            unit->SetValue("L");
            unit.enter();
            QTest::sendKeyEvent(QTest::Click, keyTarget(), key, sign, {});
            type("kg");
            press(Qt::Key_Return);
            QCOMPARE(unit->Value(), "KG");
        }
    }

    void aChoiceAfterLettersThatFoundNothingStands()
    {
        Between<TEImageEdit> unit;
        unit->SetItems("L;M;KG;", "Litro;Metro;Quilogramo;", {}, {});
        unit->SetValue("L");
        unit.enter();
        type("x");
        press(Qt::Key_End);
        press(Qt::Key_Tab);
        QCOMPARE(unit->Value(), "KG");
        QVERIFY(!unit.window.findChild<QLabel *>("refusal"));
    }

    void theClickBesideAnOpenListIsHeard()
    {
        Between<TEImageEdit> list;
        list->SetItems("C;T;", "Contado;Transferencia;", {}, {});
        list->SetValue("C");
        list.before.setText("12");
        list.enter();
        const auto click = [&list](const QWidget &target) {
            QTest::mouseClick(list.window.windowHandle(), Qt::LeftButton, {},
                              target.mapTo(&list.window, target.rect().center()));
        };
        press(Qt::Key_F4);
        click(list.before);
        type("tr");
        QCOMPARE(list->Value() + list.before.text(), "C12tr");

        list.enter();
        press(Qt::Key_F4);
        click(*list->findChild<QToolButton *>());
        QVERIFY(!list->isDroppedDown());
        QVERIFY(list->hasFocus());
    }

    void chosenWithKeys()
    {
        int exits = 0;
        Between<TEImageEdit> list;
        list->SetItems("C;T;R;", "Contado;Transferencia;Recibo;", {}, {});
        list->OnExit = [&](QObject *) { ++exits; };
        list.enter();
        type("t");
        QCOMPARE(list->Value(), "T");

        press(Qt::Key_F4);
        press(Qt::Key_Down);
        QCOMPARE(list->Description(), "Recibo");
        press(Qt::Key_Escape);
        QCOMPARE(list->Description(), "Transferencia");

        press(Qt::Key_F4);
        press(Qt::Key_Up);
        press(Qt::Key_Return);
        QCOMPARE(list->Value(), "C");
        QVERIFY(list->hasFocus());
        QCOMPARE(exits, 0);

        press(Qt::Key_Space);
        press(Qt::Key_End);
        press(Qt::Key_Tab);
        QCOMPARE(list->Value(), "R");
        QVERIFY(list.after.hasFocus());
        QCOMPARE(exits, 1);
    }

    void lookUpFillsWhenItOpensAndAsksForNewRecords()
    {
        int fills = 0, newRecords = 0, changes = 0;
        Between<TEListEdit> list;
        QVERIFY(isNull(list->GetValue()));
        list->SetValue("K");
        list->OnButtonClick = [&](QObject *, int) {
            ++fills;
            list->ClearItems();
            list->AddItem(NewValueMarker, "Nuevo…");
            list->AddItem("K", "Kilo");
            list->AddItem("L", "Litro");
        };
        list->OnValueNew = [&](QObject *) { ++newRecords; };
        list->OnChange = [&](QObject *) { ++changes; };

        press(Qt::Key_Tab);
        QTRY_VERIFY(list->isDroppedDown());
        press(Qt::Key_F4);
        QVERIFY(list->isDroppedDown());
        QCOMPARE(fills, 2);
        QCOMPARE(list->Description(), "Kilo");

        press(Qt::Key_Up);
        press(Qt::Key_Return);
        QVERIFY(!list->isDroppedDown());
        QCOMPARE(newRecords, 1);
        QCOMPARE(list->Value(), "K");
        QCOMPARE(list->Description(), "Kilo");
        QCOMPARE(changes, 0);

        type("l");
        press(Qt::Key_Return);
        QCOMPARE(list->GetValue(), QVariant("L"));
        press(Qt::Key_Return);
        QVERIFY(list.after.hasFocus());

        QTest::mouseClick(&list.control, Qt::LeftButton);
        QVERIFY(list->isDroppedDown());
        QCOMPARE(fills, 4);
    }

    void period_data()
    {
        QTest::addColumn<QDate>("day");
        QTest::addColumn<int>("code");
        QTest::addColumn<QDate>("from");
        QTest::addColumn<QDate>("to");
        const auto row = [](const char *name, QDate day, int code, QDate from, QDate to) {
            QTest::newRow(name) << day << code << from << to;
        };
        row("yesterday", {2024, 1, 1}, Period::Yesterday, {2023, 12, 31}, {2023, 12, 31});
        row("year", {2024, 3, 31}, Period::CurrentYear, {2024, 1, 1}, {2024, 12, 31});
        row("month", {2024, 4, 9}, Period::CurrentMonth, {2024, 4, 1}, {2024, 4, 30});
        row("last month", {2024, 3, 31}, Period::PreviousMonth, {2024, 2, 1}, {2024, 2, 29});
        row("twelve months", {2024, 2, 29}, Period::LastTwelveMonths, {2023, 2, 28}, {2024, 2, 29});
        row("second quarter", {2024, 2, 29}, Period::SecondQuarter, {2024, 4, 1}, {2024, 6, 30});
        row("fourth quarter", {2024, 2, 29}, Period::FourthQuarter, {2024, 10, 1}, {2024, 12, 31});
        row("a day's month", {2024, 2, 29}, 45000, {2023, 3, 1}, {2023, 3, 31});
        row("custom", {2024, 2, 29}, Period::Custom, {2024, 2, 29}, {2024, 2, 29});
    }
    void period()
    {
        QFETCH(QDate, day);
        QFETCH(int, code);
        setClock(wallTime(day));
        int changes = 0;
        TEPickDateList list;
        list.OnPeriodChange = [&](QObject *) { ++changes; };
        list.SelectPeriod(code);
        list.SetPeriod(code);
        QTEST(list.DateFrom(), "from");
        QTEST(list.DateTo(), "to");
        QCOMPARE(list.GetPeriod(), code);
        QCOMPARE(changes, 1);
    }

    void periodAndItsDateEdits()
    {
        setClock(wallTime({2024, 3, 31}));
        int changes = 0;
        Between<TEPickDateList> list;
        TEDateEdit from, to;
        list->linkDates(from, to);
        list->OnPeriodChange = [&](QObject *) { ++changes; };
        QCOMPARE(list->count(), 18);
        QCOMPARE(list->Descriptions().mid(5, 2), QStringList({"Año 2024", "Enero 2024"}));

        list.enter();
        type("en");
        QCOMPARE(to.Date(), QDate(2024, 1, 31));
        QCOMPARE(list->Description(), "Enero 2024");
        changes = 0;

        press(Qt::Key_F4);
        press(Qt::Key_End);
        press(Qt::Key_Return);
        QCOMPARE(list->GetPeriod(), Period::Custom);
        QCOMPARE(from.Date(), QDate(2024, 1, 1));
        QCOMPARE(changes, 0);

        list->SelectPeriod(Period::Today);
        from.SetDate({2024, 3, 2});
        QCOMPARE(list->GetPeriod(), Period::Custom);
        QCOMPARE(list->DateFrom(), QDate(2024, 3, 2));
    }

    void theTypedEndOfAPeriodGoesByItsStart()
    {
        const QDate january(2027, 1, 4), march(2027, 3, 20);
        const struct {
            QDate today;
            int period;
            const char *start; // empty: that of the period
            const char *end;
            QDate expected;
        } rows[] = {
            {january, Period::CurrentMonth, "1/10/26", "31/12", {2026, 12, 31}},
            {january, Period::CurrentMonth, "1/10/26", "31/1", {2027, 1, 31}},
            {january, Period::PreviousMonth, "", "15/12", {2026, 12, 15}},
            {january, Period::LastTwelveMonths, "", "31/12", {2026, 12, 31}},
            {march, Period::LastTwelveMonths, "", "31/3", {2027, 3, 31}},
            {march, Period::CurrentMonth, "", "31/1", {2027, 1, 31}},
            {march, Period::CurrentMonth, "1/1", "15", {2027, 3, 15}},
            {march, Period::CurrentMonth, "1/1/26", "31/1", {2026, 1, 31}},
            {march, Period::CurrentMonth, "1/1/28", "31/1", {2028, 1, 31}},
        };
        for (const auto &row : rows) {
            setClock(wallTime(row.today));
            TEPickDateList list;
            Between<TEDateEdit> from, to;
            list.linkDates(from.control, to.control);
            list.SelectPeriod(row.period);
            for (const auto &[edit, typed] : {std::pair(&from, row.start), {&to, row.end}}) {
                if (!*typed)
                    continue;
                activate(edit->window);
                edit->enter();
                type(typed);
                press(Qt::Key_Return);
            }
            QCOMPARE(to->Date(), row.expected);
        }
    }

    void aListThatStaysOpenOverNewYearNamesTheNewOne()
    {
        for (const auto &[period, name] : {std::pair(Period::PreviousMonth, "Noviembre 2026"),
                                           {Period::Today, "Ayer"},
                                           {Period::CurrentYear, "Personalizado"}}) {
            setClock(wallTime({2026, 12, 31}));
            Between<TEPickDateList> list;
            TEDateEdit from, to;
            list->linkDates(from, to);
            list->SelectPeriod(period);
            const QDate shown = to.Date();
            setClock(wallTime({2027, 1, 1}));

            list.enter();
            press(Qt::Key_F4);
            QCOMPARE(list->Descriptions().mid(5, 2), QStringList({"Año 2027", "Noviembre 2026"}));
            press(Qt::Key_Escape);
            QCOMPARE(to.Date(), shown);
            QCOMPARE(list->Description(), name);
            type("año");
            QCOMPARE(to.Date(), QDate(2027, 12, 31));
        }
    }

    void checkBoxIsGreyForNull()
    {
        QStringList seen;
        Between<TECheckBox> box;
        box->OnChange = [&](QObject *) { seen << shownText(box->GetValue()); };
        box->SetValue(nullValue());
        QVERIFY(isNull(box->GetValue()));
        box.enter();
        type("   ");
        box->SetValue("0");
        box->SetValue("1");
        QCOMPARE(seen, QStringList({"", "True", "False", "True", "False", "True"}));
    }

    void readOnlyCheckBoxObeysOnlyTheProgram()
    {
        Between<TECheckBox> box;
        box->ReadOnly = true;
        box->SetValue(true);
        box.enter();
        press(Qt::Key_Space);
        QVERIFY(box->hasFocus());
        QVERIFY(box->Checked());
    }

    void listTakesItsWidthAndWrapsInIt()
    {
        Between<TEComboBox> list;
        list->AddItem("C", "Contado", Picture::Table);
        list->AddItem("R", "Recibo domiciliado a treinta, sesenta y noventa días de la fecha de la factura",
                      Picture::MailTo);
        list->SetValue("C");
        list->SetAlignment(taRightJustify);
        list->DropDownWidth = list->width() + 60;
        keepPicture(list.window, "list-on-the-right");
        list.enter();
        QAbstractItemView &view = *list->view();
        const auto row = [&](int index) { return view.visualRect(list->model()->index(index, 0)); };

        press(Qt::Key_F4);
        QCOMPARE(view.width(), list->DropDownWidth);
        QCOMPARE(row(1).height(), row(0).height());
        press(Qt::Key_Escape);

        list->SetMultiLineText(true);
        press(Qt::Key_F4);
        keepPicture(*view.window(), "list-wrapped");
        QCOMPARE(view.width(), list->DropDownWidth);
        QVERIFY(row(1).height() > row(0).height());
        QVERIFY(view.viewport()->rect().contains(row(0) | row(1)));
        press(Qt::Key_Escape);

        list->SetShowDescription(false);
        list->SetAlignment(taCenter);
        keepPicture(list.window, "list-picture-alone");
    }

    void radioGroupsShareAParent()
    {
        int changes = 0;
        Between<QWidget> form;
        TERadioManager prices, rounding;
        prices.OnChange = [&](QObject *) { ++changes; };
        auto *column = new QVBoxLayout(&form.control);
        for (const char *value : {"A", "B", "C"}) {
            column->addWidget(prices.addChoice(value, value, &form.control));
            column->addWidget(rounding.addChoice(value, value, &form.control));
        }
        QWidget::setTabOrder(rounding.Buttons().last(), &form.after);
        QWidget::setTabOrder(&form.before, prices.Buttons().first());
        QCoreApplication::processEvents();
        const auto checked = [](const TERadioManager &group) {
            QString values;
            for (const TERadioButton *button : group.Buttons())
                values += button->isChecked() ? button->Value() : "";
            return values;
        };

        prices.SetValue("b");
        rounding.SetValue("C");
        QCOMPARE(checked(prices) + checked(rounding), "BC");
        press(Qt::Key_Tab);
        QVERIFY(prices.Buttons()[1]->hasFocus());
        press(Qt::Key_Space);
        press(Qt::Key_Up);
        QCOMPARE(prices.Value() + checked(prices) + checked(rounding), "AAC");
        QCOMPARE(changes, 2);

        // A binder takes back what the record refuses.
        prices.OnChange = [&](QObject *) { prices.SetValue("A"); };
        press(Qt::Key_Down);
        QCOMPARE(prices.Value() + checked(prices), "AA");

        delete rounding.Buttons().first();
        rounding.SetValue("A");
        QCOMPARE(checked(rounding), "");
        rounding.SetReadOnly(true);
        QVERIFY(!rounding.Buttons().first()->isEnabled());
    }

    void aValueShowsWhateverItsCase()
    {
        TEImageEdit list;
        list.SetValue("rcb");
        list.SetItems("CHQ;RCB", "Cheque;Recibo", {}, {});
        QCOMPARE(list.Description(), "Recibo");
        list.SetValue("chq");
        QCOMPARE(list.Description() + ' ' + list.Value(), "Cheque chq");
    }
};

TARVOS_TEST(ListEditsTest)
#include "ListEditsTest.moc"
