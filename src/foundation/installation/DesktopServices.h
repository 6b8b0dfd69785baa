#pragma once

// The desktop and the machine around the program. What only Windows has answers "none" elsewhere.
// Nothing here throws: a refusal of the system is an empty text or false.

#include <QStringList>

#include <memory>

class QObject;
class QSettings;

// Opening things

/// Whether `text` is an http, https or mailto address, the only kinds that are handed to the desktop.
bool isWebLink(const QString &text);
/// Opens a link, a file or a folder with the desktop's application for it, or starts a program (by its path
/// or its name) with `parameters` in the program's own folder. False when there is nothing that can be
/// opened.
bool ShellOpenFile(const QString &fileName, const QString &parameters = {});
/// Opens a text file in the desktop's editor. False when the file is missing, which is shown on request.
bool OpenInNotepad(const QString &fileName, bool reportMissing);

/// Makes a link to an existing file, named after it, on the desktop or else in `folder`.
bool CreateShortcut(const QString &fileName, const QString &folder, bool onDesktop, bool keepExtension);
/// Deletes the link that `CreateShortcut` made on the desktop without the extension.
bool DeleteDesktopShortcut(const QString &fileName);
/// Makes the links on the desktop that open `from` open `to`, whatever the user has called them. Throws when
/// one can't be written, which then stays as it was.
void redirectDesktopShortcuts(const QString &from, const QString &to);

// Installed programs

/// What the maker's installers record for the whole machine under "Applications", "InstalledApps" or
/// "Products": keys of the registry on Windows, the files Vel/<section>.conf of the XDG system folders
/// elsewhere.
std::unique_ptr<QSettings> machineSettings(const QString &section);
/// The full path of the program of that name, found on the search path with or without ".exe".
QString GetAppPathsEntry(const QString &exeName);
/// The folder of another of the maker's applications.
QString GetInstalledAppPath(const QString &appName);
/// The path recorded for that release of an application which sorts last as a text: "9.0" after "10.0".
QString GetLatestApplicationPath(const QString &appName);

// Machine and user

/// At most 15 characters, in capitals, without domain.
QString GetComputerNameText();
QString GetUserNameText();
/// The shares of the server named by "\\server\…" that are mounted on this machine, as "\\SERVER\SHARE".
QStringList ListNetworkShares(const QString &uncPath);

/// Platform 2 is the NT family; the program doesn't run on the older one.
bool IsWindowsVersion(int platformId, int major, int minor);
bool IsWindowsXP();
bool IsWindowsNT();

/// "TListTemplate" gives the first of ListTemplate0, ListTemplate1… that no child of `owner` is called;
/// without an owner, "ListTemplate".
QString UniqueComponentName(const QObject *owner, const QString &className);

// The rest of the interface, which nothing in the program calls.

constexpr bool IsWin9x()
{
    return false;
}
constexpr bool IsWin95Or98First()
{
    return false;
}
