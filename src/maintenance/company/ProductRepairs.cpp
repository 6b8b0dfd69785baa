#include "maintenance/company/ProductRepairs.h"

#include "business/schema/DeliveryStates.h"
#include "documents/base/DocumentWithStock.h"
#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/ValueKinds.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "maintenance/company/FileRepair.h"
#include "platform/values/Collation.h"
#include "settlements/payments/ProductPayments.h"

namespace {

constexpr TextId RecalculatingCounters{11171};
constexpr TextId RegeneratingStock{11172};
constexpr TextId DocumentFailed{11173};
constexpr TextId RecalculatingAllocations{11181};

constexpr DocFamily Families[] = {DocFamily::Sales, DocFamily::Stock, DocFamily::Purchases};

// Allocations

bool allocateAgain(const TradeSide &side, int dueDate, int paymentKey)
{
    std::unique_ptr<TReglement> payment;
    if (side.isPurchases)
        payment = create<TVyReglementFournisseur>();
    else
        payment = create<TVyReglementClient>();
    payment->SetKeyValue(paymentKey);
    if (!payment->Refresh() || !payment->Edit())
        return false;
    TEcheancier &schedule = payment->GetEcheancier();
    const TEcheance *due = schedule.Lock() ? schedule.FindEcheance(dueDate) : nullptr;
    if (!due || !schedule.Allocate(*due, schedule.GetMontantRegle(*due)))
        return false;
    payment->SetModified(true);
    return payment->Post();
}

// Counters

bool isNumber(const QString &code)
{
    return !code.isEmpty() && TrailingDigits(code).size() == code.size();
}

bool comesBefore(const QString &a, const QString &b)
{
    const QString digitsA = TrailingDigits(a), digitsB = TrailingDigits(b);
    if (const int order = a.chopped(digitsA.size()).compare(b.chopped(digitsB.size()), Qt::CaseInsensitive))
        return order < 0;
    const qsizetype width = std::max(digitsA.size(), digitsB.size());
    return digitsA.rightJustified(width, '0') < digitsB.rightJustified(width, '0');
}

/// What a counter's codes begin with; nothing for one that is lost.
std::optional<QString> seriesOf(TAppDatabase &database, const QString &counter)
{
    const auto next =
        valueAs<QString>(database.value("SELECT soValue FROM Societe WHERE soField=?", {"ac" + counter}));
    return next.isEmpty() ? std::nullopt : std::optional(next.chopped(TrailingDigits(next).size()));
}

bool isOfSeries(const QString &code, const std::optional<QString> &series)
{
    const qsizetype digits = TrailingDigits(code).size();
    return !series || (digits > 0 && sameText(code.chopped(digits), *series));
}

enum class Preference { None, Numbers };

/// Of the first column; empty without rows. With `Numbers`, other codes count only when there is no number.
QString highestCode(Rows rows, const std::optional<QString> &series, Preference preference = Preference::None)
{
    QString highest, highestNumber;
    while (rows.next()) {
        const QString code = rows.text(0);
        QString &best = preference == Preference::Numbers && isNumber(code) ? highestNumber : highest;
        if (isOfSeries(code, series) && (best.isEmpty() || comesBefore(best, code)))
            best = code;
    }
    return highestNumber.isEmpty() ? highest : highestNumber;
}

void setCounter(TAppDatabase &database, const QString &name, const QString &code)
{
    const QVariantList values{code, "ac" + name};
    if (database.execute("UPDATE Societe SET soValue=? WHERE soField=?", values) == 0)
        database.execute("INSERT INTO Societe (soValue, soField, soUser, soWks) VALUES (?, ?, '', '')",
                         values);
}

void setCounterAfter(TAppDatabase &database, const QString &name, QString code)
{
    if (!code.isEmpty() && IncrementNumericSuffix(code))
        setCounter(database, name, code);
}

QString counterOf(const DocumentKind &kind)
{
    return "Piece_" + QString::number(kind.type);
}

QString purgeNoteOf(const DocumentKind &kind)
{
    return "Epure_" + QString::number(kind.type);
}

/// Of the documents that meet the further `condition`, and of those that a purge has taken.
QString highestNumber(TAppDatabase &database, const DocumentKind &kind, const QString &condition = {})
{
    const QString sql = "SELECT veNumero FROM PceVenEnt WHERE veType=?" + condition +
                        " UNION ALL SELECT soValue FROM Societe WHERE soField=?";
    return highestCode(database.query(onSide(kind.family, sql), {kind.type, "ac" + purgeNoteOf(kind)}),
                       seriesOf(database, counterOf(kind)));
}

void recalcTableCounter(TAppDatabase &database, const TroDicoTable &table)
{
    const TroDicoIndex *primary = table.primaryIndex();
    const TroDicoColumn *key =
        primary ? database.GetDictionary().FindColumn(table.Name(), (*primary->Columns().begin())->Name())
                : nullptr;
    if (!key || !key->AutoUnique())
        return;
    const QString select = isNumeric(key->DataType()) ? "SELECT MAX(%1) FROM %2" : "SELECT %1 FROM %2";
    setCounterAfter(
        database, table.Name(),
        highestCode(database.query(select.arg(key->Name(), table.Name())), {}, Preference::Numbers));
}

// Stock

struct TColItemPce {
    int id;
    int type;
    qint64 order;
    QDateTime date;
};

void clearStock(TAppDatabase &database)
{
    const QString zeros = "%1StkReel=0, %1QteComCli=0, %1QteComFou=0, %1StkVirtuel=0, %1Pump=0, %1ValStock=0";
    // No document could make the moves of the purged ones again.
    database.execute("DELETE FROM StockMvmts WHERE smpeID<>-1");
    database.execute("UPDATE StockDepots SET " + zeros.arg("sd"));
    database.execute("UPDATE Article SET " + zeros.arg("ar"));
}

/// The moves of purged documents count again, also for articles that no other document moves.
void addArticlesOfPurgedMoves(TAppDatabase &database, TVyStock &revaluation)
{
    for (const QVariantList &row : database.rows(
             "SELECT arID FROM Article WHERE arID IN (SELECT smarID FROM StockMvmts WHERE smpeID=-1)"))
        revaluation.AddArticleToUpdate(valueAs<QString>(row[0]), {});
}

/// All but those that post nothing, orders that have been delivered or closed among them.
std::vector<TColItemPce> documentsToReplay(TAppDatabase &database)
{
    std::vector<TColItemPce> documents;
    for (const DocFamily family : Families) {
        const QString delivery = family == DocFamily::Stock ? "''" : "veLivree";
        const QString select =
            "SELECT veID, veType, veOrdre, veDate, " + delivery + " FROM PceVenEnt ORDER BY veID";
        for (Rows row = database.query(onSide(family, select)); row.next();) {
            const DocumentKind *kind = findDocumentKind(int(row.integer(1)));
            if (!kind ||
                (kind->stockMoveKind != spNone && !(kind->isOrder() && DeliveryState::isFinal(row.text(4)))))
                documents.push_back(
                    {int(row.integer(0)), int(row.integer(1)), row.integer(2), row.dateTime(3)});
        }
    }
    std::ranges::stable_sort(documents, [](const TColItemPce &a, const TColItemPce &b) {
        return a.date != b.date ? a.date < b.date : a.order < b.order;
    });
    return documents;
}

} // namespace

