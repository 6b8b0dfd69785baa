#pragma once

// Paths, files and folders. Paths are read with "\" or "/" and given with "/". Nothing here keeps state or
// throws: a refusal of the system is an empty text or false. Field paths (\TABLE.FIELD) are another thing.

#include "platform/files/Files.h"

#include <QStringList>

#include <optional>

// Paths and names

/// One separator between the two; an empty folder gives the name alone. ".." is not resolved.
QString JoinPath(const QString &folder, const QString &name);
/// "a/b.txt" has the folder "a/", the name "b.txt" and the extension ".txt"; each may be empty.
QString folderOf(const QString &fileName);
QString fileNameOf(const QString &fileName);
QString extensionOf(const QString &fileName);
/// `extension` carries its dot, or is empty.
QString withExtension(const QString &fileName, const QString &extension);
/// "C:"
bool IsDriveOnly(const QString &text);
/// Without the characters " * / : < > ? \ |
QString RemoveFileNameChars(const QString &text);
/// The first of report.txt, report1.txt, report2.txt… that is neither a file nor a folder.
QString UniqueFileName(const QString &fileName);

// Files and folders

bool FolderExists(const QString &path);
bool FileExistsQuiet(const QString &fileName);
QString FirstExistingFile(const QStringList &names);
/// Creates the folder with its missing parents.
bool ForceFolders(const QString &path);
/// Copies the file to the same name with the extension ".bak".
bool CopyToBak(const QString &fileName);
/// False on a network share, on a removable medium and for a path whose folder doesn't exist.
bool IsOnFixedDrive(const QString &path);
/// Whether the folder can be listed (if not, the user is told why) and, on request, written.
bool CheckFolderAccess(const QString &folder, bool writeTest);
/// Lets the members of its group read and write a file or a folder; what is made in the folder joins that
/// group. Having no right to change something is no failure; any other is shown.
bool GrantUsersAccess(const QString &fileName);

// Standard folders

/// The running program's file; what ships with it lies beside it and is named after it.
QString programFile();
/// Without a separator at its end.
QString programFolder();
/// Lets a test, or a tool that works on another installation, say where the program is. Empty: where it
/// really is.
void setProgramFile(const QString &fileName);

/// Both end in a separator. There is no Windows folder on other systems.
QString GetTempFolder();
QString GetWindowsFolder();

enum class SpecialFolder {
    Desktop = 0,
    Programs = 2,
    Documents = 5,
    AppData = 26,
    CommonAppData = 35,
    Pictures = 39
};
QString GetSpecialFolder(SpecialFolder folder);
/// Where applications keep their data: on Linux the user's own XDG data folder.
QString GetCommonAppDataFolder();
/// Where an installer leaves data for users who have none yet: on Linux the system's first XDG data folder.
QString DefaultUserAppDataFolder();
bool IsInCommonAppData(const QString &path);

QString FindReadMeFile();
QString FindTipsFile();

// Asking the user

/// Asks for another name in the same folder and with the same extension, until the user gives one that is
/// free or agrees to replace a file. Gives the full name; nothing when he cancels.
std::optional<QString> AskNewFileName(const QString &prompt, const QString &fileName);

/// The dialog opens only files that exist, and asks before it lets one be replaced.
struct FileDialog {
    QString DefaultExt = {}; ///< With or without its dot; added to a name that has no extension.
    QString Filter = {};     ///< "Description|*.a;*.b|Description|*.c"
    QString InitialDir = {};
    QString Title = {};
    QString FileName = {};
    bool Open = true; ///< False: save.
};

/// "Texts|*.txt;*.csv|All|*.*" as Qt wants it: "Texts (*.txt *.csv);;All (*)".
QString toNameFilters(const QString &filter);
/// The chosen name; nothing when the user cancels.
std::optional<QString> ExecuteFileDialog(const FileDialog &dialog);
