#pragma once

#include "platform/database/Connection.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/DatabaseFile.h"
#include "platform/values/Value.h"

#include <QTemporaryDir>

/// An empty database file in a folder of its own, and a connection to it.
struct ScratchDatabase {
    QTemporaryDir folder;
    QString file = folder.filePath("Empresa.mdb");
    Connection db;

    ScratchDatabase()
    {
        DatabaseFile::create(file);
        db.open(connectionString());
    }

    QString connectionString() const { return connectionStringFor(FileSource{file}); }
};

/// The rows of a query as "a,b|c,d", with "-" for Null.
inline QString rowsAsText(Connection &db, const QString &sql, const QVariantList &values = {})
{
    QStringList lines;
    for (const QVariantList &row : db.rows(sql, values)) {
        QStringList cells;
        for (const QVariant &cell : row)
            cells << (isNull(cell)               ? "-"
                      : varType(cell) == varDate ? cell.toDateTime().toString("yyyy-MM-dd hh:mm:ss")
                                                 : comparableText(cell));
        lines << cells.join(',');
    }
    return lines.join('|');
}

constexpr int NoFailure = -1;

/// The kind of the `DatabaseError` that `work` throws.
inline int failureOf(const std::function<void()> &work)
{
    try {
        work();
        return NoFailure;
    } catch (const DatabaseError &error) {
        return error.kind();
    }
}
