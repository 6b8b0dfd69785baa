#pragma once

// Company files, for the tools that work on one that isn't open.

#include "platform/database/ConnectionString.h"

#include <optional>

struct CompanyDatabase {
    bool IsAccess = true;
    QString DatabaseName; ///< the file, or the name on the server
    ServerSource server;
};

/// What a company file says of its database. The first throws when it can't be read; the second warns the
/// user and gives nothing.
CompanyDatabase readCompanyFile(const QString &fileName);
std::optional<CompanyDatabase> GetCompanyFileDatabase(const QString &fileName);

/// Throws unless the database file is, by its tables and its version, a company that this program can open or
/// upgrade. Who was working in it doesn't count.
void requireUsableCompany(const QString &databaseFile);

/// Closes the company and ends the program's database object. False when closing failed, which is shown.
bool ReleaseAppDatabase();
/// The file of the company that is open; empty when none is.
QString openCompanyFile();
/// Whether both names lead to the same place, which need not exist.
bool isSameFile(const QString &a, const QString &b);
