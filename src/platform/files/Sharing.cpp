#include "platform/files/Sharing.h"

#include "platform/files/Files.h"

#include <QFile>
#include <QFileInfo>

#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace {

QByteArray native(const QString &path)
{
    return QFile::encodeName(findIgnoringCase(path));
}

} // namespace

bool isOneFile(const QString &a, const QString &b)
{
    std::error_code missing;
    return std::filesystem::equivalent(native(a).toStdString(), native(b).toStdString(), missing);
}

void shareWithFolder(const QString &fileName)
{
    const QByteArray path = QFile::encodeName(fileName);
    struct stat folder = {}, file = {};
    if (::stat(QFile::encodeName(QFileInfo(fileName).absolutePath()), &folder) != 0 ||
        ::stat(path, &file) != 0 || folder.st_mode & S_ISVTX)
        return;
    const auto letIn = [&](mode_t whoMayWriteThere, mode_t rights) {
        return folder.st_mode & whoMayWriteThere ? rights : 0;
    };
    // The folder may not hand its group down by itself.
    if (folder.st_mode & S_IWGRP && folder.st_gid != file.st_gid)
        std::ignore = ::chown(path, uid_t(-1), folder.st_gid);
    ::chmod(path,
            (file.st_mode & 0777) | letIn(S_IWGRP, S_IRGRP | S_IWGRP) | letIn(S_IWOTH, S_IROTH | S_IWOTH));
}
