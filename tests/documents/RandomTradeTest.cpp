// Stories of trade that nobody has thought of. `TARVOS_STORIES=200` tells 200 of them instead of the first.

#include "tests/documents/GoodsLedger.h"
#include "tests/documents/HonestTrader.h"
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

/// Whether the orders count what has been delivered of the articles that they have ordered.
class OrderAudit {
public:
    QStringList follow(const TradeSide &side)
    {
        QStringList wrong;
        const StoredDocuments documents(side);
        for (const QVariantList &order :
             documents.rows("veID,veNumero", "veType=? AND veTrans=?",
                            {side.isPurchases ? PurchaseOrder : SalesOrder, false})) {
            QHash<QString, double> delivered;
            for (const QVariantList &delivery : documents.rows("veID", "veIDPrec=?", {order[0]})) {
                for (const auto &[article, quantity] :
                     sumsOf(documents, "vlQte", valueAs<int>(delivery[0])).asKeyValueRange())
                    delivered[article] += quantity;
            }
            const auto counted = sumsOf(documents, "vlQteLivre", valueAs<int>(order[0]));
            for (const auto &[article, quantity] : std::as_const(delivered).asKeyValueRange()) {
                const QString goods = valueAs<QString>(order[1]) + ' ' + article;
                // An article that the order gets later has been delivered for itself until then.
                if (!counted.contains(article) && quantity != 0)
                    notOrdered_ << goods;
                else if (!notOrdered_.contains(goods) && std::abs(quantity - counted.value(article)) > 1e-6)
                    wrong << QString("order %1 counts %2 instead of %3")
                                 .arg(goods)
                                 .arg(counted.value(article))
                                 .arg(quantity);
            }
        }
        return wrong;
    }

private:
    QSet<QString> notOrdered_;
};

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
    void theBooksAgreeAfterEveryStep_data() { addStories(1); }
    void theBooksAgreeAfterEveryStep()
    {
        QFETCH(int, seed);
        Trader trader(seed);
        const Shop &shop = trader.shop;
        GoodsLedger ledger(shop.db());
        OrderAudit orders;
        QStringList wrong;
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
            const QString before = figuresOf(shop), goods = goodsOf(shop);
            const bool done = (trader.*operation.run)();
            if (done)
                succeeded << &operation;

            const QString shown = scriptedPrompts().shown.join('\n');
            wrong << shop.disagreements() << ledger.follow() << orders.follow(salesSide())
                  << orders.follow(purchaseSide());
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

    void whatWasDeliveredIsBilledOnce_data() { theBooksAgreeAfterEveryStep_data(); }
    void whatWasDeliveredIsBilledOnce()
    {
        QFETCH(int, seed);
        HonestTrader trader(seed);
        QSet<QString> missing; // until the story that always runs has done all of them
        for (const HonestTrader::Operation &operation : HonestTrader::operations())
            missing << operation.name;
        const auto follow = [&](int step, const HonestTrader::Operation &operation) {
            const bool done = trader.run(operation);
            QVERIFY2(trader.wrong.isEmpty(),
                     qPrintable(QString("Step %1, %2: %3")
                                    .arg(QString::number(step), operation.name, trader.wrong.join('\n'))));
            if (done)
                missing.remove(operation.name);
        };
        for (int step = 1; step <= 150 || (seed == 1 && step <= 600 && !missing.isEmpty()); ++step) {
            follow(step, trader.next());
            if (QTest::currentTestFailed())
                return;
        }
        follow(0, {"bill what is left", &HonestTrader::finish, 1});
        QVERIFY2(seed > 1 || missing.isEmpty(), qPrintable(QStringList(missing.values()).join(", ")));
    }
};

TARVOS_TEST(RandomTradeTest)
#include "RandomTradeTest.moc"