bool recalcAllocations(TAppDatabase &database, const TradeSide &side, TaskProgress &progress)
{
    progress.showStatus(LoadText(RecalculatingAllocations));
    const QString select = "SELECT ehID, rgID FROM EchReg INNER JOIN Echeance ON egehID=ehID"
                           " INNER JOIN PceVenEnt ON ehIDDoc=veID INNER JOIN Reglement ON egrgID=rgID"
                           " WHERE veTiersID<>rgTiersID AND ehType=?";
    Transaction transaction(database.GetConnection());
    const auto strays = database.rows(side.sql(select), {side.isPurchases});
    for (int done = 0; const QVariantList &row : strays) {
        progress.showPosition(done++, int(strays.size()));
        if (!allocateAgain(side, row[0].toInt(), row[1].toInt()))
            return false;
    }
    transaction.commit();
    progress.showPosition(0, 0);
    return true;
}

bool recalcCounters(TAppDatabase &database, TaskProgress &progress)
{
    progress.showStatus(LoadText(RecalculatingCounters));
    Transaction transaction(database.GetConnection());
    for (const TroDicoTable *table : database.GetDictionary().Tables())
        recalcTableCounter(database, *table);

    for (const DocumentKind &kind : documentKinds())
        setCounterAfter(database, counterOf(kind), highestNumber(database, kind));

    const std::pair<QString, QString> codes[] = {{"nClient", "SELECT clID FROM Client"},
                                                 {"nArticle", "SELECT arID FROM Article"},
                                                 {"nFournisseur", "SELECT foID FROM Fournisseur"}};
    for (const auto &[counter, select] : codes)
        setCounterAfter(database, counter, highestCode(database.query(select), seriesOf(database, counter)));
    transaction.commit();
    progress.showPosition(0, 0);
    return true;
}

