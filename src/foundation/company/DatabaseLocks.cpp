// Locks as the program asks for them: their names, the waiting, and what the user is told.

#include "foundation/company/Database.h"
#include "foundation/company/LockTable.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/rights/UserRights.h"
#include "platform/database/SessionClaim.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QUuid>

#include <thread>

namespace {

constexpr TextId LockedHere{606};
constexpr TextId LockedByOtherProgram{607};
constexpr TextId LockedElsewhere{608};
constexpr TextId SystemLockRefused{611};

constexpr int LockAttempts = 3;
constexpr int UserCodeLength = 3;
constexpr int TitleLength = 20;
constexpr QChar Separator = u'¤';

QString applicationTitle()
{
    return GetAppVars().ProductTitle.left(TitleLength);
}

} // namespace

QString TAppDatabase::BuildLockID(const QString &name, const QVariantList &keyValues)
{
    QString id = name + Separator;
    for (const QVariant &key : keyValues) {
        // Whatever their regional settings, all workstations must arrive at the same text.
        if (!isNothing(key))
            id += (varType(key) == varString ? valueAs<QString>(key) : comparableText(key)) + Separator;
    }
    return id;
}

QString TAppDatabase::newLockGroup()
{
    return QUuid::createUuid().toString().toUpper();
}

QString TAppDatabase::systemLockID()
{
    return "S¤Y¤S¤T¤E¤M";
}

QString TAppDatabase::applicationLockID() const
{
    return systemLockID() + GetAppName();
}

QString TAppDatabase::sessionName() const
{
    return LockTable::nameOfSession(applicationTitle(), sessionClaim_ ? sessionClaim_->number() : 0);
}

/// Without a log-in the one of the system.
QString TAppDatabase::lockingUser()
{
    const QString &code = GetAppUser().UserCode;
    return code.isEmpty() ? GetUserNameText() : code;
}

TLockInfo TAppDatabase::lockRow(const QString &lockID, const LockRequest &request)
{
    static const QString machine = GetComputerNameText();
    // Nobody can tell whether a lock lives that was taken in another's name.
    const bool isOurs = request.user.isEmpty();
    return {.Appli = isOurs ? sessionName()
                            : LockTable::nameOfSession(applicationTitle(), SessionClaim::Unprovable),
            .Creation = now(),
            .Group = request.group,
            .ID = lockID,
            .Machine = machine,
            .User = (isOurs ? lockingUser() : request.user).toUpper().left(UserCodeLength),
            .Count = 1,
            .MaxCount = std::max(request.maxCount, 1)};
}

bool TAppDatabase::takeLocks(const QStringList &lockIDs, const LockRequest &request, int attempts)
{
    LockInfo.ClearLockInfo();
    lockFailure_.clear();
    if (connection_.inTransaction())
        attempts = 1;
    if (!sessionClaim_)
        sessionClaim_ = std::make_unique<SessionClaim>(connection_.fileName(), lockingUser());

    qsizetype taken = 0;
    const auto takeUntilRefused = [&] {
        run({}, [&] {
            while (taken < lockIDs.size() && locks_->take(lockRow(lockIDs[taken], request)))
                ++taken;
        });
    };
    try {
        for (int n = 1;; ++n) {
            if (request.useSystemLock)
                underSystemLock(takeUntilRefused);
            else if (lockIDs.size() - taken > 1)
                transaction(takeUntilRefused);
            else
                takeUntilRefused();
            if (taken == lockIDs.size())
                return true;
            // Nobody else could give back what we hold ourselves.
            if (n == attempts || (request.maxCount <= 1 && holdsLock(lockIDs[taken])))
                break;
            std::this_thread::sleep_for(lockRetryPause_);
        }
        ReadLockInfo(lockIDs[taken]);
    } catch (const Error &error) {
        lockFailure_ = error.message();
        for (const QString &id : lockIDs.first(taken))
            locks_->giveUp(id);
        settleLocks();
        lastFailed_ = true;
    }
    return false;
}

bool TAppDatabase::settleLocks()
{
    bool intact = false;
    attempt([&] { run({}, [&] { intact = locks_->settle(); }); });
    return intact;
}

bool TAppDatabase::Lock(const QString &lockID, const LockRequest &request)
{
    return takeLocks({lockID}, request, LockAttempts);
}

bool TAppDatabase::Unlock(const QString &lockID)
{
    lastFailed_ = false;
    return locks_->giveUp(lockID) && settleLocks();
}

bool TAppDatabase::holdsLock(const QString &lockID) const
{
    return locks_->holds(lockID);
}

bool TAppDatabase::LockRecord(const QString &name, const QVariantList &keyValues, const QString &group)
{
    const bool granted = Lock(BuildLockID(name, keyValues), {.group = group});
    if (!granted)
        ShowLockConflict();
    return granted;
}

bool TAppDatabase::UnlockRecord(const QString &name, const QVariantList &keyValues)
{
    return Unlock(BuildLockID(name, keyValues));
}

