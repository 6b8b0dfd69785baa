#pragma once

#include "documents/stock/StockEngine.h"
#include "documents/stock/StockTableNames.h"
#include "platform/values/Value.h"

/// The letters stored in `smpeType`.
namespace StockSide {
inline constexpr QLatin1String Sales{"V"};
inline constexpr QLatin1String Purchases{"A"};
inline constexpr QLatin1String Stock{"S"};
} // namespace StockSide

/// The document that wrote a stock move.
struct MoveOrigin {
    QString side; ///< a `StockSide`; empty when there is no such move
    QVariant document;
};
MoveOrigin originOfMove(const QVariant &moveKey);

/// The stock engine of the product's documents.
class TVyStock : public TStock {
public:
    bool IsPurchaseKind(const QString &kind) const override { return kind == StockSide::Purchases; }
    bool IsStockKind(const QString &kind) const override { return kind == StockSide::Stock; }
    bool IsSaleKind(const QString &kind) const override { return kind == StockSide::Sales; }

protected:
    QString GetLockErrorText(const QString &articleId) const override;
};

class TVyTablesInfo : public TTablesInfo {
protected:
    QHash<QString, QString> InitNames() const override;
};
