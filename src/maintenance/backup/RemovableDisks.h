#pragma once

#include <QStringList>

#include <functional>

class RunLog;

/// A place in which the user changes disks: the folder at which they are mounted.
struct RemovableDrive {
    QString folder;
    QString label;
    /// The bytes that are free on the disk that is in. Unless set, the system is asked.
    std::function<qint64()> freeSpace;

    /// "/media/ana/USB (COPIAS)"
    QString caption() const;
};

QList<RemovableDrive> removableDrives();

/// Copies a complete archive to the drive under `name`, on as many disks as it takes, asking the user for
/// each. A file of that name goes only when he agrees, and where there is room for both, only once the new
/// one is written. Throws `EAbort` when he gives up; the disk that is in then keeps no piece.
void copyToDisks(const QString &archive, const RemovableDrive &drive, const QString &name, RunLog &log);
