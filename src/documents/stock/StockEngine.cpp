#include "documents/stock/StockEngine.h"

#include "business/objects/BusinessObject.h"
#include "business/records/WebShopLog.h"
#include "documents/stock/StockFigures.h"
#include "documents/stock/StockReplay.h"
#include "documents/stock/StockTableNames.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/options/Options.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId UpdatingStock{3408};
constexpr TextId LockingStock{3409};
constexpr TextId MovesLocked{3410};
constexpr TextId DepotRowsLocked{3411};
constexpr TextId UnlockingStock{3412};

/// Before every move, and a date that both engines accept.
QDate beginningOfTime()
{
    return {1753, 1, 1};
}

/// For an operation that fails softly and has just done so.
[[noreturn]] void throwLastError()
{
    const std::optional<DatabaseError> &error = GetAppDatabase().lastError();
    CHECK_INVARIANT(error);
    throw *error;
}

bool isNewMove(const TStockDepot &request)
{
    return request.MoveId == TStockDepot::NoMove && !request.Delete;
}

void logForWebShop(const QString &articleId)
{
    if (!GetAppOptions().IsWebLogActive())
        return;
    const QList<QVariantList> rows = GetAppDatabase().rows(
        stockSQL("SELECT {article.onWebShop}, {article.label} FROM {articles} WHERE {article.id}=?"),
        {articleId});
    if (rows.isEmpty() || !valueAs<bool>(rows[0][0]))
        return;
    const TWebLog entry{.LogType = wlArticle,
                        .ID = articleId,
                        .Action = WebLogUpdate,
                        .InfoCompl = valueAs<QString>(rows[0][1])};
    if (!entry.Register())
        throwLastError();
}

} // namespace

void TStockDepot::SetMoveId(int id)
{
    MoveId = id;
    if (NotifyMoveId)
        NotifyMoveId(id);
}

const TStockDepot *TStockDepots::FindByArticle(const QString &articleId) const
{
    const auto found = std::ranges::find_if(
        *this, [&](const TStockDepot &request) { return sameText(request.ArticleId, articleId); });
    return found == end() ? nullptr : &*found;
}

int TStockDepots::newMoveCount() const
{
    return int(std::ranges::count_if(*this, isNewMove));
}

// Locks

bool TStock::LockStock(TAppObjData &document)
{
    Errors = &document.GetErrors();
    if (LockGroup.isEmpty())
        LockGroup = TAppDatabase::newLockGroup();
    locked_ = lockTablesAndArticles();
    if (!locked_)
        Depots.clear();
    return locked_;
}

bool TStock::lockTablesAndArticles()
{
    const auto lock = [this](const QString &table, const QVariantList &key, const auto &refusal) {
        TAppDatabase &database = GetAppDatabase();
        if (database.Lock(TAppDatabase::BuildLockID(stockSQL(table), key), {.group = LockGroup}))
            return true;
        // A lock that couldn't be written, as on a full disk, is held by nobody.
        const bool isHeld = !database.lastFailed();
        if (isHeld && !QuietLocks)
            database.ShowLockConflict();
        report(isHeld ? refusal() : database.LastErrorText());
        return false;
    };
    if (!lock("{moves}", {}, [] { return LoadText(MovesLocked); }) ||
        !lock("{stocks}", {}, [] { return LoadText(DepotRowsLocked); }))
        return false;

    const ProgressScope progress;
    bool all = true;
    for (const TStockDepot &request : Depots) {
        StepProgress(progress, LoadText(LockingStock));
        if (Depots.FindByArticle(request.ArticleId) == &request)
            all &=
                lock("{articles}", {request.ArticleId}, [&] { return GetLockErrorText(request.ArticleId); });
    }
    return all;
}

bool TStock::UnlockStock()
{
    const ProgressScope progress;
    StepProgress(progress, LoadText(UnlockingStock));
    locked_ = !LockGroup.isEmpty() && !GetAppDatabase().UnlockGroup(LockGroup);
    return !locked_;
}

