#pragma once

// Copying one file as bytes. The source is only read, and the target takes its name when it is complete and
// on the disk. Failures throw `Error` with the file's name and the reason.

#include <QString>

#include <functional>

struct FilePair {
    QString source;
    QString target;

    /// Under whatever two names.
    bool isOneFile() const;
    /// Whether the source is the journal or the lock of a database on either side. It is not to be copied by
    /// itself.
    bool isSideFile() const;
    /// Whether only its owner may read the source; the copy is to be the same.
    bool isPrivate() const;
};

/// Replaces the target, which gets the source's date. `pause` is called for each megabyte, and stops the copy
/// by throwing.
///
/// A database that is open on either side is refused. The journal that a crash left beside the source goes
/// with it, and one beside the target goes away with that: no database ever meets another's journal.
void copyFile(const FilePair &files, const std::function<void()> &pause);
