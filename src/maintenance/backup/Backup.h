#pragma once

#include "maintenance/backup/BackupArchive.h"
#include "maintenance/backup/OnlineTarget.h"
#include "maintenance/backup/RemovableDisks.h"
#include "maintenance/company/SqlServerTools.h"

struct BackupPlan {
    BackupParts parts = BackupPart::Data;
    QString companyFile; ///< needed for the data and the linked files

    // The targets, written in this order; at least one
    std::optional<RemovableDrive> removable;
    QString archiveFile;
    std::optional<OnlineTarget> online;

    // For a company on a server
    QString serverLogin;
    QString serverPassword;
    SQLBackupPaths serverPaths;
};

/// Makes a backup, without any window of its own, and saves its log as "Backup.Log".
///
/// The company is closed first and stays closed. Its data are backed up only for a user who logs in and has
/// the right, and while nobody else works in it. An archive takes its name only after it has been read back,
/// and the database in it has proved sound; until then the previous one stays. False after a failure or a
/// stop, of which the user has been told and which leaves no file behind. A transfer that fails is told in
/// the log alone, and the targets before it keep their archives.
bool runBackup(const BackupPlan &plan, RunLog &log);
