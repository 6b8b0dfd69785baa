#include "business/company/ParameterTable.h"

#include "business/company/QuoteStates.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/options/ProductOptions.h"

#include <span>
#include <variant>

namespace {

using enum Parameter::Flag;

using Default = std::variant<std::monostate, bool, int, double, const char *, TextId>;

struct Row {
    const char *name;
    int caption; ///< the number of a text; 0 for none
    const char *category;
    Default byDefault = {};
    Parameter::Flag flag = Plain;
};

// clang-format off
constexpr Row Languages[] = {
    {"soDefaultLanguage",      1974,  "Nom",                 TextId{1976}},
    {"soLangue2",              1982,  "Nom"},
    {"soLangue3",              1983,  "Nom"},
    {"soDicoLangue1",          1984,  "Nom",                 TextId{1985}},
    {"soDicoLangue2",          1984,  "Nom"},
    {"soDicoLangue3",          1984,  "Nom"},
};

constexpr Row BeforeVatCodes[] = {
    // The company
    {"soNom",                  10834, "Nom"},
    {"soAdresse1",             10835, "Adresse"},
    {"soAdresse2",             10836, "Adresse"},
    {"soCP",                   10837, "CP"},
    {"soVille",                10838, "Ville"},
    {"sopaID",                 12251, "PaysID"},
    {"soPays",                 10839, "Pays"},
    {"soTel",                  10840, "TelFax"},
    {"soMobile",               10841, "TelFax"},
    {"soFax",                  10842, "TelFax"},
    {"soMail",                 10843, "Mail"},
    {"soWeb",                  10844, "Web"},
    {"soLogo",                 10712, "FileName"},
    {"soCapital",              10845, "Montant"},
    // Its accountant
    {"soNomExpert",            11441, "Nom"},
    {"soAdresse1Expert",       11442, "Adresse"},
    {"soAdresse2Expert",       11443, "Adresse"},
    {"soCPExpert",             11444, "CP"},
    {"soVilleExpert",          11445, "Ville"},
    {"soPaysExpert",           11446, "Pays"},
    {"soTelExpert",            11447, "TelFax"},
    {"soMobileExpert",         11448, "TelFax"},
    {"soFaxExpert",            11449, "TelFax"},
    {"soMailExpert",           11450, "Mail"},
    {"soWebExpert",            11451, "Web"},
    {"soProvinceExpert",       11452, "Departement",         {}, Calculated},
    // Labels of accounting entries; the transfer fills the numbered places
    {"soLibTransDoc",          11453, "LibTransfertCompta",  "{0} N° {1} {3} {4} {5}"},
    {"soLibTransDocAcpte",     11454, "LibTransfertCompta",  "{2} N° {1}"},
    {"soLibTransTiers",        11488, "LibTransfertCompta",  "{3} {4} {5}"},
    {"soLibTransBanque",       11455, "LibTransfertCompta",  "{6} {7}"},
    {"cpCpteAcRecu",           10782, "Compte",              "437"},
    // Identifiers
    {"soSIRET",                10856, "SIRET"},
    {"soNII",                  10855, "NII"},
    {"soRC",                   10857, "RC"},
    {"soNACE",                 10879, "NACE"},
    {"soLIBNACE",              11440, "LIBNACE"},
    {"soIRPF",                 10858, "IRPF",                0},
    {"soNomBqe",               10875, "RIBDomiciliation"},
    {"soProvince",             10777, "Departement",         {}, Calculated},
    // Currencies and margins
    {"soCurrency",             10704, "Currency",            TextId{11513}},
    {"soCurrSht",              10705, "CurrencyShort",       "€"},
    {"soCurrExch",             10706, "Currency",            TextId{11514}},
    {"soCurrExchSht",          10707, "CurrencyShort",       "Pts"},
    {"soCurrDecimal",          10708, "Integer",             0},
    {"soCurrRate",             10709, "TauxConversion",      166.386},
    {"soMarge",                10710, "Taux",                20},
    {"soMarque",               10711, "Taux",                16.67},
    // The next number of each kind of document
    {"acPiece_10",             0,     "PieceNumero",         TextId{11492}}, // quote
    {"acPiece_39",             0,     "PieceNumero",         TextId{11593}}, // order
    {"acPiece_41",             0,     "PieceNumero",         TextId{11594}}, // delivery note
    {"acPiece_42",             0,     "PieceNumero",         TextId{11595}}, // return note
    {"acPiece_11",             0,     "PieceNumero",         TextId{11493}}, // invoice
    {"acPiece_12",             0,     "PieceNumero",         TextId{11494}}, // credit note
    {"acPiece_43",             0,     "PieceNumero",         TextId{11598}}, // stock entry
    {"acPiece_44",             0,     "PieceNumero",         TextId{11599}}, // stock exit
    {"acPiece_52",             0,     "PieceNumero",         TextId{11813}}, // purchase quote
    {"acPiece_53",             0,     "PieceNumero",         TextId{12000}}, // purchase order
    {"acPiece_54",             0,     "PieceNumero",         TextId{12001}}, // purchase receipt note
    {"acPiece_55",             0,     "PieceNumero",         TextId{12002}}, // purchase return note
    {"acPiece_56",             0,     "PieceNumero",         TextId{12003}}, // purchase invoice
    {"acPiece_57",             0,     "PieceNumero",         TextId{12004}}, // purchase credit note
    {"acPiece_63",             0,     "PieceNumero",         TextId{12253}}, // corrective invoice
    {"acPiece_64",             0,     "PieceNumero",         TextId{12254}}, // purchase corrective invoice
    // Deposits
    {"cpClientAc",             10781, "Compte",              ""},
    {"cpTVAAttente",           10780, "Compte",              ""},
    {"acPiece_37",             0,     "PieceNumero",         TextId{11499}, WithDeposits}, // invoice
    {"acPiece_38",             0,     "PieceNumero",         TextId{11500}, WithDeposits}, // credit note
    // The next automatic codes, and whether they are used
    {"acnClient",              0,     "ClientID",            TextId{11495}},
    {"acnArticle",             0,     "ArticleID",           TextId{11496}},
    {"acnFournisseur",         0,     "ClientID",            TextId{11497}},
    {"acnRepresentant",        0,     "ClientID",            TextId{11805}},
    {"acUseClient",            0,     "Boolean",             true},
    {"acUseArticle",           0,     "Boolean",             true},
    {"acUseFourn",             0,     "Boolean",             true},
    {"acUseRepr",              0,     "Boolean",             true},
    // Decimals
    {"soDecPU",                10715, "Decimales",           2},
    {"soDecQte",               10716, "Decimales",           2},
    {"soDecMon",               10717, "Decimales",           2},
    // Quote states
    {"soEtatDev1",             10718, "SocValue",            TextId{10728}},
    {"soEtatDev2",             10719, "SocValue",            TextId{10729}},
    {"soEtatDev3",             10720, "SocValue",            TextId{10730}},
    {"soEtatDev4",             10721, "SocValue",            TextId{10731}},
    {"soEtatDev5",             10722, "SocValue",            TextId{10732}},
    {"soEtatDev6",             10723, "SocValue",            TextId{10733}},
    {"soEtatDev7",             10724, "SocValue",            TextId{10734}},
    {"soEtatDev8",             10725, "SocValue",            TextId{10735}},
    {"soEtatDev9",             10726, "SocValue",            TextId{10735}},
    {"soEtatDev10",            10727, "SocValue",            TextId{10735}},
    // Documents and articles
    {"soEdtNumDoc",            10713, "Boolean",             false},
    {"soTVADocArt",            10714, "Boolean",             true},
    {"soModifCpte",            10736, "Boolean",             false},
    {"soDureeDev",             10737, "DureeJour",           60},
    {"soNAffSommeil",          12536, "Boolean",             false},
    {"soEltMAJTVA",            12936, "Char",                "H"},
    // Accounting
    {"cpCpteVe",               10738, "Compte",              "700"},
    {"cpCpteVeCEE",            10778, "Compte",              "700"},
    {"cpCpteVeExp",            10779, "Compte",              "700"},
    {"cpCpteVeGlo",            10739, "Compte",              "700"},
    {"cpCpteVePor",            10740, "Compte",              "705"},
    {"cpCpteVeExo",            11517, "Compte",              "700"},
    {"cpCpteAch",              10771, "Compte",              "600"},
    {"cpCpteAchCEE",           10772, "Compte",              "600"},
    {"cpCpteAchExp",           10773, "Compte",              "600"},
    {"cpCpteAchPor",           11519, "Compte",              "624"},
    {"cpCpteAchRem",           10749, "Compte",              "609"},
    {"cpCpteAchExo",           10774, "Compte",              "600"},
    {"cpClient",               10741, "Compte",              "430"},
    {"cpFournisseur",          10742, "Compte",              "400"},
    {"cpTypeNoCpteTiers",      10743, "Decimales",           2},
    {"cpDateTransRglt",        10744, "Decimales",           0},
    {"cpLenCpTiers",           10745, "LenCpTiers",          10},
    {"cpCpteBanque",           10746, "Compte",              "572"},
    {"cpCpteVeRem",            10749, "Compte",              "709"},
    {"cpTransLigne",           10748, "Char",                "G"},
    {"cpTransRemVte",          10750, "Boolean",             false},
    {"cpRegroupRemBank",       10751, "Boolean",             false},
    {"cpCpteVeIRPF",           10752, "Compte",              "473"},
    {"cpCpteVeDPP",            10753, "Compte",              "665"},
    {"cpCpteAchIRPF",          10752, "Compte",              "475"},
    {"cpCpteAchDPP",           10753, "Compte",              "765"},
    {"cpUnLockDocTransfCpta",  12540, "Boolean",             false},
    {"cpFillTiersWithZeros",   12542, "Boolean",             false},
    {"cpFillVteAchWithZeros",  12541, "Boolean",             false},
    {"cpFillBqWithZeros",      12541, "Boolean",             false},
    {"cpJrlVte",               10754, "Journal",             ""},
    {"cpJrlAch",               11510, "Journal",             ""},
    {"cpJrlBqe",               10755, "Journal",             ""},
    {"cpTransDevEuro",         10758, "Boolean",             true},
    {"cpRepDossier",           10759, "Directory",           "", PerWorkstation},
    // VAT
    {"soTVAIdDef",             10760, "IntegerID",           3},
};

/// The rate and the equivalence surcharge that each code has until the company sets its own.
constexpr std::pair<double, double> VatRates[VatCodeCount] = {{0, 0}, {4, 0.5}, {8, 1}, {18, 4}, {2, 0.2}, {5, 0.5}};

/// The number of the code follows each name and caption, and stands for "#" in an account.
QList<Row> vatCodeRows(int code)
{
    return {
        {"tvID",              10761, "tvID",   code},
        {"tvTaux",            10762, "Taux",   VatRates[code].first},
        {"tvTauxRE",          10763, "Taux",   VatRates[code].second},
        {"tvCpteCol",         10765, "Compte", "4770#"},
        {"tvCpteDed",         10767, "Compte", "4720#"},
        {"tvCpteVeAr",        10738, "Compte", "700"},
        {"tvCpteVePort",      10740, "Compte", "705"},
        {"tvCpteAcPort",      11519, "Compte", "624"},
        {"tvCpteColRE",       10766, "Compte", "4771#"},
        {"tvCpteColTVASiRE",  10766, "Compte", "4771#"},
    };
}

constexpr Row AfterVatCodes[] = {
    // Home page
    {"hpNbJourEch",            10768, "DureeJour",           5},
    {"hpNbJourDev",            10769, "DureeJour",           5},
    {"hpEtatEnCours",          10770, "Integer",             int(PendingQuote)},
    // Web shop
    {"soSiteName",             12528, "Web",                 ""},
    {"soSitePassword",         12529, "Web",                 "", Secret},
    {"soSiteMail",             12531, "Mail",                ""},
    {"soFreqRecupComm",        12532, "Char",                "N"},
    {"soLastRecupComm",        12533, ""}, // a text, "dd/mm/yyyy"
    {"acSiteIDTrans",          0,     "",                    1},
};
// clang-format on

constexpr bool namesQuoteState(const Row &row)
{
    return std::string_view(row.name).starts_with("soEtatDev");
}
static_assert(std::ranges::count_if(BeforeVatCodes, namesQuoteState) == QuoteStateCount,
              "each state of a quote has a row with its name");

QVariant valueOf(const Default &value)
{
    return std::visit(
        []<class T>(T given) -> QVariant {
            if constexpr (std::is_same_v<T, std::monostate>)
                return nullValue();
            else if constexpr (std::is_same_v<T, TextId>)
                return LoadText(given);
            else
                return given;
        },
        value);
}

Parameter parameterOf(const Row &row)
{
    const QString caption = row.caption ? LoadText(TextId(row.caption)) : QString();
    return {row.name, caption, row.category, valueOf(row.byDefault), row.flag};
}

void append(QList<Parameter> &parameters, std::span<const Row> rows)
{
    for (const Row &row : rows) {
        if (row.flag != WithDeposits || GetAppOptionsVy().DepositsEnabled())
            parameters << parameterOf(row);
    }
}

void appendVatCode(QList<Parameter> &parameters, int code)
{
    const QString number = QString::number(code);
    for (const Row &row : vatCodeRows(code)) {
        Parameter parameter = parameterOf(row);
        parameter.name += number;
        parameter.caption += ' ' + number;
        if (varType(parameter.byDefault) == varString)
            parameter.byDefault = valueAs<QString>(parameter.byDefault).replace('#', number);
        parameters << parameter;
    }
}

} // namespace

QList<Parameter> languageParameters()
{
    QList<Parameter> parameters;
    append(parameters, Languages);
    return parameters;
}

QList<Parameter> productParameters()
{
    QList<Parameter> parameters;
    append(parameters, BeforeVatCodes);
    for (int code = 0; code < VatCodeCount; ++code)
        appendVatCode(parameters, code);
    append(parameters, AfterVatCodes);
    return parameters;
}
