#include "documents/base/DocumentWithStock.h"

#include "business/schema/DeliveryStates.h"
#include "documents/arithmetic/Quantities.h"
#include "documents/stock/ProductStock.h"
#include "documents/stock/StockFigures.h"
#include "foundation/company/Database.h"
#include "foundation/options/ProductOptions.h"
#include "platform/office_formats/Rtf.h"
#include "platform/values/Collation.h"

namespace {

constexpr TextId NoDocument{11623};
constexpr TextId ShortOfBoth{11624};
constexpr TextId ShortOfRealStock{11625};
constexpr TextId ShortOfVirtualStock{11830};
constexpr TextId NothingShort{11831};
constexpr TextId ShortageTitle{11832};

/// What a document asks of one article.
struct TQteTotArt {
    const TVyNodePce *firstLine = nullptr;
    double quantity = 0;
    // What the stored document has taken already, and so isn't missing for it.
    double takenFromReal = 0;
    double takenFromExpected = 0;
};
/// By article code in upper case.
using TQteTotArts = QHash<QString, TQteTotArt>;

std::optional<QString> shortageOf(const TQteTotArt &wanted, const LineColumns &pl)
{
    const QString code = wanted.firstLine->GetAsString(pl.arID);
    const QVariantList stock =
        GetAppDatabase()
            .rows("SELECT sdStkReel, sdStkVirtuel FROM StockDepots, Article WHERE sdarID=? AND arID=sdarID",
                  {code})
            .value(0);
    const double real = cleaned(valueAs<double>(stock.value(0)) + wanted.takenFromReal);
    const double expected = cleaned(valueAs<double>(stock.value(1)) + wanted.takenFromExpected);
    const double quantity = cleaned(wanted.quantity);
    if (quantity <= 0 || (quantity <= real && quantity <= expected))
        return std::nullopt;
    const TextId text = quantity <= real      ? ShortOfVirtualStock
                        : quantity > expected ? ShortOfBoth
                                              : ShortOfRealStock;
    return FormatText(text, quantity, code, RtfToPlainText(wanted.firstLine->GetAsString(pl.LibCom)), real,
                      expected);
}

} // namespace

/// One request to the engine, without what the header adds.
struct TVyPceWithStock::Posting {
    TVyNodePce *line = nullptr; ///< null for a deleted one
    int lineId = TNodeCom::NoId;
    QString article = {};
    int moveId = TVyNodePce::NoMove;
    double quantity = 0;
    bool cancels = false;
};

TVyPceWithStock::TVyPceWithStock(QObject *owner) : TVyPce(owner) {}

TVyPceWithStock::~TVyPceWithStock() = default;

// What a line posts

bool TVyPceWithStock::isClosedOrder() const
{
    return kind().isOrder() && valueAs<QString>(pe().Livree.loaded()) == DeliveryState::Closed;
}

bool TVyPceWithStock::IsStockActive() const
{
    // A corrected delivery may have opened it again.
    const bool delivered = kind().isOrder() &&
                           valueAs<QString>(pe().Livree.loaded()) == DeliveryState::Totally &&
                           pe().Livree.text() == DeliveryState::Totally;
    return !valueAs<bool>(pe().Trans.loaded()) && !isClosedOrder() && !delivered;
}

bool TVyPceWithStock::postsStock() const
{
    return KindFlags.testFlag(kfPostsStock) && GetStockMoveKind() != spNone;
}

double TVyPceWithStock::postedQuantity(const LineState &line) const
{
    if (isClosedOrder())
        return 0;
    return kind().stockSign() *
           (kind().isOrder() ? line.remaining : cleaned(line.quantity - line.movedByNotes));
}

Currency TVyPceWithStock::GetPUStockLine(const TVyNodePce &line) const
{
    return IsVente() ? Currency() : line.GetAsCurrency(GetFamily() == DocFamily::Stock ? pl().PA : pl().PR);
}

Currency TVyPceWithStock::GetValStockLine(const TVyNodePce &line) const
{
    if (GetFamily() == DocFamily::Stock)
        return line.GetAsCurrency(pl().MontHT);
    // Notes may have moved a part of it, at their own cost.
    const LineState now = line.state();
    return now.movedByNotes == 0 || now.quantity == 0
               ? now.totalCost
               : now.totalCost.times((now.quantity - now.movedByNotes) / now.quantity, StockMoneyDecimals);
}

/// The price counts only where it values the stock.
bool TVyPceWithStock::needsRewriting(const TVyNodePce &line) const
{
    const LineState now = line.state(), &before = line.Loaded;
    if (postedQuantity(now) != postedQuantity(before) || now.quantity != before.quantity)
        return true;
    if (GetFamily() == DocFamily::Stock)
        return postedQuantity(now) > 0 && now.purchasePrice != before.purchasePrice;
    return !IsVente() && (now.cost != before.cost || now.totalCost != before.totalCost);
}

