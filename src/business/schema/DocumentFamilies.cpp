#include "business/schema/DocumentFamilies.h"

#include <QHash>
#include <QRegularExpression>

namespace {

/// The tables, and the prefixes of their columns.
const QHash<QString, QString> &twinsIn(DocFamily family)
{
    static const QHash<QString, QString> purchases{
        {"PceVenEnt", "PceAchEnt"},   {"ve", "ae"}, {"PceVenLig", "PceAchLig"}, {"vl", "al"},
        {"Client", "Fournisseur"},    {"cl", "fo"}, {"FamCli", "FamFour"},      {"fc", "ff"},
        {"PceVenFact", "PceAchFact"}, {"vf", "af"},
    };
    static const QHash<QString, QString> stock{
        {"PceVenEnt", "PceStkEnt"}, {"ve", "se"}, {"PceVenLig", "PceStkLig"}, {"vl", "sl"}};
    return family == DocFamily::Stock ? stock : purchases;
}

/// A table, or the prefix of a column, which a capital follows or the key of another table (`vemrID`). A
/// link to a twin has two such prefixes: `vlveID`, `clfcID`.
constexpr char Names[] = R"(\b(?:PceVenEnt|PceVenLig|PceVenFact|Client|FamCli)\b)"
                         R"(|(?:\b|(?<=\bvl|\bcl|\bvf))(?:ve|vl|vf|cl|fc)(?=[A-Z]|[a-z]{2}ID))";

QString translated(DocFamily family, const QString &text, const QRegularExpression &names)
{
    if (family == DocFamily::Sales)
        return text;
    const QHash<QString, QString> &twins = twinsIn(family);
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch &match : names.globalMatch(text)) {
        const QString name = match.captured();
        result += text.mid(end, match.capturedStart() - end) + twins.value(name, name);
        end = match.capturedEnd();
    }
    return result + text.mid(end);
}

} // namespace

QString onSide(DocFamily family, const QString &sql)
{
    static const QRegularExpression quotedOrName(QString("'[^']*'|") + Names);
    return translated(family, sql, quotedOrName);
}

QString scriptOnSide(DocFamily family, const QString &script)
{
    static const QRegularExpression name(Names);
    return translated(family, script, name);
}
