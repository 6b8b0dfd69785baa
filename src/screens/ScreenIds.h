#pragma once

/// The numbers by which screens are opened. A record form has the navigator type of its business object.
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

inline constexpr int UserGroup = 2;
inline constexpr int User = 3;
inline constexpr int Statistics = 4;
inline constexpr int SalesQuote = 10;
inline constexpr int SalesInvoice = 11;
inline constexpr int PostCode = 13;
inline constexpr int Province = 14;
inline constexpr int Unit = 15;
inline constexpr int ArticleFamily = 16;
inline constexpr int Country = 17;
inline constexpr int PaymentTerms = 18;
inline constexpr int Article = 19;
inline constexpr int Customer = 20;
inline constexpr int Prospect = 21;
inline constexpr int Supplier = 22;
inline constexpr int Contact = 23;
inline constexpr int Title = 24;
inline constexpr int CustomerFamily = 25;
inline constexpr int CustomerContact = 26;
inline constexpr int ProspectContact = 27;
inline constexpr int SupplierContact = 28;
inline constexpr int Bank = 29;
inline constexpr int CustomerDueDate = 30;
inline constexpr int SupplierDueDate = 31;
inline constexpr int CustomerPayment = 32;
inline constexpr int SupplierPayment = 33;
inline constexpr int Home = 34;
inline constexpr int CustomerHistory = 35;
inline constexpr int StockEntry = 43;
inline constexpr int StockMove = 45;
inline constexpr int Representative = 46;
inline constexpr int ProductUser = 50;
inline constexpr int PurchaseQuote = 52;
inline constexpr int PurchaseInvoice = 56;
inline constexpr int SupplierFamily = 59;
inline constexpr int SupplierHistory = 60;
inline constexpr int PeriodicInvoice = 61;
inline constexpr int Remittance = 62;
inline constexpr int Location = 66;
inline constexpr int Event = 67;
inline constexpr int AccountingTransfer = 2002;
inline constexpr int PaymentReminders = 2012;
inline constexpr int Account = 4000;
inline constexpr int Journal = 4001;

inline constexpr int SalesDocuments = listOf(SalesQuote);
inline constexpr int PurchaseDocuments = listOf(PurchaseQuote);
inline constexpr int StockDocuments = listOf(StockEntry);

} // namespace Screen
