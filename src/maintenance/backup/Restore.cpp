#include "maintenance/backup/Restore.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/rights/ProductRights.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/company/Admission.h"
#include "maintenance/company/CompanyPlaces.h"
#include "maintenance/zip/SpannedZip.h"
#include "maintenance/zip/StagedFile.h"
#include "maintenance/zip/Zip.h"
#include "platform/Translation.h"
#include "platform/database/DatabaseFile.h"
#include "platform/files/Files.h"
#include "platform/files/Sharing.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QDir>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QStorageInfo>
#include <QTemporaryFile>

#include <climits>
#include <list>

namespace {

constexpr TextId IncompleteArchive{1061};
constexpr TextId ArchiveMissing{1062};
constexpr TextId RestoredLabel{1069};
constexpr TextId EndLabel{1070};
constexpr TextId ElapsedLabel{1071};
constexpr TextId OpeningFailed{1073};
constexpr TextId CopyingServerBackup{1075};
constexpr TextId ServerBackupMissing{1076};
constexpr TextId CopyFailed{1077};
constexpr TextId ConnectingToServer{1078};
constexpr TextId RestoringOnServer{1079};
constexpr TextId BadCrc{1081};
constexpr TextId FileNotRestored{1082};
constexpr TextId NextDiskLabel{1083};
constexpr TextId InsertDisk{1084};
constexpr TextId AskToStop{1085};
constexpr TextId Stopped{1086};
constexpr TextId AskToReplace{1087};
constexpr TextId RestoreLabel{1088};
constexpr TextId CompanyLabel{1089};
constexpr TextId FolderLabel{1090};
constexpr TextId StartLabel{1091};
constexpr TextId FilesLabel{1092};
constexpr TextId Bytes{1093};
constexpr TextId Kilobytes{1094};
constexpr TextId FileKept{1099};
constexpr TextId OptionsNotReloaded{1454};
constexpr TextId AskForOtherFiles{23400};
constexpr TextId OtherFileSkipped{23402};
constexpr TextId NotEnoughRoom{23403};
constexpr TextId CompanyFileTooLarge{23404};
constexpr TextId RestoreElsewhere{23405};

constexpr std::chrono::seconds ServerTimeOut{600};
constexpr qint64 Megabyte = 1'000'000;
constexpr qint64 LargestCompanyFile = 10 * Megabyte;
constexpr auto Executable = QFile::ExeOwner | QFile::ExeUser | QFile::ExeGroup | QFile::ExeOther;

QString shown(const QString &path)
{
    return QDir::toNativeSeparators(path);
}

/// A name from the archive as one line of a message.
QString brief(const QString &name)
{
    constexpr qsizetype Longest = 200;
    return (name.size() > Longest ? name.first(Longest / 2) + "…" + name.last(Longest / 2) : name)
        .simplified();
}

bool fitsFileSystem(const QString &path)
{
    const QByteArray bytes = QFile::encodeName(path);
    const auto fits = [](const QByteArray &name) { return name.size() <= NAME_MAX; };
    return bytes.size() < PATH_MAX && std::ranges::all_of(bytes.split('/'), fits);
}

/// The disk on which a folder is, or would be made.
QStorageInfo diskOf(const QString &folder)
{
    QFileInfo existing(folder);
    while (!existing.exists() && !existing.isRoot())
        existing.setFile(existing.absolutePath());
    return QStorageInfo(existing.filePath());
}

/// An entry of the archive on its way to its place.
struct Item {
    ZipEntry entry;
    QString tag;
    QString folder; ///< that the tag stands for
    QString target;
    bool kept = false; ///< the user wants the place to stay as it is
    std::optional<StagedFile> staged;

    bool isSetting() const { return tag == Tag::Settings || tag == Tag::Program; }
};

class RestoreRun {
public:
    RestoreRun(const RestorePlan &plan, RunLog &log)
        : plan_(plan), log_(log), descriptor_(readBackupDescriptor(plan.archiveFile)),
          dataFolder_(QDir(withForwardSlashes(plan.dataFolder)).absolutePath())
    {
    }

    ~RestoreRun()
    {
        items_.clear();
        // Only the empty ones go, so after a success none does.
        for (const QString &folder : newFolders_)
            QDir().rmdir(folder);
    }

