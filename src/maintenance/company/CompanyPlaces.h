#pragma once

// Where the parts of a company lie, for the tools that must not take one company's for another's.

#include "maintenance/company/CompanyFile.h"

/// Whether both lead to one database, by whatever name or link.
bool isSameDatabase(const CompanyDatabase &a, const CompanyDatabase &b);

/// The company's folder of linked files, which lies strictly inside `PathLinkedFile`. Empty when its name
/// leads to none: ".egd" would have all companies' folders, and "...egd" the one above.
QString linkedFolderOf(const QString &companyFile);
