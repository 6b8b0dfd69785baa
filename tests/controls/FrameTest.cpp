#include "controls/commands/Actions.h"
#include "controls/commands/BarLists.h"
#include "controls/panels/NavigationBar.h"
#include "controls/panels/WindowTabs.h"
#include "controls/pickers/FilePickers.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "tests/controls/Looking.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/HelpContext.h"
#include "widgets/Look.h"

#include <QDir>
#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QToolBar>

namespace {

QString captions(QMenu &menu)
{
    emit menu.aboutToShow();
    QStringList texts;
    for (const QAction *action : menu.actions())
        texts << (action->isSeparator() ? "|" : action->text() + (action->isChecked() ? "*" : ""));
    return texts.join(' ');
}

/// A main window with all its parts. A later version has one more command.
struct Frame : QMainWindow {
    explicit Frame(bool laterVersion = false)
    {
        const int files = bars.addCategory({"Archivo"});
        file = &bars.addSubMenu("File", "&Archivo");
        tools = &bars.addToolBar("Main", "Principal", *this);
        const auto command = [&](const QString &name, int picture) -> BarItem & {
            const auto execute = [this, name] { done << name; };
            return bars.addButton(name, *InitAction(actions, {name, name, picture, execute}), files);
        };
        file->add(command("Nuevo", Picture::FileNew));
        if (laterVersion)
            file->add(command("Copiar", Picture::EditCopy));
        file->add(command("Abrir", Picture::FileOpen));
        file->add(command("Imprimir", Picture::FilePrint), {.beginsGroup = true});
        tools->add(*bars.findItem("Abrir"));
        bars.addToolBar("Second", "Segunda", *this).add(*bars.findItem("Imprimir"));
        bars.addMenuBar("Menus", "Menús", *this).add(*file);

        SideBarGroup &tasks = side.addGroup({.name = "Tasks", .caption = "Tareas"});
        SideBarGroup &favourites = side.addGroup({.name = "Favourites", .caption = "Favoritos"});
        side.addGroup({.name = "Tools", .caption = "Herramientas"});
        side.addItem(tasks, {"Help", actions.Find("Nuevo"), "A&yuda sobre los documentos de venta..."});
        for (const QString name : {"Nuevo", "Abrir", "Imprimir"})
            side.addItem(favourites, {name, actions.Find(name)});
        side.setActiveGroup(&tasks);
        side.setFixedWidth(150);

        setCentralWidget(new QWidget);
        auto *grid = new QGridLayout(centralWidget());
        grid->setContentsMargins({});
        grid->setSpacing(0);
        grid->addWidget(&area, 0, 0);
        grid->addWidget(&side, 0, 1);
        grid->addWidget(&tabs, 1, 0, 1, 2);
        tabs.SetMDIForm(this);
        resize(800, 450);
        activate(*this);
    }

    QMdiSubWindow *open(const QString &title)
    {
        auto *content = new QLineEdit;
        content->setWindowTitle(title);
        content->setWindowIcon(pictureIcon(Picture::FileOpen));
        QMdiSubWindow *window = area.addSubWindow(content);
        content->show();
        QCoreApplication::processEvents();
        return window;
    }

    QString sideText() const
    {
        QStringList words;
        for (const SideBarGroup *group : side.groups()) {
            words << group->name + (group->expanded ? ":" : "+");
            for (const SideBarItem *item : group->links)
                words << item->name;
        }
        return words.join(' ');
    }

    void drag(const QString &fromGroup, int fromLink, const QString &toGroup, int toLink)
    {
        const QPoint to = side.rectOf(*side.findGroup(toGroup), toLink).center();
        QTest::mousePress(side.viewport(), Qt::LeftButton, {},
                          side.rectOf(*side.findGroup(fromGroup), fromLink).center());
        QTest::mouseMove(side.viewport(), to);
        QTest::mouseRelease(side.viewport(), Qt::LeftButton, {}, to);
        QCoreApplication::processEvents();
    }

    QStringList done;
    TEActionList actions{this};
    BarManager bars;
    BarSubMenu *file;
    Bar *tools;
    QMdiArea area;
    TEdxNavBar side;
    TMDITabControl tabs;
};

} // namespace

class FrameTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { applyLook(); }

    void menusWorkByKeyboard()
    {
        Frame frame;
        QTest::keyClick(&frame, Qt::Key_A, Qt::AltModifier);
        QTRY_VERIFY(frame.file->menu().isVisible());
        press(Qt::Key_Down);
        press(Qt::Key_Return);
        QCOMPARE(frame.done, {"Abrir"});
    }

    void arrangementSurvivesALaterVersion()
    {
        {
            Frame frame;
            frame.bars.saveLayout("bars/factory.ini");
            onNextDialog([](QWidget &dialog) {
                press(Qt::Key_A, Qt::AltModifier); // Nuevo joins the tool bar
                QTRY_COMPARE(dialog.findChild<QListWidget *>("Links")->count(), 2);
                keepPicture(dialog, "customize");
                press(Qt::Key_Escape);
            });
            frame.bars.customize(&frame);
            QList<BarLink> links = frame.file->links();
            links.move(0, 2);
            links[1].visible = false;
            frame.file->setLinks(links);
            frame.addToolBar(Qt::LeftToolBarArea, frame.tools->toolBar());
            frame.bars.findBar("Second")->setVisible(false);
            frame.bars.saveLayout("bars/user.ini");
        }
        Frame later(true);
        later.bars.loadLayout("bars/user.ini");
        QCOMPARE(captions(later.file->menu()), "&Abrir | &Nuevo &Copiar");
        QCOMPARE(later.tools->toolBar()->actions().size(), 2);
        QCOMPARE(later.toolBarArea(later.tools->toolBar()), Qt::LeftToolBarArea);
        auto &list = later.bars.addList<TBarListBars>("Bars", "Barras");
        QCOMPARE(captions(list.menu()), "&Principal* &Segunda");

        later.bars.loadLayout("bars/factory.ini");
        QCOMPARE(captions(later.file->menu()), "&Nuevo &Copiar &Abrir | &Imprimir");
        QCOMPARE(later.tools->toolBar()->actions().size(), 1);
        QCOMPARE(later.toolBarArea(later.tools->toolBar()), Qt::TopToolBarArea);
        QCOMPARE(captions(list.menu()), "&Principal* &Segunda*");
    }

    void recentEntries()
    {
        BarManager bars;
        auto &recent = bars.addList<TBarListMRU>("Recent", "Recientes");
        recent.SetMaxMRUItems(25);
        for (const char *name : {"F", "A", "E", "D", "C", "B", "a"})
            recent.Items.AddItem(name);
        QCOMPARE(recent.Items.Strings().join(""), "aBCDE");
        recent.SaveToIni("recent.ini", "Files");
        recent.Items.Assign({"Gil & Hijos", "-", "C"});
        recent.SaveToIni("recent.ini", "Files");
        QCOMPARE(IniFile::load("recent.ini").value("Files", "MRUItem1"), "Gil & Hijos");

        recent.Items.Assign({"X"});
        QCOMPARE(errorOf([&] { recent.LoadFromIni("missing.ini", "Files"); }),
                 "You must specify an Ini filename");
        QCOMPARE(recent.Items.Strings(), {"X"});
        recent.LoadFromIni("recent.ini", "Files");
        QCOMPARE(captions(recent.menu()), "| &1 Gil && Hijos | &2 C");

        QString chosen;
        recent.OnClick = [&] { chosen = recent.GetSelected(); };
        recent.menu().actions().last()->trigger();
        QCOMPARE(chosen, "C");
    }

    void onlyShownPagesKeepTheirActions()
    {
        TEPageControl pages;
        TEActionList actions(&pages);
        BarManager bars;
        TEAction *shared = InitAction(actions, {"Shared"});
        TEAction *own = InitAction(actions, {"Own"});
        const auto addPage = [&](const QList<QAction *> &content, int docks) {
            auto *page = new QWidget;
            new QVBoxLayout(page);
            QMenu menu;
            menu.addMenu("Inner")->addActions(content);
            while (docks--)
                CreateBarDockFromMenu(*page, menu, {.manager = &bars});
            pages.addTab(page, "Página");
            return page;
        };
        QWidget *first = addPage({shared, own}, 1);
        QWidget *second = addPage({shared}, 2);
        setHelpContext(*first, 7);
        activate(pages);

        QTest::mouseClick(pages.tabBar(), Qt::LeftButton, {}, pages.tabBar()->tabRect(1).center());
        QVERIFY(!shared->Suspended() && own->Suspended());
        pages.OnChanging = [] { return false; };
        QTest::mouseClick(pages.tabBar(), Qt::LeftButton, {}, pages.tabBar()->tabRect(0).center());
        QTest::keyClick(pages.tabBar(), Qt::Key_Left);
        QCOMPARE(pages.ActivePage(), second);
        pages.OnChanging = {};
        pages.ShowControl(*first->findChild<QToolBar *>());
        QVERIFY(!shared->Suspended() && !own->Suspended());
        QCOMPARE(helpContextOf(&pages), 7);
    }

    void tabsFollowTheWindows()
    {
        Frame frame;
        QVERIFY(!errorOf([&] { frame.tabs.SetMDIForm(&frame.side); }).isEmpty());
        QMdiSubWindow *customers = frame.open("Clientes");
        QMdiSubWindow *invoice = frame.open("Factura");
        QCOMPARE(frame.tabs.currentIndex(), 1);
        QCOMPARE(frame.tabs.tabRect(0).width(), 150);

        QTest::mouseClick(&frame.tabs, Qt::LeftButton, {}, frame.tabs.tabRect(0).center());
        QCOMPARE(frame.area.activeSubWindow(), customers);
        // A new title brings no window to the front: the user may be typing in another.
        invoice->widget()->setWindowTitle("Factura de Gil & Hijos");
        QCOMPARE(frame.tabs.currentIndex(), 0);
        auto &list = frame.bars.addList<TBarListWindows>("Windows", "Ventanas");
        list.SetWindows(&frame.area);
        QCOMPARE(captions(list.menu()), "&1 Clientes* &2 Factura de Gil && Hijos");
        list.menu().actions().last()->trigger();
        QCOMPARE(frame.tabs.currentIndex(), 1);

        auto *status = new TEStatusBar;
        status->AddPanel({.text = "Pulse F1 para obtener ayuda"});
        status->AddPanel({.width = 80, .alignment = Qt::AlignHCenter, .text = "3/120"});
        status->AddPanel({.width = 20, .icon = pictureIcon(Picture::ItemOk)});
        frame.setStatusBar(status);
        frame.actions.Find("Imprimir")->setEnabled(false);
        keepPicture(frame, "frame");
        QCOMPARE(status->Panels().first().width, 695);

        QContextMenuEvent rightClick(QContextMenuEvent::Mouse, frame.tabs.tabRect(1).center(), {});
        QApplication::sendEvent(&frame.tabs, &rightClick);
        QCOMPARE(QApplication::activePopupWidget(), invoice->systemMenu());
        invoice->systemMenu()->close();
        invoice->systemMenu()->actions().last()->trigger();
        QTRY_COMPARE(frame.tabs.count(), 1);

        frame.open("Factura FA12 (modificación)");
        QCOMPARE(frame.tabs.tabText(1), "Factura FA12 (modificación)");
        for (const auto &[windows, width] : {std::pair{10, 76}, {40, 40}}) {
            while (frame.tabs.count() < windows)
                frame.open("Artículos");
            QCOMPARE(frame.tabs.tabRect(3).width(), width);
        }
        QCOMPARE(frame.tabs.tabText(1), "Factura FA12");
        frame.tabs.SetMDIForm(nullptr);
        QCOMPARE(frame.tabs.count(), 0);
    }

    void whatFollowsChangingCommandsStaysInPlace()
    {
        Frame frame;
        SideBarGroup &tasks = *frame.side.findGroup("Tasks");
        const SideBarGroup &favourites = *frame.side.findGroup("Favourites");
        tasks.roomForLinks = 1;
        const auto place = [&] {
            frame.side.refresh();
            QCoreApplication::processEvents();
            return frame.side.rectOf(favourites).top();
        };
        const int before = place();
        SideBarItem *only = tasks.links.takeFirst();
        QCOMPARE(place(), before);
        tasks.links << only;
        QCOMPARE(place(), before);
        tasks.expanded = false;
        QVERIFY(place() < before);
    }

    void sideBarIsRearrangedAndRemembered()
    {
        Frame frame;
        frame.side.LockGroup(*frame.side.findGroup("Tasks"));
        frame.drag("Favourites", 1, "Favourites", 1); // a click
        frame.actions.Find("Nuevo")->setEnabled(false);
        frame.drag("Favourites", 0, "Favourites", 0);
        frame.side.setFocus();
        press(Qt::Key_End);
        press(Qt::Key_Up);
        press(Qt::Key_Return);
        QCOMPARE(frame.done, QStringList({"Abrir", "Imprimir"}));

        frame.drag("Favourites", 0, "Tasks", -1);
        frame.drag("Tasks", 0, "Tools", -1);
        QCOMPARE(frame.sideText(), "Tasks: Help Favourites: Nuevo Abrir Imprimir Tools:");
        frame.drag("Favourites", 2, "Favourites", 0);
        frame.drag("Favourites", 2, "Tools", -1);
        frame.drag("Tools", -1, "Favourites", -1);
        frame.drag("Tools", -1, "Tools", -1);
        const QString arranged = "Tasks: Help Tools+ Abrir Favourites: Imprimir Nuevo";
        QCOMPARE(frame.sideText(), arranged);

        frame.side.moveGroup(frame.side.addGroup({}), 0);
        frame.side.SaveLayout("side/bar.nav", {frame.side.findGroup("Tasks")});
        QVERIFY(!IniFile::load("side/bar.nav").hasSection("ItemHelp"));
        Frame next;
        next.side.LoadLayout("side/bar.nav");
        QCOMPARE(next.sideText(), arranged);
    }

    void reportModelsAreListed()
    {
        QDir().mkpath("models/Sales");
        for (const QString name : {"Factura.rtm", "Albarán.RTM", "Factura.rtu", "Form.ini"})
            writeFile("models/Sales/" + name, "");
        TEComboBoxReport picker;
        picker.SetReportPath(QDir::current().filePath("models"));
        picker.SetCategory("sales");
        picker.SetExtensionStd("rtu");
        picker.SetExtensionSys("rtm");
        picker.SetValue("factura.rtm");
        QCOMPARE(picker.Descriptions(), QStringList({"Factura", "Albarán", "Factura (modelo original)"}));
        QCOMPARE(picker.GetItemIndex(), 2);
        QVERIFY(picker.IsSystemReport() && !picker.IsSystemReport(picker.Values().first()));
        QVERIFY(!picker.itemIcon(0).isNull());

        QFile::remove(picker.Value());
        picker.BuildList();
        QCOMPARE(picker.Value(), "");
    }
};

TARVOS_TEST(FrameTest)
#include "FrameTest.moc"
