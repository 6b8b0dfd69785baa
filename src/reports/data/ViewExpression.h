#pragma once

#include <QString>

#include <functional>

struct SqlExpression {
    QString sql;
    bool aggregates = false;
};

/// Gives the SQL of a column, whose table may be empty; throws for one that may not be read.
using ColumnResolver = std::function<QString(const QString &table, const QString &column)>;

/// The SQL for the expression of a calculated field (see `ViewField`). It is written anew from the words that
/// were recognised, so nothing else of `expression` can reach the database. Throws for any other word.
SqlExpression translateExpression(const QString &expression, const ColumnResolver &resolve);
