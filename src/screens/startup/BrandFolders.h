#pragma once

// The one move of the user's data from the folder of the maker's older brand.

#include <QString>

/// Does nothing once it has succeeded, or when there is no old folder.
void moveOldBrandFoldersOnce();

/// Copies the data, then renames the old folder. After a failure, of which the user is told, it can run
/// again.
bool MigrateOldBrandFolders(const QString &oldFolder, const QString &newFolder);

/// Copies the files with `extension` (".ini"; empty for all) in and below `source`, which may be missing.
/// A file that is as new in `target`, or newer, stays. It stops at the first failure.
bool CopyFolderTree(const QString &source, const QString &extension, const QString &target);
