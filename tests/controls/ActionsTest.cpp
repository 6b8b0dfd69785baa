#include "controls/commands/Actions.h"
#include "controls/commands/SpeedButtons.h"
#include "foundation/installation/PictureLibrary.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"

#include <QMdiArea>
#include <QMdiSubWindow>

class ActionsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { applyLook(); }

    void updatedWhenIdleAndBeforeExecuting()
    {
        Between<TESpeedButton> button;
        TEActionList list(&button.window);
        bool possible = false;
        int runs = 0;
        QEventLoop loop;
        TEAction *save = InitAction(list, {.name = "actSave",
                                           .caption = "&Guardar",
                                           .execute = [&] { ++runs; },
                                           .update =
                                               [&](TEAction &action) {
                                                   action.setEnabled(possible && IsActionActive(action));
                                                   loop.quit();
                                               }});
        button->SetAction(save);
        QTimer::singleShot(10'000, &loop, &QEventLoop::quit);
        loop.exec();
        QVERIFY(!button->isEnabled());

        possible = true;
        {
            const Uninterrupted transaction;
            updateActions();
            QVERIFY(!button->isEnabled());
        }
        updateActions();
        QTest::mouseClick(&button.control, Qt::LeftButton);
        QVERIFY(button.before.hasFocus());
        press(Qt::Key_G, Qt::AltModifier);
        QTRY_COMPARE(runs, 2);
        button.enter();
        press(Qt::Key_Return);
        QCOMPARE(runs, 3);

        save->SetSuspended(true);
        save->trigger();
        QCOMPARE(runs, 3);

        QCOMPARE(InitAction(list, {.name = "actSave", .caption = "Validar"}), save);
        QCOMPARE(button->text(), "Validar");
        delete save;
        QVERIFY(list.Actions().isEmpty());
    }

    void failuresAreShownOnce()
    {
        TEActionList list(nullptr);
        TEAction *broken = InitAction(list, {.update = [](TEAction &) { throw Error("estado"); }});
        TEAction *failing = InitAction(list, {.execute = [] { throw Error("orden"); }});
        updateActions();
        updateActions();
        QVERIFY(!failing->Execute());
        QCoreApplication::processEvents();
        QVERIFY(!broken->isEnabled());
        QCOMPARE(scriptedPrompts().takeShown(), QStringList({"orden", "estado"}));
    }

    void keyGoesToTheInnermostWindow()
    {
        QString ran;
        QMdiArea frame;
        const auto offer = [&](QWidget *owner, const QString &name) {
            TEAction *action =
                InitAction(*new TEActionList(owner), {.execute = [&ran, name] { ran += name; }});
            action->setShortcut(Qt::Key_F5);
            return action;
        };
        offer(&frame, "frame ");
        auto *first = new QLineEdit, *second = new QLineEdit;
        offer(first, "first ");
        TEAction *ofSecond = offer(second, "second ");
        frame.addSubWindow(first);
        frame.addSubWindow(second);
        activate(frame);

        first->setFocus();
        press(Qt::Key_F5);
        press(Qt::Key_F5);
        second->setFocus();
        press(Qt::Key_F5);
        ofSecond->setEnabled(false);
        press(Qt::Key_F5);
        QCOMPARE(ran, "first first second frame ");
    }

    void menus()
    {
        bool shown = false;
        TEPopupMenu menu;
        TEAction *separator = AddMenuItem(menu, {.caption = "-", .click = [] { QFAIL("a separator ran"); }});
        QVERIFY(separator->isSeparator());
        separator->trigger();

        TEAction *toggle = AddMenuItem(menu, {.caption = "&Altas && bajas"});
        toggle->setCheckable(true);
        toggle->OnUpdate = [&](TEAction &action) { action.setChecked(shown); };
        toggle->OnExecute = [&] { shown = toggle->isChecked(); };
        toggle->trigger();
        QVERIFY(shown);

        AddActionMenuItem(*addSubMenu(menu, "mnuMore", "Más"), *toggle);
        QCOMPARE(toggle->toolTip(), "Altas & bajas");
        shown = false;
        menu.popup({});
        QVERIFY(!toggle->isChecked());
    }

    void buttonGroups()
    {
        QWidget bar;
        TESpeedButton first(&bar), second(&bar), alone(&bar);
        first.SetGroupIndex(0);
        second.SetGroupIndex(0);
        first.click();
        second.click();
        second.click();
        alone.SetDown(true);
        QCOMPARE(QList({first.Down(), second.Down(), alone.Down()}), QList({false, true, false}));
        first.SetAllowAllUp(true);
        second.click();
        QVERIFY(!second.Down());

        second.SetImageIndex(Picture::FolderClose);
        second.SetImageIndexDown(Picture::FolderOpen);
        const auto look = [](const QIcon &icon) { return icon.pixmap(16).toImage(); };
        QCOMPARE(look(second.currentPicture()), look(pictureIcon(Picture::FolderClose)));
        second.SetDown(true);
        QCOMPARE(look(second.currentPicture()), look(pictureIcon(Picture::FolderOpen)));
    }

    void gradientStopsOneStepShort()
    {
        TEOfficeHeaderBar bar;
        bar.resize(128, 20);
        bar.SetBackGroundStyle({.FromColor = Qt::black, .ToColor = QColor(128, 0, 64)});
        QCOMPARE(bar.grab().toImage().pixelColor(0, 5), QColor(Qt::black));
        QCOMPARE(bar.grab().toImage().pixelColor(127, 5), QColor(126, 0, 63));
        bar.SetBackGroundStyle({.FromColor = Qt::red, .Steps = 0});
        QCOMPARE(bar.grab().toImage().pixelColor(127, 5), QColor(Qt::red));
    }
};

TARVOS_TEST(ActionsTest)
#include "ActionsTest.moc"
