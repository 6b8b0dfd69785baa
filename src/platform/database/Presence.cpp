#include "platform/database/Presence.h"

#include "platform/database/DatabaseError.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QThread>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

/// Whoever leaves holds the lock alone for an instant, to remove the side file; that is no reason to be
/// refused.
constexpr std::chrono::milliseconds Patience{250};

DatabaseError refusal(DatabaseError::Kind kind, const QString &databaseFile)
{
    return DatabaseError(kind, QDir::toNativeSeparators(databaseFile));
}

/// The first byte; `SessionClaim` uses the others.
struct flock lockFor(Presence::Use use)
{
    struct flock lock = {};
    lock.l_type = use == Presence::Exclusive ? F_WRLCK : F_RDLCK;
    lock.l_whence = SEEK_SET;
    lock.l_len = 1;
    return lock;
}

bool isHeldByOthers(int descriptor)
{
    struct flock lock = lockFor(Presence::Exclusive);
    return ::fcntl(descriptor, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

} // namespace

Presence::Presence(const QString &databaseFile, Use use)
    : databaseFile_(databaseFile), path_(QFile::encodeName(sideFile(databaseFile))), use_(use)
{
    for (const QDeadlineTimer deadline(Patience);; QThread::msleep(2)) {
        const bool lastTry = deadline.hasExpired();
        openSideFile();
        if (descriptor_ < 0 && use == Shared)
            return;
        if (descriptor_ < 0)
            throw refusal(errno == ENOENT ? DatabaseError::Missing : DatabaseError::ReadOnly, databaseFile_);
        const bool locked = tryLock(use);
        if (locked && isStillLinked())
            return;
        ::close(descriptor_);
        if (!locked && lastTry)
            throw refusal(DatabaseError::InUse, databaseFile_);
    }
}

Presence::~Presence()
{
    if (descriptor_ < 0)
        return;
    // All of it: the claim of a session outlasts a connection that is only closed for a moment.
    struct flock everything = {};
    everything.l_type = F_WRLCK;
    everything.l_whence = SEEK_SET;
    if (::fcntl(descriptor_, F_OFD_SETLK, &everything) == 0 && isStillLinked())
        ::unlink(path_.constData());
    ::close(descriptor_);
}

void Presence::change(Use use)
{
    if (use == use_)
        return;
    if (descriptor_ < 0)
        throw refusal(DatabaseError::ReadOnly, databaseFile_);
    if (!tryLock(use))
        throw refusal(errno == EBADF ? DatabaseError::ReadOnly : DatabaseError::InUse, databaseFile_);
    use_ = use;
}

bool Presence::areOthersIn() const
{
    return isHeldByOthers(descriptor_);
}

bool Presence::isAnybodyIn(const QString &databaseFile)
{
    QFile file(sideFile(databaseFile));
    return file.open(QIODevice::ReadOnly) && isHeldByOthers(file.handle());
}

QString Presence::sideFile(const QString &databaseFile)
{
    // Those who reach the file through a link must meet the others.
    const QString canonical = QFileInfo(databaseFile).canonicalFilePath();
    return (canonical.isEmpty() ? databaseFile : canonical) + "-users";
}

void Presence::openSideFile()
{
    for (;;) {
        descriptor_ = ::open(path_.constData(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (descriptor_ >= 0) {
            // It holds nothing, and every user of the database must be able to lock it.
            ::fchmod(descriptor_, 0666);
            return;
        }
        if (errno != EEXIST)
            return;
        descriptor_ = ::open(path_.constData(), O_RDWR | O_NOFOLLOW | O_CLOEXEC);
        if (descriptor_ < 0 && errno != ENOENT)
            descriptor_ = ::open(path_.constData(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC);
        if (descriptor_ >= 0 || errno != ENOENT)
            return;
    }
}

bool Presence::tryLock(Use use) const
{
    // A lock of the descriptor and not of the process: two connections of one program exclude each other too.
    struct flock lock = lockFor(use);
    return ::fcntl(descriptor_, F_OFD_SETLK, &lock) == 0;
}

bool Presence::isStillLinked() const
{
    struct stat held = {};
    struct stat named = {};
    return ::fstat(descriptor_, &held) == 0 && ::stat(path_.constData(), &named) == 0 &&
           held.st_dev == named.st_dev && held.st_ino == named.st_ino;
}
