#pragma once

#include <QStringList>

/// The one service for whole database files. It knows their side files, and whatever replaces or removes a
/// file first makes sure that nobody has it open, this process included (`DatabaseError::InUse`): close your
/// connection before. Every failure throws and leaves the file as it was.
namespace DatabaseFile {

/// Makes an empty database; an existing file is refused.
void create(const QString &fileName);

/// Copies one consistent moment of a database to `target`, which it replaces; others may go on working on the
/// source.
void copy(const QString &fileName, const QString &target);

/// Rebuilds the file without its free space. The new file is checked before it takes the old one's place, and
/// the old one stays beside it with the extension ".OLD".
void compact(const QString &fileName);

/// Moves `replacement`, once it proved to be a sound database, to `fileName`, which may be missing or
/// damaged.
void replace(const QString &fileName, const QString &replacement);

/// Deletes the file and its side files; a missing file is no failure.
void remove(const QString &fileName);

/// Throws `NotOurs` for a file that has lost all its bytes, which SQLite would take for a new database.
void refuseEmpty(const QString &fileName);

/// Reads the whole file and throws `Damaged` or `NotOurs` unless it is a sound database.
void verify(const QString &fileName);

/// Whether any connection has the file open.
bool isInUse(const QString &fileName);

/// The files that may stand beside a database while it is open or after a crash; not to be copied or backed
/// up.
QStringList sideFiles(const QString &fileName);

} // namespace DatabaseFile