    void run()
    {
        const ZipReader archive(wholeArchive());
        chooseItems(archive.entries());
        if (withData()) {
            findCompany(archive);
            askAboutDatabaseElsewhere();
            requireRight();
            takeCompany();
        }
        requireRoom();
        logStart();
        askAboutOtherFiles();
        askAboutExistingFiles();
        removeAbandonedDrafts();
        for (Item &item : items_)
            unpack(archive, item);
        if (withData()) {
            checkDatabase();
            prepareCompanyFile();
        }
        log_.keepGoing();
        placeAll();
        logEnd();
    }

private:
    bool withData() const { return plan_.parts.testFlag(BackupPart::Data); }

    [[noreturn]] void stop() const
    {
        log_.add(LoadText(Stopped));
        throw EAbort();
    }

    // Choosing

    QString wholeArchive()
    {
        if (readZipEnd(plan_.archiveFile).value().disks == 1)
            return plan_.archiveFile;
        if (!joined_.open())
            throw writeFailure(GetTempFolder(), joined_.errorString());
        const auto askFor = [this](int disk) {
            log_.add(NextDiskLabel, QString::number(disk));
            const Message request{.text = LoadText(InsertDisk) + ' ' + QString::number(disk),
                                  .kind = MessageKind::Information,
                                  .buttons = Answer::Ok | Answer::Cancel};
            if (ask(request) != Answer::Ok && confirm(LoadText(AskToStop)))
                stop();
        };
        ZipJoiner(plan_.archiveFile).join(joined_, askFor, [this] { log_.keepGoing(); });
        if (!joined_.flush())
            throw writeFailure(joined_.fileName(), joined_.errorString());
        return joined_.fileName();
    }

    void chooseItems(const QList<ZipEntry> &entries)
    {
        const QList<TaggedFolder> folders = taggedFolders(dataFolder_);
        const TaggedFolder untagged{{}, BackupPart::Data, dataFolder_};
        QSet<QString> targets;
        for (const ZipEntry &entry : entries) {
            const auto found = std::ranges::find_if(
                folders, [&](const TaggedFolder &folder) { return entry.name.startsWith(folder.tag + '/'); });
            const TaggedFolder &home = found == folders.end() ? untagged : *found;
            if (!plan_.parts.testFlag(home.part))
                continue;
            const QString name = entry.name.sliced(home.tag.isEmpty() ? 0 : home.tag.size() + 1);
            const QString target = home.folder.isEmpty() ? QString() : pathInside(home.folder, name);
            if (target.isEmpty() || !fitsFileSystem(target) || targets.contains(target))
                throw Error(FormatText(FileNotRestored, brief(entry.name)));
            targets << target;
            items_.emplace_back(entry, home.tag, home.folder, target);
        }
    }

    /// Null when there is none.
    Item *find(const QString &tag, const QString &name)
    {
        const auto found = std::ranges::find_if(
            items_, [&](const Item &item) { return sameText(item.entry.name, tag + '/' + name); });
        if (found == items_.end())
            return nullptr;
        found->target = findIgnoringCase(found->target);
        return &*found;
    }

    void findCompany(const ZipReader &archive)
    {
        const auto lacks = [](const QString &name) {
            return Error(Format(tr("L'archive ne contient pas le fichier « %s »."), name));
        };
        company_ = find(Tag::Data, descriptor_.DBFileName);
        if (!company_)
            throw lacks(descriptor_.DBFileName);
        if (company_->entry.size > LargestCompanyFile)
            throw Error(FormatText(FileNotRestored, company_->entry.name) + '\n' +
                        LoadText(CompanyFileTooLarge));
        if (descriptor_.onServer) {
            database_ = find(Tag::Backup, ServerBackupName);
            if (!database_)
                throw Error(LoadText(ServerBackupMissing) + ": " + ServerBackupName);
            return;
        }

        QTemporaryFile copy;
        if (!copy.open())
            throw writeFailure(GetTempFolder(), copy.errorString());
        archive.extract(company_->entry, &copy);
        copy.close();
        const QString named = fileNameOf(namedDatabase(copy.fileName()).DatabaseName);
        database_ = find(Tag::Data, named);
        if (!database_)
            database_ = find(Tag::Data, withExtension(descriptor_.DBFileName, ".mdb"));
        if (!database_ || database_ == company_)
            throw lacks(named);
    }

    void takeCompany() const
    {
        if (!ReleaseAppDatabase())
            throw EAbort();
        if (!descriptor_.onServer)
            requireNobodyIn(database_->target);
    }

