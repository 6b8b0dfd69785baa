#pragma once

#include "business/schema/SchemaParts.h"

namespace schema {
// clang-format off

/// Depots.
inline constexpr Row Depots[] = {
    Column{"deID",            "DepotID",          11666, NotNull | AutoUnique},
    Column{"deNom",           varChar(50),        11667, NotNull},
    Column{"deacID",          "CategoryID",       10034},
    NotesColumns,
    AuditColumns,
    PrimaryIndex{"deID"},
};

/// Places inside a depot.
inline constexpr Row Localisation[] = {
    Column{"loID",            "LocalisationID",   12511, NotNull},
    Column{"loLib",           varChar(50),        12672},
    Column{"loacID",          "CategoryID",       10034},
    NotesColumns,
    AuditColumns,
    PrimaryIndex{"loID"},
};

/// The stock of one article in one depot.
inline constexpr Row StockDepots[] = {
    Column{"sdarID",          "ArticleID",        11669, NotNull},
    Column{"sddeID",          "DepotID",          11670, NotNull},
    Column{"sdloID",          "LocalisationID",   12511},
    Column{"sdStkReel",       "QuantiteStock",    11671},
    Column{"sdQteComCli",     "QuantiteStock",    11672},
    Column{"sdQteComFou",     "QuantiteStock",    NoCaption, Hidden},
    Column{"sdStkVirtuel",    "QuantiteStock",    11673},
    Column{"sdStkMini",       "QuantiteStock",    11706},
    Column{"sdStkAlerte",     "QuantiteStock",    NoCaption, Hidden},
    Column{"sdPump",          "Montant",          11707},
    Column{"sdValStock",      "Montant",          11708},
    AuditColumns,
    PrimaryIndex{"sdarID sddeID"},
    Key{"sddeID", "Depots", "deID"},
    Key{"sdarID", "Article", "arID"},
    Key{"sdloID", "Localisation", "loID"},
};

/// One row for each document line that moves stock, with the depot's figures at that moment.
inline constexpr Row StockMvmts[] = {
    Column{"smID",            "IntegerID",        11710, NotNull | AutoUnique},
    Column{"smDate",          "Date",             11711, NotNull},
    Column{"smarID",          "ArticleID",        11712, NotNull},
    Column{"smdeID",          "DepotID",          11713, NotNull},
    Column{"smdeIDOrig",      "DepotID",          NoCaption, Hidden},
    Column{"smpeID",          "PieceID",          11714, NotNull},
    Column{"smpeOrdre",       "IntegerID",        11715, NotNull},
    Column{"smNumero",        "PieceNumero",      11716},
    Column{"smpeType",        varChar(1),         11717, NotNull, "", &DocumentSides},
    Column{"smplID",          "IntegerID",        11719, NotNull},
    Column{"smQte",           "Quantite",         11720},
    Column{"smQteStock",      "Quantite",         NoCaption, Hidden},
    Column{"smPU",            "Montant",          11721},
    Column{"smQteI",          "Quantite",         NoCaption, Hidden},
    Column{"smPUI",           "Montant",          NoCaption, Hidden},
    Column{"smVal",           "Montant",          11722},
    Column{"smPUMPDep",       "Montant",          11723},
    Column{"smStkQteDep",     "Montant",          11724},
    Column{"smStkValDep",     "Montant",          11725},
    AuditColumns,
    PrimaryIndex{"smID"},
    Index{"smpeID", "smpeType smpeID smplID"},
    Index{"smarID", "smarID smDate"},
    Index{"smdeID", "smdeID smarID smDate smpeOrdre smID"},
    SpeedIndex{"smDate smpeOrdre smID smpeType"},
    Key{"smdeID", "Depots", "deID"},
    Key{"smarID", "Article", "arID"},
};

/// Headers of stock entries and exits.
inline constexpr Row PceStkEnt[] = {
    Column{"seID",            "PieceID",          11727, NotNull | AutoUnique},
    Column{"seOrdre",         "IntegerID",        11728, NotNull, "0"},
    Column{"seNumero",        "PieceNumero",      11729},
    Column{"seDate",          "Date",             11730, NotNull},
    Column{"seType",          dtInteger,          11731, NotNull, "-1", &StockKinds},
    Column{"sedeID",          "DepotID",          11732, NotNull},
    Column{"seacID",          "CategoryID",       10034},
    Column{"seFichier",       "FileName",         12507},
    EditCounter,
    NotesColumns,
    AuditColumns,
    PrimaryIndex{"seID"},
    Index{"seNumero", "seType seNumero"},
    Index{"seDate", "seType seDate"},
    SpeedIndex{"seNumero seID"},
    SpeedIndex{"seDate seID"},
    Key{"sedeID", "Depots", "deID"},
};

/// Lines of stock entries and exits.
inline constexpr Row PceStkLig[] = {
    Column{"slID",            dtInteger,          11736, NotNull | AutoUnique},
    Column{"slseID",          "PieceID",          11737, NotNull},
    Column{"slNavigator",     "Navigator",        11738},
    Column{"slOrdre",         "PieceLigneOrdre",  11739, NotNull},
    Column{"slarID",          "ArticleID",        11740},
    Column{"slLibCom",        "ArticleDesc",      11741},
    Column{"slType",          "ArticleType",      11742},
    Column{"slUnite",         "UniteID",          11743},
    Column{"slSuiviStk",      dtBoolean,          11744},
    Column{"sldeID",          "DepotID",          11745},
    Column{"slsmID",          "DepotID",          11746},
    Column{"slPA",            "PrixUnitaire",     11747},
    Column{"slQte",           "Quantite",         11748},
    Column{"slMontHT",        "Montant",          11749},
    AuditColumns,
    PrimaryIndex{"slID"},
    Index{"slseID", "slseID slOrdre"},
    Key{"sldeID", "Depots", "deID"},
};

// clang-format on
} // namespace schema
