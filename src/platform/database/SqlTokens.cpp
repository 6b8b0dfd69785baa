#include "platform/database/SqlTokens.h"

namespace {

bool isDigit(QChar c)
{
    return c >= u'0' && c <= u'9';
}

bool isWordCharacter(QChar c)
{
    const char16_t lower = c.unicode() | 0x20;
    return (lower >= u'a' && lower <= u'z') || isDigit(c) || c == u'_' || c == u'$' || c.unicode() > 127;
}

/// The length of the quoted run that begins `rest`; 0 when it has no end.
qsizetype quotedLength(QStringView rest, QChar closing)
{
    for (qsizetype at = 1; (at = rest.indexOf(closing, at)) >= 0; at += 2) {
        if (at + 1 == rest.size() || rest[at + 1] != closing)
            return at + 1;
    }
    return 0;
}

/// Letters that follow the digits belong to the token, so that "1e-5", "0x1F" and the faulty "1a" stay whole.
qsizetype numberLength(QStringView rest)
{
    qsizetype at = 1;
    const auto isExponentSign = [&] {
        return (rest[at] == u'-' || rest[at] == u'+') && (rest[at - 1] == u'e' || rest[at - 1] == u'E');
    };
    while (at < rest.size() && (isWordCharacter(rest[at]) || rest[at] == u'.' || isExponentSign()))
        ++at;
    return at;
}

SqlToken firstToken(QStringView rest)
{
    const auto quoted = [rest](SqlToken::Kind kind, QChar closing, qsizetype from = 0) {
        const qsizetype length = quotedLength(rest.sliced(from), closing);
        return length ? SqlToken{kind, rest.first(from + length)} : SqlToken{SqlToken::Symbol, rest.first(1)};
    };
    const QChar first = rest.front();
    const QChar second = rest.size() > 1 ? rest[1] : QChar();

    switch (first.unicode()) {
    case u'\'': return quoted(SqlToken::Text, first);
    case u'"':
    case u'`': return quoted(SqlToken::QuotedName, first);
    case u'[': return quoted(SqlToken::QuotedName, u']');
    case u'?': return {SqlToken::Parameter, rest.first(1)};
    }
    if (first == u'#' && isDigit(second))
        return quoted(SqlToken::Date, first);
    if ((first == u'x' || first == u'X') && second == u'\'')
        return quoted(SqlToken::Blob, second, 1);
    if (isDigit(first) || (first == u'.' && isDigit(second)))
        return {SqlToken::Number, rest.first(numberLength(rest))};
    if (isWordCharacter(first))
        return {SqlToken::Word,
                QStringView(rest.begin(), std::find_if_not(rest.begin(), rest.end(), isWordCharacter))};
    return {SqlToken::Symbol, rest.first(1)};
}

/// The length of the blank or comment that begins `rest`; 0 when a token does.
qsizetype gapLength(QStringView rest)
{
    const auto through = [rest](QStringView end) {
        const qsizetype at = rest.indexOf(end, 2);
        return at < 0 ? rest.size() : at + end.size();
    };
    const char16_t first = rest.front().unicode();
    if (first == u' ' || (first >= u'\t' && first <= u'\r'))
        return 1;
    if (first == u'-' && rest.startsWith(u"--"))
        return through(u"\n");
    if (first == u'/' && rest.startsWith(u"/*"))
        return through(u"*/");
    return 0;
}

} // namespace

QString SqlToken::unquoted() const
{
    if (kind != QuotedName && kind != Text && kind != Date)
        return text.toString();
    const QChar quote = text.back();
    QString inner = text.sliced(1, text.size() - 2).toString();
    return inner.contains(quote) ? inner.replace(QString(2, quote), quote) : inner;
}

std::vector<SqlToken> tokenizeSql(QStringView sql)
{
    std::vector<SqlToken> tokens;
    tokens.reserve(size_t(std::min<qsizetype>(sql.size() / 3, 2000)));
    while (!sql.isEmpty()) {
        qsizetype length = gapLength(sql);
        if (length == 0)
            length = tokens.emplace_back(firstToken(sql)).text.size();
        sql = sql.sliced(length);
    }
    return tokens;
}

QStringView textOf(SqlTokens tokens)
{
    return tokens.empty() ? QStringView()
                          : QStringView(tokens.front().text.begin(), tokens.back().text.end());
}

size_t closingBracket(SqlTokens tokens, size_t open)
{
    int depth = 0;
    for (size_t at = open; at < tokens.size(); ++at) {
        depth += tokens[at].is('(') - tokens[at].is(')');
        if (depth == 0)
            return at;
    }
    return tokens.size();
}

QString sqlQuoted(QString text, QChar quote)
{
    if (text.contains(quote))
        text.replace(quote, QString(2, quote));
    return quote + text + quote;
}

QString plainDefault(const QString &expression)
{
    const std::vector<SqlToken> all = tokenizeSql(expression);
    SqlTokens tokens = all;
    while (tokens.size() > 2 && tokens.front().is('(') && closingBracket(tokens, 0) == tokens.size() - 1)
        tokens = tokens.subspan(1, tokens.size() - 2);
    if (tokens.size() == 1 && tokens.front().is(u"NULL"))
        return {};

    // Marks may stand around a text: N'a', {ts '2007-03-05 14:07:09'}.
    if (tokens.size() == 2 && tokens.front().is(u"N"))
        tokens = tokens.subspan(1);
    if (tokens.size() == 4 && tokens.front().is('{'))
        tokens = tokens.subspan(2, 1);
    return tokens.size() == 1 ? tokens.front().unquoted() : textOf(tokens).toString();
}
