#include "foundation/installation/Paths.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/TextTools.h"
#include "platform/messages/Prompts.h"

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QStorageInfo>
#include <QTemporaryFile>

#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr TextId FileNameTitle{256};
constexpr TextId FileNameNeeded{257};
constexpr TextId ReplaceFile{258};
constexpr TextId PermissionsUnreadable{260};
constexpr TextId PermissionsUnchanged{263};

QString &substituteProgramFile()
{
    static QString fileName;
    return fileName;
}

fs::path systemPath(const QString &path)
{
    return withForwardSlashes(path).toStdU16String();
}

QString withSeparator(const QString &folder)
{
    return JoinPath(folder, {});
}

bool isNetworkFileSystem(const QByteArray &type)
{
    static const QByteArrayList networkTypes = {"nfs",        "nfs4",      "cifs",           "smb3",
                                                "smbfs",      "9p",        "ceph",           "davfs",
                                                "fuse.sshfs", "glusterfs", "fuse.gvfsd-fuse"};
    return networkTypes.contains(type);
}

bool mayReplace(const QString &fileName)
{
    const Message question{.text = FormatText(ReplaceFile, QDir::toNativeSeparators(fileName)),
                           .kind = MessageKind::Warning,
                           .buttons = Answer::Yes | Answer::No,
                           .title = {}};
    return ask(question) == Answer::Yes;
}

} // namespace

QString JoinPath(const QString &folder, const QString &name)
{
    QString path = withForwardSlashes(folder);
    if (!path.isEmpty() && !path.endsWith('/'))
        path += '/';
    const QString rest = withForwardSlashes(name);
    return path + (rest.startsWith('/') ? rest.mid(1) : rest);
}

QString folderOf(const QString &fileName)
{
    const QString path = withForwardSlashes(fileName);
    return path.left(path.lastIndexOf('/') + 1);
}

QString fileNameOf(const QString &fileName)
{
    return fileName.mid(folderOf(fileName).size());
}

QString extensionOf(const QString &fileName)
{
    const QString name = fileNameOf(fileName);
    const qsizetype dot = name.lastIndexOf('.');
    return dot < 0 ? QString() : name.mid(dot);
}

QString withExtension(const QString &fileName, const QString &extension)
{
    return withForwardSlashes(fileName).chopped(extensionOf(fileName).size()) + extension;
}

bool IsDriveOnly(const QString &text)
{
    return text.size() == 2 && text[0].unicode() < 128 && text[0].isLetter() && text[1] == ':';
}

