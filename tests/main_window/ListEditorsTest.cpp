#include "business/categories/Categories.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/FieldTree.h"
#include "controls/grids/ListGrid.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/Paths.h"
#include "foundation/lists/DefinitionRules.h"
#include "foundation/options/Options.h"
#include "main_window/Program.h"
#include "platform/values/Clock.h"
#include "screens/lists/ListWindow.h"
#include "screens/search/SearchField.h"
#include "screens/windows/RecordForm.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/controls/Dragging.h"
#include "tests/documents/TradeShop.h"
#include "tests/foundation/OtherUser.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QDir>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QSpinBox>

namespace {

constexpr int Customers = Screen::listOf(RecordType::Customer);
enum Page { General, Columns, Filters, Orders };

struct Office : TradeShop {
    Office()
    {
        registerProgram();
        QDir(GetAppOptions().PathTemplate()).removeRecursively();
        db().execute("DELETE FROM Client");
        insert("FamCli", {{"fcID", "ES"}, {"fcLib", "Nacionales"}});
        insert("FamCli", {{"fcID", "FR"}, {"fcLib", "Vecinos"}});
        const QStringList customers[] = {{"C1", "O'Neil", "Soria", "ES", "10"},
                                         {"C2", "Bea", "Lugo", "ES", "20"},
                                         {"C3", "Cris", "Soria", "FR", "40"},
                                         {"C4", "Dani", "Vigo", "FR", "80"}};
        for (const QStringList &c : customers)
            insert("Client", {{"clID", c[0]},
                              {"clNom", c[1]},
                              {"clVille", c[2]},
                              {"clfcID", c[3]},
                              {"clEncoursM", c[4].toInt()},
                              {"clAdr1", "Calle Mayor, " + c[4]},
                              {"clTypeCompta", "F"},
                              {"clpaID", "ES"},
                              {"clPays", "España"},
                              {"clType", "C"}});
    }

    TfrmNDList &open(int listId = Customers) { return desk.open<TfrmNDList>(listId); }
    TfrmNDList &reopen(int listId = Customers)
    {
        closeNavigators();
        return open(listId);
    }
    QString keys() const
    {
        const TfrmNDList &list = desk.front<TfrmNDList>();
        QStringList keys;
        for (int row = 0; row < list.GetDataSet().rowCount(); ++row)
            keys << list.GetDataSet().key(row).toString();
        return keys.join(' ');
    }

    void inProperties(Page page, const std::function<void()> &steps)
    {
        desk.inDialog([=, this] {
            turnTo(page);
            steps();
        });
        desk.press(Qt::Key_Return, Qt::AltModifier);
    }
    void inEditor(const QString &action, const std::function<void()> &steps)
    {
        desk.inDialog(steps);
        desk.click(action);
    }
    void turnTo(int page) const { desk.control<TEPageControl>("PageControl").setCurrentIndex(page); }
    void saveAs(const QString &name)
    {
        scriptedPrompts().typed = {name};
        desk.click("btnOk");
    }

    TEdxTreeList &tree(const QString &name) const { return desk.control<TEdxTreeList>(name); }
    QString lines(const QString &name) const
    {
        QStringList lines;
        for (const RowNode *row = tree(name).rows().Item(0); row; row = row->GetNext())
            lines << QString(row->Level(), u'.') + row->GetAsString(row->list().columns().first());
        return lines.join('|');
    }
    /// Gives its line.
    int goToField(const QString &path)
    {
        auto &fields = desk.control<TEdxTreeListDico>("tldDico");
        RowNode *field = fields.FindNode(QualifyFieldPath(path, "Client"));
        CHECK_INVARIANT(field);
        fields.rows().MakeVisible(*field);
        fields.rows().SetFocusedNode(field);
        desk.focus("tldDico");
        return fields.lineOf(field);
    }
    void pick(const QString &path)
    {
        goToField(path);
        desk.press(Qt::Key_Space);
    }
    void choose(const QString &name, int value) const { desk.control<TEImageEdit>(name).SetValueInt(value); }
    void click(CellView &view, int line, int column = 0) const
    {
        QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.cellRect(line, column).center());
        desk.settle();
    }
    /// A line of -1 is the room under the last one.
    void drag(CellView &from, int line, CellView &to, int target,
              const std::function<void()> &onTheWay = {}) const
    {
        const QPoint end = target < 0 ? to.viewport()->rect().center() : to.cellRect(target, 0).center();
        dragMouse(*from.viewport(), from.cellRect(line, 0).center(), *to.viewport(), end, onTheWay);
        desk.settle();
    }

