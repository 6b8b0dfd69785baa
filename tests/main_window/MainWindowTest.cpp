#include "main_window/frame/MainWindow.h"
#include "business/company/Parameters.h"
#include "controls/panels/NavigationBar.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/rights/UserRights.h"
#include "main_window/Program.h"
#include "main_window/frame/MainMenus.h"
#include "main_window/home/HomePage.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/designer/ModelDesigner.h"
#include "printing/output/PrinterDevice.h"
#include "screens/frame/HelpPages.h"
#include "screens/startup/TipsDialog.h"
#include "screens/startup/WelcomeDialog.h"
#include "tests/foundation/TestCompany.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"
#include "widgets/bars/Bars.h"

#include <QLabel>
#include <QMenuBar>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QScreen>
#include <QStatusBar>
#include <QTextBrowser>

namespace {

class StubbornWindow : public TfrmNavigator {
public:
    static constexpr int FormId = 9001;
    static inline bool mayClose = true;

protected:
    void BuildActions() override { AddAction({"actOwn", "Propia"}); }
    bool CloseQuery() override { return mayClose; }
};

QString panel(int index)
{
    return MainWindow().findChild<TEStatusBar *>()->Panels()[index].text;
}

QString linksOf(const QString &menu)
{
    QStringList names;
    for (const BarLink &link : MainWindow().bars().findSubMenu(menu)->links())
        names << link.item->name();
    return names.join(' ');
}

QString newCompany(const QString &name)
{
    const QString file = QDir::current().filePath(name + ".egd");
    TestCompany::make(dynamic_cast<TAppDatabaseADO &>(GetAppDatabase()), file);
    FreeAppDatabase();
    return file;
}

} // namespace

class MainWindowTest : public QObject {
    Q_OBJECT

    QString first_, second_;
    QStringList backedUp_;
    std::optional<Desk> desk_;

    void start()
    {
        desk_.reset();
        FreeMainWindow();
        MainWindow().show();
        desk_.emplace(navigatorArea());
    }

private slots:
    void initTestCase()
    {
        applyLook();
        registerProgram();
        RegisterNavigatorClass<StubbornWindow>();
        first_ = newCompany("first");
        second_ = newCompany("second");
    }

    void init()
    {
        mainCommands().backup = [this](const QString &file) { backedUp_ << file; };
        backedUp_.clear();
        StubbornWindow::mayClose = true;
        GetAppOptionsVy().SetShowHomePage(false);
        GetAppOptions().SaveOnDestroy = false;
        scriptedPrompts().reset();
        start();
    }

    void cleanup()
    {
        desk_.reset();
        FreeMainWindow();
        endProcessWideObjects();
        setClock({});
    }

    void menusStandInOrder()
    {
        QStringList titles;
        for (const QAction *menu : MainWindow().menuBar()->actions())
            titles << withoutAccelerator(menu->text());
        QCOMPARE(titles.join(' '),
                 "Archivo Edición Ver Datos Gestión Informes Herramientas Internet Ventanas ?");
        QCOMPARE(linksOf("Tools"), "ToolsBackup ToolsRestore ToolsMailingClt ToolsImport ToolsExport "
                                   "ToolsUserFields ToolsDBManager ToolsEvenement ToolsOptions");

        GetAppOptions().SetIsDebug(true);
        start();
        QCOMPARE(MainWindow().menuBar()->actions().last()->text(), "Debug");
    }

    void aPlaceOnALargerScreenIsBroughtBackWhole()
    {
        const QRect screen = MainWindow().screen()->availableGeometry();
        for (const QRect &saved :
             {QRect(100, 60, 800, 400), QRect(900, 900, 800, 400), QRect(0, 30, 2560, 1400)}) {
            TAppOptions &options = GetAppOptions();
            options.SetFormLeft(saved.left());
            options.SetFormTop(saved.top());
            options.SetFormWidth(saved.width());
            options.SetFormHeight(saved.height());
            options.SetFormState(0);
            start();
            const QRect place = MainWindow().geometry();
            QVERIFY(screen.contains(place));
            QCOMPARE(place == saved, screen.contains(saved));
            QCOMPARE(place.size(), saved.size().boundedTo(place.size()));
        }
    }

