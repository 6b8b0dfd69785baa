#include "foundation/installation/DesktopServices.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"

#include <QCryptographicHash>
#include <QDesktopServices>
#include <QDir>
#include <QGuiApplication>
#include <QMimeDatabase>
#include <QOperatingSystemVersion>
#include <QProcess>
#include <QRegularExpression>
#include <QSettings>
#include <QStandardPaths>
#include <QStorageInfo>
#include <QUrl>

#ifndef Q_OS_WIN
#include <pwd.h>
#include <unistd.h>
#endif

namespace {

constexpr TextId FileNotFound{259};
constexpr int WindowsNtPlatform = 2;

#ifdef Q_OS_WIN
constexpr const char *ShortcutExtension = ".lnk";
#else
constexpr const char *ShortcutExtension = ".desktop";
#endif

/// Shared folders often mark every file as executable, so the content must be a program's too.
bool isProgram(const QFileInfo &file)
{
    if (!file.isFile() || !file.isExecutable())
        return false;
    const QMimeType type = QMimeDatabase().mimeTypeForFile(file);
    return type.inherits("application/x-executable") || type.inherits("application/x-sharedlib") ||
           type.inherits("application/x-ms-dos-executable");
}

bool start(const QFileInfo &program, const QString &parameters)
{
    return QProcess::startDetached(program.absoluteFilePath(), QProcess::splitCommand(parameters),
                                   program.absolutePath());
}

/// A link stays out of it: it may hold a password.
QString noApplicationText(const QUrl &url)
{
    if (url.isLocalFile()) {
        return tr("Aucune application de cet ordinateur n'a pu ouvrir le fichier :\n%1")
            .arg(QDir::toNativeSeparators(url.toLocalFile()));
    }
    return url.scheme() == "mailto"
               ? tr("Le logiciel de messagerie n'a pas pu être ouvert. Vérifiez qu'il y en a un d'installé.")
               : tr("Le navigateur n'a pas pu être ouvert. Vérifiez qu'il y en a un d'installé.");
}

/// On Linux Qt starts the desktop's opener and never looks how it ends, which may be seconds later and for
/// want of an application. So it is started here, and the user is told of its failure when that comes.
bool openOnDesktop(const QUrl &url)
{
    const QString opener = QStandardPaths::findExecutable("xdg-open");
    const QString platform = QGuiApplication::platformName();
    if (opener.isEmpty() || !(platform == "xcb" || platform.startsWith("wayland")))
        return QDesktopServices::openUrl(url);

    // It has no parent, so that what it opens outlives this program.
    auto *process = new QProcess;
    process->setStandardInputFile(QProcess::nullDevice());
    process->setProcessChannelMode(QProcess::ForwardedChannels);
    QObject::connect(process, &QProcess::finished, process, [process, url](int exitCode) {
        constexpr int NoApplication = 3, ActionFailed = 4;
        process->deleteLater();
        if (exitCode == NoApplication || exitCode == ActionFailed)
            whenFree(qGuiApp, [url] { showError(noApplicationText(url)); });
    });
    process->start(opener, {url.toString(QUrl::FullyEncoded)});
    return process->waitForStarted();
}

QString shortcutFile(const QString &fileName, const QString &folder, bool keepExtension)
{
    const QString name = fileNameOf(fileName);
    return JoinPath(folder, (keepExtension ? name : withExtension(name, {})) + ShortcutExtension);
}

#ifdef Q_OS_WIN
bool writeShortcut(const QString &shortcut, const QString &target)
{
    QFile::remove(shortcut);
    return QFile::link(target, shortcut);
}

void redirectShortcut(const QString &shortcut, const QString &from, const QString &to)
{
    if (QFileInfo(QFile::symLinkTarget(shortcut)) == QFileInfo(from))
        writeShortcut(shortcut, to);
}
#else
/// An argument of a desktop entry's command: quoted once for the command line and escaped again as a value.
QString commandArgument(QString text)
{
    text.replace('\\', R"(\\\\)").replace('%', "%%").replace('\n', "\\n");
    for (const QChar special : QString("\"`$"))
        text.replace(special, QString(R"(\\)") + special);
    return '"' + text + '"';
}

/// The desktop knows no application for a company file, so the shortcut names this program.
bool writeShortcut(const QString &shortcut, const QString &target)
{
    const QString name = withExtension(fileNameOf(shortcut), {}).replace('\n', ' ');
    const QString entry = "[Desktop Entry]\nType=Application\nIcon=x-office-document\nName=" + name +
                          "\nExec=" + commandArgument(programFile()) + ' ' + commandArgument(target) + '\n';
    QFile file(shortcut);
    return file.open(QIODevice::WriteOnly) && file.write(entry.toUtf8()) > 0 && file.flush() &&
           file.setPermissions(file.permissions() | QFile::ExeOwner);
}

/// Name and icon stay, which the user may have chosen. He may also have written the command, without quotes.
void redirectShortcut(const QString &shortcut, const QString &from, const QString &to)
{
    QFile file(shortcut);
    if (!file.open(QIODevice::ReadOnly))
        return;
    QString entry = QString::fromUtf8(file.readAll());
    file.close();
    const QString quoted = commandArgument(from);
    const QRegularExpression argument(
        "(?<=\\s)\"?" + QRegularExpression::escape(quoted.sliced(1, quoted.size() - 2)) + "\"?(?=\\s|$)");
    const QRegularExpressionMatch found = argument.match(entry);
    if (found.hasMatch())
        writeFile(shortcut,
                  entry.replace(found.capturedStart(), found.capturedLength(), commandArgument(to)).toUtf8());
}
#endif

/// The registry ignores the case of a value's name; the files that stand for it must too.
QString pathValue(const QSettings &settings, const QString &key)
{
    return withForwardSlashes(settings.value(key + "/Path", settings.value(key + "/path")).toString());
}

} // namespace

