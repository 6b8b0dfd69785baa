#include "platform/ProcessUsage.h"

#include <QDir>
#include <QFile>

#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

qint64 memoryInUse()
{
    QFile pages("/proc/self/statm");
    if (!pages.open(QIODevice::ReadOnly))
        return 0;
    constexpr int Resident = 1;
    return pages.readLine().split(' ').value(Resident).toLongLong() * ::sysconf(_SC_PAGESIZE);
}

qint64 memoryInstalled()
{
    return qint64(::sysconf(_SC_PHYS_PAGES)) * ::sysconf(_SC_PAGESIZE);
}

ScratchFiles scratchFiles()
{
    ScratchFiles files;
    for (const QString &name : QDir("/proc/self/fd").entryList(QDir::Files | QDir::System, QDir::Unsorted)) {
        const int descriptor = name.toInt();
        struct stat file = {};
        if (::fstat(descriptor, &file) != 0 || !S_ISREG(file.st_mode) || file.st_nlink > 0)
            continue;
        files.size += file.st_size;
        // Shared memory looks like such a file, on a disk without size.
        if (struct statvfs disk = {}; ::fstatvfs(descriptor, &disk) == 0 && disk.f_blocks > 0)
            files.roomLeft = std::min(files.roomLeft, qint64(disk.f_bavail * disk.f_frsize));
    }
    return files;
}
