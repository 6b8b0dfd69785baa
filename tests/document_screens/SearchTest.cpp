#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/grids/ListGrid.h"
#include "document_screens/Registration.h"
#include "document_screens/forms/DocumentForm.h"
#include "foundation/data_sets/DataSet.h"
#include "screens/lists/ListWindow.h"
#include "screens/search/FindInTreeList.h"
#include "tests/documents/TradeShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/Look.h"

namespace {

class CustomerList : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Customer);
    QString GetCaption() const override { return "Clientes"; }
    int readings = 0;

protected:
    // A joined key stands first, which must never be taken for that of the row.
    DefaultColumns defaultColumns() const override
    {
        return {
            {"clNom", "\\Client.clrpID\\Representant.rpID", "clBloque", "clRemise", "clCreaDate", "clID"}};
    }
    void InitData() override
    {
        TfrmNDList::InitData();
        addFilterTab(1, "Activos", "clBloque", {}, foIsFalse);
    }
    void OpenList() override
    {
        ++readings;
        TfrmNDList::OpenList();
    }
};

struct Office {
    Office()
    {
        registerDocumentScreens();
        registerTreeListSearch();
        RegisterNavigatorClass<CustomerList>();
        shop.customer("A", {{"clNom", "Abad"}});
        shop.customer("B", {{"clNom", "Cabrera"}, {"clRemise", 2.5}});
        shop.customer("C", {{"clNom", "ABELLÁN"}, {"clBloque", true}});
        shop.customer("D", {{"clNom", "Ábalos"}});
        shop.db().execute("UPDATE Client SET clCreaDate='2009-02-01 00:00:00' WHERE clID='D'");
        list = &desk.open<CustomerList>(CustomerList::FormId);
    }

    QString keys() const
    {
        QString keys;
        for (int row = 0; row < list->GetDataSet().rowCount(); ++row)
            keys += valueAs<QString>(list->GetDataSet().key(row));
        return keys;
    }
    void searchIn(const QString &column) { desk.control<TEImageEdit>("searchColumn").SetValue(column); }
    /// In one of the lists of a find dialog.
    void choose(const QString &name, const QString &caption)
    {
        const RowList &rows = desk.control<TEdxTreeList>(name).rows();
        desk.focus(name);
        desk.press(Qt::Key_Home, Qt::ControlModifier);
        for (int row = 0; row < rows.Count() && rows.FocusedNode()->GetAsString(rows.columns()[0]) != caption;
             ++row)
            desk.press(Qt::Key_Down);
    }

    TradeShop shop;
    Desk desk;
    CustomerList *list = nullptr;
};

} // namespace

class SearchTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        applyLook();
        scriptedPrompts().unplannedFails = true;
    }
    void init() { scriptedPrompts().reset(); }

    void twoWordsAreTypedInTheList()
    {
        Office office;
        office.shop.customer("E", {{"clNom", "Obras López"}});
        office.desk.type("obras l");
        QTRY_COMPARE(office.keys(), "E");
    }

    void typingNarrowsTheListOnce()
    {
        Office office;
        QCOMPARE(office.list->readings, 1);
        office.desk.type("ab");
        QTRY_COMPARE(office.keys(), "ACD");
        QCOMPARE(office.list->readings, 2);
        office.desk.picture("quick-search");

        office.list->SetFilterId(1);
        QCOMPARE(office.keys(), "AD");
        office.desk.control<TEImageEdit>("searchOperator").SetValueInt(foLike);
        QCOMPARE(office.keys(), "ABD");
        office.list->SetFilterId(-1);
        office.desk.type("e");
        office.desk.press(Qt::Key_Return);
        QCOMPARE(office.keys(), "C");
        for (int letter = 0; letter < 3; ++letter)
            office.desk.press(Qt::Key_Backspace);
        QTRY_COMPARE(office.keys(), "ABCD");
    }

    void eachKindOfColumnHasItsEdit()
    {
        Office office;
        const struct {
            QString column, typed, keys;
        } searches[] = {{"clRemise", "2,5", "B"},
                        {"clRemise", "0", "ABCD"},
                        {"clCreaDate", "01/02/2009", "D"},
                        {"clBloque", "S", "C"},
                        {"clID", "'", ""}};
        for (const auto &[column, typed, keys] : searches) {
            office.searchIn("clNom");
            QCOMPARE(office.keys(), "ABCD");
            office.searchIn(column);
            office.list->Grid().setFocus();
            office.desk.type(typed);
            office.desk.press(Qt::Key_Return);
            QCOMPARE(office.keys(), keys);
        }
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void findStepsThroughWhatTheListShows()
    {
        Office office;
        office.list->SetFilterId(1);
        const auto key = [&] { return valueAs<QString>(office.list->GetKey()); };
        office.desk.inDialog([&] {
            office.desk.press(Qt::Key_Return);
            QVERIFY(wasShown(564));
            office.desk.type("zz\n");
            QVERIFY(wasShown(561));
            office.desk.fill({{"value", "ab"}});
            office.desk.focus("value");
            office.desk.press(Qt::Key_Return);
            QCOMPARE(key(), "A");
            QCOMPARE(office.desk.front<QWidget>().windowTitle(), "Buscar - Coincidencias: 2");
            office.desk.picture("find");
            for (int step = 0; step < 3; ++step) {
                office.desk.press(Qt::Key_Return);
                QCOMPARE(key(), "D");
            }
            office.desk.click("actClose");
        });
        office.desk.click("actFind");

        office.list->SetFilterId(-1);
        office.list->SetKey("A");
        office.desk.click("actFindNext");
        QCOMPARE(key(), "C");

        office.list->Grid().SetFocusedColumn("clRemise");
        office.desk.inDialog([&] {
            office.choose("tlsOperators", GetFilterOperatorCaption(foBetween));
            office.desk.fill({{"value", "2,4"}, {"value2", "2,6"}});
            office.desk.click("actNext");
            office.desk.picture("find-range");
            office.desk.press(Qt::Key_Escape);
        });
        office.desk.click("actFind");
        QCOMPARE(key(), "B");
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void linesAreSearchedFromTheirForm()
    {
        Office office;
        for (const QString code : {"NAIL", "SCREW"})
            office.shop.article(code, {{"arSuiviStk", false}});
        const Doc quote = office.shop.quote("A", {{"NAIL", 1}, {"SCREW", 2}, {"NAIL", 10}, {"SCREW", 9}});
        TVyPce &document = office.desk.open<TfrmNDFPce>(quote.type, {.key = quote.key}).document();
        auto &view = office.desk.control<TEdxTreeList>("lines");
        office.desk.focus("lines");
        office.desk.inDialog([&] {
            office.choose("tlsFields", document.pl().Qte->Caption);
            office.choose("tlsOperators", GetFilterOperatorCaption(foGreater));
            office.desk.press(Qt::Key_V, Qt::AltModifier);
            office.desk.type("8\n");
            office.desk.picture("find-lines");
            office.desk.click("actClose");
        });
        office.desk.press(Qt::Key_F, Qt::ControlModifier);
        QCOMPARE(view.rows().FocusedNode()->Index(), 2);
        office.desk.press(Qt::Key_F3);
        QCOMPARE(view.rows().FocusedNode()->Index(), 3);
        office.desk.press(Qt::Key_F3);
        QVERIFY(wasShown(1024));
        QCOMPARE(view.rows().FocusedNode()->Index(), 3);
        QVERIFY(!office.desk.front().IsModified());
    }

    void aMatchInACollapsedRowIsShown()
    {
        TEdxTreeList view;
        RowList &rows = view.rows();
        const TreeColumn *name = rows.AddColumn("name");
        const TreeColumn *done = rows.AddColumn<TECheckColumn>("done");
        RowNode *parent = rows.Add();
        RowNode *child = rows.Add(parent);
        child->SetValue(name, QString("Tornillo"));
        child->SetValue(done, true);

        TSearchTreeList &search = TSearchTreeList::of(view);
        search.Criteria = {"name", foBeginWith, "TOR"};
        QCOMPARE(search.Search(FindStep::First), child);
        QVERIFY(parent->Expanded() && rows.FocusedNode() == child);
        search.Criteria = {"done", foIsFalse};
        QCOMPARE(search.Search(FindStep::Last), parent);
    }
};

TARVOS_TEST(SearchTest)
#include "SearchTest.moc"
