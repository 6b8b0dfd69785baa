#pragma once

#include "maintenance/backup/BackupArchive.h"

class RunLog;

/// What the user says about a backup that goes online. His account and proxies are in the options.
struct OnlineTarget {
    QString title;
    QString description;
    QString partnerPassword;
};

/// Sends an archive that holds those parts. Its steps, and why it failed or that it was stopped, go into the
/// log.
bool SendOnline(const QString &archiveFile, BackupParts parts, const OnlineTarget &target, RunLog &log);
