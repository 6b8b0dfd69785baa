#pragma once

#include <QString>

#include <span>
#include <vector>

/// A piece of SQL text, of which it is a view. A literal is one token whatever it holds; blanks and comments
/// are none.
struct SqlToken {
    enum Kind {
        Word,       ///< a keyword or a plain name
        QuotedName, ///< "a", [a] or `a`
        Text,       ///< 'a'
        Number,
        Date, ///< #2007-03-05#
        Blob, ///< X'00FF'
        Parameter,
        Symbol, ///< any other single character
    };

    Kind kind;
    QStringView text;

    bool is(QStringView word) const
    {
        return kind == Word && text.size() == word.size() && text.compare(word, Qt::CaseInsensitive) == 0;
    }
    bool is(char symbol) const { return kind == Symbol && text.front() == QLatin1Char(symbol); }

    /// A name, text or date without its quotes.
    QString unquoted() const;
};

using SqlTokens = std::span<const SqlToken>;

/// A quote that is never closed is a `Symbol`, and left for the engine to refuse.
std::vector<SqlToken> tokenizeSql(QStringView sql);

/// The original text from the first token to the last.
QStringView textOf(SqlTokens tokens);

/// The position of the ")" that closes the "(" at `open`; the number of tokens when there is none.
size_t closingBracket(SqlTokens tokens, size_t open);

/// `text` between two `quote`s, with those inside doubled.
QString sqlQuoted(QString text, QChar quote);

/// A column's default as an engine reports it, without the brackets and quotes around the value: (N'a''b') is
/// a'b.
QString plainDefault(const QString &expression);
