#pragma once

#include "business/schema/SchemaParts.h"

namespace schema {
// clang-format off

/// Parameters and counters as key and value. User and workstation are empty texts in a row that
/// holds for the whole company.
inline constexpr Row Societe[] = {
    Column{"soField",         "SocField",         10132, NotNull},
    Column{"soValue",         "SocValue",         10133},
    Column{"soUser",          "SocUser",          10134, NotNull},
    Column{"soWks",           "SocWorkStation",   10135, NotNull},
    AuditColumns,
    PrimaryIndex{"soField soUser soWks"},
};

/// Events that the law wants recorded.
inline constexpr Row Log[] = {
    Column{"leID",            "IntegerID",        12682, NotNull | AutoUnique | Primary},
    Column{"leType",          "LogTypeID",        12683},
    Column{"leDescription",   Memo,               12685},
    Column{"leDate",          "DateTime",         12684},
    AuditColumns,
    PrimaryIndex{"leID"},
};

/// Postal codes.
inline constexpr Row CodePost[] = {
    Column{"cpID",            "IntegerID",        10070, NotNull | AutoUnique},
    Column{"cpCode",          "CP",               10071, NotNull},
    Column{"cpVille",         "Ville",            10072, NotNull},
    Column{"cpdpID",          "DepartementId",    10074},
    Column{"cppaID",          "PaysID",           10075},
    NotesColumns,
    Column{"cpacID",          "CategoryID",       10034},
    AuditColumns,
    PrimaryIndex{"cpID"},
    Index{"cpVille", "cpVille"},
    Index{"cpCode", "cpCode"},
    Key{"cppaID", "Pays", "paID"},
    Key{"cpdpID", "Departement", "dpID"},
};

/// Provinces.
inline constexpr Row Departement[] = {
    Column{"dpID",            "DepartementId",    10078, NotNull},
    Column{"dpDep",           "Departement",      10080, NotNull},
    Column{"dpIndic",         "Indicatif",        10081},
    Column{"dppaID",          "PaysID",           10082},
    NotesColumns,
    Column{"dpacID",          "CategoryID",       10034},
    AuditColumns,
    PrimaryIndex{"dpID"},
    Index{"dpDep", "dpDep"},
    Key{"dppaID", "Pays", "paID"},
};

/// Countries.
inline constexpr Row Pays[] = {
    Column{"paID",            "PaysID",           10116, NotNull},
    Column{"paPays",          "Pays",             10117, NotNull},
    NotesColumns,
    Column{"paacID",          "CategoryID",       10034},
    AuditColumns,
    PrimaryIndex{"paID"},
    Index{"paPays", "paPays"},
};

/// When a model document is invoiced again.
inline constexpr Row FactPerio[] = {
    Column{"fpID",            "IntegerID",        11994, NotNull | AutoUnique},
    Column{"fpveID",          "PieceID",          12096, NotNull},
    Column{"fpFrequence",     dtInteger,          11995, Plain, "1", &Frequencies},
    Column{"fpTypeJour",      dtInteger,          12072, Plain, "1", &WeekRanks},
    Column{"fpJourSem",       dtInteger,          12074, Plain, "2", &Weekdays},
    Column{"fpMois",          dtInteger,          12076, Plain, "0", &MonthsOfPeriod},
    Column{"fpTypeFreq",      dtInteger,          12079, NotNull, "0"},
    Column{"fpNumJour",       "JourDuMois",       12078},
    Column{"fpDateSuiv",      "Date",             11998},
    Column{"fpDatePrec",      "Date",             11997},
    Column{"fpDateDebut",     "Date",             12097, NotNull},
    Column{"fpDateFin",       "Date",             12098},
    AuditColumns,
    PrimaryIndex{"fpID"},
    Key{"fpveID", "PceVenEnt", "veID"},
};

/// Accounts on their way to the accounting program.
inline constexpr Row CptaCptes[] = {
    Column{"ccNumCompte",     varChar(15),        10169, NotNull},
    Column{"ccLibelle",       varChar(60),        10170},
    Column{"ccRaisonSociale", varChar(30),        10171},
    Column{"ccAdresse",       varChar(100),       10172},
    Column{"ccCP",            varChar(5),         10173},
    Column{"ccVille",         varChar(30),        10174},
    Column{"ccPays",          varChar(35),        10175},
    Column{"ccInterlocuteur", varChar(35),        10176},
    Column{"ccTel",           varChar(20),        10177},
    Column{"ccFax",           varChar(20),        10178},
    Index{"ccNumCompte", "ccNumCompte"},
};

/// Entries on their way to the accounting program.
inline constexpr Row CptaEcr[] = {
    Column{"ceNumLigne",      dtInteger,          10160, NotNull},
    Column{"ceTypeLigne",     varChar(1),         11928},
    Column{"ceDate",          "Date",             10161},
    Column{"ceCodeJrnl",      varChar(4),         10162},
    Column{"ceCompte",        varChar(15),        10163},
    Column{"ceLibelle",       varChar(100),       10164},
    Column{"ceNumPiece",      varChar(10),        10165},
    Column{"ceMontant",       "Montant",          10166},
    Column{"ceSens",          varChar(1),         10167},
    PrimaryIndex{"ceNumLigne"},
};

/// What has been, or must be, sent to the web shop, and its orders that were deleted here.
inline constexpr Row WebLog[] = {
    Column{"wlType",          dtInteger,          12366},
    Column{"wlSite",          dtInteger,          12679, Plain, "0"},
    Column{"wlID",            varChar(255),       12367, NotNull},
    Column{"wlAction",        varChar(30),        12496, NotNull},
    Column{"wlDateImage",     "Date",             12497},
    Column{"wlTailleImage",   dtDouble,           12498},
    Column{"wlTsf",           "Boolean",          12499},
    Column{"wlDateTsf",       "Date",             12500},
    Column{"wlInfoCompl",     varChar(255),       10843},
    AuditColumns,
    Index{"wlType", "wlType"},
    UniqueIndex{"wlID", "wlID wlType wlSite wlTsf"},
};

// clang-format on
} // namespace schema
