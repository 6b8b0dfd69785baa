#include "foundation/company/LockTable.h"

#include "foundation/tools/SqlText.h"
#include "platform/database/Connection.h"
#include "platform/database/SessionClaim.h"
#include "platform/values/Clock.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

/// A lock without places has no entry.
void put(QHash<QString, TLockInfo> &locks, const QString &key, const TLockInfo &row)
{
    if (row.Count > 0)
        locks.insert(key, row);
    else
        locks.remove(key);
}

bool sameRow(TLockInfo a, const TLockInfo &b)
{
    a.Count = b.Count;
    return a == b;
}

int numberOfSession(const QString &name)
{
    static const QRegularExpression inBrackets(R"( \((\d+)\)$)");
    const QRegularExpressionMatch found = inBrackets.match(name);
    return found.hasMatch() ? found.captured(1).toInt() - 1 : 0;
}

} // namespace

LockTable::LockTable(Connection &connection) : connection_(connection)
{
    connection_.afterRollback = [this] {
        try {
            settle();
        } catch (const DatabaseError &) {
            // The locks stay unsettled: the next rollback, lock or closing tries again.
        }
    };
}

LockTable::~LockTable()
{
    connection_.afterRollback = nullptr;
}

bool LockTable::take(const TLockInfo &row)
{
    settle();
    if (!storePlace(row))
        return false;
    const QString key = keyOf(row.ID);
    held_.insert(key, stored_.value(key));
    return true;
}

bool LockTable::giveUp(const QString &id)
{
    const QString key = keyOf(id);
    if (!held_.contains(key) && !stored_.contains(key))
        return false;
    TLockInfo row = held_.value(key);
    --row.Count;
    put(held_, key, row);
    unsettled_.insert(key);
    return true;
}

void LockTable::giveUpGroup(const QString &group)
{
    held_.removeIf([&](Locks::iterator lock) {
        if (lock->Group != group)
            return false;
        unsettled_.insert(lock.key());
        return true;
    });
}

void LockTable::giveUpAllBut(const QString &id)
{
    held_.removeIf([&](Locks::iterator lock) {
        if (lock.key() == keyOf(id))
            return false;
        unsettled_.insert(lock.key());
        return true;
    });
}

void LockTable::forgetUnsettled()
{
    for (const QString &key : std::exchange(unsettled_, {})) {
        held_.remove(key);
        stored_.remove(key);
    }
}

bool LockTable::settle()
{
    if (settling_)
        return true;
    const QScopedValueRollback settling(settling_, true);
    unsettled_.removeIf([this](const QString &key) { return held_.value(key) == stored_.value(key); });
    if (unsettled_.isEmpty())
        return true;

    std::optional<Transaction> batch;
    if (unsettled_.size() > 1 && !connection_.inTransaction())
        batch.emplace(connection_);
    bool intact = true;
    for (const QString &key : std::as_const(unsettled_))
        intact = align(key) && intact;
    if (batch)
        batch->commit();
    unsettled_.clear();
    return intact;
}

bool LockTable::align(const QString &key)
{
    const TLockInfo wanted = held_.value(key);
    const int placesToKeep = sameRow(wanted, stored_.value(key)) ? wanted.Count : 0;
    bool intact = true;
    while (stored_.value(key).Count > placesToKeep)
        intact = erasePlace(stored_.value(key)) && intact;
    for (int place = stored_.value(key).Count; place < wanted.Count; ++place)
        intact = storePlace(wanted) && intact;
    put(held_, key, stored_.value(key));
    return intact;
}

bool LockTable::storePlace(const TLockInfo &row)
{
    TLockInfo ours = row;
    ours.Count = 1;
    if (!insertRow(row) && !(removeIfLeftBehind(row.ID) && insertRow(row))) {
        if (row.MaxCount <= 1 ||
            connection_.execute("UPDATE AppLock SET lkCompteur=lkCompteur+1, lkMiseAJou=? "
                                "WHERE lkID=? AND lkCompteur<lkComptMax",
                                {now(), row.ID}) == 0)
            return false;
        if (const auto earlier = stored_.constFind(keyOf(row.ID)); earlier != stored_.cend()) {
            ours = *earlier;
            ++ours.Count;
        }
    }
    noteStored(ours);
    return true;
}

