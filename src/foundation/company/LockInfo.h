#pragma once

#include <QDateTime>

/// How a lock is to be taken.
struct LockRequest {
    QString group = {};         ///< the locks of a group can be given back together
    QString user = {};          ///< instead of the user who is logged in
    int maxCount = 1;           ///< how many may hold it at once
    bool useSystemLock = false; ///< take it under the system lock
};

/// A row of the lock table: who holds a lock, and since when.
struct TLockInfo {
    QString Appli = {};
    QDateTime Creation = {};
    QString Group = {};
    QString ID = {};
    QString Machine = {};
    QDateTime Update = {};
    QString User = {};
    int Count = 0;
    int MaxCount = 0;

    void ClearLockInfo() { *this = {}; }
    bool operator==(const TLockInfo &) const = default;
};
