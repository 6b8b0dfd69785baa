#pragma once

#include <QList>
#include <QString>

/// The statement of a list in pieces, from which a data set puts together its reads of keys, pages and sums.
/// A list template makes it.
struct ListQuery {
    struct Column {
        QString name;
        QString expression;
    };
    struct Order {
        QString expression;
        bool text = false;
        bool descending = false;
    };

    /// The whole statement.
    QString statement;
    /// Those of the result, in order; empty when only `statement` is known.
    QList<Column> columns{};
    /// The position of the column that holds the key of the master table; -1 when there is none.
    int keyColumn = -1;

    /// Each key stands for exactly one row, which `from` alone yields, so rows can be fetched by key.
    bool fetchByKey = false;
    /// Of several rows with the same key only the first is wanted.
    bool oneRowPerKey = false;

    QString from{};      ///< "FROM …" with all joins
    QString condition{}; ///< without "WHERE"; may be empty
    QList<Order> order{};
};

/// What follows "ORDER BY". Texts are sorted as people do; an expression that comes again is left out.
QString orderList(const QList<ListQuery::Order> &order);