    static void saveFilter(const QString &name, const std::function<void(TFilterPredicates &)> &fill)
    {
        TFilterTemplate filter("Client");
        filter.SetListType(Customers);
        fill(filter.Predicates());
        ForceFolders(filters().path());
        filter.SaveToFile(JoinPath(filters().path(), name));
    }
    static DefinitionFolder filters() { return {DefinitionKind::Filter, Customers}; }

    Desk desk;
};

} // namespace

class ListEditorsTest : public QObject {
    Q_OBJECT
private slots:
    void init() { scriptedPrompts().reset(); }

    void aColumnSetShowsInTheGrid()
    {
        Office office;
        Desk &desk = office.desk;
        office.open();
        const auto compose = [&] {
            office.saveAs({});
            QCOMPARE(scriptedPrompts().takeShown(), QStringList{"Elija al menos un campo."});
            desk.click("actColStd");
            QVERIFY(office.lines("tlsColumns").contains("Nombre"));
            desk.click("actDeleteAll");

            office.pick("clEncoursM");
            office.choose("cboPropSummary", lstSum);
            office.choose("cboPropOrder", soDescending);
            desk.click("chkPropItalic");
            office.pick("clAdr1");
            desk.click("chkPropPreview");
            QVERIFY(!desk.control("cboPropSummary").isEnabled());
            office.pick("clID");
            desk.focus("tlsColumns");
            desk.press(Qt::Key_Delete);
            office.drag(office.tree("tldDico"), office.goToField("clNom"), office.tree("tlsColumns"), 0);
            office.choose("cboPropFixed", lftLeft);
            desk.click("chkPropBold");
            desk.fill({{"sedPropWidth", "5000"}});
            QCOMPARE(desk.control<QSpinBox>("sedPropWidth").value(), 1000);
            desk.fill({{"sedPropWidth", "210"}});
            office.pick("clID");
            office.drag(office.tree("tlsColumns"), 1, office.tree("tlsColumns"), -1);
            office.pick("\\Client.clfcID\\FamCli.fcLib");
            desk.fill({{"sedPropGroupIndex", "2"}});
            office.saveAs({});
            QVERIFY(scriptedPrompts().takeShown().join(' ').contains("sin saltos"));
            desk.fill({{"sedPropGroupIndex", "1"}});
            desk.picture("column-editor");
            office.turnTo(1);
            desk.fill({{"sedOptPreviewLines", "1"}, {"sedOptDefaultRowHeight", "30"}});
            desk.picture("column-options");
            office.saveAs("../x");
        };
        office.inProperties(Columns, [&] {
            QVERIFY(!desk.control("btnOk").isEnabled() && !desk.offers("actColumnEdit"));
            office.inEditor("actColumnAdd", compose);
            QCOMPARE(office.lines("tlsColumns"), "..x");
            office.click(office.tree("tlsColumns"), 0, 1);
            desk.click("btnOk");
        });

        scriptedPrompts().reset();
        const TfrmNDList &list = office.reopen();
        QCOMPARE(office.keys(), "C2 C1 C4 C3");
        QStringList names;
        for (const GridColumn &column : list.Grid().Columns())
            names << column.FieldName;
        QCOMPARE(names.join(' '), "clNom clID clEncoursM fcLib");
        const GridColumn name = list.Grid().Columns().first();
        QVERIFY(name.Bold && name.Width == 210 && name.Fixed == Band::Left &&
                list.Grid().Columns()[2].Italic);
        const GridOptions options = list.Grid().Options();
        QVERIFY(options.PreviewFieldName == "clAdr1" && options.PreviewLines == 1);
        QVERIFY(options.DefaultRowHeight == 30 && options.ShowSummaryFooter && options.ShowRowFooter);
        QCOMPARE(list.GetDataSet().groups().size(), 2);
        QCOMPARE(list.GetKey(), "C2");
        desk.picture("list-with-column-set");

        office.inProperties(Columns, [&] {
            office.click(office.tree("tlsColumns"), 0, 1);
            desk.click("btnOk");
        });
        QCOMPARE(office.keys(), "C1 C2 C3 C4");
        QCOMPARE(scriptedPrompts().takeShown().join(' '), "");
    }

