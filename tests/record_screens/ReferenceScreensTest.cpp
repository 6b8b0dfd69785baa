#include "controls/panels/PagesAndStatusBar.h"
#include "record_screens/articles/ArticleList.h"
#include "record_screens/reference_tables/ReferenceForms.h"
#include "record_screens/reference_tables/ReferenceLists.h"
#include "screens/windows/RelatedScreens.h"
#include "tests/documents/StockShop.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

#include <QCheckBox>
#include <QScopeGuard>

namespace {

struct Office : StockShop {
    Office()
    {
        registerReferenceForms();
        registerReferenceLists();
        RegisterNavigatorClass<TfrmNDLArticle>();
    }
    TfrmNDList &openList(int recordId) { return desk.open<TfrmNDList>(Screen::listOf(recordId)); }

    Desk desk;
};

class HistoryWindow : public TfrmNavigator, public IHistoryScreen {
public:
    static constexpr int FormId = Screen::CustomerHistory;
    void setHistoryFilter(const HistoryFilter &given) override { filter = given; }
    HistoryFilter filter;
};

} // namespace

class ReferenceScreensTest : public QObject {
    Q_OBJECT
private slots:
    void init() { scriptedPrompts().reset(); }

    void aRecordIsAddedFromItsList_data()
    {
        QTest::addColumn<int>("screen");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("row");
        QTest::newRow("unit") << RecordType::Unit << "kg\nKilo\n3\n"
                              << "KG,Kilo,3";
        QTest::newRow("country") << RecordType::Country << "pt\nPortugal\n"
                                 << "PT,Portugal";
        QTest::newRow("province") << RecordType::Province << "05\nÁvila\n920\nES\n"
                                  << "05,Ávila,España";
        QTest::newRow("post code") << RecordType::PostCode << "28001\nMadrid\n28\nES\n"
                                   << "28001,Madrid,Madrid,España";
        QTest::newRow("article family") << RecordType::ArticleFamily << "fe\nHierros\n"
                                        << "FE,Hierros";
        QTest::newRow("customer family") << RecordType::CustomerFamily << "vip\nBuenos\n"
                                         << "VIP,Buenos";
        QTest::newRow("supplier family") << RecordType::SupplierFamily << "nac\nNacionales\n"
                                         << "NAC,Nacionales";
        QTest::newRow("title") << RecordType::Title << "Excmo.\n"
                               << "Excmo.";
        QTest::newRow("location") << RecordType::Location << "a1\nPasillo\n"
                                  << "A1,Pasillo";
        QTest::newRow("bank") << RecordType::Bank << "01\nCaja\n"
                              << "01,Caja,";
    }

    void aRecordIsAddedFromItsList()
    {
        QFETCH(int, screen);
        QFETCH(QString, typed);
        QFETCH(QString, row);
        Office office;
        Desk &desk = office.desk;
        office.openList(screen);
        desk.click("actAppend");
        desk.type(typed);
        desk.picture(QString("typed-") + QTest::currentDataTag());
        desk.press(Qt::Key_F8);
        QCOMPARE(scriptedPrompts().takeShown(), {});
        QVERIFY2(desk.rows().split('|').contains(row), qPrintable(desk.rows()));
    }

    void aRefusalLeadsToItsField()
    {
        Office office;
        Desk &desk = office.desk;
        desk.open(RecordType::Country, {.append = true});
        for (const char *missingOrTaken : {"", "ES"}) {
            desk.fill({{"paID", missingOrTaken}, {"paPays", "Jauja"}});
            desk.press(Qt::Key_F8);
            QCOMPARE(desk.focused(), "paID");
        }
        desk.fill({{"paID", "JA"}});
        desk.press(Qt::Key_F8);
    }

    void aStoredPostCodeKeepsItsCode()
    {
        Office office;
        office.insert("CodePost", {{"cpID", 0}, {"cpCode", "28001"}, {"cpVille", "Madrid"}});
        office.openList(RecordType::PostCode);
        office.desk.press(Qt::Key_Return);
        QCOMPARE(office.desk.text("cpCode"), "28001");
        QVERIFY(!office.desk.control("cpCode").isEnabled());
    }

