#include "business/company/Parameters.h"
#include "business/records/ReferenceRecords.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "controls/panels/PlainControls.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "platform/files/Files.h"
#include "screens/builder/FoldingLayouts.h"
#include "screens/lists/ListWindow.h"
#include "screens/windows/Dialog.h"
#include "screens/windows/RecordForm.h"
#include "screens/windows/WizardDialog.h"
#include "settlements/Registration.h"
#include "tests/business/ProductCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QMdiArea>
#include <QMenu>
#include <QScrollArea>
#include <QScrollBar>

using namespace Form;

namespace {

constexpr int Countries = Screen::listOf(RecordType::Country);
const LookupSpec CountryNames{
    .listId = RecordType::Country, .table = "Pays", .keyColumn = "paID", .displayColumn = "paPays"};

class CountryForm : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Country;
    static constexpr int RightsType = Right::ReferenceTables;
    QString GetCaption() const override { return "país"; }

protected:
    void CreateControls() override
    {
        TfrmNDForm::CreateControls();
        AddColumnsPage({.notesColumn = "paNotes"});
    }
};

class CountryList : public TfrmNDList {
public:
    static constexpr int FormId = Countries;
    static constexpr int RightsType = Right::ReferenceTables;
    static constexpr int WindowImage = 33;
    QString GetCaption() const override { return "Países"; }
    int readings = 0;

protected:
    DefaultColumns defaultColumns() const override { return {{"paID", "paPays"}}; }
    void InitData() override
    {
        TfrmNDList::InitData();
        addFilterTab(7, "Con E", "paPays", "E", foBeginWith);
    }
    void BuildActions() override
    {
        TfrmNDList::BuildActions();
        AddAction({.name = "actMap", .caption = "Ver en el mapa"});
    }
    void OpenList() override
    {
        ++readings;
        TfrmNDList::OpenList();
    }
};

class ProvinceForm : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Province;
    QString GetCaption() const override { return "Provincia"; }

protected:
    void CreateControls() override
    {
        TfrmNDForm::CreateControls();
        AddColumnsPage({.notesColumn = "dpNotes", .lookups = {{"dppaID", "paPays"}}});
    }
};

class CustomerForm : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Customer;
    static constexpr int WindowImage = 131;
    QString GetCaption() const override { return "Cliente"; }

protected:
    void CreateControls() override
    {
        TfrmNDForm::CreateControls();
        const auto address = [](const QString &heading, const QString &of) {
            return Group{heading,
                         field(of + "Adr1"),
                         field(of + "Adr2").noCaption(),
                         Row{field(of + "CP").width(8), field(of + "Ville").noCaption()},
                         dropDown(of + "paID", CountryNames),
                         field(of + "Tel"),
                         field(of + "Mail").as<TEHyperLinkEdit>()};
        };
        addPage(Page{"Detalle", Row{address("Facturación", "cl"), address("Entrega", "clLivr")},
                     Row{Group{"Contabilidad", field("clTypeCompta"),
                               Row{field("clRemise").unit("%"), field("clDPP")}, field("clRE")},
                         Group{"Riesgo", field("clEncoursM"), shown("clSolde").bold()}}});
        addAbovePages(Stack{Row{field("clID"), field("clNom")},
                            Row{field("clCIF"), lookup("clmrID").describedBy("mrLibelle")}});
        AddNotesPage("clNotes");
    }
};

class BrokenForm : public CountryForm {
public:
    static constexpr int FormId = RecordType::Unit;

protected:
    void CreateControls() override { addPage(Page{"A", field("unID"), field("nowhere")}); }
};

class CountryQuestion : public TfrmDialog {
public:
    static constexpr int RightsType = Right::Options;
    TEButtonEdit *country = nullptr;

protected:
    void CreateControls() override
    {
        addContent(lookup({}, CountryNames).caption("País").into(country));
        addOkCancel();
    }
    void PrepareSelector(TfrmNavigator &list) override { list.SelectOnly = true; }
};

/// Higher than the screen.
class ManyCountries : public TfrmDialog {
protected:
    void CreateControls() override
    {
        Items countries;
        for (int number = 1; number <= 30; ++number)
            countries.push_back(lookup({}, CountryNames).caption(QString::number(number)));
        addContent(Stack{countries});
        addOkCancel();
    }
};

