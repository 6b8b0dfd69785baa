#include "platform/database/FileDialect.h"

#include "platform/database/DatabaseError.h"
#include "platform/values/Value.h"

namespace {

/// Far below what SQLite allows; a statement with more, such as a long IN list, keeps the rest as text.
constexpr qsizetype MaxParameters = 1000;

QString storedDate(const SqlToken &literal)
{
    const QDateTime moment = readMoment(literal.unquoted().toStdString());
    if (!moment.isValid())
        throw DatabaseError(DatabaseError::Refused, literal.text.toString());
    const StoredMoment stored = storedMoment(moment);
    return QString::fromLatin1(stored.data(), stored.size());
}

QVariant numberOf(QStringView text, bool negative)
{
    bool ok = false;
    if (const qint64 integer = text.toLongLong(&ok); ok)
        return negative ? -integer : integer;
    if (const double real = text.toDouble(&ok); ok)
        return negative ? -real : real;
    return {};
}

class Translator {
public:
    explicit Translator(SqlTokens tokens) : tokens_(tokens), copied_(tokens.front().text.begin())
    {
        const SqlToken &first = tokens.front();
        lifting_ = first.is(u"INSERT") || first.is(u"UPDATE") || first.is(u"DELETE");
        reading_ = first.is(u"SELECT");
        result_.sql.reserve(textOf(tokens).size() + 16);
    }

    Translation run()
    {
        for (; at_ < tokens_.size(); ++at_)
            translateToken();
        copyUpTo(tokens_.back().text.end());
        while (!limits_.empty())
            writeLimit(false);
        return std::move(result_);
    }

private:
    /// A SELECT whose "TOP n" waits for the end of that SELECT.
    struct Limit {
        int depth;
        qsizetype start;
        QStringView rows;
        bool inCompound;
    };

    void translateToken()
    {
        const SqlToken &token = tokens_[at_];
        switch (token.kind) {
        case SqlToken::Word: word(token); break;
        case SqlToken::Symbol: symbol(token); break;
        case SqlToken::Parameter: result_.literals.emplace_back(); break;
        case SqlToken::Text:
            if (mayLift() && !follows(u"AS"))
                lift(token.unquoted());
            break;
        case SqlToken::Number:
            if (mayLift())
                lift(numberOf(token.text, false));
            break;
        case SqlToken::Date:
            if (mayLift())
                lift(storedDate(token));
            else
                replace(sqlQuoted(storedDate(token), '\''));
            break;
        default: break;
        }
    }

    void word(const SqlToken &token)
    {
        if (token.is(u"SELECT")) {
            select();
        } else if (token.is(u"NULL")) {
            if (mayLift() && beginsValue())
                lift(nullValue());
        } else if (token.is(u"WHERE")) {
            // Before it, a parameter could change the name of a computed column.
            lifting_ |= reading_ && depth_ == 0;
        } else if (isCompoundOperator(token)) {
            endSelect(true);
        } else if (token.is(u"BY") || token.is(u"CAST")) {
            // From here on a number may be the position of a column or the size of a type.
            lifting_ = reading_ = false;
        }
    }

    void symbol(const SqlToken &token)
    {
        if (token.is('(')) {
            ++depth_;
        } else if (token.is(')')) {
            endSelect(false);
            --depth_;
        } else if (token.is('-') && mayLift() && beginsValue() && kindAt(at_ + 1) == SqlToken::Number) {
            lift(numberOf(tokens_[at_ + 1].text, true), 2);
        }
    }

    void select()
    {
        size_t top = at_ + 1;
        if (top < tokens_.size() && (tokens_[top].is(u"DISTINCT") || tokens_[top].is(u"ALL")))
            ++top;
        if (kindAt(top + 1) != SqlToken::Number || !tokens_[top].is(u"TOP"))
            return;
        copyUpTo(tokens_[at_].text.begin());
        const bool inCompound = at_ > 0 && (follows(u"ALL") || isCompoundOperator(tokens_[at_ - 1]));
        limits_.push_back({depth_, result_.sql.size(), tokens_[top + 1].text, inCompound});
        at_ = top;
        replace(u"", 2);
    }

    void endSelect(bool beforeCompoundOperator)
    {
        if (limits_.empty() || limits_.back().depth != depth_)
            return;
        copyUpTo(tokens_[at_].text.begin());
        writeLimit(beforeCompoundOperator);
    }

