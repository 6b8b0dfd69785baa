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

namespace {

constexpr TextId AskToGoOn{24808};

bool isWorkingIn(const CompanyDatabase &database)
{
    return !openCompanyFile().isEmpty() && GetAppDatabase().GetAppUser().LoggedIn &&
           isSameDatabase(database, databaseOf(GetAppDatabaseADO()));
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
        if (openSilently(*company, obstacle)) {
            // Where the users can't be read nobody can log in, and the question below decides.
            company->rows("SELECT * FROM Utilisat");
            return answer(company->Login({.userCode = GetAppOptions().LastUser()}, loNoSession) &&
                          company->CheckRight(right, RightBit::Access, false));
        }
    } catch (const DatabaseError &error) {
        obstacle = error.message();
    }
    if (company->lastError() && company->lastError()->kind() == DatabaseError::InUse)
        throw *company->lastError();
    return confirm(FormatText(AskToGoOn, obstacle, fileNameOf(companyFile)), Answer::No)
               ? Admission::Unproven
               : Admission::Declined;
}
