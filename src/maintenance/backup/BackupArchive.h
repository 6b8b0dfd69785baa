#pragma once

// What a backup is: a zip file whose comment describes it, and whose entries begin with a tag that stands for
// one of the installation's folders, so that each file finds its place on any other computer.

#include "platform/database/ConnectionString.h"

#include <QStringList>

enum class BackupPart { Data = 1, Reports = 2, Configuration = 4, LinkedFiles = 8 };
Q_DECLARE_FLAGS(BackupParts, BackupPart)
Q_DECLARE_OPERATORS_FOR_FLAGS(BackupParts)

/// The comment of the archive: lines "key=value".
struct BackupDescriptor {
    QString Product;
    QString DBFileName; ///< the company file, without its folder
    QString SourcePath;
    bool onServer = false;
    ServerSource server;      ///< its password is never written
    QStringList LogicalFiles; ///< the files of the server's database, as "name|path"
    BackupParts parts;
    QString Date;
    QString Time;
    QString ComputerName;
    QString UserName;

    QString toText() const;
    /// Keys are found whatever their case; what is missing stays empty.
    static BackupDescriptor fromText(const QString &text);
};

namespace Tag {
inline constexpr char Data[] = "PathData";
inline constexpr char Backup[] = "PathBackup";
inline constexpr char Report[] = "PathReport";
inline constexpr char LinkedFile[] = "PathLinkedFile";
inline constexpr char Settings[] = "PathIni";
inline constexpr char Program[] = "PathAppli"; ///< of older archives; it stands for the settings too
} // namespace Tag

struct TaggedFolder {
    QString tag;
    BackupPart part;
    QString folder;
};

/// All tags, with the folders that they stand for in this installation.
QList<TaggedFolder> taggedFolders(const QString &dataFolder);
/// Those of the saved formats, columns, filters, forms, orders and grids, which are backed up whole.
QList<TaggedFolder> templateFolders();

/// The backup of a server's database, in the archive.
inline constexpr char ServerBackupName[] = "VelBat.Bak";
