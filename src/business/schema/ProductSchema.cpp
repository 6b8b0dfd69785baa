#include "business/schema/ProductSchema.h"

#include "business/schema/ArticleTables.h"
#include "business/schema/ColumnCategories.h"
#include "business/schema/CompanyTables.h"
#include "business/schema/PurchaseTables.h"
#include "business/schema/SalesTables.h"
#include "business/schema/SettlementTables.h"
#include "business/schema/StockTables.h"
#include "business/schema/ThirdPartyTables.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/ProgramFacts.h"

namespace schema {

constexpr TroDicoTableOptions Fixed = toArchivable;
constexpr TroDicoTableOptions Extensible = toArchivable | toSupportUserColumn;

// clang-format off
constexpr Table ProductTables[] = {
    {"PceAchEnt",        "ae", 11999, PceAchEnt,        Extensible},
    {"PceAchLig",        "al", 12071, PceAchLig,        Fixed},
    {"PceAchFact",       "af", 20012, PceAchFact,       Fixed},
    {"Article",          "ar", 10035, Article,          Extensible},
    {"ArticleTarifFr",   "at", 11931, ArticleTarifFr,   Fixed},
    {"Banque",           "bq", 10057, Banque,           Extensible},
    {"Civilite",         "ci", 10062, Civilite,         Extensible},
    {"Client",           "cl", 10147, Client,           Extensible},
    {"CptaCptes",        "cc", 10168, CptaCptes,        Fixed},
    {"CptaEcr",          "ce", 10159, CptaEcr,          Fixed},
    {"Contact",          "co", 10065, Contact,          Extensible},
    {"Representant",     "rp", 11764, Representant,     Extensible},
    {"CodePost",         "cp", 10069, CodePost,         Extensible},
    {"Departement",      "dp", 10077, Departement,      Extensible},
    {"Depots",           "de", 11665, Depots,           Fixed},
    {"Echeance",         "eh", 10083, Echeance,         Fixed},
    {"EchReg",           "eg", 10098, EchReg,           Fixed},
    {"Log",              "le", 12681, Log,              Fixed},
    {"FamArt",           "fa", 10103, FamArt,           Extensible},
    {"FamCli",           "fc", 10106, FamCli,           Extensible},
    {"FamFour",          "ff", 12123, FamFour,          Extensible},
    {"Fournisseur",      "fo", 10153, Fournisseur,      Extensible},
    {"Localisation",     "lo", 12510, Localisation,     Extensible},
    {"ModeReg",          "mr", 10110, ModeReg,          Extensible},
    {"ModeRegEch",       "me", 11466, ModeRegEch,       Fixed},
    {"Pays",             "pa", 10115, Pays,             Extensible},
    {"PceVenEnt",        "ve", 10183, PceVenEnt,        Extensible},
    {"PceVenLig",        "vl", 10276, PceVenLig,        Fixed},
    {"PceVenFact",       "vf", 20011, PceVenFact,       Fixed},
    {"Reglement",        "rg", 10118, Reglement,        Extensible},
    {"StockDepots",      "sd", 11668, StockDepots,      Fixed},
    {"StockMvmts",       "sm", 11709, StockMvmts,       Fixed},
    {"PceStkEnt",        "se", 11726, PceStkEnt,        Extensible},
    {"PceStkLig",        "sl", 11735, PceStkLig,        Fixed},
    {"Societe",          "so", 10131, Societe,          Fixed},
    {"Unite",            "un", 10179, Unite,            Extensible},
    {"FactPerio",        "fp", 11993, FactPerio,        Extensible},
    {"GrilleTarifEnt",   "ge", 12722, GrilleTarifEnt,   Fixed},
    {"GrilleTarifLigne", "gl", 12724, GrilleTarifLigne, Fixed},
    {"CSB19",            "cs", 12117, CSB19,            Extensible},
    {"EchCSB",           "ec", 12361, EchCSB,           Fixed},
    {"WebLog",           "wl", 10039, WebLog,           Fixed},
};
// clang-format on

} // namespace schema

namespace {

constexpr TextId RichNotesCaption{10304};
constexpr TextId PlainNotesCaption{10305};
constexpr char UserPrefix[] = "XX";

} // namespace

void TAppDictionaryVy::BuildSettings()
{
    TAppDictionary::BuildSettings();
    SetVersion("1.0196");
    SetLevel(20);
    SetKeyPrefix("PK");
    SetUserColumnPrefix(UserPrefix);
    SetUserIndexPrefix(UserPrefix);
    SetUserTablePrefix(UserPrefix);
}

void TAppDictionaryVy::DeclareColumnCategories()
{
    TAppDictionary::DeclareColumnCategories();
    schema::declare(*this, schema::ProductCategories);
    ColumnCategories().Find("DateTime")->SetDisplayFormat("ddddd hh:nn:ss");
}

void TAppDictionaryVy::DeclareTables()
{
    TAppDictionary::DeclareTables();
    schema::declare(*this, schema::ProductTables);
    FindTable("Log")->SetEnabled(GetAppVars().HasArchiving());
}

void AddRtfColumn(TroDicoTable &table, const QString &name)
{
    TroDicoColumn *rich = table.Columns().AddColumn(name, LoadText(RichNotesCaption), dtLongVarChar);
    rich->SetTypeRtf(true);
    rich->SetFieldNameRtfAsClear(name + "C");
    table.Columns().AddColumn(name + "C", LoadText(PlainNotesCaption), dtLongVarChar);
}

void AddTiersColumns(TroDicoTable &table)
{
    schema::declare(table, schema::TiersBlock);
}

QString TiersColumnName(const TroDicoTable &table, const QString &field, bool delivery)
{
    const bool hasDeliveryAddress = table.Prefix() == "cl" || table.Prefix() == "fo";
    return table.Prefix() + (delivery && hasDeliveryAddress ? "Livr" : "") + field;
}
