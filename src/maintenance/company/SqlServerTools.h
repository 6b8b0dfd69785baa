#pragma once

// Backing up, restoring and repairing a database on SQL Server. The statements are built apart from running
// them; names and paths may hold any character.

#include "platform/database/Connection.h"
#include "platform/database/ConnectionString.h"

namespace ServerSQL {

QString singleUserByOption(const QString &database, bool on);
/// For the servers that no longer have that procedure. It fails, and doesn't wait, while others are in.
QString singleUserByAlter(const QString &database, bool on);
QString backup(const QString &database, const QString &file);
/// With a `dataFolder`, each of the `logicalFiles` ("name|path") moves there; there must be one.
QString restore(const QString &database, const QString &file, const std::optional<QString> &dataFolder,
                const QStringList &logicalFiles);
QString repair(const QString &database);
QString shrink(const QString &database);
QString drop(const QString &database);

/// A file in a folder of the server, whose separator it keeps.
QString path(const QString &folder, const QString &name);

} // namespace ServerSQL

/// Runs a statement, and throws `DatabaseError` when it fails. A time-out of 0 waits for ever.
using RunStatement = std::function<void(const QString &sql, std::chrono::seconds timeOut)>;
RunStatement statementsOn(Connection &connection);

/// A link to the server's own database, from which the others are worked on. Throws on failure.
std::unique_ptr<Connection> connectToMaster(ServerSource server);
/// Where the server keeps its databases; empty when it doesn't tell.
QString serverDataFolder(Connection &master);

/// Throws `Error`, with the server's reason.
void SetSQLServerSingleUser(const RunStatement &run, const QString &database, bool on);
/// Runs `work` with everybody else shut out, and lets them in again whatever happens.
void asSingleUser(const RunStatement &run, const QString &database, const std::function<void()> &work);

/// The folder through which backups pass between the server and this computer.
struct SQLBackupPaths {
    QString UNCPath;      ///< as it is shared
    QString PhysicalPath; ///< as the server sees it

    /// A file in it as this computer reaches it, through the share's mount point where there is one.
    QString localFile(const QString &name) const;
};

/// Those last used for a database; empty when there are none.
SQLBackupPaths ReadSQLBackupPaths(const QString &databaseName);
/// A failure is shown.
void WriteSQLBackupPaths(const QString &databaseName, const SQLBackupPaths &paths);