    void aUsedFamilyStays()
    {
        Office office;
        office.insert("FamCli", {{"fcID", "VIP"}, {"fcLib", "Buenos"}});
        office.customer("ANA", {{"clfcID", "VIP"}});
        office.openList(RecordType::CustomerFamily);
        scriptedPrompts().answers = {Answer::Yes};
        office.desk.click("actDelete");
        QVERIFY2(scriptedPrompts().shown.last().contains("cliente", Qt::CaseInsensitive),
                 qPrintable(scriptedPrompts().shown.join('|')));
        QCOMPARE(office.desk.rows(), "VIP,Buenos");
    }

    void aUsedUnitStays()
    {
        Office office;
        office.insert("Unite", {{"unID", "KG"}, {"unLib", "Kilo"}, {"unDecimal", 3}});
        office.insert("Unite", {{"unID", "L"}, {"unLib", "Litro"}, {"unDecimal", 2}});
        office.article("NAIL", {{"arUniteVe", "KG"}});
        office.openList(RecordType::Unit);
        for (const Qt::Key toRow : {Qt::Key_Up, Qt::Key_Down}) {
            office.desk.press(toRow);
            scriptedPrompts().answers = {Answer::Yes};
            office.desk.click("actDelete");
        }
        QCOMPARE(office.desk.rows(), "KG,Kilo,3");
    }

    void theBankFormFollowsTheOptions()
    {
        Office office;
        office.desk.open(RecordType::Bank, {.append = true});
        QCOMPARE(office.desk.control<QCheckBox>("bqPrincipale").checkState(), Qt::Unchecked);
        const auto *pages = office.desk.front().findChild<TEPageControl *>();
        QVERIFY(!pages->isTabVisible(1));
        office.setParameter("soModifCpte", true);
        SendMessageToAllForms(WM_OPTIONSCHANGED{});
        QVERIFY(pages->isTabVisible(1));
        office.desk.focus("bqJournal");
        office.desk.picture("bank-accounts");
    }

    void dormantArticlesHaveTheirTabOnRequest()
    {
        Office office;
        office.article("CLAVO");
        office.article("YUGO", {{"arSommeil", true}});
        TfrmNDList &list = office.openList(RecordType::Article);
        const auto codes = [&] { return office.desk.rows().remove(QRegularExpression(",[^|]*")); };
        QCOMPARE(codes(), "CLAVO|YUGO");

        office.setParameter("soNAffSommeil", true);
        SendMessageToAllForms(WM_OPTIONSCHANGED{});
        QCOMPARE(codes(), "CLAVO");
        list.SetFilterId(1);
        QCOMPARE(codes(), "YUGO");
        office.desk.picture("articles-dormant");
    }

    void anArticleChangesItsCode()
    {
        Office office;
        Desk &desk = office.desk;
        office.article("CLAVO");
        office.article("MAZO");
        office.openList(RecordType::Unit);
        const TfrmNDList &list = office.openList(RecordType::Article);
        desk.inDialog([&] {
            desk.type("punta");
            desk.picture("recode");
            desk.click("btnOk");
        });
        desk.click("actChangeCode");
        QCOMPARE(office.select("SELECT arID FROM Article ORDER BY arID"), "MAZO|PUNTA");
        QCOMPARE(list.GetKey(), "PUNTA");
        QCOMPARE(desk.captions(), {"Artículos"});
    }

    void aFamilyOpensItsHistory()
    {
        Office office;
        office.insert("FamArt", {{"faID", "FE"}, {"faLib", "Hierros"}});
        RegisterNavigatorClass<HistoryWindow>();
        const auto unregister = qScopeGuard([] { UnregisterNavigatorClass(classOf<HistoryWindow>()); });
        office.openList(RecordType::ArticleFamily);
        office.desk.click("actNavHistorique");
        QCOMPARE(office.desk.front<HistoryWindow>().filter.articleFamily, "FE");
    }
};

TARVOS_TEST(ReferenceScreensTest)
#include "ReferenceScreensTest.moc"
