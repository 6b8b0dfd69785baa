#include "maintenance/backup/Backup.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/zip/StagedFile.h"
#include "maintenance/zip/Zip.h"
#include "platform/Translation.h"
#include "platform/database/DatabaseFile.h"
#include "platform/files/Files.h"
#include "platform/files/MisnamedFiles.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDirIterator>
#include <QScopeGuard>
#include <QTemporaryDir>

#include <future>
#include <set>

namespace {

constexpr TextId ArchiveMissing{1268};
constexpr TextId OpeningFailed{1278};
constexpr TextId WritingFailed{1281};
constexpr TextId FilesStored{1282};
constexpr TextId EndedAt{1283};
constexpr TextId TimeTaken{1284};
constexpr TextId DatabaseMissing{1286};
constexpr TextId MasterFailed{1287};
constexpr TextId ServerBackupStarts{1288};
constexpr TextId CopyingServerBackup{1289};
constexpr TextId CopyFailed{1290};
constexpr TextId ServerBackupMissing{1291};
constexpr TextId BadCrc{1292};
constexpr TextId CompanyLabel{1295};
constexpr TextId ArchiveLabel{1296};
constexpr TextId ToRemovableDrive{1297};
constexpr TextId StartLabel{1299};
constexpr TextId FilesLabel{1300};
constexpr TextId Bytes{1301};
constexpr TextId Kilobytes{1302};
constexpr TextId FileInUse{1303};
constexpr TextId NobodyLoggedIn{1325};

constexpr char NameOnServer[] = "VelBat.Bak1";

QString shown(const QString &path)
{
    return QDir::toNativeSeparators(path);
}

bool isPrivate(const ZipItem &item)
{
    return !QFile::permissions(item.file).testAnyFlags(QFile::ReadGroup | QFile::ReadOther);
}

class BackupRun {
public:
    BackupRun(const BackupPlan &plan, RunLog &log) : plan_(plan), log_(log) {}

    /// False when the transfer failed; any other failure throws.
    bool run()
    {
        if (!ReleaseAppDatabase())
            throw EAbort();
        if (!scratch_.isValid())
            throw writeFailure(GetTempFolder(), scratch_.errorString());
        IncludeFiles();
        if (plan_.removable)
            writeToDisks(*plan_.removable);
        if (!plan_.archiveFile.isEmpty())
            writeToFile(withForwardSlashes(plan_.archiveFile));
        return !plan_.online || sendOnline(*plan_.online);
    }

private:
    // What goes in

    void IncludeFiles()
    {
        const TAppOptions &options = GetAppOptions();
        descriptor_ = {.Product = GetAppVars().ProductName,
                       .parts = plan_.parts,
                       .ComputerName = GetComputerNameText(),
                       .UserName = GetUserNameText()};
        if (plan_.parts.testFlag(BackupPart::Data))
            includeCompany();
        if (plan_.parts.testFlag(BackupPart::Reports))
            includeFolder(Tag::Report, options.PathReport(), {}, "*." + GetAppVars().ReportExtUser);
        if (plan_.parts.testFlag(BackupPart::Configuration))
            includeConfiguration();
        if (plan_.parts.testFlags(BackupPart::Data | BackupPart::LinkedFiles))
            includeFolder(Tag::LinkedFile, options.PathLinkedFile(),
                          withExtension(descriptor_.DBFileName, {}));
        if (items_.isEmpty())
            throw Error(tr("Il n'y a aucun fichier à sauvegarder."));
    }

    /// `original` is the file that it stands for, where it is a copy or a link.
    void include(const QString &tag, const QString &name, const QString &file, const QString &original = {})
    {
        if (QFile readable(file); !readable.open(QIODevice::ReadOnly))
            throw Error(FormatText(FileInUse, shown(file)) + '\n' + readable.errorString());
        QString entry = tag + '/' + name;
        for (int number = 1; names_.contains(entry); ++number)
            entry = tag + '/' + withExtension(name, QString::number(number) + extensionOf(name));
        names_ << entry;
        items_ << ZipItem{file, entry};
        originals_ << (original.isEmpty() ? file : original);
    }

    void includeFolder(const QString &tag, const QString &root, const QString &subFolder = {},
                       const QString &mask = "*")
    {
        if (const QString top = findIgnoringCase(JoinPath(root, subFolder)); !root.isEmpty())
            includeTree({.tag = tag, .name = subFolder, .mask = mask}, top, top);
    }

