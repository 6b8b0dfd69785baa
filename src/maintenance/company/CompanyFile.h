#pragma once

// Company files, for the tools that work on one that isn't open.

#include "platform/database/ConnectionString.h"

#include <optional>

class TAppDatabaseADO;

struct CompanyDatabase {
    bool IsAccess = true;
    QString DatabaseName; ///< the file, or the name on the server
    ServerSource server;
};

/// The database that opens with a company file, about which the user may be asked (see
/// `TAppDatabaseADO::LoadFromFile`). The first throws when there is no answer; the second gives nothing, and
/// has told the user why.
CompanyDatabase readCompanyFile(const QString &fileName);
std::optional<CompanyDatabase> GetCompanyFileDatabase(const QString &fileName);
/// The database that the file names, whatever lies beside it. Asks nothing, and throws when it can't be read.
CompanyDatabase namedDatabase(const QString &companyFile);
CompanyDatabase databaseOf(const TAppDatabaseADO &company);
/// Makes `company` lead to that database.
void describe(TAppDatabaseADO &company, const CompanyDatabase &database);
/// Its file, or its name and server, as a user reads it.
QString shownDatabase(const CompanyDatabase &database);

/// Throws unless the database file is, by its tables and its version, a company that this program can open or
/// upgrade. Who was working in it doesn't count.
void requireUsableCompany(const QString &databaseFile);

/// Closes the company and ends the program's database object. False when closing failed, which is shown.
bool ReleaseAppDatabase();
/// The file of the company that is open; empty when none is.
QString openCompanyFile();
/// Whether both names lead to the same place, which need not exist.
bool isSameFile(const QString &a, const QString &b);
