#include "foundation/tools/SqlRanges.h"

#include "foundation/tools/SqlText.h"
#include "platform/values/Collation.h"

namespace {

constexpr char16_t FirstBeyondAscii = 0x80;
constexpr QStringView LastCharacter = u"\U0010FFFF";

/// As much of the beginning of `text` as can be written in ASCII without changing what it finds: "ca" of
/// "CÁÑA".
QString plainBeginning(const QString &text)
{
    QString plain;
    for (const QChar c : text) {
        char16_t same = 1;
        while (same < FirstBeyondAscii && letterWeight(same) != letterWeight(c.unicode()))
            ++same;
        if (same == FirstBeyondAscii)
            break;
        plain += QChar(same);
    }
    return plain;
}

QString firstBeyondAsciiAfter(const QString &beginning)
{
    return SQLTextLiteral(beginning + QChar(FirstBeyondAscii));
}

QString lastAfter(const QString &beginning)
{
    return SQLTextLiteral(beginning + LastCharacter.toString());
}

} // namespace

QString SQLPage(int skipped, int rows)
{
    const QString shape =
        GetSQLDialect() == sdSQLServer ? " OFFSET %1 ROWS FETCH NEXT %2 ROWS ONLY" : " LIMIT %2 OFFSET %1";
    return shape.arg(skipped).arg(rows);
}

QString SQLBeginsWith(const IndexedCodes &codes, const QString &text)
{
    const QString like = " LIKE " + SQLLikePattern(text, LikeMatch::Beginning);
    if (GetSQLDialect() == sdSQLServer)
        return codes.reference + like;

    const QString plain = plainBeginning(text);
    const bool whole = plain.size() == text.size();
    const QString end = lastAfter(plain);

    // "A" also finds the rare code with "Á", which stands behind all plain ones. The range reaches that far
    // only when there is such a code.
    QStringList accented;
    for (qsizetype at = 0; at < plain.size(); ++at) {
        if (plain[at].isLetter())
            accented << codes.column + " BETWEEN " + firstBeyondAsciiAfter(plain.left(at)) + " AND " +
                            lastAfter(plain.left(at));
    }
    const QString anyAccented = accented.isEmpty()
                                    ? "1=0"
                                    : "EXISTS (SELECT 1 FROM " + codes.table + " WHERE (" +
                                          accented.join(" OR ") + ") AND " + codes.column + like + u')';
    const QString reach = "CASE WHEN " + anyAccented + " THEN " + lastAfter({}) + " ELSE " + end + " END";

    // Without such a code the range is exact. That is asked once, and spares a count the look at each code.
    const QString &code = codes.reference;
    const QString start = whole ? SQLTextLiteral(plain) : firstBeyondAsciiAfter(plain);
    const QString matches =
        whole ? "(NOT " + anyAccented + " OR " + code + " < " + end + " OR " + code + like + u')'
              : code + like;
    return u'(' + code + " >= " + start + " AND " + code + " < " + reach + " AND " + matches + u')';
}
