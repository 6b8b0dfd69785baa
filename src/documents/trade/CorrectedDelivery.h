#pragma once

// An order counts what its deliveries have brought: its notes, and the invoices that delivered a part of it.
// When the goods of one of them are corrected, or it is deleted, the order follows in the same transaction. A
// document into which lines of a delivery have moved is a delivery too.

#include "documents/trade/Goods.h"

#include <optional>

class TVyPceAchVte;

struct DeliveryCorrection {
    int order;
    QString orderNumber;
    bool orderIsInvoiced; ///< that invoice has billed the goods as they were: the correction is refused
    QList<Goods> goods;
};

/// Makes a document that has no source a delivery of the order whose goods its pasted lines have brought, if
/// that is of the same third party. One that sells further goods of these articles stays apart, and tells
/// that the order awaits them again.
void joinOrder(TVyPceAchVte &document);

/// What the running edit of a delivery changes for its order: nothing when it has none, or when the goods
/// stay. It compares the lines with those of the table, so it is asked before they are written.
std::optional<DeliveryCorrection> correctionOf(const TVyPceAchVte &delivery);
/// The same for its delete.
std::optional<DeliveryCorrection> correctionByDelete(const TVyPceAchVte &delivery);

/// What the user is told, with the way back.
QString refusalOf(const DeliveryCorrection &correction);

/// Inside the transaction of the delivery's save or delete, whose stock locks have been given back: the order
/// counts the corrected goods, and its state and the ordered quantities follow. The delivery tells for which
/// goods the order waits again. Throws on failure.
void followInOrder(TVyPceAchVte &delivery, const DeliveryCorrection &correction);
