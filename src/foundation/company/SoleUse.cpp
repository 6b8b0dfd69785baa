#include "foundation/company/SoleUse.h"

#include "foundation/company/Database.h"

SoleUse::SoleUse(TAppDatabase &database) : database_(database)
{
    granted_ = take();
    if (granted_)
        return;
    const QString failure = database.lastFailed() ? database.LastErrorText() : QString();
    release();
    if (!failure.isEmpty())
        throw Error(failure);
}

bool SoleUse::take()
{
    // Counted under the lock, so that nobody comes in between.
    tookLock_ = database_.LockApplication();
    if (!tookLock_ || database_.CountConnectedUsers().value_or(2) > 1)
        return false;
    Connection &connection = database_.GetConnection();
    try {
        const bool wasAlone = connection.isExclusive();
        connection.setExclusive(true);
        tookFile_ = !wasAlone;
        return true;
    } catch (const DatabaseError &) {
        return false;
    }
}

void SoleUse::release() noexcept
{
    guarded([this] {
        if (std::exchange(tookFile_, false))
            database_.GetConnection().setExclusive(false);
        if (std::exchange(tookLock_, false) && !database_.UnlockApplication())
            database_.ShowLastError();
    });
}
