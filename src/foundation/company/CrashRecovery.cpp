#include "foundation/company/CrashRecovery.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/rights/UserRights.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

#include <QScopeGuard>

namespace {

enum class Leftovers { None, AdministratorSession, Obstacles };

/// Such a company will be refused, and must stay untouched.
bool isNewerThanProgram(TAppDatabase &database)
{
    const TAppDictionary &declared = database.GetDictionary();
    return database.Level > declared.Level() ||
           DotStrToFloat(database.Version) > DotStrToFloat(declared.Version());
}

/// Holds only while nobody else has the file open.
Leftovers leftoversIn(TAppDatabase &database)
{
    const auto locks = database.rows("SELECT lkID FROM AppLock");
    const auto sessions = database.rows("SELECT utID FROM Utilisat WHERE utConnecte<>?", {false});
    // The application lock outlasts a closing.
    const auto isStillOurs = [&](const QVariantList &row) {
        return database.holdsLock(valueAs<QString>(row[0]));
    };

    if ((locks.isEmpty() && sessions.isEmpty()) || std::ranges::any_of(locks, isStillOurs))
        return Leftovers::None;
    const bool administratorOnly = locks.isEmpty() && sessions.size() == 1 &&
                                   valueAs<QString>(sessions[0][0]) == TAppUser::AdministratorCode;
    return administratorOnly ? Leftovers::AdministratorSession : Leftovers::Obstacles;
}

/// Keeps everybody else out for the time of `work`; throws `InUse` when somebody is in.
void whileAlone(Connection &connection, const std::function<void()> &work)
{
    const auto letOthersIn = qScopeGuard(
        [&, before = connection.isExclusive()] { guarded([&] { connection.setExclusive(before); }); });
    connection.setExclusive(true);
    work();
}

void removeLeftovers(TAppDatabase &database)
{
    database.transaction([&] {
        if (!database.removeLockRows(TAppDatabase::everybody) ||
            !database.clearSessionFlags(TAppDatabase::everybody))
            throw *database.lastError();
    });
}

} // namespace

void offerCrashRecovery(TAppDatabase &database)
{
    Connection &connection = database.GetConnection();
    if (connection.engine() != Connection::Engine::File || isNewerThanProgram(database))
        return;

    Leftovers found = Leftovers::None;
    try {
        whileAlone(connection, [&] {
            found = leftoversIn(database);
            if (found == Leftovers::AdministratorSession)
                removeLeftovers(database);
        });
    } catch (const DatabaseError &) {
        // Somebody is in; or the company can't be read or written, which the rest of the opening will tell.
    }
    if (found != Leftovers::Obstacles ||
        !confirm(tr(
            "Ce dossier n'a pas été fermé normalement. Supprimer les verrous et les sessions qui restent ?")))
        return;

    try {
        whileAlone(connection, [&] {
            if (leftoversIn(database) != Leftovers::None)
                removeLeftovers(database);
        });
    } catch (const DatabaseError &error) {
        // Somebody may have come in during the question, and what is left keeps neither of the two out.
        if (error.kind() != DatabaseError::InUse)
            showError(error.message());
    }
}