    /// By the sizes that the archive announces; the reader unpacks no more than those.
    void requireRoom() const
    {
        QHash<QString, QStorageInfo> diskOfFolder;
        QHash<QByteArray, double> neededOnDevice; // announced sizes can overflow any integer
        for (const Item &item : items_) {
            if (!diskOfFolder.contains(item.folder))
                diskOfFolder[item.folder] = diskOf(item.folder);
            const QStorageInfo &disk = diskOfFolder[item.folder];
            // A database file is unpacked, and then copied to its place.
            const int copies = &item == database_ && !descriptor_.onServer ? 2 : 1;
            const double needed = neededOnDevice[disk.device()] += double(quint64(item.entry.size)) * copies;
            // Some network folders tell no sizes.
            if (disk.bytesTotal() > 0 && needed > double(disk.bytesAvailable()))
                throw Error(FormatText(NotEnoughRoom, shown(item.folder), qint64(needed / Megabyte) + 1,
                                       disk.bytesAvailable() / Megabyte));
        }
    }

    // Asking

    bool isOfCompany(const Item &item) const { return &item == company_ || &item == database_; }

    static std::optional<CompanyDatabase> databaseNamedIn(const QString &companyFile)
    {
        try {
            return namedDatabase(companyFile);
        } catch (const Error &) {
            return std::nullopt; // a file that is missing or damaged names none
        }
    }

    /// The one that the restore writes, which may exist already.
    CompanyDatabase databaseRestored() const
    {
        if (descriptor_.onServer)
            return {.IsAccess = false, .DatabaseName = descriptor_.server.database, .server = server()};
        return {.DatabaseName = database_->target};
    }

    /// The one that the company file names at present, if that is another.
    std::optional<CompanyDatabase> databaseElsewhere() const
    {
        const auto present = databaseNamedIn(company_->target);
        const bool isSame =
            !present || isSameDatabase(*present, databaseRestored()) || namesTheDatabase(company_->target);
        return isSame ? std::nullopt : present;
    }

    void requireRight() const
    {
        QList<CompanyDatabase> concerned;
        if (descriptor_.onServer || QFile::exists(database_->target))
            concerned << databaseRestored();
        if (const auto elsewhere = databaseElsewhere())
            concerned << *elsewhere;
        for (const CompanyDatabase &database : std::as_const(concerned)) {
            const Admission admission = admitToDestroy(company_->target, database, Right::Restore);
            if (admission == Admission::Refused)
                showInformation(LoadText(RestoreElsewhere));
            if (admission == Admission::Refused || admission == Admission::Declined)
                throw EAbort();
        }
    }

    /// Others may go on working in it, and wouldn't see what was restored.
    void askAboutDatabaseElsewhere() const
    {
        const auto present = databaseElsewhere();
        if (!present)
            return;
        if (!confirm(Format(
                tr("Le dossier « %s » utilise cette base de données, qui restera telle qu'elle est "
                   ":\n%s\n\nLa "
                   "sauvegarde sera restaurée dans une autre, que le dossier utilisera désormais :\n%s\n\n"
                   "Voulez-vous continuer ?"),
                fileNameOf(company_->target), shownDatabase(*present), shownDatabase(databaseRestored()))))
            stop();
    }

    /// What the program's own backups never hold: another file for the company's folder, or a part of some
    /// company for any other, which may lie around that one. Linked files can be of any kind.
    bool isForeign(const Item &item) const
    {
        if (isOfCompany(item))
            return false;
        const QString linked = company_ ? linkedFolderOf(company_->target) : QString();
        const bool isLinked = !linked.isEmpty() && item.target.startsWith(JoinPath(linked, {}));
        static const QRegularExpression companyPart("\\.(egd|mdb)(-journal|-wal)?$",
                                                    QRegularExpression::CaseInsensitiveOption);
        return item.tag.isEmpty() || item.tag == Tag::Data ||
               (item.target.contains(companyPart) && !isLinked);
    }

    /// Whether a file is there that it would replace, or as its journal change.
    static bool touchesExisting(const Item &item)
    {
        static const QRegularExpression journal("-(journal|wal)$", QRegularExpression::CaseInsensitiveOption);
        return QFile::exists(findIgnoringCase(item.target)) ||
               QFile::exists(findIgnoringCase(QString(item.target).remove(journal)));
    }

    void skip(Item &item)
    {
        item.kept = true;
        log_.add(FormatText(OtherFileSkipped, shown(item.target)));
    }

