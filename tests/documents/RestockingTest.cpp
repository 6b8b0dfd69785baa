#include "documents/restocking/Restocking.h"
#include "documents/kinds/StockDocuments.h"
#include "foundation/options/ProductOptions.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

using enum RestockingSettings::Basis;

class RestockingTest : public QObject {
    Q_OBJECT

    std::optional<TradeShop> shop;
    QStringList account;

    /// The first tariff is the default.
    void article(const QString &code, const FieldValues &values,
                 const QList<FieldValues> &tariffs = {{{"atfoID", "ACME"}}})
    {
        const auto saved = shop->open<TVyArticle>(shop->article(code, values));
        TVyTreeListFrn &rows = saved->Tariffs();
        QVERIFY(saved->Edit());
        for (int row = 0; row < tariffs.size(); ++row) {
            for (const auto &[column, value] : tariffs[row])
                rows.Item(row)->SetValue(rows.ColumnByName(column), value);
        }
        shop->save(*saved);
    }
    void receive(const QString &code, double quantity)
    {
        const auto entry = create<TVyPceStockEnt>();
        QVERIFY(entry->Append());
        shop->addLine(*entry, {code, quantity});
        shop->save(*entry);
    }
    void addDepots(const QString &code, double minimum)
    {
        for (const int depot : {8, 9})
            shop->insert("StockDepots", {{"sdarID", code}, {"sddeID", depot}, {"sdStkMini", minimum}});
    }

    /// The lines that it would order, as "ACME,NAIL,2"; nothing is kept.
    QString ordered(const RestockingSettings &settings = {})
    {
        const Transaction undone(shop->db().GetConnection());
        account.clear();
        TWrUpdaterReapproAuto engine;
        engine.settings = settings;
        engine.OnProgress = [this](const TWrUpdaterReapproAuto::Step &step) {
            if (!step.replacesLast)
                account << step.text;
            else if (!step.text.isEmpty())
                account.last() = step.text;
        };
        return engine.Run() ? shop->select("SELECT aeTiersID,alarID,alQte FROM PceAchEnt JOIN PceAchLig "
                                           "ON alaeID=aeID ORDER BY aeNumero,alOrdre")
                            : "failed";
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->customer("ANA");
        for (const QString code : {"ACME", "BETA", "CORP"})
            shop->supplier(code);
        shop->insert("Unite", {{"unID", "UD0"}, {"unLib", "Unidad"}, {"unDecimal", 0}});
    }
    void cleanup()
    {
        shop->db().execute("DELETE FROM StockDepots WHERE sddeID>=8");
        shop.reset();
    }

