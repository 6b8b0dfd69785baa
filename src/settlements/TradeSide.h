#pragma once

#include "business/schema/DocumentFamilies.h"

/// Where one side of the trade keeps its third parties, documents, due dates and payments.
///
/// The two sides number their documents apart, and a customer and a supplier may share a code: whoever reads
/// due dates or payments restricts them to a side.
struct TradeSide {
    DocFamily family;
    QString partyTable;
    QString documentTable;
    QString paymentType; ///< `rgType`
    bool isPurchases;    ///< `ehType`

    /// SQL or a single name that is written for sales, with the tables and columns of this side:
    /// `sql("clNom")` is "clNom" or "foNom".
    QString sql(const QString &text) const { return onSide(family, text); }

    /// The FROM and WHERE of the due dates of one third party, whose code is an SQL expression; further
    /// conditions may follow with AND.
    QString dueDatesOf(const QString &code) const;
};

/// Customers and prospects.
const TradeSide &salesSide();
const TradeSide &purchaseSide();
/// The side of the type code "F", or else that of sales.
const TradeSide &sideOfType(const QString &typeCode);
