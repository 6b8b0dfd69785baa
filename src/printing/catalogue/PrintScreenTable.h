#pragma once

// The product's print screens, a row each. None has a query or a layout of its own: those are its models', in
// its category folder, and its criteria become conditions on their data views.

#include "documents/DocumentKinds.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/rights/ProductRights.h"
#include "pictures/Pictures.h"
#include "printing/catalogue/PrintScreenIds.h"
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

    /// The kinds that are printed together, where the number stands for no single one.
    struct Documents {
        DocFamily family = DocFamily::Sales;
        KindTest areOfKind = nullptr; ///< none: this restricts nothing
    };

    struct Column {
        const char *table = "";
        const char *field = "";
    };

    struct Action {
        enum Opens {
            List, ///< on the tab `filterId`
            NewRecord,
            ThirdParty, ///< the record of the code in "ClientDu"
            NewPayment, ///< which names that third party, if there is one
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
    TextId captionDetail{}; ///< fills the place in `caption`
    Column periodAlsoOn;
    Documents documents;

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
inline constexpr Action NewOrder = newDocument(TextId{11600}, Picture::PceComN);
inline constexpr Action NewNote = newDocument(TextId{11601}, Picture::LivraisonN);
inline constexpr Action NewReturn = newDocument(TextId{11602}, Picture::PceBRN);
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

// Lists and reports

using Selection = Row::Selection;

inline constexpr TextId RemittancesFolder{11501};
inline constexpr TextId AccountantFolder{11503};
inline constexpr TextId ArticlesFolder{11538};
inline constexpr TextId CustomersFolder{11542};
inline constexpr TextId SuppliersFolder{11548};
inline constexpr TextId PaymentsFolder{11555};
inline constexpr TextId HistoriesFolder{11557};
inline constexpr TextId DueDatesFolder{11559};
inline constexpr TextId StatisticsFolder{11561};
inline constexpr TextId JournalsFolder{11569};
inline constexpr TextId DataFolder{11571};

inline constexpr Selection CustomerLanguage{Criterion::CustomerLanguage, "Client", "clLangueID"};
inline constexpr Selection SupplierLanguage{Criterion::SupplierLanguage, "Fournisseur", "foLangueID"};
inline constexpr Selection CustomerRange{Criterion::Customers, "Client", "clID", 1};
inline constexpr Selection SupplierRange{Criterion::Suppliers, "Fournisseur", "foID"};
inline constexpr Selection SalesPeriod{Criterion::Period, "PceVenEnt", "veDate"};
inline constexpr Selection PurchasePeriod{Criterion::Period, "PceAchEnt", "aeDate"};
inline constexpr Selection SalesCustomers{Criterion::Customers, "PceVenEnt", "veTiersID", 1};
inline constexpr Selection PurchaseSuppliers{Criterion::Suppliers, "PceAchEnt", "aeTiersID", 3};
inline constexpr Selection OneArticle{Criterion::OneArticle, "Article", "arID"};
inline constexpr Selection OneArticleFamily{Criterion::OneArticleFamily, "Article", "arfaID"};
inline constexpr Selection ArticleFamilies{Criterion::ArticleFamilies, "Article", "arfaID"};
inline constexpr Selection Dormant{Criterion::DormantArticles, "Article", "arSommeil"};
inline constexpr Selection DuePeriod{Criterion::Period, "Echeance", "ehDate"};
inline constexpr Selection DueDateState{Criterion::DueState, "Echeance"};
inline constexpr Selection PaymentPeriod{Criterion::Period, "Reglement", "rgDate"};

inline constexpr Selection CustomerCriteria[] = {CustomerLanguage, CustomerRange};
inline constexpr Selection SupplierCriteria[] = {SupplierLanguage, SupplierRange};
inline constexpr Selection CustomerStatementCriteria[] = {SalesPeriod, CustomerLanguage, CustomerRange};
inline constexpr Selection SupplierStatementCriteria[] = {PurchasePeriod, SupplierLanguage, SupplierRange};
inline constexpr Selection ProspectCriteria[] = {CustomerLanguage, {Criterion::Prospects, "Client", "clID", 2}};
inline constexpr Selection ThirdPartyCriteria[] = {CustomerLanguage, {Criterion::ThirdParties, "Client", "clID", 0}};
inline constexpr Selection ContactCriteria[] = {CustomerLanguage, {Criterion::Contacts, "Contact", "coID"}};
inline constexpr Selection CustomerContactCriteria[] = {{Criterion::CustomerContacts, "Contact", "coID"}};
inline constexpr Selection ProspectContactCriteria[] = {{Criterion::ProspectContacts, "Contact", "coID"}};
inline constexpr Selection SupplierContactCriteria[] = {{Criterion::SupplierContacts, "Contact", "coID"}};
inline constexpr Selection RepresentativeCriteria[] = {{Criterion::Representatives, "Representant", "rpID"}, SalesPeriod};
inline constexpr Selection CustomerHistoryCriteria[] = {
    CustomerLanguage, SalesPeriod, {Criterion::OneCustomer, "Client", "clID", 1}, {Criterion::OneCustomerFamily, "FamCli", "fcID"},
    OneArticle, OneArticleFamily, {Criterion::SalesKinds, "PceVenEnt", "veType"}};
inline constexpr Selection SupplierHistoryCriteria[] = {
    SupplierLanguage, PurchasePeriod, {Criterion::OneSupplier, "Fournisseur", "foID", 3}, {Criterion::OneSupplierFamily, "FamFour", "ffID"},
    OneArticle, OneArticleFamily, {Criterion::PurchaseKinds, "PceAchEnt", "aeType"}};
inline constexpr Selection CustomerStatisticsCriteria[] = {
    CustomerLanguage, SalesPeriod, SalesCustomers, {Criterion::CustomerFamilies, "Client", "clfcID"}};
inline constexpr Selection SupplierStatisticsCriteria[] = {
    SupplierLanguage, PurchasePeriod, PurchaseSuppliers, {Criterion::SupplierFamilies, "Fournisseur", "foffID"}};

inline constexpr Selection ArticleCriteria[] = {{Criterion::Articles, "Article", "arID"}, ArticleFamilies, Dormant};
inline constexpr Selection MoveCriteria[] = {
    {Criterion::Period, "StockMvmts", "smDate"}, {Criterion::Articles, "StockMvmts", "smarID"}, Dormant};
inline constexpr Selection ArticleStatisticsCriteria[] = {
    SalesPeriod, {Criterion::Articles, "PceVenLig", "vlarID"}, ArticleFamilies, Dormant};
inline constexpr Selection EventCriteria[] = {{Criterion::Period, "Log", "leDate"}};

inline constexpr Selection CustomerDueCriteria[] = {DuePeriod, SalesCustomers, DueDateState};
inline constexpr Selection SupplierDueCriteria[] = {DuePeriod, PurchaseSuppliers, DueDateState};
inline constexpr Selection ReminderCriteria[] = {CustomerRange, {Criterion::DueLimit, "Echeance", "ehDate"}};
inline constexpr Selection QuoteReminderCriteria[] = {
    SalesCustomers, {Criterion::QuoteState, "PceVenEnt", "veEtat"}, {Criterion::ValidityLimit, "PceVenEnt", "veValidite"}};
inline constexpr Selection CustomerPaymentCriteria[] = {{Criterion::Customers, "Reglement", "rgTiersID", 1}, PaymentPeriod};
inline constexpr Selection SupplierPaymentCriteria[] = {{Criterion::Suppliers, "Reglement", "rgTiersID", 3}, PaymentPeriod};
inline constexpr Selection RemittanceCriteria[] = {PaymentPeriod, {Criterion::Banks, "Reglement", "rgbqID"}};
inline constexpr Selection DirectDebitCriteria[] = {{Criterion::Remittances, "CSB19", "csID"}, {Criterion::Period, "CSB19", "csDate"}};
inline constexpr Selection PeriodicCriteria[] = {{Criterion::Customers, "PceVenEnt", "veTiersID"}};
inline constexpr Selection SalesJournalCriteria[] = {
    SalesPeriod, SalesCustomers, {Criterion::Representatives, "PceVenEnt", "verpID"},
    {Criterion::SalesNumbers, "PceVenEnt", "veNumero", DocType::SalesInvoice}};
inline constexpr Selection PurchaseJournalCriteria[] = {
    PurchasePeriod, PurchaseSuppliers, {Criterion::PurchaseNumbers, "PceAchEnt", "aeNumero", DocType::PurchaseInvoice}};

inline constexpr const char *CustomerOrder[] = {"Client.clID;"};
inline constexpr const char *SupplierOrder[] = {"Fournisseur.foID;"};
inline constexpr const char *ContactOrder[] = {"Contact.coID;"};
inline constexpr const char *RepresentativeOrder[] = {"Representant.rpID;"};
inline constexpr const char *SalesPartyOrder[] = {"PceVenEnt.veTiersID;"};
inline constexpr const char *PurchasePartyOrder[] = {"PceAchEnt.aeTiersID;"};
inline constexpr const char *ArticleOrder[] = {"Article.arID;"};
inline constexpr const char *MoveOrder[] = {"StockMvmts.smDate;", "StockMvmts.smarID;StockMvmts.smDate;"};
inline constexpr const char *SoldArticleOrder[] = {"PceVenLig.vlarID;"};
inline constexpr const char *InventoryOrder[] = {"Article.arID;", "Article.arfaID;Article.arID;"};
inline constexpr const char *PaymentOrder[] = {"Reglement.rgDate;", "Reglement.rgDate;Reglement.rgTiersID;"};
inline constexpr const char *SalesDateOrder[] = {"PceVenEnt.veDate;"};
inline constexpr const char *PurchaseDateOrder[] = {"PceAchEnt.aeDate;"};

inline constexpr Row::Filter OnlyCustomers{"Client", "clType", "C"};
inline constexpr Row::Filter DueFromCustomers{"Echeance", "ehType", "0"};
inline constexpr Row::Filter Received{"Reglement", "rgType", "C"};
inline constexpr Row::Filter Paid{"Reglement", "rgType", "F"};

constexpr Action list(const char *name, TextId caption, int picture, int record, int tab = -1)
{
    return {name, caption, picture, Action::List, Screen::listOf(record), tab};
}
constexpr Action partyList(TextId caption, int record, int tab = -1)
{
    return list("actNavTiersListe", caption, Picture::Client, record, tab);
}
inline constexpr Action CustomerList = partyList(TextId{3218}, RecordType::Customer, 1);
inline constexpr Action ArticleList = list("actNavListeArt", TextId{10864}, Picture::Article, RecordType::Article);
inline constexpr Action ReceiptList = list("actNavListeRegl", TextId{3193}, Picture::Reglement, RecordType::CustomerPayment);

constexpr Row customers(int number, const char *name, TextId caption, TextId folder, const char *keyRange = "",
                        std::span<const Selection> criteria = CustomerCriteria)
{
    return {number, name, caption, Right::Customers, {CustomersFolder, folder}, keyRange, criteria, CustomerOrder,
            OnlyCustomers, {CustomerList}};
}

constexpr Row suppliers(int number, const char *name, TextId caption, TextId folder, const char *keyRange = "",
                        std::span<const Selection> criteria = SupplierCriteria)
{
    return {number, name, caption, Right::Suppliers, {SuppliersFolder, folder}, keyRange, criteria, SupplierOrder,
            {}, {partyList(TextId{3223}, RecordType::Supplier)}};
}

constexpr Row contacts(int number, const char *name, TextId caption, std::span<const Selection> criteria,
                       const char *type, int tab)
{
    return {number, name, caption, Right::None, {TextId{11554}}, "Contact", criteria, ContactOrder,
            {"Contact", "coType", type}, {partyList(TextId{3219}, RecordType::Contact, tab)}};
}

constexpr Row articles(int number, const char *name, TextId caption, TextId folder, const char *keyRange = "")
{
    return {number, name, caption, Right::Articles, {ArticlesFolder, folder}, keyRange, ArticleCriteria, ArticleOrder,
            {}, {ArticleList}};
}

/// The one range and the one order of a reference table.
struct Keys {
    const char *property;
    Selection range;
    const char *order;
};
inline constexpr Keys PostCodeKeys      {"CP",             {Criterion::PostCodes,        "CodePost",     "cpCode"}, "CodePost.cpID;"};
inline constexpr Keys ProvinceKeys      {"Departement",    {Criterion::Provinces,        "Departement",  "dpID"},   "Departement.dpID;"};
inline constexpr Keys UnitKeys          {"Unite",          {Criterion::Units,            "Unite",        "unID"},   "Unite.unID;"};
inline constexpr Keys ArticleFamilyKeys {"FamilleArticle", {Criterion::ArticleFamilies,  "FamArt",       "faID"},   "FamArt.faID;"};
inline constexpr Keys CountryKeys       {"Pays",           {Criterion::Countries,        "Pays",         "paID"},   "Pays.paID;"};
inline constexpr Keys TermsKeys         {"ModeReg",        {Criterion::PaymentTerms,     "ModeReg",      "mrID"},   "ModeReg.mrID;"};
inline constexpr Keys TitleKeys         {"Civilite",       {Criterion::Titles,           "Civilite",     "ciID"},   "Civilite.ciID;"};
inline constexpr Keys CustomerFamilyKeys{"FamilleClient",  {Criterion::CustomerFamilies, "FamCli",       "fcID"},   "FamCli.fcID;"};
inline constexpr Keys BankKeys          {"Banque",         {Criterion::Banks,            "Banque",       "bqID"},   "Banque.bqID;"};
inline constexpr Keys SupplierFamilyKeys{"FamilleFourn",   {Criterion::SupplierFamilies, "FamFour",      "ffID"},   "FamFour.ffID;"};
inline constexpr Keys LocationKeys      {"Localisation",   {Criterion::Locations,        "Localisation", "loID"},   "Localisation.loID;"};
inline constexpr Keys UserKeys          {"User",           {Criterion::Users,            "Utilisat",     "utID"},   "Utilisat.utID;"};

constexpr Row reference(int number, const char *name, TextId caption, int right, TextId folder, const Keys &keys,
                        Action action = {})
{
    return {number, name, caption, right, {DataFolder, folder}, keys.property, {&keys.range, 1}, {&keys.order, 1},
            {}, {action}};
}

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
     .criteria = SalesPlanningCriteria, .sortOrders = SalesOrder, .documents = {DocFamily::Sales, &DocumentKind::isOrder}},
    {.number = PurchasePlanning, .name = "TfrmNPVyPceAchPlanningLivr", .caption = TextId{12260},
     .folder = {DocumentsFolder, PurchasesFolder, TextId{12247}},
     .criteria = PurchasePlanningCriteria, .sortOrders = PurchaseOrder, .documents = {DocFamily::Purchases, &DocumentKind::isOrder}},

    // Third parties
    //        number                name                            caption        folder         key range
    customers(RecordType::Customer, "TfrmNPClientListe",            TextId{10962}, TextId{11543}, "Client"),
    customers(CustomerLabels,       "TfrmNPClientEtiquettes",       TextId{10977}, TextId{11544}),
    customers(CustomerLetters,      "TfrmNPClientCourriers",        TextId{10966}, TextId{11545}),
    customers(CustomerOutstanding,  "TfrmNPClientEncours",          TextId{10975}, TextId{11546}),
    customers(CustomerStatements,   "TfrmNPClientReleve",           TextId{10991}, TextId{11547}, "", CustomerStatementCriteria),
    suppliers(RecordType::Supplier, "TfrmNPFournisseurListe",       TextId{10981}, TextId{11549}, "Fourn"),
    suppliers(SupplierLabels,       "TfrmNPFournisseurEtiquettes",  TextId{10978}, TextId{11550}),
    suppliers(SupplierLetters,      "TfrmNPFournisseurCourriers",   TextId{10967}, TextId{11551}),
    suppliers(SupplierOutstanding,  "TfrmNPFournEncours",           TextId{12307}, TextId{11546}),
    suppliers(SupplierStatements,   "TfrmNPFournReleve",            TextId{12308}, TextId{11547}, "", SupplierStatementCriteria),

    contacts(RecordType::Contact,         "TfrmNPContactTiers",       TextId{12314}, ContactCriteria,         "",  0),
    contacts(RecordType::CustomerContact, "TfrmNPContactClient",      TextId{10963}, CustomerContactCriteria, "C", 1),
    contacts(RecordType::ProspectContact, "TfrmNPContactProspect",    TextId{10965}, ProspectContactCriteria, "P", 2),
    contacts(RecordType::SupplierContact, "TfrmNPContactFournisseur", TextId{10964}, SupplierContactCriteria, "F", 3),

    {.number = RecordType::Prospect, .name = "TfrmNPProspect", .caption = TextId{10988},
     .folder = {TextId{11552}}, .keyRange = "Prospect", .criteria = ProspectCriteria, .sortOrders = CustomerOrder,
     .filter = {"Client", "clType", "P"}, .actions = {partyList(TextId{3221}, RecordType::Customer, 2)}},
    {.number = AllThirdParties, .name = "TfrmNPTiers", .caption = TextId{12313},
     .folder = {TextId{12494}}, .keyRange = "Client", .criteria = ThirdPartyCriteria, .sortOrders = CustomerOrder,
     .actions = {partyList(TextId{3349}, RecordType::Customer, 0)}},
    {.number = RecordType::Representative, .name = "TfrmNPRepresentant", .caption = TextId{10999},
     .folder = {DataFolder, TextId{11807}}, .keyRange = "Representant", .criteria = RepresentativeCriteria,
     .sortOrders = RepresentativeOrder, .actions = {partyList(TextId{3228}, RecordType::Representative)}},

    // Histories and statistics
    {.number = CustomerHistory, .name = "TfrmNPHistoTiersClient", .caption = TextId{10983}, .rightsType = Right::Customers,
     .folder = {HistoriesFolder, TextId{11558}}, .criteria = CustomerHistoryCriteria, .actions = {CustomerList, ArticleList}},
    {.number = SupplierHistory, .name = "TfrmNPHistoTiersFourn", .caption = TextId{12304}, .rightsType = Right::Suppliers,
     .folder = {HistoriesFolder, TextId{12250}}, .criteria = SupplierHistoryCriteria,
     .actions = {partyList(TextId{3223}, RecordType::Supplier, 3), ArticleList}},
    {.number = CustomerStatistics, .name = "TfrmNPStatClient", .caption = TextId{10993}, .rightsType = Right::Statistics,
     .folder = {StatisticsFolder, TextId{11562}}, .criteria = CustomerStatisticsCriteria, .sortOrders = SalesPartyOrder,
     .filter = OnlyCustomers, .actions = {list("actNavListeDocs", TextId{3192}, Picture::PceVte, DocType::SalesQuote)}},
    {.number = SupplierStatistics, .name = "TfrmNPStatFrn", .caption = TextId{11002}, .rightsType = Right::Statistics,
     .folder = {StatisticsFolder, TextId{12248}}, .criteria = SupplierStatisticsCriteria, .sortOrders = PurchasePartyOrder,
     .actions = {list("actNavListeDocs", TextId{11003}, Picture::PceAch, DocType::PurchaseQuote)}},
    {.number = ArticleStatistics, .name = "TfrmNPStatArticle", .caption = TextId{10992}, .rightsType = Right::Statistics,
     .folder = {StatisticsFolder, TextId{11563}}, .criteria = ArticleStatisticsCriteria, .sortOrders = SoldArticleOrder},

    // Articles and stock
    articles(RecordType::Article, "TfrmNPArticleTarifs",     TextId{10994}, TextId{11539}, "Article"),
    articles(ArticleLabels,       "TfrmNPArticleEtiquettes", TextId{10976}, TextId{11540}),
    articles(ArticleHistory,      "TfrmNPArticleHistorique", TextId{10982}, TextId{11541}),
    articles(ArticleRequirements, "TfrmNPArticleBesoins",    TextId{10998}, TextId{11803}),

    {.number = RecordType::StockMove, .name = "TfrmNPArticleMvts", .caption = TextId{10997}, .rightsType = Right::Articles,
     .folder = {ArticlesFolder, TextId{11802}}, .criteria = MoveCriteria, .sortOrders = MoveOrder},
    {.number = InventorySheet, .name = "TfrmNPFeuilleInventaire", .caption = TextId{10332},
     .folder = {DocumentsFolder, StockFolder, TextId{11609}}, .criteria = {&ArticleFamilyKeys.range, 1}, .sortOrders = InventoryOrder},

    // Reference tables
    //        number                      name                    caption        right                   folder
    reference(RecordType::PostCode,       "TfrmNPCP",             TextId{10968}, Right::ReferenceTables, TextId{11575}, PostCodeKeys,
              list("actNavListeCode", TextId{3196}, -1, RecordType::PostCode)),
    reference(RecordType::Province,       "TfrmNPDepartement",    TextId{10969}, Right::ReferenceTables, TextId{11574}, ProvinceKeys,
              list("actNavListeDepart", TextId{3195}, -1, RecordType::Province)),
    reference(RecordType::Country,        "TfrmNPPays",           TextId{10987}, Right::ReferenceTables, TextId{11573}, CountryKeys,
              list("actNavListePays", TextId{3197}, -1, RecordType::Country)),
    reference(RecordType::PaymentTerms,   "TfrmNPModeRegl",       TextId{10986}, Right::PaymentMethods,  TextId{11578}, TermsKeys,
              list("actNavListeMode", TextId{3205}, Picture::ModeReglement, RecordType::PaymentTerms)),
    reference(RecordType::Unit,           "TfrmNPUnite",          TextId{10995}, Right::ReferenceTables, TextId{11576}, UnitKeys),
    reference(RecordType::ArticleFamily,  "TfrmNPFamilleArticle", TextId{10979}, Right::ReferenceTables, TextId{11572}, ArticleFamilyKeys),
    reference(RecordType::Title,          "TfrmNPCivilite",       TextId{10961}, Right::ReferenceTables, TextId{11577}, TitleKeys),
    reference(RecordType::CustomerFamily, "TfrmNPFamilleClient",  TextId{10980}, Right::Customers,       TextId{11580}, CustomerFamilyKeys),
    reference(RecordType::Bank,           "TfrmNPBanque",         TextId{10960}, Right::Banks,           TextId{11579}, BankKeys),
    reference(RecordType::SupplierFamily, "TfrmNPFamilleFourn",   TextId{11001}, Right::Suppliers,       TextId{12006}, SupplierFamilyKeys),
    reference(RecordType::Location,       "TfrmNPLocalisation",   TextId{12311}, Right::ReferenceTables, TextId{12491}, LocationKeys),
    reference(RecordType::ProductUser,    "TfrmNPUtilisateur",    TextId{11000}, Right::Users,           TextId{11808}, UserKeys),

    {.number = RecordType::Event, .name = "TfrmNPEvenement", .caption = TextId{12312}, .rightsType = Right::ReferenceTables,
     .folder = {DataFolder, TextId{12492}}, .criteria = EventCriteria},

    // Due dates and reminders
    {.number = CustomerDueDates, .name = "TfrmNPEcheancier", .caption = TextId{10974}, .rightsType = Right::Customers,
     .folder = {DueDatesFolder, TextId{11560}}, .criteria = CustomerDueCriteria, .filter = DueFromCustomers},
    {.number = SupplierDueDates, .name = "TfrmNPEcheancierFourn", .caption = TextId{12309}, .rightsType = Right::Customers,
     .folder = {DueDatesFolder, TextId{12484}}, .criteria = SupplierDueCriteria,
     .filter = {"Echeance", "ehType", "0", false, ViewCriterion::NotEqual}},
    {.number = PaymentReminders, .name = "TfrmNPRelanceClient", .caption = TextId{10990}, .rightsType = Right::Customers,
     .folder = {TextId{11567}}, .criteria = ReminderCriteria, .filter = DueFromCustomers, .actions = {ReceiptList}},
    {.number = QuoteReminders, .name = "TfrmNPRelanceDevis", .caption = TextId{10970}, .rightsType = Right::Customers,
     .folder = {TextId{11568}}, .criteria = QuoteReminderCriteria, .documents = {DocFamily::Sales, &DocumentKind::isQuote}},

    // Payments and remittances
    {.number = RecordType::CustomerPayment, .name = "TfrmNPReglmtClient", .caption = TextId{10989}, .rightsType = Right::CustomerPayments,
     .folder = {PaymentsFolder, TextId{11556}}, .criteria = CustomerPaymentCriteria, .sortOrders = PaymentOrder, .filter = Received,
     .actions = {Action{"actNavReglN", TextId{3186}, Picture::ReglementN, Action::NewPayment, Row::OwnNumber}, ReceiptList}},
    {.number = RecordType::SupplierPayment, .name = "TfrmNPReglmtFournisseur", .caption = TextId{11005}, .rightsType = Right::SupplierPayments,
     .folder = {PaymentsFolder, SuppliersFolder}, .criteria = SupplierPaymentCriteria, .sortOrders = PaymentOrder, .filter = Paid,
     .actions = {Action{"actNavPaiementN", TextId{3213}, Picture::PaiementN, Action::NewPayment, Row::OwnNumber},
                 list("actNavListePaiement", TextId{11004}, Picture::Paiement, RecordType::SupplierPayment)}},
    {.number = CustomerRemittances, .name = "TfrmNPRemiseBancaireClient", .caption = TextId{10996}, .rightsType = Right::Customers,
     .folder = {RemittancesFolder, TextId{11502}}, .criteria = RemittanceCriteria, .filter = Received},
    {.number = SupplierRemittances, .name = "TfrmNPRemiseBancaireFourn", .caption = TextId{11006}, .rightsType = Right::Suppliers,
     .folder = {RemittancesFolder, SuppliersFolder}, .criteria = RemittanceCriteria, .filter = Paid},
    {.number = RecordType::Remittance, .name = "TfrmNPRemiseCSB19", .caption = TextId{12305}, .rightsType = Right::Remittances,
     .folder = {RemittancesFolder, TextId{12249}}, .keyRange = "RemiseCSB19", .criteria = DirectDebitCriteria},

    // Invoices
    {.number = RecordType::PeriodicInvoice, .name = "TfrmNPFactPerio", .caption = TextId{12306}, .rightsType = Right::PeriodicInvoicing,
     .folder = {DocumentsFolder, TextId{12252}}, .criteria = PeriodicCriteria},
    {.number = SalesJournal, .name = "TfrmNPJrnlVte", .caption = TextId{10985}, .rightsType = Right::SalesLists,
     .folder = {JournalsFolder, TextId{11570}}, .criteria = SalesJournalCriteria, .sortOrders = SalesDateOrder,
     .documents = {DocFamily::Sales, &DocumentKind::isOwed}},
    {.number = PurchaseJournal, .name = "TfrmNPJrnlAch", .caption = TextId{11007}, .rightsType = Right::PurchaseLists,
     .folder = {JournalsFolder, PurchasesFolder}, .criteria = PurchaseJournalCriteria, .sortOrders = PurchaseDateOrder,
     .documents = {DocFamily::Purchases, &DocumentKind::isOwed}},
    {.number = AccountantsDocuments, .name = "TfrmNPDossierExpertDocs", .caption = TextId{10971},
     .folder = {AccountantFolder, TextId{11536}}, .criteria = {&SalesPeriod, 1}, .captionDetail = TextId{10972},
     .periodAlsoOn = {"PceAchEnt", "aeDate"}},
    {.number = AccountantsPayments, .name = "TfrmNPDossierExpertRglts", .caption = TextId{10971},
     .folder = {AccountantFolder, TextId{11537}}, .criteria = {&PaymentPeriod, 1}, .captionDetail = TextId{10973}},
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