    void neighboursHaveDifferentPictures()
    {
        QStringList faults;
        const auto check = [&faults](const BarLinks &links) {
            QList<QAction *> commands;
            for (const BarLink &link : links.links())
                commands << link.item->action();
            faults << lookalikes(commands);
        };
        for (BarItem *item : MainWindow().bars().items()) {
            if (const auto *menu = dynamic_cast<const BarSubMenu *>(item))
                check(*menu);
        }
        for (const Bar *bar : MainWindow().bars().bars())
            check(*bar);
        for (const SideBarGroup *group : MainWindow().sideBar().groups()) {
            QList<QAction *> commands;
            for (const SideBarItem *item : group->links)
                commands << item->action;
            faults << lookalikes(commands);
        }
        QCOMPARE(faults.join(", "), QString());
    }

    void positionsReadAsFarAsKnown()
    {
        QStringList shown;
        for (const WM_SHOWPOSITION position : {WM_SHOWPOSITION{-1, 12}, {3, -1}, {3, 12}, {-1, -1}}) {
            SendMessageToMainForm(position);
            shown << panel(2);
        }
        QCOMPARE(shown, QStringList({"12", "3/?", "3/12", ""}));
    }

    void anExportEndsWithAWordInTheStatusBar()
    {
        MainWindow().OpenFile(first_);
        GetAppDatabase().execute("INSERT INTO Pays (paID,paPays) VALUES ('ES','España')");
        desk_->open(Screen::listOf(RecordType::Country));
        scriptedPrompts().typed = {"paises.txt"};
        desk_->click("actSaveAs");
        const QString told = MainWindow().statusBar()->currentMessage();
        QVERIFY2(told.startsWith("paises.txt guardado en "), qPrintable(told));
    }

    void aCommandNeedsACompany()
    {
        int runs = 0;
        const QScopedValueRollback counted(mainCommands().importData, {[&] { ++runs; }});
        TEAction &import = MainWindow().action("actToolsImport");
        MainWindow().OpenFile(first_);
        QVERIFY(import.Execute());
        MainWindow().CloseFile(true);
        QVERIFY(!import.Execute());
        QCOMPARE(runs, 1);
    }

    void theDesignerForgetsTheCompanyThatCloses()
    {
        const auto alias = [] { return GetModeleDesigner().dictionary().aliasOf("Client", "XXZONA"); };
        MainWindow().OpenFile(first_);
        GetAppDatabase().GetDictionary().FindTable("Client")->Columns().AddColumn("XXZONA", "Zona",
                                                                                  dtInteger);
        QCOMPARE(alias(), "Zona");
        MainWindow().OpenFile(second_);
        QCOMPARE(alias(), "XXZONA");
        MainWindow().CloseFile(true);
    }

    /// A company file that was copied without its database leads into the company.
    void whoOpensACopiedCompanyFileReadsWhereHeIs()
    {
        const auto told = [](const QString &file) {
            MainWindow().OpenFile(file);
            return scriptedPrompts().takeShown().join('|');
        };
        const QString copy = QDir::current().filePath("first - copia.egd");
        QVERIFY(QFile::copy(first_, copy));
        QCOMPARE(told(first_), "");
        QVERIFY(told(copy).contains(first_));
        QCOMPARE(told(second_) + told(copy), "");

        // On another computer he has opened none. The one that bears the database's name is the company.
        MainWindow().CloseFile(true);
        GetAppOptions().SetMRUList({});
        start();
        QCOMPARE(told(first_), "");
        MainWindow().CloseFile(true);

        const QString renamed = QDir::current().filePath("renamed.egd");
        QVERIFY(QFile::remove(copy) && QFile::rename(first_, renamed));
        QCOMPARE(told(renamed), "");
        MainWindow().CloseFile(true);
        QVERIFY(QFile::rename(renamed, first_));
    }

