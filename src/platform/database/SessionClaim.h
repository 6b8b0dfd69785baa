#pragma once

#include <QString>

/// Says for as long as it lives that a user is at work in a database file. The system ends it with its
/// process, so what a crash has left there, the mark of a session or a lock, is told from what is alive. Like
/// `Presence`, it works between computers as far as the locks of a shared folder do.
///
/// The administrator may be in several times. So the sessions of a user have numbers, and each takes the
/// lowest that is free. Whatever still bears that number was left by a session that has ended.
class SessionClaim {
public:
    /// Where the side file of `Presence` can't be locked, nobody can tell whether the session lives.
    static constexpr int Unprovable = -1;

    /// On a server there is no file, and the number is 0.
    SessionClaim(const QString &databaseFile, const QString &userCode);
    ~SessionClaim() { release(); }
    Q_DISABLE_COPY_MOVE(SessionClaim)

    /// False on a server and where the session is `Unprovable`.
    explicit operator bool() const { return descriptor_ >= 0; }
    int number() const { return number_; }
    /// Whether the same user has another session that provably lives.
    bool hasTwin() const;
    /// To be called when the link to the file has been lost, and the system's lock with it.
    void renew();

    /// True unless it is certain that the session has ended.
    static bool isAlive(const QString &databaseFile, const QString &userCode, int number);
    /// How many sessions of the user may live.
    static int countAlive(const QString &databaseFile, const QString &userCode);

private:
    void release();

    QString databaseFile_;
    QString userCode_;
    int number_ = 0;
    int descriptor_ = -1;
};