void noteNumbersUpTo(TAppDatabase &database, QDate limit)
{
    database.transaction([&] {
        for (const DocumentKind &kind : documentKinds()) {
            if (kind.family != DocFamily::Sales)
                continue;
            const QString number =
                highestNumber(database, kind, " AND veDate<" + SQLDateToStr(limit.addDays(1)));
            if (!number.isEmpty())
                setCounter(database, purgeNoteOf(kind), number);
        }
    });
}

bool regenerateStock(TAppDatabase &database, TaskProgress &progress)
{
    progress.showStatus(LoadText(RegeneratingStock));
    Transaction transaction(database.GetConnection());
    clearStock(database);
    const std::vector<TColItemPce> documents = documentsToReplay(database);
    TVyPceWithStock::Regeneration shared;
    for (int done = 0; const TColItemPce &document : documents) {
        progress.showPosition(done++, int(documents.size()));
        bool regenerated = false;
        guarded([&] {
            regenerated = TVyPceWithStock::RegenerateStockMoves(document.id, document.type, &shared);
        });
        if (!regenerated) {
            progress.showPosition(-1, 0);
            progress.showStatus(FormatText(DocumentFailed, document.id));
            progress.showPosition(-1, 0);
            return false;
        }
    }
    addArticlesOfPurgedMoves(database, shared.revaluation);
    if (!shared.revaluation.Revalue())
        return false;
    transaction.commit();
    progress.showPosition(0, 0);
    return true;
}

void registerProductRepairTools()
{
    const auto allocationsOf = [](const TradeSide &side) {
        return [&side](TAppDatabase &database, TaskProgress &progress) {
            return recalcAllocations(database, side, progress);
        };
    };
    const auto balancesOf = [](const TradeSide &side) {
        return [&side](TAppDatabase &database, TaskProgress &progress) {
            recalcBalance(database, side, {}, &progress);
            return true;
        };
    };
    // clang-format off
    const TFileRepairTool tools[] = {
        // name              caption        failure
        {"Recalcul",         TextId{11168}},
        {"EchClient",        TextId{11177}, TextId{11178}, allocationsOf(salesSide())},
        {"EchFournisseur",   TextId{11179}, TextId{11180}, allocationsOf(purchaseSide())},
        {"SoldeClient",      TextId{3280},  TextId{3281},  balancesOf(salesSide())},
        {"SoldeFournisseur", TextId{3282},  TextId{3283},  balancesOf(purchaseSide())},
        {"Compteurs",        TextId{11169}, TextId{11170}, recalcCounters},
        {"Regenerer",        TextId{11174}},
        {"MouvtStock",       TextId{11175}, TextId{11176}, regenerateStock},
    };
    // clang-format on
    for (const TFileRepairTool &tool : tools)
        GetFileRepairTools().Add(tool);
}
