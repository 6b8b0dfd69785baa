#pragma once

// Where the parts of a company lie, for the tools that must not take one company's for another's.

#include "maintenance/company/CompanyFile.h"

/// Whether both lead to one database, by whatever name or link.
bool isSameDatabase(const CompanyDatabase &a, const CompanyDatabase &b);

/// Another company file that names this database, or may find it beside itself, among those that are known
/// here: the open one, the recent ones and those in the data folder or beside `companyFile`. Where that is a
/// link, the file behind it counts too. Empty when there is none.
QString companySharingDatabase(const QString &companyFile, const CompanyDatabase &database);
/// Another known company with the same name, and so with the same folder of linked files.
QString companySharingFiles(const QString &companyFile);
/// The one that the user takes for his company by the name of its file or its title: of all such companies
/// that are known here, the one that opens at the start. Empty when that is `companyFile` itself.
QString companyLookingLike(const QString &companyFile);

/// The company's folder of linked files, which lies strictly inside `PathLinkedFile`. Empty when its name
/// leads to none: ".egd" would have all companies' folders, and "...egd" the one above.
QString linkedFolderOf(const QString &companyFile);
