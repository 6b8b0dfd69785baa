#pragma once

#include <QString>

/// Where the file system that holds `path` is mounted; for a path still to be made, that of its nearest
/// existing parent.
QString driveOf(const QString &path);

/// What the user may still write on the drive of `path`; 0 when the system doesn't tell.
qint64 DriveFreeBytes(const QString &path);