    void whatIsBelowItsMinimumIsOrdered_data()
    {
        QTest::addColumn<double>("stock");
        QTest::addColumn<QString>("unit");
        QTest::addColumn<QString>("coefficient");
        QTest::addColumn<int>("multiple");
        QTest::addColumn<QString>("expected");
        QTest::newRow("rounded up") << 3.0 << "UD0"
                                    << "4" << 0 << "ACME,NAIL,2";
        QTest::newRow("by fives") << 3.0 << "UD0"
                                  << "4" << 5 << "ACME,NAIL,5";
        QTest::newRow("one, by fives") << 9.0 << "UD0"
                                       << "" << 5 << "ACME,NAIL,5";
        QTest::newRow("no noise") << 9.7 << ""
                                  << "0" << 0 << "ACME,NAIL,0.3";
        QTest::newRow("at its minimum") << 10.0 << ""
                                        << "" << 0 << "";
    }
    void whatIsBelowItsMinimumIsOrdered()
    {
        QFETCH(double, stock);
        QFETCH(QString, unit);
        QFETCH(QString, coefficient);
        QFETCH(int, multiple);
        article("NAIL", {{"sdStkMini", 10}, {"arUniteVe", unit}, {"arUniteCoAc", coefficient}},
                {{{"atfoID", "ACME"}, {"atMultipReap", multiple}}});
        receive("NAIL", stock);
        scriptedPrompts().reset();
        QTEST(ordered(), "expected");
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void stockRangesAndDepotsDecide()
    {
        shop->insert("FamArt", {{"faID", "F"}, {"faLib", "F"}});
        article("BOLT", {{"sdStkMini", 4}});
        article("O'RING", {{"sdStkMini", 1}, {"arfaID", "F"}, {"arSuiviStk", true}});
        article("WORK", {{"sdStkMini", 1}, {"arSuiviStk", false}});
        shop->order("ANA", {{"BOLT", 3}});
        addDepots("O'RING", 2);
        QCOMPARE(ordered({.articles = {"", "BOLT"}}), "ACME,BOLT,7");
        QCOMPARE(ordered({.basis = RealStock, .articles = {"", "BOLT"}}), "ACME,BOLT,4");
        QCOMPARE(ordered({.articles = {"O'RING", ""}}), "ACME,O'RING,1|ACME,O'RING,2|ACME,O'RING,2");
        QCOMPARE(ordered({.families = {"F", "F"}}), ordered({.articles = {"O'RING", ""}}));
    }

    void ofAnInactiveArticleOnlyWhatIsOrderedIsBought()
    {
        article("BOLT", {{"sdStkMini", 4}, {"arSommeil", true}});
        article("NAIL", {{"sdStkMini", 4}, {"arSommeil", true}});
        const Doc order = shop->order("ANA", {{"BOLT", 3}});
        const QString number = shop->headerOf(order, "veNumero");
        for (const RestockingSettings &settings : {RestockingSettings{},
                                                   {.basis = RealStock},
                                                   {.basis = SalesDocuments, .documents = {number, number}}})
            QCOMPARE(ordered(settings), "ACME,BOLT,3");
    }

    void theLinesOfCustomersAreOrderedWhateverTheStock()
    {
        article("NAIL", {{"arUniteCoVe", "2"}, {"arUniteCoAc", "3"}});
        article("BOLT", {});
        receive("NAIL", 100);
        const auto numberOf = [&](Doc document) { return shop->headerOf(document, "veNumero"); };
        const QString first = numberOf(shop->order("ANA", {{"NAIL", 5}, {"BOLT", -1}})),
                      last = numberOf(shop->order("ANA", {{"NAIL", 2}}));
        shop->order("ANA", {{"BOLT", 9}});
        const RestockingSettings settings{.basis = SalesDocuments, .documents = {first, last}};
        QCOMPARE(ordered(settings), "ACME,NAIL,1.34");
        addDepots("NAIL", 0);
        QCOMPARE(ordered(settings), "ACME,NAIL,1.34");
        shop->db().execute("UPDATE PceVenLig SET vlLibCom='Otro' WHERE vlQte=2");
        QCOMPARE(ordered(settings), "ACME,NAIL,1|ACME,NAIL,0.34");

        QVERIFY(boundsQuotesOrOrders({first, last}));
        QVERIFY(!boundsQuotesOrOrders({first, numberOf(shop->quote("ANA", {{"BOLT", 1}}))}));
        const QString invoice = numberOf(shop->invoice("ANA", {{"BOLT", 1}}));
        QVERIFY(!boundsQuotesOrOrders({invoice, invoice}));
    }

    void theSupplierOfAnArticleNeedsNoTariff()
    {
        article("WIRE", {{"sdStkMini", 4}, {"arfoID", "BETA"}}, {});
        QCOMPARE(ordered(), "BETA,WIRE,4");
    }

    void anUnknownSupplierKeepsNothingFromTheOthers()
    {
        article("BOLT", {{"sdStkMini", 1}});
        article("NUT", {{"sdStkMini", 1}, {"arLib", "Tuerca"}}, {});
        article("WIRE", {{"sdStkMini", 1}, {"arLib", "Cable"}}, {{{"atfoID", "BETA"}}});
        shop->db().execute("UPDATE Article SET arfoID='NADIE' WHERE arID='NUT'");
        shop->db().execute("UPDATE ArticleTarifFr SET atfoID='NADIE' WHERE atarID='WIRE'");
        QCOMPARE(ordered(), "ACME,BOLT,1");
        QVERIFY(account.contains("  NUT: Tuerca") && account.contains("  WIRE: Cable"));
    }

    void eachSupplierGetsOneOrder()
    {
        article("LOST", {{"sdStkMini", 1}, {"arLib", "Sin proveedor"}}, {});
        QCOMPARE(ordered(), "");
        QCOMPARE(account.last(), LoadText(TextId{12340}));

        const auto tariff = [](const QString &supplier, int price, int days) {
            return FieldValues{{"atfoID", supplier}, {"atPaNet", price}, {"atDelaislivr", days}};
        };
        article("BOLT", {{"sdStkMini", 1}},
                {tariff("CORP", 5, 9), tariff("BETA", 4, 9), tariff("ACME", 6, 0)});
        article("NAIL", {{"sdStkMini", 2}}, {tariff("ACME", 5, 3), tariff("BETA", 5, 3)});
        article("NUT", {{"sdStkMini", 3}}, {tariff("CORP", 5, 3)});
        addDepots("LOST", 1);
        QCOMPARE(ordered({.supplier = SupplierChoice::Cheapest}), "BETA,BOLT,1|ACME,NAIL,2|CORP,NUT,3");
        QCOMPARE(ordered({.supplier = SupplierChoice::Fastest}), "ACME,BOLT,1|ACME,NAIL,2|CORP,NUT,3");
        QCOMPARE(ordered(), "CORP,BOLT,1|CORP,NUT,3|ACME,NAIL,2");
        QCOMPARE(account.mid(1), QStringList({LoadText(TextId{12341}), "  LOST: Sin proveedor", ".",
                                              LoadText(TextId{12343}), " PP00000001", " PP00000002"}));
    }

    void eachStatementOfARunFails()
    {
        article("BOLT", {{"sdStkMini", 1}}, {{{"atfoID", "BETA"}, {"atPaNet", 4}}});
        article("NAIL", {{"sdStkMini", 2}}, {{{"atfoID", "ACME"}, {"atPaNet", 5}}});
        TWrUpdaterReapproAuto engine;
        engine.settings.orderDate = {2010, 4, 1};
        QCOMPARE(failEachStatementOfCopy([&] { return engine.Run() || !engine.createdOrders().isEmpty(); }),
                 "");
        QCOMPARE(shop->select("SELECT aeNumero,aeMontHT FROM PceAchEnt WHERE aeDate LIKE '2010-04-01%'"),
                 "PP00000001,4|PP00000002,10");
        QVERIFY(engine.Run() && engine.createdOrders().isEmpty());
    }
};

TARVOS_TEST(RestockingTest)
#include "RestockingTest.moc"
