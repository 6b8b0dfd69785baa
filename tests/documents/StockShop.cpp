#include "tests/documents/StockShop.h"

#include "documents/Registration.h"
#include "tests/documents/DocumentBooks.h"

#include <map>

namespace {

Currency money(const QVariant &value)
{
    return valueAs<Currency>(value);
}

/// The stock of an article in a depot, kept by rules written apart from the engine's.
struct Shelf {
    Currency quantity;
    Currency value;
    Currency cost;

    Currency currentCost() const { return quantity > 0 ? cost : 0; }

    void takeOut(Currency count, Currency worth)
    {
        quantity -= count;
        value = quantity > 0 ? std::max(value - worth, Currency()) : 0;
    }

    void bringIn(Currency count, Currency price, Currency worth)
    {
        const bool wasEmpty = quantity <= 0;
        quantity += count;
        if (quantity <= 0) {
            value = 0;
            return;
        }
        if (count < 0 && worth > value) // more than there was in them
            worth = cost.times(-count, 2);
        value = wasEmpty ? worth.times(quantity).dividedBy(count, 2)
                         : std::max(value + worth * count.sign(), Currency());
        cost = std::max(wasEmpty ? price : value.dividedBy(quantity, 2), Currency());
    }

    QString text() const
    {
        return QString("%1 worth %2 at %3").arg(quantity.toString(), value.toString(), cost.toString());
    }
};

Shelf shelfAt(const QVariantList &row, int first)
{
    return {money(row[first]), money(row[first + 1]), money(row[first + 2])};
}

class StockAudit {
public:
    explicit StockAudit(TAppDatabase &books) : books_(books)
    {
        replayMoves();
        checkDepots();
        checkArticles();
    }

    QStringList wrong;

private:
    static QString codeOf(const QVariant &value) { return valueAs<QString>(value).toUpper(); }

    void compare(const QString &what, const QString &stored, const QString &expected)
    {
        if (stored != expected)
            wrong << QString("%1 has %2 instead of %3").arg(what, stored, expected);
    }

    void replayMoves()
    {
        for (const QVariantList &row : books_.rows(
                 "SELECT smID, smarID, smdeID, smdeIDOrig, smpeType, smQteStock, smPU, smVal, smStkQteDep,"
                 " smStkValDep, smPUMPDep FROM StockMvmts ORDER BY smDate, smpeOrdre, smID")) {
            std::map<int, Shelf> &depots = shelves_[codeOf(row[1])];
            Shelf &shelf = depots[valueAs<int>(row[2])];
            const int origin = valueAs<int>(row[3], -1);
            const QString side = valueAs<QString>(row[4]);
            const Currency count = money(row[5]);
            const bool leaves = side != "A" && count <= 0;

            Currency price = money(row[6]), worth = money(row[7]);
            if (leaves || side == "V" || origin != -1) {
                price = leaves || side == "V" ? shelf.currentCost() : depots[origin].cost;
                worth = price.times(count.abs(), 2);
            }
            if (leaves)
                shelf.takeOut(-count, worth);
            else
                shelf.bringIn(count, price, worth);

            const QString move = "move " + valueAs<QString>(row[0]);
            compare("the value of " + move, money(row[7]).toString(), worth.toString());
            compare(move, shelfAt(row, 8).text(), shelf.text());
        }
    }

    /// `row` ends with on hand, value, cost, for customers, from suppliers, virtual and the two factors.
    void checkFigures(const QString &what, const QVariantList &row, const Shelf &expected)
    {
        const QVariantList figures = row.last(8);
        const auto factor = [&](int index) { return money(figures[index]) > 0 ? money(figures[index]) : 1; };
        compare(what, shelfAt(figures, 0).text(), expected.text());
        const Currency virtualStock =
            expected.quantity - money(figures[3]).dividedBy(factor(6)) + money(figures[4]).times(factor(7));
        compare("the virtual stock of " + what, money(figures[5]).toString(), virtualStock.toString());
    }

    void checkDepots()
    {
        for (const QVariantList &row : books_.rows(
                 "SELECT sdarID, sddeID, arID, sdStkReel, sdValStock, sdPump, sdQteComCli, sdQteComFou,"
                 " sdStkVirtuel, arUniteCoVe, arUniteCoAc FROM StockDepots LEFT JOIN Article ON "
                 "arID=sdarID")) {
            const QString what = codeOf(row[0]) + " in depot " + valueAs<QString>(row[1]);
            if (isNothing(row[2]))
                wrong << what + " is no article";
            checkFigures(what, row, shelves_[codeOf(row[0])][valueAs<int>(row[1])]);
        }
    }

    void checkArticles()
    {
        for (const QVariantList &row :
             books_.rows("SELECT arID, arStkReel, arValStock, arPump, arQteComCli, arQteComFou, arStkVirtuel,"
                         " arUniteCoVe, arUniteCoAc FROM Article")) {
            Shelf total;
            for (const auto &[depot, shelf] : shelves_[codeOf(row[0])]) {
                total.quantity += shelf.quantity;
                total.value += shelf.value;
            }
            if (total.quantity > 0)
                total.cost = total.value.dividedBy(total.quantity, 2);
            else
                total.value = 0;
            checkFigures(codeOf(row[0]), row, total);
        }
    }

    TAppDatabase &books_;
    std::map<QString, std::map<int, Shelf>> shelves_;
};

QVariantList columnsOf(TAppDatabase &books, const QString &columns, const QString &article)
{
    const QList<QVariantList> rows =
        books.rows("SELECT " + columns + " FROM Article WHERE arID=?", {article});
    if (rows.isEmpty())
        throw Error("There is no article " + article);
    return rows.first();
}

} // namespace

StockShop::StockShop()
{
    registerDocuments();
    addBooksCheck("stock", [](TAppDatabase &books) { return StockAudit(books).wrong; });
    addBooksCheck("totals", totalsAgainstLines);
    addBooksCheck("lines", linesAgainstMoves);
    addBooksCheck("billed notes", billedNotesAgainstLines);
}

QString StockShop::article(const QString &code, const FieldValues &values) const
{
    return add<TVyArticle>(FieldValues{{"arID", code}, {"arLib", code}} + values);
}

QString StockShop::stockOf(const QString &article) const
{
    return shelfAt(columnsOf(db(), "arStkReel, arValStock, arPump", article), 0).text();
}

double StockShop::onHand(const QString &article) const
{
    return valueAs<double>(columnsOf(db(), "arStkReel", article).first());
}

QString StockShop::ordersOf(const QString &article) const
{
    const QVariantList row = columnsOf(db(), "arQteComCli, arQteComFou, arStkVirtuel", article);
    return QString("%1 for customers, %2 from suppliers, %3 virtual")
        .arg(money(row[0]).toString(), money(row[1]).toString(), money(row[2]).toString());
}
