#include "migration/engine/Drives.h"

#include <QFileInfo>
#include <QStorageInfo>

namespace {

QStorageInfo storageOf(const QString &path)
{
    QFileInfo place(QFileInfo(path).absoluteFilePath());
    while (!place.exists() && place.path() != place.filePath())
        place.setFile(place.path());
    return QStorageInfo(place.filePath());
}

} // namespace

QString driveOf(const QString &path)
{
    return storageOf(path).rootPath();
}

qint64 DriveFreeBytes(const QString &path)
{
    return std::max<qint64>(storageOf(path).bytesAvailable(), 0);
}
