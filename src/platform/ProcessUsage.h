#pragma once

// What this process takes of the computer, in bytes, for work whose size a file from outside decides. Where
// the system doesn't tell, it counts as nothing. Any thread may ask.

#include <QtGlobal>

#include <limits>

qint64 memoryInUse();
qint64 memoryInstalled();

/// The open files that have no name, such as those in which the database sorts.
struct ScratchFiles {
    qint64 size = 0;
    qint64 roomLeft = std::numeric_limits<qint64>::max(); ///< on the fullest of their disks
};
ScratchFiles scratchFiles();
