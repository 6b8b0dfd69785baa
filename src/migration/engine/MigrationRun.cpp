#include "migration/engine/Migration.h"

#include "foundation/installation/Paths.h"
#include "migration/engine/CompanyFile.h"
#include "migration/engine/FileCopy.h"
#include "migration/engine/FolderWalk.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/database/SqliteFile.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QScopedValueRollback>

namespace {

QString shownBytes(qint64 bytes)
{
    return formatNumber(double(bytes), "#,##0");
}

} // namespace

bool TAppMigration::Run()
{
    if (Running) {
        showError(tr("Traitement en cours"));
        return false;
    }
    const QScopedValueRollback running(Running, true);
    try {
        CheckSpace();
        for (const NamedFolder &source : std::as_const(SourcePaths))
            copyFolder(source);
        return true;
    } catch (const Error &error) {
        OnEvent(error.message(), MigrationEvent::Error);
        return false;
    }
}

void TAppMigration::CheckSpace() const
{
    QStringList drives;
    QHash<QString, qint64> needed;
    for (const NamedFolder &source : SourcePaths) {
        if (const QString destination = destinationOf(source); !destination.isEmpty()) {
            drives << driveOf(destination);
            needed[drives.last()] += FolderSize(findIgnoringCase(source.folder), walkRules());
        }
    }
    drives.removeDuplicates();
    for (const QString &drive : drives) {
        if (const qint64 free = FreeBytes(drive); needed[drive] > free)
            throw Error(
                Format(Messages["NotEnougthSpace"], drive, shownBytes(needed[drive]), shownBytes(free)));
    }
}

void TAppMigration::copyFolder(const NamedFolder &source)
{
    const QString from = findIgnoringCase(source.folder), to = destinationOf(source);
    OnEvent(to, MigrationEvent::Item);
    if (to.isEmpty())
        return OnEvent(Messages["NotDefined"] + ' ', MigrationEvent::Warning);
    if (!FolderExists(from))
        return OnEvent(Messages["NotFound"] + ' ' + from, MigrationEvent::Warning);
    if (!ForceFolders(to) || !CheckFolderAccess(to, true))
        cannotCreate(to);
    CopyTree(from, to);
    OnEvent(to, MigrationEvent::Done);
}

void TAppMigration::CopyTree(const QString &source, const QString &destination)
{
    QList<std::pair<QString, QString>> companiesAndDatabases;
    walkFolder(source, walkRules(), [&](const WalkEntry &entry) {
        FilePair files{source + entry.path, destination + entry.path};
        if (entry.kind == WalkEntry::Folder) {
            if (IgnoreFiles.contains(withExtension(fileNameOf(entry.path), SrcFileExt), Qt::CaseInsensitive))
                return false;
            if (!QDir().mkpath(files.target))
                cannotCreate(files.target);
        } else if (entry.kind == WalkEntry::Misnamed) {
            OnEvent(Format(tr("« %s » n'est pas copié : son nom est écrit à l'ancienne manière. Renommez-le, "
                              "puis copiez-le."),
                           files.source),
                    MigrationEvent::LeftBehind);
        } else if (entry.kind == WalkEntry::Other) {
            OnEvent(
                Format(tr("« %s » n'est pas copié : ce n'est ni un fichier ni un répertoire."), files.source),
                MigrationEvent::LeftBehind);
        } else if (sameText(extensionOf(entry.path), SrcFileExt)) {
            files.target = files.target.chopped(SrcFileExt.size()) + DstFileExt;
            if (const auto database = RewriteDocument(files))
                companiesAndDatabases.emplace_back(files.target, *database);
        } else {
            copyPlainFile(files);
        }
        return true;
    });

    for (const auto &[company, database] : companiesAndDatabases) {
        if (!FileExistsQuiet(findIgnoringCase(folderOf(company) + database)))
            OnEvent(Format(tr("Il manque la base de données « %s » : copiez-la à côté de « %s »."), database,
                           company),
                    MigrationEvent::LeftBehind);
    }
}

void TAppMigration::copyPlainFile(const FilePair &files)
{
    if (files.isSideFile())
        return;
    if (mayWrite(files))
        copyFile(files, [this] { pause(); });
    if (isOfOlderEngine(files.source))
        OnEvent(Format(tr("« %s » est une base de données Access, que Tarvos ne peut pas ouvrir. Conservez "
                          "votre ancienne installation."),
                       files.source),
                MigrationEvent::LeftBehind);
}

/// Gives the name of the company's database, when it has written the file.
std::optional<QString> TAppMigration::RewriteDocument(const FilePair &files)
{
    const auto company = moveCompany(readFile(files.source));
    if (!company || !company->isFileDatabase) {
        const QString why = company
                                ? tr("Le dossier « %s » n'est pas copié : sa base de données n'est pas de "
                                     "type fichier.")
                                : Messages["WrongFileIniFormat"];
        OnEvent(Format(why, files.source), MigrationEvent::LeftBehind);
        return std::nullopt;
    }
    if (!mayWrite(files))
        return std::nullopt;
    writeFile(files.target, company->content, {.ownerOnly = company->holdsPassword || files.isPrivate()});
    return company->databaseName;
}

bool TAppMigration::mayWrite(const FilePair &files) const
{
    if (!QFileInfo::exists(files.target))
        return true;
    if (files.isOneFile())
        return false;
    const Answer answer = ask({.text = Format(Messages["FileExists"], files.target),
                               .kind = MessageKind::Warning,
                               .buttons = Answer::Yes | Answer::No | Answer::Cancel,
                               .defaultAnswer = Answer::No});
    if (answer == Answer::Cancel)
        abort();
    return answer == Answer::Yes;
}

QString TAppMigration::destinationOf(const NamedFolder &source) const
{
    for (const auto &[name, folder] : DestPaths) {
        if (sameText(name, source.name))
            return folder;
    }
    return {};
}

WalkRules TAppMigration::walkRules() const
{
    WalkRules rules{
        .ignoredExtensions = IgnoreFileExts, .ignoredFiles = IgnoreFiles, .pause = [this] { pause(); }};
    for (const NamedFolder &destination : DestPaths)
        rules.destinations << destination.folder;
    return rules;
}

void TAppMigration::pause() const
{
    if (!KeepGoing())
        abort();
}

void TAppMigration::cannotCreate(const QString &folder) const
{
    OnEvent(Format(Messages["CannotCreateDir"], folder), MigrationEvent::Warning);
    abort();
}

void TAppMigration::abort() const
{
    throw Error(Messages["Abort"]);
}