bool TAppDatabase::LockRecords(const QString &table, const QString &where, QString &group,
                               bool releaseOnFailure)
{
    const TroDicoTable *declared = GetDictionary().FindTable(table);
    const TroDicoIndex *key = declared ? declared->primaryIndex() : nullptr;
    if (!key)
        return false;

    QString select = QString("SELECT %1 FROM %2").arg(key->Columns().GetNames().join(','), table);
    if (!where.isEmpty())
        select += " WHERE " + where;
    QStringList ids;
    for (const QVariantList &keyValues : SelectRows(select))
        ids << BuildLockID(table, keyValues);

    if (lastFailed_) {
        ShowLastError();
    } else {
        if (ids.isEmpty())
            return true;
        if (group.isEmpty())
            group = newLockGroup();
        if (takeLocks(ids, {.group = group}, LockAttempts))
            return true;
        ShowLockConflict();
    }

    const bool failed = lastFailed_;
    if (releaseOnFailure && !UnlockGroup(group))
        ShowLastError();
    lastFailed_ = lastFailed_ || failed;
    return false;
}

bool TAppDatabase::UnlockGroup(const QString &group)
{
    if (!group.isEmpty())
        locks_->giveUpGroup(group);
    settleLocks();
    return !lastFailed_;
}

bool TAppDatabase::LockApplication()
{
    return takeLocks({applicationLockID()}, {}, 1);
}

bool TAppDatabase::UnlockApplication()
{
    return Unlock(applicationLockID());
}

bool TAppDatabase::LockSystem()
{
    if (!StartTransaction())
        return false;
    bool granted = false;
    attempt([&] { run({}, [&] { granted = locks_->insertRow(lockRow(systemLockID(), {})); }); });
    if (!granted)
        Rollback();
    return granted;
}

bool TAppDatabase::UnlockSystem()
{
    if (!connection_.inTransaction())
        return false;
    bool wasHeld = false;
    if (!attempt([&] { run({}, [&] { wasHeld = locks_->deleteRow(systemLockID()); }); })) {
        Rollback();
        return false;
    }
    return wasHeld && Commit();
}

void TAppDatabase::underSystemLock(const std::function<void()> &work)
{
    transaction([&] {
        if (!GetDatabaseDictionary().FindTable("AppLock") || !locks_->insertRow(lockRow(systemLockID(), {})))
            throw Error(LoadText(SystemLockRefused));
        work();
        locks_->deleteRow(systemLockID());
    });
}

bool TAppDatabase::ReadLockInfo(const QString &lockID)
{
    std::optional<TLockInfo> holder;
    const bool read = attempt([&] { run({}, [&] { holder = locks_->holderOf(lockID); }); });
    lockFailure_ = read ? QString() : LastErrorText();
    LockInfo = holder.value_or(TLockInfo());
    return holder.has_value();
}

void TAppDatabase::ShowLockConflict()
{
    const QString text = lockConflictText();
    lockFailure_.isEmpty() ? showWarning(text) : showError(text);
}

QString TAppDatabase::lockConflictText()
{
    if (!lockFailure_.isEmpty())
        return lockFailure_;
    if (LockInfo.ID.isEmpty())
        return tr("Un autre utilisateur travaillait sur ces données. Veuillez réessayer.");

    const QString since = formatDateTime(LockInfo.Creation);
    const QString elapsed = FormatElapsed(std::chrono::seconds(LockInfo.Creation.secsTo(now())));
    // The repair wizard asks for this code, which nothing else would tell. In a file the holder lives, and
    // must keep his lock.
    const QString wayOut =
        connection_.engine() == Connection::Engine::File
            ? QString()
            : "\n\n" + Format(tr("Après un arrêt anormal, supprimez les verrous de l'utilisateur %s."),
                              LockInfo.User);
    // Two people may share a computer.
    if (LockInfo.Machine.compare(GetComputerNameText(), Qt::CaseInsensitive) != 0 ||
        LockInfo.User.compare(lockingUser().left(UserCodeLength), Qt::CaseInsensitive) != 0) {
        const QString name = SelectString("SELECT utNom FROM Utilisat WHERE utID=?", {LockInfo.User});
        return FormatText(LockedElsewhere, name.isEmpty() ? LockInfo.User : name, LockInfo.Machine, since,
                          elapsed) +
               wayOut;
    }
    if (!LockInfo.Appli.startsWith(applicationTitle(), Qt::CaseInsensitive))
        return FormatText(LockedByOtherProgram, LockInfo.Appli, since, elapsed);
    return FormatText(LockedHere, since, elapsed) + wayOut;
}

bool TAppDatabase::removeLockRows(const std::optional<QString> &userCode)
{
    return userCode ? ExecSQL("DELETE FROM AppLock WHERE lkUtilisat=?", {*userCode})
                    : ExecSQL("DELETE FROM AppLock");
}
