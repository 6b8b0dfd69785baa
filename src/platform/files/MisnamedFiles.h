#pragma once

#include <QList>
#include <QString>

#include <filesystem>

/// A file or folder whose name isn't UTF-8, as the archives of old computers leave them. Qt passes over it in
/// silence and can't open it; the system can.
struct MisnamedFile {
    std::filesystem::path path;
    QString meant; ///< its path as it was meant to read
};

/// Those that lie directly in `folder`.
QList<MisnamedFile> misnamedIn(const QString &folder);