// Requests

void TVyPceWithStock::addRequest(TVyStock &stock, const Posting &posting)
{
    TStockDepot &request = stock.Depots.Add({.MoveId = posting.moveId,
                                             .ArticleId = posting.article,
                                             .DocumentId = key(),
                                             .DocumentOrder = pe().Ordre.integer(),
                                             .DocumentNumber = pe().Numero.text(),
                                             .DocumentKind = GetSideLetter(),
                                             .LineId = posting.lineId,
                                             .Date = pe().Date.date(),
                                             .Quantity = posting.quantity,
                                             .Delete = posting.cancels || posting.quantity == 0});
    if (TVyNodePce *line = posting.line) {
        request.UnitPrice = GetPUStockLine(*line);
        request.Value = GetValStockLine(*line);
        request.NotifyMoveId = [line](int id) { line->SetStockMoveId(id); };
    }
}

void TVyPceWithStock::addCancellation(TVyStock &stock, TVyNodePce *line, int lineId, const LineState &loaded)
{
    if (loaded.movesStock())
        addRequest(stock, {.line = line,
                           .lineId = lineId,
                           .article = loaded.article,
                           .moveId = loaded.stockMoveId,
                           .quantity = -GetQteStockOld(loaded),
                           .cancels = true});
}

void TVyPceWithStock::AddDeletedLineMoves(TVyStock &stock)
{
    for (const auto &record : std::as_const(Lines().DeletedNodes()))
        addCancellation(stock, nullptr, record->Id, static_cast<const TDeletedNodePce &>(*record).Loaded);
}

void TVyPceWithStock::WriteStockMove(TVyStock &stock, bool cancelAll, bool regenerateAll)
{
    for (TVyNodePce *line : Lines().lines()) {
        const LineState now = line->state(), before = regenerateAll ? LineState() : line->Loaded;
        const bool moves = now.movesStock() && !cancelAll;
        Posting posting{
            .line = line, .lineId = line->GetId(), .article = now.article, .quantity = postedQuantity(now)};

        if (moves && before.movesStock() && sameText(now.article, before.article)) {
            // A move is rewritten whole; an ordered quantity only changes by the difference.
            posting.moveId = before.stockMoveId;
            if (kind().isOrder())
                posting.quantity = cleaned(posting.quantity - GetQteStockOld(before));
            if (needsRewriting(*line))
                addRequest(stock, posting);
            continue;
        }
        addCancellation(stock, line, line->GetId(), before);
        if (moves && posting.quantity != 0)
            addRequest(stock, posting);
    }
}

std::unique_ptr<TVyStock> TVyPceWithStock::createStock()
{
    auto stock = std::make_unique<TVyStock>();
    stock->Purchase = IsPurchaseSide();
    stock->Errors = &GetErrors();
    stock->LockGroup = lockGroup();
    stock->QuietLocks = locksWillBeRetried() || hasOption(ooSilent);
    stock->NoProgress = hasOption(ooSilent);
    return stock;
}

std::unique_ptr<TVyStock> TVyPceWithStock::requestsOfSave()
{
    std::unique_ptr<TVyStock> stock = createStock();
    const bool regenerate = KindFlags.testFlag(kfRegenerateMoves);
    if (!regenerate)
        AddDeletedLineMoves(*stock);
    WriteStockMove(*stock, false, regenerate);
    return stock;
}

bool TVyPceWithStock::post(TVyStock &stock) const
{
    constexpr int WorthAProgressBar = 100;
    if (stock.Depots.Count() >= WorthAProgressBar)
        stock.ProgressMax = stock.Depots.Count();
    return stock.Depots.empty() || stock.UpdateStock(StockPosting(GetStockMoveKind()));
}

// Saving and deleting

bool TVyPceWithStock::savePostsStock() const
{
    return postsStock() && (IsStockActive() || KindFlags.testFlag(kfRegenerateMoves));
}

bool TVyPceWithStock::dateHasMoved() const
{
    return KindFlags.testFlag(kfMovesFollowDate) && !kind().isOrder() && State() == osEdit &&
           pe().Date.date() != valueAs<QDate>(pe().Date.loaded());
}

bool TVyPceWithStock::LockForWrite()
{
    if (!TVyPce::LockForWrite())
        return false;
    if (!savePostsStock())
        return true;

    const std::unique_ptr<TVyStock> stock = requestsOfSave();
    if (dateHasMoved()) {
        // Every article of the document will be revalued, also those of untouched lines.
        for (const TVyNodePce *line : Lines().lines()) {
            if (line->Loaded.movesStock())
                stock->Depots.Add({.ArticleId = line->Loaded.article});
        }
    }
    return stock->Depots.empty() || stock->LockStock(*this);
}

