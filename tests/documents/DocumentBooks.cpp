#include "tests/documents/DocumentBooks.h"

#include "foundation/company/Database.h"
#include "platform/values/Value.h"

namespace {

/// Fills a statement in which `{e}` and `{l}` stand for the prefixes of header and lines.
struct Family {
    QString header, lines, e, l, side;
    QString moved; ///< the quantity that a line takes into stock

    QString sql(QString text) const
    {
        return text.replace("{moved}", moved)
            .replace("{header}", header)
            .replace("{lines}", lines)
            .replace("{side}", side)
            .replace("{e}", e)
            .replace("{l}", l);
    }
};

// Credit notes are stored negative, so they count like invoices.
const Family Sales{
    "PceVenEnt", "PceVenLig",
    "ve",        "vl",
    "V",         "CASE WHEN veType IN (11,12,41,63) THEN vlQteBL-vlQte WHEN veType=42 THEN vlQte ELSE 0 END"};
const Family Purchases{
    "PceAchEnt",
    "PceAchLig",
    "ae",
    "al",
    "A",
    "CASE WHEN aeType IN (54,56,57,64) THEN alQte-alQteBL WHEN aeType=55 THEN -alQte ELSE 0 END"};
const Family Stock{"PceStkEnt", "PceStkLig", "se",
                   "sl",        "S",         "CASE WHEN seType=43 THEN slQte ELSE -slQte END"};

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
         books.rows(family.sql("SELECT {e}Numero, " + total + ", " + expected +
                               " FROM {header} WHERE EXISTS (SELECT 1 FROM {lines} WHERE {l}{e}ID={e}ID)"))) {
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
        const QString taxes = family == &Sales ? "veMontTVA#+veMontRE#" : "aeMontTVA#";
        const std::pair<QString, QString> equations[] = {
            {"{e}MontHT", "(SELECT SUM({l}MontHT) FROM {lines} WHERE {l}{e}ID={e}ID AND {l}Type='A')"},
            {"{e}MontHTNet", "{e}MontHT-{e}RemiseHT-{e}DPPHT+{e}PortHT"},
            {"{e}MontHTNet", sumOfSlots("{e}MontHT#")},
            {"{e}TVA", sumOfSlots("{e}MontTVA#")},
            {"{e}MontTTC",
             "{e}MontHTNet-{e}IRPFMt+" + sumOfSlots("CASE WHEN {e}TvaDom#=0 THEN " + taxes + " ELSE 0 END")},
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
        find(wrong, books, *family, "line %1 of {lines} has no header",
             "SELECT {l}ID FROM {lines} WHERE {l}{e}ID NOT IN (SELECT {e}ID FROM {header})");
        find(wrong, books, *family, "the number %1 is there twice",
             "SELECT {e}Numero FROM {header} WHERE {e}ID IN (SELECT {l}{e}ID FROM {lines})"
             " GROUP BY {e}Type, {e}Numero HAVING COUNT(*)>1");
        find(wrong, books, *family, "a line of %1 disagrees with its move",
             "SELECT {e}Numero FROM {lines} JOIN {header} ON {e}ID={l}{e}ID LEFT JOIN StockMvmts"
             " ON smID={l}smID AND smplID={l}ID AND smpeID={e}ID AND smpeType='{side}' AND smarID={l}arID"
             " AND smDate={e}Date WHERE {l}Type='A' AND {l}SuiviStk<>0 AND "
             "ABS(COALESCE(smQte,0)-{moved})>1e-6");
        find(
            wrong, books, *family, "a move of %1 has no line",
            "SELECT {e}Numero FROM StockMvmts JOIN {header} ON {e}ID=smpeID WHERE smpeType='{side}'"
            " AND NOT EXISTS (SELECT 1 FROM {lines} WHERE {l}ID=smplID AND {l}smID=smID AND {l}SuiviStk<>0)");
    }
    return wrong;
}