    void aLongListOpensWithItsFirstKeysOnly()
    {
        Office office;
        office.db().execute(
            "INSERT INTO Client (clID,clNom,clType) WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL"
            " SELECT i+1 FROM n WHERE i<2500) SELECT 'N'||i,'Nuevo '||i,'C' FROM n");
        TfrmNDList &list = office.open();
        const TEADODataSet &rows = list.GetDataSet();
        QTRY_COMPARE(office.desk.position.count, 2504);
        list.RefreshList();
        QCOMPARE(office.desk.position.position, 1);
        QCOMPARE(office.desk.position.count, -1);
        QCOMPARE(rows.rowCount(), 2504);
        QCOMPARE(office.desk.position.count, 2504);
        QVERIFY(!rows.knowsKeys(1000, 1999));
    }

    void aNestedFilterAndAnOrderAreMade()
    {
        Office office;
        Desk &desk = office.desk;
        office.open();
        const auto buildFilter = [&] {
            QVERIFY(!desk.offers("actValidate") && !desk.control("btnOk").isEnabled());
            office.goToField("clNom");
            desk.click("actAjouter");
            desk.fill({{"edtExp2", "<b>50%"}});
            office.choose("cboNegation", 1);

            office.goToField("clVille");
            desk.press(Qt::Key_Insert, Qt::ControlModifier | Qt::ShiftModifier);
            desk.fill({{"edtExp2", "Soria"}});
            office.click(office.tree("dxtFilters"), 4);
            office.choose("cboBooleanOperator", boOr);
            desk.fill({{"edtExp2", "Lugo"}});

            desk.click("actAjouter");
            office.pick("clCreaDate");
            desk.fill({{"edtExp2", "31/02/2007"}});
            QVERIFY(scriptedPrompts().takeShown().join(' ').contains("no es válida"));
            QCOMPARE(desk.text("edtExp2"), today().toString("dd/MM/yyyy"));
            office.pick("clEncoursM");
            office.choose("cboOperator", foBetween);
            desk.fill({{"edtExp2", "15"}, {"edtExp3", "1.250,5"}});
            desk.fill({{"edtExp2", "1x2"}});
            office.drag(office.tree("dxtFilters"), 5, office.tree("dxtFilters"), 1);
            office.drag(office.tree("dxtFilters"), 3, office.tree("dxtFilters"), 4);
            desk.picture("filter-editor");
            const QStringList lines = office.lines("dxtFilters").split('|');
            QVERIFY2(lines[1].endsWith("15 y 1250,5") && lines[2].endsWith("<b>50%, no se cumple") &&
                         lines[3] == ".y Grupo de condiciones" && lines[5].startsWith("..o "),
                     qPrintable(lines.join('\n')));
            scriptedPrompts().answers = {Answer::Yes}; // without the 1x2
            office.saveAs("Norte");
        };
        office.inProperties(Filters, [&] {
            office.inEditor("actFilterAdd", buildFilter);
            desk.focus("tlsFilters");
            for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Space, Qt::Key_Right, Qt::Key_Space})
                desk.press(key);
            scriptedPrompts().typed = {"Sur"};
            desk.click("actFilterRename");
            desk.picture("properties-filters");

            office.turnTo(Orders);
            office.inEditor("actOrderAdd", [&] {
                office.goToField("clNotes");
                QVERIFY(!desk.offers("actAdd"));
                office.pick("clNom");
                desk.front<QWidget>().findChildren<QRadioButton *>().last()->click();
                desk.picture("order-editor");
                office.saveAs("Z a A");
            });
            office.click(office.tree("tlsOrders"), 0, 1);
            desk.click("btnOk");
        });
        QCOMPARE(office.reopen().ListProperties().DefaultFilter(), "Sur.emu");
        QCOMPARE(office.keys(), "C3 C2");

        office.inProperties(Filters, [&] {
            desk.click("actFilterDelete");
            desk.click("btnApply");
            desk.click("btnCancel");
        });
        QCOMPARE(office.keys(), "C1 C4 C3 C2");
    }

    void showingAFilterNeverChangesIt()
    {
        Office office;
        Desk &desk = office.desk;
        Office::saveFilter("Base.EMS", [](TFilterPredicates &all) {
            all.AddPredicate("clNom", "a", foEndWith, {}, boOr);
            all.AddPredicate("clEncoursM", "1;2", foIn);
            all.AddPredicate("clEncoursM", "0.123456");
            all.AddPredicate("clType", "?");
            all.AddPredicate("clModiDate", "ayer");
        });
        const auto browse = [&] {
            for (int line = 1; line <= 5; ++line) {
                office.click(office.tree("dxtFilters"), line);
                if (desk.control("edtExp2").isEnabled())
                    desk.focus("edtExp2");
            }
        };
        office.open();
        office.inProperties(Filters, [&] {
            QVERIFY(!desk.offers("actFilterDelete") && !desk.offers("actFilterRename"));
            office.inEditor("actFilterEdit", [&] {
                browse();
                QVERIFY(!desk.control("btnOk").isEnabled() && !desk.offers("actSupprimer"));
            });
            office.inEditor("actFilterDupplicate", [&] {
                browse();
                office.saveAs("Copia");
            });
        });
        QCOMPARE(readFile(Office::filters().find("copia.emu")), readFile(Office::filters().find("base.ems")));
    }

    void aFolderThatTakesNoFileIsTold()
    {
        Office office;
        Desk &desk = office.desk;
        const QString folder = DefinitionFolder(DefinitionKind::Order, Customers).path();
        ForceFolders(folderOf(folder));
        writeFile(folder, "a file in its place");
        office.open();
        office.inProperties(Orders, [&] {
            office.inEditor("actOrderAdd", [&] {
                office.saveAs("Vacía");
                QVERIFY(scriptedPrompts().takeShown().join(' ').contains("No se ha podido guardar"));
                QFile::remove(folder);
                office.saveAs("Vacía");
            });
            QCOMPARE(office.lines("tlsOrders"), "Vacía");

            office.click(office.tree("tlsOrders"), 0, 1);
            writeFile(GetAppOptions().GetPathForm(), "the same for the settings");
            scriptedPrompts().reset();
            desk.click("btnOk");
            QCOMPARE(scriptedPrompts().takeShown().size(), 1);
            desk.click("btnCancel");
        });
        QCOMPARE(desk.front<TfrmNDList>().ListProperties().DefaultOrder(), "");
    }

    void aBadFileIsToldAndTheListOpens_data()
    {
        QTest::addColumn<QString>("table");
        QTest::addColumn<QString>("field");
        QTest::addColumn<int>("keptPercent");
        QTest::newRow("cut") << "Client"
                             << "clNom" << 60;
        QTest::newRow("empty") << "Client"
                               << "clNom" << 0;
        QTest::newRow("of another list") << "Article"
                                         << "arID" << 100;
        QTest::newRow("a field that has gone") << "Client"
                                               << "clGone" << 100;
    }

    void aBadFileIsToldAndTheListOpens()
    {
        QFETCH(QString, table);
        QFETCH(QString, field);
        QFETCH(int, keptPercent);
        Office office;
        TListTemplate bad(table);
        bad.Columns().Add(field);
        bad.Filter().Predicates().AddPredicate(field, "x");
        bad.Order().Columns().AddColumn(QualifyFieldPath(field, table));
        const auto save = [&](DefinitionKind kind, const auto &definition) {
            DefinitionFolder(kind, Customers).save("a.emu", [&](const QString &path) {
                definition.SaveToFile(path);
                const QByteArray whole = readFile(path);
                writeFile(path, whole.left(whole.size() * keptPercent / 100));
            });
            DefinitionMarks marks(kind, office.desk.front<TfrmNDList>().ListProperties());
            marks.setOffered("a.emu", true);
            marks.setDefault("a.emu", true);
        };
        office.open();
        save(DefinitionKind::Columns, bad);
        save(DefinitionKind::Filter, bad.Filter());
        save(DefinitionKind::Order, bad.Order());
        QVERIFY(!office.reopen().Grid().Columns().isEmpty());
        QCOMPARE(scriptedPrompts().takeShown().size(), 3);
        QCOMPARE(office.keys(), "C1 C2 C3 C4");
    }

    void anOwnStatementThatFailsGivesWayToTheUsualColumns_data()
    {
        QTest::addColumn<QString>("sql");
        QTest::addColumn<QString>("reason");
        const QString endless = "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) ";
        QTest::newRow("faulty") << "SELECT clNom FROM Cliente"
                                << "Cliente";
        QTest::newRow("endless") << endless + "SELECT COUNT(*) AS clNom FROM n"
                                 << "cancelado";
        QTest::newRow("endless rows") << endless + "SELECT i AS clNom FROM n"
                                      << "cancelado";
        QTest::newRow("huge value") << "SELECT LENGTH(ZEROBLOB(500000000)) AS clNom"
                                    << "largo";
        // Nobody can stop one call, which tries each place of the text.
        QTest::newRow("slow search") << "SELECT INSTR(ZEROBLOB(1100000), ZEROBLOB(550000) || 'a') AS clNom"
                                     << "largo";
        QTest::newRow("slow pattern") << "SELECT HEX(ZEROBLOB(50000)) LIKE '%' || HEX(ZEROBLOB(25000)) || "
                                         "'a' AS clNom"
                                      << "largo";
        QTest::newRow("slow GLOB") << "SELECT HEX(ZEROBLOB(50000)) GLOB '*' || HEX(ZEROBLOB(20000)) || "
                                      "'a' AS clNom"
                                   << "complex";
        QTest::newRow("many joined") << endless + "SELECT GROUP_CONCAT(HEX(ZEROBLOB(10000))) AS clNom FROM "
                                                  "(SELECT i FROM n LIMIT 60)"
                                     << "largo";
        QTest::newRow("without its column") << "SELECT clID FROM Client"
                                            << "clNom";
    }

    void anOwnStatementThatFailsGivesWayToTheUsualColumns()
    {
        QFETCH(QString, sql);
        QFETCH(QString, reason);
        Office office;
        TListTemplate own("Client");
        own.Columns().Add("clNom");
        own.SetUserQuery(true);
        own.SetSQL(sql);
        DefinitionFolder(DefinitionKind::Columns, Customers).save("a.emu", [&](const QString &path) {
            own.SaveToFile(path);
        });
        office.open();
        DefinitionMarks(DefinitionKind::Columns, office.desk.front<TfrmNDList>().ListProperties())
            .setDefault("a.emu", true);
        scriptedPrompts().cancelProgress = true;
        QVERIFY(office.reopen().Grid().Columns().size() > 1);
        QCOMPARE(office.keys(), "C1 C2 C3 C4");
        const QStringList shown = scriptedPrompts().takeShown();
        QVERIFY2(shown.size() == 1 && shown[0].contains("a.emu") && shown[0].contains(reason),
                 qPrintable(shown.join('|')));
    }

    void rowsAreDraggedIntoCategories()
    {
        Office office;
        Desk &desk = office.desk;
        Office::saveFilter("Dos.emu", [](TFilterPredicates &all) {
            all.AddPredicate("clVille", "Soria");
            all.AddPredicate("clVille", "Lugo", foEqual, {}, boOr);
        });
        office.open();
        office.inProperties(General, [&] {
            for (const char *box : {"chkShowCategories", "chkShowSubCategories", "chkShowCategoriesDesc"})
                desk.click(box);
            desk.picture("properties-general");
            office.turnTo(Filters);
            office.click(office.tree("tlsFilters"), 0, 1);
            desk.click("btnOk");
        });
        const auto addUnder = [&](int line, const QString &name) {
            office.click(office.tree("CategoriesTree"), line);
            desk.inDialog([&] {
                desk.type(name + "\tLos de " + name);
                desk.picture("category");
                desk.click("btnOk");
            });
            desk.press(Qt::Key_Insert, Qt::ControlModifier);
        };
        addUnder(0, "Norte");
        addUnder(1, "Costa");
        addUnder(0, "<b>Sur");
        QCOMPARE(office.lines("CategoriesTree"), "Todas las categorías|.<b>Sur|.Norte|..Costa");
        QCOMPARE(office.keys(), "");

        TEdxTreeList &tree = office.tree("CategoriesTree");
        TEdxDBGrid &grid = desk.front<TfrmNDList>().Grid();
        office.click(tree, 0);
        office.drag(grid, 2, tree, 1);
        office.click(grid, 0);
        desk.press(Qt::Key_Down, Qt::ShiftModifier);
        {
            const StatementProbe probe(office.db().GetConnection());
            office.drag(grid, 0, tree, 3, [&] { QCOMPARE(probe.count(), 0); });
        }
        QCOMPARE(office.select("SELECT clacID FROM Client ORDER BY clID"), "0000|0000|01|-");

        TfrmNDList &list = office.reopen();
        office.click(office.tree("CategoriesTree"), 2);
        desk.press(Qt::Key_Plus);
        desk.press(Qt::Key_PageUp, Qt::ControlModifier);
        QCOMPARE(office.keys(), "C1 C2");
        QVERIFY(list.findChild<TETabControl *>()->height() > list.fontMetrics().height());
        desk.picture("list-with-categories");

        desk.inDialog([&] { desk.press(Qt::Key_Return); });
        desk.click("actAppend");
        QCOMPARE(desk.front<TfrmNDForm>().objectAs().field("clacID").GetAsString(), "00");
        desk.front().CancelEdit();
        list.Show();
        office.click(office.tree("CategoriesTree"), 3);
        desk.press(Qt::Key_Delete, Qt::ControlModifier);
        QCOMPARE(list.GetSelectedCategory(), "00");
        QCOMPARE(office.select("SELECT clacID FROM Client ORDER BY clID"), "00|00|01|-");
    }

    void filingNeedsTheRightToModify()
    {
        Office office;
        AppendCategory(Customers, {.name = "Norte"});
        TfrmNDList &list = office.open();
        list.SetShowCategories(true);
        office.desk.settle();
        TAppUser &user = office.db().GetAppUser();
        const QScopedValueRollback clerk(user.UserCode, QString("BEA"));
        user.Rights().FindByID(FindNavigatorClass(RecordType::Customer)->RightsType)->Value = RightBit::View;
        office.drag(list.Grid(), 0, office.tree("CategoriesTree"), 1);
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);
        QCOMPARE(office.select("SELECT COUNT(clacID) FROM Client"), "0");
    }

    void aNewPaymentGetsTheCategory()
    {
        Office office;
        constexpr int Payments = Screen::listOf(RecordType::CustomerPayment);
        AppendCategory(Payments, {.name = "Caja"});
        office.open(Payments).SetShowCategories(true);
        office.desk.settle();
        office.click(office.tree("CategoriesTree"), 1);
        office.desk.click("actAppend");
        QCOMPARE(office.desk.front<TfrmNDForm>().objectAs().field("rgacID").GetAsString(), "00");
        office.desk.front().CancelEdit();
    }

    void whoMayNotSeeCustomersWorksWithHisColumnSets()
    {
        Office office;
        office.article("NAIL");
        for (const char *customer : {"C1", "C4"})
            office.invoice(customer, {{"NAIL", 3, "20.00"_eur}});
        const QString customer = "\\PceVenEnt.veTiersID\\Client.", town = customer + "clVille",
                      family = customer + "clfcID\\FamCli.fcLib";
        TListTemplate mine("PceVenEnt");
        for (const QString &path : {QString("veNom"), town, family})
            mine.Columns().Add(path);
        mine.FindColumn(town)->SetGroupIndex(1);
        mine.FindColumn(town)->SetOrder(soDescending);
        TFilterTemplate inSoria("PceVenEnt");
        inSoria.Predicates().AddPredicate(town, "Soria");
        const DefinitionFolder columns(DefinitionKind::Columns, Screen::SalesDocuments);
        columns.save("mine.emu", [&](const QString &path) { mine.SaveToFile(path); });
        DefinitionFolder(DefinitionKind::Filter, Screen::SalesDocuments)
            .save("soria.emu", [&](const QString &path) { inSoria.SaveToFile(path); });
        const QByteArray saved = readFile(columns.find("mine.emu"));
        TListProperties &settings = office.open(Screen::SalesDocuments).ListProperties();
        settings.SetDefaultColumns("mine.emu");
        settings.SetFilters({"soria.emu"});
        settings.SetDefaultFilter("soria.emu");

        const auto shown = [&] {
            office.reopen(Screen::SalesDocuments);
            return office.desk.rows();
        };
        QCOMPARE(shown(), "O'Neil,Soria,Nacionales");
        const OtherUser bea("203=0");
        QCOMPARE(shown(), "O'Neil,Nacionales|Dani,Vecinos");
        office.desk.picture("sales-without-customers");
        QCOMPARE(readFile(columns.find("mine.emu")), saved);

        const TListTemplate &list = *office.desk.front<TfrmNDList>().ListTemplate();
        QVERIFY(SearchField::of(*list.FindColumn(town)).operators.isEmpty());
        TEdxTreeListDico fields;
        fields.SetDictionary(&office.db().GetDictionary());
        fields.SetTable("PceVenEnt");
        QVERIFY(!fields.FindNode(town) && fields.FindNode(family));

        // What a list shows by itself is for everybody.
        office.payment("C1", 5);
        const TfrmNDList &payments = office.reopen(Screen::listOf(RecordType::CustomerPayment));
        QCOMPARE(payments.currentValue("\\Reglement.rgTiersID\\Client.clNom"), "O'Neil");
    }

    void everyOfferedFieldCanBeShownFilteredAndSorted()
    {
        Office office;
        for (const TroDicoTable *table : office.db().GetDictionary().Tables()) {
            TEdxTreeListDico fields;
            fields.SetDictionary(&office.db().GetDictionary());
            fields.SetTable(table->Name());
            for (RowNode *branch = fields.rows().Item(0); branch; branch = branch->GetNext()) {
                if (!fields.IsTableNode(branch) || branch->Level() > 1)
                    continue;
                branch->SetExpanded(true);
                TListTemplate list(table->Name());
                addHiddenKeyColumns(list);
                for (const RowNode *field = branch->Item(0); field && !fields.IsTableNode(field);
                     field = field->GetNextSibling()) {
                    showColumn(list, fields.GetNodePath(field));
                    setConditionField(*list.Filter().Predicates().Add(), fields.GetNodePath(field));
                    list.Order().Columns().AddColumn(fields.GetNodePath(field));
                }
                const QString failure = errorOf([&] { office.db().CreateDataSet()->open(list.query()); });
                QVERIFY2(failure.isEmpty(), qPrintable(fields.GetNodePath(branch) + ": " + failure));
            }
        }
    }

    void everyListKeepsItsCommandsWithOneColumn()
    {
        Office office;
        office.article("NAIL");
        office.pay(office.invoice("C1", {{"NAIL", 3, "20.00"_eur}}), "5.00"_eur);
        provideChart(office);
        scriptedPrompts().reset();
        const auto commandsOf = [](TfrmNDList &list) {
            QStringList offered{list.GetKey().toString(), QString::number(list.GetRecordFormId())};
            updateActions();
            for (const TEAction *action : list.ActionList().Actions()) {
                if (action->isEnabled())
                    offered << action->objectName();
            }
            return offered;
        };
        for (const NavigatorClass *type : GetNavigatorClassList()) {
            auto *list = Screen::isList(type->FormId) ? OpenNavigator<TfrmNDList>(type->FormId) : nullptr;
            if (!list || !list->ListTemplate())
                continue;
            const QStringList before = commandsOf(*list);
            TListTemplate sparse(list->ListTemplate()->MasterTable());
            sparse.AddTableColumns(true, false, false);
            while (sparse.Columns().Count() > 1)
                sparse.Columns().Delete(0);
            DefinitionFolder(DefinitionKind::Columns, type->FormId).save("one.emu", [&](const QString &path) {
                sparse.SaveToFile(path);
            });
            list->ListProperties().SetDefaultColumns("one.emu");
            list->ListProperties().SetShowCategories(true);
            closeNavigators();

            TfrmNDList &narrow = office.open(type->FormId);
            narrow.grab();
            QCOMPARE(narrow.Grid().Columns().size(), 1);
            QCOMPARE(commandsOf(narrow), before);
            if (narrow.CanEdit())
                QVERIFY(narrow.Edit());
            QVERIFY(closeNavigators());
            QCOMPARE(scriptedPrompts().takeShown().join(' '), "");
        }
    }
};

TARVOS_TEST(ListEditorsTest)
#include "ListEditorsTest.moc"