    struct Branch {
        QString tag;
        QString name; ///< in the archive
        QString mask;
    };

    /// `original` is the folder as the user knows it.
    void includeTree(const Branch &branch, const QString &top, const QString &original)
    {
        const auto requireReadable = [](const QFileInfo &folder) {
            // It would pass for an empty one.
            if (folder.exists() && !(folder.isReadable() && folder.isExecutable()))
                throw Error(FormatText(FileInUse, shown(folder.filePath())));
        };
        requireReadable(QFileInfo(top));

        QStringList files;
        QList<MisnamedFile> misnamed = misnamedIn(top);
        constexpr auto Kinds = QDir::Files | QDir::AllDirs | QDir::Hidden | QDir::NoDotAndDotDot;
        for (QDirIterator found(top, {branch.mask}, Kinds,
                                QDirIterator::Subdirectories | QDirIterator::FollowSymlinks);
             found.hasNext();) {
            if (const QFileInfo info = found.nextFileInfo(); info.isDir()) {
                requireReadable(info);
                misnamed << misnamedIn(info.filePath());
            } else if (info != QFileInfo(plan_.archiveFile)) {
                files << info.filePath();
            }
        }
        files.sort();
        const QDir folder(top);
        for (const QString &file : std::as_const(files)) {
            const QString name = folder.relativeFilePath(file);
            include(branch.tag, JoinPath(branch.name, name), file, JoinPath(original, name));
        }
        // Files come before folders, in which a link may lead to them once more.
        std::ranges::sort(misnamed, {}, [](const MisnamedFile &file) {
            std::error_code leadsNowhere;
            return std::pair(is_directory(file.path, leadsNowhere), file.path);
        });
        for (const MisnamedFile &file : std::as_const(misnamed)) {
            const QString name = folder.relativeFilePath(file.meant);
            includeMisnamed({branch.tag, JoinPath(branch.name, name), branch.mask}, file.path,
                            JoinPath(original, name));
        }
    }

    /// Reads it through a link that Qt can name. In the archive, and so after a restore, its name is right.
    void includeMisnamed(const Branch &branch, const std::filesystem::path &path, const QString &original)
    {
        std::error_code leadsNowhere;
        const std::filesystem::path real = canonical(path, leadsNowhere);
        if (leadsNowhere || !misnamed_.insert(real).second)
            return;
        const QString link = scratch_.filePath("misnamed" + QString::number(misnamed_.size()));
        create_symlink(real, link.toStdU16String());
        if (QFileInfo(link).isDir())
            includeTree(branch, link, original);
        else if (QFileInfo(link).isFile() && QDir::match(branch.mask, fileNameOf(branch.name)))
            include(branch.tag, branch.name, link, original);
    }

    void includeConfiguration()
    {
        for (const char *extension : {".cft", ".ini"}) {
            const QString name = withExtension(fileNameOf(programFile()), extension);
            if (const QString file = JoinPath(GetAppOptions().SettingsPath(), name); FileExistsQuiet(file))
                include(Tag::Settings, name, file);
        }
        for (const TaggedFolder &templates : templateFolders())
            includeFolder(templates.tag, templates.folder);
    }

    void includeCompany()
    {
        const QString file = QFileInfo(findIgnoringCase(plan_.companyFile)).absoluteFilePath();
        const std::optional<CompanyDatabase> company = GetCompanyFileDatabase(file);
        if (!company)
            throw EAbort();
        descriptor_.DBFileName = fileNameOf(file);
        descriptor_.SourcePath = shown(folderOf(file));
        if (company->IsAccess)
            includeDatabaseFile(file, company->DatabaseName);
        else
            includeServerDatabase(file, company->server);
    }

    void includeDatabaseFile(const QString &companyFile, const QString &named)
    {
        const QString file = findIgnoringCase(named);
        if (!FileExistsQuiet(file))
            throw Error(FormatText(DatabaseMissing, shown(file)));
        requireNobodyIn(file);
        CheckDataBase([&](TAppDatabaseADO &database) { database.SetFileName(companyFile); });
        // The log-in may have taken a while.
        requireNobodyIn(file);

        const QString copy = scratch_.filePath("database");
        DatabaseFile::copy(file, copy);
        QFile::setPermissions(copy, QFile::permissions(file) | QFile::ReadOwner | QFile::WriteOwner);
        // A restore refuses a damaged database, and the user must learn that now. It is read while it is
        // packed.
        soundness_ = std::async(std::launch::async, [copy, file] {
            try {
                DatabaseFile::verify(copy);
            } catch (const DatabaseError &error) {
                throw DatabaseError(error.kind(), shown(file));
            }
        });
        include(Tag::Data, descriptor_.DBFileName, companyFile);
        include(Tag::Data, fileNameOf(file), copy, file);
    }

