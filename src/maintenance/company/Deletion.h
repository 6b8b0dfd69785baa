#pragma once

#include "maintenance/company/Steps.h"

/// Closes the open company, and removes one for good: its database, then its company file, then its linked
/// files, each of which the user confirms. The first step that fails spares all later ones, but the desktop
/// shortcut goes in any case. True when nothing of the company is left.
///
/// It never touches a file that is no database, a database that somebody has open, the database or the linked
/// files that the open company shares with this one, nor anything behind a link in the linked folder. The
/// caller opens the former company again.
bool deleteCompany(const QString &companyFile, Steps &steps);
