#pragma once

// The figures that the stock engine keeps for each article and depot. Everything here throws when a statement
// fails, and belongs in the engine's transaction.

#include "platform/values/Currency.h"

#include <QDate>

/// Stock is valued in cents, whatever the company's decimals.
inline constexpr int StockMoneyDecimals = 2;

/// What there is of an article. The quantity is exact too, so that 0.1 + 0.2 - 0.3 leaves nothing.
struct StockLevel {
    Currency quantity;
    Currency value;
    Currency averageCost;

    bool operator==(const StockLevel &) const = default;
};

/// On open orders, in the units of their documents.
struct OrderedQuantities {
    double forCustomers = 0;
    double fromSuppliers = 0;
};

/// What the engine needs to know of an article.
struct StockArticle {
    QString id;
    bool exists = false;
    double salesFactor = 1;    ///< sales units in one stock unit
    double purchaseFactor = 1; ///< stock units in one purchase unit
    OrderedQuantities ordered = {};

    double soldInStockUnits(double quantity) const;
    double boughtInStockUnits(double quantity) const;
};

StockArticle ReadArticle(const QString &articleId);
/// Adds the article's row of that depot when it is missing, and gives what is on order there.
OrderedQuantities CheckDepotRow(const QString &articleId, int depotId);

/// Both also bring the virtual stock in line, and do nothing for an article that doesn't exist.
void addOrdered(const StockArticle &article, int depotId, OrderedQuantities added);
/// Gives each depot the figures of its last move, and the article their sum.
void refreshFigures(const StockArticle &article);

/// As the last move of that depot before `date` left it.
StockLevel levelBefore(const QString &articleId, int depotId, QDate date);