/// Asks for a day, then for nothing.
class DayWizard : public TfrmWizard {
public:
    TEDateEdit *day = nullptr;

protected:
    void CreateControls() override
    {
        constexpr int AnyHelp = 491;
        addPage({.name = "Day", .helpContext = AnyHelp}, make("Día", day));
        addPage({.name = "End", .helpContext = AnyHelp}, note("Fin"));
    }
};

QString text(int number)
{
    return LoadText(TextId(number));
}

} // namespace

class WindowsTest : public QObject {
    Q_OBJECT

    std::optional<ProductCompany> company;
    std::optional<Desk> desk;

    QString countries() const { return company->select("SELECT paID, paPays FROM Pays ORDER BY paID"); }
    QString locks() const { return company->select("SELECT COUNT(*) FROM AppLock"); }
    /// Of the front window's buttons.
    QString hints() const
    {
        QStringList hints;
        for (const auto *button : desk->front().findChildren<TESpeedButton *>()) {
            if (button->isVisible())
                hints << button->toolTip();
        }
        return hints.join('|');
    }
    static QStringList shown() { return scriptedPrompts().takeShown(); }
    void grantOnly(int right, int operations)
    {
        TAppUser &user = company->db().GetAppUser();
        user.UserCode = "EVA";
        user.Rights().FindByID(right)->Value = operations;
    }
    void renameSpain(const QString &name)
    {
        desk->open(RecordType::Country, {.key = "ES"});
        desk->fill({{"paPays", name}});
    }

private slots:
    void init()
    {
        company.emplace();
        registerSettlements();
        company->insert("Pays", {{"paID", "IT"}, {"paPays", "Italia"}});
        RegisterNavigatorClass<CountryForm, CountryList, ProvinceForm, CustomerForm>();
        GetAppOptions().SetRealMDI(false);
        GetAppOptions().SetAlwaysMaximized(true);
        GetAppOptions().SetShowSideBar(ssbRight);
        printScreenOpener() = nullptr;
        desk.emplace();
    }

    void cleanup()
    {
        const QStringList unexpected = shown();
        desk.reset();
        company.reset();
        QDir(GetAppOptions().GetPathForm()).removeRecursively();
        scriptedPrompts().reset();
        QCOMPARE(unexpected, QStringList());
    }

    void walksWhatIsRegistered()
    {
        QCOMPARE(walkRegisteredScreens(*desk), QStringList());

        RegisterNavigatorClass<BrokenForm>();
        const QString faults = walkRegisteredScreens(*desk).join('\n');
        UnregisterNavigatorClass(classOf<BrokenForm>());
        QVERIFY2(faults.startsWith("BrokenForm: ") && faults.contains("didn't open"), qPrintable(faults));
        QCOMPARE(openScreenWindows().size(), 0);
    }

    void reusesAWindowButNeverForANewRecord()
    {
        TfrmNavigator *first = &desk->open(RecordType::Country, {.key = "ES", .tag = 1});
        QCOMPARE(&desk->open(RecordType::Country, {.key = "FR"}), first);
        QCOMPARE(desk->text("paPays"), "Francia");
        QVERIFY(&desk->open(RecordType::Country, {.key = "ES", .tag = 2}) != first);
        desk->open(RecordType::Country, {.append = true});
        QCOMPARE(desk->captions(), QStringList({"País", "País", "País (alta)"}));

        QVERIFY(!OpenNavigator(RecordType::Country, {.key = "XX"}));
        QVERIFY(!OpenNavigator(999));
        QCOMPARE(shown(), QStringList({text(82), text(49)}));
        QCOMPARE(first->GetKey(), "FR");

        GetAppOptions().SetRealMDI(true);
        QVERIFY(&desk->open(RecordType::Country, {.key = "FR"}) != first);
    }

