#include "foundation/tools/SqlText.h"

#include "platform/Error.h"
#include "platform/database/SqlTokens.h"
#include "platform/values/Format.h"

#include <cmath>

namespace {

int currentDialect = sdGeneric;
int currentOptions = SQLEmptyTextIsNull;

bool forServer()
{
    return currentDialect == sdSQLServer;
}

bool isWrittenAsNull(const QString &text)
{
    return text.isEmpty() && (currentOptions & SQLEmptyTextIsNull);
}

QString momentLiteral(const char *serverEscape, const QString &isoText)
{
    if (isoText.isEmpty())
        return "NULL";
    return forServer() ? QString("{%1 '%2'}").arg(serverEscape, isoText) : '#' + isoText + '#';
}

QString clause(const char *keyword, const QString &text)
{
    return text.isEmpty() ? QString() : keyword + text;
}

void checkArguments(const QString &table, const QStringList &fields, const QVariantList &values)
{
    if (table.isEmpty())
        throw Error("TableName is empty");
    if (fields.size() != values.size())
        throw Error("GetSQLInsert : FieldNames count differs from Values");
}

QString datePart(const char *serverFunction, const char *fileFormat, const QString &date)
{
    return forServer() ? serverFunction + ('(' + date + ')')
                       : QString("CAST(strftime('") + fileFormat + "', " + date + ") AS INTEGER)";
}

} // namespace

int GetSQLDialect()
{
    return currentDialect;
}

void SetSQLDialect(int dialect)
{
    currentDialect = dialect;
}

int GetSQLOptions()
{
    return currentOptions;
}

void SetSQLOptions(int options)
{
    currentOptions = options;
}

QChar GetSQLQuoteChar()
{
    return u'\'';
}

QString GetSQLTerminator()
{
    return {};
}

QString SQLQuotedStr(const QString &text)
{
    return isWrittenAsNull(text) ? u"NULL"_qs : SQLTextLiteral(text);
}

QString SQLTextLiteral(const QString &text)
{
    return sqlQuoted(text, GetSQLQuoteChar());
}

QString SQLIntToStr(qint64 value)
{
    return QString::number(value);
}

QString SQLFloatToStr(double value)
{
    if (!std::isfinite(value))
        throwConvertError(value);
    return value == 0 ? u"0.0"_qs : generalFloatText(value);
}

QString SQLCurrToStr(Currency value)
{
    return value.toString();
}

QString SQLBoolToStr(bool value)
{
    return !value ? u"0"_qs : currentDialect == sdAccess ? u"-1"_qs : u"1"_qs;
}

QString SQLDateToStr(QDate date)
{
    return momentLiteral("d", date.toString(Qt::ISODate));
}

QString SQLDateTimeToStr(const QDateTime &moment)
{
    const QString date = moment.date().toString(Qt::ISODate);
    return momentLiteral("ts", date.isEmpty() ? date : date + ' ' + moment.time().toString(Qt::ISODate));
}

QString SQLVarToStr(const QVariant &value)
{
    switch (varType(value)) {
    case varNull: return u"NULL"_qs;
    case varByte:
    case varSmallint:
    case varInteger:
    case varInt64: return SQLIntToStr(valueAs<qint64>(value));
    case varSingle:
    case varDouble: return SQLFloatToStr(valueAs<double>(value));
    case varCurrency: return SQLCurrToStr(valueAs<Currency>(value));
    case varDate: return SQLDateTimeToStr(valueAs<QDateTime>(value));
    case varString: return SQLQuotedStr(valueAs<QString>(value));
    case varBoolean: return SQLBoolToStr(valueAs<bool>(value));
    default: return {};
    }
}

QVariant SQLBoundValue(const QVariant &value)
{
    return varType(value) == varString && isWrittenAsNull(valueAs<QString>(value)) ? nullValue() : value;
}

QString GetSQLDelete(const QString &table, const QString &where)
{
    return "DELETE FROM " + table + clause(" WHERE ", where);
}

QString GetSQLInsert(const QString &table, const QStringList &fields, const QVariantList &values)
{
    checkArguments(table, fields, values);
    QStringList literals;
    literals.reserve(values.size());
    std::ranges::transform(values, std::back_inserter(literals), SQLVarToStr);
    return "INSERT INTO " + table + " (" + fields.join(u", ") + ") VALUES (" + literals.join(u", ") + ')';
}

QString GetSQLUpdate(const QString &table, const QStringList &fields, const QVariantList &values,
                     const QString &where)
{
    checkArguments(table, fields, values);
    QString sql = "UPDATE " + table + " SET ";
    for (qsizetype i = 0; i < fields.size(); ++i)
        sql.append(i > 0 ? u", " : u"").append(fields[i]).append(u'=').append(SQLVarToStr(values[i]));
    return sql + clause(" WHERE ", where);
}

