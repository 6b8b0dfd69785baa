#pragma once

// The one list of the numbers of records. A number is the `NavigatorType` of the business object and the
// `FormId` of its form; `Screen::listOf` gives its list. Other screens declare their numbers with their
// subject.

namespace RecordType {
inline constexpr int UserGroup = 2;
inline constexpr int User = 3;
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
inline constexpr int StockMove = 45;
inline constexpr int Representative = 46;
inline constexpr int ProductUser = 50;
inline constexpr int ProductUserGroup = 51;
inline constexpr int SupplierFamily = 59;
inline constexpr int PeriodicInvoice = 61;
inline constexpr int Remittance = 62;
inline constexpr int Location = 66;
inline constexpr int Event = 67;
} // namespace RecordType

/// Those of documents, which their headers store too.
namespace DocType {
inline constexpr int SalesQuote = 10;
inline constexpr int SalesInvoice = 11;
inline constexpr int SalesCreditNote = 12;
inline constexpr int DepositInvoice = 37;
inline constexpr int DepositCreditNote = 38;
inline constexpr int SalesOrder = 39;
inline constexpr int SalesOrderDelivery = 40; ///< stored as `SalesOrder`
inline constexpr int SalesDeliveryNote = 41;
inline constexpr int SalesReturnNote = 42;
inline constexpr int StockEntry = 43;
inline constexpr int StockExit = 44;
inline constexpr int PurchaseQuote = 52;
inline constexpr int PurchaseOrder = 53;
inline constexpr int PurchaseDeliveryNote = 54;
inline constexpr int PurchaseReturnNote = 55;
inline constexpr int PurchaseInvoice = 56;
inline constexpr int PurchaseCreditNote = 57;
inline constexpr int PurchaseOrderDelivery = 58; ///< stored as `PurchaseOrder`
inline constexpr int SalesCorrective = 63;
inline constexpr int PurchaseCorrective = 64;
} // namespace DocType
