#include "reports/data/ViewExpression.h"

#include "foundation/tools/SqlText.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QRegularExpression>

namespace {

constexpr int DeepestParentheses = 20;

const QStringList &keywords()
{
    static const QStringList words{"AND", "BETWEEN", "CASE", "DISTINCT", "ELSE", "END",  "IN",
                                   "IS",  "LIKE",    "NOT",  "NULL",     "OR",   "THEN", "WHEN"};
    return words;
}

[[noreturn]] void refuse(const QString &word)
{
    throw Error(Format(tr("« %s » n'est pas permis à cet endroit d'un champ calculé."), word));
}

/// By the program's clock, which the server's need not match.
QString todayMoved(const QStringList &arguments)
{
    bool isNumber = true;
    const int months = arguments[0].isEmpty() ? 0 : QString(arguments[0]).remove(' ').toShort(&isNumber);
    if (!isNumber)
        refuse("TODAY");
    return SQLDateToStr(today().addMonths(months));
}

struct Function {
    const char *name;
    int fewestArguments;
    int mostArguments;
    bool aggregates = false;
    QString (*write)(const QStringList &arguments) = nullptr; ///< none: all engines know it as it is
};

const Function Functions[] = {
    {"SUM", 1, 1, true, [](const QStringList &a) { return SQLSum(a[0]); }},
    {"COUNT", 1, 1, true},
    {"MIN", 1, 1, true},
    {"MAX", 1, 1, true},
    {"AVG", 1, 1, true},
    {"ABS", 1, 1},
    {"COALESCE", 2, 20},
    {"NULLIF", 2, 2},
    {"ROUND", 2, 2},
    {"UPPER", 1, 1},
    {"LOWER", 1, 1},
    {"LTRIM", 1, 1},
    {"RTRIM", 1, 1},
    {"SUBSTRING", 3, 3},
    {"TODAY", 1, 1, false, todayMoved},
    {"CONCAT", 2, 20, false, SQLConcat},
    {"YEAR", 1, 1, false, [](const QStringList &a) { return SQLYear(a[0]); }},
    {"MONTH", 1, 1, false, [](const QStringList &a) { return SQLMonth(a[0]); }},
    {"DAY", 1, 1, false, [](const QStringList &a) { return SQLDay(a[0]); }},
    {"DAYS", 2, 2, false, [](const QStringList &a) { return SQLDaysBetween(a[0], a[1]); }},
};

class Translator {
public:
    Translator(const QString &expression, const ColumnResolver &resolve) : resolve_(resolve)
    {
        static const QRegularExpression token(
            R"('(?:[^']|'')*+'|[0-9]+(?:\.[0-9]+)?|[A-Za-z_]\w*(?:\.[A-Za-z_]\w*)?|<>|<=|>=|\S)");
        for (const QRegularExpressionMatch &match : token.globalMatch(expression))
            tokens_ << match.captured();
    }

    SqlExpression translate()
    {
        const QString sql = readTerms(0);
        if (!tokens_.isEmpty())
            refuse(tokens_.first());
        return {'(' + sql + ')', aggregates_};
    }

private:
    bool comes(const char *token) const { return tokens_.value(0) == token; }

    /// Up to the next comma or closing parenthesis. The blanks keep two signs from becoming a comment.
    QString readTerms(int depth)
    {
        QStringList terms;
        while (!tokens_.isEmpty() && !comes(",") && !comes(")"))
            terms << readTerm(depth);
        return terms.join(' ');
    }

    QStringList readArguments(int depth)
    {
        if (depth >= DeepestParentheses)
            refuse("(");
        QStringList arguments{readTerms(depth + 1)};
        while (comes(",")) {
            tokens_.removeFirst();
            arguments << readTerms(depth + 1);
        }
        if (!comes(")"))
            refuse("(");
        tokens_.removeFirst();
        return arguments;
    }

    QString readTerm(int depth)
    {
        static const QStringList signs{"+", "-", "*", "/", "%", "=", "<", ">", "<>", "<=", ">="};
        const QString token = tokens_.takeFirst();
        const char first = token[0].toLatin1();
        if (token == "(")
            return '(' + readArguments(depth).join(", ") + ')';
        if (first == '\'' && token.size() > 1)
            return SQLTextLiteral(token.mid(1).chopped(1).replace("''", "'"));
        if ((first >= '0' && first <= '9') || signs.contains(token) || keywords().contains(token.toUpper()))
            return token;
        if (!token[0].isLetter() && first != '_')
            refuse(token);
        if (comes("("))
            return readCall(token, depth);
        return token.contains('.') ? resolve_(token.section('.', 0, 0), token.section('.', 1))
                                   : resolve_({}, token);
    }

    QString readCall(const QString &name, int depth)
    {
        const auto *function =
            std::ranges::find_if(Functions, [&](const Function &f) { return name.toUpper() == f.name; });
        if (function == std::end(Functions))
            refuse(name);
        tokens_.removeFirst();
        const QStringList arguments = readArguments(depth);
        if (arguments.size() < function->fewestArguments || arguments.size() > function->mostArguments)
            refuse(name);
        aggregates_ |= function->aggregates;
        return function->write ? function->write(arguments)
                               : function->name + ('(' + arguments.join(", ") + ')');
    }

    const ColumnResolver &resolve_;
    QStringList tokens_;
    bool aggregates_ = false;
};

} // namespace

SqlExpression translateExpression(const QString &expression, const ColumnResolver &resolve)
{
    return Translator(expression, resolve).translate();
}
