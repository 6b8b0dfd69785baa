#pragma once

#include "business/schema/SchemaParts.h"

namespace schema {
// clang-format off

/// Payment terms.
inline constexpr Row ModeReg[] = {
    Column{"mrID",            "ModeRegID",        10111, NotNull},
    Column{"mrLibelle",       varChar(80),        10112},
    Column{"mrMoyenPmnt",     varChar(3),         10113, Plain, "", &PaymentMeans},
    Column{"mrNbrJ",          dtInteger,          10114},
    Column{"mracID",          "CategoryID",       10034},
    Column{"mrJour",          dtInteger,          10096, Plain, "0"},
    Column{"mrModePmnt",      varChar(3),         12680, Plain, "NET", &DueDateRules},
    EditCounter,
    NotesColumns,
    AuditColumns,
    PrimaryIndex{"mrID"},
};

/// The instalments of payment terms.
inline constexpr Row ModeRegEch[] = {
    Column{"meID",            "IntegerID",        11467, NotNull},
    Column{"memrID",          "ModeRegID",        11468},
    Column{"mePercent",       "Taux",             11469},
    Column{"meModePmnt",      varChar(3),         11470},
    Column{"meMoisCpt",       dtBoolean,          11471},
    Column{"meNbrJ",          dtInteger,          11658},
    Column{"meJour",          dtInteger,          11659},
    Column{"meMoyenPmnt",     varChar(3),         11660, Plain, "", &PaymentMeans},
    Column{"meJrnlEnc",       varChar(15),        11661},
    Column{"meJrnlDec",       varChar(15),        11662},
    Column{"meCpteEnc",       varChar(15),        11663},
    Column{"meCpteDec",       varChar(15),        11664},
    AuditColumns,
    PrimaryIndex{"meID"},
    SpeedIndex{"memrID"},
};

/// Due dates: of a purchase document when `ehType` is true, else of a sales document.
inline constexpr Row Echeance[] = {
    Column{"ehID",            "IntegerID",        10084, NotNull | AutoUnique | Primary},
    Column{"ehIDDoc",         "PieceID",          10085, NotNull, "-1"},
    Column{"ehDate",          "Date",             10086},
    Column{"ehType",          dtBoolean,          10087},
    Column{"ehMontant",       "Montant",          10088},
    Column{"ehSoldeDu",       "Montant",          10089},
    Column{"ehSoldee",        dtBoolean,          10090},
    Column{"ehAcompte",       dtBoolean,          10091},
    Column{"ehModePmnt",      varChar(3),         10092},
    Column{"ehTypePaie",      varChar(3),         10093, Plain, "", &PaymentMeans},
    Column{"ehMoisCpt",       dtBoolean,          10094},
    Column{"ehNbrJ",          dtInteger,          10095},
    Column{"ehJour",          dtInteger,          10096},
    Column{"ehEtat",          varChar(1),         12116, NotNull, "N", &DueDateStates},
    AuditColumns,
    PrimaryIndex{"ehID"},
    // The first holds all that a balance reads, the second all that the tabs of the list and the sums of a
    // period ask. The third leads past the settled ones.
    SpeedIndex{"ehIDDoc ehType ehMontant ehSoldee ehSoldeDu"},
    SpeedIndex{"ehDate ehID ehType ehSoldee ehSoldeDu ehIDDoc ehMontant"},
    SpeedIndex{"ehSoldee ehDate ehID ehType ehSoldeDu"},
    Key{"ehIDDoc", "PceVenEnt", "veID"},
    Key{"ehIDDoc", "PceAchEnt", "aeID"},
};

/// How much of a payment went to a due date.
inline constexpr Row EchReg[] = {
    Column{"egID",            "IntegerID",        10099, NotNull | AutoUnique | Primary},
    Column{"egehID",          "IntegerID",        10100},
    Column{"egrgID",          "IntegerID",        10101},
    Column{"egMontant",       "Montant",          10102},
    AuditColumns,
    PrimaryIndex{"egID"},
    Index{"egehID", "egehID"},
    Index{"egrgID", "egrgID"},
    Key{"egrgID", "Reglement", "rgID"},
    Key{"egehID", "Echeance", "ehID"},
    Key{"egehID", "EchCSB", "ecehID"},
};

/// Payments received from customers and made to suppliers.
inline constexpr Row Reglement[] = {
    Column{"rgID",            "IntegerID",        10119, NotNull | AutoUnique | Primary},
    Column{"rgType",          varChar(1),         10120, Plain, "", &PayerKinds},
    Column{"rgTiersID",       varChar(10),        10121, NotNull},
    Column{"rgDate",          "Date",             10122},
    Column{"rgMontant",       "Montant",          10123},
    Column{"rgAffected",      "Montant",          10125},
    Column{"rgbqID",          "BanqueID",         10124},
    Column{"rgTrans",         dtBoolean,          10127},
    Column{"rgAllAffected",   dtBoolean,          10128},
    Column{"rgTypeReg",       varChar(3),         10129, Plain, "", &PaymentMeans},
    NotesColumns,
    Column{"rgacID",          "CategoryID",       10034},
    EditCounter,
    AuditColumns,
    PrimaryIndex{"rgID"},
    // Both hold what the tabs of the list ask, and the amount for balances and the sums of a period.
    SpeedIndex{"rgType rgTiersID rgID rgAllAffected rgbqID rgMontant"},
    SpeedIndex{"rgType rgDate rgID rgAllAffected rgbqID rgMontant"},
    // Leads past the allocated ones.
    SpeedIndex{"rgType rgAllAffected rgTiersID rgID"},
    Key{"rgTiersID", "Client", "clID"},
    Key{"rgTiersID", "Fournisseur", "foID"},
    Key{"rgbqID", "Banque", "bqID"},
};

/// The company's bank accounts.
inline constexpr Row Banque[] = {
    Column{"bqID",            "BanqueID",         10058, NotNull | Primary},
    Column{"bqNom",           "Nom",              10059},
    Column{"bqCompte",        "Compte",           10060},
    Column{"bqIBAN",          "CPTEIBAN",         12354},
    Column{"bqBIC",           "BIC",              12355},
    Column{"bqPrincipale",    "Boolean",          12356},
    Column{"bqAgenceRIB",     "RIBBanque",        12126},
    Column{"bqGuichetRIB",    "RIBGuichet",       12127},
    Column{"bqCpteRIB",       "RIBCompte",        12352},
    Column{"bqCleRIB",        "RIBCle",           12353},
    Column{"bqSuffixe",       "Suffixe",          12122},
    Column{"bqJournal",       "Journal",          10313},
    NotesColumns,
    Column{"bqacID",          "CategoryID",       10034},
    AuditColumns,
    PrimaryIndex{"bqID"},
};

/// Direct-debit remittances.
inline constexpr Row CSB19[] = {
    Column{"csID",            "IntegerID",        12118, NotNull | AutoUnique},
    Column{"csDate",          "Date",             12119},
    Column{"csMontant",       "Montant",          12120},
    Column{"csbqID",          "BanqueID",         12121},
    AuditColumns,
    PrimaryIndex{"csID"},
    SpeedIndex{"csDate csID"},
    Key{"csbqID", "Banque", "bqID"},
};

/// The due dates in a remittance.
inline constexpr Row EchCSB[] = {
    Column{"ecID",            "IntegerID",        12362, NotNull | AutoUnique | Primary},
    Column{"ecehID",          "IntegerID",        12363},
    Column{"eccsID",          "IntegerID",        12364},
    Column{"ecMontant",       dtCurrency,         12120}, // as debited; Null until the file is written
    AuditColumns,
    PrimaryIndex{"ecID"},
    SpeedIndex{"ecehID"},
    SpeedIndex{"eccsID"},
    Key{"eccsID", "CSB19", "csID"},
    Key{"ecehID", "Echeance", "ehID"},
    Key{"ecehID", "EchReg", "egehID"},
};

// clang-format on
} // namespace schema
