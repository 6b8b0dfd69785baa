#pragma once

#include <QString>

/// Says for as long as it lives that somebody has a database file open, alone or among others.
///
/// SQLite locks a file only while it reads or writes, so this is a lock of its own, on a side file that the
/// last one to leave removes. The system gives it back when a process dies. Where the side file can be
/// neither made nor read (a read-only folder) presence goes unrecorded and exclusive use is refused.
class Presence {
public:
    enum Use { Shared, Exclusive };

    /// Throws `InUse` when the use asked for collides with somebody else's.
    Presence(const QString &databaseFile, Use use);
    ~Presence();
    Q_DISABLE_COPY_MOVE(Presence)

    /// On failure the present use stays.
    void change(Use use);
    Use use() const { return use_; }
    bool areOthersIn() const;

    static bool isAnybodyIn(const QString &databaseFile);
    static QString sideFile(const QString &databaseFile);

private:
    void openSideFile();
    bool tryLock(Use use) const;
    bool isStillLinked() const;

    QString databaseFile_;
    QByteArray path_;
    int descriptor_ = -1;
    Use use_;
};
