#include "documents/stock/StockReplay.h"

#include "documents/stock/StockEngine.h"
#include "documents/stock/StockFigures.h"
#include "documents/stock/StockTableNames.h"
#include "foundation/company/Database.h"
#include "platform/values/Value.h"

#include <map>

namespace {

enum class Flow {
    Outgoing, ///< at the average cost
    Returned, ///< by a customer, at the average cost
    Transfer, ///< comes in at the average cost of its origin
    Priced,   ///< a purchase of either sign or an entry, at the price that it was posted with
    Unknown,
};

/// What the replay works out for a move.
struct Valuation {
    Currency unitPrice;
    Currency value; ///< without sign
    StockLevel after;

    bool operator==(const Valuation &) const = default;
};

struct TInfoMvt {
    int id;
    int depot;
    int origin;
    Flow flow;
    Currency quantity; ///< in stock units
    Valuation stored;
};

/// The running stock of one article in each depot.
class TInfoStockDepots {
public:
    TInfoStockDepots(QString articleId, QDate from) : articleId_(std::move(articleId)), from_(from) {}

    StockLevel &FindOrAdd(int depotId)
    {
        const auto [entry, added] = levels_.try_emplace(depotId);
        if (added)
            entry->second = levelBefore(articleId_, depotId, from_);
        return entry->second;
    }

private:
    QString articleId_;
    QDate from_;
    std::map<int, StockLevel> levels_;
};

Flow flowOf(const TStock &sides, const QString &kind, Currency quantity, int origin)
{
    const bool sale = sides.IsSaleKind(kind);
    if (sale || sides.IsStockKind(kind)) {
        if (quantity <= 0)
            return Flow::Outgoing;
    } else if (!sides.IsPurchaseKind(kind)) {
        return Flow::Unknown;
    }
    return sale ? Flow::Returned : origin != TStockDepot::NoDepot ? Flow::Transfer : Flow::Priced;
}

std::vector<TInfoMvt> readMoves(const TStock &sides, const QString &articleId, QDate from)
{
    const QString select = stockSQL(
        "SELECT {move.id}, {move.depot}, {move.origin}, {move.kind}, {move.stockQuantity}, {move.price},"
        " {move.value}, {move.runningQuantity}, {move.runningValue}, {move.runningCost} FROM {moves}"
        " WHERE {move.article}=? AND {move.date}>=? ORDER BY {move.date}, {move.order}, {move.id}");
    std::vector<TInfoMvt> moves;
    for (Rows row = GetAppDatabase().query(select, {articleId, toValue(from)}); row.next();) {
        const int origin = row.isNull(2) ? TStockDepot::NoDepot : int(row.integer(2));
        const Currency quantity = row.money(4);
        moves.push_back({.id = int(row.integer(0)),
                         .depot = int(row.integer(1)),
                         .origin = origin,
                         .flow = flowOf(sides, row.text(3), quantity, origin),
                         .quantity = quantity,
                         .stored = {row.money(5), row.money(6), {row.money(7), row.money(8), row.money(9)}}});
    }
    return moves;
}

StockLevel levelAfter(const StockLevel &before, const TInfoMvt &move, Currency unitPrice, Currency value)
{
    StockLevel after{
        .quantity = before.quantity + move.quantity, .value = {}, .averageCost = before.averageCost};
    if (after.quantity > 0 && move.flow != Flow::Unknown) {
        // Whoever returns only the dear ones would take out more than all are worth.
        const bool atAverage = move.quantity < 0 && value > before.value;
        const Currency moved =
            atAverage ? before.averageCost.times(-move.quantity, StockMoneyDecimals) : value;
        after.value = std::max(before.value + (move.quantity > 0 ? moved : -moved), Currency());
        if (before.quantity <= 0) {
            // Part of what comes in may already be gone: the rest is all there is.
            after.averageCost = unitPrice;
            after.value = value.times(after.quantity).dividedBy(move.quantity, StockMoneyDecimals);
        } else if (move.flow != Flow::Outgoing) {
            after.averageCost = after.value.dividedBy(after.quantity, StockMoneyDecimals);
        }
    }
    after.averageCost = std::max(after.averageCost, Currency());
    return after;
}

Valuation valuationOf(const TInfoMvt &move, TInfoStockDepots &depots)
{
    const StockLevel before = depots.FindOrAdd(move.depot);
    Valuation result = move.stored;
    const auto valueAt = [&](Currency cost) {
        result.unitPrice = cost;
        result.value = cost.times(move.quantity, StockMoneyDecimals).abs();
    };
    if (move.flow == Flow::Outgoing || move.flow == Flow::Returned)
        valueAt(before.quantity > 0 ? before.averageCost : Currency());
    else if (move.flow == Flow::Transfer)
        valueAt(depots.FindOrAdd(move.origin).averageCost);
    result.after = levelAfter(before, move, result.unitPrice, result.value);
    return result;
}

} // namespace

void replayMoves(const TStock &sides, const QString &articleId, QDate from)
{
    const QString update =
        stockSQL("UPDATE {moves} SET {move.price}=?, {move.value}=?, {move.runningQuantity}=?,"
                 " {move.runningValue}=?, {move.runningCost}=? WHERE {move.id}=?");
    TAppDatabase &database = GetAppDatabase();
    TInfoStockDepots depots(articleId, from);
    for (const TInfoMvt &move : readMoves(sides, articleId, from)) {
        const Valuation valued = valuationOf(move, depots);
        depots.FindOrAdd(move.depot) = valued.after;
        if (valued != move.stored)
            database.execute(update, {toValue(valued.unitPrice), toValue(valued.value),
                                      toValue(valued.after.quantity), toValue(valued.after.value),
                                      toValue(valued.after.averageCost), move.id});
    }
}
