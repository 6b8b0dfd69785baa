#include "platform/database/Statistics.h"

#include "platform/database/Connection.h"
#include "platform/database/SqlTokens.h"
#include "platform/values/Value.h"

#include <ranges>

namespace {

constexpr qint64 FewestRows = 1000;

/// The number of rows that each table had when it was surveyed.
QHash<QString, qint64> surveyedRows(Connection &connection)
{
    QHash<QString, qint64> rows;
    if (isNull(connection.value("SELECT 1 FROM sqlite_master WHERE name='sqlite_stat1'")))
        return rows;
    for (Rows row = connection.query("SELECT tbl, MAX(stat+0) FROM sqlite_stat1 GROUP BY tbl"); row.next();)
        rows.insert(row.text(0), row.integer(1));
    return rows;
}

/// The engine notes how many rows share a value on average, which says nothing of the rare values that we
/// look up: the few deposits among the invoices, the one order from the web shop. Told the plain average, it
/// would read the whole table for them. So no value is said to have more than a hundredth of the rows, and an
/// index of one column, which is there for look-ups, no more than ten.
QString trustingTheIndex(const QString &figures)
{
    constexpr qint64 FewestValues = 100, RowsOfALookUp = 10;
    QStringList words = figures.split(u' ');
    const qint64 most = words.size() == 2 ? RowsOfALookUp : words.first().toLongLong() / FewestValues;
    for (QString &word : words | std::views::drop(1)) {
        if (word.toLongLong() > most)
            word = QString::number(most);
    }
    return words.join(u' ');
}

void survey(Connection &connection, const QString &name)
{
    Transaction transaction(connection);
    connection.execute("ANALYZE " + sqlQuoted(name, '"'));
    for (const QVariantList &index :
         connection.rows("SELECT rowid, stat FROM sqlite_stat1 WHERE tbl=?", {name}))
        connection.execute("UPDATE sqlite_stat1 SET stat=? WHERE rowid=?",
                           {trustingTheIndex(valueAs<QString>(index[1])), index[0]});
    // This makes the engine read them again.
    connection.execute("ANALYZE sqlite_master");
    transaction.commit();
}

bool hasRows(Connection &connection, const QString &table, qint64 rows)
{
    // The highest row id costs nothing, but also counts rows that have been deleted.
    return valueAs<qint64>(connection.value("SELECT MAX(rowid) FROM " + table)) >= rows &&
           valueAs<qint64>(connection.value("SELECT COUNT(*) FROM " + table)) >= rows;
}

} // namespace

void updateStatistics(Connection &connection, Surveyed which)
{
    if (connection.engine() != Connection::Engine::File)
        return;
    const QHash<QString, qint64> surveyed = surveyedRows(connection);
    for (const QVariantList &row :
         connection.rows("SELECT DISTINCT tbl_name FROM sqlite_master WHERE type='index'")) {
        const QString name = valueAs<QString>(row.first()), table = sqlQuoted(name, '"');
        const qint64 enough = std::max(FewestRows, which == Surveyed::Grown ? 2 * surveyed.value(name) : 0);
        if (hasRows(connection, table, enough))
            survey(connection, name);
        else if (which == Surveyed::All && surveyed.contains(name))
            connection.execute("DELETE FROM sqlite_stat1 WHERE tbl=?", {name});
    }
}
