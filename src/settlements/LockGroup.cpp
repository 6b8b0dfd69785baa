#include "settlements/LockGroup.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"

LockGroup::LockGroup(QString table, QString keyColumn)
    : table_(std::move(table)), keyColumn_(std::move(keyColumn))
{
}

bool LockGroup::lock(const QList<int> &keys)
{
    const QSet<int> wanted = QSet<int>(keys.begin(), keys.end()) - keys_;
    if (wanted.isEmpty())
        return true;
    QString group;
    if (!GetAppDatabase().LockRecords(table_, SQLKeyIn(keyColumn_, wanted.values()), group, true))
        return false;
    keys_ += wanted;
    if (!group.isEmpty())
        groups_ << group;
    return true;
}

bool LockGroup::holds(const QList<int> &keys) const
{
    return std::ranges::all_of(keys, [this](int key) { return keys_.contains(key); });
}

void LockGroup::release()
{
    keys_.clear();
    // A row that can't be removed now stays noted in the lock table, which tries again before the next lock.
    for (const QString &group : std::exchange(groups_, {})) {
        if (AppDatabaseExists() && GetAppDatabase().GetConnected())
            GetAppDatabase().UnlockGroup(group);
    }
}

QString SQLKeyIn(const QString &column, const QList<int> &keys)
{
    CHECK_INVARIANT(!keys.isEmpty());
    QStringList literals;
    for (int key : keys)
        literals << SQLIntToStr(key);
    return column + " IN (" + literals.join(',') + ')';
}
