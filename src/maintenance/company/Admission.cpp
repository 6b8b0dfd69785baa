#include "maintenance/company/Admission.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "maintenance/company/CompanyPlaces.h"
#include "platform/messages/MessageCollector.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Value.h"

#include <QScopeGuard>

namespace {

constexpr TextId AskToGoOn{24808};

bool isWorkingIn(const CompanyDatabase &database)
{
    return !openCompanyFile().isEmpty() && GetAppDatabase().GetAppUser().LoggedIn &&
           isSameDatabase(database, databaseOf(GetAppDatabaseADO()));
}

/// Tables of the connection's own then stand before those of the company file, which stays as it is.
void shadowSessions(TAppDatabase &company)
{
    for (const QString table : {"Utilisat", "UtilLog"}) {
        const QString statement = valueAs<QString>(
            company.value("SELECT sql FROM main.sqlite_master WHERE name=? COLLATE NOCASE", {table}));
        // An older company has no log.
        if (!statement.isEmpty())
            company.execute("CREATE TEMP " + statement.mid(QString("CREATE ").size()));
    }
    company.execute("INSERT INTO temp.Utilisat SELECT * FROM main.Utilisat");
}

bool logInWithRight(TAppDatabase &company, int right)
{
    if (company.GetConnection().engine() == Connection::Engine::File)
        shadowSessions(company);
    // The log-in writes this place over that of a colleague's session.
    const auto sessions = company.rows(
        "SELECT utConnecte, utMachine, utWinUser, utID FROM Utilisat WHERE utConnecte<>?", {false});
    const auto putBack = qScopeGuard([&] {
        for (const QVariantList &session : sessions)
            company.ExecSQL("UPDATE Utilisat SET utConnecte=?, utMachine=?, utWinUser=? WHERE utID=?",
                            session);
    });
    company.clearSessionFlags(TAppDatabase::everybody);
    const bool isAdmitted = company.Login({.userCode = GetAppOptions().LastUser()}) &&
                            company.CheckRight(right, RightBit::Access, false);
    return company.Logout() && isAdmitted;
}

/// Keeps what the user would be told of a failure.
bool openSilently(TAppDatabase &company, QString &refusal)
{
    const MessageCollector heard;
    const bool opened = company.Open();
    refusal = heard.texts.join('\n');
    return opened;
}

} // namespace

Admission admitToDestroy(const QString &companyFile, const CompanyDatabase &database, int right)
{
    const auto answer = [](bool granted) { return granted ? Admission::Granted : Admission::Refused; };
    if (isWorkingIn(database))
        return answer(GetAppDatabase().CheckRight(right, RightBit::Access, false));

    const auto company = GetAppDatabaseClass()();
    describe(dynamic_cast<TAppDatabaseADO &>(*company), database);
    // The log-in shows this name. No company file is read, since there is none at such a place.
    company->SetFileName(JoinPath(database.DatabaseName, fileNameOf(companyFile)));
    company->CheckVersion = false;
    company->IgnoreApplicationLock = true;
    // Connecting turns the builders to this company's dialect; this turns them back.
    const UseSQLDialect ofOpenCompany(GetSQLDialect());
    QString obstacle;
    try {
        if (openSilently(*company, obstacle))
            return answer(logInWithRight(*company, right));
    } catch (const DatabaseError &error) {
        obstacle = error.message();
    }
    if (company->lastError() && company->lastError()->kind() == DatabaseError::InUse)
        throw *company->lastError();
    return confirm(FormatText(AskToGoOn, obstacle, fileNameOf(companyFile)), Answer::No)
               ? Admission::Unproven
               : Admission::Declined;
}