QString RemoveFileNameChars(const QString &text)
{
    return QString(text).removeIf([](QChar c) { return QLatin1String(R"("*/:<>?\|)").contains(c); });
}

QString UniqueFileName(const QString &fileName)
{
    const QString extension = extensionOf(fileName);
    QString base = withExtension(fileName, {});
    while (QFileInfo::exists(findIgnoringCase(base + extension))) {
        if (!IncrementNumericSuffix(base))
            base += "_1";
    }
    return base + extension;
}

bool FolderExists(const QString &path)
{
    return QFileInfo(withForwardSlashes(path)).isDir();
}

bool FileExistsQuiet(const QString &fileName)
{
    return QFileInfo(withForwardSlashes(fileName)).isFile();
}

QString FirstExistingFile(const QStringList &names)
{
    const auto found = std::ranges::find_if(names, FileExistsQuiet);
    return found == names.end() ? QString() : *found;
}

bool ForceFolders(const QString &path)
{
    if (path.isEmpty())
        return false;
    if (FolderExists(path))
        return true;
#ifndef Q_OS_WIN
    // Here a drive or a server would become a stray folder of that name.
    if (IsDriveOnly(withForwardSlashes(path).section('/', 0, 0)) || path.startsWith("\\\\"))
        return false;
#endif
    return QDir().mkpath(withForwardSlashes(path));
}

bool CopyToBak(const QString &fileName)
{
    std::error_code error;
    return fs::copy_file(systemPath(fileName), systemPath(withExtension(fileName, ".bak")),
                         fs::copy_options::overwrite_existing, error);
}

bool IsOnFixedDrive(const QString &path)
{
    const QString file = withForwardSlashes(path);
    if (file.isEmpty() || file.startsWith("//"))
        return false;
    const QString place = QFileInfo::exists(file) ? file : QFileInfo(file).absolutePath();
    // In a chroot the root folder is no mount, so there may be no volume to ask.
    const QStorageInfo storage(place);
    const bool removable =
        storage.rootPath().startsWith("/media/") || storage.rootPath().startsWith("/run/media/");
    return QFileInfo::exists(place) && !removable && !isNetworkFileSystem(storage.fileSystemType());
}

bool CheckFolderAccess(const QString &folder, bool writeTest)
{
    std::error_code error;
    const fs::directory_iterator listing(systemPath(folder), error);
    if (error) {
        showWarning(QDir::toNativeSeparators(folder) + '\n' + QString::fromStdString(error.message()));
        return false;
    }
    return !writeTest || QTemporaryFile(JoinPath(folder, "velXXXXXX")).open();
}

bool GrantUsersAccess(const QString &fileName)
{
    std::error_code error;
    const fs::file_status status = fs::status(systemPath(fileName), error);
    if (error) {
        showInformation(FormatText(PermissionsUnreadable, error.value()));
        return false;
    }
    const fs::perms granted = fs::is_directory(status) ? fs::perms::group_all | fs::perms::set_gid
                                                       : fs::perms::group_read | fs::perms::group_write;
    fs::permissions(systemPath(fileName), granted, fs::perm_options::add, error);
    if (error && error != std::errc::operation_not_permitted && error != std::errc::permission_denied) {
        showInformation(FormatText(PermissionsUnchanged, error.value()));
        return false;
    }
    return true;
}

QString programFile()
{
    return substituteProgramFile().isEmpty() ? QCoreApplication::applicationFilePath()
                                             : substituteProgramFile();
}

QString programFolder()
{
    return QFileInfo(programFile()).path();
}

void setProgramFile(const QString &fileName)
{
    substituteProgramFile() = withForwardSlashes(fileName);
}

QString GetTempFolder()
{
    return withSeparator(QDir::tempPath());
}

QString GetWindowsFolder()
{
    return withSeparator(qEnvironmentVariable("SystemRoot"));
}

QString GetSpecialFolder(SpecialFolder folder)
{
    switch (folder) {
    case SpecialFolder::Desktop: return QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
    case SpecialFolder::Programs:
        return QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
    case SpecialFolder::Documents: return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    case SpecialFolder::Pictures: return QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    case SpecialFolder::AppData:
    case SpecialFolder::CommonAppData:
        return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    }
    return {};
}

QString GetCommonAppDataFolder()
{
    return GetSpecialFolder(SpecialFolder::CommonAppData);
}

QString DefaultUserAppDataFolder()
{
    return QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation).value(1);
}

bool IsInCommonAppData(const QString &path)
{
    const QString folder = GetCommonAppDataFolder();
    return !folder.isEmpty() && withForwardSlashes(path).contains(folder, Qt::CaseInsensitive);
}

QString FindReadMeFile()
{
    QStringList names;
    for (const QString &base : {QString("LisezMoi"), QString("ReadMe"), withExtension(programFile(), {})})
        names << base + ".doc" << base + ".rtf" << base + ".txt";
    return FirstExistingFile(names);
}

QString FindTipsFile()
{
    return FirstExistingFile({withExtension(programFile(), ".tip"), "Tips.txt", "Tips.ini"});
}

std::optional<QString> AskNewFileName(const QString &prompt, const QString &fileName)
{
    const QString extension = extensionOf(fileName);
    QString name = withExtension(fileNameOf(fileName), {});
    while (const auto answer = askText({LoadText(FileNameTitle), prompt, name})) {
        name = RemoveFileNameChars(*answer);
        if (name.trimmed().isEmpty()) {
            showWarning(LoadText(FileNameNeeded));
            continue;
        }
        QString chosen = JoinPath(folderOf(fileName), name);
        if (!name.endsWith(extension, Qt::CaseInsensitive))
            chosen += extension;
        if (!FileExistsQuiet(findIgnoringCase(chosen)) || mayReplace(chosen))
            return chosen;
    }
    return std::nullopt;
}

QString toNameFilters(const QString &filter)
{
    static const QRegularExpression patternsInDescription(R"(\s*\([^()]*\*[^()]*\)\s*$)");
    const QStringList parts = filter.split('|');
    QStringList filters;
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        QStringList patterns;
        for (const QString &pattern : parts[i + 1].split(';', Qt::SkipEmptyParts))
            patterns << (pattern.trimmed() == "*.*" ? "*" : pattern.trimmed());
        filters << QString(parts[i]).remove(patternsInDescription) + " (" + patterns.join(' ') + ')';
    }
    return filters.join(";;");
}

std::optional<QString> ExecuteFileDialog(const FileDialog &dialog)
{
    const QString suffix = dialog.DefaultExt.section('.', -1);
    const QString proposed = folderOf(dialog.FileName).isEmpty()
                                 ? JoinPath(dialog.InitialDir, dialog.FileName)
                                 : withForwardSlashes(dialog.FileName);
    const QString chosen = chooseFile({.purpose = dialog.Open ? FileChoice::Open : FileChoice::Save,
                                       .title = dialog.Title,
                                       .path = proposed,
                                       .filter = toNameFilters(dialog.Filter),
                                       .defaultSuffix = suffix == "*" ? QString() : suffix});
    return chosen.isEmpty() ? std::nullopt : std::optional(chosen);
}
