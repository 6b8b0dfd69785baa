#pragma once

#include "maintenance/company/CompanyFile.h"

enum class Admission {
    Refused, ///< the user has been told why
    Granted,
    Unproven, ///< the database can't be opened, and the user wants to go on all the same
    Declined, ///< it can't, and he doesn't
};

/// Whether the user may destroy the data of a company, by deleting it or by restoring over it.
///
/// In the company that he has open, his right there decides. Any other asks him to log in, unless it has only
/// an administrator without a password. That leaves nothing in the company, and nobody's session there keeps
/// him out. Throws `InUse` while somebody has the company for himself alone.
Admission admitToDestroy(const QString &companyFile, const CompanyDatabase &database, int right);