// Posting

bool TStock::UpdateStock(StockPosting posting)
{
    switch (posting) {
    case spNone: return true;
    case spDepotSettings: return transact([this] { writeSettings(); });
    case spSalesOrder:
    case spPurchaseOrder: return transact([&] { writeOrders(Purchase || posting == spPurchaseOrder); });
    default: break;
    }

    MoveIds moveIds;
    if (!transact([&] { moveIds = writeMoves(); }))
        return false;
    if (NextMoveId != TStockDepot::NoMove)
        NextMoveId += Depots.newMoveCount();
    for (const auto &[request, id] : std::as_const(moveIds))
        request->SetMoveId(id);
    return true;
}

void TStock::writeSettings()
{
    for (const TStockDepot &request : Depots) {
        CheckDepotRow(request.ArticleId, request.DepotId);
        GetAppDatabase().execute(
            stockSQL("UPDATE {stocks} SET {stock.minimum}=?, {stock.alert}=COALESCE(?, {stock.alert}),"
                     " {stock.location}=? WHERE {stock.article}=? AND {stock.depot}=?"),
            {request.MinimumStock, toValue(request.AlertStock), SQLBoundValue(request.LocationId),
             request.ArticleId, request.DepotId});
    }
}

void TStock::writeOrders(bool fromSuppliers)
{
    const ProgressScope progress;
    for (const TStockDepot &request : Depots) {
        StepProgress(progress, LoadText(UpdatingStock));
        if (request.Quantity != 0)
            addOrdered(ReadArticle(request.ArticleId), request.DepotId,
                       fromSuppliers ? OrderedQuantities{.fromSuppliers = request.Quantity}
                                     : OrderedQuantities{.forCustomers = request.Quantity});
    }
}

TStock::MoveIds TStock::writeMoves()
{
    const ProgressScope progress;
    MoveIds moveIds;
    int nextId = firstNewMoveId();
    for (TStockDepot &request : Depots) {
        StepProgress(progress, LoadText(UpdatingStock));
        if (request.MoveId != TStockDepot::NoMove)
            revalueFromStoredMove(request.MoveId);

        if (request.Delete) {
            if (request.MoveId != TStockDepot::NoMove)
                GetAppDatabase().execute(stockSQL("DELETE FROM {moves} WHERE {move.id}=?"), {request.MoveId});
            moveIds.emplaceBack(&request, TStockDepot::NoMove);
        } else if (isNewMove(request)) {
            AddArticleToUpdate(request.ArticleId, request.Date);
            writeMove(request, nextId);
            moveIds.emplaceBack(&request, nextId++);
        } else {
            writeMove(request, request.MoveId);
        }
    }
    for (const QString &articleId : articlesToUpdate_.keys())
        logForWebShop(articleId);
    revalueArticles();
    return moveIds;
}

int TStock::firstNewMoveId() const
{
    const int count = Depots.newMoveCount();
    if (NextMoveId != TStockDepot::NoMove || count == 0)
        return NextMoveId;
    const auto first = convertValue<int>(GetAppDatabase().GetNextCounter(stockSQL("{moves}"), "0", count));
    if (!first)
        throwLastError();
    return *first;
}

/// The request may bear another date than the move, or none.
void TStock::revalueFromStoredMove(int moveId)
{
    Rows move = GetAppDatabase().query(
        stockSQL("SELECT {move.article}, {move.date} FROM {moves} WHERE {move.id}=?"), {moveId});
    if (move.next())
        AddArticleToUpdate(move.text(0), move.dateTime(1).date());
}

