#pragma once

#include "platform/values/Currency.h"

#include <QDateTime>
#include <QStringList>
#include <QVariant>

/// The builders of SQL text. They write the dialect of the database that connected last, never depend on the
/// user's regional settings, and are the only way for a value or an engine's own shape to get into a
/// statement. Tables, conditions and expressions are SQL given by the caller. Main thread only.

enum SQLDialect { sdGeneric = 4, sdAccess = 5, sdSQLServer = 6 };

/// `sdGeneric` until a database connects; its Booleans are 1 and 0, and all else is written as for a file.
int GetSQLDialect();
void SetSQLDialect(int dialect);

/// The one bit of the options, set at start: an empty text is written as NULL.
constexpr int SQLEmptyTextIsNull = 1;
int GetSQLOptions();
void SetSQLOptions(int options);

QChar GetSQLQuoteChar();

/// While it lives, empty texts are written as empty texts.
class KeepEmptyTexts {
public:
    KeepEmptyTexts() { SetSQLOptions(previous_ & ~SQLEmptyTextIsNull); }
    ~KeepEmptyTexts() { SetSQLOptions(previous_); }
    Q_DISABLE_COPY_MOVE(KeepEmptyTexts)

private:
    int previous_ = GetSQLOptions();
};

/// While it lives, statements are written in another dialect: for work on a second database.
class UseSQLDialect {
public:
    explicit UseSQLDialect(int dialect) { SetSQLDialect(dialect); }
    ~UseSQLDialect() { SetSQLDialect(previous_); }
    Q_DISABLE_COPY_MOVE(UseSQLDialect)

private:
    int previous_ = GetSQLDialect();
};

// Literals

/// 'O''Neil'; NULL for an empty text while `SQLEmptyTextIsNull` is set.
QString SQLQuotedStr(const QString &text);
/// The same whatever the options: an empty text is ''.
QString SQLTextLiteral(const QString &text);
QString SQLIntToStr(qint64 value);
/// At most 15 significant digits, "0.0" for zero. An infinite value or one that is no number throws.
QString SQLFloatToStr(double value);
QString SQLCurrToStr(Currency value);
QString SQLBoolToStr(bool value);
/// The day's midnight; NULL for an invalid date.
QString SQLDateToStr(QDate date);
/// To the second; NULL for an invalid value.
QString SQLDateTimeToStr(const QDateTime &moment);
/// The literal for the value's own type; NULL for Null, an empty text for Empty and for a type without
/// literal.
QString SQLVarToStr(const QVariant &value);
/// The value to bind to a `?` so that the same is stored as with `SQLVarToStr`: an empty text may become
/// Null.
QVariant SQLBoundValue(const QVariant &value);

// Statements

QString GetSQLDelete(const QString &table, const QString &where = {});
/// Both throw when the table has no name, or when fields and values differ in number.
QString GetSQLInsert(const QString &table, const QStringList &fields, const QVariantList &values);
QString GetSQLUpdate(const QString &table, const QStringList &fields, const QVariantList &values,
                     const QString &where = {});
QString GetSQLSelect(const QString &table, const QString &where = {}, const QString &order = {});

// Shapes in which the engines differ

/// A table, column or index name that may hold any character or be a word of SQL.
QString SQLQuotedName(const QString &name);

/// "TOP 5 ", to follow "SELECT " or "SELECT DISTINCT "; an empty text unless `rows` is above 0.
QString SQLTop(int rows);

/// A *text* expression as people compare it, for ORDER BY and for the left side of =, <, BETWEEN and IN: case
/// never matters, accents only break ties, ñ follows n. No index serves it, so look up keys and codes without
/// it.
QString SQLCollated(const QString &textExpression);

enum class LikeMatch { Whole, Beginning, End, Anywhere };
/// What follows "LIKE " or "NOT LIKE ": '%ab%'. Every character of `text` stands for itself, "%" and "_" too.
/// LIKE compares as people do without further help: "GARCÍA" and "garcia" find "García".
QString SQLLikePattern(const QString &text, LikeMatch match);

/// The sum of an amount or quantity, exact to four decimals, so that it can be compared or stored; 0 without
/// rows.
QString SQLSum(const QString &expression);
/// Computed amounts go through this before SQL compares or stores them: 0.1 + 0.2 - 0.3 is 0.
QString SQLRound(const QString &expression, int decimals = 4);
/// Texts joined end to end; Null when one of them is.
QString SQLConcat(const QStringList &expressions);

/// A date moved by a number of days, which may be negative; both are expressions.
QString SQLAddDays(const QString &date, const QString &days);
/// The number of midnights between two dates; negative when `to` comes first.
QString SQLDaysBetween(const QString &from, const QString &to);
/// The midnight of a date and time.
QString SQLDateOnly(const QString &date);
/// Parts of a date, as integers.
QString SQLYear(const QString &date);
QString SQLMonth(const QString &date);
QString SQLDay(const QString &date);

/// Whether a text from outside (a stored list, a report model) is one statement that only reads.
bool IsSingleSelect(const QString &sql);

// The rest of the interface, which nothing in the program calls.

QString GetSQLTerminator();
