#pragma once

#include <QString>

/// Asks for a folder, through the program's prompts.
class TEBrowseForFolder {
public:
    TEBrowseForFolder();

    QString Title;

    /// The folder proposed, then the one chosen. Only a root and a path on a drive keep a separator at the
    /// end.
    const QString &Directory() const { return directory_; }
    void SetDirectory(const QString &directory);
    /// False when the user cancels; `Directory` then stays.
    bool Execute();

private:
    QString directory_;
};

/// Whether a path proposed to a file dialog names the folder to start in: it ends in a separator or, on
/// request, has no extension.
bool namesFolder(const QString &path, bool withoutExtensionToo);
