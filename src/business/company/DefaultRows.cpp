#include "business/company/DefaultRows.h"

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"

namespace {

constexpr TextId MainDepotName{11760};
constexpr TextId Titles[] = {TextId{10816}, TextId{10817}, TextId{10818}, TextId{10819},
                             TextId{10820}, TextId{10821}, TextId{10822}};

QList<DefaultPaymentTerm> paymentTerms()
{
    // clang-format off
    return {
        {"CONTAD", "Contado",                            "ESP", {0},          "CPT"},
        {"TARJCR", "Tarjeta Crédito",                    "CB",  {0},          "CPT"},
        {"RCBCNT", "Recibo contado",                     "RCB", {0},          "CPT"},
        {"RCB30",  "Recibo 30 días (orden cobro)",       "RCB", {30},         "FM"},
        {"RCB60",  "Recibo 60 días (orden cobro)",       "RCB", {60},         "FM"},
        {"RCB90",  "Recibo 90 días (orden cobro)",       "RCB", {90},         "FM"},
        {"RCB120", "Recibo 120 días (orden cobro)",      "RCB", {120},        "FM"},
        {"LTR30",  "Letra 30 días",                      "TRT", {30},         "FM"},
        {"LTR60",  "Letra 60 días",                      "TRT", {60},         "FM"},
        {"LTR90",  "Letra 90 días",                      "TRT", {90},         "FM"},
        {"PAG30",  "Pagaré 30 días",                     "PGR", {30},         "FM"},
        {"PAG60",  "Pagaré 60 días",                     "PGR", {60},         "FM"},
        {"TRANSF", "Transferencia (orden pago)",         "VRT", {0},          "CPT"},
        {"CHQ",    "Cheques (orden pago)",               "CHQ", {0},          "CPT"},
        {"RCB369", "Recibo 30,60,90 días (orden cobro)", "RCB", {30, 60, 90}, "FM"},
        {"LTR36",  "Letra 30,60 días",                   "TRT", {30, 60},     "FM"},
        {"LTR369", "Letra 30,60,90 días",                "TRT", {30, 60, 90}, "FM"},
    };
    // clang-format on
}

bool hasRows(TAppDatabase &database, const QString &table)
{
    return valueAs<int>(database.value("SELECT COUNT(*) FROM " + table)) > 0;
}

} // namespace

int takeNumbers(TAppDatabase &database, const QString &counter, int count)
{
    const QString first = database.GetNextCounter(counter, "0", count);
    if (first.isEmpty())
        throw Error(database.LastErrorText());
    return valueAs<int>(first);
}

void AddDefaultTitles(TAppDatabase &database)
{
    database.transaction([&] {
        if (hasRows(database, "Civilite"))
            return;
        int id = takeNumbers(database, "Civilite", int(std::size(Titles)));
        for (const TextId title : Titles)
            database.execute("INSERT INTO Civilite (ciID, ciLibelle) VALUES (?, ?)", {id++, LoadText(title)});
    });
}

void AddDefaultPaymentTerms(TAppDatabase &database)
{
    database.transaction([&] {
        if (hasRows(database, "ModeReg"))
            return;
        for (const DefaultPaymentTerm &term : paymentTerms())
            AddPaymentTerm(database, term);
    });
}

void AddPaymentTerm(TAppDatabase &database, const DefaultPaymentTerm &term)
{
    const int count = int(term.days.size());
    CHECK_INVARIANT(count > 0);
    database.transaction([&] {
        database.execute("INSERT INTO ModeReg (mrID, mrLibelle, mrMoyenPmnt) VALUES (?, ?, ?)",
                         {term.id, term.label, term.means});
        const int firstID = takeNumbers(database, "ModeRegEch", count);
        const int share = 100 / count;
        for (int i = 0; i < count; ++i) {
            const int percent = i + 1 < count ? share : 100 - i * share;
            database.execute(
                "INSERT INTO ModeRegEch (meID, memrID, meNbrJ, meMoyenPmnt, meModePmnt, mePercent) "
                "VALUES (?, ?, ?, ?, ?, ?)",
                {firstID + i, term.id, term.days[i], term.means, term.rule, percent});
        }
    });
}

void EnsureDepotZero(TAppDatabase &database)
{
    database.transaction([&] {
        if (!database.rows("SELECT deID FROM Depots WHERE deID=0").isEmpty())
            return;
        database.execute("INSERT INTO Depots (deID, deNom) VALUES (0, ?)", {LoadText(MainDepotName)});
        // So that the user's first depot is not 0 again.
        takeNumbers(database, "Depots");
    });
}
