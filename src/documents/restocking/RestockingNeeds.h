#pragma once

// What has to be ordered. Of inactive articles that is only what customers have ordered. All functions throw
// when the database fails.

#include "documents/articles/SupplierTariffs.h"

#include <QDate>

/// Codes or numbers, compared as texts. Both bounds are included, and an empty one is none.
struct CodeRange {
    QString first = {};
    QString last = {};
};

struct RestockingSettings {
    enum Basis {
        VirtualStock,  ///< what a depot lacks to reach its minimum, once all orders have been delivered
        RealStock,     ///< the same with what it holds now
        SalesDocuments ///< all that the quotes and orders of `documents` ask for, whatever the stock
    };

    Basis basis = VirtualStock;
    SupplierChoice supplier = SupplierChoice::Default;
    QDate orderDate = {};
    CodeRange articles = {};
    CodeRange families = {};
    CodeRange documents = {};
};

/// One line of an order to come: an article in one depot, or with one label.
struct TReapproListElement {
    QString article;
    double quantity = 0;   ///< in purchase units, not rounded yet
    QString supplier = {}; ///< empty until one is chosen
};
using TReapproListElements = QList<TReapproListElement>;

/// Only those with something to order: by article, or in the order of the documents' lines.
TReapproListElements elementsToOrder(const RestockingSettings &settings);

/// Whether both numbers are those of sales quotes, or both of sales orders.
bool boundsQuotesOrOrders(const CodeRange &numbers);
