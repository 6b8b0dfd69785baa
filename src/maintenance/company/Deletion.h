#pragma once

#include "maintenance/company/Steps.h"

/// Closes the open company, and removes one for good: its database, then its company file, then its linked
/// files, each of which the user confirms. The first step that fails spares all later ones, but the desktop
/// shortcut goes in any case. Needs the right to delete in that company.
///
/// Where another known company has the same database, only the company file goes. A file that is no database,
/// a database that somebody has open, the linked files and the shortcut of another known company with the
/// same name, and anything behind a link in the linked folder are never touched. The caller opens the former
/// company again.
bool deleteCompany(const QString &companyFile, Steps &steps);
