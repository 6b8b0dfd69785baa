#pragma once

#include "platform/database/ConcealedColumns.h"

#include <QList>
#include <QStringList>
#include <QVariant>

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
    /// For a statement that a user has written: what it must read as Null.
    QList<ConcealedColumn> concealed{};

    /// Each key stands for exactly one row, which `from` alone yields, so rows can be fetched by key.
    bool fetchByKey = false;
    /// Of several rows with the same key only the first is wanted.
    bool oneRowPerKey = false;

    QString from{};      ///< "FROM …" with all joins
    QString condition{}; ///< without "WHERE"; may be empty
    QList<Order> order{};

    /// `from` in pieces, so that a count or a read of keys joins only what it needs. May be left empty.
    struct Join {
        QString alias;
        QString text; ///< " LEFT JOIN … ON …"; each comes after those that it names
    };
    QString master{}; ///< "Client AS T0"
    QList<Join> joins{};

    // For a query whose rows are fetched by key

    const QString &keyExpression() const { return columns.at(keyColumn).expression; }
    /// Each expression once, up to the key, which breaks all ties.
    QList<Order> totalOrder() const;
    /// "FROM …" with the joins that the text needs.
    QString fromFor(const QString &sql) const;
    /// Reads the expressions of the list's rows, or of those among them that meet a further condition.
    /// `ending` may hold the order and the page.
    QString select(const QStringList &expressions, const QString &further = {},
                   const QString &ending = {}) const;
};

/// Equal for keys that the database takes for equal, whatever the case of a code or the type of a number.
QString keyText(const QVariant &key);

/// What follows "ORDER BY". Texts are sorted as people do; an expression that comes again is left out.
QString orderList(const QList<ListQuery::Order> &order);
