#include "maintenance/backup/StagedFile.h"

#include "maintenance/zip/Zip.h"

#include <QFileInfo>
#include <QUuid>

#include <fcntl.h>
#include <unistd.h>

namespace {

QString nameBeside(const QString &file)
{
    return QFileInfo(file).absolutePath() + "/~" + QUuid::createUuid().toString(QUuid::Id128).first(12) + ".tmp";
}

bool flushToDisk(const QString &path)
{
    const int descriptor = ::open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    const bool flushed = ::fsync(descriptor) == 0;
    ::close(descriptor);
    return flushed;
}

/// In one step, also over an existing file.
bool moveOver(const QString &source, const QString &target)
{
    return ::rename(QFile::encodeName(source), QFile::encodeName(target)) == 0;
}

} // namespace

StagedFile::StagedFile(const QString &target)
{
    const QFileInfo info(target);
    // A link stays a link: it is the file behind it that is replaced.
    target_ = info.exists() ? info.canonicalFilePath() : info.absoluteFilePath();
    if (info.exists() && !(info.isFile() && info.isWritable()))
        throw writeFailure(target, qt_error_string(info.isDir() ? EISDIR : EACCES));
    name_ = nameBeside(target_);
    if (QFile file(name_); !file.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        throw writeFailure(target, file.errorString());
}

StagedFile::~StagedFile()
{
    QFile::remove(name_);
    if (!onTrial_)
        return;
    if (former_.isEmpty())
        QFile::remove(target_);
    else if (!moveOver(former_, target_))
        qWarning("The former %s stays as %s", qPrintable(target_), qPrintable(former_));
}

void StagedFile::write(const std::function<void(QFile &)> &fill) const
{
    QFile file(name_);
    if (!file.open(QIODevice::WriteOnly))
        throw writeFailure(target_, file.errorString());
    fill(file);
    if (!file.flush())
        throw writeFailure(target_, file.errorString());
}

void StagedFile::place()
{
    if (!flushToDisk(name_) || !moveOver(name_, target_))
        throw writeFailure(target_, qt_error_string(errno));
    // Not every file system can flush a folder, and the file is in its place either way.
    flushToDisk(QFileInfo(target_).path());
}

void StagedFile::placeOnTrial()
{
    if (QFile old(target_); old.exists()) {
        former_ = nameBeside(target_);
        // A second name, not a move: at no moment is the place empty.
        if (::link(QFile::encodeName(target_), QFile::encodeName(former_)) != 0 && !old.copy(former_))
            throw writeFailure(target_, old.errorString());
    }
    try {
        place();
    } catch (const Error &) {
        confirm();
        throw;
    }
    onTrial_ = true;
}

void StagedFile::confirm(const QString &keepFormerAs) noexcept
{
    onTrial_ = false;
    if (!former_.isEmpty() && (keepFormerAs.isEmpty() || !moveOver(former_, keepFormerAs)))
        QFile::remove(former_);
    former_.clear();
}