    void addsEditsCopiesAndDeletesByKeyboard()
    {
        desk->open(Countries);
        QCOMPARE(desk->sideBar, QStringList{"actMap"});
        for (const char *hint : {"Añadir (Ctrl+Insert)", "Modificar (Intro)", "Eliminar (Ctrl+Supr)"})
            QVERIFY2(hints().contains(hint), qPrintable(hints()));
        desk->press(Qt::Key_Insert, Qt::ControlModifier);
        QCOMPARE(desk->sideBar, QStringList());
        desk->type("de\nAlemania");
        desk->press(Qt::Key_F8);
        QCOMPARE(desk->rows(), "DE,Alemania|ES,España|FR,Francia|IT,Italia");
        QCOMPARE(std::pair(desk->position.position, desk->position.count), std::pair(1, 4));

        desk->press(Qt::Key_End);
        desk->press(Qt::Key_Return);
        QCOMPARE(desk->focused(), "paPays");
        QVERIFY(!desk->control("paID").isEnabled() && !desk->offers("actPost"));
        desk->fill({{"paPays", "Italia (UE)"}});
        QCOMPARE(desk->front().windowTitle(), "País (modificación)");
        desk->press(Qt::Key_S, Qt::ControlModifier);
        desk->press(Qt::Key_Escape);

        desk->click("actDupplicate");
        QCOMPARE(desk->text("paPays"), "Italia (UE)");
        desk->type("SM\nSan Marino");
        desk->click("actValidate");
        QCOMPARE(desk->rows(), "DE,Alemania|ES,España|FR,Francia|IT,Italia (UE)|SM,San Marino");
        QCOMPARE(desk->front().GetKey(), "SM");

        desk->press(Qt::Key_Up);
        desk->press(Qt::Key_Delete, Qt::ControlModifier);
        QCOMPARE(shown(), QStringList{text(473) + "\n\nIT · Italia (UE)"});
        QCOMPARE(desk->front().GetKey(), "SM");
        QCOMPARE(countries(), "DE,Alemania|ES,España|FR,Francia|SM,San Marino");
        QCOMPARE(locks(), "0");
    }

    void asksBeforeLosingAnEdit_data()
    {
        QTest::addColumn<bool>("closes");
        QTest::addColumn<Answer>("answer");
        QTest::addColumn<bool>("saveFails");
        QTest::addColumn<bool>("stays");
        QTest::addColumn<QString>("stored");
        for (const bool closes : {true, false}) {
            const char *how = closes ? "closing" : "going to another record";
            QTest::addRow("%s, yes", how) << closes << Answer::Yes << false << false << "Reino";
            QTest::addRow("%s, yes, but it fails", how) << closes << Answer::Yes << true << true << "España";
            QTest::addRow("%s, no", how) << closes << Answer::No << false << false << "España";
            QTest::addRow("%s, cancel", how) << closes << Answer::Cancel << false << true << "España";
        }
    }

    void asksBeforeLosingAnEdit()
    {
        QFETCH(bool, closes);
        QFETCH(Answer, answer);
        QFETCH(bool, saveFails);
        QFETCH(bool, stays);
        renameSpain("Reino");
        if (saveFails)
            company->db().execute(
                "CREATE TRIGGER no BEFORE UPDATE ON Pays BEGIN SELECT RAISE(ABORT, 'no'); END");

        scriptedPrompts().answers = {answer};
        const bool left =
            closes ? desk->front().close() : OpenNavigator(RecordType::Country, {.key = "FR"}) != nullptr;
        QCOMPARE(left, !stays);
        QCOMPARE(locks(), stays ? "1" : "0");
        desk->settle();
        QCOMPARE(shown().size(), saveFails ? 2 : 1);
        QTEST(company->select("SELECT paPays FROM Pays WHERE paID='ES'"), "stored");
        if (stays || !closes)
            QCOMPARE(desk->text("paPays"), stays ? "Reino" : "Francia");
        else
            QCOMPARE(desk->captions(), QStringList());
    }

    void keepsAnEditWhenItsRecordIsOpenedAgainAndDropsItOnEscape()
    {
        renameSpain("Reino");
        desk->open(RecordType::Country, {.key = "es"});
        QCOMPARE(desk->text("paPays"), "Reino");
        desk->press(Qt::Key_Escape);
        QCOMPARE(desk->text("paPays"), "Reino");
        scriptedPrompts().answers = {Answer::Yes};
        desk->press(Qt::Key_Escape);
        QCOMPARE(shown(), QStringList({text(375), text(375)}));
        QCOMPARE(desk->text("paPays"), "España");
    }

