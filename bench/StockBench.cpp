#include "bench/Bench.h"
#include "documents/stock/ProductStock.h"
#include "platform/database/SqliteFile.h"
#include "tests/documents/StockShop.h"

#include <sqlite3.h>

#include <array>

namespace {

constexpr int ArticleCount = 100'000;
constexpr int LookUps = 10'000;
constexpr int LaterMoves = 10'000;
constexpr int Runs = 5;

QString codeOf(int article)
{
    return 'A' + QString::number(article);
}

QString barCodeOf(int article)
{
    return QString::number(8'400'000'000'000 + article);
}

void addArticles(TAppDatabase &database)
{
    database.transaction([&] {
        for (int article = 0; article < ArticleCount; ++article)
            database.execute("INSERT INTO Article (arID, arLib, arCodeBarre) VALUES (?, 'Tornillo', ?)",
                             {codeOf(article), barCodeOf(article)});
    });
}

/// Purchases and sales of one article by turns, ten a day.
void addMoves()
{
    TVyStock stock;
    for (int move = 0; move < LaterMoves; ++move) {
        const bool sale = move % 2 == 1;
        stock.Depots.Add({.ArticleId = codeOf(0),
                          .DocumentOrder = move,
                          .DocumentKind = sale ? StockSide::Sales : StockSide::Purchases,
                          .Date = QDate(2007, 1, 1).addDays(move / 10),
                          .Quantity = sale ? -7.0 : 10.0,
                          .UnitPrice = 5 + move % 7});
    }
    CHECK_INVARIANT(stock.UpdateStock(spStockDocument));
}

void measureLookUps(SqliteFile &file, const QString &column, QString (*keyOf)(int))
{
    const QString select = "SELECT * FROM Article WHERE " + column + "=?";
    CHECK_INVARIANT(file.run("EXPLAIN QUERY PLAN " + select).first().last().contains("USING INDEX"));

    const auto ours = [&] {
        TVyTreeArticle found;
        for (int step = 0; step < LookUps; ++step)
            CHECK_INVARIANT(TVyArticle::LoadTreeItem(found, keyOf(step * (ArticleCount / LookUps))));
    };
    report({.name = "stock: find one of 100,000 articles by " + column,
            .ours = millisecondsOf(ours, Runs) / LookUps * 1000,
            .goal = 100,
            .unit = "µs"});
}

void postBackDatedMove()
{
    TVyStock stock;
    stock.Depots.Add({.ArticleId = codeOf(0),
                      .DocumentKind = StockSide::Purchases,
                      .Date = QDate(2006, 1, 1),
                      .Quantity = 100,
                      .UnitPrice = 9});
    CHECK_INVARIANT(stock.UpdateStock(spPurchaseInvoice));
}

/// Reads the same rows in the same order and writes five figures of each back, computing nothing.
void rewriteOnLibrary(SqliteFile &file)
{
    file.run("BEGIN IMMEDIATE");
    const auto select =
        file.prepare("SELECT smPU, smVal, smStkQteDep, smStkValDep, smPUMPDep, smID FROM StockMvmts"
                     " WHERE smarID='A0' AND smDate>='2007-01-01 00:00:00' ORDER BY smDate, smpeOrdre, smID");
    std::vector<std::array<double, 6>> rows;
    while (sqlite3_step(select.get()) == SQLITE_ROW) {
        auto &row = rows.emplace_back();
        for (size_t column = 0; column < row.size(); ++column)
            row[column] = sqlite3_column_double(select.get(), int(column));
    }
    CHECK_INVARIANT(rows.size() == LaterMoves);

    const auto update = file.prepare("UPDATE StockMvmts SET smPU=?, smVal=?, smStkQteDep=?+1, smStkValDep=?,"
                                     " smPUMPDep=? WHERE smID=?");
    for (const auto &row : rows) {
        for (int column = 0; column < 5; ++column)
            sqlite3_bind_double(update.get(), column + 1, row[size_t(column)]);
        sqlite3_bind_int(update.get(), 6, int(row[5]));
        CHECK_INVARIANT(sqlite3_step(update.get()) == SQLITE_DONE);
        sqlite3_reset(update.get());
    }
    file.run("COMMIT");
}

void measure()
{
    const StockShop shop;
    addArticles(shop.db());
    addMoves();
    SqliteFile file(shop.databaseFile(), SqliteFile::Existing);

    measureLookUps(file, "arID", codeOf);
    measureLookUps(file, "arCodeBarre", barCodeOf);

    Figure figure{.name = "stock: a back-dated move before 10,000 later ones",
                  .ours = qInf(),
                  .yardstick = qInf(),
                  .goalRatio = 3};
    for (int round = 0; round < Runs; ++round) {
        figure.yardstick = std::min(figure.yardstick, millisecondsOf([&] { rewriteOnLibrary(file); }));
        figure.ours = std::min(figure.ours, millisecondsOf(postBackDatedMove));
    }
    CHECK_INVARIANT(shop.disagreements().isEmpty());
    report(figure);
}

} // namespace

TARVOS_BENCH(measure)