QString GetSQLSelect(const QString &table, const QString &where, const QString &order)
{
    return "SELECT * FROM " + table + clause(" WHERE ", where) + clause(" ORDER BY ", order);
}

QString SQLQuotedName(const QString &name)
{
    return forServer() ? '[' + QString(name).replace(']', "]]") + ']' : sqlQuoted(name, '"');
}

QString SQLTop(int rows)
{
    return rows > 0 ? "TOP " + QString::number(rows) + ' ' : QString();
}

QString SQLCollated(const QString &textExpression)
{
    return textExpression + (forServer() ? " COLLATE Modern_Spanish_CI_AS" : " COLLATE SPANISH");
}

QString SQLLikePattern(const QString &text, LikeMatch match)
{
    const auto isWildcard = [](QChar c) { return c == u'%' || c == u'_' || (c == u'[' && forServer()); };
    const bool escaping = std::ranges::any_of(text, isWildcard);

    QString pattern = match == LikeMatch::End || match == LikeMatch::Anywhere ? "%" : "";
    for (const QChar c : text) {
        if (escaping && (isWildcard(c) || c == u'\\'))
            pattern += u'\\';
        pattern += c;
    }
    if (match == LikeMatch::Beginning || match == LikeMatch::Anywhere)
        pattern += u'%';
    return SQLTextLiteral(pattern) + (forServer() ? " COLLATE Modern_Spanish_CI_AI" : "") +
           (escaping ? " ESCAPE '\\'" : "");
}

QString SQLSum(const QString &expression)
{
    // Whole ten-thousandths add up without error, however many rows there are.
    return forServer() ? "COALESCE(SUM(ROUND(" + expression + ", 4)), 0)"
                       : "(TOTAL(ROUND((" + expression + ") * 10000)) / 10000)";
}

QString SQLRound(const QString &expression, int decimals)
{
    return "ROUND(" + expression + ", " + QString::number(decimals) + ')';
}

QString SQLConcat(const QStringList &expressions)
{
    return '(' + expressions.join(forServer() ? u" + " : u" || ") + ')';
}

QString SQLAddDays(const QString &date, const QString &days)
{
    return forServer() ? "DATEADD(day, " + days + ", " + date + ')'
                       : "datetime(" + date + ", (" + days + ") || ' days')";
}

QString SQLDaysBetween(const QString &from, const QString &to)
{
    return forServer() ? "DATEDIFF(day, " + from + ", " + to + ')'
                       : "CAST(julianday(date(" + to + ")) - julianday(date(" + from + ")) AS INTEGER)";
}

QString SQLDateOnly(const QString &date)
{
    return forServer() ? "DATEADD(day, DATEDIFF(day, 0, " + date + "), 0)"
                       : "datetime(" + date + ", 'start of day')";
}

QString SQLYear(const QString &date)
{
    return datePart("YEAR", "%Y", date);
}

QString SQLMonth(const QString &date)
{
    return datePart("MONTH", "%m", date);
}

QString SQLDay(const QString &date)
{
    return datePart("DAY", "%d", date);
}

bool IsSingleSelect(const QString &sql)
{
    // A server needs no ";" between statements, so every word that could begin one or write is refused.
    static const QStringList forbidden =
        QString("INSERT UPDATE DELETE MERGE INTO CREATE ALTER DROP TRUNCATE EXEC EXECUTE "
                "GRANT REVOKE DENY BACKUP RESTORE DBCC SHUTDOWN KILL USE SET DECLARE BEGIN "
                "COMMIT ROLLBACK SAVE WAITFOR WHILE BULK RECONFIGURE CHECKPOINT SETUSER "
                "REVERT DISABLE ENABLE WRITETEXT UPDATETEXT OPENROWSET OPENQUERY "
                "OPENDATASOURCE CALL PRAGMA ATTACH VACUUM")
            .split(' ');
    std::vector<SqlToken> tokens = tokenizeSql(sql);
    while (!tokens.empty() && tokens.back().is(';'))
        tokens.pop_back();
    if (tokens.empty() || !(tokens.front().is(u"SELECT") || tokens.front().is(u"WITH")))
        return false;
    // A server ends a comment, and a number, at other places than the tokenizer: words could hide there.
    for (size_t at = 1; at < tokens.size(); ++at) {
        const QStringView gap(tokens[at - 1].text.end(), tokens[at].text.begin());
        if (gap.count(u"/*") > 1 || (gap.contains(u"--") && gap.count(u'\r') > gap.count(u"\r\n")))
            return false;
    }
    return std::ranges::none_of(tokens, [](const SqlToken &token) {
        bool isNumber = true;
        if (token.kind == SqlToken::Number)
            std::ignore = token.text.toDouble(&isNumber);
        return !isNumber || token.is(';') || token.is('\'') ||
               (token.kind == SqlToken::Word && forbidden.contains(token.text, Qt::CaseInsensitive));
    });
}
