#include "platform/database/SessionClaim.h"

#include "platform/database/Presence.h"

#include <QFile>
#include <QScopeGuard>

#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int MostSessions = 16;

/// Each session has a byte of its own, behind the one of `Presence`. Codes have three characters.
struct flock lockFor(const QString &userCode, int number)
{
    off_t place = number;
    for (const QChar letter : userCode.toUpper().leftJustified(3, QChar(0), true))
        place = (place << 16) | letter.unicode();
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    lock.l_start = place + 1;
    lock.l_len = 1;
    return lock;
}

int openSideFile(const QString &databaseFile, int mode)
{
    return ::open(QFile::encodeName(Presence::sideFile(databaseFile)).constData(),
                  mode | O_NOFOLLOW | O_CLOEXEC);
}

/// A lock that was taken through `descriptor` itself doesn't count.
bool isFree(int descriptor, const QString &userCode, int number)
{
    struct flock lock = lockFor(userCode, number);
    return ::fcntl(descriptor, F_OFD_GETLK, &lock) == 0 && lock.l_type == F_UNLCK;
}

/// One when the side file can't be read.
int countTaken(const QString &databaseFile, const QString &userCode, int first, int last)
{
    const int descriptor = openSideFile(databaseFile, O_RDONLY);
    if (descriptor < 0)
        return 1;
    const auto closing = qScopeGuard([descriptor] { ::close(descriptor); });
    int taken = 0;
    for (int number = first; number <= last; ++number)
        taken += isFree(descriptor, userCode, number) ? 0 : 1;
    return taken;
}

} // namespace

SessionClaim::SessionClaim(const QString &databaseFile, const QString &userCode)
    : databaseFile_(databaseFile), userCode_(userCode)
{
    renew();
}

void SessionClaim::renew()
{
    if (databaseFile_.isEmpty())
        return;
    release();
    descriptor_ = openSideFile(databaseFile_, O_RDWR);
    // The locks that the session has taken bear its number.
    for (number_ = std::max(number_, 0); descriptor_ >= 0 && number_ < MostSessions; ++number_) {
        struct flock lock = lockFor(userCode_, number_);
        if (::fcntl(descriptor_, F_OFD_SETLK, &lock) == 0)
            return;
    }
    release();
    number_ = Unprovable;
}

void SessionClaim::release()
{
    if (descriptor_ >= 0)
        ::close(std::exchange(descriptor_, -1));
}

bool SessionClaim::hasTwin() const
{
    bool found = false;
    for (int other = 0; descriptor_ >= 0 && !found && other < MostSessions; ++other)
        found = other != number_ && !isFree(descriptor_, userCode_, other);
    return found;
}

bool SessionClaim::isAlive(const QString &databaseFile, const QString &userCode, int number)
{
    return number == Unprovable || countTaken(databaseFile, userCode, number, number) > 0;
}

int SessionClaim::countAlive(const QString &databaseFile, const QString &userCode)
{
    return countTaken(databaseFile, userCode, 0, MostSessions - 1);
}