void TStock::writeMove(const TStockDepot &request, int moveId)
{
    double inStockUnits = 0;
    Currency unitPrice = request.UnitPrice;
    Currency value = request.Value.abs(); // The quantity alone tells the direction.
    if (IsSaleKind(request.DocumentKind)) {
        inStockUnits = ReadArticle(request.ArticleId).soldInStockUnits(request.Quantity);
    } else if (IsPurchaseKind(request.DocumentKind)) {
        const StockArticle article = ReadArticle(request.ArticleId);
        inStockUnits = article.boughtInStockUnits(request.Quantity);
        unitPrice = unitPrice.dividedBy(article.purchaseFactor, StockMoneyDecimals);
        // Multiplied, the rounding of a cheap article's price would make it worth far more, or nothing.
        if (article.purchaseFactor != 1 || value.isZero())
            value = unitPrice.times(inStockUnits, StockMoneyDecimals).abs();
    } else if (IsStockKind(request.DocumentKind)) {
        inStockUnits = request.Quantity;
    }

    TAppDatabase &database = GetAppDatabase();
    const QVariantList figures{request.Quantity, inStockUnits, toValue(unitPrice), toValue(value), moveId};
    if (!isNewMove(request)) {
        database.execute(
            stockSQL("UPDATE {moves} SET {move.quantity}=?, {move.stockQuantity}=?, {move.price}=?,"
                     " {move.value}=?, {move.inventoryQuantity}=0, {move.inventoryPrice}=0"
                     " WHERE {move.id}=?"),
            figures);
        return;
    }
    database.execute(
        stockSQL(
            "INSERT INTO {moves} ({move.quantity}, {move.stockQuantity}, {move.price}, {move.value},"
            " {move.id}, {move.date}, {move.article}, {move.depot}, {move.origin}, {move.document},"
            " {move.kind}, {move.order}, {move.number}, {move.line}, {move.runningCost},"
            " {move.runningQuantity}, {move.runningValue}, {move.inventoryQuantity}, {move.inventoryPrice})"
            " VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0, 0, 0, 0, 0)"),
        figures + QVariantList{toValue(request.Date), request.ArticleId, request.DepotId,
                               request.OriginDepotId, request.DocumentId, request.DocumentKind,
                               request.DocumentOrder, SQLBoundValue(request.DocumentNumber), request.LineId});
}

// Revaluation

bool TStock::ChangeMovesDate(int documentId, const QString &documentKind, QDate oldDate, QDate newDate)
{
    return transact([&] {
        TAppDatabase &database = GetAppDatabase();
        const QString ofDocument = " WHERE {move.kind}=? AND {move.document}=?";
        for (const QVariantList &move :
             database.rows(stockSQL("SELECT DISTINCT {move.article}, {move.date} FROM {moves}" + ofDocument),
                           {documentKind, documentId}))
            AddArticleToUpdate(valueAs<QString>(move[0]),
                               std::min({oldDate, newDate, valueAs<QDate>(move[1])}));
        database.execute(stockSQL("UPDATE {moves} SET {move.date}=?" + ofDocument),
                         {toValue(newDate), documentKind, documentId});
        revalueArticles();
    });
}

void TStock::AddArticleToUpdate(const QString &articleId, QDate from)
{
    if (!from.isValid())
        from = beginningOfTime();
    articlesToUpdate_[articleId] = std::min(from, articlesToUpdate_.value(articleId, from));
}

bool TStock::Revalue()
{
    return transact([this] { revalueArticles(); });
}

void TStock::revalueArticles()
{
    for (const auto &[articleId, from] : articlesToUpdate_.asKeyValueRange()) {
        if (RevaluedBy) {
            RevaluedBy->AddArticleToUpdate(articleId, from);
            continue;
        }
        replayMoves(*this, articleId, from);
        refreshFigures(ReadArticle(articleId));
    }
}

bool TStock::transact(const std::function<void()> &work)
{
    try {
        GetAppDatabase().transaction(work);
        return true;
    } catch (const DatabaseError &error) {
        report(error.message());
        return false;
    }
}

void TStock::StepProgress(const ProgressScope &progress, const QString &caption)
{
    if (!NoProgress && ProgressMax > 0)
        progress.show({.text = caption, .position = ++ProgressPosition, .maximum = ProgressMax});
}

void TStock::report(const QString &text)
{
    if (Errors)
        Errors->AddError(text);
    else
        showError(text);
}