    void tellsTheOtherWindows()
    {
        GetAppOptions().SetRealMDI(true);
        auto &list = desk->open<CountryList>(Countries);
        auto &same = desk->open<TfrmNDForm>(RecordType::Country, {.key = "ES"});
        const QPointer other = &desk->open<TfrmNDForm>(RecordType::Country, {.key = "IT"});
        company->db().execute("UPDATE Pays SET paPays='unseen' WHERE paID='IT'");
        renameSpain("Reino");
        desk->click("actPost");
        QCOMPARE(list.readings, 1); // it is covered
        navigatorArea()->tileSubWindows();
        QTRY_COMPARE(list.readings, 2);
        QCOMPARE(same.objectAs().field("paPays").GetAsString(), "Reino");
        QCOMPARE(other->objectAs().field("paPays").GetAsString(), "Italia");

        desk->open(Countries, {.key = "IT"});
        desk->click("actDelete");
        shown();
        navigatorArea()->tileSubWindows();
        QTRY_COMPARE(list.readings, 3);
        QVERIFY(!other && same.isOpen());
    }

    void deletesSelectedRowsUpToTheFirstRefusal()
    {
        company->insert("Pays", {{"paID", "DE"}, {"paPays", "Alemania"}});
        company->db().execute("CREATE TRIGGER no BEFORE DELETE ON Pays WHEN old.paID='FR' BEGIN SELECT "
                              "RAISE(ABORT, 'no'); END");
        company->db().execute("UPDATE Pays SET paID='GB' WHERE paID='ES'");
        desk->open(Countries);
        desk->press(Qt::Key_A, Qt::ControlModifier);
        desk->click("actDelete");
        QCOMPARE(shown().size(), 2);
        QCOMPARE(desk->rows(), "FR,Francia|GB,España|IT,Italia");

        // The refused row is pointed out, also when it is the first.
        desk->press(Qt::Key_End);
        desk->press(Qt::Key_A, Qt::ControlModifier);
        desk->click("actDelete");
        QCOMPARE(shown().size(), 2);
        QCOMPARE(desk->front<TfrmNDList>().selectedKeys(), {"FR"});
    }

    void obeysRights()
    {
        grantOnly(Right::ReferenceTables, RightBit::View);
        printScreenOpener() = [](const PrintRequest &) { return true; };
        desk->open(Countries);
        for (const char *action : {"actAppend", "actDelete", "actDupplicate", "actPrint"})
            QVERIFY2(!desk->offers(action), action);
        desk->click("actEdit");
        desk->type("x");
        QCOMPARE(desk->text("paPays"), "España");
        QVERIFY(closeNavigators());

        QVERIFY(!OpenNavigator(RecordType::Country, {.append = true}));
        grantOnly(Right::ReferenceTables, 0);
        QVERIFY(!OpenNavigator(Countries));
        grantOnly(Right::Options, 0);
        QCOMPARE(create<CountryQuestion>()->ShowModal(), mrNone);
        QCOMPARE(shown().size(), 3);
        QCOMPARE(openScreenWindows().size(), 0);
    }

    void printsOnlyWhatIsSaved()
    {
        QList<PrintRequest> printed;
        renameSpain("Reino");
        printScreenOpener() = [&](const PrintRequest &request) { return printed << request, true; };
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        desk->click("actPrint");
        QVERIFY(printed.isEmpty());
        // The main window's command asks as the form's own does.
        SendMessageToAllForms(WM_PRINTACTIVE{});
        QCOMPARE(shown(), QStringList(2, text(373)));

        desk->open(Countries);
        SendMessageToAllForms(WM_PRINTACTIVE{});
        QCOMPARE(printed.size(), 2);
        QVERIFY(printed[0].mode == pmRecord && printed[0].paramValues == QVariantList{"ES"});
        QCOMPARE(printed[0].paramNames, QStringList{QString()});
        QVERIFY(printed[1].mode == pmList && printed[1].printId == Countries);

        // Without a key, the print screen would print every country.
        desk->open(RecordType::Country, {.append = true});
        QVERIFY(!desk->offers("actPrint"));
        SendMessageToAllForms(WM_PRINTACTIVE{});
        QCOMPARE(printed.size(), 2);
    }

