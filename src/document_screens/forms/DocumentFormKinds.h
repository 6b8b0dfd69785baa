#pragma once

// What tells the forms of the kinds of document apart, beyond what documents/DocumentKinds.h says of the
// kind.

#include "documents/DocumentKinds.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"

#include <algorithm>

struct DocumentFormKind {
    int type;
    int right;
    TextId caption;
    int picture;
    struct {
        int form, header, lines, footer;
    } help;
    bool fixedTerms = false; ///< the payment terms can't be chosen
};

// clang-format off
inline constexpr DocumentFormKind DocumentFormKinds[] = {
    {DocType::SalesQuote,           Right::SalesQuotes,                TextId{10860}, Picture::PceVteDev, {1201, 1204, 1207, 1210}},
    {DocType::SalesOrder,           Right::SalesOrders,                TextId{11590}, Picture::PceCom,    {1226, 1227, 1228, 1229}},
    {DocType::SalesDeliveryNote,    Right::DeliveryNotes,              TextId{11591}, Picture::Livraison, {1230, 1231, 1232, 1233}},
    {DocType::SalesReturnNote,      Right::SalesReturns,               TextId{11592}, Picture::PceBR,     {1234, 1235, 1236, 1237}, true},
    {DocType::SalesInvoice,         Right::SalesInvoices,              TextId{10861}, Picture::PceVteFac, {1202, 1205, 1208, 1211}},
    {DocType::SalesCorrective,      Right::SalesCorrectiveInvoices,    TextId{12481}, Picture::PceVteFac, {1270, 1205, 1208, 1211}},
    {DocType::SalesCreditNote,      Right::SalesCreditNotes,           TextId{10862}, Picture::PceVteAvo, {1203, 1206, 1209, 1212}, true},
    {DocType::DepositInvoice,       Right::DepositInvoices,            TextId{10876}, Picture::PceVteFac, {1216, 1217, 1218, 1219}, true},
    {DocType::DepositCreditNote,    Right::DepositCreditNotes,         TextId{10877}, Picture::PceVteAvo, {1220, 1221, 1222, 1224}, true},

    {DocType::PurchaseQuote,        Right::PurchaseQuotes,             TextId{12009}, Picture::PceVteDev, {1242, 1245, 1248, 1251}},
    {DocType::PurchaseOrder,        Right::PurchaseOrders,             TextId{11590}, Picture::PceCom,    {1256, 1257, 1258, 1259}},
    {DocType::PurchaseDeliveryNote, Right::ReceiptNotes,               TextId{12013}, Picture::Reception, {1260, 1261, 1262, 1263}},
    {DocType::PurchaseReturnNote,   Right::PurchaseReturns,            TextId{12014}, Picture::PceBR,     {1264, 1265, 1266, 1267}},
    {DocType::PurchaseInvoice,      Right::PurchaseInvoices,           TextId{10861}, Picture::PceVteFac, {1243, 1246, 1249, 1252}},
    {DocType::PurchaseCorrective,   Right::PurchaseCorrectiveInvoices, TextId{12481}, Picture::PceVteFac, {1271, 1246, 1249, 1252}},
    {DocType::PurchaseCreditNote,   Right::PurchaseCreditNotes,        TextId{10862}, Picture::PceVteAvo, {1244, 1247, 1250, 1253}, true},

    {DocType::StockEntry,           Right::StockEntries,               TextId{11799}, Picture::PceStk,    {1501, 1502, 1503, 0}},
    {DocType::StockExit,            Right::StockExits,                 TextId{11800}, Picture::PceStk,    {1504, 1505, 1506, 0}},
};
// clang-format on

/// `type` must be that of a row.
constexpr const DocumentFormKind &documentFormKind(int type)
{
    return *std::ranges::find(DocumentFormKinds, type, &DocumentFormKind::type);
}
