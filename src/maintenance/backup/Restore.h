#pragma once

#include "maintenance/backup/BackupArchive.h"
#include "maintenance/company/SqlServerTools.h"

class RunLog;

/// What an archive says of itself; of one that spans disks, the last piece says it. Throws, in words for the
/// user, when the file is missing or incomplete.
BackupDescriptor readBackupDescriptor(const QString &archiveFile);

/// The company file from which the archive was made. Empty for one without a company, or that can't be read.
QString companyFileIn(const QString &archiveFile);

struct RestorePlan {
    QString archiveFile;
    BackupParts parts = BackupPart::Data;
    QString dataFolder;           ///< for the company file and its database
    bool replacesCompany = false; ///< the one that is there; otherwise No is proposed, should there be one

    // For a company on a server
    ServerSource server;                     ///< the database has the name that the archive gives
    std::optional<QString> serverDataFolder; ///< nothing: its files go where they were
    SQLBackupPaths serverPaths;
};

/// Puts parts of an archive back, without any window of its own, and saves its log as "Restore.Log".
///
/// It goes in three steps. The user is asked about each file that would be replaced. Every file is unpacked
/// beside its place and checked, the company file already naming the database in its new folder. Only then do
/// they take their places: the database, which can't be taken back, after all that can. So a failure or a
/// stop leaves everything as it was, and a crash leaves each file whole, old or new.
///
/// An archive may come from anybody. Its database must be a company that this program can open, its files
/// must fit on the disk, none is made executable, and in the restore folder only the company is written
/// unasked.
///
/// With the data the open company is closed first; nobody else may work in the one that is replaced. False
/// after a failure, of which the user has been told.
bool runRestore(const RestorePlan &plan, RunLog &log);

/// Reads the options that a restore has put back; the folders of this installation stay in force.
void reloadRestoredOptions();
/// Opens the company, bringing an older one up to date without asking. A failure is shown.
bool openRestoredCompany(const QString &companyFile);
