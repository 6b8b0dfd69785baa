#pragma once

#include "documents/StockPosting.h"
#include "platform/messages/ErrorList.h"
#include "platform/values/Currency.h"

#include <QDate>
#include <QMap>

#include <deque>
#include <functional>

class ProgressScope;
class TAppObjData;

/// One request to the engine: an article line of a document, or the settings of an article, for one depot.
struct TStockDepot {
    static constexpr int NoMove = -1;
    static constexpr int NoDepot = -1;

    int MoveId = NoMove; ///< of the line's existing move
    QString ArticleId = {};
    int DepotId = 0;
    int OriginDepotId = NoDepot; ///< of a transfer
    int DocumentId = 0;
    int DocumentOrder = 0;
    QString DocumentNumber = {};
    QString DocumentKind = {}; ///< the letter of its side
    int LineId = 0;
    QDate Date = {}; ///< needed for a new move only: an existing one keeps its date
    /// In the units of the document. Of a move, the whole quantity, negative when it leaves the stock; of an
    /// order, what is added to the ordered quantity.
    double Quantity = 0;
    Currency UnitPrice = {};
    Currency Value = {};
    bool Delete = false; ///< removes the move instead of writing it

    double MinimumStock = 0;
    std::optional<double> AlertStock = {}; ///< none: the stored level stays
    QString LocationId = {};

    /// Tells the line the id of its new move, or `NoMove` after a delete, once the posting has succeeded. If
    /// a transaction around the posting is rolled back, it is for the document to put the former id back.
    std::function<void(int moveId)> NotifyMoveId = {};
    void SetMoveId(int id);
};

/// Requests keep their addresses.
class TStockDepots : public std::deque<TStockDepot> {
public:
    TStockDepot &Add(TStockDepot request = {}) { return emplace_back(std::move(request)); }
    int Count() const { return int(size()); }
    /// The first one, whatever the case; null when there is none.
    const TStockDepot *FindByArticle(const QString &articleId) const;
    /// How many moves a posting would insert.
    int newMoveCount() const;
};

/// Turns the article lines of one document into stock: fill `Depots`, then `LockStock`, `UpdateStock`,
/// `UnlockStock`. Tables and columns come from `GetTablesInfo`, the sides of documents from a subclass.
///
/// **Stock is a ledger.** An article's stock on hand, its value and its average cost are what its moves give
/// when they are replayed by date, document order and id, whatever was back-dated, changed or deleted. After
/// each operation that answered true:
/// - every move carries the figures of its article in its depot just after it;
/// - an outgoing move and a customer's return are valued at the average cost of that moment, a transfer at
///   that of its origin; other incoming moves keep the price that they were posted with;
/// - a depot's figures are those of its last move, and an article's are the sum of its depots;
/// - a stock of nothing or less is worth nothing, and no stock is worth less;
/// - virtual stock = stock on hand - ordered by customers + ordered from suppliers, in stock units.
///
/// Each operation is all or nothing, in a transaction or savepoint of its own. The moves of an article that
/// has been deleted stay and are revalued, but there are no figures to keep for it.
class TStock {
public:
    virtual ~TStock() = default;

    TStockDepots Depots;
    bool Purchase = false; ///< a sales order then counts as ordered from suppliers
    /// The first of `Depots.newMoveCount()` ids that the caller has reserved. While it is `NoMove`, a posting
    /// takes them from the counter itself.
    int NextMoveId = TStockDepot::NoMove;
    /// Receives refusals and failures of the database; without it, they are shown.
    TAppErrors *Errors = nullptr;

    QString LockGroup;       ///< an empty one gets a new id
    bool QuietLocks = false; ///< who holds a refused lock isn't shown
    int ProgressPosition = 0;
    int ProgressMax = 0; ///< 0 shows no progress
    bool NoProgress = false;
    /// For many documents in one transaction: postings leave their articles to the `Revalue` of that engine,
    /// and the stock is no ledger until then.
    TStock *RevaluedBy = nullptr;

    /// Locks the moves, the depot rows and each article of the requests, and points `Errors` to the list of
    /// `document`. A refusal drops the requests; the locks taken until then go with their group.
    bool LockStock(TAppObjData &document);
    /// Gives back every lock of the group.
    bool UnlockStock();
    bool Locked() const { return locked_; }

    /// Posts the requests, and revalues the articles whose moves have changed. `spNone` writes nothing.
    bool UpdateStock(StockPosting posting);
    /// Gives all moves of a document another date, and revalues from the earlier one.
    bool ChangeMovesDate(int documentId, const QString &documentKind, QDate oldDate, QDate newDate);

    /// For every later `Revalue`. Of several dates the earliest holds; an empty one stands for the first
    /// move.
    void AddArticleToUpdate(const QString &articleId, QDate from);
    /// Replays the moves of those articles and refreshes their figures. Moves that are right aren't written.
    bool Revalue();

    virtual bool IsPurchaseKind(const QString & /*documentKind*/) const { return false; }
    virtual bool IsStockKind(const QString & /*documentKind*/) const { return false; }
    virtual bool IsSaleKind(const QString & /*documentKind*/) const { return false; }

protected:
    virtual QString GetLockErrorText(const QString & /*articleId*/) const { return {}; }

private:
    /// The requests whose move has come or gone, with their new ids.
    using MoveIds = QList<std::pair<TStockDepot *, int>>;

    bool lockTablesAndArticles();
    bool transact(const std::function<void()> &work);
    void writeSettings();
    void writeOrders(bool fromSuppliers);
    MoveIds writeMoves();
    int firstNewMoveId() const;
    void writeMove(const TStockDepot &request, int moveId);
    void revalueFromStoredMove(int moveId);
    void revalueArticles();
    void StepProgress(const ProgressScope &progress, const QString &caption);
    void report(const QString &text);

    QMap<QString, QDate> articlesToUpdate_;
    bool locked_ = false;
};
