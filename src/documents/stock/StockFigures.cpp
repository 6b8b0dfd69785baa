#include "documents/stock/StockFigures.h"

#include "documents/stock/StockTableNames.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Value.h"

namespace {

constexpr int StockQuantityDecimals = 4;
/// More than any document uses: it only sheds the noise of binary fractions.
constexpr int OrderedDecimals = 6;

/// Factors are kept as texts, which anything may have been imported into.
double factorOf(const QVariant &stored)
{
    const double factor = convertValue<double>(stored).value_or(0);
    return factor > 0 ? factor : 1;
}

OrderedQuantities operator+(OrderedQuantities a, OrderedQuantities b)
{
    return {RoundFloat(a.forCustomers + b.forCustomers, OrderedDecimals),
            RoundFloat(a.fromSuppliers + b.fromSuppliers, OrderedDecimals)};
}

/// What the orders add to the stock on hand.
Currency expected(const StockArticle &article, OrderedQuantities ordered)
{
    return Currency::fromDouble(article.boughtInStockUnits(ordered.fromSuppliers) -
                                article.soldInStockUnits(ordered.forCustomers));
}

/// In the order of the statements: on hand, virtual, value, average cost.
QVariantList figuresOf(const StockLevel &level, Currency expected)
{
    return {level.quantity.toDouble(), (level.quantity + expected).toDouble(), toValue(level.value),
            toValue(level.averageCost)};
}

StockLevel refreshDepot(const StockArticle &article, int depotId)
{
    const StockLevel level = levelBefore(article.id, depotId, QDate(9999, 12, 31));
    const OrderedQuantities ordered = CheckDepotRow(article.id, depotId);
    GetAppDatabase().execute(
        stockSQL("UPDATE {stocks} SET {stock.onHand}=?, {stock.virtual}=?, {stock.value}=?,"
                 " {stock.averageCost}=? WHERE {stock.article}=? AND {stock.depot}=?"),
        figuresOf(level, expected(article, ordered)) << article.id << depotId);
    return level;
}

} // namespace

double StockArticle::soldInStockUnits(double quantity) const
{
    return RoundFloat(quantity / salesFactor, StockQuantityDecimals);
}

double StockArticle::boughtInStockUnits(double quantity) const
{
    return RoundFloat(quantity * purchaseFactor, StockQuantityDecimals);
}

StockArticle ReadArticle(const QString &articleId)
{
    Rows row = GetAppDatabase().query(
        stockSQL("SELECT {article.salesFactor}, {article.purchaseFactor}, {article.forCustomers},"
                 " {article.fromSuppliers} FROM {articles} WHERE {article.id}=?"),
        {articleId});
    if (!row.next())
        return {.id = articleId};
    return {.id = articleId,
            .exists = true,
            .salesFactor = factorOf(row.value(0)),
            .purchaseFactor = factorOf(row.value(1)),
            .ordered = {row.real(2), row.real(3)}};
}

OrderedQuantities CheckDepotRow(const QString &articleId, int depotId)
{
    TAppDatabase &database = GetAppDatabase();
    if (Rows row = database.query(stockSQL("SELECT {stock.forCustomers}, {stock.fromSuppliers} FROM {stocks}"
                                           " WHERE {stock.article}=? AND {stock.depot}=?"),
                                  {articleId, depotId});
        row.next())
        return {row.real(0), row.real(1)};

    database.execute(
        stockSQL("INSERT INTO {stocks} ({stock.article}, {stock.depot}, {stock.onHand},"
                 " {stock.forCustomers}, {stock.fromSuppliers}, {stock.virtual}, {stock.minimum},"
                 " {stock.alert}, {stock.averageCost}, {stock.value})"
                 " VALUES (?, ?, 0, 0, 0, 0, 0, 0, 0, 0)"),
        {articleId, depotId});
    return {};
}

void addOrdered(const StockArticle &article, int depotId, OrderedQuantities added)
{
    if (!article.exists)
        return;
    const auto valuesOf = [&](OrderedQuantities before) {
        const OrderedQuantities ordered = before + added;
        return QVariantList{ordered.forCustomers, ordered.fromSuppliers,
                            expected(article, ordered).toDouble(), article.id};
    };
    TAppDatabase &database = GetAppDatabase();
    database.execute(stockSQL("UPDATE {articles} SET {article.forCustomers}=?, {article.fromSuppliers}=?,"
                              " {article.virtual}=" +
                              SQLRound("COALESCE({article.onHand},0)+?") + " WHERE {article.id}=?"),
                     valuesOf(article.ordered));
    database.execute(stockSQL("UPDATE {stocks} SET {stock.forCustomers}=?, {stock.fromSuppliers}=?,"
                              " {stock.virtual}=" +
                              SQLRound("COALESCE({stock.onHand},0)+?") +
                              " WHERE {stock.article}=? AND {stock.depot}=?"),
                     valuesOf(CheckDepotRow(article.id, depotId)) << depotId);
}

void refreshFigures(const StockArticle &article)
{
    if (!article.exists)
        return;
    TAppDatabase &database = GetAppDatabase();
    StockLevel total;
    for (const QVariantList &depot : database.rows(stockSQL("SELECT {depot.id} FROM {depots}"))) {
        const StockLevel level = refreshDepot(article, valueAs<int>(depot.first()));
        total.quantity += level.quantity;
        total.value += level.value;
    }
    if (total.quantity > 0)
        total.averageCost = total.value.dividedBy(total.quantity, StockMoneyDecimals);
    else
        total.value = {};
    database.execute(
        stockSQL("UPDATE {articles} SET {article.onHand}=?, {article.virtual}=?, {article.value}=?,"
                 " {article.averageCost}=? WHERE {article.id}=?"),
        figuresOf(total, expected(article, article.ordered)) << article.id);
}

StockLevel levelBefore(const QString &articleId, int depotId, QDate date)
{
    Rows row = GetAppDatabase().query(
        stockSQL("SELECT " + SQLTop(1) +
                 "{move.runningQuantity}, {move.runningValue}, {move.runningCost} FROM {moves}"
                 " WHERE {move.depot}=? AND {move.article}=? AND {move.date}<?"
                 " ORDER BY {move.date} DESC, {move.order} DESC, {move.id} DESC"),
        {depotId, articleId, toValue(date)});
    return row.next() ? StockLevel{row.money(0), row.money(1), row.money(2)} : StockLevel();
}