    void everyMenuEntryOpensItsScreen()
    {
        MainWindow().OpenFile(first_);
        for (const ScreenEntry &entry : screenEntries()) {
            MainWindow().action(entry.action).Execute();
            QVERIFY2(activeNavigator() && activeNavigator()->GetFormId() == entry.screenId, entry.action);
            QVERIFY(MainWindow().CloseAllWindows());
        }
        for (const ReportEntry &entry : reportEntries()) {
            MainWindow().action(entry.action).Execute();
            QVERIFY2(activeNavigator() && activeNavigator()->GetFormId() == printFormId(entry.printId),
                     entry.action);
            QVERIFY(MainWindow().CloseAllWindows());
        }
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    /// The print screen that it brings to the front again isn't told to print too.
    void thePrintCommandReachesOneWindow()
    {
        int printers = 0;
        const QScopedValueRollback chooser(printerChooser(),
                                           {[&](QPrinter &, QWidget *) { return ++printers, false; }});
        GetAppOptions().SetRealMDI(false);
        MainWindow().OpenFile(first_);
        for (int time = 0; time < 2; ++time) {
            desk_->open(Screen::listOf(RecordType::Bank));
            QVERIFY(MainWindow().action("actFilePrint").Execute());
            QCOMPARE(activeNavigator()->GetFormId(), printFormId(RecordType::Bank));
        }
        GetAppOptions().SetRealMDI(true);
        QCOMPARE(printers, 0);
    }

    void withACompanyOnlyTheWindowsCommandsWait()
    {
        MainWindow().OpenFile(first_);
        updateActions();
        // Those of the active window and its controls, and those that depend on what the machine has.
        const QRegularExpression waiting("^act(Edit|View|Win|Help|FilePrint|NavHelp|ToolsCalculatrice)");
        QStringList grey;
        for (const TEAction *action : MainWindow().findChildren<TEAction *>()) {
            if (!action->isEnabled() && !action->objectName().contains(waiting))
                grey << action->objectName();
        }
        QCOMPARE(grey, QStringList());
    }

    void theTransferToAccountingClosesTheOtherWindows()
    {
        MainWindow().OpenFile(first_);
        desk_->open(Screen::listOf(RecordType::Article));
        QVERIFY(MainWindow().action("actBatchEcrCpta").Execute());
        QCOMPARE(desk_->captions(), QStringList{"Traspaso a contabilidad"});
    }

    void anInterruptedTransferIsLookedAfterAtTheOpening()
    {
        MainWindow().OpenFile(first_);
        GetAppDatabase().execute(
            "INSERT INTO Societe (soField,soValue,soUser,soWks) VALUES (?,?,'',?)",
            {"cpLivraison100", "12;0a;1-1,1-1;/nowhere/XDiario.txt", GetComputerNameText()});
        MainWindow().OpenFile(first_);
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("/nowhere/XSubCta.txt"));
        MainWindow().OpenFile(first_);
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void anotherCompanyWaitsForEveryWindow()
    {
        TfrmMDI &window = MainWindow();
        window.OpenFile(first_);
        QCOMPARE(panel(4), "ADM");
        desk_->open(StubbornWindow::FormId);
        QVERIFY(window.sideBar().findItem("nbiactOwn"));

        StubbornWindow::mayClose = false;
        window.OpenFile(second_);
        window.ExecuteWelcomeChoice(WelcomeChoice::Convert);
        QVERIFY(!window.close());
        QCOMPARE(window.GetFileName(), first_);
        QCOMPARE(backedUp_, QStringList());

        StubbornWindow::mayClose = true;
        window.OpenFile(second_);
        QCOMPARE(window.GetFileName(), second_);
        QVERIFY(childNavigators().isEmpty());
        QVERIFY(!window.sideBar().findItem("nbiactOwn"));
        QCOMPARE(backedUp_, QStringList{first_});

        QVERIFY(window.close());
        QCOMPARE(GetAppOptions().MRUList(), QStringList({second_, first_}));
    }

    void eachCompanyGetsAHomePageOfItsOwn()
    {
        GetAppOptionsVy().SetShowHomePage(true);
        MainWindow().OpenFile(first_);
        const QPointer former = dynamic_cast<TfrmNHomePage *>(activeNavigator());
        QVERIFY(former);
        while (!former->controlOf("lastSales"))
            QCoreApplication::processEvents();
        QVERIFY(former->isLoading());

        MainWindow().OpenFile(second_);
        QVERIFY(!former);
        QTRY_VERIFY(!desk_->front<TfrmNHomePage>().isLoading());
        QCOMPARE(childNavigators().size(), 1);
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void theHomePageComesBackAfterATool()
    {
        GetAppOptionsVy().SetShowHomePage(true);
        mainCommands().backup = [](const QString &file) {
            closeNavigators();
            GetAppDatabase().Close();
            GetAppDatabase().Open(file);
        };
        MainWindow().OpenFile(first_);
        MainWindow().Backup();
        QCOMPARE(childNavigators().size(), 1);
        QVERIFY(dynamic_cast<TfrmNHomePage *>(activeNavigator()));

        // Who has closed it doesn't want it.
        closeNavigators();
        MainWindow().Backup();
        QVERIFY(childNavigators().isEmpty());
    }

    void aRecentCompanyOutlivesACrash()
    {
        GetAppOptions().SaveOnDestroy = true;
        MainWindow().OpenFile(second_);
        GetAppOptions().SaveOnDestroy = false;
        const QString options = GetAppOptions().OptionsFile();
        const QByteArray stored = QFile::exists(options) ? readFile(options) : QByteArray();
        QFile::remove(options);
        QVERIFY(stored.contains("second.egd"));
    }

    void theKeyboardReachesTheSideBarAndTheMenusEntries()
    {
        MainWindow().OpenFile(first_);
        desk_->open(Screen::listOf(RecordType::Country));
        const QWidget *grid = QApplication::focusWidget();
        for (const Qt::Key back : {Qt::Key_F6, Qt::Key_Escape}) {
            desk_->press(Qt::Key_F6);
            QVERIFY(MainWindow().sideBar().hasFocus());
            desk_->press(back);
            QCOMPARE(QApplication::focusWidget(), grid);
        }

        for (const QAction *title : MainWindow().menuBar()->actions()) {
            emit title->menu()->aboutToShow();
            QList<QKeySequence> taken;
            for (const QAction *entry : title->menu()->actions()) {
                const QKeySequence letter = QKeySequence::mnemonic(entry->text());
                QVERIFY2(letter.isEmpty() || !taken.contains(letter), qPrintable(entry->text()));
                taken << letter;
            }
        }
        QCOMPARE(MainWindow().action("actBatchPceVteFac").text(), "&Facturas");
    }

    void backupIsOfferedOnItsDaysOnly()
    {
        GetAppOptions().SetBackupDays(abdSunday);
        for (const int day : {13, 14, 15}) { // from Saturday to Monday
            setClock(wallTime({2010, 3, day}));
            MainWindow().OpenFile(first_);
            MainWindow().CloseFile(false);
            QCOMPARE(backedUp_.size(), day >= 14 ? 1 : 0);
        }

        // Nor to somebody who would be refused at the end of the wizard.
        GetAppOptions().SetBackupDays(abdMonday);
        MainWindow().OpenFile(first_);
        GetAppDatabase().GetAppUser().UserCode = "ANA";
        GetAppDatabase().GetAppUser().SetRightsText("800=0");
        MainWindow().CloseFile(false);
        QCOMPARE(backedUp_.size(), 1);
    }

    void aFailureToOpenIsShown()
    {
        writeFile("damaged.egd", "no es una empresa");
        MainWindow().OpenFile("damaged.egd");
        QCOMPARE(scriptedPrompts().shown.size(), 1);
        QVERIFY(!MainWindow().IsFileOpen());
        QCOMPARE(MainWindow().recentFiles(), QStringList());
    }

    void myCompanyIsAskedForOnceItWasMoved()
    {
        const QString former = newCompany("moved");
        MainWindow().OpenFile(former);
        MainWindow().CloseFile(true);
        QVERIFY(QFile::remove(former));
        scriptedPrompts().typed = {first_};
        MainWindow().ExecuteWelcomeChoice(WelcomeChoice::Open);
        QVERIFY(scriptedPrompts().takeShown().join('|').contains(former));
        QCOMPARE(MainWindow().GetFileName(), first_);
        QCOMPARE(GetAppOptions().MRUList(), QStringList(first_));
    }

    void aWrongLoginKeepsAllButThePassword()
    {
        const QString file = newCompany("guarded");
        MainWindow().OpenFile(file);
        QVERIFY(GetAppDatabase().ChangePassword("secreto"));
        MainWindow().CloseFile(true);
        GetAppOptions().SetLastUser("OTRO");

        QStringList secondTry;
        desk_->inDialog([&] {
            desk_->fill({{"edtUser", "adm"}, {"edtPassword", "mal"}});
            desk_->picture("login");
            desk_->press(Qt::Key_Return);
        });
        desk_->inDialog([&] {
            secondTry = {desk_->text("edtUser"), desk_->text("edtPassword"), desk_->focused()};
            desk_->type("secreto\n");
        });
        MainWindow().OpenFile(file);
        QCOMPARE(secondTry, QStringList({"ADM", "", "edtPassword"}));
        QVERIFY2(MainWindow().IsFileOpen(), qPrintable(scriptedPrompts().shown.join('\n')));
    }

    void theToolBarTakesOverFromTheSideBar()
    {
        MainWindow().OpenFile(first_);
        const Bar &shortcuts = *MainWindow().bars().findBar("Application");
        QVERIFY(!shortcuts.isVisible());
        MainWindow().action("actViewSideBar").Execute();
        QVERIFY(shortcuts.isVisible() && !MainWindow().sideBar().isVisible());
        MainWindow().action("actViewSideBar").Execute();
        QVERIFY(shortcuts.isVisible());
        QCOMPARE(MainWindow().sideBar().findGroup("nbgFavoris")->links.size(), 11);
        QCOMPARE(panel(4), "ADM");
    }

    void theDemoOpensAsACopyFromTheWelcomeScreen()
    {
        MainWindow().OpenFile(first_);
        desk_->inDialog([&] {
            desk_->picture("welcome");
            desk_->press(Qt::Key_Up);
            desk_->press(Qt::Key_Return);
        });
        QVERIFY(MainWindow().ShowWelcome(true));
        QCOMPARE(scriptedPrompts().shown, QStringList());
        QCOMPARE(MainWindow().windowTitle(), applicationTitle() + " - 24 duzure, S.L.");
        QVERIFY(
            dynamic_cast<TAppDatabaseADO &>(GetAppDatabase()).DatabaseName().startsWith(QDir::homePath()));
        QCOMPARE(QDir(GetAppParams().GetDocsFolder()).entryList(QDir::Files).join(' '),
                 "Carta.docx Carta.odt");

        MainWindow().ExecuteWelcomeChoice(WelcomeChoice::Open);
        QCOMPARE(MainWindow().GetFileName(), first_);
        QCOMPARE(backedUp_, QStringList());
    }

    void tipsFollowTheOrderOfTheirFile()
    {
        writeFile("own.tip", "[Tips]\n5=cinco\n2=dos\n9=nueve\\notra línea\n");
        QStringList shown;
        desk_->inDialog([&] {
            shown << desk_->text("lblTipText");
            desk_->click("cmdNext");
            shown << desk_->text("lblTipText");
            desk_->press(Qt::Key_Escape);
        });
        QCOMPARE(TipOfTheDay("own.tip", {.lastTip = 2}).lastTip, 5);
        QCOMPARE(shown, QStringList({"nueve\notra línea", "cinco"}));
    }

    void everyWindowHasAHelpPage()
    {
        QVERIFY(helpPageOf(0, Screen::None).endsWith("index.html"));
        QVERIFY(helpPageOf(0, Screen::listOf(9001)).endsWith("listas.html"));
        for (const NavigatorClass *type : GetNavigatorClassList())
            QVERIFY2(QFile::exists(helpPageOf(type->HelpContext, type->FormId)), qPrintable(type->name));
    }

    void withoutABrowserTheHelpHasAWindowOfItsOwn()
    {
        qputenv("XDG_DATA_DIRS", QDir::currentPath().toUtf8());
        MainWindow().OpenFile(first_);
        desk_->open(Screen::listOf(RecordType::Article));
        desk_->press(Qt::Key_F1);
        const auto *page = MainWindow().findChild<QTextBrowser *>();
        QVERIFY(page && page->isVisible());
        QVERIFY(page->documentTitle().startsWith("Artículos"));
    }
};

TARVOS_TEST(MainWindowTest)
#include "MainWindowTest.moc"
