#pragma once

#include "documents/base/DocumentWithStock.h"

/// Goods that enter or leave the stock without a third party. It has no totals, and no negative quantity.
class TVyPceStock : public TVyPceWithStock {
public:
    using TVyPceWithStock::TVyPceWithStock;

    int GetTVAIdDef() const override;
    bool HasRE() const override { return true; }

    /// Saves a copy of a stored document, of the same type and date unless others are given. A failure is
    /// shown.
    static void DuplicatePceStock(const QVariant &sourceKey, int sourceType, int targetType = -1,
                                  QDate date = {}, const QString &number = {});

protected:
    void CreateColumns() override;
    bool DoValidate() override;
};

class TVyPceStockEnt : public TVyPceStock {
public:
    static constexpr int NavigatorType = DocType::StockEntry;
    using TVyPceStock::TVyPceStock;

protected:
    void FillLineFromArticle(TVyNodePce &line, const TVyTreeArticleItem &article) override;
};

class TVyPceStockSor : public TVyPceStock {
public:
    static constexpr int NavigatorType = DocType::StockExit;
    using TVyPceStock::TVyPceStock;
};
