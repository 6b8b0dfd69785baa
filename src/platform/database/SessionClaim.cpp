#include "platform/database/SessionClaim.h"

#include "platform/database/Presence.h"

#include <QFile>

#include <fcntl.h>
#include <unistd.h>

namespace {

/// Each user has a byte of his own, behind the one of `Presence`. Codes have three characters.
off_t placeOf(const QString &userCode)
{
    off_t place = 0;
    for (const QChar letter : userCode.toUpper().left(3))
        place = (place << 16) | letter.unicode();
    return place + 1;
}

} // namespace

SessionClaim::SessionClaim(const QString &databaseFile, const QString &userCode)
{
    if (databaseFile.isEmpty())
        return;
    descriptor_ = ::open(QFile::encodeName(Presence::sideFile(databaseFile)).constData(),
                         O_RDWR | O_NOFOLLOW | O_CLOEXEC);
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    lock.l_start = placeOf(userCode);
    lock.l_len = 1;
    if (descriptor_ >= 0 && ::fcntl(descriptor_, F_OFD_SETLK, &lock) != 0)
        ::close(std::exchange(descriptor_, -1));
}

SessionClaim::~SessionClaim()
{
    if (descriptor_ >= 0)
        ::close(descriptor_);
}