    void includeServerDatabase(const QString &companyFile, ServerSource server)
    {
        descriptor_.onServer = true;
        descriptor_.server = server;
        server.userName = plan_.serverLogin;
        server.password = plan_.serverPassword;
        CheckDataBase(
            [&](TAppDatabaseADO &database) {
                database.LoadFromFile(companyFile);
                database.SetUserName(server.userName);
                database.SetPassword(server.password);
            },
            [this](TAppDatabase &database) {
                for (const QVariantList &row : database.rows("SELECT Name, FileName FROM SysFiles"))
                    descriptor_.LogicalFiles
                        << row[0].toString().trimmed() + '|' + row[1].toString().trimmed();
            });
        include(Tag::Data, descriptor_.DBFileName, companyFile);
        include(Tag::Backup, ServerBackupName, SQLBackupBase(server), ServerBackupName);
    }

    /// Opens the company for as long as it takes to learn who asks for its data, and whether he may.
    static void CheckDataBase(const std::function<void(TAppDatabaseADO &)> &describe,
                              const std::function<void(TAppDatabase &)> &whileOpen = {})
    {
        const auto release = qScopeGuard(ReleaseAppDatabase);
        TAppDatabaseADO &database = GetAppDatabaseADO();
        describe(database);
        // An older company is backed up before its upgrade. This object ends here.
        database.CheckVersion = false;
        if (!database.Open())
            throw Error(LoadText(OpeningFailed));
        if (!database.GetAppUser().LoggedIn)
            throw Error(LoadText(NobodyLoggedIn));
        if (!database.CheckRight(Right::Backup, RightBit::Access, false))
            throw EAbort();
        if (whileOpen)
            whileOpen(database);
    }

    /// Has the server write its backup, and fetches it.
    QString SQLBackupBase(const ServerSource &server)
    {
        const SQLBackupPaths &paths = plan_.serverPaths;
        WriteSQLBackupPaths(server.database, paths);
        std::unique_ptr<Connection> master;
        try {
            master = connectToMaster(server);
        } catch (const DatabaseError &error) {
            throw Error(LoadText(MasterFailed) + '\n' + error.message());
        }

        // One that an earlier run left on the share must not pass for today's.
        const QString onShare = paths.localFile(NameOnServer);
        if (QFile stale(onShare); stale.exists() && !stale.remove())
            throw writeFailure(onShare, stale.errorString());
        const auto tidy = qScopeGuard([&] { QFile::remove(onShare); });
        log_.add(LoadText(ServerBackupStarts));
        log_.keepGoing();
        const RunStatement run = statementsOn(*master);
        asSingleUser(run, server.database, [&] {
            run(ServerSQL::backup(server.database, ServerSQL::path(paths.PhysicalPath, NameOnServer)), {});
        });
        if (!FileExistsQuiet(onShare))
            throw Error(LoadText(ServerBackupMissing) + '\n' + shown(onShare));

        log_.add(LoadText(CopyingServerBackup));
        log_.keepGoing();
        const QString copy = scratch_.filePath(ServerBackupName);
        if (!QFile::copy(onShare, copy))
            throw Error(FormatText(CopyFailed, shown(onShare), shown(copy)));
        return copy;
    }

    // Where it goes

    void writeToDisks(const RemovableDrive &drive)
    {
        StagedFile archive(scratch_.filePath("archive"));
        pack(archive, FormatText(ToRemovableDrive, drive.caption()));
        const QString company = fileNameOf(plan_.companyFile);
        copyToDisks(archive.name(), drive, company.isEmpty() ? "VelBAT.ZIP" : withExtension(company, ".zip"),
                    log_);
        logEnd();
    }

    void writeToFile(const QString &fileName)
    {
        const QString folder = QFileInfo(fileName).absolutePath();
        if (!ForceFolders(folder))
            throw Error(FormatText(Text::FolderNotCreated, shown(folder)));
        const auto isTarget = [target = QFileInfo(fileName)](const QString &original) {
            return target.exists() && QFileInfo(original) == target;
        };
        if (std::ranges::any_of(originals_, isTarget))
            throw writeFailure(fileName, tr("C'est un des fichiers à sauvegarder."));

        StagedFile::removeAbandoned({fileName});
        StagedFile archive(fileName);
        pack(archive, LoadText(ArchiveLabel) + ": " + shown(fileName));
        archive.place();
        logEnd();
        TAppOptions &options = GetAppOptions();
        options.SetLastZipNameSaved(fileName);
        if (options.Modified())
            options.SaveToFile();
    }

