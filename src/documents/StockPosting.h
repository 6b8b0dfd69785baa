#pragma once

/// What a posting writes.
enum StockPosting {
    spNone = -1,
    spDepotSettings = 1, ///< minimum, alert level and location
    // Ordered quantities
    spSalesOrder = 2,
    spPurchaseOrder = 6,
    // Moves
    spSalesDelivery = 3,
    spSalesInvoice = 4,
    spSalesReturn = 5, ///< also credit notes
    spPurchaseDelivery = 7,
    spPurchaseInvoice = 8,
    spPurchaseReturn = 9, ///< also credit notes
    spStockDocument = 20,
};

/// What a positive quantity does to the stock or, on an order, to the ordered quantity.
enum class StockEffect { None = 0, Raises = +1, Lowers = -1 };
