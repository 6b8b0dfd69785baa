// Stories of trade that nobody has thought of. `TARVOS_STORIES=200` tells 200 of them instead of the first.

#include "tests/documents/GoodsLedger.h"
#include "tests/documents/RandomTrader.h"

using namespace random_trade;

namespace {

/// What a refused operation must leave as it is.
QString figuresOf(const Shop &shop)
{
    QString figures;
    for (const char *source : {"veID,veMontTTC,veTrans FROM PceVenEnt",
                               "aeID,aeMontTTC,aeTrans FROM PceAchEnt", "ehID,ehSoldeDu,ehEtat FROM Echeance",
                               "rgID,rgMontant FROM Reglement", "ecID,ecMontant FROM EchCSB"})
        figures += shop.select(QString("SELECT ") + source) + '\n';
    return figures;
}

/// What has physically happened, which the order of the lines has no say in.
QString goodsOf(const Shop &shop)
{
    return shop.select(
        "SELECT arID,ROUND(arStkReel,4),ROUND(arQteComCli,4),ROUND(arQteComFou,4) FROM Article");
}

/// Only a further document takes back what an order counts.
QString deliveriesOf(const Shop &shop)
{
    return shop.select("SELECT S.veID FROM PceVenEnt S,PceVenEnt O WHERE O.veID=S.veIDPrec AND O.veType=39") +
           shop.select("SELECT S.aeID FROM PceAchEnt S,PceAchEnt O WHERE O.aeID=S.aeIDPrec AND O.aeType=53");
}

/// The orders that don't count what has been delivered of the articles that they have ordered.
QStringList miscountingOrders(const TradeSide &side)
{
    QStringList wrong;
    const StoredDocuments documents(side);
    for (const QVariantList &order : documents.rows("veID,veNumero", "veType=? AND veTrans=?",
                                                    {side.isPurchases ? PurchaseOrder : SalesOrder, false})) {
        QHash<QString, double> uncounted;
        for (const QVariantList &delivery : documents.rows("veID", "veIDPrec=?", {order[0]})) {
            for (const auto &[article, quantity] :
                 documents.quantities("vlQte", valueAs<int>(delivery[0])).asKeyValueRange())
                uncounted[article] += quantity;
        }
        for (const auto &[article, counted] :
             documents.quantities("vlQteLivre", valueAs<int>(order[0])).asKeyValueRange()) {
            if (std::abs(uncounted[article] - counted) > 1e-6)
                wrong << QString("order %1 counts %2 %3 too few")
                             .arg(valueAs<QString>(order[1]))
                             .arg(uncounted[article] - counted)
                             .arg(article);
        }
    }
    return wrong;
}

QString lockedForNothing(const Shop &shop)
{
    return shop.select(
        "SELECT veNumero FROM PceVenEnt WHERE veTrans<>0 AND veIDNext NOT IN (SELECT veID FROM "
        "PceVenEnt) UNION ALL SELECT aeNumero FROM PceAchEnt WHERE aeTrans<>0 AND aeIDNext "
        "NOT IN (SELECT aeID FROM PceAchEnt)");
}

} // namespace

class RandomTradeTest : public QObject {
    Q_OBJECT

private slots:
    void theBooksAgreeAfterEveryStep_data()
    {
        QTest::addColumn<int>("seed");
        for (int seed = 1; seed <= std::max(1, qEnvironmentVariableIntValue("TARVOS_STORIES")); ++seed)
            QTest::addRow("%d", seed) << seed;
    }
    void theBooksAgreeAfterEveryStep()
    {
        QFETCH(int, seed);
        Trader trader(seed);
        const Shop &shop = trader.shop;
        GoodsLedger ledger(shop.db());
        QStringList wrong;
        trader.betweenSaves = [&] { wrong << ledger.follow(); };
        QSet<const Operation *> succeeded;

        // The story that always runs goes on until each of them has succeeded.
        const auto missing = [&]() -> const char * {
            for (const std::span<const Operation> operations :
                 {std::span<const Operation>(Operations), std::span<const Operation>(GoodsOperations)}) {
                for (const Operation &operation : operations) {
                    if (seed == 1 && !succeeded.contains(&operation))
                        return operation.name;
                }
            }
            return nullptr;
        };
        for (int step = 1; step <= 300 || (step <= 1000 && missing()); ++step) {
            const Operation &operation = nextOperation(trader, GoodsOperations);
            const QString before = figuresOf(shop), goods = goodsOf(shop), deliveries = deliveriesOf(shop);
            const bool done = (trader.*operation.run)();
            if (done)
                succeeded << &operation;

            const QString shown = scriptedPrompts().shown.join('\n');
            wrong << shop.disagreements() << ledger.follow() << miscountingOrders(salesSide())
                  << miscountingOrders(purchaseSide());
            if (shown.contains("Error interno"))
                wrong << "an invariant is broken";
            const bool changes = QString(operation.name).startsWith("change");
            if (shown.contains("ya no pueden cambiar") && !changes)
                wrong << "a closed document stood in its way";
            if (!done && figuresOf(shop) != before)
                wrong << "it was refused, and changed the books";
            if ((operation.run == &Trader::moveLine || operation.run == &Trader::rearrange) &&
                goodsOf(shop) != goods)
                wrong << "goods have moved with the line";
            if (deliveriesOf(shop).size() < deliveries.size())
                wrong << "an order counts a delivery that has gone";
            if (const QString locked = lockedForNothing(shop); !locked.isEmpty())
                wrong << locked + " is locked by a document that has gone";
            if (!shop.select("SELECT lkID FROM AppLock").isEmpty())
                wrong << "a lock is left";
            QVERIFY2(wrong.isEmpty(),
                     qPrintable(QString("Step %1, %2: %3\n%4")
                                    .arg(QString::number(step), operation.name, wrong.join('\n'), shown)));
        }
        QVERIFY2(!missing(), missing());
    }
};

TARVOS_TEST(RandomTradeTest)
#include "RandomTradeTest.moc"
