#pragma once

// The product's print screens, a row each. None has a query or a layout of its own: those are its models', in
// its category folder, and its criteria become conditions on their data views.

#include "documents/DocumentKinds.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/ProductRights.h"
#include "pictures/Pictures.h"
#include "printing/window/CriteriaDeclarations.h"
#include "reports/data/DataView.h"
#include "screens/ScreenIds.h"

#include <span>

/// The product's kinds of criterion. CriterionKinds.h tells what each one shows.
namespace Criterion {
enum : int {
    SalesNumbers = 1,
    Customers = 2,
    Representatives = 5,
    Articles = 8,
    ArticleFamilies = 9,
    QuoteState = 10,
    Prospects = 17,
    Countries = 20,
    Provinces = 21,
    PostCodes = 22,
    Units = 23,
    PaymentTerms = 27,
    Banks = 28,
    Titles = 30,
    Suppliers = 38,
    CustomerFamilies = 41,
    CustomerContacts = 42,
    ProspectContacts = 43,
    SupplierContacts = 44,
    OneCustomer = 45,
    OneCustomerFamily = 46,
    OneArticle = 47,
    OneArticleFamily = 48,
    SalesKinds = 49,
    DueLimit = 50,
    ValidityLimit = 51,
    DueState = 52,
    CustomerLanguage = 53,
    StockNumbers = 54,
    Users = 56,
    SupplierFamilies = 57,
    PurchaseNumbers = 58,
    Remittances = 59,
    OneSupplier = 60,
    OneSupplierFamily = 61,
    PurchaseKinds = 62,
    PeriodicInvoices = 63,
    SupplierLanguage = 64,
    Locations = 66,
    ThirdParties = 67,
    Contacts = 68,
    DormantArticles = 69,
};
} // namespace Criterion

struct PrintScreenRow {
    /// Stands for the screen's number, so that the kinds of document can share their lists.
    static constexpr int OwnNumber = -2;
    static constexpr bool MasterOnly = true;

    struct Selection {
        int kind;
        const char *table;
        const char *field = "";
        int extra = -1;
        bool masterOnly = false;
    };

    struct Filter {
        const char *table = "";
        const char *field = "";
        const char *value = nullptr; ///< none: the screen's number
        bool masterOnly = false;
        ViewCriterion::Test test = ViewCriterion::Equal;
    };

    struct Action {
        enum Opens {
            List, ///< on the tab `filterId`
            NewRecord,
            ThirdParty, ///< the record of the code in "ClientDu"
        };
        const char *name = nullptr; ///< none: no action
        TextId caption{};
        int picture = -1;
        Opens opens = List;
        int screen = Screen::None;
        int filterId = -1;
    };

    int number = 0;
    const char *name = "";
    TextId caption{};
    int rightsType = -1;
    std::array<TextId, 3> folder{}; ///< from the outermost; those that aren't needed stay 0
    const char *keyRange = "";      ///< "Client" for "ClientDu" and "ClientAu"
    std::span<const Selection> criteria;
    std::span<const char *const> sortOrders;
    Filter filter;
    std::array<Action, 3> actions{};

    /// Below the report folder.
    QString category() const
    {
        QStringList names;
        for (TextId text : folder)
            if (text != TextId{})
                names << LoadText(text);
        return names.join('/');
    }
};