    void picksAndOpensThroughALookup()
    {
        auto &form = desk->open(RecordType::Province, {.key = "08"});
        QCOMPARE(desk->text("paPays"), "España");
        desk->focus("dppaID");
        desk->press(Qt::Key_F4);
        GetAppOptions().SetRealMDI(true);
        form.Show();
        desk->press(Qt::Key_F4);
        QCOMPARE(desk->captions(), QStringList({"Provincia", "Países"}));

        desk->press(Qt::Key_Down);
        desk->press(Qt::Key_Return);
        QCOMPARE(desk->captions(), QStringList{"Provincia (modificación)"});
        QCOMPARE(desk->focused(), "dppaID");
        QCOMPARE(desk->text("dppaID") + desk->text("paPays"), "FRFrancia");
        desk->press(Qt::Key_F4, Qt::ShiftModifier);
        QCOMPARE(desk->front().GetKey(), "FR");
    }

    void dropDownsReadLateAndShareTheirRows()
    {
        company->insert("Client", {{"clID", "ANA"}, {"clNom", "Ana"}, {"clType", "C"}, {"clpaID", "FR"}});
        auto &form = desk->open<TfrmNDForm>(RecordType::Customer, {.key = "ANA"});
        shown();
        auto &billing = desk->control<TEListEdit>("clpaID"),
             &delivery = desk->control<TEListEdit>("clLivrpaID");
        QCOMPARE(billing.Descriptions(), QStringList{"Francia"});

        const StatementProbe probe(company->db().GetConnection());
        for (TEListEdit *list : {&billing, &delivery}) {
            list->showPopup();
            list->hidePopup();
        }
        QCOMPARE(probe.count(), 1);
        QCOMPARE(delivery.Descriptions(), QStringList({"", text(720), "España", "Francia", "Italia"}));
        QVERIFY(!form.IsModified());

        desk->focus("clLivrpaID");
        desk->press(Qt::Key_F4);
        desk->press(Qt::Key_Down);
        desk->press(Qt::Key_Return);
        desk->type("PT\nPortugal");
        desk->click("actPost");
        QCOMPARE(&desk->front(), &form);
        QCOMPARE(desk->text("clLivrpaID"), "Portugal");
        QCOMPARE(form.objectAs().field("clLivrpaID").GetAsString(), "PT");
    }

    void aDialogIsAcceptedWithTheKeyOfAForm()
    {
        const auto dialog = create<CountryQuestion>();
        desk->inDialog([&] { desk->press(Qt::Key_F8); });
        QCOMPARE(dialog->ShowModal(), mrOk);
    }

    void aRefusedDayIsAskedAboutBeforeAWizardGoesOn()
    {
        const auto dialog = create<DayWizard>();
        const Wizard &wizard = dialog->wizard();
        desk->inDialog([&] {
            const auto page = [&] { return wizard.pages().indexOf(wizard.ActivePage()); };
            desk->type(asHere("31/02/2010") + '\t');
            wizard.button(WizardButton::Next).click();
            QCOMPARE(page(), 0);
            QVERIFY(
                scriptedPrompts().takeShown().value(0).contains("» no se ha aceptado en Día; queda vacío"));
            desk->type(asHere("28/02/2010") + '\t');
            wizard.button(WizardButton::Next).click();
            QCOMPARE(page(), 1);
            QCOMPARE(dialog->day->Date(), QDate(2010, 2, 28));
        });
        dialog->ShowModal();
    }

