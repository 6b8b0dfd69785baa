#include "maintenance/company/SqlServerTools.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/SharedTexts.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QScopeGuard>
#include <QStorageInfo>

namespace {

constexpr TextId SingleUserFailed{976};
constexpr TextId MultiUserFailed{977};

constexpr int NoSuchProcedure = 2812;
constexpr std::chrono::seconds SwitchTimeOut{180};
constexpr char PathsSection[] = "PathBackupSQL";

QString nameOf(const QString &database)
{
    const UseSQLDialect server(sdSQLServer);
    return SQLQuotedName(database);
}

QString literal(const QString &text)
{
    const UseSQLDialect server(sdSQLServer);
    return SQLTextLiteral(text);
}

QString pathsFile(const QString &databaseName)
{
    return JoinPath(JoinPath(GetAppOptions().PathTemplate(), "Backup"),
                    RemoveFileNameChars(databaseName) + ".ini");
}

} // namespace

QString ServerSQL::singleUserByOption(const QString &database, bool on)
{
    return "exec sp_dboption " + nameOf(database) + ',' + literal("Single User") + ',' +
           literal(on ? "True" : "False");
}

QString ServerSQL::singleUserByAlter(const QString &database, bool on)
{
    return "ALTER DATABASE " + nameOf(database) + (on ? " SET SINGLE_USER WITH NO_WAIT" : " SET MULTI_USER");
}

QString ServerSQL::backup(const QString &database, const QString &file)
{
    return "BACKUP DATABASE " + nameOf(database) + " TO DISK = " + literal(file) + " WITH INIT";
}

QString ServerSQL::restore(const QString &database, const QString &file,
                           const std::optional<QString> &dataFolder, const QStringList &logicalFiles)
{
    QString sql = "RESTORE DATABASE " + nameOf(database) + " FROM DISK = " + literal(file) + " WITH ";
    if (dataFolder && logicalFiles.isEmpty())
        throw Error(tr("Logical_File_Name introuvable"));
    for (const QString &logical : logicalFiles) {
        if (dataFolder && logical.contains('|'))
            sql += "MOVE " + literal(logical.section('|', 0, 0).trimmed()) + " TO " +
                   literal(path(*dataFolder, fileNameOf(logical.section('|', 1).trimmed()))) + ", ";
    }
    return sql + "REPLACE";
}

QString ServerSQL::repair(const QString &database)
{
    return "DBCC CHECKDB (" + nameOf(database) + ", REPAIR_ALLOW_DATA_LOSS) WITH NO_INFOMSGS";
}

QString ServerSQL::shrink(const QString &database)
{
    return "DBCC SHRINKDATABASE (" + nameOf(database) + ')';
}

QString ServerSQL::drop(const QString &database)
{
    return "DROP DATABASE " + nameOf(database);
}

QString ServerSQL::path(const QString &folder, const QString &name)
{
    const QChar separator = folder.contains('/') ? '/' : '\\';
    return folder.isEmpty() || folder.endsWith(separator) ? folder + name : folder + separator + name;
}

RunStatement statementsOn(Connection &connection)
{
    return [&connection](const QString &sql, std::chrono::seconds timeOut) {
        const auto restore = qScopeGuard([&, usual = connection.timeout()] { connection.setTimeout(usual); });
        connection.setTimeout(timeOut);
        connection.execute(sql);
    };
}

std::unique_ptr<Connection> connectToMaster(ServerSource server)
{
    server.database = "Master";
    auto master = std::make_unique<Connection>();
    master->open(connectionStringFor(server));
    return master;
}

QString serverDataFolder(Connection &master)
{
    const auto rows = master.rows(
        R"(exec master..xp_instance_regread 'HKEY_LOCAL_MACHINE','SOFTWARE\Microsoft\MSSQLServer\Setup','SQLdataroot')");
    const QString root = rows.value(0).value(1).toString();
    return root.isEmpty() ? QString() : ServerSQL::path(root, "Data");
}

void SetSQLServerSingleUser(const RunStatement &run, const QString &database, bool on)
{
    try {
        try {
            run(ServerSQL::singleUserByOption(database, on), SwitchTimeOut);
        } catch (const DatabaseError &error) {
            if (error.nativeNumber() != NoSuchProcedure)
                throw;
            run(ServerSQL::singleUserByAlter(database, on), SwitchTimeOut);
        }
    } catch (const DatabaseError &error) {
        throw Error(LoadText(on ? SingleUserFailed : MultiUserFailed) + '\n' + error.message());
    }
}

void asSingleUser(const RunStatement &run, const QString &database, const std::function<void()> &work)
{
    SetSQLServerSingleUser(run, database, true);
    try {
        work();
    } catch (...) {
        guarded([&] { SetSQLServerSingleUser(run, database, false); });
        throw;
    }
    SetSQLServerSingleUser(run, database, false);
}

QString SQLBackupPaths::localFile(const QString &name) const
{
    const QString file = JoinPath(withForwardSlashes(UNCPath), name);
    for (const QStorageInfo &volume : QStorageInfo::mountedVolumes()) {
        const QString share = JoinPath(withForwardSlashes(QString::fromLocal8Bit(volume.device())), {});
        if (share.startsWith("//") && file.startsWith(share, Qt::CaseInsensitive))
            return findIgnoringCase(JoinPath(volume.rootPath(), file.sliced(share.size())));
    }
    return file;
}

SQLBackupPaths ReadSQLBackupPaths(const QString &databaseName)
{
    const IniFile ini = IniFile::load(pathsFile(databaseName));
    return {ini.value(PathsSection, "UNCPath"), ini.value(PathsSection, "PhysicalPath")};
}

void WriteSQLBackupPaths(const QString &databaseName, const SQLBackupPaths &paths)
{
    const QString file = pathsFile(databaseName);
    if (!ForceFolders(folderOf(file)))
        return showWarning(FormatText(Text::FolderNotCreated, QDir::toNativeSeparators(folderOf(file))));
    // The case of a path matters on a server whose paths begin with "/".
    const QString physical =
        paths.PhysicalPath.startsWith('/') ? paths.PhysicalPath : paths.PhysicalPath.toUpper();
    guarded([&] {
        IniFile ini = IniFile::load(file);
        ini.setValue(PathsSection, "UNCPath", paths.UNCPath);
        ini.setValue(PathsSection, "PhysicalPath", physical);
        ini.save(file);
    });
}
