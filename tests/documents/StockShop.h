#pragma once

#include "documents/articles/Article.h"
#include "tests/settlements/Shop.h"

/// The shop with articles. Its books agree only when every move, depot and article carries the figures that a
/// plain replay of the moves gives.
class StockShop : public Shop {
public:
    StockShop();

    /// Saves a new one, labelled like its code and with its stock tracked unless `values` say otherwise.
    QString article(const QString &code, const FieldValues &values = {}) const;

    /// The stored figures, as "16 worth 96 at 6".
    QString stockOf(const QString &article) const;
    double onHand(const QString &article) const;
    /// As "3 for customers, 10 from suppliers, 23 virtual".
    QString ordersOf(const QString &article) const;
};
