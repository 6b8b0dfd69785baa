#include "maintenance/company/Deletion.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/rights/ProductRights.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/company/Admission.h"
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
constexpr TextId DataStay{24801};
constexpr TextId NoDatabaseFile{24802};
constexpr TextId LinkedFilesStay{24803};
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

class Deletion {
public:
    Deletion(const QString &companyFile, Steps &steps) : file_(findIgnoringCase(companyFile)), steps_(steps)
    {
    }

    bool run()
    {
        const std::optional<CompanyDatabase> database = GetCompanyFileDatabase(file_);
        admission_ = database ? admitToDestroy(file_, *database, Right::DeleteCompany) : Admission::Refused;
        if (admission_ == Admission::Refused || admission_ == Admission::Declined) {
            steps_.add(Picture::ItemBad, LoadText(Text::NothingDeleted));
            return false;
        }
        // Asked while the other company is still open.
        const QString user = companySharingDatabase(file_, *database);
        otherNamesake_ = companySharingFiles(file_);
        if (!closeOpenCompany())
            return false;
        const bool deleted = user.isEmpty()
                                 ? deleteDatabase(*database) && deleteCompanyFile() && deleteLinkedFiles()
                                 : leaveDataTo(user) && deleteCompanyFile();
        steps_.end(deleted);
        // It bears the name alone, and may lead to the other company.
        if (otherNamesake_.isEmpty() && DeleteDesktopShortcut(file_))
            steps_.add(Picture::ItemOk, LoadText(ShortcutDeleted));
        if (deleted)
            steps_.add(-1, "-- " + LoadText(Deleted) + " --");
        return deleted;
    }

private:
    bool closeOpenCompany()
    {
        if (openCompanyFile().isEmpty())
            return true;
        steps_.begin(LoadText(ClosingCompany));
        guarded([] { GetAppDatabase().Close(); });
        const bool closed = !GetAppDatabase().GetConnected();
        steps_.end(closed);
        return closed;
    }

    /// Always true.
    bool leaveDataTo(const QString &company)
    {
        steps_.begin(FormatText(DataStay, shown(company)));
        return true;
    }

    bool deleteDatabase(const CompanyDatabase &database)
    {
        steps_.begin(LoadText(database.IsAccess ? DeletingDatabaseFile : ConnectingToServer));
        try {
            database.IsAccess ? deleteDatabaseFile(findIgnoringCase(database.DatabaseName))
                              : dropDatabase(database);
            return true;
        } catch (const Error &error) {
            steps_.end(false);
            // The user knows that it can't be opened, and wants to be rid of the company.
            const auto *failure = dynamic_cast<const DatabaseError *>(&error);
            const bool isInUse = failure && failure->kind() == DatabaseError::InUse;
            if (admission_ == Admission::Unproven && !isInUse) {
                steps_.add(-1, error.message().section('\n', 0, 0));
                return true;
            }
            showError(LoadText(database.IsAccess ? DatabaseStays : DeletionFailed) + "\n\n" +
                      error.message());
            return false;
        }
    }

    static void deleteDatabaseFile(const QString &fileName)
    {
        if (!isDatabaseFile(fileName))
            throw Error(FormatText(NoDatabaseFile, shown(fileName)));
        const QFileInfo info(fileName);
        const bool isLink = info.isSymLink();
        DatabaseFile::remove(info.canonicalFilePath());
        if (isLink)
            QFile::remove(fileName);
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
        return QFile::remove(file_);
    }

    bool deleteLinkedFiles()
    {
        steps_.begin(LoadText(DeletingLinkedFiles));
        const QString folder = linkedFolderOf(file_);
        if (folder.isEmpty())
            return true;
        if (!otherNamesake_.isEmpty()) {
            steps_.reword(FormatText(LinkedFilesStay, shown(otherNamesake_)));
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
    Admission admission_ = Admission::Refused;
    QString otherNamesake_;
};

} // namespace

bool deleteCompany(const QString &companyFile, Steps &steps)
{
    return Deletion(companyFile, steps).run();
}