bool TVyPceWithStock::RunSaveBatch()
{
    // The moves come first, so that the lines are written with their ids.
    return (!savePostsStock() || GenerateStockMoves()) && TVyPce::RunSaveBatch();
}

bool TVyPceWithStock::GenerateStockMoves()
{
    return post(*requestsOfSave()) &&
           (!dateHasMoved() ||
            createStock()->ChangeMovesDate(key(), GetSideLetter(), valueAs<QDate>(pe().Date.loaded()),
                                           pe().Date.date()));
}

bool TVyPceWithStock::DeleteRelated()
{
    if (!TVyPce::DeleteRelated())
        return false;
    if (!postsStock())
        return true;
    const std::unique_ptr<TVyStock> stock = createStock();
    TVyPceWithStock::WriteStockMove(*stock, true, false);
    return stock->Depots.empty() || (stock->LockStock(*this) && post(*stock));
}

bool TVyPceWithStock::RegenerateStockMoves(int id, int type, Regeneration *shared)
{
    // The document isn't saved: today's rules and parameters must neither refuse it nor change its figures.
    // It needs no locks either, since its caller has the company alone.
    std::unique_ptr<TVyPce> own;
    std::unique_ptr<TVyPce> &loaded = shared ? shared->readers[type] : own;
    if (!loaded)
        loaded = CreatePceByType(type);
    auto *document = dynamic_cast<TVyPceWithStock *>(loaded.get());
    if (!document)
        return false;
    document->DocFlags.setFlag(dfBlankLines, false);
    document->KindFlags |= kfRegenerateMoves | kfNoCreditWarning;
    document->setOption(ooSilent);
    document->SetKeyValue(id);
    if (!document->Refresh())
        return false;
    if (!document->savePostsStock())
        return true;

    TAppDatabase &database = GetAppDatabase();
    Transaction transaction(database.GetConnection());
    const std::unique_ptr<TVyStock> stock = document->requestsOfSave();
    stock->Errors = nullptr;
    stock->RevaluedBy = shared ? &shared->revaluation : nullptr;
    // Lines may have changed places since their goods moved.
    QHash<int, int> formerMoves, moveOfLine;
    for (const TVyNodePce *line : document->Lines().lines()) {
        if (line->StockMoveId() != TVyNodePce::NoMove)
            formerMoves.insert(line->GetId(), line->StockMoveId());
    }
    std::ranges::stable_sort(stock->Depots, {}, [&](const TStockDepot &request) {
        return formerMoves.value(request.LineId, std::numeric_limits<int>::max());
    });
    for (TStockDepot &request : stock->Depots)
        request.NotifyMoveId = [&moveOfLine, line = request.LineId](int move) { moveOfLine[line] = move; };
    if (!document->post(*stock))
        return false;
    const QString update = onSide(document->GetFamily(), "UPDATE PceVenLig SET vlsmID=? WHERE vlID=?");
    for (const TVyNodePce *line : document->Lines().lines()) {
        if (const int move = moveOfLine.value(line->GetId(), TVyNodePce::NoMove); move != line->StockMoveId())
            database.execute(update, {move, line->GetId()});
    }
    transaction.commit();
    return true;
}

// Shortages

bool TVyPceWithStock::SkipStockShortageCheck() const
{
    return !kind().is(DocRole::StockExit) && (!IsVente() || kind().isReturn());
}

bool TVyPceWithStock::checksStock(bool force) const
{
    return KindFlags.testFlag(kfPostsStock) && !hasOption(ooSilent) && !SkipStockShortageCheck() &&
           (force || GetAppOptionsVy().ShowMessRuptureArt());
}

void TVyPceWithStock::CheckStockShortageLine(TVyNodePce *line, bool force)
{
    const QList<TVyNodePce *> lines = line ? QList{line} : QList<TVyNodePce *>();
    if (force)
        CheckStockShortageList(lines, force);
    else
        tellShortagesBeside(lines);
}

void TVyPceWithStock::tellShortagesBeside(const QList<TVyNodePce *> &typed)
{
    if (!OnLineNotice || typed.isEmpty())
        return CheckStockShortageList(typed, false);
    if (!checksStock(false))
        return;
    if (const TAppErrors shortages = shortagesOf(typed); !shortages.isEmpty())
        OnLineNotice(*typed.last(), shortages.text());
}

