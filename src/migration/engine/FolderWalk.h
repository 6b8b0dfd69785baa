#pragma once

#include <QStringList>

#include <functional>

/// What a walk passes over. Names and extensions (with their dot) match in any case.
struct WalkRules {
    QStringList ignoredExtensions;
    QStringList ignoredFiles;
    /// Folders that are written meanwhile. One that holds the walk's own folder doesn't hide that.
    QStringList destinations;
    /// Called before each entry; it ends the walk by throwing.
    std::function<void()> pause = [] {};
};

struct WalkEntry {
    enum Kind {
        File,
        Folder,
        Misnamed, ///< a file or folder whose name isn't UTF-8, so that it can't be opened by `path`
        Other,    ///< without content: a broken link, a pipe
    };
    Kind kind = File;
    QString path; ///< from the walk's folder on: "/Sol/logo.png"
    qint64 size = 0;
};

/// Visits all below `folder`, depth first and in the file system's order. A sub-folder is entered when
/// `visit` gives true for it. Links are followed, except those that lead back, so the walk always ends.
/// Throws for a folder that can't be listed.
void walkFolder(const QString &folder, const WalkRules &rules,
                const std::function<bool(const WalkEntry &)> &visit);

/// The bytes of all files that the walk meets; 0 for a folder that doesn't exist.
qint64 FolderSize(const QString &folder, const WalkRules &rules);
