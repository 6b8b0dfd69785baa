#pragma once

#include "business/schema/SchemaParts.h"

namespace schema {

inline void limitUnitDecimals(TroDicoTable &table)
{
    TroDicoColumn *decimals = table.ColumnByName("unDecimal");
    decimals->SetEditFormat("0");
    decimals->SetMinValue("0");
    decimals->SetMaxValue("4");
}

// clang-format off

/// Articles, described in up to three languages. Their stock figures are the sums over the depots.
inline constexpr Row Article[] = {
    Column{"arID",            "ArticleID",        10036, NotNull},
    Column{"arLibCom",        "ArticleDesc",      10037, RichText},
    Column{"arLibComC",       "ArticleDesc",      10038},
    Column{"arLib",           "ArticleResume",    10040},
    Column{"arLibCom2",       "ArticleDesc",      12673, RichText},
    Column{"arLibCom2C",      "ArticleDesc",      12674},
    Column{"arLib2",          "ArticleResume",    12675},
    Column{"arLibCom3",       "ArticleDesc",      12676, RichText},
    Column{"arLibCom3C",      "ArticleDesc",      12677},
    Column{"arLib3",          "ArticleResume",    12678},
    Column{"arSuiviStk",      dtBoolean,          11750, Plain, "True"},
    Column{"arfaID",          "GroupeID",         10042},
    Column{"arfoID",          "ClientID",         10043},
    Column{"arPR",            "PrixUnitaire",     10044},
    Column{"arMarge",         "Taux",             10045},
    Column{"arMargeHT",       "PrixUnitaire",     10047},
    Column{"arPV",            "PrixUnitaire",     10046},
    Column{"arMarque",        "Taux",             10048},
    Column{"artvID",          "tvID",             10049},
    Column{"arTVA",           "Taux",             10050},
    Column{"arPVTTC",         "PrixUnitaire",     10051},
    Column{"arCpteVte",       "Compte",           10052},
    Column{"arCpteVte0",      "Compte",           10052, Numbered},
    Column{"arCpteVte1",      "Compte",           10052, Numbered},
    Column{"arCpteVte2",      "Compte",           10052, Numbered},
    Column{"arCpteVte3",      "Compte",           10052, Numbered},
    Column{"arCpteVte4",      "Compte",           10052, Numbered},
    Column{"arCpteVte5",      "Compte",           10052, Numbered},
    Column{"arCpteVte6",      "Compte",           10052, Numbered},
    Column{"arCpteVte7",      "Compte",           10052, Numbered},
    Column{"arCpteVte8",      "Compte",           10052, Numbered},
    Column{"arCpteVte9",      "Compte",           10052, Numbered},
    Column{"arCpteVte10",     "Compte",           10052, Numbered},
    Column{"arCpteVteExp",    "Compte",           10053},
    Column{"arCpteVteCEE",    "Compte",           10054},
    Column{"arCpteVteExo",    "Compte",           10073},
    Column{"arCpteAch",       "Compte",           11988},
    Column{"arCpteAchExp",    "Compte",           11989},
    Column{"arCpteAchCEE",    "Compte",           11990},
    Column{"arCpteAchExo",    "Compte",           10079},
    Column{"arUniteVe",       "UniteID",          10055},
    Column{"arUniteCoAc",     "UniteID",          NoCaption, Hidden},
    Column{"arUniteCoVe",     "UniteID",          NoCaption, Hidden},
    Column{"arStkReel",       "QuantiteStock",    11751},
    Column{"arQteComCli",     "QuantiteStock",    11752},
    Column{"arQteComFou",     "QuantiteStock",    11987},
    Column{"arStkVirtuel",    "QuantiteStock",    11753},
    Column{"arPump",          "Montant",          11754},
    Column{"arValStock",      "Montant",          11755},
    Column{"arImage",         "FileName",         10056},
    Column{"arCodeBarre",     "CodeBarre",        11423},
    NotesColumns,
    Column{"aracID",          "CategoryID",       10034},
    EditCounter,
    Column{"arDispoWeb",      dtBoolean,          12501, Plain, "False"},
    Column{"arSommeil",       "BooleanWithDefaultValue", 12687},
    Column{"arRefFrn",        "ArticleID",        12986},
    AuditColumns,
    PrimaryIndex{"arID"},
    Index{"arLib", "arLib"},
    SpeedIndex{"arCodeBarre"},
    SpeedIndex{"aracID arID"},
    Key{"arfaID", "FamArt", "faID"},
    Key{"arfoID", "Fournisseur", "foID"},
    Key{"arID", "WebLog", "wlID"},
    Key{"arUniteVe", "Unite", "unID"},
};

/// What each supplier asks for an article.
inline constexpr Row ArticleTarifFr[] = {
    Column{"atID",            dtInteger,          11932, NotNull | AutoUnique},
    Column{"atarID",          "ArticleID",        11933, NotNull},
    Column{"atNumTarif",      dtInteger,          11934, NotNull, "-1"},
    Column{"atDefTarif",      dtBoolean,          11935},
    Column{"atfoID",          "ClientID",         10624, NotNull},
    Column{"atRefFrn",        "ArticleID",        10625},
    Column{"atPaPublic",      "PrixUnitaire",     10626},
    Column{"atRemise",        "Taux",             10627},
    Column{"atPaNet",         "PrixUnitaire",     10628},
    Column{"atQteMini",       "Quantite",         10630},
    Column{"atMultipReap",    "Quantite",         11984},
    Column{"atDelaislivr",    dtInteger,          10631},
    Column{"atDatePa",        "Date",             10632},
    Column{"atFraisUnPo",     "Taux",             10633},
    Column{"atFraisUn",       "PrixUnitaire",     10634},
    Column{"atFraisUnOr",     varChar(1),         10635, Plain, "", &CostOrigins},
    Column{"atFraisPo",       "Taux",             10636},
    Column{"atFrais",         "PrixUnitaire",     10637},
    Column{"atFraisOr",       varChar(1),         10638, Plain, "", &CostOrigins},
    Column{"atNotes",         Memo,               10639},
    AuditColumns,
    PrimaryIndex{"atID"},
    Index{"atNumTarif", "atarID atNumTarif"},
    Key{"atarID", "Article", "arID"},
    Key{"atfoID", "Fournisseur", "foID"},
};

/// Article families.
inline constexpr Row FamArt[] = {
    Column{"faID",            "GroupeID",         10104, NotNull},
    Column{"faLib",           varChar(40),        10105, NotNull},
    Column{"faSuiviStk",      dtBoolean,          11756},
    NotesColumns,
    Column{"faacID",          "CategoryID",       10034},
    EditCounter,
    AuditColumns,
    PrimaryIndex{"faID"},
};

/// Units of measure.
inline constexpr Row Unite[] = {
    Column{"unID",            "UniteID",          10180, NotNull},
    Column{"unLib",           varChar(30),        10181},
    Column{"unDecimal",       dtTinyInt,          10182},
    Step{limitUnitDecimals},
    NotesColumns,
    Column{"unacID",          "CategoryID",       10034},
    AuditColumns,
    PrimaryIndex{"unID"},
};

/// Price grids.
inline constexpr Row GrilleTarifEnt[] = {
    Column{"geID",            "IntegerID",        12723, NotNull | AutoUnique | Primary},
    Column{"geLib",           "ArticleResume",    10040},
    Column{"geDateDeb",       "Date",             12729},
    Column{"geDateFin",       "Date",             12730},
    Column{"geTerminee",      "BooleanWithDefaultValue", 12734},
    NotesColumns,
    EditCounter,
    AuditColumns,
    PrimaryIndex{"geID"},
};

/// A price or discount for an article or family, and a customer or family.
inline constexpr Row GrilleTarifLigne[] = {
    Column{"glID",            "IntegerID",        12725, NotNull | AutoUnique | Primary},
    Column{"glgeID",          "IntegerID",        12723},
    Column{"glOrdre",         "PieceLigneOrdre",  12733, NotNull},
    Column{"glelID",          "ArticleID",        12726},
    Column{"glfeID",          "GroupeID",         12727},
    Column{"glclID",          varChar(10),        10147},
    Column{"glfcID",          "GroupeID",         10109},
    Column{"glQte",           "Quantite",         12728},
    Column{"glDateDeb",       "Date",             12729},
    Column{"glDateFin",       "Date",             12730},
    Column{"glPVHT",          "PrixUnitaire",     12731},
    Column{"glRemise",        "Taux",             12732},
    PrimaryIndex{"glID"},
    SpeedIndex{"glgeID"},
    Key{"glelID", "Article", "arID"},
    Key{"glfeID", "FamArt", "faID"},
    Key{"glclID", "Client", "clID"},
    Key{"glfcID", "FamCli", "fcID"},
};

// clang-format on
} // namespace schema
