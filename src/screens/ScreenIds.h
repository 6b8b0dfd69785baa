#pragma once

#include "business/RecordTypes.h"

/// The numbers by which screens are opened. A record form has the number of its record; a screen that
/// shows none adds its number to this namespace in a header of its own subject.
namespace Screen {

inline constexpr int None = -1;
inline constexpr int ListBit = 0x8000;

constexpr int listOf(int recordId)
{
    return recordId | ListBit;
}
constexpr int recordOf(int listId)
{
    return listId & ~ListBit;
}
constexpr bool isList(int id)
{
    return id >= 0 && (id & ListBit);
}

inline constexpr int SalesDocuments = listOf(DocType::SalesQuote);
inline constexpr int PurchaseDocuments = listOf(DocType::PurchaseQuote);
inline constexpr int StockDocuments = listOf(DocType::StockEntry);

} // namespace Screen