bool isWebLink(const QString &text)
{
    const QString scheme = QUrl(text).scheme();
    return scheme == "http" || scheme == "https" || scheme == "mailto";
}

bool ShellOpenFile(const QString &fileName, const QString &parameters)
{
    if (fileName.isEmpty())
        return false;
    if (isWebLink(fileName))
        return openOnDesktop(QUrl(fileName));
    const QFileInfo file(withForwardSlashes(fileName));
    if (isProgram(file))
        return start(file, parameters);
    if (file.exists())
        return openOnDesktop(QUrl::fromLocalFile(file.absoluteFilePath()));
    const QString program = GetAppPathsEntry(fileName);
    return !program.isEmpty() && start(QFileInfo(program), parameters);
}

bool OpenInNotepad(const QString &fileName, bool reportMissing)
{
    if (FileExistsQuiet(fileName)) {
        const QFileInfo file(withForwardSlashes(fileName));
        return openOnDesktop(QUrl::fromLocalFile(file.absoluteFilePath()));
    }
    if (reportMissing)
        showError(FormatText(FileNotFound, QDir::toNativeSeparators(fileName)));
    return false;
}

bool CreateShortcut(const QString &fileName, const QString &folder, bool onDesktop, bool keepExtension)
{
    const QString place = onDesktop ? GetSpecialFolder(SpecialFolder::Desktop) : folder;
    return FileExistsQuiet(fileName) && FolderExists(place) &&
           writeShortcut(shortcutFile(fileName, place, keepExtension),
                         QFileInfo(withForwardSlashes(fileName)).absoluteFilePath());
}

bool DeleteDesktopShortcut(const QString &fileName)
{
    return !fileName.isEmpty() &&
           QFile::remove(shortcutFile(fileName, GetSpecialFolder(SpecialFolder::Desktop), false));
}

void redirectDesktopShortcuts(const QString &from, const QString &to)
{
    const QDir desktop(GetSpecialFolder(SpecialFolder::Desktop));
    for (const QString &name : desktop.entryList({QString("*") + ShortcutExtension}, QDir::Files))
        redirectShortcut(desktop.filePath(name), from, to);
}

std::unique_ptr<QSettings> machineSettings(const QString &section)
{
    auto settings = std::make_unique<QSettings>(QSettings::SystemScope, "Vel", section);
    settings->setFallbacksEnabled(false);
    return settings;
}

QString GetAppPathsEntry(const QString &exeName)
{
    if (exeName.isEmpty() || !folderOf(exeName).isEmpty())
        return {};
    const QString path = QStandardPaths::findExecutable(exeName);
    if (path.isEmpty() && exeName.endsWith(".exe", Qt::CaseInsensitive))
        return GetAppPathsEntry(withExtension(exeName, {}).toLower());
    return path;
}

QString GetInstalledAppPath(const QString &appName)
{
    return pathValue(*machineSettings("InstalledApps"), appName);
}

QString GetLatestApplicationPath(const QString &appName)
{
    const auto settings = machineSettings("Applications");
    settings->beginGroup(appName);
    QStringList releases = settings->childGroups();
    releases.sort(Qt::CaseInsensitive);
    return releases.isEmpty() ? QString() : pathValue(*settings, releases.last());
}

QString GetComputerNameText()
{
    constexpr int LongestName = 15;
    const QString name = QSysInfo::machineHostName().section('.', 0, 0).toUpper();
    if (name.size() <= LongestName)
        return name;
    // Locks know their holder by this name, so two computers whose names begin alike must stay apart.
    const QByteArray digest =
        QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Sha1).left(2).toHex().toUpper();
    return name.left(LongestName - digest.size() - 1) + '~' + digest;
}

QString GetUserNameText()
{
    constexpr int LongestName = 49;
#ifdef Q_OS_WIN
    const QString name = qEnvironmentVariable("USERNAME");
#else
    passwd entry{};
    passwd *found = nullptr;
    std::array<char, 4096> buffer{};
    getpwuid_r(geteuid(), &entry, buffer.data(), buffer.size(), &found);
    const QString name = found ? QString::fromLocal8Bit(found->pw_name) : QString();
#endif
    return name.size() <= LongestName ? name : QString();
}

QStringList ListNetworkShares(const QString &uncPath)
{
    const QString server = withForwardSlashes(uncPath).section('/', 0, 2) + '/';
    QStringList shares;
    for (const QStorageInfo &volume : QStorageInfo::mountedVolumes()) {
        const QString device = withForwardSlashes(QString::fromLocal8Bit(volume.device()));
        if (device.startsWith("//") && server.size() > 3 && device.startsWith(server, Qt::CaseInsensitive))
            shares << device.section('/', 0, 3).toUpper().replace('/', '\\');
    }
    shares.removeDuplicates();
    return shares;
}

bool IsWindowsVersion(int platformId, int major, int minor)
{
    const auto version = QOperatingSystemVersion::current();
    return IsWindowsNT() && platformId == WindowsNtPlatform && version.majorVersion() == major &&
           version.minorVersion() == minor;
}

bool IsWindowsXP()
{
    return IsWindowsVersion(WindowsNtPlatform, 5, 1);
}

bool IsWindowsNT()
{
    return QOperatingSystemVersion::currentType() == QOperatingSystemVersion::Windows;
}

QString UniqueComponentName(const QObject *owner, const QString &className)
{
    QString stem = className.mid(1);
    if (!owner)
        return stem;
    for (int number = 0;; ++number) {
        QString name = stem + QString::number(number);
        if (!owner->findChild<QObject *>(name, Qt::FindDirectChildrenOnly))
            return name;
    }
}
