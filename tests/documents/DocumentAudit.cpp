#include "tests/documents/DocumentAudit.h"

#include "business/schema/DocumentFamilies.h"
#include "foundation/company/Database.h"
#include "platform/values/Value.h"

#include <QRegularExpression>

namespace {

/// The figures `stored` and `expected` of the rows of `source` must be equal. They are written for sales;
/// braces hold what else differs, for sales and for purchases.
struct Rule {
    const char *name;
    const char *stored;
    const char *expected;
    const char *source = "PceVenEnt WHERE veCreaUser IS NOT NULL";
    bool salesOnly = false;
};

constexpr char Owed[] = "PceVenEnt WHERE veCreaUser IS NOT NULL AND veType IN (11,12,37,38,63,56,57,64)";

// clang-format off
constexpr Rule Rules[] = {
    {"net to pay", "veNetPayer", "veMontTTC-veAcomptePr-IIF(veType IN (12,57),-veAcompte,veAcompte)"},
    {"due dates", "veNetPayer", "(SELECT TOTAL(ehMontant) FROM Echeance WHERE ehIDDoc=veID AND ehType={0|-1} "
     "AND (ehAcompte=0 OR veType IN (37,38)))", Owed},
    {"paid state", "veDocPaye='PA'", "(SELECT ROUND(TOTAL(ehSoldeDu),4)=0 FROM Echeance WHERE ehIDDoc=veID AND ehType={0|-1} "
     "AND ehSoldee=0)", Owed},
    {"deposits", "veAcompte+veAcomptePr",
     "(SELECT TOTAL(D.veMontTTC) FROM PceVenEnt D WHERE D.veType IN (37,38) AND "
     "PceVenEnt.veID IN (D.veLinkAcComm,D.veLinkAcBL,D.veLinkAcFact))",
     "PceVenEnt WHERE veHasAcompte<>0", true},
};

constexpr std::pair<const char *, const char *> Orphans[] = {
    {"due date", "SELECT ehID FROM Echeance WHERE ehType={0|-1} AND ehIDDoc NOT IN (SELECT veID FROM PceVenEnt)"},
    {"stock move", "SELECT smID FROM StockMvmts WHERE smpeType={'V'|'A'} AND smpeID<>-1 AND smpeID NOT IN (SELECT veID FROM PceVenEnt)"},
    {"link of deposit", "SELECT veID FROM PceVenEnt D WHERE EXISTS (SELECT 1 FROM (SELECT D.veLinkAcComm AS link UNION "
     "SELECT D.veLinkAcBL UNION SELECT D.veLinkAcFact) WHERE link NOT IN (-1,-2) AND link NOT IN (SELECT veID FROM PceVenEnt))"},
};

constexpr char WrongOrderedQuantities[] =
    "SELECT arID FROM Article WHERE ABS(COALESCE({arQteComCli|arQteComFou},0)-(SELECT TOTAL(vlQteRest) "
    "FROM PceVenLig,PceVenEnt WHERE veID=vlveID AND vlarID=arID AND vlSuiviStk<>0 AND veType IN (39,53) "
    "AND veLivree IN ('N','P')))>0.00005";
// clang-format on

QString turned(QString sql, bool purchases)
{
    sql.replace(QRegularExpression(R"(\{([^|]*)\|([^}]*)\})"), purchases ? R"(\2)" : R"(\1)");
    return onSide(purchases ? DocFamily::Purchases : DocFamily::Sales, sql);
}

} // namespace

QStringList auditDocuments(TAppDatabase &books)
{
    QStringList wrong;
    const auto text = [](const QVariant &value) { return comparableText(value); };
    for (const bool purchases : {false, true}) {
        for (const Rule &rule : Rules) {
            if (purchases && rule.salesOnly)
                continue;
            const QString sql =
                QString("SELECT veNumero,%1,%2 FROM %3").arg(rule.stored, rule.expected, rule.source);
            for (const QVariantList &row : books.rows(turned(sql, purchases))) {
                if (valueAs<Currency>(row[1]) != valueAs<Currency>(row[2]))
                    wrong << QString("%1, %2: %3 against %4")
                                 .arg(text(row[0]), rule.name, text(row[1]), text(row[2]));
            }
        }
        for (const auto &[what, sql] : Orphans) {
            for (const QVariantList &row : books.rows(turned(sql, purchases)))
                wrong << QString("%1 %2 has lost its document").arg(what, text(row[0]));
        }
        for (const QVariantList &row : books.rows(turned(WrongOrderedQuantities, purchases)))
            wrong << text(row[0]) + " isn't ordered as its orders say";
    }
    return wrong;
}
