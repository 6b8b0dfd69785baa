#include "foundation/dictionary/FrameworkSchema.h"

#include "foundation/dictionary/SchemaDeclarations.h"
#include "foundation/installation/NumberedTexts.h"

namespace {

using namespace schema;

constexpr TextId EditCounterCaption{576};
constexpr TextId CreaDateCaption{577};
constexpr TextId ModiDateCaption{578};
constexpr TextId CreaUserCaption{579};
constexpr TextId ModiUserCaption{580};
constexpr TextId BaseCaption{1513};

constexpr Step RequiredBaseColumn{[](TroDicoTable &table) { AddBaseIDColumn(table)->SetNullable(false); }};

// clang-format off
constexpr Category StandardCategories[] = {
    // name, type, flags, default, valid characters, display format
    {"Date",        dtTimeStamp, Plain, "", "0123456789/"},
    {"EditCounter", dtInteger, RightAligned, "0", Digits, "0"},
    {"UserID",      varChar(3), UpperCase},
    {"CategoryID",  varChar(10), UpperCase},
    {"StdPath",     varChar(255)},
    {"LogType",     varChar(1)},
    {"CodeBase",    dtInteger, RightAligned, "0", Digits, "0"},
    {"LangueID",    dtInteger, Plain, "1"},
};

/// The categories in which users file their records, a tree for each kind of record.
constexpr Row AppCategor[] = {
    Column{"acNavigato", dtInteger,    634, Primary | NotNull},
    Column{"acID",       "CategoryID", 635, Primary | NotNull},
    Column{"acParentID", varChar(10),  636},
    Column{"acNom",      varChar(30),  637},
    Column{"acDesc",     Memo,         638},
    AuditColumns,
    RequiredBaseColumn,
    PrimaryIndex{"acID acNavigato acBaseID"},
};

/// Groups of users; `ugInfos` holds their rights.
constexpr Row UtilGrou[] = {
    Column{"ugID",       varChar(3),   640, NotNull},
    Column{"ugNom",      varChar(30),  641, NotNull},
    Column{"ugAdminist", dtBoolean,    642},
    Column{"ugInfos",    Memo,         643},
    AuditColumns,
    PrimaryIndex{"ugID"},
};

/// Users; `utInfos` holds their rights.
constexpr Row Utilisat[] = {
    Column{"utID",       "UserID",     645, NotNull},
    Column{"utNom",      varChar(30),  646, NotNull},
    Column{"utMotDePas", varChar(15),  647, Secret},
    Column{"utugID",     varChar(3),   648},
    Column{"utConnecte", dtBoolean,    649},
    Column{"utMachine",  varChar(15),  658},
    Column{"utWinUser",  varChar(30),  1508},
    Column{"utTentativ", dtSmallInt,   650},
    Column{"utBloque",   dtBoolean,    651},
    Column{"utInfos",    Memo,         652},
    AuditColumns,
    PrimaryIndex{"utID"},
    Key{"utugID", "UtilGrou", "ugID"},
};

/// Log-ins ("I") and log-outs ("O").
constexpr Row UtilLog[] = {
    Column{"lgutID",     "UserID",     1505, NotNull},
    Column{"lgDateLog",  dtTimeStamp,  1506, NotNull},
    Column{"lgMachine",  varChar(15),  658},
    Column{"lgUserName", varChar(50),  660},
    Column{"lgType",     "LogType",    1507, NotNull},
    PrimaryIndex{"lgutID lgDateLog lgType"},
    Index{"lgDateLog", "lgDateLog"},
};

/// The locks that are held at this moment.
constexpr Row AppLock[] = {
    Column{"lkAppli",    varChar(30),  654},
    Column{"lkCreation", dtTimeStamp,  655},
    Column{"lkGroup",    varChar(40),  656},
    Column{"lkID",       varChar(30),  657, Primary | NotNull},
    Column{"lkMachine",  varChar(15),  658},
    Column{"lkMiseAJou", dtTimeStamp,  659},
    Column{"lkUtilisat", "UserID",     660},
    Column{"lkCompteur", dtInteger,    661},
    Column{"lkComptMax", dtInteger,    662},
    PrimaryIndex{"lkID", "lkPK"},
};

/// One row: the version of the schema, and the columns that users have added to it.
constexpr Row AppInfo[] = {
    Column{"aiVersion",  varChar(10),  664},
    Column{"aiType",     varChar(40),  665},
    Column{"aiLevel",    dtInteger,    1509},
    Column{"aiMultiple", dtBoolean,    1512, Plain, "0"},
    Column{"aiUserDico", Memo,         666},
};

/// The company bases of a database that holds several.
constexpr Row AppBases[] = {
    Column{"abID",       "CodeBase",   1515, NotNull | AutoUnique},
    Column{"abNom",      varChar(50),  1516},
    PrimaryIndex{"abID"},
};

constexpr Table FrameworkTables[] = {
    {"AppCategor", "ac", 633,  AppCategor},
    {"UtilGrou",   "ug", 639,  UtilGrou},
    {"Utilisat",   "ut", 644,  Utilisat},
    {"UtilLog",    "lg", 1504, UtilLog},
    {"AppLock",    "",   653,  AppLock},
    {"AppInfo",    "",   663,  AppInfo},
};

constexpr Table MultiBaseTables[] = {
    {"AppBases",   "ab", 1514, AppBases},
};
// clang-format on

TroDicoColumn *addStandardColumn(TroDicoTable &table, const QString &prefix, const char *suffix,
                                 TextId caption, const char *category)
{
    const QString name = (prefix.isEmpty() ? table.Prefix() : prefix) + suffix;
    return table.Columns().AddColCat(name, LoadText(caption), category);
}

} // namespace

void TAppDictionary::DeclareColumnCategories()
{
    TroCustomDictionary::DeclareColumnCategories();
    declare(*this, StandardCategories);
    ColumnCategories().Find("Date")->SetDisplayFormat("ddddd");
}

void TAppDictionary::DeclareTables()
{
    TroCustomDictionary::DeclareTables();
    declare(*this, FrameworkTables);
    if (Options().testFlag(doMultiBases))
        declare(*this, MultiBaseTables);
}

void AddEditCounterColumn(TroDicoTable &table, const QString &prefix)
{
    addStandardColumn(table, prefix, EditCounterSuffix, EditCounterCaption, "EditCounter");
}

void AddAuditColumns(TroDicoTable &table, const QString &prefix)
{
    addStandardColumn(table, prefix, CreaDateSuffix, CreaDateCaption, "Date");
    addStandardColumn(table, prefix, ModiDateSuffix, ModiDateCaption, "Date");
    addStandardColumn(table, prefix, CreaUserSuffix, CreaUserCaption, "UserID");
    addStandardColumn(table, prefix, ModiUserSuffix, ModiUserCaption, "UserID");
}

TroDicoColumn *AddBaseIDColumn(TroDicoTable &table, const QString &prefix)
{
    table.SetOptions(table.Options() | toSupportMultiBases);
    return addStandardColumn(table, prefix, BaseIDSuffix, BaseCaption, "CodeBase");
}
