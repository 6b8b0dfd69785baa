#include "foundation/company/SoleUse.h"

#include "foundation/company/Database.h"
#include "foundation/rights/UserRights.h"
#include "platform/Translation.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/DatabaseFile.h"
#include "platform/database/SessionClaim.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

QString described(const QVariantList &user)
{
    const auto text = [&user](int column) { return valueAs<QString>(user[column]); };
    return Format(tr("%s (%s), sur l'ordinateur %s"), text(0), text(1), text(2));
}

/// One a line.
QStringList usersAtWork(Connection &connection, const QString &ownCode)
{
    const QString file = connection.fileName();
    QStringList users;
    for (const QVariantList &row : connection.rows(
             "SELECT utNom,utID,utMachine FROM Utilisat WHERE utConnecte<>? ORDER BY utID", {false})) {
        const QString code = valueAs<QString>(row[1]);
        const int sessions = file.isEmpty() ? 1 : SessionClaim::countAlive(file, code);
        if (!sameText(code, ownCode) && sessions > 0)
            users << described(row);
        // His mark tells the computer of the last log-in, which may have been this one.
        else if (sessions > 1)
            users << Format(tr("%s (%s), dans un autre programme"), valueAs<QString>(row[0]), code);
    }
    return users;
}

QString fileIsOpenElsewhere(const QStringList &users)
{
    return (QStringList(tr("D'autres programmes ont ce dossier ouvert.")) + users).join('\n') + "\n\n" +
           tr("Fermez-les et recommencez. Un programme qui attend à sa fenêtre de connexion compte aussi, et "
              "un second de ce même utilisateur. S'il ne répond plus, arrêtez-le ou redémarrez son "
              "ordinateur.");
}

QString othersAreLoggedIn(const QStringList &users)
{
    return tr("D'autres utilisateurs sont dans ce dossier :") + '\n' + users.join('\n') + "\n\n" +
           tr("Une session restée ouverte après un arrêt anormal se ferme avec « Déconnecter un "
              "utilisateur », dans Outils › Maintenance.");
}

} // namespace

QStringList othersAtWork(TAppDatabase &database)
{
    return usersAtWork(database.GetConnection(), database.GetAppUser().UserCode);
}

QString refusalWhileOthersAreIn(TAppDatabase &database)
{
    const Connection &connection = database.GetConnection();
    const QStringList users = othersAtWork(database);
    if (connection.engine() == Connection::Engine::Server)
        return users.isEmpty() ? QString() : othersAreLoggedIn(users);
    return users.isEmpty() && !connection.areOthersIn() ? QString() : fileIsOpenElsewhere(users);
}

QString holderOfWholeFile(const QString &databaseFile)
{
    try {
        // Such a connection is nobody's presence, and so isn't refused.
        Connection connection;
        connection.open(connectionStringFor(FileSource{.fileName = databaseFile, .readOnly = true}));
        const auto holders =
            connection.rows("SELECT COALESCE(utNom,lkUtilisat),lkUtilisat,lkMachine FROM AppLock "
                            "LEFT JOIN Utilisat ON utID=lkUtilisat WHERE lkID LIKE ?",
                            {TAppDatabase::systemLockID() + "_%"});
        return holders.isEmpty() ? QString() : described(holders.first());
    } catch (const DatabaseError &) {
        return {};
    }
}

void requireNobodyIn(const QString &databaseFile)
{
    if (!DatabaseFile::isInUse(databaseFile))
        return;
    QStringList users;
    try {
        Connection connection;
        connection.open(connectionStringFor(FileSource{databaseFile}));
        users = usersAtWork(connection, {});
    } catch (const DatabaseError &) {
        if (const QString holder = holderOfWholeFile(databaseFile); !holder.isEmpty())
            users << holder;
    }
    throw Error(fileIsOpenElsewhere(users));
}

SoleUse::SoleUse(TAppDatabase &database) : database_(database)
{
    try {
        take();
    } catch (...) {
        release();
        throw;
    }
    if (!refusal_.isEmpty())
        release();
}

void SoleUse::take()
{
    // It comes first, so that nobody slips in during what follows.
    tookLock_ = database_.LockApplication();
    if (!tookLock_ && database_.lastFailed())
        throw Error(database_.LastErrorText());
    if (!tookLock_) {
        refusal_ = database_.lockConflictText();
        return;
    }

    Connection &connection = database_.GetConnection();
    if (connection.engine() == Connection::Engine::Server) {
        refusal_ = refusalWhileOthersAreIn(database_);
        return;
    }

    try {
        const bool wasAlone = connection.isExclusive();
        connection.setExclusive(true);
        tookFile_ = !wasAlone;
    } catch (const DatabaseError &error) {
        if (error.kind() != DatabaseError::InUse)
            throw;
        refusal_ = fileIsOpenElsewhere(othersAtWork(database_));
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