namespace print_screens {
// clang-format off

using Row = PrintScreenRow;
using Action = Row::Action;

inline constexpr TextId DocumentsFolder{11581};
inline constexpr TextId SalesFolder{11582};
inline constexpr TextId PurchasesFolder{12240};
inline constexpr TextId StockFolder{11606};

inline constexpr const char *SalesOrder[] = {"PceVenEnt.veNumero;", "PceVenEnt.veDate;PceVenEnt.veNumero;"};
inline constexpr const char *PurchaseOrder[] = {"PceAchEnt.aeNumero;", "PceAchEnt.aeDate;PceAchEnt.aeNumero;"};
inline constexpr const char *StockOrder[] = {"PceStkEnt.seNumero;", "PceStkEnt.seDate;PceStkEnt.seNumero;"};

inline constexpr Row::Selection SalesCriteria[] = {
    {Criterion::CustomerLanguage, "Client",    "clLangueID"},
    {Criterion::SalesNumbers,     "PceVenEnt", "veNumero", Row::OwnNumber, Row::MasterOnly},
    {Criterion::Period,           "PceVenEnt", "veDate"},
    {Criterion::Customers,        "PceVenEnt", "veTiersID", 1},
};
inline constexpr Row::Selection PurchaseCriteria[] = {
    {Criterion::SupplierLanguage, "Fournisseur", "foLangueID"},
    {Criterion::PurchaseNumbers,  "PceAchEnt",   "aeNumero", Row::OwnNumber, Row::MasterOnly},
    {Criterion::Period,           "PceAchEnt",   "aeDate"},
    {Criterion::Suppliers,        "PceAchEnt",   "aeTiersID", 3},
};
inline constexpr Row::Selection StockCriteria[] = {
    {Criterion::StockNumbers, "PceStkEnt", "seNumero", Row::OwnNumber},
    {Criterion::Period,       "PceStkEnt", "seDate"},
};
inline constexpr Row::Selection SalesPlanningCriteria[] = {
    {Criterion::SalesNumbers, "PceVenEnt", "veNumero", DocType::SalesOrder},
    {Criterion::Period,       "PceVenEnt", "veDate"},
    {Criterion::Customers,    "PceVenEnt", "veTiersID"},
};
inline constexpr Row::Selection PurchasePlanningCriteria[] = {
    {Criterion::PurchaseNumbers, "PceAchEnt", "aeNumero", DocType::PurchaseOrder},
    {Criterion::Period,          "PceAchEnt", "aeDate"},
    {Criterion::Suppliers,       "PceAchEnt", "aeTiersID"},
};

constexpr Action newDocument(TextId caption, int picture)
{
    return {"actNavDocN", caption, picture, Action::NewRecord, Row::OwnNumber};
}
inline constexpr Action NewQuote = newDocument(TextId{3184}, Picture::PceVteDevN);
inline constexpr Action NewOrder = newDocument(TextId{11600}, Picture::PceVteDevN);
inline constexpr Action NewNote = newDocument(TextId{11601}, Picture::PceVteDevN);
inline constexpr Action NewReturn = newDocument(TextId{11602}, Picture::PceVteAvoN);
inline constexpr Action NewInvoice = newDocument(TextId{3185}, Picture::PceVteFacN);
inline constexpr Action NewCreditNote = newDocument(TextId{3200}, Picture::PceVteAvoN);
inline constexpr Action NewDeposit = newDocument(TextId{3215}, Picture::PceVteFacN);
inline constexpr Action NewDepositCredit = newDocument(TextId{3360}, Picture::PceVteAvoN);

constexpr Row sales(int type, const char *name, TextId caption, int right, TextId folder, Action makeNew = {})
{
    return {type, name, caption, right, {DocumentsFolder, SalesFolder, folder}, "", SalesCriteria, SalesOrder,
            {"PceVenEnt", "veType", nullptr, Row::MasterOnly},
            {Action{"actNavTiers", TextId{3206}, Picture::Client, Action::ThirdParty, RecordType::Customer}, makeNew,
             Action{"actNavDocs", TextId{3192}, Picture::PceVte, Action::List, Screen::SalesDocuments, type}}};
}

constexpr Row purchase(int type, const char *name, TextId caption, int right, TextId folder, Action makeNew = {})
{
    return {type, name, caption, right, {DocumentsFolder, PurchasesFolder, folder}, "", PurchaseCriteria, PurchaseOrder,
            {"PceAchEnt", "aeType", nullptr, Row::MasterOnly},
            {Action{"actNavTiers", TextId{3209}, Picture::Fournisseur, Action::ThirdParty, RecordType::Supplier}, makeNew,
             Action{"actNavDocs", TextId{12261}, Picture::PceAch, Action::List, Screen::PurchaseDocuments, type}}};
}

constexpr Row stock(int type, const char *name, TextId caption, int right, TextId folder)
{
    return {type, name, caption, right, {DocumentsFolder, StockFolder, folder}, "", StockCriteria, StockOrder,
            {"PceStkEnt", "seType"}};
}

inline constexpr int SalesPlanning = 2023;
inline constexpr int PurchasePlanning = 2024;

inline constexpr Row Table[] = {
    //       number                         name                       caption        right                              folder
    sales(   DocType::SalesQuote,           "TfrmNPVyPceVteDevis",     TextId{10321}, Right::SalesQuotes,                TextId{11583}, NewQuote),
    sales(   DocType::SalesOrder,           "TfrmNPVyPceVteComm",      TextId{10327}, Right::SalesOrders,                TextId{11603}, NewOrder),
    sales(   DocType::SalesDeliveryNote,    "TfrmNPVyPceVteBL",        TextId{10328}, Right::DeliveryNotes,              TextId{11604}, NewNote),
    sales(   DocType::SalesReturnNote,      "TfrmNPVyPceVteBR",        TextId{10329}, Right::SalesReturns,               TextId{11605}, NewReturn),
    sales(   DocType::SalesInvoice,         "TfrmNPVyPceVteFac",       TextId{10322}, Right::SalesInvoices,              TextId{11584}, NewInvoice),
    sales(   DocType::SalesCreditNote,      "TfrmNPVyPceVteAvo",       TextId{10323}, Right::SalesCreditNotes,           TextId{11585}, NewCreditNote),
    sales(   DocType::DepositInvoice,       "TfrmNPVyPceVteFacAc",     TextId{10325}, Right::DepositInvoices,            TextId{11586}, NewDeposit),
    sales(   DocType::DepositCreditNote,    "TfrmNPVyPceVteAvoAc",     TextId{10326}, Right::DepositCreditNotes,         TextId{11587}, NewDepositCredit),
    sales(   DocType::SalesCorrective,      "TfrmNPVyPceVteFacRectif", TextId{12262}, Right::SalesCorrectiveInvoices,    TextId{12482}),
    purchase(DocType::PurchaseQuote,        "TfrmNPVyPceAchDevis",     TextId{10334}, Right::PurchaseQuotes,             TextId{12241}, NewQuote),
    purchase(DocType::PurchaseOrder,        "TfrmNPVyPceAchComm",      TextId{10335}, Right::PurchaseOrders,             TextId{12242}, NewOrder),
    purchase(DocType::PurchaseDeliveryNote, "TfrmNPVyPceAchBL",        TextId{12256}, Right::ReceiptNotes,               TextId{12243}, NewNote),
    purchase(DocType::PurchaseReturnNote,   "TfrmNPVyPceAchBR",        TextId{12258}, Right::PurchaseReturns,            TextId{12246}, NewReturn),
    purchase(DocType::PurchaseInvoice,      "TfrmNPVyPceAchFac",       TextId{12257}, Right::PurchaseInvoices,           TextId{12244}, NewInvoice),
    purchase(DocType::PurchaseCreditNote,   "TfrmNPVyPceAchAvo",       TextId{12259}, Right::PurchaseCreditNotes,        TextId{12245}, NewCreditNote),
    purchase(DocType::PurchaseCorrective,   "TfrmNPVyPceAchFacRectif", TextId{12262}, Right::PurchaseCorrectiveInvoices, TextId{12482}),
    stock(   DocType::StockEntry,           "TfrmNPVyPceStkBE",        TextId{10330}, Right::StockEntries,               TextId{11607}),
    stock(   DocType::StockExit,            "TfrmNPVyPceStkBS",        TextId{10331}, Right::StockExits,                 TextId{11608}),

    {.number = SalesPlanning, .name = "TfrmNPVyPceVtePlanningLivr", .caption = TextId{10333},
     .folder = {DocumentsFolder, SalesFolder, TextId{11804}},
     .criteria = SalesPlanningCriteria, .sortOrders = SalesOrder, .filter = {"PceVenEnt", "veType", "39"}},
    {.number = PurchasePlanning, .name = "TfrmNPVyPceAchPlanningLivr", .caption = TextId{12260},
     .folder = {DocumentsFolder, PurchasesFolder, TextId{12247}},
     .criteria = PurchasePlanningCriteria, .sortOrders = PurchaseOrder, .filter = {"PceAchEnt", "aeType", "53"}},
};

// clang-format on
} // namespace print_screens

inline constexpr const auto &PrintScreenTable = print_screens::Table;

/// Null when no row has that number.
inline const PrintScreenRow *findPrintScreen(int number)
{
    const auto *row = std::ranges::find(PrintScreenTable, number, &PrintScreenRow::number);
    return row == std::end(PrintScreenTable) ? nullptr : row;
}
