#include "maintenance/company/Deletion.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "maintenance/company/CompanyPlaces.h"
#include "maintenance/company/SqlServerTools.h"
#include "pictures/Pictures.h"
#include "platform/database/DatabaseFile.h"
#include "platform/files/MisnamedFiles.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"

#include <QDir>

namespace {

constexpr TextId DeletingCompanyFile{1392};
constexpr TextId DeletingDatabaseFile{1394};
constexpr TextId DatabaseStays{1395};
constexpr TextId ConnectingToServer{1396};
constexpr TextId DroppingDatabase{1397};
constexpr TextId Deleted{1398};
constexpr TextId DeletionFailed{1399};
constexpr TextId ClosingCompany{1402};
constexpr TextId DeletingLinkedFiles{1410};
constexpr TextId AskToDeleteFile{1411};
constexpr TextId FolderStays{1412};
constexpr TextId FileStays{1413};
constexpr TextId ShortcutDeleted{1414};
constexpr TextId DatabaseOfOpenCompany{24801};
constexpr TextId NoDatabaseFile{24802};
constexpr TextId SharedFolderStays{24803};
constexpr TextId UnknownDatabaseType{24804};

QString shown(const QString &path)
{
    return QDir::toNativeSeparators(path);
}

/// Sound or damaged, but not one that another program has marked as its own.
bool isDatabaseFile(const QString &fileName)
{
    const QByteArray signature("SQLite format 3", 16);
    QFile file(fileName);
    if (!QFileInfo(fileName).isFile() || !file.open(QIODevice::ReadOnly) || file.read(16) != signature)
        return false;
    file.close();
    try {
        Connection().open(connectionStringFor(FileSource{.fileName = fileName}));
        return true;
    } catch (const DatabaseError &error) {
        const bool comesFromEngine = error.nativeNumber() != -1;
        return error.kind() != DatabaseError::NotOurs || comesFromEngine;
    }
}

/// Where the name is a link, the file that it leads to goes first: the company's data lie there.
bool removeWithLink(const QString &name, const std::function<bool(const QString &)> &remove)
{
    const QFileInfo info(name);
    const bool isLink = info.isSymLink();
    return remove(info.canonicalFilePath()) && (!isLink || QFile::remove(name));
}

class Deletion {
public:
    Deletion(const QString &companyFile, Steps &steps) : file_(findIgnoringCase(companyFile)), steps_(steps)
    {
    }

    bool run()
    {
        if (!closeOpenCompany())
            return false;
        const bool deleted = deleteDatabase() && deleteCompanyFile() && deleteLinkedFiles();
        steps_.end(deleted);
        if (DeleteDesktopShortcut(file_))
            steps_.add(Picture::ItemOk, LoadText(ShortcutDeleted));
        if (deleted)
            steps_.add(-1, "-- " + LoadText(Deleted) + " --");
        return deleted;
    }

private:
    bool closeOpenCompany()
    {
        const QString open = openCompanyFile();
        if (open.isEmpty())
            return true;
        if (!isSameFile(open, file_)) {
            otherFile_ = open;
            otherDatabase_ = databaseOf(GetAppDatabaseADO());
        }
        steps_.begin(LoadText(ClosingCompany));
        guarded([] { GetAppDatabase().Close(); });
        const bool closed = !GetAppDatabase().GetConnected();
        steps_.end(closed);
        return closed;
    }

    bool deleteDatabase()
    {
        const std::optional<CompanyDatabase> database = GetCompanyFileDatabase(file_);
        steps_.begin(LoadText(database && !database->IsAccess ? ConnectingToServer : DeletingDatabaseFile));
        if (!database)
            return false;
        try {
            if (otherDatabase_ && isSameDatabase(*database, *otherDatabase_))
                throw Error(LoadText(DatabaseOfOpenCompany));
            database->IsAccess ? deleteDatabaseFile(findIgnoringCase(database->DatabaseName))
                               : dropDatabase(*database);
            return true;
        } catch (const Error &error) {
            steps_.end(false);
            showError(LoadText(database->IsAccess ? DatabaseStays : DeletionFailed) + "\n\n" +
                      error.message());
            return false;
        }
    }

    static void deleteDatabaseFile(const QString &fileName)
    {
        if (!isDatabaseFile(fileName))
            throw Error(FormatText(NoDatabaseFile, shown(fileName)));
        // A link that stays leads nowhere.
        removeWithLink(fileName, [](const QString &file) { return DatabaseFile::remove(file), true; });
    }

    void dropDatabase(const CompanyDatabase &database)
    {
        const auto company = create<TAppDatabaseADO>();
        company->LoadFromFile(file_);
        if (company->DatabaseType() != adtSQLServer)
            throw Error(LoadText(UnknownDatabaseType));
        const std::unique_ptr<Connection> master = connectToMaster(database.server);
        steps_.begin(LoadText(DroppingDatabase));
        statementsOn (*master)(ServerSQL::drop(database.DatabaseName), TAppDatabase::StatementTimeOut);
    }

    bool deleteCompanyFile()
    {
        steps_.begin(LoadText(DeletingCompanyFile));
        return removeWithLink(file_, [](const QString &file) { return QFile::remove(file); });
    }

    bool deleteLinkedFiles()
    {
        steps_.begin(LoadText(DeletingLinkedFiles));
        const QString folder = linkedFolderOf(file_);
        if (folder.isEmpty())
            return true;
        if (sameText(folder, linkedFolderOf(otherFile_))) {
            steps_.reword(LoadText(SharedFolderStays));
            return true;
        }
        const bool hasOwnFolders = !QFileInfo(folder).isSymLink();
        return (!hasOwnFolders ||
                (removeFolder(JoinPath(folder, "Images")) && removeFolder(JoinPath(folder, "Docs")))) &&
               removeFolder(folder);
    }

    /// True when it is gone, or never was.
    bool removeFolder(const QString &folder)
    {
        const QFileInfo info(folder);
        if (info.isSymLink())
            return QFile::remove(folder) || stays(FolderStays, folder);
        if (!info.isDir())
            return true;
        GrantUsersAccess(folder);
        return removeFilesIn(folder) && (QDir().rmdir(folder) || stays(FolderStays, folder));
    }

    bool removeFilesIn(const QString &folder)
    {
        QList<MisnamedFile> files = misnamedIn(folder);
        for (const QFileInfo &entry : QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden |
                                                                 QDir::System | QDir::NoDotAndDotDot))
            files << MisnamedFile{entry.filePath().toStdU16String(), entry.filePath()};

        Answer answer = Answer::None;
        std::error_code failure;
        for (const auto &[path, name] : std::as_const(files)) {
            if (is_directory(symlink_status(path, failure)))
                continue;
            if (answer != Answer::YesToAll)
                answer = ask({.text = FormatText(AskToDeleteFile, shown(name)),
                              .buttons = Answer::Yes | Answer::YesToAll | Answer::No | Answer::Cancel,
                              .defaultAnswer = Answer::No});
            if (answer == Answer::No)
                continue;
            if (answer != Answer::Yes && answer != Answer::YesToAll)
                return false;
            if (!remove(path, failure))
                return stays(FileStays, name);
        }
        return true;
    }

    /// Always false.
    bool stays(TextId text, const QString &path)
    {
        steps_.reword(FormatText(text, shown(path)));
        return false;
    }

    const QString file_;
    Steps &steps_;
    // Of the company that was open, unless that is the one to delete.
    QString otherFile_;
    std::optional<CompanyDatabase> otherDatabase_;
};

} // namespace

bool deleteCompany(const QString &companyFile, Steps &steps)
{
    return Deletion(companyFile, steps).run();
}
