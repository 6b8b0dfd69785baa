#pragma once

// The lines of a document that is made out of another. Each line is computed; the totals are the caller's.

#include "documents/trade/TransferRequests.h"

class TVyNodePce;
class TVyPceAchVteCommLivr;

/// At the end when `before` is null.
void addTextLine(TVyPceAchVte &document, const QString &text, TVyNodePce *before = nullptr);
/// The same with the designation as it is stored.
void addDesignation(TVyPceAchVte &document, const QString &rtf, TVyNodePce *before);

struct DeliveryLineOptions {
    bool keepQuantities = false; ///< the source's lines say how much they deliver now; otherwise all
    bool merge = false;          ///< equal article lines become one
};

/// Appends what `source` delivers, and all its lines that aren't articles.
void CopyLinesFrom(TVyPceAchVte &source, TVyPceAchVte &target, DeliveryLineOptions options);

/// Turns the lines of `invoice`, copied one to one from `order`, into what is billed, each telling what has
/// left the stock already. The order ends closed or fully delivered, and unsaved. False when no article is
/// left to bill.
bool CopyLinesForInvoice(TVyPceAchVteCommLivr &order, TVyPceAchVte &invoice, TransferOptions options);