    bool sendOnline(const OnlineTarget &target)
    {
        QString file = withForwardSlashes(plan_.archiveFile);
        if (file.isEmpty()) {
            file = scratch_.filePath("VelTempZip.zip");
            StagedFile archive(file);
            pack(archive, LoadText(ArchiveLabel) + ": " + shown(file));
            archive.place();
            logEnd();
        }
        if (!FileExistsQuiet(file))
            throw Error(FormatText(ArchiveMissing, shown(file)));
        const bool sent = SendOnline(file, plan_.parts, target, log_);
        logTime();
        return sent;
    }

    void pack(const StagedFile &archive, const QString &targetLine)
    {
        QList<qint64> sizes;
        for (const ZipItem &item : items_)
            sizes << QFileInfo(item.file).size();
        logStart(targetLine, std::reduce(sizes.begin(), sizes.end()));

        // An archive is no more public than the most private of its files.
        if (std::ranges::any_of(items_, isPrivate))
            QFile::setPermissions(archive.name(), QFile::ReadOwner | QFile::WriteOwner);
        descriptor_.Date = RunLog::dateNow();
        descriptor_.Time = RunLog::timeNow();
        archive.writeByName([&] {
            writeZip(archive.name(), items_, descriptor_.toText(), [&](qsizetype index, qint64 bytes) {
                log_.showFile(originals_[index], bytes, sizes[index]);
            });
        });
        readBack(archive.name());
        if (soundness_.valid())
            soundness_.get();
        log_.keepGoing();
    }

    void readBack(const QString &archive)
    {
        const ZipReader reader(archive);
        CHECK_INVARIANT(reader.entries().size() == items_.size());
        for (const ZipEntry &entry : reader.entries()) {
            reader.extract(entry, nullptr, [this](qsizetype, qint64) { log_.keepGoing(); });
            const double saved =
                entry.size > 0 ? 100 - 100.0 * double(entry.packedSize) / double(entry.size) : 0;
            log_.add(Format("%s %d/%d (%2.2f%%)", shown(originals_[entry.index]), entry.size,
                            entry.packedSize, saved));
        }
    }

    void logStart(const QString &targetLine, qint64 bytes)
    {
        log_.start(bytes);
        log_.add(Text::Backup, GetAppVars().ProductName);
        log_.add(CompanyLabel, shown(plan_.companyFile));
        log_.add(targetLine);
        log_.add(StartLabel, RunLog::dateNow() + ' ' + RunLog::timeNow());
        log_.addTotals(FilesLabel, items_.size(), bytes, Bytes, Kilobytes);
        log_.add();
    }

    void logEnd()
    {
        log_.add();
        log_.add(FormatText(FilesStored, int(items_.size())));
        if (!plan_.online)
            logTime();
    }

    void logTime()
    {
        log_.add(FormatText(EndedAt, RunLog::dateNow(), RunLog::timeNow()));
        log_.add(FormatText(TimeTaken, log_.elapsed()));
    }

    const BackupPlan &plan_;
    RunLog &log_;
    QTemporaryDir scratch_;
    BackupDescriptor descriptor_;
    QList<ZipItem> items_;
    QSet<QString> names_;   ///< of the items
    QStringList originals_; ///< for each item, the file as the user knows it
    std::set<std::filesystem::path> misnamed_;
    std::future<void> soundness_; ///< its end waits for the check, so it must come before that of the folder
};

} // namespace

bool runBackup(const BackupPlan &plan, RunLog &log)
{
    CHECK_INVARIANT(plan.removable || !plan.archiveFile.isEmpty() || plan.online);
    const auto save = qScopeGuard([&log] { log.save("Backup.Log"); });
    QString reason;
    try {
        return BackupRun(plan, log).run();
    } catch (const DamagedZipEntry &damage) {
        log.addDamage(damage, BadCrc);
        reason = LoadText(BadCrc);
    } catch (const std::exception &) {
        reason = currentErrorText();
    }
    const QString failure = (LoadText(WritingFailed) + '\n' + reason).trimmed();
    log.add(failure);
    showError(failure);
    return false;
}
