#pragma once

// What the product's kinds of criterion show, and under which names their values are known.

#include "printing/catalogue/PrintScreenTable.h"

namespace criterion_kinds {
// clang-format off

struct Records {
    int listId;
    const char *table;
    const char *keyField;
    const char *codeField;
    const char *captionField = "";
};

inline constexpr int UserList = 3;

inline constexpr Records SalesDocuments   {DocType::SalesQuote,      "PceVenEnt",    "veID", "veNumero"};
inline constexpr Records StockDocuments   {DocType::StockEntry,      "PceStkEnt",    "seID", "seNumero"};
inline constexpr Records PurchaseDocuments{DocType::PurchaseQuote,   "PceAchEnt",    "aeID", "aeNumero"};
inline constexpr Records Customers        {RecordType::Customer,        "Client",       "clID", "clID", "clNom"};
inline constexpr Records Suppliers        {RecordType::Supplier,        "Fournisseur",  "foID", "foID", "foNom"};
inline constexpr Records Contacts         {RecordType::Contact,         "Contact",      "coID", "coID", "coNom"};
inline constexpr Records Articles         {RecordType::Article,         "Article",      "arID", "arID", "arLib"};
inline constexpr Records ArticleFamilies  {RecordType::ArticleFamily,   "FamArt",       "faID", "faID", "faLib"};
inline constexpr Records CustomerFamilies {RecordType::CustomerFamily,  "FamCli",       "fcID", "fcID", "fcLib"};
inline constexpr Records SupplierFamilies {RecordType::SupplierFamily,  "FamFour",      "ffID", "ffID", "ffLib"};
inline constexpr Records Countries        {RecordType::Country,         "Pays",         "paID", "paID", "paPays"};
inline constexpr Records Provinces        {RecordType::Province,        "Departement",  "dpID", "dpID", "dpDep"};
inline constexpr Records PostCodes        {RecordType::PostCode,        "CodePost",     "cpID", "cpCode"};
inline constexpr Records Units            {RecordType::Unit,            "Unite",        "unID", "unID", "unLib"};
inline constexpr Records PaymentTerms     {RecordType::PaymentTerms,    "ModeReg",      "mrID", "mrID", "mrLibelle"};
inline constexpr Records Banks            {RecordType::Bank,            "Banque",       "bqID", "bqID", "bqNom"};
inline constexpr Records Titles           {RecordType::Title,           "Civilite",     "ciID", "ciID", "ciLibelle"};
inline constexpr Records Users            {UserList,                "Utilisat",     "utID", "utID", "utNom"};
inline constexpr Records Representatives  {RecordType::Representative,  "Representant", "rpID", "rpID", "rpNom"};
inline constexpr Records PeriodicInvoices {RecordType::PeriodicInvoice, "FactPerio",    "fpID", "fpID"};
inline constexpr Records Remittances      {RecordType::Remittance,      "CSB19",        "csID", "csID"};
inline constexpr Records Locations        {RecordType::Location,        "Localisation", "loID", "loID", "loLib"};

enum Shape { Range, RangeInOneRow, RangeOfNumbers, Single };
/// The tab of the list is the declaration's `Extra`.
inline constexpr int Declared = -2;

struct LookupKind {
    int kind;
    const char *property; ///< followed by "Du" and "Au"
    Shape shape;
    TextId caption;
    const Records &records;
    int option = -1;
};

inline constexpr LookupKind LookupKinds[] = {
    {Criterion::SalesNumbers,      "Doc",            RangeOfNumbers, TextId{10342}, SalesDocuments,    Declared},
    {Criterion::PurchaseNumbers,   "Doc",            RangeOfNumbers, TextId{10342}, PurchaseDocuments, Declared},
    {Criterion::StockNumbers,      "Doc",            RangeOfNumbers, TextId{10342}, StockDocuments,    Declared},
    {Criterion::ThirdParties,      "Client",         Range,          TextId{11949}, Customers,         Declared},
    {Criterion::Customers,         "Client",         Range,          TextId{10352}, Customers,         Declared},
    {Criterion::Prospects,         "Prospect",       Range,          TextId{10354}, Customers,         Declared},
    {Criterion::Suppliers,         "Client",         Range,          TextId{10353}, Suppliers,         Declared},
    {Criterion::Articles,          "Article",        Range,          TextId{10355}, Articles,          Declared},
    {Criterion::ArticleFamilies,   "FamilleArticle", Range,          TextId{10356}, ArticleFamilies},
    {Criterion::Countries,         "Pays",           Range,          TextId{10357}, Countries},
    {Criterion::Provinces,         "Departement",    Range,          TextId{10364}, Provinces},
    {Criterion::PostCodes,         "CP",             RangeInOneRow,  TextId{10365}, PostCodes},
    {Criterion::Units,             "Unite",          Range,          TextId{10366}, Units},
    {Criterion::PaymentTerms,      "ModeReg",        Range,          TextId{10367}, PaymentTerms},
    {Criterion::Banks,             "Banque",         Range,          TextId{10368}, Banks},
    {Criterion::Titles,            "Civilite",       Range,          TextId{10369}, Titles},
    {Criterion::CustomerFamilies,  "FamilleClient",  Range,          TextId{10370}, CustomerFamilies},
    {Criterion::SupplierFamilies,  "FamilleFourn",   Range,          TextId{11937}, SupplierFamilies},
    {Criterion::PeriodicInvoices,  "FactPerio",      Range,          TextId{11941}, PeriodicInvoices},
    {Criterion::Remittances,       "RemiseCSB19",    Range,          TextId{11938}, Remittances},
    {Criterion::Contacts,          "Contact",        Range,          TextId{12751}, Contacts,          0},
    {Criterion::CustomerContacts,  "Contact",        Range,          TextId{10371}, Contacts,          1},
    {Criterion::ProspectContacts,  "Contact",        Range,          TextId{10372}, Contacts,          2},
    {Criterion::SupplierContacts,  "Contact",        Range,          TextId{10373}, Contacts,          3},
    {Criterion::OneCustomer,       "Client",         Single,         TextId{10352}, Customers,         Declared},
    {Criterion::OneSupplier,       "Client",         Single,         TextId{10353}, Suppliers,         Declared},
    {Criterion::OneSupplierFamily, "FamilleFourn",   Single,         TextId{11937}, SupplierFamilies,  Declared},
    {Criterion::OneCustomerFamily, "FamilleClient",  Single,         TextId{10370}, CustomerFamilies,  Declared},
    {Criterion::OneArticle,        "Article",        Single,         TextId{10355}, Articles,          Declared},
    {Criterion::OneArticleFamily,  "FamilleArticle", Single,         TextId{10356}, ArticleFamilies,   Declared},
    {Criterion::Users,             "User",           Range,          TextId{10383}, Users},
    {Criterion::Representatives,   "Representant",   Range,          TextId{11936}, Representatives},
    {Criterion::Locations,         "Localisation",   Range,          TextId{11944}, Locations},
};

struct KindBox {
    const char *property;
    TextId caption;
    int type;
};

inline constexpr KindBox SalesBoxes[] = {
    {"DocTypeDevis",      TextId{10343}, DocType::SalesQuote},
    {"DocTypeCommandes",  TextId{10380}, DocType::SalesOrder},
    {"DocTypeBL",         TextId{10381}, DocType::SalesDeliveryNote},
    {"DocTypeBR",         TextId{10382}, DocType::SalesReturnNote},
    {"DocTypeFactures",   TextId{10349}, DocType::SalesInvoice},
    {"DocTypeFacturesAc", TextId{11945}, DocType::DepositInvoice},
    {"DocTypeAvoirs",     TextId{10350}, DocType::SalesCreditNote},
    {"DocTypeAvoirsAc",   TextId{11946}, DocType::DepositCreditNote},
    {"DocTypeFactRectif", TextId{11942}, DocType::SalesCorrective},
};

inline constexpr KindBox PurchaseBoxes[] = {
    {"DocTypeDevis",      TextId{11939}, DocType::PurchaseQuote},
    {"DocTypeCommandes",  TextId{10380}, DocType::PurchaseOrder},
    {"DocTypeBL",         TextId{11940}, DocType::PurchaseDeliveryNote},
    {"DocTypeBR",         TextId{10382}, DocType::PurchaseReturnNote},
    {"DocTypeFactures",   TextId{10349}, DocType::PurchaseInvoice},
    {"DocTypeAvoirs",     TextId{10350}, DocType::PurchaseCreditNote},
    {"DocTypeFactRectif", TextId{11942}, DocType::PurchaseCorrective},
};

struct DueState {
    const char *property;
    TextId caption;
    std::optional<bool> settled;
    std::optional<bool> owesSomething;
};

inline constexpr DueState DueStates[] = {
    {"CheckEchForcees",    TextId{10345}, true, true},
    {"CheckEchNonReglees", TextId{10346}, false},
    {"CheckEchReglees",    TextId{10347}, true, false},
    {"CheckEchToutes",     TextId{10348}},
};

// clang-format on
} // namespace criterion_kinds