    /// The archive proposes the restore folder, which may so be the user's home, or hold other companies.
    void askAboutOtherFiles()
    {
        QList<Item *> others;
        for (Item &item : items_) {
            if (!isForeign(item))
                continue;
            if (touchesExisting(item))
                skip(item);
            else
                others << &item;
        }
        if (others.isEmpty())
            return;
        QStringList names;
        for (const Item *item : std::as_const(others))
            names << brief(shown(QDir(dataFolder_).relativeFilePath(item->target)));
        if (confirm(FormatText(AskForOtherFiles, shown(dataFolder_), names.join('\n')), Answer::No))
            return;
        for (Item *item : others)
            skip(*item);
    }

    void askAboutExistingFiles()
    {
        // Linked files belong to the name of a company, and so to the one that a second folder is to spare.
        const QString origin = QDir::cleanPath(withForwardSlashes(descriptor_.SourcePath));
        const bool isCopy = withData() && (!isSameFile(dataFolder_, origin) || isPutAside(company_->target));
        // One question is enough for a company and its data.
        const bool isAskedForBoth = withData() && !descriptor_.onServer && QFile::exists(company_->target) &&
                                    QFile::exists(database_->target);
        QList<Item *> usual, amongBackups;
        for (Item &item : items_) {
            if (item.kept || item.isSetting() || !QFile::exists(item.target))
                continue;
            if (item.tag == Tag::LinkedFile && isCopy && QFileInfo(item.target).isFile()) {
                item.kept = true;
                log_.add(FormatText(FileKept, shown(item.target)));
                continue;
            }
            const bool isAsked = &item != database_ || (item.tag != Tag::Backup && !isAskedForBoth);
            if (isAsked)
                (item.tag == Tag::Backup ? amongBackups : usual) << &item;
        }
        askToReplace(usual, Answer::Yes);
        if (isAskedForBoth)
            database_->kept = company_->kept;
        // These may be other companies' backups, which "all" didn't mean.
        askToReplace(amongBackups, Answer::No);
    }

    void askToReplace(const QList<Item *> &items, Answer byDefault)
    {
        for (Item *item : items) {
            Message question{.text = FormatText(AskToReplace, shown(item->target)),
                             .kind = MessageKind::Warning,
                             .buttons = Answer::Yes | Answer::YesToAll | Answer::No | Answer::Cancel,
                             .defaultAnswer = byDefault};
            if (isOfCompany(*item)) {
                question.text +=
                    "\n\n" +
                    tr("En remplaçant le dossier, vous perdez ce qui y a été saisi depuis la sauvegarde.");
                if (!plan_.replacesCompany)
                    question.defaultAnswer = Answer::No;
            } else if (item->tag == Tag::LinkedFile && company_ && company_->kept) {
                question.defaultAnswer = Answer::No; // Enter keeps its pictures and letters too
            }
            const Answer answer = ask(question);
            if (answer == Answer::YesToAll)
                return;
            if (answer != Answer::Yes && answer != Answer::No)
                stop();
            item->kept = answer == Answer::No;
            if (item->kept)
                log_.add(FormatText(FileKept, shown(item->target)));
        }
    }

    // Unpacking

    void removeAbandonedDrafts() const
    {
        QStringList targets;
        for (const Item &item : items_)
            targets << item.target;
        StagedFile::removeAbandoned(targets);
    }

    void makeFolder(const QString &folder)
    {
        if (FolderExists(folder))
            return;
        makeFolder(QFileInfo(folder).absolutePath());
        if (!QDir().mkdir(folder))
            throw Error(FormatText(Text::FolderNotCreated, shown(folder)));
        newFolders_.prepend(folder);
    }

    static QFile::Permissions rightsOf(const Item &item)
    {
        constexpr auto Owner = QFile::ReadOwner | QFile::WriteOwner;
        if (item.isSetting())
            return Owner;
        // Those who could work with the old file can work with the new one.
        const auto rights =
            QFile::exists(item.target) ? QFile::permissions(item.target) : item.entry.permissions;
        return (Owner | rights) & ~Executable;
    }

    void unpack(const ZipReader &archive, Item &item)
    {
        if (item.kept)
            return;
        makeFolder(QFileInfo(item.target).absolutePath());
        item.staged.emplace(item.target).write([&](QFile &file) {
            if (item.entry.permissions || item.isSetting() || QFile::exists(item.target))
                file.setPermissions(rightsOf(item));
            archive.extract(item.entry, &file, [&](qsizetype, qint64 bytes) {
                log_.showFile(item.target, bytes, item.entry.size);
            });
            if (file.flush())
                file.setFileTime(item.entry.modified, QFile::FileModificationTime);
        });
    }

