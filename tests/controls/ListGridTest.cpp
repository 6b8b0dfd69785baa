#include "controls/grids/ListGrid.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/ControlSetup.h"
#include "controls/grids/EditableTreeList.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/files/Files.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Clock.h"
#include "tests/business/SampleObjects.h"
#include "tests/controls/Dragging.h"
#include "tests/platform/Office.h"
#include "tests/support/Test.h"
#include "tests/widgets/Keyboard.h"
#include "widgets/Look.h"
#include "widgets/grid/GroupPanel.h"

#include <QHBoxLayout>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QToolTip>
#include <QXmlStreamReader>

namespace {

/// A list of customers in three towns; customer n owes n euros and ten cents.
struct Customers {
    explicit Customers(int count)
    {
        const QStringList towns{"Ávila", "León", "Soria"};
        company.db().transaction([&] {
            for (int n = 0; n < count; ++n)
                company.db().execute("INSERT INTO Client (clID, clNom, clVille, clSolde, clType, clBloque, "
                                     "clCreaDate, clNotes) "
                                     "VALUES (?,?,?,?,'C',?,?,?)",
                                     {QString("C%1").arg(n, 4, 10, QChar('0')),
                                      QString("Ferretería <Núñez> e Hijos %1").arg(n), towns[n % 3],
                                      toValue(n + "0.10"_eur), n % 4 == 0,
                                      toValue(QDate(2024, 3, 5).addDays(n)),
                                      PlainTextToRtf("Entregar por la mañana", "Arial", 9)});
        });
        for (const char *field :
             {"clID", "clNom", "clVille", "clType", "clBloque", "clCreaDate", "clNotes", "clSolde"})
            list.Columns().Add(field);
        list.FindColumn("clSolde")->SetSummaryType(lstSum);
        list.Order().Columns().AddColumn("\\Client.clID");
        grid.SetDataSet(rows.get());
        grid.SetOptions({.MultiSelect = true, .ShowGroupPanel = true});
        grid.resize(900, 420);
    }

    void open()
    {
        CHECK_INVARIANT(company.db().OpenListDataSet(*rows, list));
        SetupGridFromTemplate(list, grid);
        ApplyTemplateOrder(list, grid);
        activate(grid);
    }
    QString current() const { return valueAs<QString>(rows->value("clID")); }

    TestCompany company;
    TListTemplate list{"Client"};
    std::unique_ptr<TEADODataSet> rows = company.db().CreateDataSet();
    TEdxDBGrid grid;
};

/// A grid on rows in memory, whose texts would break a careless export.
struct Awkward {
    explicit Awkward(int count)
    {
        QList<QVariantList> values{{"=\"a\";<b>&\nñ", toValue("-1234.5"_eur), wallTime({2024, 3, 5}), true}};
        for (int n = 1; n < count; ++n)
            values << QVariantList{QString::number(n), nullValue(), nullValue(), false};
        rows.open({{"name", ColumnType::Text},
                   {"sum", ColumnType::Money},
                   {"day", ColumnType::DateTime},
                   {"paid", ColumnType::Boolean}},
                  values);
        grid.SetDataSet(&rows);
        grid.CreateDefaultColumns();
    }

    TEADODataSet rows;
    TEdxDBGrid grid;
};

} // namespace

class ListGridTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        sample::registerRooms();
    }
    void cleanup() { QCOMPARE(scriptedPrompts().takeShown(), QStringList()); }

    void keysMoveAndSelectWithoutLoadingTheList()
    {
        Customers list(3000);
        list.open();
        press(Qt::Key_Down);
        press(Qt::Key_End, Qt::ShiftModifier);
        list.grid.grab();
        QCOMPARE(list.current(), "C2999");
        QCOMPARE(list.grid.SelectedCount(), 2999);
        QVERIFY(list.rows->rowsHeld() < 1000);

        press(Qt::Key_Home);
        press(Qt::Key_Down, Qt::ControlModifier);
        press(Qt::Key_Down, Qt::ControlModifier);
        press(Qt::Key_Space, Qt::ControlModifier);
        QTest::mouseClick(list.grid.viewport(), Qt::LeftButton, Qt::ControlModifier,
                          list.grid.cellRect(5, 1).center());
        QCOMPARE(list.grid.SelectedRows(), QList({0, 2, 5}));
        QCOMPARE(list.grid.FocusedColumn()->FieldName, "clNom");

        for (const int selected : {3000, 0, 3000}) {
            press(Qt::Key_A, Qt::ControlModifier);
            QCOMPARE(list.grid.SelectedCount(), selected);
        }
    }

    void theFirstPictureDoesNotWaitForTheCount()
    {
        Customers list(3000);
        list.open();
        const auto openAgain = [&] {
            CHECK_INVARIANT(list.company.db().OpenListDataSet(*list.rows, list.list));
            list.rows->locate("clID", "C0500");
            list.grid.grab();
            CHECK_INVARIANT(!list.rows->isCounted());
        };
        press(Qt::Key_End);
        openAgain();
        const int top = list.grid.topLine();
        QTRY_COMPARE(list.grid.lineCount(), 3000);
        QCOMPARE(list.grid.topLine(), top);
        QCOMPARE(list.grid.SelectedRows(), QList({500}));

        // Who is quicker than the count reaches the true end all the same.
        openAgain();
        press(Qt::Key_End);
        QCOMPARE(list.current(), "C2999");
        openAgain();
        press(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(list.grid.SelectedCount(), 3000);
    }

    void theSelectionStaysOnItsRecordsWhileAColleagueWorks()
    {
        Customers list(3500);
        list.open();
        const auto selected = [&] {
            QStringList keys;
            for (const int row : list.grid.SelectedRows())
                keys << valueAs<QString>(list.rows->key(row));
            return keys.join(',');
        };
        const auto colleague = list.company.colleague();
        list.rows->locate("clID", "C0010");
        for (int step = 0; step < 3; ++step)
            press(Qt::Key_Down, Qt::ShiftModifier);

        // The user scrolls away, to rows that are no longer where the count had put them.
        colleague->execute("DELETE FROM Client WHERE clID<'C0005' OR clID='C0011' OR clID LIKE 'C15%'");
        colleague->execute("INSERT INTO Client (clID, clNom) VALUES ('C0012B', 'Nuevo')");
        for (const int top : {3400, 2500, 1500}) {
            list.grid.setTopLine(top);
            list.grid.grab();
        }
        const QVariant onTop = list.rows->key(1500);
        QTRY_COMPARE(list.rows->rowCount(), 3395);
        QCOMPARE(selected(), "C0010,C0012,C0013");
        QCOMPARE(list.current(), "C0013");
        QCOMPARE(list.rows->key(list.grid.topLine()), onTop);

        // Shift+End takes all keys, and still begins at the record where the selection began.
        CHECK_INVARIANT(list.company.db().OpenListDataSet(*list.rows, list.list));
        list.rows->locate("clID", "C0013");
        colleague->execute("DELETE FROM Client WHERE clID<'C0010'");
        press(Qt::Key_End, Qt::ShiftModifier);
        QVERIFY(selected().startsWith("C0013,C0014,") && selected().endsWith(",C3499"));
        QCOMPARE(list.grid.SelectedCount(), 3387);
    }

    void readingAllKeysCanBeCancelled()
    {
        Customers list(3);
        list.company.db().execute(
            "INSERT INTO Client (clID, clNom) WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL"
            " SELECT i+1 FROM n WHERE i<25000) SELECT 'X'||i, 'Uno' FROM n");
        list.open();
        const QScopedValueRollback cancelling(scriptedPrompts().cancelProgress, true);
        press(Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(list.grid.SelectedRows(), QList({0}));
        list.grid.SetGrouping({"clVille"});
        QVERIFY(list.grid.Grouping().isEmpty());
        QTRY_COMPARE(list.grid.lineCount(), 25003);
        QCOMPARE(list.current(), "C0000");
    }

    void aRefreshKeepsTheUsersPlace()
    {
        Customers list(300);
        list.open();
        list.rows->locate("clID", "C0200");
        list.grid.setTopLine(195);
        QVERIFY(list.company.db().OpenListDataSet(*list.rows, list.list));
        list.rows->locate("clID", "C0200");
        QCOMPARE(list.grid.topLine(), 195);
        QCOMPARE(list.grid.SelectedRows(), QList({200}));

        list.rows.reset();
        QCOMPARE(list.grid.lineCount(), 0);
        press(Qt::Key_Down);
        list.grid.grab();
    }

    void theTemplateShapesTheGrid()
    {
        Customers list(40);
        list.list.FindColumn("clID")->SetFixed(lftRight);
        list.list.FindColumn("clNom")->SetFixed(lftLeft);
        list.list.FindColumn("clNom")->SetWidth(150);
        list.list.FindColumn("clNom")->SetBold(true);
        list.list.FindColumn("clNotes")->SetPreview(true);
        list.list.SetPreviewLines(1);
        list.list.Order().Columns().AddColumn("\\Client.clSolde", soNone);
        list.grid.resize(700, 420);
        list.open();

        TEdxDBGrid &grid = list.grid;
        QCOMPARE(grid.Columns().first().FieldName + ' ' + grid.Columns().last().FieldName, "clNom clID");
        QCOMPARE(grid.ColumnByFieldName("clType")->Kind, GridColumnKind::Image);
        QCOMPARE(grid.ColumnByFieldName("clSolde")->Sorted, ColumnSort::Descending);
        QCOMPARE(grid.footerText(*grid.ColumnByFieldName("clSolde")), "784,00");
        const QRect fixed = grid.cellRect(0, 0), scrolling = grid.cellRect(0, 1);
        grid.SetFocusedColumn("clSolde");
        QCOMPARE(grid.cellRect(0, 0), fixed);
        QVERIFY(grid.cellRect(0, 1).left() < scrolling.left());
        QApplication::processEvents();
        keepPicture(grid, "grid-bands");

        QMouseEvent hover(QEvent::MouseMove, fixed.center(), grid.mapToGlobal(fixed.center()), {}, {}, {});
        QApplication::sendEvent(grid.viewport(), &hover);
        QVERIFY(QToolTip::text().contains("&lt;Núñez&gt; e Hijos 0"));

        list.list.Columns().Add("clTel");
        QVERIFY(errorOf([&] { SetupGridFromTemplate(list.list, grid); }).contains("clTel"));
        QCOMPARE(grid.Columns().size(), 7);
    }

    void theColumnsFillTheView()
    {
        Customers list(5);
        list.open();
        TEdxDBGrid &grid = list.grid;
        constexpr int Name = 1, Town = 2, Last = 7;
        const auto widthAt = [&](int column, int width) {
            grid.resize(width, 420);
            QApplication::processEvents();
            return grid.cellRect(0, column).width();
        };
        const auto fills = [&] { return grid.cellRect(0, Last).right() + 1 == grid.viewport()->width(); };
        const int town = widthAt(Town, 2200), name = widthAt(Name, 2200);
        QVERIFY(fills() && name > town);
        QVERIFY(widthAt(Name, 1400) < name && fills());
        QVERIFY(widthAt(Name, 300) > 100 && grid.horizontalScrollBar()->maximum() > 0);

        // A width of the user's own stays; the border follows his mouse, and then the others make room.
        QCOMPARE(widthAt(Name, 2200), name);
        QWidget &header = *grid.findChildren<QHeaderView *>()[1]->viewport();
        const auto drag = [&](int column, int by) {
            const QPoint border(grid.cellRect(0, column).right() - header.parentWidget()->x(), 8);
            dragMouse(header, border, header, border + QPoint(by, 0));
        };
        drag(Town, 60);
        QCOMPARE(widthAt(Town, 2200), town + 60);
        QCOMPARE(widthAt(Name, 2200), name - 60);
        drag(Name, -100);
        QCOMPARE(widthAt(Name, 2300), name - 160);
        QCOMPARE(widthAt(Town, 1200), town + 60);
    }

    void headersAreClickedAndDraggedToGroup()
    {
        Customers list(9);
        list.grid.resize(1250, 440);
        list.open();
        TEdxDBGrid &grid = list.grid;
        QHeaderView &header = *grid.findChildren<QHeaderView *>()[1];
        auto &panel = dynamic_cast<GroupPanel &>(*grid.childAt(20, 10));
        const QPoint town(header.sectionViewportPosition(2) + 30, 8);
        QString clicked;
        grid.OnColumnClick = [&](const GridColumn &column) { clicked += column.FieldName; };
        QTest::mouseClick(header.viewport(), Qt::LeftButton, {}, town);
        dragMouse(*header.viewport(), town, panel, {200, 10});
        QCOMPARE(clicked, "clVille");
        QCOMPARE(grid.Grouping(), QStringList{"clVille"});
        QCOMPARE(grid.lineCount(), 3 * (1 + 3 + 1));

        press(Qt::Key_Up);
        QCOMPARE(grid.SelectedCount(), 0);
        press(Qt::Key_Left);
        press(Qt::Key_Down);
        press(Qt::Key_Down);
        QCOMPARE(list.current(), "C0001");
        keepPicture(grid, "grid-groups");
        list.rows->locate("clID", "C0003");
        QApplication::processEvents();
        QCOMPARE(grid.lineCount(), 15);

        grid.SetGrouping({"clVille", "clBloque"});
        press(Qt::Key_End);
        QCOMPARE(list.rows->currentRow(), 8);
        QCOMPARE(grid.lineCount(), 9 + 2 * (3 + 6));
        dragMouse(panel, panel.tagRect(0).center(), *grid.viewport(), {50, 50});
        QCOMPARE(grid.Grouping(), QStringList{"clBloque"});
    }

    void rowsAreDraggedToATree()
    {
        QWidget window;
        Awkward list(5);
        TEdxTreeList tree;
        tree.rows().AddColumn("category");
        const RowNode *category = tree.rows().Add();
        auto *layout = new QHBoxLayout(&window);
        layout->addWidget(&list.grid);
        layout->addWidget(&tree);
        activate(window);
        list.grid.Draggable = true;
        QList<int> filed;
        tree.OnDragOver = [&](CellView &source, RowNode *target) { return &source == &list.grid && target; };
        tree.OnDragDrop = [&](CellView &, RowNode *target) {
            QCOMPARE(target, category);
            filed << list.grid.SelectedRows();
        };
        dragMouse(*list.grid.viewport(), list.grid.cellRect(2, 0).center(), *tree.viewport(), {20, 100});
        dragMouse(*list.grid.viewport(), list.grid.cellRect(3, 0).center(), *tree.viewport(), {20, 12});
        QCOMPARE(filed, QList({3}));
    }

    void exportsEscapeTheirValues()
    {
        const Awkward list(2);
        list.grid.SaveToText("list.txt");
        QCOMPARE(QString(readFile("list.txt").mid(3)),
                 "\"name\";\"sum\";\"day\";\"paid\"\r\n"
                 "\"=\"\"a\"\";<b>&\nñ\";\"-1.234,50\";\"05/03/2024\";\"Sí\"\r\n"
                 "\"1\";\"\";\"\";\"No\"\r\n");
        list.grid.SaveToHTML("list.htm", ExportedRows::Selected);
        const QString html = readFile("list.htm");
        QVERIFY(html.contains("<td>=&quot;a&quot;;&lt;b&gt;&amp;<br>ñ</td>") && html.count("<tr>") == 2);

        list.grid.SaveToXML("list.xml");
        QXmlStreamReader xml(readFile("list.xml"));
        QStringList values;
        while (!xml.atEnd()) {
            if (xml.readNext() == QXmlStreamReader::StartElement && xml.name() == u"field")
                values << xml.readElementText();
        }
        QVERIFY(!xml.hasError());
        QCOMPARE(values.join('|'), "=\"a\";<b>&\nñ|-1234.5|2024-03-05|1|1|0");
    }

    void aLongExportGoesOnInAFurtherSheetOrLeavesNothing()
    {
        const Awkward list(65540);
        scriptedPrompts().cancelProgress = true;
        QVERIFY_THROWS_EXCEPTION(EAbort, list.grid.SaveToExcel("list.xls"));
        QVERIFY(!QFile::exists("list.xls"));
        scriptedPrompts().reset();

        if (!hasOffice())
            QSKIP("LibreOffice is not installed");
        list.grid.SaveToExcel("list.xls");
        QVERIFY(convertWithOffice("list.xls", AllSheetsAsCsv));
        QVERIFY(readFile("list-Hoja 1.csv").contains("|-1,234.50|05/03/2024|Sí"));
        const QStringList second = QString(readFile("list-Hoja 2.csv")).trimmed().split('\n');
        QCOMPARE(second.first(), "name|sum|day|paid");
        QCOMPARE(second[1] + ' ' + second.last(), "65535|||No 65539|||No");
    }

    void lookUpButtonsFollowTheirUse()
    {
        TEButtonEdit edit;
        TEListEdit choice;
        for (IEButtonControl *control : std::initializer_list<IEButtonControl *>{&edit, &choice}) {
            const EditButtons &buttons = control->GetButtons();
            const auto last = control == &edit ? EditButtons::Glyph : EditButtons::DropDown;
            for (const bool listOnly : {false, false, true}) {
                QVERIFY(SetLookupButtons(dynamic_cast<QObject *>(control), listOnly));
                QCOMPARE(buttons.count(), listOnly ? 1 : 2);
                QCOMPARE(buttons.defaultIndex(), buttons.count() - 1);
                QCOMPARE(buttons.kind(buttons.count() - 1), last);
            }
        }
    }
};

TARVOS_TEST(ListGridTest)
#include "ListGridTest.moc"
