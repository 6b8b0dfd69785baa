#include "platform/database/ConcealedColumns.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/database/SqlTokens.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <algorithm>

namespace {

const ConcealedColumns *innermost = nullptr;

bool names(const SqlToken &token, const QString &name)
{
    return (token.kind == SqlToken::Word || token.kind == SqlToken::QuotedName) &&
           sameText(token.unquoted().trimmed(), name);
}

/// The table's own name and whatever follows it as an alias would; empty when the statement doesn't name it.
QStringList namesOfTable(SqlTokens tokens, const QString &table)
{
    QStringList found;
    for (size_t at = 0; at < tokens.size(); ++at) {
        if (!names(tokens[at], table))
            continue;
        found << table;
        const size_t alias = at + 1 < tokens.size() && tokens[at + 1].is(u"AS") ? at + 2 : at + 1;
        if (alias < tokens.size())
            found << tokens[alias].unquoted().trimmed();
    }
    return found;
}

/// Neither a multiplication nor COUNT(*).
bool standsForColumns(SqlTokens tokens, size_t star)
{
    if (star + 1 == tokens.size())
        return true;
    const SqlToken &next = tokens[star + 1];
    return next.is(')') ? star < 2 || !tokens[star - 2].is(u"COUNT") : next.is(',') || next.is(u"FROM");
}

bool takesAllColumns(SqlTokens tokens, const QString &table)
{
    const QStringList tableNames = namesOfTable(tokens, table);
    for (size_t at = 0; at < tokens.size() && !tableNames.isEmpty(); ++at) {
        if (!tokens[at].is('*') || !standsForColumns(tokens, at))
            continue;
        const bool qualified = at >= 2 && tokens[at - 1].is('.');
        if (!qualified || tableNames.contains(tokens[at - 2].unquoted().trimmed(), Qt::CaseInsensitive))
            return true;
    }
    return false;
}

} // namespace

ConcealedColumns::ConcealedColumns(QList<ConcealedColumn> columns)
    : columns_(std::move(columns)), outer_(innermost)
{
    if (!columns_.isEmpty())
        innermost = this;
}

ConcealedColumns::~ConcealedColumns()
{
    innermost = outer_;
}

const ConcealedColumns *ConcealedColumns::current()
{
    return innermost;
}

bool ConcealedColumns::conceals(const QString &table, const QString &column) const
{
    return std::ranges::any_of(columns_, [&](const ConcealedColumn &concealed) {
        return sameText(concealed.column, column) && sameText(concealed.table, table);
    });
}

void refuseImplicitJoins(const QString &sql)
{
    const auto joinsImplicitly = [](const SqlToken &token) {
        return token.is(u"NATURAL") || token.is(u"USING");
    };
    if (std::ranges::any_of(tokenizeSql(sql), joinsImplicitly))
        throw Error(tr("La requête est refusée : ses jointures s'écrivent avec ON, sans NATURAL ni USING."));
}

void refuseNamedColumns(const QString &sql, const QList<ConcealedColumn> &columns)
{
    const std::vector<SqlToken> tokens = tokenizeSql(sql);
    for (const ConcealedColumn &concealed : columns) {
        const auto namesIt = [&](const SqlToken &token) { return names(token, concealed.column); };
        if (std::ranges::any_of(tokens, namesIt) || takesAllColumns(tokens, concealed.table))
            throw Error(Format(tr("La requête est refusée : elle lirait le champ confidentiel %s."),
                               concealed.column));
    }
}
