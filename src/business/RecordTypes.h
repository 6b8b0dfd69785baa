#pragma once

// The one list of the numbers of records. A number is the `NavigatorType` of the business object and the
// `FormId` of its form; `Screen::listOf` gives its list. Other screens declare their numbers with their
// subject.

namespace RecordType {
enum : int {
    UserGroup = 2,
    User = 3,
    PostCode = 13,
    Province = 14,
    Unit = 15,
    ArticleFamily = 16,
    Country = 17,
    PaymentTerms = 18,
    Article = 19,
    Customer = 20,
    Prospect = 21,
    Supplier = 22,
    Contact = 23,
    Title = 24,
    CustomerFamily = 25,
    CustomerContact = 26,
    ProspectContact = 27,
    SupplierContact = 28,
    Bank = 29,
    CustomerDueDate = 30,
    SupplierDueDate = 31,
    CustomerPayment = 32,
    SupplierPayment = 33,
    StockMove = 45,
    Representative = 46,
    ProductUser = 50,
    ProductUserGroup = 51,
    SupplierFamily = 59,
    PeriodicInvoice = 61,
    Remittance = 62,
    Location = 66,
    Event = 67,
};
} // namespace RecordType

/// Those of documents, which their headers store too.
namespace DocType {
enum : int {
    SalesQuote = 10,
    SalesInvoice = 11,
    SalesCreditNote = 12,
    DepositInvoice = 37,
    DepositCreditNote = 38,
    SalesOrder = 39,
    SalesOrderDelivery = 40, ///< stored as `SalesOrder`
    SalesDeliveryNote = 41,
    SalesReturnNote = 42,
    StockEntry = 43,
    StockExit = 44,
    PurchaseQuote = 52,
    PurchaseOrder = 53,
    PurchaseDeliveryNote = 54,
    PurchaseReturnNote = 55,
    PurchaseInvoice = 56,
    PurchaseCreditNote = 57,
    PurchaseOrderDelivery = 58, ///< stored as `PurchaseOrder`
    SalesCorrective = 63,
    PurchaseCorrective = 64,
};
} // namespace DocType