    /// A failure of `work` names the file as the archive does.
    void withUnpackedDatabase(const std::function<void(const QString &unpacked)> &work) const
    {
        const QString &unpacked = database_->staged->name();
        try {
            work(unpacked);
        } catch (const Error &error) {
            throw Error(FormatText(FileNotRestored, shown(database_->target)) + '\n' +
                        QString(error.message()).replace(shown(unpacked), database_->entry.name));
        }
    }

    void checkDatabase() const
    {
        if (database_->staged && !descriptor_.onServer)
            withUnpackedDatabase(requireUsableCompany);
    }

    ServerSource server() const
    {
        ServerSource server = plan_.server;
        server.database = descriptor_.server.database;
        return server;
    }

    /// Makes the company file name the database at its new place, before anybody can open it.
    void prepareCompanyFile()
    {
        if (company_->kept && (database_->kept || namesTheDatabase(company_->target)))
            return;
        const auto company = GetAppDatabaseClass()();
        auto &described = dynamic_cast<TAppDatabaseADO &>(*company);
        if (descriptor_.onServer) {
            describe(described, databaseRestored());
        } else {
            described.TAppDatabase::LoadFromFile(company_->kept ? company_->target
                                                                : company_->staged->name());
            described.SetDatabaseType(adtAccess);
            described.SetDatabaseName(database_->target);
        }
        if (!company_->staged)
            company_->staged.emplace(company_->target);
        described.SaveToFile(company_->staged->name());
        if (!QFile::exists(company_->target) && described.Password().isEmpty())
            shareWithFolder(company_->staged->name());
    }

    bool namesTheDatabase(const QString &companyFile) const
    {
        const std::optional<CompanyDatabase> named = databaseNamedIn(companyFile);
        return named && named->IsAccess && isSameFile(named->DatabaseName, database_->target);
    }

    // Replacing

    void placeAll()
    {
        // A company file that leads somewhere new waits until there is something to lead to.
        const bool companyWaits = company_ && company_->staged && !namesTheDatabase(company_->target);
        for (Item &item : items_) {
            if (item.staged && &item != database_ && !(companyWaits && &item == company_))
                item.staged->placeOnTrial();
        }
        if (database_ && database_->staged)
            descriptor_.onServer ? RestoreToSQLServer() : replaceDatabaseFile();
        if (companyWaits)
            company_->staged->place();
        for (Item &item : items_) {
            if (item.staged)
                item.staged->confirm(item.isSetting() ? item.target + ".old" : QString());
        }
    }

    void replaceDatabaseFile() const
    {
        const QString &target = database_->target;
        withUnpackedDatabase([&](const QString &unpacked) { DatabaseFile::replace(target, unpacked); });
        // It has inherited the rights of the old one.
        if (const QFile::Permissions rights = QFile::permissions(target); rights.testAnyFlags(Executable))
            QFile::setPermissions(target, rights & ~Executable);
    }

    void RestoreToSQLServer() const
    {
        const BusyCursor busy;
        const SQLBackupPaths &paths = plan_.serverPaths;
        const ServerSource source = server();
        const QString statement =
            ServerSQL::restore(source.database, ServerSQL::path(paths.PhysicalPath, ServerBackupName),
                               plan_.serverDataFolder, descriptor_.LogicalFiles);

        log_.add(LoadText(CopyingServerBackup));
        const QString onShare = paths.localFile(ServerBackupName);
        const auto tidy = qScopeGuard([&] { QFile::remove(onShare); });
        QFile::remove(onShare);
        if (!QFile::copy(database_->staged->name(), onShare))
            throw Error(FormatText(CopyFailed, shown(database_->target), shown(onShare)));

        log_.add(LoadText(ConnectingToServer));
        std::unique_ptr<Connection> master;
        try {
            master = connectToMaster(source);
        } catch (const DatabaseError &error) {
            throw Error(LoadText(Text::ConnectionFailed) + '\n' + error.message());
        }
        log_.add(LoadText(RestoringOnServer));
        const RunStatement run = statementsOn(*master);
        run(statement, ServerTimeOut);
        // It was backed up in single-user mode. The data are back even if it stays so, which the user is
        // told.
        guarded([&] { SetSQLServerSingleUser(run, source.database, false); });
        WriteSQLBackupPaths(source.database, paths);
    }

    // The log

