#pragma once

#include "business/schema/SchemaParts.h"

namespace schema {
// clang-format off

/// What customers and suppliers have in common.
inline constexpr Row TiersBlock[] = {
    Column{"*ID",             "ClientID",         10136, NotNull},
    Column{"*Civilite",       "Civilite",         10139},
    Column{"*Nom",            "Nom",              10834},
    Column{"*Adr1",           "Adresse",          10835},
    Column{"*Adr2",           "Adresse",          10836},
    Column{"*CP",             "CP",               10837},
    Column{"*Ville",          "Ville",            10838},
    Column{"*paID",           "PaysID",           12251},
    Column{"*Pays",           "Pays",             10839},
    Column{"*Tel",            "TelFax",           10840},
    Column{"*Mob",            "TelFax",           10140},
    Column{"*Fax",            "TelFax",           10842},
    Column{"*Mail",           "Mail",             10843},
    Column{"*Web",            "Web",              10144},
    Column{"*coID",           "ClientID",         10066},
    Column{"*LivrAdr1",       "Adresse",          11775},
    Column{"*LivrAdr2",       "Adresse",          11776},
    Column{"*LivrCP",         "CP",               11777},
    Column{"*LivrVille",      "Ville",            11778},
    Column{"*LivrpaID",       "PaysID",           11779},
    Column{"*LivrPays",       "Pays",             11780},
    Column{"*LivrTel",        "TelFax",           11781},
    Column{"*LivrMob",        "TelFax",           11929},
    Column{"*LivrFax",        "TelFax",           11920},
    Column{"*LivrMail",       "Mail",             11921},
    Column{"*LivrWeb",        "Web",              11930},
    Column{"*LivrcoID",       "ClientID",         11774},
    Column{"*CIF",            "CIF",              10833},
    Column{"*TypeCIF",        varChar(1),         12988, Plain, "", &TaxIdKinds},
    Column{"*NAF",            "NAF",              10316},
    Column{"*SIREN",          "SIRET",            10033},
    Column{"*NII",            "NII",              10317},
    Column{"*Langue",         "LANGUE",           10137},
    Column{"*RC",             "RC",               10138, Hidden},
    Column{"*TypeCompta",     varChar(1),         10154, Plain, "", &VatRegimes},
    Column{"*NomBnq",         "RIBDomiciliation", 10307},
    Column{"*Agence",         "RIBBanque",        10309},
    Column{"*Guichet",        "RIBGuichet",       10310},
    Column{"*CleRIB",         "RIBCle",           10312},
    Column{"*CpteRIB",        "RIBCompte",        10311},
    Column{"*IBAN",           "CPTEIBAN",         12354},
    Column{"*BIC",            "BIC",              12355},
    Column{"*WebPassWord",    "PassWord",         12502},
    Column{"*CreateOnWeb",    dtBoolean,          12504, Plain, "False"},
    NotesColumns,
    Column{"*acID",           "CategoryID",       10034},
    Column{"*Fichier",        "FileName",         12507},
    Column{"*LangueID",       "LangueID",         10137},
    AuditColumns,
    PrimaryIndex{"*ID"},
    Index{"*Nom", "*Nom"},
    Key{"*coID", "Contact", "coID"},
    Key{"*LivrcoID", "Contact", "coID"},
    Key{"*ID", "WebLog", "wlID"},
};

/// Customers and prospects.
inline constexpr Row Client[] = {
    TiersColumns,
    Column{"clType",          varChar(1),         10148, Plain, "", &CustomerKinds},
    Column{"clrpID",          "RepresentantID",   11765},
    Column{"clmrID",          "ModeRegID",        10141},
    Column{"clSolde",         "Montant",          10142},
    Column{"clSoldeInit",     "Montant",          12506},
    Column{"clEncoursM",      "MontantPos",       10143},
    Column{"clCompte",        "Compte",           10146},
    Column{"clfcID",          "GroupeID",         10109},
    Column{"clRE",            dtBoolean,          10155, Plain, "0"},
    Column{"clRemise",        "Taux",             11761},
    Column{"clDPP",           "Taux",             11991},
    Column{"clBloque",        dtBoolean,          12508, Plain, "0"},
    Column{"clJour",          dtInteger,          12509, Plain, "0"},
    EditCounter,
    SpeedIndex{"clMail"},
    SpeedIndex{"clType clID"},
    SpeedIndex{"clacID clID"},
    Key{"clmrID", "ModeReg", "mrID"},
    Key{"clrpID", "Representant", "rpID"},
    Key{"clfcID", "FamCli", "fcID"},
};

/// Suppliers.
inline constexpr Row Fournisseur[] = {
    Column{"foDelais",        dtInteger,          11986},
    Column{"fomrID",          "ModeRegID",        10141},
    Column{"foSolde",         "Montant",          10142},
    Column{"foSoldeInit",     "Montant",          12506},
    Column{"foEncoursM",      "Montant",          10143},
    Column{"foCompte",        "Compte",           10146},
    Column{"foffID",          "GroupeID",         10109},
    Column{"foRemise",        "Taux",             11761},
    Column{"foDPP",           "Taux",             11991},
    Key{"fomrID", "ModeReg", "mrID"},
    TiersColumns,
};

/// People to talk to; `coType` says in which table `coTiersID` is found.
inline constexpr Row Contact[] = {
    Column{"coID",            "ClientID",         10066, NotNull | AutoUnique},
    Column{"coType",          varChar(1),         10150, Plain, "", &ContactKinds},
    Column{"coTiersID",       "ClientID",         10067},
    Column{"coCivilite",      "Civilite",         10139},
    Column{"coFonction",      "Fonction",         10068},
    Column{"coNom",           "Nom",              10834},
    Column{"coAdr1",          "Adresse",          10835},
    Column{"coAdr2",          "Adresse",          10836},
    Column{"coCP",            "CP",               10837},
    Column{"coVille",         "Ville",            10838},
    Column{"copaID",          "PaysID",           10116},
    Column{"coPays",          "Pays",             10839},
    Column{"coTel",           "TelFax",           10840},
    Column{"coMob",           "TelFax",           10140},
    Column{"coFax",           "TelFax",           10842},
    Column{"coMail",          "Mail",             10843},
    NotesColumns,
    Column{"coacID",          "CategoryID",       10034},
    PrimaryIndex{"coID"},
    SpeedIndex{"coTiersID"},
    SpeedIndex{"coType coID"},
    Key{"coTiersID", "Client", "clID"},
    Key{"coTiersID", "Fournisseur", "foID"},
};

/// Sales representatives.
inline constexpr Row Representant[] = {
    Column{"rpID",            "RepresentantID",   11765, NotNull},
    Column{"rpNom",           "Nom",              11767, NotNull},
    Column{"rpAdresse1",      "Adresse",          10835},
    Column{"rpAdresse2",      "Adresse",          10836},
    Column{"rpCp",            "CP",               10837},
    Column{"rpVille",         "Ville",            10838},
    Column{"rpTel",           "TelFax",           10840},
    Column{"rpTelVo",         "TelFax",           11768},
    Column{"rpTelPo",         "TelFax",           11769},
    Column{"rpFax",           "TelFax",           10842},
    Column{"rpMail",          "Mail",             10843},
    Column{"rpTauxCom",       "TauxSimple",       11771},
    Column{"rpCIF",           "CIF",              10833},
    Column{"rpTauxIRPF",      "Taux",             11772},
    Column{"rpacID",          "CategoryID",       10034},
    Column{"rpWebPassWord",   "PassWord",         12502},
    NotesColumns,
    AuditColumns,
    PrimaryIndex{"rpID"},
};

/// Customer families.
inline constexpr Row FamCli[] = {
    Column{"fcID",            "GroupeID",         10107, NotNull},
    Column{"fcLib",           "FamilleTiersLib",  10108, NotNull},
    NotesColumns,
    Column{"fcacID",          "CategoryID",       10034},
    AuditColumns,
    EditCounter,
    PrimaryIndex{"fcID"},
};

/// Supplier families.
inline constexpr Row FamFour[] = {
    Column{"ffID",            "GroupeID",         10107, NotNull},
    Column{"ffLib",           "FamilleTiersLib",  10108, NotNull},
    NotesColumns,
    Column{"ffacID",          "CategoryID",       10034},
    AuditColumns,
    PrimaryIndex{"ffID"},
};

/// Forms of address.
inline constexpr Row Civilite[] = {
    Column{"ciID",            "IntegerID",        10063, NotNull},
    Column{"ciLibelle",       "Civilite",         10064, NotNull},
    Column{"ciacID",          "CategoryID",       10034},
    NotesColumns,
    AuditColumns,
    PrimaryIndex{"ciID"},
};

// clang-format on
} // namespace schema
