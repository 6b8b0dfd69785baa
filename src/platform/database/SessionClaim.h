#pragma once

#include <QString>

/// Says for as long as it lives that a user is at work in a database file. The system ends it with its
/// process, so what a crash has left in the table of users is told from a living session. Like `Presence`, it
/// works between computers as far as the locks of a shared folder do.
class SessionClaim {
public:
    /// Not granted while somebody else holds it, nor where the side file of `Presence` can't be locked.
    SessionClaim(const QString &databaseFile, const QString &userCode);
    ~SessionClaim();
    Q_DISABLE_COPY_MOVE(SessionClaim)

    explicit operator bool() const { return descriptor_ >= 0; }

private:
    int descriptor_ = -1;
};