    void logStart()
    {
        qint64 bytes = 0;
        for (const Item &item : items_)
            bytes += item.entry.size;
        log_.start(bytes);
        log_.add(RestoreLabel, GetAppVars().ProductName);
        log_.add(CompanyLabel, descriptor_.DBFileName);
        log_.add(FolderLabel, withData() ? shown(dataFolder_) : QString());
        log_.add(StartLabel, RunLog::dateNow() + ' ' + RunLog::timeNow());
        log_.addTotals(FilesLabel, qsizetype(items_.size()), bytes, Bytes, Kilobytes);
        log_.add();
    }

    void logEnd()
    {
        int count = 0;
        for (const Item &item : items_) {
            if (!item.kept) {
                log_.add(shown(item.target));
                ++count;
            }
        }
        if (database_ && database_->kept)
            log_.caveat =
                tr("Les données n'ont pas été restaurées, puisque vous avez gardé la base actuelle.");
        else if (count == 0)
            log_.caveat = tr("Aucun fichier n'a été restauré.");
        log_.add();
        log_.add(RestoredLabel, QString::number(count));
        log_.add(EndLabel, RunLog::dateNow() + ' ' + RunLog::timeNow());
        log_.add(ElapsedLabel, log_.elapsed());
    }

    const RestorePlan &plan_;
    RunLog &log_;
    const BackupDescriptor descriptor_;
    const QString dataFolder_;
    QTemporaryFile joined_;
    std::list<Item> items_;
    Item *company_ = nullptr;
    Item *database_ = nullptr; ///< the file, or the server's backup
    QStringList newFolders_;   ///< the innermost first
};

} // namespace

BackupDescriptor readBackupDescriptor(const QString &archiveFile)
{
    if (!FileExistsQuiet(archiveFile))
        throw Error(LoadText(ArchiveMissing));
    const std::optional<ZipEnd> end = readZipEnd(archiveFile);
    if (!end)
        throw Error(LoadText(IncompleteArchive));
    return BackupDescriptor::fromText(end->comment);
}

QString companyFileIn(const QString &archiveFile)
{
    try {
        const BackupDescriptor archive = readBackupDescriptor(archiveFile);
        return archive.DBFileName.isEmpty()
                   ? QString()
                   : JoinPath(QDir::cleanPath(withForwardSlashes(archive.SourcePath)), archive.DBFileName);
    } catch (const Error &) {
        return {}; // the file is missing, or another program's
    }
}

bool runRestore(const RestorePlan &plan, RunLog &log)
{
    CHECK_INVARIANT(!plan.parts.testFlag(BackupPart::Data) || !plan.dataFolder.isEmpty());
    const auto save = qScopeGuard([&log] { log.save("Restore.Log"); });
    try {
        RestoreRun(plan, log).run();
        return true;
    } catch (const EAbort &) {
        // The user has stopped it, or has been told.
    } catch (const DamagedZipEntry &damage) {
        log.addDamage(damage, BadCrc);
        showError(LoadText(BadCrc) + '\n' + damage.message());
    } catch (const std::exception &) {
        log.add(currentErrorText());
        showError(currentErrorText());
    }
    return false;
}

void reloadRestoredOptions()
{
    TAppOptions &options = GetAppOptions();
    // Read into new options, since the file leaves out whatever has its default value.
    const auto restored = ProcessWide<TAppOptions>::makeAnother();
    restored->SaveOnDestroy = false;
    try {
        restored->LoadFromFile(options.OptionsFile());
    } catch (const Error &) {
        return showError(LoadText(OptionsNotReloaded) + ": " + shown(options.OptionsFile()));
    }
    for (const char *own : {"PathUseDefault", "PathBackup", "PathData", "PathHelp", "PathReport",
                            "PathTemplate", "PathLinkedFile", "MRUList", "MRUAside"})
        restored->setProperty(own, options.property(own));

    assignProperties(options, *restored);
    options.Styles()->Assign(*restored->Styles());
    options.WallPaper()->Assign(*restored->WallPaper());
    options.SetModified(true);
    options.SaveToFile();
}

bool openRestoredCompany(const QString &companyFile)
{
    TAppDatabase &database = GetAppDatabase();
    const QScopedValueRollback noQuestion(database.UpgradeWithoutQuestion, true);
    if (!guarded([&] { database.Open(findIgnoringCase(companyFile)); }) || !database.GetConnected())
        showError(LoadText(OpeningFailed));
    return database.GetConnected();
}
