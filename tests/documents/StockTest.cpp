#include "documents/stock/ProductStock.h"
#include "tests/documents/StockShop.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>

namespace {

QDate march(int day)
{
    return {2010, 3, day};
}

/// The only line of a document whose id and order are its day, unless they are set otherwise.
TStockDepot move(const QString &side, int day, double quantity, Currency price = {})
{
    return {.ArticleId = "NAIL",
            .DocumentId = day,
            .DocumentOrder = day,
            .DocumentKind = side,
            .Date = march(day),
            .Quantity = quantity,
            .UnitPrice = price,
            .Value = price.times(quantity, 2)};
}

/// Gives the request as the engine leaves it.
TStockDepot post(const TStockDepot &request, StockPosting posting = spStockDocument)
{
    TVyStock stock;
    stock.Depots.Add(request);
    if (!stock.UpdateStock(posting))
        throw Error(scriptedPrompts().takeShown().join('\n'));
    return stock.Depots.front();
}

/// As a document asks for a line that has been deleted: without a date.
TStockDepot removalOf(const TStockDepot &posted)
{
    return {.MoveId = posted.MoveId, .ArticleId = posted.ArticleId, .Delete = true};
}

} // namespace

class StockTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void valuesMoves_data()
    {
        using Moves = QList<TStockDepot>;
        QTest::addColumn<Moves>("moves");
        QTest::addColumn<QString>("stock");
        QTest::addColumn<QString>("lastMove"); // price, value, the depot's average cost
        const TStockDepot tenAtFive = move("S", 1, 10, 5), tenAtSeven = move("A", 2, 10, 7);

        QTest::newRow("two entries") << Moves{tenAtFive, tenAtSeven} << "20 worth 120 at 6"
                                     << "7,70,6";
        QTest::newRow("a sale at the average")
            << Moves{tenAtFive, tenAtSeven, move("V", 3, -4)} << "16 worth 96 at 6"
            << "6,24,6";
        QTest::newRow("an entry dated before the sale")
            << Moves{tenAtFive, move("V", 3, -4), tenAtSeven} << "16 worth 96 at 6"
            << "6,24,6";
        QTest::newRow("oversold") << Moves{tenAtFive, move("V", 2, -12)} << "-2 worth 0 at 0"
                                  << "5,60,5";
        QTest::newRow("bought after overselling") << Moves{move("V", 1, -4), tenAtSeven} << "6 worth 42 at 7"
                                                  << "7,70,7";
        QTest::newRow("a customer's return") << Moves{tenAtFive, move("V", 2, 2, 99)} << "12 worth 60 at 5"
                                             << "5,10,5";
        QTest::newRow("returned to an empty depot") << Moves{move("V", 1, 2, 99)} << "2 worth 0 at 0"
                                                    << "0,0,0";
        QTest::newRow("returned to the supplier")
            << Moves{tenAtFive, tenAtSeven, move("A", 3, -10, 7)} << "10 worth 50 at 5"
            << "7,70,5";
        const TStockDepot tenAtTwenty = move("A", 1, 10, 20), tenAtTwo = move("A", 2, 10, 2);
        QTest::newRow("only the dear ones are returned")
            << Moves{tenAtTwenty, tenAtTwo, move("V", 3, -9), move("A", 4, -10, 20)} << "1 worth 11 at 11"
            << "20,200,11";
        QTest::newRow("sold at a cost that was rounded up")
            << Moves{move("S", 1, 500, "0.005"_eur), move("S", 2, 500, "0.005"_eur), move("V", 3, -999)}
            << "1 worth 0 at 0"
            << "0.01,9.99,0.01";
        QTest::newRow("tenths leave no dust")
            << Moves{move("S", 1, 0.1, 10), move("S", 2, 0.2, 10), move("A", 3, -0.3, 9)} << "0 worth 0 at 0"
            << "9,2.7,10";
        TStockDepot negativeExit = move("S", 2, 2, 5);
        negativeExit.Value = -10;
        QTest::newRow("an exit of a negative quantity")
            << Moves{tenAtFive, negativeExit} << "12 worth 60 at 5"
            << "5,10,5";
    }
    void valuesMoves()
    {
        QFETCH(QList<TStockDepot>, moves);
        StockShop shop;
        shop.article("NAIL");
        for (const TStockDepot &request : moves)
            post(request);
        QTEST(shop.stockOf("NAIL"), "stock");
        QStringList last;
        for (const QVariant &value :
             shop.db().rows("SELECT smPU, smVal, smPUMPDep FROM StockMvmts ORDER BY smDate DESC").value(0))
            last << valueAs<Currency>(value).toString();
        QTEST(last.join(','), "lastMove");
    }

    void secondRevaluationWritesNoMove()
    {
        StockShop shop;
        shop.article("NAIL");
        post(move("S", 1, 10, 5));
        post(move("V", 2, -4));
        shop.db().execute("UPDATE StockMvmts SET smStkValDep=1 WHERE smpeType='V'");

        for (const int expected : {1, 0}) {
            int written = 0;
            shop.db().GetConnection().onStatement = [&](const QString &sql) {
                written += sql.startsWith("UPDATE StockMvmts");
            };
            TVyStock stock;
            stock.AddArticleToUpdate("NAIL", {});
            const bool revalued = stock.Revalue();
            shop.db().GetConnection().onStatement = nullptr;
            QVERIFY(revalued);
            QCOMPARE(written, expected);
        }
    }

    void convertsUnitsAndCountsOrders()
    {
        StockShop shop;
        shop.article("NAIL", {{"arUniteCoAc", "6"}, {"arUniteCoVe", "2"}});
        post(move("A", 1, 10, 12), spPurchaseInvoice);
        QCOMPARE(shop.stockOf("NAIL"), "60 worth 120 at 2");
        post(move("V", 2, -3), spSalesInvoice);
        QCOMPARE(shop.onHand("NAIL"), 58.5);

        post({.ArticleId = "NAIL", .Quantity = 5}, spSalesOrder);
        post({.ArticleId = "NAIL", .Quantity = 2}, spPurchaseOrder);
        QCOMPARE(shop.ordersOf("NAIL"), "5 for customers, 2 from suppliers, 68 virtual");
        post(move("S", 3, -8.5));
        post({.ArticleId = "NAIL", .Quantity = -5}, spSalesOrder);
        TVyStock purchase;
        purchase.Purchase = true;
        purchase.Depots.Add({.ArticleId = "NAIL", .Quantity = 1});
        QVERIFY(purchase.UpdateStock(spSalesOrder));
        QCOMPARE(shop.ordersOf("NAIL"), "0 for customers, 3 from suppliers, 68 virtual");
    }

    void transferTakesTheCostOfItsOrigin()
    {
        StockShop shop;
        shop.article("NAIL");
        shop.insert("Depots", {{"deID", 1}, {"deNom", "Nave"}});
        post(move("S", 1, 10, 5));
        QCOMPARE(shop.select("SELECT COUNT(*) FROM StockDepots"), "2");
        TStockDepot arrival = move("S", 5, 4, 99);
        arrival.DepotId = 1;
        arrival.OriginDepotId = 0;
        post(move("S", 5, -4));
        post(arrival);
        post(move("A", 2, 10, 7));
        QCOMPARE(shop.select("SELECT sdStkReel, sdValStock FROM StockDepots ORDER BY sddeID"), "16,96|4,24");
    }

    void locksEachArticleOnceAndNamesTheRefused()
    {
        StockShop shop;
        shop.article("NAIL");
        const auto document = create<TAppObjData>();
        const auto colleague = shop.colleague();
        const auto refusal = [&] {
            TVyStock stock;
            stock.Depots.Add({.ArticleId = "NAIL"});
            stock.Depots.Add({.ArticleId = "nail"});
            document->GetErrors().clear();
            const bool locked = stock.LockStock(*document);
            CHECK_INVARIANT(locked == !stock.Depots.empty() && stock.UnlockStock());
            return document->GetErrors().text();
        };
        QCOMPARE(refusal(), "");
        QVERIFY(colleague->LockRecord("Article", {"NAIL"}));
        QCOMPARE(refusal(), FormatText(TextId{11690}, "NAIL"));
        QVERIFY(colleague->LockRecord("StockDepots", {}));
        QCOMPARE(refusal(), LoadText(TextId{3411}));
        QVERIFY(colleague->LockRecord("StockMvmts", {}));
        QCOMPARE(refusal(), LoadText(TextId{3410}));
    }

    void postingIsAllOrNothing()
    {
        StockShop shop;
        shop.article("NAIL");
        const TStockDepot entry = post(move("S", 2, 10, 5));
        post(move("V", 9, -4));

        QList<int> told;
        TVyStock stock;
        stock.Depots.Add(removalOf(entry));
        stock.Depots.Add(move("A", 1, 10, 7));
        for (TStockDepot &request : stock.Depots)
            request.NotifyMoveId = [&](int id) { told << id; };
        QCOMPARE(failEachStatement(shop.db(), [&] { return stock.UpdateStock(spPurchaseInvoice); }), "");
        QCOMPARE(told, QList<int>({TStockDepot::NoMove, entry.MoveId + 2}));
        QCOMPARE(shop.stockOf("NAIL"), "6 worth 42 at 7");

        QCOMPARE(failEachStatement(shop.db(),
                                   [&] { return TVyStock().ChangeMovesDate(1, "A", march(1), march(20)); }),
                 "");
        QCOMPARE(shop.select("SELECT smVal FROM StockMvmts WHERE smpeType='V'"), "0");
    }

    /// The books' own replay checks the valuation; that the right moves are stored is checked here.
    void randomHistoryEndsAsItsReplay()
    {
        StockShop shop;
        const QStringList articles{shop.article("NAIL"), shop.article("ROPE"), shop.article("GLUE")};
        shop.insert("Depots", {{"deID", 1}, {"deNom", "Nave"}});
        QRandomGenerator random(20100315);
        const auto drawFigures = [&](TStockDepot &request) {
            const int sign = random.bounded(5) < (request.DocumentKind == "V" ? 4 : 1) ? -1 : 1;
            request.Quantity = sign * random.bounded(1, 2000) / 100.0;
            request.UnitPrice = Currency::fromRaw(random.bounded(1, 5000) * 100);
            request.Value = request.UnitPrice.times(request.Quantity, 2).abs();
        };

        QList<TStockDepot> posted;
        Transaction oneWriteToDisk(shop.db().GetConnection());
        for (int step = 1; step <= 1500; ++step) {
            const int action = posted.isEmpty() ? 0 : random.bounded(10);
            const int chosen = random.bounded(std::max(1, int(posted.size())));
            const int day = random.bounded(1, 32);
            if (action < 5) {
                TStockDepot request = move(QString("VAS").at(random.bounded(3)), day, 0);
                request.ArticleId = articles[random.bounded(3)];
                request.DocumentId = step;
                request.DocumentOrder = random.bounded(4);
                request.DepotId = random.bounded(2);
                if (request.DocumentKind == "S" && random.bounded(4) == 0)
                    request.OriginDepotId = 1 - request.DepotId;
                drawFigures(request);
                posted << post(request);
            } else if (action < 7) {
                drawFigures(posted[chosen]);
                post(posted[chosen]);
            } else if (action < 9) {
                TStockDepot &request = posted[chosen];
                QVERIFY(TVyStock().ChangeMovesDate(request.DocumentId, request.DocumentKind,
                                                   std::exchange(request.Date, march(day)), march(day)));
            } else {
                post(removalOf(posted.takeAt(chosen)));
            }
            if (step % 25 == 0)
                QCOMPARE(shop.disagreements(), QStringList());
        }
        oneWriteToDisk.commit();

        const QList<QVariantList> stored =
            shop.db().rows("SELECT smID, smDate, smQteStock, smPU FROM StockMvmts ORDER BY smID");
        QCOMPARE(stored.size(), posted.size());
        for (qsizetype index = 0; index < posted.size(); ++index) {
            const TStockDepot &request = posted[index];
            QCOMPARE(valueAs<int>(stored[index][0]), request.MoveId);
            QCOMPARE(valueAs<QDate>(stored[index][1]), request.Date);
            QCOMPARE(valueAs<double>(stored[index][2]), request.Quantity);
            if (request.DocumentKind == "A")
                QCOMPARE(valueAs<Currency>(stored[index][3]), request.UnitPrice);
        }
    }

    void theBooksNoticeAWrongFigure()
    {
        StockShop shop;
        shop.article("NAIL");
        post(move("S", 1, 10, 5));
        for (const char *damage : {"Article SET arValStock=49", "StockDepots SET sdStkVirtuel=9",
                                   "StockMvmts SET smQteStock=11"}) {
            const Transaction undone(shop.db().GetConnection());
            shop.db().execute(QString("UPDATE ") + damage);
            QVERIFY2(!shop.disagreements().isEmpty(), damage);
        }
    }
};

TARVOS_TEST(StockTest)
#include "StockTest.moc"