    void aTallDialogScrollsBehindItsButtonsAndFollowsTheKeyboard()
    {
        const auto dialog = create<ManyCountries>();
        desk->inDialog([&] {
            const auto isWhole = [](const QWidget &control) {
                return control.visibleRegion().boundingRect() == control.rect();
            };
            for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) {
                const QWidget *first = QApplication::focusWidget();
                int stops = 0;
                do {
                    desk->press(key);
                    QVERIFY(isWhole(*QApplication::focusWidget()) && isWhole(desk->control("btnOk")));
                    ++stops;
                } while (QApplication::focusWidget() != first);
                QCOMPARE(stops, 32);
            }
        });
        dialog->ShowModal();
    }

    void aDialogPicksFromAModalList()
    {
        const auto dialog = create<CountryQuestion>();
        desk->inDialog([&] {
            desk->picture("dialog");
            desk->inDialog([&] {
                QVERIFY(!desk->offers("actAppend") && !desk->offers("actEdit"));
                desk->picture("modal-list");
                desk->press(Qt::Key_End);
                desk->press(Qt::Key_Return);
            });
            desk->press(Qt::Key_F4);
            desk->click("btnOk");
        });
        QCOMPARE(dialog->ShowModal(), mrOk);
        QCOMPARE(dialog->country->text(), "Italia");
        QCOMPARE(openScreenWindows().size(), 1);
    }

    void tabFollowsTheLayoutAndAnErrorTakesTheFocus()
    {
        GetAppParams().field("sopaID").SetValue(nullValue()); // so a new customer has none either
        desk->open(RecordType::Customer, {.append = true});
        desk->focus("clNom");
        desk->type("\t\t\t\tMayor 1\n");
        QCOMPARE(desk->text("clAdr1"), "Mayor 1");
        QCOMPARE(desk->focused(), "clAdr2");
        scriptedPrompts().answers = {Answer::No};
        desk->press(Qt::Key_F8);
        QVERIFY(!shown().isEmpty());
        QVERIFY(desk->front().IsModified());
        QCOMPARE(desk->focused(), "clpaID");

        desk->control("clTel").hide();
        for (const QLabel *label : desk->front().findChildren<QLabel *>())
            QVERIFY(label->buddy() != &desk->control("clTel") || label->isHidden());
    }

    void aMenuShortcutLeavesAnEditItsKeys()
    {
        int stolen = 0;
        QAction menuItem;
        menuItem.setShortcuts({Qt::Key_F4, Qt::CTRL | Qt::Key_A, Qt::Key_F9});
        connect(&menuItem, &QAction::triggered, [&] { ++stolen; });
        navigatorArea()->window()->addAction(&menuItem);

        desk->open(RecordType::Province, {.key = "08"});
        desk->focus("dppaID");
        desk->press(Qt::Key_F9);
        QCOMPARE(stolen, 1);
        desk->press(Qt::Key_A, Qt::ControlModifier);
        desk->press(Qt::Key_F4);
        QCOMPARE(stolen, 1);
        QVERIFY(ActiveNavigatorIsList());
    }

    void givesTheUsersOwnFieldsAPage()
    {
        const auto pages = [this] { return desk->front().findChild<TEPageControl *>(); };
        GetAppOptions().SetAlwaysMaximized(false);
        desk->open(RecordType::Customer, {.append = true});
        QCOMPARE(pages()->count(), 2);

        TAppDictionary &dictionary = company->db().GetDictionary();
        const QString own = dictionary.UserColumnPrefix();
        TroDicoColumns &columns = dictionary.FindTable("Client")->Columns();
        columns.AddColumn(own + "Since", "Cliente desde", dtTimeStamp);
        columns.AddColumn(own + "Club", "Socio & amigo", dtBoolean);
        columns.AddColumn(own + "Story", "Historia", dtLongVarChar);
        auto &form = desk->open<TfrmNDForm>(RecordType::Customer, {.append = true});
        desk->fill({{own + "Since", "05/03/2007"}});
        desk->type(" ");
        desk->picture("user-fields");
        QCOMPARE(pages()->tabText(pages()->currentIndex()), text(374));
        QCOMPARE(form.objectAs().field(own + "Since").GetAsDate(), QDate(2007, 3, 5));
        QVERIFY(form.objectAs().field(own + "Club").GetAsBoolean());
    }

    void filtersSortsAndExports()
    {
        auto &list = desk->open<TfrmNDList>(Countries, {.filterId = 7});
        QCOMPARE(desk->rows(), "ES,España");
        desk->press(Qt::Key_PageUp, Qt::ControlModifier);
        QCOMPARE(desk->rows().count('|'), 2);
        desk->press(Qt::Key_PageDown, Qt::ControlModifier);
        QCOMPARE(desk->rows(), "ES,España");
        list.SetFilterId(99);
        const GridColumn name = list.Grid().Columns().last();
        list.Grid().OnColumnClick(name);
        desk->press(Qt::Key_Right);
        desk->press(Qt::Key_F10, Qt::ShiftModifier);
        auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        QVERIFY(menu);
        menu->setActiveAction(list.ActionList().Find("actSort"));
        desk->press(Qt::Key_Return);
        QCOMPARE(desk->rows(), "IT,Italia|FR,Francia|ES,España");

        GetAppOptions().SetShowSideBar(ssbNone);
        SendMessageToAllForms(WM_OPTIONSCHANGED{});
        desk->picture("list-without-side-bar");

        scriptedPrompts().typed = {"out.TXT", "out.doc", "missing/out.xml"};
        for (int times = 0; times < 3; ++times)
            desk->click("actSaveAs");
        QVERIFY(readFile("out.TXT").contains("\"FR\";\"Francia\"") && !QFile::exists("out.doc"));
        const QStringList told = shown();
        QVERIFY(told.last().contains("out.xml") && told.join("").contains("No se ha guardado la lista"));

        company->db().execute("ALTER TABLE Pays RENAME TO Gone");
        desk->press(Qt::Key_F5);
        QCOMPARE(shown().size(), 1);
        company->db().execute("ALTER TABLE Gone RENAME TO Pays");
        desk->press(Qt::Key_F5);
        QCOMPARE(desk->rows(), "IT,Italia|FR,Francia|ES,España");
    }

    /// Folding takes height, hence a scroll bar, and that takes width.
    void aPageThatFoldsComesToRestWhateverItsSize()
    {
        auto *page = new QWidget, *panel = new QWidget, *block = new QWidget;
        auto *cells = new FoldingGrid(block);
        for (int cell = 0; cell < 2; ++cell) {
            auto *box = new QWidget;
            box->setMinimumSize(150, 40);
            auto *boxes = new QHBoxLayout;
            boxes->addWidget(box);
            cells->addWidget(new QLabel("Caption"), 0, 2 * cell);
            cells->letMove(cell);
            cells->addLayout(boxes, 0, 2 * cell + 1);
            cells->letMove(cell);
        }
        auto *row = new FoldingRow;
        row->addBlock(*block, 1, {});
        (new FoldingGrid(panel))->addLayout(row, 0, 0);
        (new QVBoxLayout(page))->addWidget(panel);

        QScrollArea area;
        area.setWidgetResizable(true);
        area.setWidget(page);
        area.resize(700, 300);
        area.show();
        desk->settle();
        const int heightUnfolded = page->minimumSizeHint().height() + 20;
        for (int width = 300; width < 700; width += 4) {
            for (const QSize size : {QSize(300, 300), QSize(width, heightUnfolded)}) {
                area.resize(size);
                QCoreApplication::processEvents(); // no more than between two moves of the mouse
            }
            QCOMPARE(area.horizontalScrollBar()->maximum(), 0);
        }
    }

    void followsItsSavedSettings()
    {
        const auto path = [](const QString &folder, const QString &name) {
            ForceFolders(JoinPath(folder, QString::number(Countries)));
            return JoinPath(JoinPath(folder, QString::number(Countries)), name);
        };
        TListTemplate names("Pays");
        names.Columns().Add("paPays")->SetOrder(soDescending);
        names.SaveToFile(path(GetAppOptions().GetPathColumn(), "names.x"));
        names.Filter().Predicates().AddPredicate("paPays", "ia", foEndWith);
        names.Filter().SaveToFile(path(GetAppOptions().GetPathFilter(), "ia.x"));

        TListProperties &settings = desk->open<TfrmNDList>(Countries).ListProperties();
        settings.SetDefaultColumns("names.x");
        settings.SetFilters({"ia.x", "deleted.x"});
        settings.SetDefaultFilter("IA.x");
        SetActiveListGroupPanel(true);
        desk->press(Qt::Key_Escape);

        auto &list = desk->open<TfrmNDList>(Countries);
        QCOMPARE(desk->rows(), "Italia|Francia");
        QCOMPARE(list.GetKey(), "IT");
        QCOMPARE(list.ListProperties().Filters(), QStringList{"ia.x"});
        QVERIFY(ActiveListShowsGroupPanel());

        writeFile(path(GetAppOptions().GetPathColumn(), "names.x"), "damaged");
        SendMessageToAllForms(WM_RELOADLISTSETTINGS{Countries});
        QCOMPARE(shown().size(), 1);
        QCOMPARE(desk->rows(), "FR,Francia|IT,Italia");
    }

    void aDamagedLayoutIsToldOnce()
    {
        const QString file = desk->open(Countries).GetFormPropertiesFile();
        desk->press(Qt::Key_Escape);
        ForceFolders(folderOf(file));
        writeFile(file, "damaged");
        for (const int told : {1, 0}) {
            desk->open(Countries);
            QCOMPARE(shown().size(), told);
            desk->press(Qt::Key_Escape);
        }
    }
};

TARVOS_TEST(WindowsTest)
#include "WindowsTest.moc"
