#pragma once

#include "foundation/company/LockInfo.h"

#include <QHash>
#include <QSet>

#include <optional>

class Connection;

/// The rows of AppLock as one holder sees them. It never removes a row that it didn't write while that one's
/// holder may live, and what it holds doesn't depend on transactions. Waiting and telling the user are left
/// to the caller; failures throw `DatabaseError`.
///
/// Two records are kept, in which `Count` is the number of this holder's own places: what is *held*, and what
/// is *stored* in the table, which a rollback takes back. A lock for which they may differ is *unsettled*;
/// `settle` brings the table in line, after every rollback and before every further lock.
///
/// In a file, a row is *left behind* when the session that wrote it has ended (`SessionClaim`): its program
/// was killed, or its computer is off or has lost its link. Whoever wants one such lock removes all of that
/// session. A lock of several holders is never taken for left behind, since it names only the first.
class LockTable {
public:
    explicit LockTable(Connection &connection);
    ~LockTable();
    Q_DISABLE_COPY_MOVE(LockTable)

    /// Takes one place of the lock that `row` describes; false when none is free.
    bool take(const TLockInfo &row);
    bool holds(const QString &id) const { return held_.contains(keyOf(id)); }

    /// These three only change what is held; `settle` writes it. False for a lock that isn't ours.
    bool giveUp(const QString &id);
    void giveUpGroup(const QString &group);
    void giveUpAllBut(const QString &id);

    /// False when a row that was ours had been removed or taken by somebody else.
    bool settle();
    /// Leaves to the repair what couldn't be settled.
    void forgetUnsettled();

    /// What a row bears as its program: the title, and "Tarvos (2)" for the second session of one user.
    static QString nameOfSession(const QString &title, int number);
    bool removeIfLeftBehind(const QString &id);
    /// For a session that has provably ended.
    void removeRowsOf(const QString &userCode, const QString &sessionName);

    std::optional<TLockInfo> holderOf(const QString &id);
    /// Writes or removes a row without keeping it in mind; false when it is there already, or not there.
    bool insertRow(const TLockInfo &row);
    bool deleteRow(const QString &id);

private:
    using Locks = QHash<QString, TLockInfo>;

    static QString keyOf(const QString &id) { return id.toUpper(); }
    bool align(const QString &key);
    bool storePlace(const TLockInfo &row);
    std::optional<TLockInfo> endedHolderOf(const QString &id);
    bool erasePlace(TLockInfo row);
    bool leaveCountedLock(const QString &id);
    void noteStored(const TLockInfo &row);

    Connection &connection_;
    Locks held_;
    Locks stored_;
    QSet<QString> unsettled_;
    bool settling_ = false;
};
