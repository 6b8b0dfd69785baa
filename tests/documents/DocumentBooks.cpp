#include "tests/documents/DocumentBooks.h"

#include "business/schema/DocumentFamilies.h"
#include "foundation/company/Database.h"
#include "platform/values/Value.h"

namespace {

struct Family {
    DocFamily family;
    QString side;
    QString moved; ///< the quantity that a line takes into stock

    /// Of a text that is written for sales.
    QString sql(QString text) const
    {
        return onSide(family, text.replace("{moved}", moved).replace("{side}", side));
    }
};

// Credit notes are stored negative, so they count like invoices.
const Family Sales{
    DocFamily::Sales, "V",
    "CASE WHEN veType IN (11,12,41,63) THEN vlQteBL-vlQte WHEN veType=42 THEN vlQte ELSE 0 END"};
const Family Purchases{
    DocFamily::Purchases, "A",
    "CASE WHEN veType IN (54,56,57,64) THEN vlQte-vlQteBL WHEN veType=55 THEN -vlQte ELSE 0 END"};
const Family Stock{DocFamily::Stock, "S", "CASE WHEN veType=43 THEN vlQte ELSE -vlQte END"};

QString sumOfSlots(const QString &term)
{
    QStringList terms;
    for (int slot = 0; slot < 6; ++slot)
        terms << QString(term).replace('#', QString::number(slot));
    return '(' + terms.join('+') + ')';
}

void compare(QStringList &wrong, TAppDatabase &books, const Family &family, const QString &total,
             const QString &expected)
{
    for (const QVariantList &row :
         books.rows(family.sql("SELECT veNumero, " + total + ", " + expected +
                               " FROM PceVenEnt WHERE EXISTS (SELECT 1 FROM PceVenLig WHERE vlveID=veID)"))) {
        const Currency stored = valueAs<Currency>(row[1]), computed = valueAs<Currency>(row[2]);
        if (stored != computed)
            wrong << QString("%1 has %2 = %3 instead of %4")
                         .arg(valueAs<QString>(row[0]), family.sql(total), stored.toString(),
                              computed.toString());
    }
}

void find(QStringList &wrong, TAppDatabase &books, const Family &family, const QString &fault,
          const QString &sql)
{
    for (const QVariantList &row : books.rows(family.sql(sql)))
        wrong << family.sql(fault).arg(valueAs<QString>(row[0]));
}

} // namespace

QStringList totalsAgainstLines(TAppDatabase &books)
{
    QStringList wrong;
    for (const Family *family : {&Sales, &Purchases}) {
        const QString taxes = family == &Sales ? "veMontTVA#+veMontRE#" : "veMontTVA#";
        const std::pair<QString, QString> equations[] = {
            {"veMontHT", "(SELECT SUM(vlMontHT) FROM PceVenLig WHERE vlveID=veID AND vlType='A')"},
            {"veMontHTNet", "veMontHT-veRemiseHT-veDPPHT+vePortHT"},
            {"veMontHTNet", sumOfSlots("veMontHT#")},
            {"veTVA", sumOfSlots("veMontTVA#")},
            {"veMontTTC",
             "veMontHTNet-veIRPFMt+" + sumOfSlots("CASE WHEN veTvaDom#=0 THEN " + taxes + " ELSE 0 END")},
        };
        for (const auto &[total, expected] : equations)
            compare(wrong, books, *family, total, expected);
    }
    return wrong;
}

QStringList linesAgainstMoves(TAppDatabase &books)
{
    QStringList wrong;
    for (const Family *family : {&Sales, &Purchases, &Stock}) {
        find(wrong, books, *family, "line %1 of PceVenLig has no header",
             "SELECT vlID FROM PceVenLig WHERE vlveID NOT IN (SELECT veID FROM PceVenEnt)");
        find(wrong, books, *family, "the number %1 is there twice",
             "SELECT veNumero FROM PceVenEnt WHERE veID IN (SELECT vlveID FROM PceVenLig)"
             " GROUP BY veType, veNumero HAVING COUNT(*)>1");
        find(wrong, books, *family, "a line of %1 disagrees with its move",
             "SELECT veNumero FROM PceVenLig JOIN PceVenEnt ON veID=vlveID LEFT JOIN StockMvmts"
             " ON smID=vlsmID AND smplID=vlID AND smpeID=veID AND smpeType='{side}' AND smarID=vlarID"
             " AND smDate=veDate WHERE vlType='A' AND vlSuiviStk<>0 AND "
             "ABS(COALESCE(smQte,0)-{moved})>1e-6");
        find(wrong, books, *family, "a move of %1 has no line",
             "SELECT veNumero FROM StockMvmts JOIN PceVenEnt ON veID=smpeID WHERE smpeType='{side}'"
             " AND NOT EXISTS (SELECT 1 FROM PceVenLig WHERE vlID=smplID AND vlsmID=smID AND vlSuiviStk<>0)");
    }
    return wrong;
}

QStringList billedNotesAgainstLines(TAppDatabase &books)
{
    QStringList wrong;
    for (const Family *family : {&Sales, &Purchases}) {
        find(
            wrong, books, *family, "PceVenFact names the line %1, which no note has",
            "SELECT vfvlID FROM PceVenFact WHERE vfvlID NOT IN (SELECT vlID FROM PceVenLig JOIN PceVenEnt ON "
            "veID=vlveID WHERE veType IN (41,42,54,55))");
        find(wrong, books, *family, "bills hold more of line %1 of PceVenLig than it has",
             "SELECT vlID FROM PceVenLig JOIN PceVenFact ON vfvlID=vlID GROUP BY vlID,vlQte "
             "HAVING ABS(SUM(vfQte))>ABS(vlQte)+1e-6 OR SUM(vfQte)*vlQte<0");
        // A credit note's lines are stored with the other sign.
        find(wrong, books, *family, "the bill %1 has less of its notes than PceVenFact says",
             "SELECT veNumero FROM PceVenEnt JOIN (SELECT vfveID, COALESCE(Note.vlarID,'') AS article,"
             " SUM(vfQte) AS held FROM PceVenFact JOIN PceVenLig Note ON Note.vlID=vfvlID GROUP BY 1, 2) ON"
             " vfveID=veID WHERE held>1e-6+(SELECT COALESCE(SUM(vlQteBL),0)*CASE WHEN veType IN (12,57) THEN "
             "-1 ELSE 1"
             " END FROM PceVenLig WHERE vlveID=veID AND COALESCE(vlarID,'')=article)");
    }
    return wrong;
}
