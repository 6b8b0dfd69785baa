#pragma once

// Fills a new company with countries, provinces and post codes from the files of the folder "New" beside the
// program. Each import looks up what those before it wrote, and tells `window` its progress. A line that
// can't be taken is skipped and counted in the last progress text. False when the file is missing, which is
// shown, or wasn't read to its end.

#include "screens/frame/OptionalData.h"

bool ImportPays(TAppDatabase &database, WindowId window, const QString &workingText);
bool ImportDepartements(TAppDatabase &database, WindowId window, const QString &workingText);
/// Also sets the counter of post codes, whatever the result.
bool ImportCodesPostaux(TAppDatabase &database, WindowId window, const QString &workingText);

/// Offers the three, in that order.
void declareReferenceData(TDatabaseAdds &adds);

/// Inserts or updates a row of Societe that holds for every user and workstation. Throws on failure.
void writeCompanySetting(TAppDatabase &database, const QString &name, const QString &value);
