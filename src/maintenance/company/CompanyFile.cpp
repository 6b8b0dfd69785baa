#include "maintenance/company/CompanyFile.h"

#include "business/company/ProductDatabase.h"
#include "foundation/company/StoredVersion.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/SchemaConnector.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDir>

namespace {
constexpr TextId ClosingFailed{1277};
constexpr TextId CompanyFileUnreadable{1279};

/// An upgrade adds the tables that an older company lacks, but it never lacked these.
constexpr const char *TablesOfEveryVersion[] = {"AppInfo", "Utilisat", "Societe", "Client", "Article"};
} // namespace

CompanyDatabase readCompanyFile(const QString &fileName)
{
    const auto company = create<TAppDatabaseADO>();
    company->LoadFromFile(fileName);
    return databaseOf(*company);
}

CompanyDatabase namedDatabase(const QString &companyFile)
{
    const auto company = create<TAppDatabaseADO>();
    company->SetFileName(companyFile);
    company->TAppDatabase::LoadFromFile();
    return databaseOf(*company);
}

CompanyDatabase databaseOf(const TAppDatabaseADO &company)
{
    return {.IsAccess = company.DatabaseType() == adtAccess,
            .DatabaseName = company.DatabaseName(),
            .server = {.server = company.Server(),
                       .database = company.DatabaseName(),
                       .address = company.Address(),
                       .network = company.Network(),
                       .userName = company.UserName(),
                       .password = company.Password()}};
}

void describe(TAppDatabaseADO &company, const CompanyDatabase &database)
{
    company.SetDatabaseType(database.IsAccess ? adtAccess : adtSQLServer);
    company.SetDatabaseName(database.DatabaseName);
    company.SetServer(database.server.server);
    company.SetAddress(database.server.address);
    company.SetNetwork(database.server.network);
    company.SetUserName(database.server.userName);
    company.SetPassword(database.server.password);
}

QString shownDatabase(const CompanyDatabase &database)
{
    return database.IsAccess ? QDir::toNativeSeparators(database.DatabaseName)
                             : Format(tr("%s (serveur %s)"), database.DatabaseName, database.server.server);
}

std::optional<CompanyDatabase> GetCompanyFileDatabase(const QString &fileName)
{
    try {
        return readCompanyFile(fileName);
    } catch (const EAbort &) {
        return std::nullopt;
    } catch (const Error &) {
        // The reason may quote a line of the file, which can hold a password.
        showWarning(FormatText(CompanyFileUnreadable, QDir::toNativeSeparators(fileName)));
        return std::nullopt;
    }
}

void requireUsableCompany(const QString &databaseFile)
{
    const auto company = create<TAppDatabaseVy>();
    company->GetConnection().open(company->BuildConnectionString(databaseFile));
    company->GetConnector().SyncDatabaseDictionary();
    company->ReadAppInfo();

    const auto isStored = [&](const QString &table) {
        return company->GetDatabaseDictionary().FindTable(table) != nullptr;
    };
    const bool isUsable = std::ranges::all_of(TablesOfEveryVersion, isStored) &&
                          company->GetStoredVersion() &&
                          (needsUpgrade(*company) ||
                           std::ranges::all_of(company->GetDictionary().Tables().GetNames(), isStored));
    if (!isUsable)
        throw DatabaseError(DatabaseError::NotOurs, QDir::toNativeSeparators(databaseFile));
}

bool ReleaseAppDatabase()
{
    const bool closed = !AppDatabaseExists() || guarded([] { GetAppDatabase().Close(); });
    if (!closed)
        showError(LoadText(ClosingFailed));
    FreeAppDatabase();
    return closed;
}

QString openCompanyFile()
{
    return AppDatabaseExists() && GetAppDatabase().GetConnected() ? GetAppDatabase().FileName() : QString();
}

bool isSameFile(const QString &a, const QString &b)
{
    const auto resolved = [](const QString &name) {
        const QFileInfo info(findIgnoringCase(name));
        return info.exists() ? info.canonicalFilePath() : info.absoluteFilePath();
    };
    return resolved(a) == resolved(b);
}