    void writeLimit(bool beforeCompoundOperator)
    {
        const Limit limit = limits_.back();
        limits_.pop_back();
        result_.sql.append(u" LIMIT ").append(limit.rows);
        // A bare LIMIT would count the rows of the whole union.
        if (limit.inCompound || beforeCompoundOperator)
            result_.sql.insert(limit.start, u"SELECT * FROM (").append(u") ");
    }

    static bool isCompoundOperator(const SqlToken &token)
    {
        return token.is(u"UNION") || token.is(u"INTERSECT") || token.is(u"EXCEPT");
    }

    SqlToken::Kind kindAt(size_t at) const
    {
        return at < tokens_.size() ? tokens_[at].kind : SqlToken::Symbol;
    }
    bool follows(QStringView word) const { return at_ > 0 && tokens_[at_ - 1].is(word); }
    bool mayLift() const { return lifting_ && result_.literals.size() < MaxParameters; }

    bool beginsValue() const
    {
        const SqlToken &before = tokens_[at_ - 1];
        return before.is(',') || before.is('(') || before.is('=');
    }

    void lift(QVariant literal, size_t tokenCount = 1)
    {
        if (!literal.isValid())
            return;
        result_.literals.append(std::move(literal));
        result_.hasLiterals = true;
        replace(u"?", tokenCount);
    }

    void replace(QStringView text, size_t tokenCount = 1)
    {
        copyUpTo(tokens_[at_].text.begin());
        result_.sql += text;
        at_ += tokenCount - 1;
        copied_ = tokens_[at_].text.end();
    }

    void copyUpTo(const QChar *end)
    {
        result_.sql += QStringView(copied_, end);
        copied_ = end;
    }

    SqlTokens tokens_;
    size_t at_ = 0;
    const QChar *copied_;
    int depth_ = 0;
    bool lifting_;
    bool reading_;
    std::vector<Limit> limits_;
    Translation result_;
};

} // namespace

SqlTokens singleStatement(SqlTokens tokens)
{
    while (!tokens.empty() && tokens.back().is(';'))
        tokens = tokens.first(tokens.size() - 1);
    const bool isTrigger = tokens.size() > 2 && tokens[0].is(u"CREATE") && tokens[1].is(u"TRIGGER");
    const bool hasSeveral = std::ranges::any_of(tokens, [](const SqlToken &token) { return token.is(';'); });
    if (tokens.empty() || (hasSeveral && !isTrigger))
        throw DatabaseError(DatabaseError::Other, "exactly one statement is expected");
    return tokens;
}

Translation translateFileDialect(SqlTokens tokens)
{
    return Translator(singleStatement(tokens)).run();
}

StoredMoment storedMoment(const QDateTime &moment)
{
    int year = 0, month = 0, day = 0;
    moment.date().getDate(&year, &month, &day);
    if (year < 1 || year > 9999)
        throw DatabaseError(DatabaseError::Refused, QString::number(year));

    const int seconds = moment.time().msecsSinceStartOfDay() / 1000;
    StoredMoment text;
    const auto put = [&text](size_t at, int value) {
        text[at] = char('0' + value / 10);
        text[at + 1] = char('0' + value % 10);
    };
    put(0, year / 100);
    put(2, year % 100);
    put(5, month);
    put(8, day);
    put(11, seconds / 3600);
    put(14, seconds / 60 % 60);
    put(17, seconds % 60);
    text[4] = text[7] = '-';
    text[10] = ' ';
    text[13] = text[16] = ':';
    return text;
}

QDateTime readMoment(std::string_view text)
{
    constexpr std::string_view Pattern = "0000-00-00 00:00:00";
    if (text.size() != 10 && text.size() != Pattern.size())
        return {};
    for (size_t at = 0; at < text.size(); ++at) {
        if (Pattern[at] == '0' ? text[at] < '0' || text[at] > '9' : text[at] != Pattern[at])
            return {};
    }
    const auto get = [text](size_t at) {
        return at < text.size() ? (text[at] - '0') * 10 + text[at + 1] - '0' : 0;
    };
    const QDate date(get(0) * 100 + get(2), get(5), get(8));
    const QTime time(get(11), get(14), get(17));
    return date.isValid() && time.isValid() ? QDateTime(date, time, Qt::UTC) : QDateTime();
}
