#include "maintenance/zip/StagedFile.h"

#include "maintenance/zip/Zip.h"

#include <QCryptographicHash>
#include <QDir>
#include <QSet>
#include <QUuid>

#include <fcntl.h>
#include <unistd.h>

namespace {

QString nameBeside(const QString &file, const QString &beginning = "~")
{
    return QFileInfo(file).dir().filePath(beginning + QUuid::createUuid().toString(QUuid::Id128).first(12) +
                                          ".tmp");
}

/// What the names of all drafts of one file begin with. Its own name may be too long to be part of another.
QString draftMark(const QString &file)
{
    const QByteArray name = QFileInfo(file).fileName().toUtf8();
    return '~' + QString(QCryptographicHash::hash(name, QCryptographicHash::Sha1).toHex().first(12)) + '-';
}

/// A link stays a link: it is the file behind it that is replaced.
QString placeOf(const QFileInfo &target)
{
    return target.exists() ? target.canonicalFilePath() : target.absoluteFilePath();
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

void StagedFile::removeAbandoned(const QStringList &targets)
{
    // Each folder is read once, since it may hold thousands of the targets.
    QHash<QString, QSet<QString>> marksByFolder;
    for (const QString &target : targets) {
        const QString place = placeOf(QFileInfo(target));
        marksByFolder[QFileInfo(place).path()] << draftMark(place);
    }
    for (const auto &[path, marks] : marksByFolder.asKeyValueRange()) {
        QDir folder(path);
        for (const QString &name : folder.entryList({"~*-*.tmp*"}, QDir::Files)) {
            if (marks.contains(name.first(name.indexOf('-') + 1)))
                folder.remove(name);
        }
    }
}

StagedFile::StagedFile(const QString &target)
{
    const QFileInfo info(target);
    target_ = placeOf(info);
    if (info.exists() && !(info.isFile() && info.isWritable()))
        throw writeFailure(target, qt_error_string(info.isDir() ? EISDIR : EACCES));
    name_ = nameBeside(target_, draftMark(target_));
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
    writeByName([&] { fill(file); });
    if (!file.flush())
        throw writeFailure(target_, file.errorString());
}

void StagedFile::writeByName(const std::function<void()> &fill) const
{
    try {
        fill();
    } catch (const Error &error) {
        const QString draft = QDir::toNativeSeparators(name_);
        if (!error.message().contains(draft))
            throw;
        throw Error(QString(error.message()).replace(draft, QDir::toNativeSeparators(target_)));
    }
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
