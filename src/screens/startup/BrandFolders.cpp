#include "screens/startup/BrandFolders.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"

#include <QDateTime>
#include <QDir>

namespace {

constexpr TextId MoveNotice{7};
constexpr TextId MoveFailed{8};
constexpr TextId MoveStep{9};

constexpr struct {
    const char *folder;
    const char *extension;
} Copies[] = {{"Backup", ""},   {"Data", ""},       {"Report", ".rtu"},
              {"Template", ""}, {"LinkedFile", ""}, {"", ".ini"}};
constexpr int StepCount = std::size(Copies) + 1;

/// The copy keeps the date of its source, so that a later run sees which of the two has changed since.
bool copyUnlessNewer(const QFileInfo &source, const QString &target)
{
    if (QFileInfo::exists(target) && QFileInfo(target).lastModified() >= source.lastModified())
        return QFileInfo(target).isFile();

    QFile from(source.filePath());
    QSaveFile to(target);
    if (!from.open(QIODevice::ReadOnly) || !to.open(QIODevice::WriteOnly))
        return false;
    to.setPermissions(source.permissions() | QFile::WriteOwner);
    while (!from.atEnd()) {
        const QByteArray block = from.read(1 << 20);
        if (block.isEmpty() || to.write(block) != block.size())
            return false;
    }
    return to.flush() && to.setFileTime(source.lastModified(), QFile::FileModificationTime) && to.commit();
}

bool copyAndRename(const QString &oldFolder, const QString &newFolder)
{
    const ProgressScope progress;
    int step = 0;
    const auto MigrationStep = [&] {
        ++step;
        progress.show(
            {FormatText(MoveStep, QString::number(step), QString::number(StepCount)), step, StepCount});
    };
    for (const auto &[folder, extension] : Copies) {
        MigrationStep();
        if (!CopyFolderTree(findIgnoringCase(JoinPath(oldFolder, folder)), extension,
                            JoinPath(newFolder, folder)))
            return false;
    }
    MigrationStep();
    return QDir().rename(oldFolder, QDir::cleanPath(oldFolder) + "_OLD");
}

} // namespace

bool CopyFolderTree(const QString &source, const QString &extension, const QString &target)
{
    const QDir folder(source);
    if (!ForceFolders(target) || (folder.exists() && !folder.isReadable()))
        return false;
    for (const QFileInfo &entry :
         folder.entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        const QString copy = JoinPath(target, entry.fileName());
        const bool wanted = entry.fileName().endsWith(extension, Qt::CaseInsensitive);
        if (entry.isDir() ? !CopyFolderTree(entry.filePath(), extension, copy)
                          : wanted && !copyUnlessNewer(entry, copy))
            return false;
    }
    return true;
}

bool MigrateOldBrandFolders(const QString &oldFolder, const QString &newFolder)
{
    const bool moved = copyAndRename(oldFolder, newFolder);
    if (!moved)
        showWarning(LoadText(MoveFailed));
    return moved;
}

void moveOldBrandFoldersOnce()
{
    TAppOptions &options = GetAppOptions();
    const QString newFolder = TAppVars::GetAppDataFolder();
    const QString oldFolder =
        JoinPath(GetCommonAppDataFolder(),
                 JoinPath(TAppVars::GetOldCompanyFolder(), GetAppVarsClass().GetProductFolder()));
    if (options.UpdateCopyQorToVelOk() || !FolderExists(oldFolder))
        return;

    showInformation(
        FormatText(MoveNotice, QDir::toNativeSeparators(oldFolder), QDir::toNativeSeparators(newFolder)));
    if (!MigrateOldBrandFolders(oldFolder, newFolder))
        return;
    if (FileExistsQuiet(options.OptionsFile()))
        options.LoadFromFile();
    options.SetUpdateCopyQorToVelOk(true);
    options.SaveToFile();
}
