#include "documents/stock/ProductStock.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"

namespace {
constexpr TextId ArticleLocked{11690};
}

QString TVyStock::GetLockErrorText(const QString &articleId) const
{
    return FormatText(ArticleLocked, articleId);
}

QHash<QString, QString> TVyTablesInfo::InitNames() const
{
    return {
        {"depots", "Depots"},
        {"depot.id", "deID"},

        {"articles", "Article"},
        {"article.id", "arID"},
        {"article.label", "arLib"},
        {"article.onWebShop", "arDispoWeb"},
        {"article.salesFactor", "arUniteCoVe"},
        {"article.purchaseFactor", "arUniteCoAc"},
        {"article.onHand", "arStkReel"},
        {"article.forCustomers", "arQteComCli"},
        {"article.fromSuppliers", "arQteComFou"},
        {"article.virtual", "arStkVirtuel"},
        {"article.averageCost", "arPump"},
        {"article.value", "arValStock"},

        // One row for each article and depot
        {"stocks", "StockDepots"},
        {"stock.article", "sdarID"},
        {"stock.depot", "sddeID"},
        {"stock.onHand", "sdStkReel"},
        {"stock.forCustomers", "sdQteComCli"},
        {"stock.fromSuppliers", "sdQteComFou"},
        {"stock.virtual", "sdStkVirtuel"},
        {"stock.minimum", "sdStkMini"},
        {"stock.alert", "sdStkAlerte"},
        {"stock.averageCost", "sdPump"},
        {"stock.value", "sdValStock"},
        {"stock.location", "sdloID"},

        {"moves", "StockMvmts"},
        {"move.id", "smID"},
        {"move.date", "smDate"},
        {"move.article", "smarID"},
        {"move.depot", "smdeID"},
        {"move.origin", "smdeIDOrig"},
        {"move.document", "smpeID"},
        {"move.kind", "smpeType"},
        {"move.order", "smpeOrdre"},
        {"move.number", "smNumero"},
        {"move.line", "smplID"},
        {"move.quantity", "smQte"},
        {"move.stockQuantity", "smQteStock"},
        {"move.price", "smPU"},
        {"move.value", "smVal"},
        {"move.runningCost", "smPUMPDep"},
        {"move.runningQuantity", "smStkQteDep"},
        {"move.runningValue", "smStkValDep"},
        {"move.inventoryQuantity", "smQteI"},
        {"move.inventoryPrice", "smPUI"},
    };
}

MoveOrigin originOfMove(const QVariant &moveKey)
{
    const QVariantList move =
        GetAppDatabase().rows("SELECT smpeType, smpeID FROM StockMvmts WHERE smID=?", {moveKey}).value(0);
    return {.side = valueAs<QString>(move.value(0)), .document = move.value(1)};
}