void TVyPceWithStock::CheckStockShortageList(const QList<TVyNodePce *> &lines, bool force)
{
    if (!checksStock(force))
        return;
    TAppErrors messages = shortagesOf(lines);
    if (messages.isEmpty() && force)
        messages.AddError(LoadText(NothingShort), ekInformation);
    if (!messages.isEmpty()) {
        const QScopedValueRollback shown(GetErrors(), messages);
        ShowErrors(LoadText(ShortageTitle), true);
    }
}

TAppErrors TVyPceWithStock::shortagesOf(const QList<TVyNodePce *> &lines)
{
    const auto articleOf = [this](const TVyNodePce &line) { return line.GetAsString(pl().arID).toUpper(); };
    TQteTotArts untested;
    const auto giveBack = [&](const LineState &stored) {
        if (!stored.movesStock())
            return;
        TQteTotArt &total = untested[stored.article.toUpper()];
        const double taken = stored.quantity - stored.movedByNotes;
        total.takenFromReal += kind().isOrder() ? 0 : taken;
        total.takenFromExpected += kind().isOrder() ? kind().stockSign() * postedQuantity(stored) : taken;
    };
    // The order that is being delivered has reserved these goods.
    if (IsVente() && !kind().isOrder() && State() == osInsert) {
        for (const QVariantList &row :
             GetAppDatabase().rows("SELECT vlarID, vlQteRest FROM PceVenLig, PceVenEnt WHERE vlveID=veID AND "
                                   "veID=? AND veType=? "
                                   "AND vlQteRest>0",
                                   {pe().IDPrec.integer(), DocType::SalesOrder}))
            untested[valueAs<QString>(row[0]).toUpper()].takenFromExpected += valueAs<double>(row[1]);
    }
    for (const auto &record : std::as_const(Lines().DeletedNodes()))
        giveBack(static_cast<const TDeletedNodePce &>(*record).Loaded);
    for (const TVyNodePce *line : Lines().lines()) {
        giveBack(line->Loaded);
        if (!line->isArticle() || !line->SuiviStk())
            continue;
        TQteTotArt &total = untested[articleOf(*line)];
        total.firstLine = total.firstLine ? total.firstLine : line;
        // What delivery notes have moved has left already.
        total.quantity += GetQteLine(*line) - (kind().isOrder() ? 0 : line->state().movedByNotes);
    }

    TAppErrors messages;
    for (const TVyNodePce *line : lines) {
        const TQteTotArt total = untested.take(articleOf(*line));
        if (const auto shortage = total.firstLine ? shortageOf(total, pl()) : std::nullopt)
            messages.AddError(*shortage, ekWarning);
    }
    return messages;
}

TVyPceWithStock::CheckedLine TVyPceWithStock::checkedFormOf(const TVyNodePce *line) const
{
    return line ? CheckedLine{line->GetAsString(pl().arID), GetQteLine(*line)} : CheckedLine();
}

void TVyPceWithStock::DoChangeNode(TVyNodePce *left, TVyNodePce *entered)
{
    TVyPce::DoChangeNode(left, entered);
    const CheckedLine before = std::exchange(entered_, checkedFormOf(entered ? entered : left));
    const bool typing =
        inEditOrInsert() && calcState() != CalcState::Deleting && !isBusy(bfLoading | bfWriting);
    if (left && typing && checkedFormOf(left) != before)
        CheckStockShortageLine(left, false);
}

void TVyPceWithStock::ResetLineTracking()
{
    TVyPce::ResetLineTracking();
    entered_ = checkedFormOf(Lines().FocusedNode());
}

void TVyPceWithStock::AfterPasteLines(const QList<TVyNodePce *> &pasted, PasteMode mode)
{
    TVyPce::AfterPasteLines(pasted, mode);
    tellShortagesBeside(pasted);
}

// Tracking

void TVyPceWithStock::RefreshSuiviStk()
{
    TVyActualisation(this, TVyActualisation::RefreshTracking).Execute();
}

TVyActualisation::TVyActualisation(TVyPceWithStock *document, QFlags<Option> options)
    : document_(document), options_(options)
{
    if (!document)
        throw Error(LoadText(NoDocument));
}

bool TVyActualisation::Execute()
{
    if (!options_.testFlag(RefreshTracking))
        return true;
    // By position, since the first change may reload the lines.
    for (int index = 0; TVyNodePce *line = document_->Lines().Item(index); ++index) {
        const QString code = line->GetAsString(document_->pl().arID);
        line->SetSuiviStk(
            line->isArticle() && !code.isEmpty() &&
            valueAs<bool>(GetAppDatabase().value("SELECT arSuiviStk FROM Article WHERE arID=?", {code})));
    }
    return true;
}
