#pragma once

#include "foundation/rights/UserRights.h"

/// The rights of the product. Their numbers are stored with every user and group.
namespace Right {
inline constexpr int NewCompany = 0;
inline constexpr int DeleteCompany = 4;

inline constexpr int ReferenceTables = 200;
inline constexpr int Articles = 201;
inline constexpr int Banks = 202;
inline constexpr int Customers = 203;
inline constexpr int Suppliers = 204;
inline constexpr int ThirdPartyHistory = 205;
inline constexpr int PaymentMethods = 206;
inline constexpr int Contacts = 219;
inline constexpr int Users = 302;

inline constexpr int SalesQuotes = 220;
inline constexpr int SalesOrders = 221;
inline constexpr int DeliveryNotes = 222;
inline constexpr int SalesReturns = 223;
inline constexpr int SalesInvoices = 224;
inline constexpr int SalesCreditNotes = 225;
inline constexpr int DepositCreditNotes = 226;
inline constexpr int DepositInvoices = 227;
inline constexpr int SalesCorrectiveInvoices = 228;
inline constexpr int PurchaseQuotes = 229;
inline constexpr int PurchaseOrders = 230;
inline constexpr int ReceiptNotes = 231;
inline constexpr int PurchaseReturns = 232;
inline constexpr int PurchaseInvoices = 233;
inline constexpr int PurchaseCreditNotes = 234;
inline constexpr int PurchaseCorrectiveInvoices = 235;
inline constexpr int StockEntries = 236;
inline constexpr int StockExits = 237;

inline constexpr int PeriodicInvoicing = 210;
inline constexpr int Restocking = 211;
inline constexpr int Remittances = 212;
inline constexpr int AccountingTransfer = 213;
inline constexpr int Statistics = 214;
inline constexpr int CustomerPayments = 215;
inline constexpr int SupplierPayments = 216;

inline constexpr int MailMerge = 218;
inline constexpr int Backup = 800;
inline constexpr int Restore = 801;
inline constexpr int Import = 804;
inline constexpr int Export = 805;

// Screens ask for these, but the catalogue doesn't declare them: they are open to every user.
inline constexpr int SalesLists = 207;
inline constexpr int PurchaseLists = 208;
inline constexpr int StockLists = 209;
inline constexpr int Repair = 803;
} // namespace Right

/// That of the table's own list, where the columns of the table follow it in other lists too; for all others
/// `None`.
int rightBehindLinks(const QString &table);

/// A user with the product's catalogue of rights, in which each right stands once.
class TAppUserVy : public TAppUser {
protected:
    void DefineRights() override;
};
