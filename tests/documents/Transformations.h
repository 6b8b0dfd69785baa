#pragma once

// From one document to the next, in the shop. Each gives a `Doc` whose key is -1 when nothing was made.

#include "documents/kinds/OrderDeliveries.h"
#include "tests/documents/TradeShop.h"

/// `request` needn't name the source and the target.
Doc turn(Doc source, int targetType, TransferRequest request = {});

/// Opens an order as its delivery form does, with these quantities typed on its first lines.
std::unique_ptr<TVyPceAchVteCommLivr> startDelivery(Doc order, const QList<double> &quantities);
Doc deliverPart(Doc order, const QList<double> &quantities, std::optional<int> type = {});

/// How a user moves a line into another document.
enum class LineMove { Cut, CopyAndDelete, Drag };
/// Neither document is saved.
void moveLine(TVyNodePce &line, TVyPceAchVte &to, LineMove way = LineMove::Cut);

/// `failEachStatement` for an operation that makes documents.
///
/// Two failed reads are got over by reading again: that of an edit counter, and that of a schedule before it
/// is locked. After these the write of a header or a payment fails too, so that the later steps still get
/// their turn.
QString failEachStatementOfCopy(const std::function<bool()> &operation,
                                const QStringList &ignoredTables = {"AppLock"});