bool LockTable::erasePlace(TLockInfo row)
{
    // A repair may have removed our row, and somebody else may have taken the lock since.
    const bool erased =
        row.MaxCount > 1
            ? leaveCountedLock(row.ID)
            : connection_.execute(
                  "DELETE FROM AppLock WHERE lkID=? AND lkMachine=? AND lkUtilisat=? AND lkCreation=?",
                  {row.ID, row.Machine, row.User, row.Creation}) > 0;
    --row.Count;
    noteStored(row);
    return erased;
}

bool LockTable::leaveCountedLock(const QString &id)
{
    // Others may join or leave between the two statements; each tests the count for itself.
    do {
        if (connection_.execute(
                "UPDATE AppLock SET lkCompteur=lkCompteur-1, lkMiseAJou=? WHERE lkID=? AND lkCompteur>1",
                {now(), id}) > 0 ||
            connection_.execute("DELETE FROM AppLock WHERE lkID=? AND (lkCompteur<=1 OR lkCompteur IS NULL)",
                                {id}) > 0)
            return true;
    } while (holderOf(id));
    return false;
}

void LockTable::noteStored(const TLockInfo &row)
{
    const QString key = keyOf(row.ID);
    connection_.onRollback([this, key, before = stored_.value(key)] {
        put(stored_, key, before);
        unsettled_.insert(key);
    });
    put(stored_, key, row);
}

bool LockTable::insertRow(const TLockInfo &row)
{
    try {
        connection_.execute(
            "INSERT INTO AppLock (lkID, lkAppli, lkCreation, lkMachine, lkUtilisat, lkCompteur, "
            "lkComptMax, lkGroup) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
            {row.ID, row.Appli, row.Creation, row.Machine, row.User, 1, row.MaxCount,
             SQLBoundValue(row.Group)});
        return true;
    } catch (const DatabaseError &error) {
        if (error.kind() != DatabaseError::Duplicate)
            throw;
        return false;
    }
}

bool LockTable::deleteRow(const QString &id)
{
    return connection_.execute("DELETE FROM AppLock WHERE lkID=?", {id}) > 0;
}

QString LockTable::nameOfSession(const QString &title, int number)
{
    return number == 0 ? title : QString("%1 (%2)").arg(title).arg(number + 1);
}

/// Nothing where the holder may live.
std::optional<TLockInfo> LockTable::endedHolderOf(const QString &id)
{
    if (connection_.engine() == Connection::Engine::Server)
        return std::nullopt;
    std::optional<TLockInfo> holder = holderOf(id);
    if (holder && (holder->MaxCount > 1 || SessionClaim::isAlive(connection_.fileName(), holder->User,
                                                                 numberOfSession(holder->Appli))))
        holder.reset();
    return holder;
}

bool LockTable::removeIfLeftBehind(const QString &id)
{
    if (!endedHolderOf(id))
        return false;
    // The user may be about to come back. His log-in writes too, so inside a transaction nothing changes.
    Transaction removal(connection_);
    const std::optional<TLockInfo> holder = endedHolderOf(id);
    if (holder)
        removeRowsOf(holder->User, holder->Appli);
    removal.commit();
    return holder.has_value();
}

void LockTable::removeRowsOf(const QString &userCode, const QString &sessionName)
{
    connection_.execute("DELETE FROM AppLock WHERE lkUtilisat=? AND lkAppli=? AND COALESCE(lkComptMax,1)<=1",
                        {userCode, sessionName});
}

std::optional<TLockInfo> LockTable::holderOf(const QString &id)
{
    Rows row = connection_.query("SELECT lkAppli, lkCreation, lkGroup, lkMachine, lkMiseAJou, lkUtilisat, "
                                 "lkCompteur, lkComptMax FROM AppLock WHERE lkID=?",
                                 {id});
    if (!row.next())
        return std::nullopt;
    return TLockInfo{.Appli = row.text(0),
                     .Creation = row.dateTime(1),
                     .Group = row.text(2),
                     .ID = id,
                     .Machine = row.text(3),
                     .Update = row.dateTime(4),
                     .User = row.text(5),
                     .Count = int(row.integer(6)),
                     .MaxCount = int(row.integer(7))};
}
